/*
 * Reads a text into letters, each with the paint and shaking in force where it stands. The reader
 * eats the text from its front: at ^ or < it tries a mark first, and what is refused is added as
 * an ordinary character. A method that refuses a mark must leave the text and the reader's state
 * untouched, since the same character is then read again. Paints pile up on a stack, so that a
 * mark can return to the one before.
 */
#include "engine/text/TextMarkup.h"

#include "engine/core/Culture.h"
#include "engine/core/ParseNumber.h"
#include "engine/core/Utf8.h"
#include "engine/text/Fonts.h"

#include <charconv>
#include <optional>

namespace
{
// Takes 4, 6 or 8 hexadecimal digits, which need not be all of the text.
std::optional<Color> ReadColor(std::string_view text, std::size_t digits)
{
    const auto value = ParseNumber<std::uint32_t>(text.substr(0, digits), 16);
    if (!value || text.size() < digits)
        return {};
    if (digits == 8)
        return Color::FromBytes(*value);
    if (digits == 6)
        return Color::FromBytes(*value << 8 | 0xFF);
    // Each digit gives one part of the colour in fifteenths: F80F becomes 1, 0.53, 0 and 1.
    const auto part = [&](int shift) { return static_cast<float>(*value >> shift & 15) / 15.f; };
    return Color{part(12), part(8), part(4), part(0)};
}

class Reader
{
public:
    explicit Reader(std::string_view text) : _text(text) {}

    std::vector<Letter> Read()
    {
        while (!_text.empty())
            if (!(_text[0] == '^' && TakeCode()) && !(_text[0] == '<' && TakeTag()))
                Add(TakeCharacter(_text));
        return std::move(_letters);
    }

private:
    void Add(char32_t character)
    {
        // A blank after 。 adds no letter, so further blanks behind it are dropped as well.
        if (character == U'\r' || (character == U' ' && IsBehindWideStop()))
            return;
        if (character == U':' && _text.starts_with(' ') && IsBehindWord())
            AddColon();
        else if (character == U'$' || character == U'@')
            AddIcon(character == U'$' ? GoldIcon : ExperienceIcon, {});
        else
            _letters.push_back({character, _paints.back(), _shaking});
    }

    bool IsBehindWord() const
    {
        const char32_t last = _letters.empty() ? U' ' : _letters.back().Character;
        return last != U' ' && last != U'\u00A0';
    }

    // Sentences are joined with a blank. Chinese and Japanese full stops bring their own.
    bool IsBehindWideStop() const
    {
        return !_letters.empty() && _letters.back().Character == U'。';
    }

    // Names stand before their values with ": ", which each language writes in its own way.
    void AddColon()
    {
        // The colon itself is already taken; the blank after it goes too, since the language's
        // string replaces both.
        _text.remove_prefix(1);
        for (std::string_view colon = Culture::Current().Colon; !colon.empty();)
            _letters.push_back({TakeCharacter(colon), _paints.back(), _shaking});
    }

    void AddIcon(int number, std::optional<Color> color)
    {
        // Marked as its own even without a colour, so the icon doesn't follow the paint of the
        // text around it.
        const Paint paint = color ? Paint{*color, *color, true} : Paint{{}, {}, true};
        _letters.push_back({Letter::Icon, paint, _shaking, number});
    }

    bool TakeCode()
    {
        // A ^ at the very end gets the code 0, which no case accepts, so it stays in the text.
        const char code = _text.size() > 1 ? _text[1] : '\0';
        const std::string_view rest = _text.substr(std::min<std::size_t>(2, _text.size()));
        switch (code)
        {
        case 'C':
            return TakePaint(rest, 8, 1);
        case 'c':
            return TakePaint(rest, 4, 1);
        case 'G':
            return TakePaint(rest, 8, 2);
        case 'g':
            return TakePaint(rest, 4, 2);
        case 'R':
            // The first paint stays, so a ^R too many changes nothing but is still taken out of
            // the text.
            if (_paints.size() > 1)
                _paints.pop_back();
            return Skip(2);
        case 'S':
            if (rest.empty() || rest[0] < '0' || rest[0] > '9')
                return false;
            _shaking = static_cast<std::int8_t>(rest[0] - '0');
            return Skip(3);
        case 'L':
            // Needs a line to itself: no letters before it, then a line end or the end of the
            // text. That line end is left for the next turn.
            if ((!_letters.empty() && _letters.back().Character != U'\n') ||
                !(rest.empty() || rest[0] == '\n' || rest.starts_with("\r\n")))
                return false;
            _letters.push_back({Letter::Separator});
            return Skip(2);
        default:
            if (code < '0' || code > '9')
                return false;
            const Fonts::Gradient gradient = Fonts::GradientAt(code - '0');
            _paints.push_back({gradient.Top, gradient.Bottom, true});
            return Skip(2);
        }
    }

    bool TakePaint(std::string_view rest, std::size_t digits, std::size_t colors)
    {
        const auto top = ReadColor(rest, digits);
        if (!top)
            return false;
        // The first colour was read, so the text has enough digits for this substr. ^G then skips
        // 2 + 8 * 2 = 18 characters.
        const auto bottom = colors == 1 ? top : ReadColor(rest.substr(digits), digits);
        if (!bottom)
            return false;
        _paints.push_back({*top, *bottom, true});
        return Skip(2 + digits * colors);
    }

    bool TakeTag()
    {
        const std::size_t length = _text.find('>');
        if (length == std::string_view::npos)
            return false;
        std::string_view tag = _text.substr(1, length - 1);
        if (tag.starts_with('#') && (tag.size() == 7 || tag.size() == 9))
        {
            const auto color = ReadColor(tag.substr(1), tag.size() - 1);
            if (!color)
                return false;
            _paints.push_back({*color, *color, true});
            return Skip(length + 1);
        }

        constexpr std::string_view Sprite = "sprite=";
        if (!tag.starts_with(Sprite))
            return false;
        tag.remove_prefix(Sprite.size());
        int number = -1;
        const auto result = std::from_chars(tag.data(), tag.data() + tag.size(), number);
        if (result.ec != std::errc() || number < 0)
            return false;
        tag.remove_prefix(static_cast<std::size_t>(result.ptr - tag.data()));
        std::optional<Color> color;
        // Without a # the second test fails, without "color=" the first. A colour that can't be
        // read still leaves the icon, just without a colour given.
        if (const auto hash = tag.find('#'); tag.find("color=") < hash && hash < tag.size())
            color = ReadColor(tag.substr(hash + 1), 6);
        AddIcon(number, color);
        return Skip(length + 1);
    }

    bool Skip(std::size_t length) { return _text.remove_prefix(length), true; }

    std::string_view _text;
    std::vector<Letter> _letters;
    // Holds at least this first paint, which shows the text's colour, so back() has something to
    // return at any time.
    std::vector<Paint> _paints{Paint{}};
    std::int8_t _shaking = 0;
};
} // namespace

std::vector<Letter> ReadMarkup(std::string_view text, bool hasMarkup)
{
    // Without markup $, @ and ": " stay as they are; only carriage returns are left out.
    if (hasMarkup)
        return Reader(text).Read();
    std::vector<Letter> letters;
    while (!text.empty())
        if (const char32_t character = TakeCharacter(text); character != U'\r')
            letters.push_back({character});
    return letters;
}
