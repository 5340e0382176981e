/*
 * Turns a text into placed glyphs, icons and separators, with their bounds, while a layout is
 * constructed. The marked text becomes a list of letters, and text, breaks, widths and first
 * glyphs all share its numbering. Shaping has to come first because it yields the widths that line
 * breaking adds up; breaking may then be repeated with narrower widths before anything is placed.
 * Positions are worked out in unscaled pixels with Y upwards, and the scale is applied only as
 * results are stored.
 */
#include "engine/text/TextLayout.h"

#include "engine/core/Missing.h"
#include "engine/text/FontFace.h"
#include "engine/text/LineBreaks.h"

#include <cmath>
#include <string>

namespace
{
constexpr float IconSize = 1.15f;  // ems
constexpr float IconGap = 0.1f;    // ems on both sides
constexpr float FullEnough = 0.6f; // of a line that ends with a clause

// Which letters are kerned with each other. Marks and digits go with their neighbours.
int ScriptOf(char32_t c)
{
    // Script 0 fits into a run of another script: in "A1Б" the digit joins the A, and a new run
    // begins at Б, where script 1 meets 2.
    if (c < 0x41 || (c >= 0x2000 && c < 0x2E80) || (c >= 0x300 && c < 0x370))
        return 0;
    if (c < 0x370)
        return 1;
    if (c < 0x530)
        return 2;
    return c >= 0xAC00 && c < 0xD7B0 ? 3 : 4;
}
} // namespace

class TextLayout::Builder
{
public:
    Builder(TextLayout& made, std::string_view text, const TextStyle& style)
        : _made(made), _source(text), _style(style),
          _writing(style.Language.value_or(Fonts::Current())),
          _letters(ReadMarkup(text, style.HasMarkup))
    {
        if (_letters.size() > static_cast<std::size_t>(std::max(style.MaxLetters, 0)))
            _letters.resize(static_cast<std::size_t>(std::max(style.MaxLetters, 0)));
        for (const Letter& letter : _letters)
            _text += letter.Character;
        _breaks = FindLineBreaks(_text, _writing);
        // Taken from the Latin H whatever the language, so the base line of one font and size
        // stays at the same height in all of them.
        _capitals =
            Fonts::Find(style.Font, Writing::Latin, U'H').Face->CapitalHeight() * style.Size;
    }

    void Build()
    {
        _made._letterCount = static_cast<int>(_letters.size());
        // An empty text keeps a line count of 0 and the default bounds; Place counts on at least
        // one line.
        if (_letters.empty())
            return;
        Shape();
        BreakLines(_style.WrapWidth);
        if (_style.WrapWidth > 0 && (_style.IsBalanced || IsEndLost()))
            Balance();
        Place();
    }

private:
    struct Shaped
    {
        FontFace::Glyph Glyph;
        const FontFace* Face;
        float Size;
    };
    struct Line
    {
        std::size_t First, End; // letters; the end of the line is not among them
        float Width;
    };

    // Chooses fonts and glyphs, and finds how wide each letter is.
    void Shape()
    {
        _widths.assign(_letters.size(), 0);
        // One entry more than there are letters, so that the glyphs of letter i lie between
        // entries i and i + 1, for the last letter too.
        _firstGlyph.assign(_letters.size() + 1, 0);
        std::size_t begin = 0;
        while (begin < _letters.size())
        {
            if (IsApart(begin))
            {
                _firstGlyph[begin] = _shaped.size();
                // At size 10 an icon takes (1.15 + 0.2) * 10 = 13.5 pixels, plus letter spacing.
                // Line ends and separators keep width 0.
                if (_letters[begin].Character == Letter::Icon)
                    _widths[begin] = (IconSize + 2 * IconGap) * _style.Size + _style.LetterSpacing;
                ++begin;
                continue;
            }
            const Fonts::Choice choice = Fonts::Find(_style.Font, _writing, _text[begin]);
            int script = ScriptOf(_text[begin]);
            std::size_t end = begin + 1;
            for (; end < _letters.size() && !IsApart(end); ++end)
            {
                const int next = ScriptOf(_text[end]);
                if ((next && script && next != script) ||
                    (_text[end] != SoftHyphen &&
                     Fonts::Find(_style.Font, _writing, _text[end]).Face != choice.Face))
                    break;
                script = script ? script : next;
            }
            ShapeRun(begin, end, choice);
            begin = end;
        }
        _firstGlyph.back() = _shaped.size();
        // Going backwards, a letter without glyphs takes the start of the next one, which gives it
        // an empty range. So does a letter that shares a glyph numbered for its neighbour.
        for (std::size_t i = _letters.size(); i-- > 0;) // letters without a glyph of their own
            _firstGlyph[i] = std::min(_firstGlyph[i], _firstGlyph[i + 1]);
    }

    bool IsApart(std::size_t letter) const
    {
        const char32_t character = _text[letter];
        return character == U'\n' || character == Letter::Icon || character == Letter::Separator;
    }

    void ShapeRun(std::size_t begin, std::size_t end, Fonts::Choice choice)
    {
        const float size = _style.Size * choice.Scale;
        std::vector<FontFace::Glyph> glyphs;
        choice.Face->Shape(std::u32string_view(_text).substr(begin, end - begin), _style.HasKerning,
                           glyphs);
        for (std::size_t letter = begin; letter < end; ++letter)
            _firstGlyph[letter] = std::string::npos;
        for (FontFace::Glyph& glyph : glyphs)
        {
            // The number counts from the start of the run; from here on it counts from the start
            // of the whole text.
            glyph.Letter += static_cast<int>(begin);
            const auto letter = static_cast<std::size_t>(glyph.Letter);
            _firstGlyph[letter] = std::min(_firstGlyph[letter], _shaped.size());
            _widths[letter] += glyph.Advance * size;
            _shaped.push_back({glyph, choice.Face, size});
        }
        for (std::size_t letter = begin; letter < end; ++letter)
            if (_text[letter] == SoftHyphen)
                _widths[letter] = 0;
            else
                _widths[letter] += _style.LetterSpacing;
    }

    void BreakLines(float width)
    {
        _lines.clear();
        _cuts = 0;
        std::size_t begin = 0;
        // The end of the text closes a paragraph as well, so a text that closes with a line end
        // gets an empty last line.
        for (std::size_t i = 0; i <= _letters.size(); ++i)
            if (i == _letters.size() || _text[i] == U'\n')
            {
                BreakParagraph(begin, i, width);
                begin = i + 1;
            }
    }

    void BreakParagraph(std::size_t begin, std::size_t end, float width)
    {
        // Fills lines greedily. At letter i, length is the width of the letters from begin up to
        // i, without i itself.
        std::size_t lastBreak = begin;
        float length = 0, clause = 0; // how far the line and its last whole clause go
        for (std::size_t i = begin; i < end; length += _widths[i++])
        {
            // Given a width of 100, a clause that ends at 70 keeps a break at 85 from being
            // chosen, so the line goes back to 70 unless another clause ends in time. One that
            // ends at 40 is under 60 and holds nothing back.
            if (i > begin && EndsClause(_text[i - 1]))
                clause = length;
            // A soft hyphen is seen, and needs room, only where the line ends with it. A clause
            // that fills most of its line ends it.
            if (_breaks[i] && (_text[i - 1] != SoftHyphen || length + HyphenWidth() <= width) &&
                (clause < width * FullEnough || clause == length))
                lastBreak = i;
            // Spaces may hang over, and the last letter's spacing doesn't count: at width 100, a
            // length of 92 and a letter of 9 with spacing 1 just fit. Because i > begin, a line
            // keeps at least one letter however narrow the width.
            if (width > 0 && i > begin && !IsSpace(_text[i]) &&
                length + _widths[i] - _style.LetterSpacing > width + 0.01f)
            {
                const bool isWhole = lastBreak > begin;
                const std::size_t cut = isWhole ? lastBreak : CutOf(begin, i);
                _cuts += !isWhole;
                AddLine(begin, cut);
                // Goes back to the cut and measures again from there. The loop's own step then
                // adds the letter at the cut, the first of the new line, so length must be 0 here.
                begin = lastBreak = i = cut;
                length = clause = 0;
            }
        }
        AddLine(begin, end);
    }

    // Where a word that is too long goes on in the next line.
    std::size_t CutOf(std::size_t begin, std::size_t end) const
    {
        // Steps back from the overflowing letter until neither side forbids the cut. If no place
        // will do, the word is cut at the overflow regardless. The result stays above begin, which
        // keeps the paragraph advancing.
        std::size_t cut = end;
        while (cut > begin + 1 && !CanCutBefore(_text, cut))
            --cut;
        if (!CanCutBefore(_text, cut))
            cut = end;
        if (cut > begin + 1 && _text[cut - 1] == SoftHyphen)
            --cut; // there is no room to show it
        return cut;
    }

    void AddLine(std::size_t begin, std::size_t end)
    {
        // Hanging spaces stay among the line's letters but don't widen it, or they would shift
        // centred and right-aligned lines.
        std::size_t seen = end;
        while (seen > begin && IsSpace(_text[seen - 1]))
            --seen;
        float width = 0;
        for (std::size_t i = begin; i < seen; ++i)
            width += _widths[i];
        if (seen > begin)
            width -= _style.LetterSpacing;
        if (EndsInHyphen(end))
            width += HyphenWidth();
        _lines.push_back({begin, end, std::max(width, 0.f)});
    }

    // Where words are as short as their signs, a last line of two or three looks forgotten.
    bool IsEndLost() const
    {
        constexpr int Few = 5;
        const bool hasWords = _writing == Writing::Latin || _writing == Writing::Cyrillic ||
                              _writing == Writing::Korean;
        return !hasWords && _lines.size() > 1 && _lines.back().End - _lines.back().First < Few;
    }

    bool EndsInHyphen(std::size_t end) const
    {
        // At the end of the text or of a paragraph no word is broken, so the soft hyphen stays
        // unseen.
        return end > 0 && end < _text.size() && _text[end - 1] == SoftHyphen && _text[end] != U'\n';
    }

    float HyphenWidth()
    {
        if (_hyphen.empty())
        {
            const Fonts::Choice choice = Fonts::Find(_style.Font, _writing, U'-');
            choice.Face->Shape(U"-", false, _hyphen);
            _hyphenFace = choice;
        }
        return _hyphen[0].Advance * _style.Size * _hyphenFace.Scale;
    }

    // The narrowest width that needs no more lines and cuts no more words.
    void Balance()
    {
        const std::size_t lines = _lines.size();
        const int cuts = _cuts;
        // The upper bound is a width known to do, at first the one already tried. With a wrap
        // width of 400, the range from 200 to 400 is halved eight times until it is no more than 1
        // pixel.
        float least = _style.WrapWidth / 2, most = _style.WrapWidth;
        while (most - least > 1)
        {
            const float width = (least + most) / 2;
            BreakLines(width);
            (_lines.size() <= lines && _cuts <= cuts ? most : least) = width;
        }
        // The last width tried may have been too narrow, so the lines are made once more with one
        // that did.
        BreakLines(most);
    }

    void Place()
    {
        float width = 0;
        for (const Line& line : _lines)
            width = std::max(width, line.Width);
        Vec2 scale = _style.Scale;
        if (_style.FitWidth > 0 && width * std::abs(scale.X) > _style.FitWidth)
        {
            constexpr float LeastShare = 0.8f; // smaller letters look like a mistake
            // A width of 400 with room for 200 gives 0.5: the text is still shrunk, in height too,
            // and the lack of room is noted.
            const float share = _style.FitWidth / (width * std::abs(scale.X));
            if (share < LeastShare)
                Missing::Note("room for", _source);
            scale *= share;
        }

        const int anchor = static_cast<int>(_style.Anchor);
        // Anchors are ordered in rows of three: MiddleRight is 5, so across is 1 and down is 0.5.
        // Alignments come after AsAnchor, so Left, 1, becomes 0 and Right, 3, becomes 1.
        const float across = static_cast<float>(anchor % 3) / 2; // 0 left, 1 right
        const float down = static_cast<float>(anchor / 3) / 2;   // 0 top, 1 bottom
        const float alignment = _style.Alignment == TextAlignment::AsAnchor
                                    ? across
                                    : static_cast<float>(_style.Alignment) / 2 - 0.5f;
        const float step = _style.Line + _style.LineSpacing;
        // Extra spacing goes only between lines: three lines of 13 with 2 more make 15 * 2 + 13 =
        // 43. An upper anchor puts the top at 0, a lower one at 43.
        const float height = step * static_cast<float>(_lines.size() - 1) + _style.Line;
        const float left = -width * across, top = height * down;

        _made._lineCount = static_cast<int>(_lines.size());
        _made._bounds = {Vec2{left, top - height} * scale, Vec2{left + width, top} * scale};
        for (std::size_t number = 0; number < _lines.size(); ++number)
        {
            const Line& line = _lines[number];
            PlaceLetters(line,
                         {left + (width - line.Width) * alignment,
                          top - step * static_cast<float>(number) - _style.Line / 2},
                         scale);
        }
    }

    // The middle of a line is the middle of its capitals.
    void PlaceLetters(const Line& line, Vec2 start, Vec2 scale)
    {
        Vec2 pen{start.X, start.Y - _capitals / 2};
        for (std::size_t i = line.First; i < line.End; ++i)
        {
            const Letter& letter = _letters[i];
            const int number = static_cast<int>(i);
            if (letter.Character == Letter::Separator)
                _made._separators.push_back({start.Y * scale.Y, number});
            else if (letter.Character == Letter::Icon)
            {
                const float size = IconSize * _style.Size;
                const Vec2 centre{pen.X + IconGap * _style.Size + size / 2, start.Y};
                const Rect place = Rect::Around(centre, {size, size});
                _made._icons.push_back({letter.IconNumber,
                                        {place.Min * scale, place.Max * scale},
                                        letter.Shown.Top,
                                        number});
            }
            else if (!IsSpace(letter.Character) && letter.Character != SoftHyphen)
            {
                // Several glyphs of one letter follow each other by their advances, while the pen
                // itself moves once, by the letter's whole width.
                float shift = 0;
                for (std::size_t g = _firstGlyph[i];
                     g < _firstGlyph[i + 1] && _shaped[g].Glyph.Letter == number; ++g)
                {
                    const Shaped& shaped = _shaped[g];
                    AddGlyph(shaped.Face, shaped.Glyph.Index, shaped.Size,
                             pen + Vec2{shift, 0} + shaped.Glyph.Offset * shaped.Size, scale, i);
                    shift += shaped.Glyph.Advance * shaped.Size;
                }
            }
            pen.X += _widths[i];
        }
        if (EndsInHyphen(line.End))
        {
            // Called for its side effect of filling _hyphen and _hyphenFace. The drawn hyphen
            // takes the paint and shaking of the soft hyphen it stands for.
            HyphenWidth();
            AddGlyph(_hyphenFace.Face, _hyphen[0].Index, _style.Size * _hyphenFace.Scale, pen,
                     scale, line.End - 1);
        }
    }

    void AddGlyph(const FontFace* face, std::uint32_t index, float size, Vec2 pen, Vec2 scale,
                  std::size_t letter)
    {
        _made._glyphs.push_back({face, index, pen * scale, Vec2{size, size} * scale,
                                 _letters[letter].Shown, _capitals * scale.Y,
                                 _letters[letter].Shaking, static_cast<int>(letter)});
    }

    TextLayout& _made;
    const std::string_view _source;
    const TextStyle& _style;
    const Writing _writing;
    std::vector<Letter> _letters;
    std::u32string _text;
    std::vector<bool> _breaks; // before which letters
    std::vector<Shaped> _shaped;
    std::vector<std::size_t> _firstGlyph; // of each letter
    std::vector<float> _widths;           // of each letter
    std::vector<Line> _lines;
    int _cuts = 0; // words that have no room in one line
    std::vector<FontFace::Glyph> _hyphen;
    Fonts::Choice _hyphenFace{};
    float _capitals;
};

TextLayout::TextLayout(std::string_view text, const TextStyle& style)
{
    Builder(*this, text, style).Build();
}
