/*
 * Reads and writes the style of a text as JSON. It may be the bare name of a known style, or an
 * object that can name one under "as" and sets further fields itself.
 */
#include "engine/text/TextLayout.h"

#include "engine/core/Fields.h"
#include "engine/core/Log.h"

void TextStyle::Take(std::string_view name)
{
    const TextStyle taken = Fonts::Style(name);
    // Just these four come from the named style; wrapping, anchor, spacing and the rest stay as
    // they were.
    As = taken.As;
    Font = taken.Font;
    Size = taken.Size;
    Line = taken.Line;
}

void TextStyle::Describe(Fields& field)
{
    field("as", &TextStyle::As);
    field("font", &TextStyle::Font);
    field("language", &TextStyle::Language);
    field("size", &TextStyle::Size);
    field("line", &TextStyle::Line);
    field("lineSpacing", &TextStyle::LineSpacing);
    field("letterSpacing", &TextStyle::LetterSpacing);
    field("kerning", &TextStyle::HasKerning);
    field("markup", &TextStyle::HasMarkup);
    field("balanced", &TextStyle::IsBalanced);
    field("anchor", &TextStyle::Anchor);
    field("alignment", &TextStyle::Alignment);
    field("wrapWidth", &TextStyle::WrapWidth);
    field("fitWidth", &TextStyle::FitWidth);
    field("scale", &TextStyle::Scale);
    field("maxLetters", &TextStyle::MaxLetters);
}

void Read(const Json& json, TextStyle& style, Reading& reading)
{
    const Json* name = json.Is(Json::Type::Text) ? &json : json.Find("as");
    // The named style has to be taken before the fields are read, so that they overrule it: with
    // "as" and "size": 20, the size ends as 20. An unknown name is reported, and the fields of an
    // object are still read.
    if (name && Fonts::HasStyle(name->Text()))
        style.Take(name->Text());
    else if (name)
        reading.Fail(fmt::format("no style of text is called \"{}\"", name->Text()));
    if (name != &json)
        FieldsOf<TextStyle>().Read(json, &style, reading);
}

void Write(const TextStyle& style, JsonWriter& json) { FieldsOf<TextStyle>().Write(&style, json); }
