/*
 * Stores pictures and reads them back. Both ways mirror the rows and rotate each texel by the same
 * number of bits in opposite directions, so a change to one needs the same change in the other.
 */
#include "pictures/drawing/Picture.h"

#include "engine/core/PackedPixels.h"
#include "pictures/Files.h"

#include <bit>

// The game's pixels begin with red, and its rows at the bottom.
constexpr int AlphaBits = 8;

void WritePicture(const std::filesystem::path& file, const Picture& picture)
{
    Grid<std::uint32_t> pixels(picture.Width, picture.Height);
    // The rotation moves alpha from the top to the bottom: 0x80402010 becomes 0x40201080.
    for (int y = 0; y < picture.Height; ++y)
        for (int x = 0; x < picture.Width; ++x)
            pixels[{x, picture.Height - 1 - y}] = std::rotl(picture.At(x, y), AlphaBits);
    WriteFile(file, PackPixels(pixels));
}

Picture ReadPicture(const std::filesystem::path& file)
{
    const std::string packed = ReadFile(file);
    Picture picture;
    WithFile(file, [&] {
        const auto pixels = UnpackPixels(packed);
        picture = Picture(pixels.Width(), pixels.Height());
        for (int y = 0; y < picture.Height; ++y)
            for (int x = 0; x < picture.Width; ++x)
                picture.At(x, y) = std::rotr(pixels[{x, picture.Height - 1 - y}], AlphaBits);
    });
    return picture;
}
