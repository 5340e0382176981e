/*
 * Draws the chosen frames of a packed collection onto one labelled picture. Frames are first
 * gathered into rows by name; the same layout then runs twice, once to measure the height and once
 * to draw, so both passes agree on every position.
 */
#include "pictures/Sheet.h"

#include "pictures/PackedCollection.h"

static constexpr Color Ground = Color::FromBytes(0x6f6787ff); // a dungeon's floor

void DrawSheet(const std::string& what, const std::filesystem::path& file,
               std::filesystem::path resources)
{
    // Without a slash the whole text names the collection, and the empty beginning matches every
    // frame.
    const auto slash = what.find('/');
    const PackedCollection collection(what.substr(0, slash), std::move(resources));
    const std::string begin = slash == what.npos ? "" : what.substr(slash + 1);

    // Frames of a clip stand side by side, under one name.
    struct Row
    {
        std::string Name;
        std::vector<const FrameData*> Frames;
    };
    std::vector<Row> rows;
    for (const FrameData& frame : collection.Data().Frames)
    {
        if (!frame.Name.starts_with(begin))
            continue;
        // "Walk.2" belongs to "Walk"; a name without a dot is its own group. Only the last row is
        // compared, so the frames of a clip must follow each other in the data.
        const std::string group = frame.Name.substr(0, frame.Name.rfind('.'));
        if (rows.empty() || rows.back().Name != group)
            rows.push_back({group, {}});
        rows.back().Frames.push_back(&frame);
    }

    constexpr double Gap = 8, Label = 16;
    // Reckoned with the width of a row's first frame: 20 frames of 120 need 16 + 20 * 128 = 2576.
    double width = 2000; // or as wide as the longest clip
    for (const Row& row : rows)
        width = std::max(width, 2 * Gap + (row.Frames[0]->FullSize.X + Gap) *
                                              static_cast<double>(row.Frames.size()));
    const auto place = [&](auto&& draw) {
        double x = Gap, y = Gap, high = 0;
        for (const Row& row : rows)
        {
            double wide = 0, tall = 0;
            for (const FrameData* frame : row.Frames)
                wide += frame->FullSize.X + Gap, tall = std::max<double>(tall, frame->FullSize.Y);
            // A long name reserves room as well, at 7 for each letter, to keep labels apart.
            wide = std::max(wide, 7.0 * static_cast<double>(row.Name.size()));
            // A row that already stands at the left edge is not moved down, however wide it is.
            if (x > Gap && x + wide > width)
                x = Gap, y += high + Label + Gap, high = 0;
            draw(row, x, y);
            x += wide + Gap, high = std::max(high, tall);
        }
        return y + high + Label + Gap;
    };
    const double height = place([](const Row&, double, double) {});
    // Cairo's image surfaces can't exceed 32767 texels a side; whatever lies below 30000 is not
    // shown.
    const Canvas canvas(width, std::min(height, 30000.0), Ground);
    place([&](const Row& row, double x, double y) {
        cairo_set_source_rgb(canvas.Context, 1, 1, 1);
        cairo_set_font_size(canvas.Context, 12);
        cairo_move_to(canvas.Context, x, y + 12);
        cairo_show_text(canvas.Context, row.Name.c_str());
        for (const FrameData* frame : row.Frames)
        {
            cairo_save(canvas.Context);
            // Moves the origin to the anchor, whose Y counts from the bottom: in a frame of 100 by
            // 80, an anchor of (.5, 0) lies 50 to the right and 80 down.
            cairo_translate(canvas.Context, x + frame->Anchor.X * frame->FullSize.X,
                            y + Label + (1 - frame->Anchor.Y) * frame->FullSize.Y);
            collection.Draw(canvas.Context, *frame);
            cairo_restore(canvas.Context);
            x += frame->FullSize.X + Gap;
        }
    });
    canvas.Save(file);
}
