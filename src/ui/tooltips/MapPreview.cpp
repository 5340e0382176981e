/*
 * Draws a level in two passes. Paint() lays out a plan with one pixel for each tile, where later
 * layers cover earlier ones: terrain, decorations, moving platforms, rails. Drawing then enlarges
 * each pixel to a square of points and gives it edges, shadows and rounded corners. Between the
 * passes nothing but the colours is handed on, so the colour of a pixel is also what tells rock,
 * ground and frame apart. OfUnknown() needs no level and paints its slabs from random numbers with
 * a fixed seed.
 */
#include "ui/tooltips/MapPreview.h"

#include "data/levels/FieldData.h"
#include "engine/math/Color.h"
#include "engine/math/Random.h"

#include <algorithm>

namespace
{
// Black, Ground and Rock are compared byte by byte in Drawing. Whatever else is painted in one of
// these three colours gets the look of frame, ground or rock as well.
constexpr Color Black = {0, 0, 0}, Ground = {0.8f, 0.7f, 0.5f}, Rock = {0.35f, 0.2f, 0.05f},
                Find = {0.7f, 0.3f, 0.7f}, Obelisk = {0.7f, 0.2f, 0.2f}, Thing = {0.3f, 0.7f, 0.3f},
                Platform = {0.3f, 0.5f, 1}, RailStart = {0.1f, 0.5f, 0.1f},
                RailEnd = {0.5f, 0.1f, 0.1f};

Color ColorOf(char tile)
{
    switch (tile)
    {
    case '0':
        return Ground;
    case 'A': // where they come in
    case 'B':
    case 'C':
    case 'D':
    case 'E':
    case 'F':
        return {1, 1, 0};
    case '3': // where they want to go
    case '7':
    case '8':
    case '9':
        return {1, 0, 0};
    case '6':
        return {0.5f, 0.5f, 0.5f};
    case '2':
        return {0.1f, 0.1f, 0.1f};
    case '4':
    case '>':
    case '<':
    case '^':
    case 'V':
        return {0.7f, 0.6f, 0.3f};
    case '@':
        return {0.4f, 0.25f, 0.1f};
    case '#':
        return {0.2f, 0.2f, 0.2f};
    // Any character not named above counts as rock, '1' among them.
    default:
        return Rock;
    }
}

// Row 0 is the lowest one, as in the level; the frame lies around it.
class Painting
{
public:
    // One pixel of frame on each side: a level of 20 by 12 tiles gets a plan of 22 by 14.
    Painting(int width, int height) : _pixels(width + 2, height + 2, Black.ToBytes()) {}

    void Set(int row, int col, Color color) // what lies beyond the picture isn't seen
    {
        // Shifted by one to make room for the frame, so row 0, column 0 lands on cell 1, 1.
        if (const Cell cell = {col + 1, row + 1}; _pixels.Contains(cell))
            _pixels[cell] = color.ToBytes();
    }
    // Moves the pixels out, so nothing can be painted afterwards.
    Pixels Take() { return std::move(_pixels); }

private:
    Pixels _pixels;
};

void Paint(Painting& picture, const DecorationData& thing)
{
    if (thing.Type == "Torch" || thing.Type == "UnitGroup" || thing.Type == "FloorDecal")
        return;
    if (thing.Type == "Tomb" || thing.Type == "Vault")
    {
        // These take up two by two tiles, and their position is the upper left one. Rows count
        // upwards, so with row 5 and column 3 the rows 5 and 4 and the columns 3 and 4 are
        // painted.
        for (const int down : {0, 1})
            for (const int right : {0, 1})
                picture.Set(thing.Row - down, thing.Col + right, Find);
        return;
    }
    const bool isObelisk = thing.Type == "ThirstingObelisk";
    // An obelisk with BoolProperty set leaves the terrain visible; for other things the property
    // changes nothing here.
    if (!isObelisk || !thing.BoolProperty)
        picture.Set(thing.Row, thing.Col, isObelisk ? Obelisk : Thing);
}

// What a tile looks like from close by: rock has an edge that catches the light and throws a shadow
// on the ground, and what else there is lies on it like a seal.
class Drawing
{
public:
    static constexpr int Fine = 8; // points along the side of a tile

    explicit Drawing(const Pixels& plan) : _plan(plan) {}

    Pixels Finish() const
    {
        Pixels points(_plan.Width() * Fine, _plan.Height() * Fine);
        for (std::size_t i = 0; i < points.Cells().size(); ++i)
        {
            // The quotient finds the tile, the remainder the place within it: point 19, 10 lies in
            // tile 2, 1 at 3, 2.
            const Cell at = points.CellAt(i);
            points.Cells()[i] =
                PointOf({at.Column / Fine, at.Row / Fine}, {at.Column % Fine, at.Row % Fine})
                    .WithAlpha(1)
                    .ToBytes();
        }
        return points;
    }

private:
    // An edge of the tile, where another kind of tile lies behind it; how far it is, in points.
    struct Edge
    {
        bool IsThere = false;
        std::uint32_t Behind = 0;
        int Away = 0;

        bool IsWithin(int points) const { return IsThere && Away < points; }
    };

    Edge EdgeOf(Cell tile, int point, Cell way) const
    {
        // Only the nearer of the two opposite sides is looked at. With eight points, 0 to 3 look
        // back and 4 to 7 look ahead, so point 6 is one point away from the far side. Beyond the
        // plan the tile is taken to go on, which gives no edge there.
        const bool isFar = point >= Fine / 2;
        const Cell next = isFar ? tile + way : tile - way;
        const std::uint32_t behind = _plan.Contains(next) ? _plan[next] : _plan[tile];
        return {behind != _plan[tile], behind, isFar ? Fine - 1 - point : point};
    }

    static bool IsRock(std::uint32_t tile)
    {
        // The frame counts as rock, so that no lit edge appears where the two meet.
        return tile == Rock.ToBytes() || tile == Black.ToBytes();
    }

    // Lit by torches no colour is as loud as on the plan.
    static Color ByTorchlight(Color color)
    {
        constexpr float Pale = 0.22f, Dim = 0.88f;
        // Moves the colour 22 % towards a grey as bright as its strongest channel, then dims it.
        // Pure red (1, 0, 0) becomes about (0.88, 0.19, 0.19).
        const float white = std::max({color.R, color.G, color.B});
        return Lerp(color, {white, white, white}, Pale) * Dim;
    }

    Color PointOf(Cell tile, Cell point) const
    {
        constexpr float Lit = 1.5f, Shaded = 0.72f, Joint = 0.93f, Edged = 0.6f;
        constexpr int Shadow = 3, Round = 4; // points
        constexpr Color Rim = {0.14f, 0.08f, 0.02f};
        const std::uint32_t kind = _plan[tile];
        const Color color = Color::FromBytes(kind);
        const Edge side = EdgeOf(tile, point.Column, {1, 0}), end = EdgeOf(tile, point.Row, {0, 1});
        if (IsRock(kind))
        {
            const bool isEdge = (side.IsWithin(1) && !IsRock(side.Behind)) ||
                                (end.IsWithin(1) && !IsRock(end.Behind));
            return kind == Black.ToBytes() ? Rim : isEdge ? color * Lit : color;
        }
        if (kind == Ground.ToBytes())
        {
            // The rock above throws its shadow on the upper three points of the ground, rows 5 to
            // 7. Joints are drawn only at column 0 and row 0, so that two neighbouring tiles share
            // one line instead of doubling it.
            const bool isBelowRock =
                point.Row >= Fine / 2 && end.IsWithin(Shadow) && IsRock(end.Behind);
            return color * (isBelowRock ? Shaded : point.Column == 0 || point.Row == 0 ? Joint : 1);
        }
        // Where two edges meet, the distances to both are added. Sums of 0 to 2 show shaded ground
        // and so cut the corner off; a sum of 3 belongs to the dark rim. Without a corner the
        // value is 8, too large for either.
        const int fromCorner = side.IsThere && end.IsThere ? side.Away + end.Away : Fine;
        if (fromCorner < Round - 1)
            return Ground * Shaded;
        const bool isRim = side.IsWithin(1) || end.IsWithin(1) || fromCorner < Round;
        return ByTorchlight(color) * (isRim ? Edged : 1);
    }

    // Only a reference, so the plan has to outlive Finish(). In Of() the temporary plan lives
    // until the end of the whole expression, which is long enough.
    const Pixels& _plan;
};
} // namespace

Pixels MapPreview::Paint(const FieldData& level)
{
    Painting picture(level.Width(), level.Height());
    // The first string is the highest row: with a height of 12 it becomes row 11, and the count
    // goes down from there. Strings longer than the width are cut, or they would run over the
    // frame.
    for (int row = level.Height(); const std::string& tiles : level.Field)
    {
        --row;
        for (int col = 0; const char tile : tiles.substr(0, std::size_t(level.Width())))
            picture.Set(row, col++, ColorOf(tile));
    }
    if (level.Decorations)
        for (const DecorationData& thing : *level.Decorations)
            ::Paint(picture, thing);
    // Row is the lowest row of a platform, while its terrain is listed from the top. Only '1' is
    // painted; elsewhere what lies below stays visible. A platform that covers objects looks like
    // plain rock and hides the decorations painted before it.
    for (const MovingPlatformData& platform : level.MovingPlatformDatas)
        for (int row = platform.Row + platform.Height();
             const std::string& tiles : platform.Terrain)
        {
            --row;
            for (int col = platform.Col; const char tile : tiles)
            {
                if (tile == '1')
                    picture.Set(row, col, platform.CoverObjectsBelow ? Rock : Platform);
                ++col;
            }
        }
    for (const RailData& rail : level.Rails)
    {
        picture.Set(rail.StartRow, rail.StartCol, RailStart);
        picture.Set(rail.EndRow, rail.EndCol, RailEnd);
    }
    return picture.Take();
}

std::shared_ptr<const Texture> MapPreview::Of(const FieldData& level)
{
    return std::make_shared<Texture>(Drawing(Paint(level)).Finish(), Texture::Filter::Smooth);
}

// Slabs that sink into the dark, amid rock and as large as other maps.
std::shared_ptr<const Texture> MapPreview::OfUnknown()
{
    // Ten by six slabs of 16 points with a frame of 8 make 176 by 112 points, as much as a level
    // of 20 by 12 tiles gets.
    constexpr int Columns = 10, Rows = 6, Slab = 2 * Drawing::Fine, Frame = Drawing::Fine; // points
    constexpr float Lit = 1.9f, Dark = 0.35f, Edge = 1.3f, Joint = 0.55f;
    Random random(Columns); // its own: looking at a map changes nothing
    const auto draw = [&](float least, float most) {
        return least + (most - least) * static_cast<float>(random.NextDouble());
    };
    Pixels points(Columns * Slab + 2 * Frame, Rows * Slab + 2 * Frame, Rock.ToBytes());
    for (int i = 0; i < Columns * Rows; ++i)
    {
        // Declarators are evaluated one after the other, so the draws come in the order red,
        // green, blue. As arguments of a function call their order would be open, and the picture
        // could differ between compilers.
        const float red = draw(0.2f, 0.35f), green = draw(0, 0.12f), blue = draw(0.25f, 0.45f);
        const Cell slab = {i % Columns, i / Columns};
        // Centres of the slabs on a scale from -1 to 1: column 0 gives -0.9, column 9 gives 0.9.
        // The corners are farther than 1 from the middle, hence the limit that keeps them at Dark.
        const Vec2 fromMiddle = {float(2 * slab.Column + 1) / Columns - 1,
                                 float(2 * slab.Row + 1) / Rows - 1};
        const Color color =
            Color{red, green, blue} * Lerp(Lit, Dark, std::min(fromMiddle.Length(), 1.f));
        for (Cell at; at.Row < Slab; ++at.Row)
            for (at.Column = 0; at.Column < Slab; ++at.Column)
            {
                const bool isJoint = at.Row == 0 || at.Column == 0, isEdge = at.Row == Slab - 1;
                points[Cell{Frame + slab.Column * Slab, Frame + slab.Row * Slab} + at] =
                    (color * (isJoint  ? Joint
                              : isEdge ? Edge
                                       : 1))
                        .WithAlpha(1)
                        .ToBytes();
            }
    }
    return std::make_shared<Texture>(std::move(points), Texture::Filter::Smooth);
}
