// One face of a font that is installed on this system: its letters' widths, and their pictures.
#pragma once

#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// How a letter is coloured in: itself, a rim around it that leaves it free, or its whole shadow.
enum class GlyphFace : std::uint8_t { Fill, Outline, Shadow };

// How much of each pixel a letter covers, row by row from the top.
struct GlyphPicture
{
    int Width = 0, Height = 0;
    int Left = 0, Bottom = 0; // pixels from the pen to the lower left corner
    std::vector<std::uint8_t> Coverage;
};

class FontFace
{
public:
    // The installed face that is nearest in weight (400 regular, 700 bold). A family that is
    // missing is logged once, and another one stands in for it.
    static const FontFace& Find(const std::string& family, int weight);
    ~FontFace();

    bool Has(char32_t character) const;
    float CapitalHeight() const { return _capitalHeight; } // in ems, as all that follows

    struct Glyph
    {
        std::uint32_t Index;
        float Advance;
        Vec2 Offset;
        int Letter; // which one of the text it belongs to
    };
    // Chooses and kerns the glyphs of a text that is all in this face.
    void Shape(std::u32string_view text, bool hasKerning, std::vector<Glyph>& glyphs) const;

    // `shift` moves the letter to the right, by less than a pixel; `rim` is the width of outlines.
    GlyphPicture Draw(std::uint32_t glyph, float pixelsPerEm, float shift, GlyphFace face,
                      float rim) const;

private:
    FontFace(const std::string& family, int weight);
    struct Handles;
    std::unique_ptr<Handles> _handles;
    float _capitalHeight = 0.7f;
};
