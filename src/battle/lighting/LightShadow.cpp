#include "battle/lighting/LightShadow.h"

#include "data/GameConstants.h"
#include "data/types/Directions.h"

namespace
{
using GameConstants::TileSize;

// How far light gets into the picture of a wall: the front below is 58 texels high of 96, the rim
// on the other sides 17 wide.
constexpr float Front = TileSize * 58 / 96, Rim = TileSize * 17 / 96;

// A light on a face, or on a corner, counts as if it stood half a texel before it: from there it
// sees which quarter is hidden.
constexpr float LeastDistance = 0.005f;

constexpr float DepthOf(Cell normal) { return normal.Row < 0 ? Front : Rim; }
constexpr Cell Back(Cell step) { return Cell{} - step; }
constexpr Vec2 ToVector(Cell cell)
{
    return {static_cast<float>(cell.Column), static_cast<float>(cell.Row)};
}
constexpr Cell AlongOf(Cell normal) { return normal.Row != 0 ? Cell{1, 0} : Cell{0, 1}; }

Vec2 Clamped(Vec2 point, float reach)
{
    return {std::clamp(point.X, -reach, reach), std::clamp(point.Y, -reach, reach)};
}

// Where the ray from the light through a point leaves its square.
Vec2 ToBorder(Vec2 point, float reach)
{
    return point * (reach / std::max(std::abs(point.X), std::abs(point.Y)));
}

void AppendFan(std::initializer_list<Vec2> corners, Color tint, Mesh& mesh)
{
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (const Vec2 corner : corners)
        mesh.Vertices.push_back({corner, {}, tint});
    for (std::uint32_t i = 1; i + 1 < corners.size(); ++i)
        mesh.Triangles.insert(mesh.Triangles.end(), {first, first + i, first + i + 1});
}
} // namespace

LightShadow::Block LightShadow::BlockOf(const std::vector<Vec2>& cells, Vec2 light)
{
    Rect area{cells[0], cells[0]};
    for (const Vec2 cell : cells)
        area = area.Joined({cell, cell});
    const auto cellAt = [&](Vec2 place) {
        const Vec2 way = (place - area.Min) / TileSize;
        return Cell{static_cast<int>(std::lround(way.X)) + 1,
                    static_cast<int>(std::lround(way.Y)) + 1};
    };
    const Cell last = cellAt(area.Max);
    Block block{area.Min - light - Vec2{TileSize, TileSize} * 1.5f,
                Grid<char>(last.Column + 2, last.Row + 2)};
    for (const Vec2 cell : cells)
        block.IsSolid[cellAt(cell)] = true;
    return block;
}

void LightShadow::Add(const Block& block)
{
    for (const LightSide side : {LightSide::Down, LightSide::Right, LightSide::Up, LightSide::Left})
        AddFaces(block, StepOf(side));
}

// All faces of one direction that the light sees.
void LightShadow::AddFaces(const Block& block, Cell normal)
{
    const Grid<char>& solid = block.IsSolid;
    const Cell along = AlongOf(normal);
    const Vec2 out = ToVector(normal), way = ToVector(along);
    const auto isSolid = [&](Cell cell) { return solid.Contains(cell) && solid[cell]; };
    const auto isFace = [&](Cell cell) { return isSolid(cell) && !isSolid(cell + normal); };

    for (int row = 1; row < solid.Height() - 1; ++row)
        for (int column = 1; column < solid.Width() - 1; ++column)
        {
            const Cell first{column, row}, before = first + Back(along);
            if (!isFace(first) || (isFace(before) && before.Column > 0 && before.Row > 0))
                continue;
            Vec2 start = block.Corner + ToVector(first) * TileSize;
            if (normal.Column + normal.Row > 0)
                start += out * TileSize;
            const float distance = -Dot(start, out);
            if (distance <= -LeastDistance || distance >= _reach)
                continue;

            Cell after = first + along;
            while (isFace(after))
                after = after + along;
            const float length = Dot(ToVector(after - first), way) * TileSize;

            // In a corner of the room, the rims of both walls meet. Above the front of a wall, its
            // rim at the side begins.
            const float sideways = normal.Row != 0 ? 0 : -Front;
            const float atStart = isSolid(before) ? Rim : sideways;
            const float atEnd = isSolid(after) && normal.Row != 0 ? Rim : 0;
            const Vec2 back = out * std::min(0.f, distance - LeastDistance);
            start += back;
            _faces.push_back({start, start + way * length, normal, atStart, atEnd,
                              std::max(distance, LeastDistance)});
        }
}

bool LightShadow::Hides(Vec2 point) const
{
    for (const Face& face : _faces)
    {
        const float ahead = -Dot(point, ToVector(face.Normal));
        if (ahead <= face.Distance)
            continue;
        const Vec2 way = ToVector(AlongOf(face.Normal));
        const float met = Dot(point, way) * face.Distance / ahead; // on the face
        if (met >= Dot(face.Start, way) && met <= Dot(face.End, way))
            return true;
    }
    return false;
}

void LightShadow::AppendTo(Mesh& mesh) const
{
    for (const Face& face : _faces)
        AppendHidden(face, mesh);
    for (const Face& face : _faces)
        AppendLit(face, mesh);
}

// All between the two rays through the ends of the face, up to the border of the square, corners
// included.
void LightShadow::AppendHidden(const Face& face, Mesh& mesh) const
{
    constexpr Color Black{0, 0, 0, 1};
    constexpr float NoArea = 1e-7f;
    Vec2 start = Clamped(face.Start, _reach), end = Clamped(face.End, _reach);
    if (std::abs(Cross(start, end)) < NoArea)
        return;
    if (Cross(start, end) < 0)
        std::swap(start, end);

    const Vec2 first = ToBorder(start, _reach), last = ToBorder(end, _reach);
    const Vec2 corners[] = {{-_reach, -_reach},
                            {_reach, -_reach},
                            {_reach, _reach},
                            {-_reach, _reach}}; // counter-clockwise, as the ends are now
    const auto isBetween = [&](int corner) {
        return Cross(start, corners[corner % 4]) > 0 && Cross(corners[corner % 4], end) > 0;
    };
    int corner = 0; // the first one between the ends
    while (corner < 4 && !(isBetween(corner) && !isBetween(corner + 3)))
        ++corner;
    if (corner == 4)
        AppendFan({start, first, last, end}, Black, mesh);
    else if (!isBetween(corner + 1))
        AppendFan({start, first, corners[corner], last, end}, Black, mesh);
    else
        AppendFan({start, first, corners[corner], corners[(corner + 1) % 4], last, end}, Black,
                  mesh);
}

void LightShadow::AppendLit(const Face& face, Mesh& mesh) const
{
    constexpr Color White{};
    const Vec2 way = ToVector(AlongOf(face.Normal));
    const Vec2 foot = ToVector(face.Normal) * -face.Distance;
    const Vec2 depth = ToVector(face.Normal) * -DepthOf(face.Normal);
    const float from = Dot(face.Start, way), to = Dot(face.End, way);
    for (auto [begin, end] : VisiblePartsOf(face))
    {
        begin = begin <= from ? from - face.Before : std::max(begin, from - face.Before);
        end = end >= to ? to + face.After : end;
        const Vec2 start = Clamped(foot + way * begin, _reach),
                   last = Clamped(foot + way * end, _reach);
        if (begin < end)
            AppendFan({start, last, Clamped(last + depth, _reach), Clamped(start + depth, _reach)},
                      White, mesh);
    }
}

// What other faces leave of it. Each one between the light and this face hides a part.
std::vector<LightShadow::Span> LightShadow::VisiblePartsOf(const Face& face) const
{
    constexpr float Nothing = 1e-4f;
    const Vec2 ahead = -ToVector(face.Normal), way = ToVector(AlongOf(face.Normal));
    std::vector<Span> parts{{Dot(face.Start, way), Dot(face.End, way)}};
    for (const Face& other : _faces)
    {
        Vec2 near = other.Start, far = other.End;
        if (Dot(near, ahead) > Dot(far, ahead))
            std::swap(near, far);
        const float nearest = Dot(near, ahead), farthest = Dot(far, ahead);
        if (nearest >= face.Distance - Nothing || farthest <= Nothing)
            continue;
        // Only what stands between the light and this face counts.
        const auto at = [=](float distance) {
            return Lerp(near, far, (distance - nearest) / (farthest - nearest));
        };
        const Vec2 first = nearest < Nothing ? at(Nothing) : near;
        const Vec2 last = farthest > face.Distance ? at(face.Distance) : far;
        const auto meet = [&](Vec2 point) { // where the ray through it meets this face
            return Dot(point, way) * face.Distance / Dot(point, ahead);
        };
        const auto [from, to] = std::minmax({meet(first), meet(last)});

        std::vector<Span> left;
        for (const Span part : parts)
        {
            if (from - part.From > Nothing)
                left.push_back({part.From, std::min(part.To, from)});
            if (part.To - to > Nothing)
                left.push_back({std::max(part.From, to), part.To});
        }
        parts = std::move(left);
    }
    return parts;
}
