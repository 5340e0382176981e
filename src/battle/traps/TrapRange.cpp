#include "battle/traps/TrapRange.h"

#include "battle/grid/FieldGrid.h"
#include "battle/grid/Obstacle.h"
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
    return {Turn(Hit, facing), Turn(Sight, facing), {}};
}

static Rect Grow(Rect rect, float tiles, float factor)
{
    constexpr float Half = TileSize / 2;
    const bool isAllAround = rect.Max.Y > Half;
    const auto grow = [&](float side) {
        const float beyond = std::abs(side) - Half; // the trap's own tile
        return beyond > 0 ? side * (Half + beyond * factor + tiles * TileSize) / std::abs(side)
                          : side;
    };
    if (isAllAround)
        return {{grow(rect.Min.X), grow(rect.Min.Y)}, {grow(rect.Max.X), grow(rect.Max.Y)}};
    rect.Min.Y = rect.Max.Y - (rect.Max.Y - rect.Min.Y) * factor - tiles * TileSize;
    return rect;
}

TrapRange TrapRange::Grown(float tiles, float factor) const
{
    return {Grow(Hit, tiles, factor), Grow(Sight, tiles, factor), {}};
}

TrapRange TrapRange::Widened(float tiles) const
{
    const Vec2 more = {tiles * TileSize, 0};
    return {{Hit.Min - more, Hit.Max + more}, {Sight.Min - more, Sight.Max + more}, {}};
}

// Light and shots pass what one can fly over, and enemies that stand in the way are hit.
static bool IsBlocked(const FieldGrid& field, Cell cell)
{
    const Tile* tile = field.GetTile(cell);
    if (!tile)
        return true;
    if (tile->IsUnitPassable(true))
        return field.IsCoveredWithFakeWall(cell);
    if (const Obstacle* obstacle = tile->InstalledObstacle(); obstacle && obstacle->IsTargettable())
        return false;
    const ITileDecoration* decoration = tile->InstalledDecoration();
    const auto* target =
        decoration ? decoration->GetDecorationObject().GetInChildren<HittableObject>() : nullptr;
    return !target || target->Side() != SideType::Enemy;
}

TrapRange TrapRange::Cut(const FieldGrid& field, Cell cell, Facing facing) const
{
    if (facing == Facing::None)
        return *this;
    const Cell ahead = StepOf(facing);
    const bool isAcross = ahead.Column != 0;
    const auto cut = [&](float side) {
        const int tiles =
            static_cast<int>(std::ceil((std::abs(side) - TileSize / 2) / TileSize - 1e-3f));
        const int sign = side > 0 ? 1 : -1;
        const Cell step = isAcross ? Cell{sign, 0} : Cell{0, sign};
        Cell next = cell;
        for (int open = 0; open < tiles; ++open)
            if (next = next + step; IsBlocked(field, next))
                return (static_cast<float>(open) + 0.5f) * TileSize * static_cast<float>(sign);
        return side;
    };
    const auto cutBoth = [&](Rect rect) {
        float& low = isAcross ? rect.Min.X : rect.Min.Y;
        float& high = isAcross ? rect.Max.X : rect.Max.Y;
        low = cut(low);
        high = cut(high);
        return rect;
    };
    return {cutBoth(Hit), cutBoth(Sight), {}};
}
