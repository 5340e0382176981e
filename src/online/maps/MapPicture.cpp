/*
 * Enlarges the painted preview of a level and lays the ways over it: dark lines, then white dots
 * on the steps, then crosses at the gaps. Each layer goes over all ways before the next begins, so
 * that no line of one way covers the dots or crosses of another. Callers of the drawing think in
 * tiles; it turns them into pixels by its scale.
 */
#include "online/maps/MapPicture.h"

#include "engine/math/Color.h"
#include "ui/tooltips/MapPreview.h"

#include <cmath>

namespace
{
constexpr Color Line = {0.1f, 0.08f, 0.14f}, White = {1, 1, 1}, Missing = {1, 0.58f, 0.52f};

// The map with so many pixels for each tile, and round strokes on it.
class Drawing
{
public:
    Drawing(const Pixels& map, int scale)
        : _pixels(map.Width() * scale, map.Height() * scale), _scale(static_cast<float>(scale))
    {
        // Whole-number division gives each tile a square of one colour: at a scale of 4, the
        // columns 0 to 3 read column 0 of the map, and 4 to 7 read column 1.
        for (std::size_t i = 0; i < _pixels.Cells().size(); ++i)
        {
            const Cell cell = _pixels.CellAt(i);
            _pixels.Cells()[i] = map[{cell.Column / scale, cell.Row / scale}];
        }
    }

    // One for the frame and a half for the middle: tile 0 lies at 1.5, which is pixel 36 at a
    // scale of 24.
    static Vec2 MiddleOf(Cell tile) // the picture has a frame of one tile
    {
        return {static_cast<float>(tile.Column) + 1.5f, static_cast<float>(tile.Row) + 1.5f};
    }

    // Lengths are tiles. The rim of a spot is as soft as one pixel.
    void Spot(Vec2 centre, float radius, Color color)
    {
        const Vec2 middle = centre * _scale;
        const float reach = radius * _scale;
        // A square with some room for the soft rim. With the middle at 36 and a reach of 6.24, it
        // covers the columns 28 to 43, while the rim ends at 42.74.
        const int left = static_cast<int>(middle.X - reach - 1),
                  bottom = static_cast<int>(middle.Y - reach - 1),
                  size = static_cast<int>(2 * reach) + 4;
        for (int row = bottom; row < bottom + size; ++row)
            for (int column = left; column < left + size; ++column)
            {
                const Vec2 pixel = {static_cast<float>(column) + 0.5f,
                                    static_cast<float>(row) + 0.5f};
                // Full up to half a pixel inside the reach, nothing from half a pixel outside it,
                // and one half for a pixel whose middle lies just on it. Spots may hang over the
                // edge of the picture, so each pixel is checked before it is touched.
                const float cover = std::clamp(reach + 0.5f - (pixel - middle).Length(), 0.f, 1.f);
                if (cover > 0 && _pixels.Contains({column, row}))
                {
                    std::uint32_t& under = _pixels[{column, row}];
                    under = Lerp(Color::FromBytes(under), color, cover).ToBytes();
                }
            }
    }

    void Stroke(Vec2 from, Vec2 to, float radius, Color color)
    {
        // Keeps the spots less than half a radius apart, so that they merge into a line. Between
        // neighbouring tiles with a radius of 0.26 there are 8 steps, thus 9 spots. The 1 prevents
        // a division by zero where both ends are the same.
        const int steps = 1 + static_cast<int>((to - from).Length() / radius * 2);
        for (int i = 0; i <= steps; ++i)
            Spot(from + (to - from) * (static_cast<float>(i) / static_cast<float>(steps)), radius,
                 color);
    }

    void Cross(Vec2 centre)
    {
        constexpr float Arm = 0.7f, Rim = 0.45f, Width = 0.25f;
        // Both arms get their dark rim before either gets its colour; otherwise the rim of the
        // second arm would cut through the first.
        for (const auto& [radius, color] : {std::pair(Rim, Line), std::pair(Width, Missing)})
            for (const Vec2 arm : {Vec2{Arm, Arm}, Vec2{Arm, -Arm}})
                Stroke(centre - arm, centre + arm, radius, color);
    }

    // Leaves the drawing without its pixels, so it has to be the last call.
    Pixels Take() { return std::move(_pixels); }

private:
    Pixels _pixels;
    float _scale;
};
} // namespace

std::shared_ptr<const Texture> MapPicture::Of(const FieldData& level,
                                              const std::vector<LevelWay>& ways)
{
    constexpr int Finest = 24, Room = 1400; // pixels of a tile, and of the whole
    constexpr float LineWidth = 0.26f, DotWidth = 0.13f;
    const Pixels map = MapPreview::Paint(level);
    // The longer side decides: 100 cells give 14 pixels each, 40 cells would give 35 and are held
    // at 24. Very large maps stay at 4 and may exceed the room.
    Drawing drawing(map, std::clamp(Room / std::max(map.Width(), map.Height()), 4, Finest));
    for (const LevelWay& way : ways)
        for (std::size_t i = 1; i < way.Steps.size(); ++i)
            drawing.Stroke(Drawing::MiddleOf(way.Steps[i - 1]), Drawing::MiddleOf(way.Steps[i]),
                           LineWidth, Line);
    for (const LevelWay& way : ways)
        for (const Cell step : way.Steps)
            drawing.Spot(Drawing::MiddleOf(step), DotWidth, White);
    for (const LevelWay& way : ways)
        if (way.Gap)
            drawing.Cross((Drawing::MiddleOf(way.Gap->first) + Drawing::MiddleOf(way.Gap->second)) /
                          2);
    return std::make_shared<Texture>(drawing.Take(), Texture::Filter::Smooth);
}
