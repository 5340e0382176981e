/*
 * Draws one mesh over the field and its margin, with a vertex at each corner of a cell whose alpha
 * grows with the distance from open ground. Init writes all vertices and the triangles once;
 * Update rewrites only the vertices near a changed cell, and Draw hands over the mesh.
 */
#include "battle/scenery/FieldBatcher_WallFog.h"

#include "battle/grid/FieldGrid.h"
#include "engine/scene/Template.h"

COMPONENT(FieldBatcher_WallFog);

namespace
{
// Between the orders of the walls, 7, and their rims, 14.
constexpr int AboveWalls = 8;
constexpr int Reach = 3;           // cells that light goes into the rock
constexpr float StepOfDark = 0.2f; // for each of them
} // namespace

void FieldBatcher_WallFog::Init(const FieldGrid& field, Cell margin, Color dark)
{
    _field = &field;
    _margin = margin;
    _dark = dark;
    _columns = field.Width() + 2 * margin.Column + 1;
    _rows = field.Height() + 2 * margin.Row + 1;
    _area = {FieldGrid::CornerOf(Cell{} - margin),
             FieldGrid::CornerOf(Cell{field.Width(), field.Height()} + margin)};
    SetOrder(AboveWalls);

    std::vector<std::uint32_t> triangles;
    for (int row = 0; row < _rows; ++row)
        for (int column = 0; column < _columns; ++column)
        {
            Write(Cell{column, row} - _margin);
            const auto corner = static_cast<std::uint32_t>(row * _columns + column);
            const std::uint32_t above = corner + static_cast<std::uint32_t>(_columns);
            // The last row and column of corners have no cell beyond them, so no triangles start
            // there.
            if (row + 1 < _rows && column + 1 < _columns)
                triangles.insert(triangles.end(),
                                 {corner, corner + 1, above + 1, corner, above + 1, above});
        }
    _indexCount = static_cast<std::uint32_t>(triangles.size());
    _mesh.SetTriangles(std::move(triangles));
}

float FieldBatcher_WallFog::DarknessAt(Cell corner) const
{
    // Looks at the 2 by 2 cells that touch the corner, then 4 by 4, then 6 by 6: open ground gives
    // 0, 0.2 or 0.4, and none at all 0.6. Cells without a tile pass for rock.
    for (int reach = 0; reach < Reach; ++reach)
        for (int row = corner.Row - reach - 1; row <= corner.Row + reach; ++row)
            for (int column = corner.Column - reach - 1; column <= corner.Column + reach; ++column)
                if (const Tile* tile = _field->GetTile(Cell{column, row});
                    tile && tile->GetType() != TileType::Wall)
                    return static_cast<float>(reach) * StepOfDark;
    return Reach * StepOfDark;
}

void FieldBatcher_WallFog::Write(Cell corner)
{
    const Cell at = corner + _margin;
    const std::array vertices = {Vertex{.Place = FieldGrid::CornerOf(corner),
                                        .Uv = {0.5f, 0.5f},
                                        .Tint = _dark.WithAlpha(DarknessAt(corner))}};
    _mesh.Write(static_cast<std::size_t>(at.Row * _columns + at.Column), vertices);
}

void FieldBatcher_WallFog::Update(Cell cell)
{
    // These are the 36 corners, from -2 to 3 each way, whose DarknessAt can see this cell. The
    // bounds must change along with its loops.
    for (int row = 1 - Reach; row <= Reach; ++row)
        for (int column = 1 - Reach; column <= Reach; ++column)
            Write(cell + Cell{column, row});
}

void FieldBatcher_WallFog::Draw(Canvas& canvas)
{
    Use(canvas, Texture::White());
    canvas.AddMesh(_mesh, 0, _indexCount, GetTransform().Matrix(), GetColor());
}
