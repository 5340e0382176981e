#include "Sheet.h"

#include "Files.h"
#include "Picture.h"
#include "engine/sprites/CollectionData.h"

#include <cairo.h>
#include <fmt/format.h>
#include <map>

namespace fs = std::filesystem;

namespace
{
// A packed collection that can be painted from.
class Collection
{
public:
    Collection(const std::string& name, fs::path resources)
    {
        if (resources.empty())
            resources = fs::read_symlink("/proc/self/exe").parent_path() / "../resources";
        const fs::path folder = resources / "pictures";
        Data = ReadRecord<CollectionData>(folder / (name + ".json"));
        for (std::size_t i = 0; i < Data.Frames.size(); ++i)
            _byName[Data.Frames[i].Name] = i;
        for (int page = 0; fs::exists(folder / fmt::format("{}_{}.png", name, page)); ++page)
        {
            Picture picture = ReadPng(folder / fmt::format("{}_{}.png", name, page));
            cairo_surface_t* surface =
                cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.Width, picture.Height);
            cairo_surface_flush(surface);
            auto* target = reinterpret_cast<std::uint32_t*>(cairo_image_surface_get_data(surface));
            for (std::size_t i = 0; i < picture.Texels.size(); ++i)
            {
                const std::uint32_t texel = picture.Texels[i], alpha = texel >> 24;
                const auto part = [&](int shift) { return (texel >> shift & 255) * alpha / 255; };
                target[i] = part(0) << 16 | part(8) << 8 | part(16) | alpha << 24;
            }
            cairo_surface_mark_dirty(surface);
            _pages.push_back(surface);
        }
    }
    ~Collection()
    {
        for (cairo_surface_t* page : _pages)
            cairo_surface_destroy(page);
    }
    Collection(const Collection&) = delete;

    const FrameData& Find(std::string_view name) const
    {
        auto found = _byName.find(name);
        if (found == _byName.end())
            throw std::runtime_error("no frame is called '" + std::string(name) + "'");
        return Data.Frames[found->second];
    }

    // The anchor comes to the origin.
    void Draw(cairo_t* canvas, const FrameData& frame, double opacity = 1) const
    {
        const double x = frame.Offset.X - frame.Anchor.X * frame.FullSize.X;
        const double y = frame.Offset.Y - (1 - frame.Anchor.Y) * frame.FullSize.Y;
        cairo_save(canvas);
        cairo_rectangle(canvas, x, y, frame.Size.X, frame.Size.Y);
        cairo_clip(canvas);
        cairo_set_source_surface(canvas, _pages[static_cast<std::size_t>(frame.Page)],
                                 x - frame.Place.X, y - frame.Place.Y);
        cairo_paint_with_alpha(canvas, opacity);
        cairo_restore(canvas);
    }

    CollectionData Data;

private:
    std::vector<cairo_surface_t*> _pages;
    std::map<std::string, std::size_t, std::less<>> _byName;
};

struct Canvas
{
    Canvas(double width, double height, Color background)
        : Surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(width),
                                             static_cast<int>(height))),
          Context(cairo_create(Surface))
    {
        cairo_set_source_rgb(Context, background.R, background.G, background.B);
        cairo_paint(Context);
    }
    ~Canvas()
    {
        cairo_destroy(Context);
        cairo_surface_destroy(Surface);
    }
    void Save(const fs::path& file) const
    {
        if (cairo_surface_write_to_png(Surface, file.c_str()) != CAIRO_STATUS_SUCCESS)
            throw std::runtime_error(file.string() + ": can't be written");
    }
    cairo_surface_t* Surface;
    cairo_t* Context;
};

constexpr Color Ground = Color::FromBytes(0x6f6787ff); // a dungeon's floor
} // namespace

void DrawSheet(const std::string& what, const fs::path& file, fs::path resources)
{
    const auto slash = what.find('/');
    const Collection collection(what.substr(0, slash), std::move(resources));
    const std::string begin = slash == what.npos ? "" : what.substr(slash + 1);

    // Frames of a clip stand side by side, under one name.
    struct Row
    {
        std::string Name;
        std::vector<const FrameData*> Frames;
    };
    std::vector<Row> rows;
    for (const FrameData& frame : collection.Data.Frames)
    {
        if (!frame.Name.starts_with(begin))
            continue;
        const std::string group = frame.Name.find('/') == std::string::npos
                                      ? frame.Name
                                      : frame.Name.substr(0, frame.Name.rfind('_'));
        if (rows.empty() || rows.back().Name != group)
            rows.push_back({group, {}});
        rows.back().Frames.push_back(&frame);
    }

    constexpr double Width = 2000, Gap = 8, Label = 16;
    const auto place = [&](auto&& draw) {
        double x = Gap, y = Gap, high = 0;
        for (const Row& row : rows)
        {
            double wide = 0, tall = 0;
            for (const FrameData* frame : row.Frames)
                wide += frame->FullSize.X + Gap, tall = std::max<double>(tall, frame->FullSize.Y);
            wide = std::max(wide, 7.0 * static_cast<double>(row.Name.size()));
            if (x > Gap && x + wide > Width)
                x = Gap, y += high + Label + Gap, high = 0;
            draw(row, x, y);
            x += wide + Gap, high = std::max(high, tall);
        }
        return y + high + Label + Gap;
    };
    const double height = place([](const Row&, double, double) {});
    const Canvas canvas(Width, std::min(height, 30000.0), Ground);
    place([&](const Row& row, double x, double y) {
        cairo_set_source_rgb(canvas.Context, 1, 1, 1);
        cairo_set_font_size(canvas.Context, 12);
        cairo_move_to(canvas.Context, x, y + 12);
        cairo_show_text(canvas.Context, row.Name.c_str());
        for (const FrameData* frame : row.Frames)
        {
            cairo_save(canvas.Context);
            cairo_translate(canvas.Context, x + frame->Anchor.X * frame->FullSize.X,
                            y + Label + (1 - frame->Anchor.Y) * frame->FullSize.Y);
            collection.Draw(canvas.Context, *frame);
            cairo_restore(canvas.Context);
            x += frame->FullSize.X + Gap;
        }
    });
    canvas.Save(file);
}

void DrawStage(const fs::path&, const fs::path&, fs::path) {}
