/*
 * Reads and writes PNG pictures through libpng's simplified interface, in one pixel format and
 * with the bottom row first. Both readers pass through Open, which takes in the header and checks
 * the size before any memory is claimed for pixels. Failures throw, and PngImage's destructor then
 * frees what libpng holds.
 */
#include "engine/render/Pixels.h"

#include <png.h>

#include <stdexcept>

namespace
{
// Larger ones are damaged or meant to do harm.
constexpr unsigned LargestSide = 16384;

struct PngImage : png_image
{
    // libpng refuses an image without this version, and needs the other fields zeroed.
    PngImage() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~PngImage() { png_image_free(this); }

    // The bytes of a pixel stand in memory as alpha, blue, green, red, which reads as 0xRRGGBBAA.
    static constexpr unsigned PixelFormat = PNG_FORMAT_ABGR;
};

[[noreturn]] void Fail(const std::string& file, const std::string& reason)
{
    throw std::runtime_error(file + ": " + reason);
}

void Open(PngImage& image, const std::string& file)
{
    if (!png_image_begin_read_from_file(&image, file.c_str()))
        Fail(file, image.message);
    // A side of exactly 16384 passes; a square of that size takes 1 GiB of pixels.
    if (image.width > LargestSide || image.height > LargestSide)
        Fail(file, "is too large");
}
} // namespace

Pixels ReadPicture(const std::string& file)
{
    PngImage image;
    Open(image, file);
    image.format = PngImage::PixelFormat;
    Pixels pixels(static_cast<int>(image.width), static_cast<int>(image.height));
    // A width of 3 gives -12 bytes; the pointer still names the buffer's start.
    const auto row = -static_cast<png_int_32>(image.width * 4); // negative: from the bottom
    if (!png_image_finish_read(&image, nullptr, pixels.Cells().data(), row, nullptr))
        Fail(file, image.message);
    return pixels;
}

Cell ReadPictureSize(const std::string& file)
{
    PngImage image;
    Open(image, file);
    return {static_cast<int>(image.width), static_cast<int>(image.height)};
}

void WritePicture(const Pixels& pixels, const std::string& file)
{
    PngImage image;
    image.width = static_cast<unsigned>(pixels.Width());
    image.height = static_cast<unsigned>(pixels.Height());
    image.format = PngImage::PixelFormat;
    // Negative as in ReadPicture, so that a picture written and read again stays upright.
    const auto row = -static_cast<png_int_32>(image.width * 4);
    if (!png_image_write_to_file(&image, file.c_str(), 0, pixels.Cells().data(), row, nullptr))
        Fail(file, image.message);
}
