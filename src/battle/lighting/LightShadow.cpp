#include "battle/lighting/LightShadow.h"

#include "data/Directions.h"
#include "data/GameConstants.h"

namespace
{
using GameConstants::TileSize;

// How far the core of a wall stands back from its open sides: the pictures of walls have a rim of
// 17 texels of 96, and show their front below.
constexpr float Rim = TileSize * 17 / 96, Front = TileSize * 58 / 96;

// A light on a face, or on a corner, counts as if it stood half a texel before it: from there it
// sees which quarter is hidden.
constexpr float LeastDistance = 0.005f;

constexpr float DepthOf(Cell side) { return side.Row < 0 ? Front : Rim; }
constexpr Cell Back(Cell step) { return Cell{} - step; }
constexpr Vec2 ToVector(Cell cell)
{
    return {static_cast<float>(cell.Column), static_cast<float>(cell.Row)};
}

// Where the ray from the light through a point leaves its square.
Vec2 ToBorder(Vec2 point, float radius)
{
    return point * (radius / std::max(std::abs(point.X), std::abs(point.Y)));
}

Vec2 Clamped(Vec2 point, float radius)
{
    return {std::clamp(point.X, -radius, radius), std::clamp(point.Y, -radius, radius)};
}
} // namespace

LightShadow::Block LightShadow::BlockOf(const std::vector<Vec2>& cells, Vec2 light)
{
    Rect area{cells[0], cells[0]};
    for (const Vec2 cell : cells)
        area = area.Joined({cell, cell});
    const auto cellsTo = [&](Vec2 place) {
        const Vec2 way = (place - area.Min) / TileSize;
        return Cell{static_cast<int>(std::lround(way.X)) + 1,
                    static_cast<int>(std::lround(way.Y)) + 1};
    };
    const Cell last = cellsTo(area.Max);
    Block block{area.Min - light - Vec2{TileSize, TileSize} * 1.5f,
                Grid<char>(last.Column + 2, last.Row + 2)};
    for (const Vec2 cell : cells)
        block.IsSolid[cellsTo(cell)] = true;
    return block;
}

void LightShadow::Add(const Block& block)
{
    for (const LightSide side : {LightSide::Down, LightSide::Right, LightSide::Up, LightSide::Left})
        AddFaces(block, StepOf(side));
    AddDiagonals(block);
}

// All faces of one direction that the light sees, each as long as it runs straight. At its ends it
// meets the face of another direction, which stands back as well.
void LightShadow::AddFaces(const Block& block, Cell normal)
{
    const Grid<char>& solid = block.IsSolid;
    const Cell along = normal.Row != 0 ? Cell{1, 0} : Cell{0, 1};
    const auto isSolid = [&](Cell cell) { return solid.Contains(cell) && solid[cell]; };
    const auto isFace = [&](Cell cell) { return isSolid(cell) && !isSolid(cell + normal); };

    for (int row = 1; row < solid.Height() - 1; ++row)
        for (int column = 1; column < solid.Width() - 1; ++column)
        {
            const Cell first{column, row};
            const Cell before = first + Back(along);
            if (!isFace(first) || (isFace(before) && before.Column > 0 && before.Row > 0))
                continue;
            Cell after = first + along;
            while (isFace(after) && after.Column < solid.Width() && after.Row < solid.Height())
                after = after + along;

            // The middle of the cell, moved to its face.
            const Vec2 out = ToVector(normal), way = ToVector(along);
            Vec2 start = block.Corner + (ToVector(first) + Vec2{0.5f, 0.5f}) * TileSize +
                         out * (TileSize / 2 - DepthOf(normal)) - way * (TileSize / 2);
            Vec2 end = start + way * (Dot(ToVector(after - first), way) * TileSize);
            start += way * (isSolid(before) ? -DepthOf(along) : DepthOf(Back(along)));
            end += way * (isSolid(after) ? DepthOf(Back(along)) : -DepthOf(along));

            const float distance = -Dot(start, out); // of the light, before the face
            if (distance <= -LeastDistance || distance >= _radius)
                continue;
            const Vec2 back = out * std::min(0.f, distance - LeastDistance);
            AddEdge(start + back, end + back);
        }
}

// Where two walls touch with a corner only, light must not pass between their cores.
void LightShadow::AddDiagonals(const Block& block)
{
    const Grid<char>& solid = block.IsSolid;
    for (int row = 0; row + 1 < solid.Height(); ++row)
        for (int column = 0; column + 1 < solid.Width(); ++column)
        {
            const bool lowerLeft = solid[{column, row}], lowerRight = solid[{column + 1, row}];
            const bool upperLeft = solid[{column, row + 1}],
                       upperRight = solid[{column + 1, row + 1}];
            if (lowerLeft != upperRight || lowerRight != upperLeft || lowerLeft == lowerRight)
                continue;
            const Vec2 point = block.Corner + ToVector({column + 1, row + 1}) * TileSize;
            const float way = lowerLeft ? 1.f : -1.f; // from the lower wall to the upper one
            AddEdge(point + Vec2{-way * Rim, -Rim}, point + Vec2{way * Rim, Front});
        }
}

void LightShadow::AddEdge(Vec2 start, Vec2 end)
{
    start = Clamped(start, _radius);
    end = Clamped(end, _radius);
    constexpr float NoArea = 1e-7f; // a line towards the light hides nothing
    if (const float area = Cross(start, end); std::abs(area) > NoArea)
        _edges.push_back(area > 0 ? Edge{start, end} : Edge{end, start});
}

bool LightShadow::Hides(Vec2 point) const
{
    for (const Edge& edge : _edges)
        if (Cross(edge.Start, point) >= 0 && Cross(point, edge.End) >= 0 &&
            Cross(edge.End - edge.Start, point - edge.Start) < 0)
            return true;
    return false;
}

// Behind an edge lies all between the two rays through its ends, up to the border of the square,
// corners included.
void LightShadow::AppendTo(Mesh& mesh) const
{
    const float r = _radius;
    const Vec2 corners[] = {{-r, -r}, {r, -r}, {r, r}, {-r, r}};
    for (const Edge& edge : _edges)
    {
        const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
        const auto add = [&](Vec2 place) { mesh.Vertices.push_back({place, {}, {}}); };
        add(edge.Start);
        add(ToBorder(edge.Start, r));
        int begin = 0; // the first corner counter-clockwise from the start
        while (begin < 4 && !(Cross(edge.Start, corners[begin]) > 0 &&
                              Cross(edge.Start, corners[(begin + 3) % 4]) <= 0))
            ++begin;
        for (int i = 0; i < 2; ++i)
            if (const Vec2 corner = corners[(begin + i) % 4];
                Cross(edge.Start, corner) > 0 && Cross(corner, edge.End) > 0)
                add(corner);
        add(ToBorder(edge.End, r));
        add(edge.End);
        for (auto last = static_cast<std::uint32_t>(mesh.Vertices.size()) - 1, i = first + 1;
             i < last; ++i)
            mesh.Triangles.insert(mesh.Triangles.end(), {first, i, i + 1});
    }
}
