/*
 * Loads the frames and pages of a packed collection for painting with cairo, and offers a canvas
 * that can be saved as PNG. The constructor indexes the frames by name and turns each page into a
 * surface that the collection owns until it is destroyed; Draw finds the page through the frame's
 * number.
 */
#include "pictures/PackedCollection.h"

#include "pictures/Files.h"
#include "pictures/drawing/Picture.h"

#include <fmt/format.h>

namespace fs = std::filesystem;

PackedCollection::PackedCollection(const std::string& name, fs::path resources)
{
    if (resources.empty())
        resources = fs::read_symlink("/proc/self/exe").parent_path() / "../resources";
    const fs::path folder = resources / "pictures";
    _data = ReadRecord<CollectionData>(folder / (name + ".json"));
    for (std::size_t i = 0; i < _data.Frames.size(); ++i)
        _byName[_data.Frames[i].Name] = i;
    // Pages are numbered from 0 without gaps: the first number that has no file ends the loop.
    for (int page = 0; fs::exists(folder / fmt::format("{}_{}.pixels", name, page)); ++page)
    {
        const Picture picture = ReadPicture(folder / fmt::format("{}_{}.pixels", name, page));
        cairo_surface_t* surface =
            cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.Width, picture.Height);
        cairo_surface_flush(surface);
        // One copy does for all rows, as this format has four bytes a pixel and no padding. Cairo
        // must be told before and after its memory is written directly.
        std::copy(picture.Texels.begin(), picture.Texels.end(),
                  reinterpret_cast<std::uint32_t*>(cairo_image_surface_get_data(surface)));
        cairo_surface_mark_dirty(surface);
        _pages.push_back(surface);
    }
}

PackedCollection::~PackedCollection()
{
    for (cairo_surface_t* page : _pages)
        cairo_surface_destroy(page);
}

const FrameData& PackedCollection::Find(std::string_view name) const
{
    auto found = _byName.find(name);
    if (found == _byName.end())
        throw std::runtime_error("no frame is called '" + std::string(name) + "'");
    return _data.Frames[found->second];
}

void PackedCollection::Draw(cairo_t* canvas, const FrameData& frame) const
{
    // Cairo counts downwards, the anchor upwards: a full size of 100 by 80, anchor (0.5, 0) and
    // offset (10, 20) give x = -40 and y = -60.
    const double x = frame.Offset.X - frame.Anchor.X * frame.FullSize.X;
    const double y = frame.Offset.Y - (1 - frame.Anchor.Y) * frame.FullSize.Y;
    cairo_save(canvas);
    cairo_rectangle(canvas, x, y, frame.Size.X, frame.Size.Y);
    cairo_clip(canvas);
    // The whole page is shifted so that the frame lands at x, y; the clip hides its neighbours.
    cairo_set_source_surface(canvas, _pages[static_cast<std::size_t>(frame.Page)],
                             x - frame.Place.X, y - frame.Place.Y);
    cairo_paint(canvas);
    cairo_restore(canvas);
}

Canvas::Canvas(double width, double height, Color background)
    : Surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(width),
                                         static_cast<int>(height))),
      Context(cairo_create(Surface))
{
    cairo_set_source_rgb(Context, background.R, background.G, background.B);
    cairo_paint(Context);
}

Canvas::~Canvas()
{
    cairo_destroy(Context);
    cairo_surface_destroy(Surface);
}

void Canvas::Save(const fs::path& file) const
{
    if (cairo_surface_write_to_png(Surface, file.c_str()) != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error(file.string() + ": can't be written");
}
