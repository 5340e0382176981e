#include "battle/traps/TrapRange.h"

#include "battle/grid/FieldGrid.h"
#include "engine/core/Fields.h"

// [left, bottom, right, top], seen from the trap while it looks down.
static void Read(const Json& json, Rect& rect, Reading& reading)
{
    std::vector<float> sides;
    Read(json, sides, reading);
    if (sides.size() == 4)
        rect = {{sides[0], sides[1]}, {sides[2], sides[3]}};
    else
        reading.Fail("is no rectangle: it has four sides");
}
static void Write(const Rect& rect, JsonWriter& json)
{
    Write(std::vector{rect.Min.X, rect.Min.Y, rect.Max.X, rect.Max.Y}, json);
}

void TrapRange::Describe(Fields& field)
{
    field("hit", &TrapRange::Hit);
    field("sight", &TrapRange::Sight);
}

static Rect Turn(const Rect& rect, Facing facing)
{
    const float degrees = facing == Facing::None ? 0 : -90.0f * static_cast<float>(facing);
    const Vec2 one = rect.Min.Turned(degrees), other = rect.Max.Turned(degrees);
    return {{std::min(one.X, other.X), std::min(one.Y, other.Y)},
            {std::max(one.X, other.X), std::max(one.Y, other.Y)}};
}

TrapRange TrapRange::Turned(Facing facing) const
{
    return {Turn(Hit, facing), Turn(Sight, facing)};
}

TrapRange TrapRange::Grown(float tiles) const
{
    const auto grow = [&](Rect rect) {
        rect.Min.Y -= tiles * TileSize;
        return rect;
    };
    return {grow(Hit), grow(Sight)};
}

// Up to the first wall in front of it; the sides of a wider range stay.
TrapRange TrapRange::Cut(const FieldGrid& field, Cell cell, Facing facing) const
{
    if (facing == Facing::None)
        return *this;
    const Cell step = StepOf(facing);
    const float reach = std::max({std::abs(Sight.Min.X), std::abs(Sight.Max.X),
                                  std::abs(Sight.Min.Y), std::abs(Sight.Max.Y)});
    const int tiles = static_cast<int>(std::ceil(reach / TileSize));
    int open = 0;
    for (Cell next = cell + step; open < tiles; next = next + step, ++open)
        if (const Tile* tile = field.GetTile(next); !tile || tile->IsWall())
            break;
    const float most = (static_cast<float>(open) + 0.5f) * TileSize;
    const Rect room = {{step.Column < 0 ? -most : -reach, step.Row < 0 ? -most : -reach},
                       {step.Column > 0 ? most : reach, step.Row > 0 ? most : reach}};
    return {Hit.Common(room), Sight.Common(room)};
}
