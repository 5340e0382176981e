// Pictures of letters, drawn at the very size at which they are shown, and packed into pages as
// they are needed.
#pragma once

#include "engine/text/FontFace.h"

class Texture;

class GlyphAtlas
{
public:
    static constexpr int PageSize = 1024; // texels
    // A letter may stand at a quarter of a pixel, so that its distances look even.
    static constexpr int Shifts = 4;

    struct Glyph
    {
        const FontFace* Face;
        std::uint32_t Index;
        float PixelsPerEm;
        int Shift = 0; // in quarters of a pixel, 0 ... 3
        GlyphFace Part = GlyphFace::Fill;
        float Rim = 0; // pixels
    };

    struct Place
    {
        int Page = -1; // -1: nothing is to be seen of it, as of a space
        int Column = 0, Row = 0, Width = 0, Height = 0; // texels; row 0 is the lowest
        int Left = 0, Bottom = 0;                       // pixels from the pen
    };
    // Draws the letter if it is new. Its place holds for this frame: when too many pages are full,
    // the next frame begins with none.
    static Place Find(const Glyph& glyph);
    static const Texture& PageAt(int page);

    // The sizes that letters are drawn in. Between two of them a letter is stretched a little.
    static float NearestSize(float pixelsPerEm);
};
