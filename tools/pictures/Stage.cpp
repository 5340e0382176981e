/*
 * Reads a staged scene and paints it from packed frames in layers, whose order makes the light
 * come out right. Cells with their wall shadows come first, then lying things; that ground is
 * brightened and darkened. Standing things follow, a second and weaker darkening covers them and
 * the ground, and glowing things go on top untouched. Positions are given in tiles and become
 * texels in Put and for the lights.
 */
#include "pictures/Stage.h"

#include "pictures/Files.h"
#include "pictures/PackedCollection.h"

#include <algorithm>

namespace fs = std::filesystem;

namespace
{
// Texels along the side of a cell.
constexpr float Tile = 96;

struct Stage
{
    struct Thing
    {
        std::string Frame;
        Vec2 At; // in tiles, from the upper left
        float Scale = 1;
        bool IsMirrored = false;
        bool IsLying = false;   // below all that stands
        bool IsGlowing = false; // above the dark
        static void Describe(Fields& field)
        {
            field("frame", &Thing::Frame);
            field("at", &Thing::At);
            field("scale", &Thing::Scale);
            field("mirrored", &Thing::IsMirrored);
            field("lying", &Thing::IsLying);
            field("glowing", &Thing::IsGlowing);
        }
    };
    struct Light
    {
        Vec2 At;
        float Radius = 3; // tiles
        Color Colour;
        static void Describe(Fields& field)
        {
            field("at", &Light::At);
            field("radius", &Light::Radius);
            field("colour", &Light::Colour);
        }
    };

    std::string Tileset;
    Color Ambient;
    std::vector<std::string> Rows; // # wall, ~ pit, else floor
    std::vector<Thing> Things;
    std::vector<Light> Lights;

    static void Describe(Fields& field)
    {
        field("tileset", &Stage::Tileset);
        field("ambient", &Stage::Ambient);
        field("rows", &Stage::Rows);
        field("things", &Stage::Things);
        field("lights", &Stage::Lights);
    }

    // Whatever lies outside the rows counts as wall, so neighbours can be asked for without
    // checks, and a row shorter than the first is filled up with wall.
    char Mark(int column, int row) const
    {
        if (row < 0 || row >= static_cast<int>(Rows.size()))
            return '#';
        const std::string& marks = Rows[static_cast<std::size_t>(row)];
        return column < 0 || column >= static_cast<int>(marks.size()) ? '#' : marks[column];
    }
};

// The frames of a cell: chosen by its neighbours, as the battle chooses them.
std::vector<std::string> PiecesOf(const Stage& stage, int column, int row)
{
    const char mark = stage.Mark(column, row);
    const auto differs = [&](int right, int down) {
        return stage.Mark(column + right, row + down) != mark;
    };
    const bool up = differs(0, -1), left = differs(-1, 0), down = differs(0, 1),
               right = differs(1, 0);
    const auto turned = [&](const std::string& name, int angle) {
        return stage.Tileset + "_" + name + (angle ? "@" + std::to_string(angle) : "");
    };
    // Edges lie over the fill, one for each side that borders on something other than pit. Beyond
    // the map counts as wall, so a pit at the border gets an edge there too.
    if (mark == '~')
    {
        std::vector<std::string> pieces{turned("abyss_fill", 0)};
        for (auto [isOpen, angle] : {std::pair{left, 90}, {right, 270}, {up, 0}, {down, 180}})
            if (isOpen)
                pieces.push_back(turned("abyss_edge", angle));
        return pieces;
    }
    // Any other mark is floor. The cell's position picks one of six digits, so a cell looks the
    // same each time, and floor_1 has three chances of six. Column 1 in row 0 gives 73 * 31 / 8 =
    // 282, % 6 = 0, hence floor_1; column 2 gives 565 % 6 = 1, hence floor_2.
    if (mark != '#')
        return {turned(
            "floor_" + std::to_string("121314"[(column * 73 ^ row * 151) * 31 / 8 % 6] - '0'), 0)};

    // By the open sides, counted up 1, left 2, down 4, right 8.
    static constexpr std::pair<const char*, int> Pieces[] = {
        {"fill", 0},       {"1", 0},   {"1", 90},  {"2_corner", 90}, {"1", 180},     {"2_wall", 0},
        {"2_corner", 180}, {"3", 90},  {"1", 270}, {"2_corner", 0},  {"2_wall", 90}, {"3", 0},
        {"2_corner", 270}, {"3", 270}, {"3", 180}, {"4", 0}};
    // Open above and to the right is 1 + 8 = 9, so "2_corner" unturned; above and to the left is
    // 3, the same piece at 90. The order of the table must match these bits.
    const auto [piece, angle] = Pieces[up | left << 1 | down << 2 | right << 3];
    std::vector<std::string> pieces{turned(std::string("wall_") + piece, angle)};
    // Where two neighbouring sides are wall but the cell diagonally between them is not, a corner
    // piece is laid over the wall. If either side is open, the main piece is left to stand alone.
    for (auto [isInner, cornerAngle] : {std::pair{!up && !right && differs(1, -1), 0},
                                        {!up && !left && differs(-1, -1), 90},
                                        {!down && !left && differs(-1, 1), 180},
                                        {!down && !right && differs(1, 1), 270}})
        if (isInner)
            pieces.push_back(turned("wall_corner", cornerAngle));
    return pieces;
}

void Put(const PackedCollection& collection, const Canvas& canvas, const Stage::Thing& thing)
{
    cairo_save(canvas.Context);
    cairo_translate(canvas.Context, thing.At.X * Tile, thing.At.Y * Tile);
    // A negative width mirrors the frame about its position, so a mirrored thing stays in place.
    cairo_scale(canvas.Context, thing.IsMirrored ? -thing.Scale : thing.Scale, thing.Scale);
    collection.Draw(canvas.Context, collection.Find(thing.Frame));
    cairo_restore(canvas.Context);
}
} // namespace

void DrawStage(const fs::path& file, const fs::path& target, const fs::path& resources)
{
    Stage stage = ReadRecord<Stage>(file);
    const PackedCollection collection("InGame", resources), shadows("Shadows", resources);
    const int rows = static_cast<int>(stage.Rows.size());
    // The first row sets the width; marks beyond it in longer rows are not drawn, though they
    // still count as neighbours.
    const int columns = rows ? static_cast<int>(stage.Rows[0].size()) : 0;
    const Canvas canvas(columns * Tile, rows * Tile, {});

    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
        {
            const Vec2 middle{static_cast<float>(column) + .5f, static_cast<float>(row) + .5f};
            for (const std::string& piece : PiecesOf(stage, column, row))
                Put(collection, canvas, {.Frame = piece, .At = middle});
            if (stage.Mark(column, row) == '#')
                continue;
            // The walls above, above to the left, and to the left throw their shadows here.
            static constexpr const char* Shadows[] = {
                "", "right_up", "right_down", "right", "left_down", "corner", "down", "corner"};
            // Asks Mark as well, so cells along the upper and left borders lie in the shadow of
            // the wall assumed outside.
            const auto isWall = [&](int right, int down) {
                return stage.Mark(column + right, row + down) == '#';
            };
            // Above counts 4, above to the left 2, left 1: walls in the first two give 6,
            // "shadow_wall_down". With no wall there the name is empty and nothing is drawn, and
            // pits take no shadow.
            if (const std::string shadow =
                    Shadows[isWall(0, -1) * 4 + isWall(-1, -1) * 2 + isWall(-1, 0)];
                !shadow.empty() && stage.Mark(column, row) != '~')
                Put(shadows, canvas, {.Frame = "shadow_wall_" + shadow, .At = middle});
        }

    // Lying things come first, since false sorts before true; within each kind, those further down
    // come later and cover those behind. Equal heights keep the order of the file.
    std::stable_sort(stage.Things.begin(), stage.Things.end(),
                     [](const Stage::Thing& one, const Stage::Thing& other) {
                         return std::pair(!one.IsLying, one.At.Y) <
                                std::pair(!other.IsLying, other.At.Y);
                     });
    for (const Stage::Thing& thing : stage.Things)
        if (thing.IsLying)
            Put(collection, canvas, thing);

    // The ground is shown a third brighter than painted, so that light has room to brighten it.
    constexpr double Headroom = 1.36, Dodge = 1 - 1 / Headroom;
    // Dodging divides by 1 - Dodge, which multiplies by 1.36: .5 becomes .68, and anything above
    // about .735 ends at full brightness. Only what is on the canvas by now is affected, so
    // standing and glowing things must come later.
    cairo_set_operator(canvas.Context, CAIRO_OPERATOR_COLOR_DODGE);
    cairo_set_source_rgb(canvas.Context, Dodge, Dodge, Dodge);
    cairo_paint(canvas.Context);

    // The dark with its pools of light, multiplied with the ground; what stands takes half of it.
    const Canvas dark(columns * Tile, rows * Tile, stage.Ambient);
    cairo_set_operator(dark.Context, CAIRO_OPERATOR_OVER);
    // Each pool is laid over the ambient colour and the earlier pools, not added to them, so the
    // last light prevails where they overlap. Its strength falls from 1 in the middle to .6 at 45%
    // of the radius and 0 at the rim. Beyond the rim the gradient stays clear, which is why
    // painting the whole canvas changes nothing there.
    for (const Stage::Light& light : stage.Lights)
    {
        const Vec2 at = light.At * Tile;
        cairo_pattern_t* pool =
            cairo_pattern_create_radial(at.X, at.Y, 0, at.X, at.Y, light.Radius * Tile);
        const Color colour = light.Colour;
        cairo_pattern_add_color_stop_rgba(pool, 0, colour.R, colour.G, colour.B, 1);
        cairo_pattern_add_color_stop_rgba(pool, .45, colour.R, colour.G, colour.B, .6);
        cairo_pattern_add_color_stop_rgba(pool, 1, colour.R, colour.G, colour.B, 0);
        cairo_set_source(dark.Context, pool);
        cairo_paint(dark.Context);
        cairo_pattern_destroy(pool);
    }
    // Mixes the canvas with its product with the dark. Where the dark is .4, a share of .85 leaves
    // .15 + .85 * .4 = .49 of the brightness, and a share of .25 leaves .85. The ground gets both,
    // about .42, while standing things get only the second. The operator returns to OVER for the
    // frames drawn next.
    const auto darken = [&](double share) {
        cairo_set_operator(canvas.Context, CAIRO_OPERATOR_MULTIPLY);
        cairo_set_source_surface(canvas.Context, dark.Surface, 0, 0);
        cairo_paint_with_alpha(canvas.Context, share);
        cairo_set_operator(canvas.Context, CAIRO_OPERATOR_OVER);
    };
    darken(.85);
    for (const Stage::Thing& thing : stage.Things)
        if (!thing.IsLying && !thing.IsGlowing)
        {
            // The oval goes on right before its unit, 27 texels below the unit's position, so it
            // lies under that unit but over things sorted before it.
            if (thing.Frame.starts_with("Unit_"))
                Put(collection, canvas,
                    {.Frame = "shadow_oval", .At = thing.At + Vec2{0, 27 / Tile}});
            Put(collection, canvas, thing);
        }
    darken(.25);
    for (const Stage::Thing& thing : stage.Things)
        if (thing.IsGlowing)
            Put(collection, canvas, thing);
    canvas.Save(target);
}
