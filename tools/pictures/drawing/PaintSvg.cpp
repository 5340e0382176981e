// A change of this file lets all pictures be painted anew.
#include "pictures/drawing/Picture.h"

#include <cairo.h>
#include <librsvg/rsvg.h>
#include <memory>
#include <stdexcept>

// Wraps the shapes in a document whose view is the area, so that one unit of the drawing is one
// texel, renders it and cuts the result down to the texels that show. Sizes and corners lose their
// fractions here.
Painted PaintSvg(const std::string& svg, const Rect& area, bool mustBeWhole)
{
    const int width = static_cast<int>(area.Size().X), height = static_cast<int>(area.Size().Y);
    const std::string document = "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"" +
                                 std::to_string(width) + "\" height=\"" + std::to_string(height) +
                                 "\" viewBox=\"" + std::to_string(static_cast<int>(area.Min.X)) +
                                 " " + std::to_string(static_cast<int>(area.Min.Y)) + " " +
                                 std::to_string(width) + " " + std::to_string(height) + "\">" +
                                 svg + "</svg>";

    GError* error = nullptr;
    const auto fail = [&error] {
        // The message is copied before the error that owns it is freed. A failure may also come
        // without an error, hence the default.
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
    // Cairo may hold back drawing; its texels may be read directly only after a flush.
    cairo_surface_flush(surface.get());

    const unsigned char* bytes = cairo_image_surface_get_data(surface.get());
    const int stride = cairo_image_surface_get_stride(surface.get());
    // The stride counts bytes and can be more than four times the width, so rows are found through
    // it.
    const auto row = [&](int y) {
        return reinterpret_cast<const std::uint32_t*>(bytes + y * stride);
    };

    // A trace of less than a hundredth is no picture.
    constexpr std::uint32_t FaintestAlpha = 3;
    // The bounds start inside out, so right stays at -1 if no texel shows. Rows are visited
    // downwards, so the latest one with a hit is the bottom.
    int left = width, top = height, right = -1, bottom = -1;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (row(y)[x] >> 24 >= FaintestAlpha)
            {
                left = std::min(left, x), right = std::max(right, x);
                top = std::min(top, y), bottom = y;
            }
    // A texel that shows in the outermost row or column counts as cut off when the drawing must be
    // whole. An empty drawing passes even then.
    if (right < 0) // nothing to see: one clear texel
        left = right = width / 2, top = bottom = height / 2;
    else if (mustBeWhole && (!left || !top || right == width - 1 || bottom == height - 1))
        throw std::runtime_error("is too large; give it an area");

    // Both bounds are inclusive: left 10 and right 13 make a width of 4. With an area that begins
    // at -64, X becomes -54.
    Painted painted{Picture(right - left + 1, bottom - top + 1),
                    left + static_cast<int>(area.Min.X), top + static_cast<int>(area.Min.Y)};
    for (int y = top; y <= bottom; ++y)
        std::copy_n(row(y) + left, painted.Inside.Width, &painted.Inside.At(0, y - top));
    return painted;
}
