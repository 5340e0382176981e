/*
 * Draws a square picture that carries a name in tiny letters. DrawPlaceholder fills the ground,
 * lays the rim, then walks through the name, taking each letter's dots from a fixed table and
 * drawing each dot as a small block. Rows count from the bottom, so the writing starts at a high
 * row and moves down.
 */
#include "engine/sprites/Placeholder.h"

#include <cctype>

namespace
{
constexpr int Side = 96;      // texels: as large as a tile
constexpr int GlyphScale = 2; // texels for each dot
constexpr int GlyphWidth = 3, GlyphHeight = 5;
constexpr std::uint32_t Ground = 0xC02080FF, Edge = 0xFFE040FF, Ink = 0xFFFFFFFF;

// Five rows of three dots each, from the top, as octal digits.
struct Glyph
{
    char Letter;
    unsigned Rows;
};
constexpr Glyph Glyphs[] = {
    {'a', 025755}, {'b', 065656}, {'c', 034443}, {'d', 065556}, {'e', 074647}, {'f', 074644},
    {'g', 034553}, {'h', 055755}, {'i', 072227}, {'j', 011152}, {'k', 055655}, {'l', 044447},
    {'m', 057755}, {'n', 065555}, {'o', 025552}, {'p', 065644}, {'q', 025563}, {'r', 065655},
    {'s', 034216}, {'t', 072222}, {'u', 055557}, {'v', 055552}, {'w', 055775}, {'x', 055255},
    {'y', 055222}, {'z', 071247}, {'0', 075557}, {'1', 026227}, {'2', 061247}, {'3', 061216},
    {'4', 055711}, {'5', 074616}, {'6', 034757}, {'7', 071222}, {'8', 075757}, {'9', 075716},
    {'-', 000700}, {'_', 000007}, {'/', 011244}};

// Capitals share the dots of small letters. A sign without an entry, such as a space, gives 0 and
// leaves a gap.
unsigned RowsOf(char letter)
{
    for (const Glyph& glyph : Glyphs)
        if (glyph.Letter == std::tolower(static_cast<unsigned char>(letter)))
            return glyph.Rows;
    return 0;
}

void DrawDot(Pixels& pixels, int column, int row)
{
    for (int x = 0; x < GlyphScale; ++x)
        for (int y = 0; y < GlyphScale; ++y)
            pixels[{column + x, row - y}] = Ink;
}
} // namespace

Pixels DrawPlaceholder(std::string_view name)
{
    Pixels pixels(Side, Side, Ground);
    for (int i = 0; i < Side; ++i)
        for (int rim : {0, 1, Side - 2, Side - 1})
            pixels[{i, rim}] = pixels[{rim, i}] = Edge;

    constexpr int Margin = 6, Advance = (GlyphWidth + 1) * GlyphScale,
                  LineHeight = (GlyphHeight + 2) * GlyphScale;
    int column = Margin, row = Side - 1 - Margin;
    for (const char letter : name)
    {
        // Letters stand 8 texels apart from column 6 to 78, so a line holds ten.
        if (column + Advance > Side - Margin)
        {
            column = Margin;
            row -= LineHeight;
        }
        // Lines begin at rows 89, 75, 61, 47 and 33; the next, 19, is below 20, so names are cut
        // after fifty letters.
        if (row < Margin + LineHeight)
            break;
        const unsigned rows = RowsOf(letter);
        // The upper left dot is bit 4 * 3 + 2 = 14, the lower right one bit 0.
        for (int y = 0; y < GlyphHeight; ++y)
            for (int x = 0; x < GlyphWidth; ++x)
                if (rows >> ((GlyphHeight - 1 - y) * 3 + GlyphWidth - 1 - x) & 1)
                    DrawDot(pixels, column + x * GlyphScale, row - y * GlyphScale);
        column += Advance;
    }
    return pixels;
}
