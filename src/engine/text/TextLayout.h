// A text set in lines. What is measured and what is drawn both come from here.
#pragma once

#include "engine/text/Fonts.h"
#include "engine/text/TextMarkup.h"

#include "engine/math/Vector.h"

#include <optional>
#include <string>

// Which point of the text stands at its place. Lines keep to the same side.
ENUM(TextAnchor, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight,
     LowerLeft, LowerCenter, LowerRight);
ENUM(TextAlignment, AsAnchor, Left, Center, Right);

class Fields;
class Json;
class JsonWriter;
class Reading;

// Lengths are base pixels, 100 to a unit of the world. In templates a style is one of the table,
// perhaps with changes: "title", or { "as": "title", "anchor": "MiddleCenter" }.
struct TextStyle
{
    static constexpr int MostLetters = 16000;

    std::string As = {}; // the style of the table that it was taken from

    DesignFont Font = DesignFont::Small;
    std::optional<Writing> Language = {};     // else the current one
    float Size = 10;                          // of an em
    float Line = 13;                          // from one line to the next
    float LineSpacing = 0, LetterSpacing = 0; // in addition
    bool HasKerning = true;
    bool HasMarkup = true;
    bool IsBalanced = false; // lines of nearly the same length, for titles
    TextAnchor Anchor = TextAnchor::UpperLeft;
    TextAlignment Alignment = TextAlignment::AsAnchor;
    float WrapWidth = 0; // 0: lines end only where the text says so
    float FitWidth = 0;  // a wider text is drawn smaller; 0: never
    Vec2 Scale{1, 1};
    int MaxLetters = MostLetters; // further ones are left out

    void Take(std::string_view name); // font, size and line of a style of the table
    static void Describe(Fields& field);
};
void Read(const Json& json, TextStyle& style, Reading& reading);
void Write(const TextStyle& style, JsonWriter& json);

class TextLayout
{
public:
    TextLayout() = default;
    TextLayout(std::string_view text, const TextStyle& style);

    struct Glyph
    {
        const FontFace* Face;
        std::uint32_t Index;
        Vec2 Place;  // of the pen, on the base line
        Vec2 Em;     // how large an em is
        Paint Shown; // the gradient runs from the height of capitals to the base line
        float Capitals;
        int Shaking;
        int Letter; // its number in the text, marks not counted
    };
    struct Icon
    {
        int Number;
        Rect Place;
        Color Tint;
        int Letter;
    };
    struct Separator
    {
        float Y; // its middle
        int Letter;
    };
    const std::vector<Glyph>& Glyphs() const { return _glyphs; }
    const std::vector<Icon>& Icons() const { return _icons; }
    const std::vector<Separator>& Separators() const { return _separators; }

    // Upright around the place that the anchor names; as wide as the longest line, as high as all.
    const Rect& Bounds() const { return _bounds; }
    float Width() const { return _bounds.Size().X; }
    float Height() const { return _bounds.Size().Y; }
    int LetterCount() const { return _letterCount; }
    int LineCount() const { return _lineCount; }

private:
    class Builder;
    std::vector<Glyph> _glyphs;
    std::vector<Icon> _icons;
    std::vector<Separator> _separators;
    Rect _bounds;
    int _letterCount = 0, _lineCount = 0;
};
