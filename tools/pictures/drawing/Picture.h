// Painted texels, and how they are stored.
#pragma once

#include "engine/math/Vector.h"

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

// Texels are 0xAARRGGBB, and colours carry their alpha.
struct Picture
{
    int Width = 0, Height = 0;
    std::vector<std::uint32_t> Texels; // rows from the top

    Picture() = default;
    Picture(int width, int height)
        : Width(width), Height(height), Texels(static_cast<std::size_t>(width) * height)
    {}
    std::uint32_t& At(int x, int y) { return Texels[static_cast<std::size_t>(y) * Width + x]; }
    std::uint32_t At(int x, int y) const { return const_cast<Picture*>(this)->At(x, y); }
};

// What was painted, without its transparent rims.
struct Painted
{
    Picture Inside;
    int X = 0, Y = 0; // of its upper left corner, from the origin of the drawing

    Rect Bounds() const
    {
        const Vec2 corner{static_cast<float>(X), static_cast<float>(Y)};
        return {corner,
                corner + Vec2{static_cast<float>(Inside.Width), static_cast<float>(Inside.Height)}};
    }
};

// Paints what lies in the area, which has whole numbers for corners; throws if the drawing is
// wrong or, where it shall be whole, reaches the area's edge.
Painted PaintSvg(const std::string& svg, const Rect& area, bool mustBeWhole);

// As the game reads them.
void WritePicture(const std::filesystem::path& file, const Picture& picture);
Picture ReadPicture(const std::filesystem::path& file);
