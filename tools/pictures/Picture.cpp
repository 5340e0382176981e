/*
 * Paints SVG into cropped pictures, and writes and reads pictures as PNG. PaintSvg has librsvg
 * draw onto a Cairo surface, finds the box around what can be seen and copies that out, with the
 * colours no longer multiplied by alpha. A texel holds red in its lowest byte and alpha in its
 * highest, which on a little-endian machine gives the byte order of 8-bit RGBA, so whole rows go
 * to and from libpng without conversion. Errors that librsvg and libpng report are thrown as
 * std::runtime_error.
 */
#include "Picture.h"

#include <cairo.h>
#include <cstdio>
#include <librsvg/rsvg.h>
#include <memory>
#include <png.h>
#include <stdexcept>

Painted PaintSvg(const std::string& svg, const Rect& area, bool mustBeWhole)
{
    // Fractions of the area are cut off, here and at its corner, so only whole numbers come
    // through as given.
    const int width = static_cast<int>(area.Size().X), height = static_cast<int>(area.Size().Y);
    const std::string document = "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"" +
                                 std::to_string(width) + "\" height=\"" + std::to_string(height) +
                                 "\" viewBox=\"" + std::to_string(static_cast<int>(area.Min.X)) +
                                 " " + std::to_string(static_cast<int>(area.Min.Y)) + " " +
                                 std::to_string(width) + " " + std::to_string(height) + "\">" +
                                 svg + "</svg>";

    GError* error = nullptr;
    // Takes the error by reference, as it is filled in only later. The message is copied before
    // g_clear_error frees it.
    const auto fail = [&error] {
        std::string reason = error ? error->message : "can't be painted";
        g_clear_error(&error);
        throw std::runtime_error(reason);
    };
    std::unique_ptr<RsvgHandle, void (*)(void*)> drawing(
        rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(document.data()), document.size(),
                                  &error),
        g_object_unref);
    if (!drawing)
        fail();
    std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> surface(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height), cairo_surface_destroy);
    std::unique_ptr<cairo_t, void (*)(cairo_t*)> canvas(cairo_create(surface.get()), cairo_destroy);
    const RsvgRectangle whole{0, 0, static_cast<double>(width), static_cast<double>(height)};
    if (!rsvg_handle_render_document(drawing.get(), canvas.get(), &whole, &error))
        fail();
    // Cairo may hold drawing back; it has to be finished before the bytes are read directly.
    cairo_surface_flush(surface.get());

    const unsigned char* bytes = cairo_image_surface_get_data(surface.get());
    // Counted in bytes, and possibly more than four times the width, so a row is found before the
    // cast to texels.
    const int stride = cairo_image_surface_get_stride(surface.get());
    const auto row = [&](int y) {
        return reinterpret_cast<const std::uint32_t*>(bytes + y * stride);
    };

    // A trace of less than a hundredth is no picture.
    constexpr std::uint32_t FaintestAlpha = 3;
    // An inside-out box: the first visible texel sets all four sides, and a right side still at -1
    // means that there was none.
    int left = width, top = height, right = -1, bottom = -1;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (row(y)[x] >> 24 >= FaintestAlpha)
            {
                left = std::min(left, x), right = std::max(right, x);
                top = std::min(top, y), bottom = y;
            }
    // With an area from -400 to 400 the clear texel lies at 400 - 400 = 0, the origin. In the
    // other branch, a drawing that touches the border may go on beyond it, so it is refused if it
    // must be whole.
    if (right < 0) // nothing to see: one clear texel
        left = right = width / 2, top = bottom = height / 2;
    else if (mustBeWhole && (!left || !top || right == width - 1 || bottom == height - 1))
        throw std::runtime_error("is too large; give it an area");

    Painted painted{Picture(right - left + 1, bottom - top + 1),
                    left + static_cast<int>(area.Min.X), top + static_cast<int>(area.Min.Y)};
    for (int y = top; y <= bottom; ++y)
        for (int x = left; x <= right; ++x)
        {
            // Cairo multiplies colours with alpha, and keeps them as 0xAARRGGBB.
            const std::uint32_t texel = row(y)[x], alpha = texel >> 24;
            // Divides by alpha, rounded to the nearest: a stored 64 under alpha 128 gives (64 *
            // 255 + 64) / 128 = 128. A clear texel would divide by zero, and the limit keeps a
            // part larger than its alpha from spilling into the next byte.
            const auto part = [&](int shift) {
                return alpha ? std::min(255u, ((texel >> shift & 255) * 255 + alpha / 2) / alpha)
                             : 0;
            };
            painted.Inside.At(x - left, y - top) =
                part(16) | part(8) << 8 | part(0) << 16 | alpha << 24;
        }
    return painted;
}

namespace
{
// Closes its file when it goes out of scope, also when an exception passes. It is handed to libpng
// as the error pointer too, so it must outlive the png structures that refer to it.
struct PngFile
{
    PngFile(const std::filesystem::path& path, const char* mode)
        : Path(path), File(std::fopen(path.c_str(), mode), std::fclose)
    {
        if (!File)
            throw std::runtime_error(path.string() + ": can't be opened");
    }
    // libpng requires that its error handler never returns; throwing meets that.
    [[noreturn]] static void Fail(png_structp png, png_const_charp reason)
    {
        throw std::runtime_error(static_cast<PngFile*>(png_get_error_ptr(png))->Path.string() +
                                 ": " + reason);
    }

    std::filesystem::path Path;
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> File;
};
} // namespace

void WritePng(const std::filesystem::path& path, const Picture& picture)
{
    PngFile file(path, "wb");
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, &file, PngFile::Fail, nullptr);
    png_infop info = png_create_info_struct(png);
    png_init_io(png, file.File.get());
    png_set_IHDR(png, info, picture.Width, picture.Height, 8, PNG_COLOR_TYPE_RGBA,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    // Flat colours gain nothing from filters, and building fast matters more than a few bytes.
    png_set_filter(png, 0, PNG_FILTER_NONE);
    png_set_compression_level(png, 2);
    png_write_info(png, info);
    for (int y = 0; y < picture.Height; ++y)
        png_write_row(png, reinterpret_cast<png_const_bytep>(
                               &picture.Texels[static_cast<std::size_t>(y) * picture.Width]));
    png_write_end(png, nullptr);
    png_destroy_write_struct(&png, &info);
}

Picture ReadPng(const std::filesystem::path& path)
{
    PngFile file(path, "rb");
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &file, PngFile::Fail, nullptr);
    png_infop info = png_create_info_struct(png);
    png_init_io(png, file.File.get());
    png_read_info(png, info);
    Picture picture(static_cast<int>(png_get_image_width(png, info)),
                    static_cast<int>(png_get_image_height(png, info)));
    // No conversion is requested, so a row must bring four bytes for each texel. Plain 8-bit RGB
    // has three and is refused; a row with more than four would be written past its place in
    // Texels.
    if (png_get_rowbytes(png, info) != static_cast<std::size_t>(picture.Width) * 4)
        PngFile::Fail(png, "holds no colours with alpha");
    for (int y = 0; y < picture.Height; ++y)
        png_read_row(png,
                     reinterpret_cast<png_bytep>(
                         &picture.Texels[static_cast<std::size_t>(y) * picture.Width]),
                     nullptr);
    png_destroy_read_struct(&png, &info, nullptr);
    return picture;
}
