/*
 * Turns a text into a tree of elements in one pass, with a single position that only moves
 * forward. ReadDocument looks for the first element, ReadElement reads it and calls itself for
 * each child, and small helpers test what lies at the position or move it on. Any text that
 * doesn't fit ends in Fail, so a caller gets a whole tree or an error. What follows the first
 * element is not read.
 */
#include "pictures/drawing/Markup.h"

#include <algorithm>
#include <stdexcept>

namespace
{
class Reader
{
public:
    explicit Reader(std::string_view text) : _text(text) {}

    Element ReadDocument()
    {
        SkipToElement();
        if (_at >= _text.size())
            Fail("there is no element");
        return ReadElement();
    }

private:
    [[noreturn]] void Fail(const std::string& reason) const
    {
        // A failed search leaves _at at npos, so it is held within the text; the error then names
        // the last line.
        auto end = _text.begin() + static_cast<std::ptrdiff_t>(std::min(_at, _text.size()));
        throw std::runtime_error(
            "line " + std::to_string(std::count(_text.begin(), end, '\n') + 1) + ": " + reason);
    }

    bool Sees(std::string_view piece) const { return _text.substr(_at).starts_with(piece); }

    void SkipPast(std::string_view piece)
    {
        _at = _text.find(piece, _at);
        if (_at == _text.npos)
            Fail("'" + std::string(piece) + "' is missing");
        _at += piece.size();
    }

    // Text between elements, comments and declarations draw nothing.
    void SkipToElement()
    {
        for (;;)
        {
            _at = std::min(_text.find('<', _at), _text.size());
            // This has to be tested before "<!", which also fits a comment but would end it at the
            // first '>' inside.
            if (Sees("<!--"))
                SkipPast("-->");
            else if (Sees("<?") || Sees("<!"))
                SkipPast(">");
            else
                return;
        }
    }

    void SkipSpace() { _at = std::min(_text.find_first_not_of(" \t\r\n", _at), _text.size()); }

    std::string ReadUpTo(std::string_view ends)
    {
        auto end = std::min(_text.find_first_of(ends, _at), _text.size());
        std::string piece(_text.substr(_at, end - _at));
        _at = end;
        return piece;
    }

    Element ReadElement()
    {
        ++_at; // <
        Element element{ReadUpTo(" \t\r\n/>"), {}, {}};
        // At the end of the text neither mark is seen; the name is then empty, and the missing '='
        // ends the loop with an error.
        for (SkipSpace(); !Sees("/") && !Sees(">"); SkipSpace())
        {
            std::string name = ReadUpTo("= \t\r\n/>");
            SkipSpace();
            if (!Sees("="))
                Fail("'" + name + "' has no value");
            ++_at;
            SkipSpace();
            if (!Sees("\"") && !Sees("'"))
                Fail("the value of '" + name + "' needs quotes");
            // The quote that opens a value also closes it, so "it's" may hold the other kind. The
            // value is kept as written, entities such as &amp; included.
            std::string quote(1, _text[_at++]);
            element.Attributes.emplace_back(name, ReadUpTo(quote));
            ++_at;
        }
        if (Sees("/"))
        {
            SkipPast(">");
            return element;
        }
        ++_at; // >
        for (SkipToElement(); !Sees("</"); SkipToElement())
        {
            if (_at >= _text.size())
                Fail("'" + element.Tag + "' is not closed");
            element.Children.push_back(ReadElement());
        }
        _at += 2;
        if (std::string closed = ReadUpTo(" >"); closed != element.Tag)
            Fail("'" + element.Tag + "' is closed as '" + closed + "'");
        SkipPast(">");
        return element;
    }

    std::string_view _text;
    std::size_t _at = 0;
};
} // namespace

Element ReadMarkup(std::string_view text) { return Reader(text).ReadDocument(); }
