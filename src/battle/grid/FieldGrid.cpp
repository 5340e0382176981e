/*
 * Answers questions about the cells of the battlefield from what lies around them: which sides are
 * closed, how a rail or gate is turned, where a unit finds room. Many answers start from one table
 * of eight neighbouring steps, which Mask turns into bits, or from TurnedStep, which goes round
 * the four sides. Platforms that move over the ground are asked separately, so a cell can be
 * closed although its own tile is open. Nothing here changes the grid: tiles, platforms and
 * passability tables must be filled before.
 */
#include "battle/grid/FieldGrid.h"

#include "engine/core/Contains.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <utility>

using PathfindingLibrary::TileHalfSize;
using PathfindingLibrary::TileSize;

namespace
{
// In the order of the masks' bits.
constexpr Cell Around[8] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

// The test must return a bool, as a larger number would spill into the bits of other sides. A
// count of 4 asks the sides only, 8 the corners too. With the left and upper sides closed the
// result is 1 | 8 = 9.
template <class F> int Mask(Cell cell, int count, F isClosed)
{
    int mask = 0;
    for (int i = 0; i < count; ++i)
        mask |= isClosed(cell + Around[i]) << i;
    return mask;
}
} // namespace

TileBase* FieldGrid::GetMovingTile(Vec2 place) const
{
    for (const IMovingPlatform* platform : _movingPlatforms)
        if (TileBase* tile = platform->TileAt(place))
            return tile;
    return nullptr;
}

bool FieldGrid::IsCarried(Vec2 place) const
{
    const TileBase* tile = GetMovingTile(place);
    return tile && tile->IsPassable();
}

TileBase* FieldGrid::GetTopTile(Vec2 place) const
{
    TileBase* moving = GetMovingTile(place);
    Tile* ground = GetTile(place);
    // A trap under a wall that carries none itself stays within reach, unless a platform acts as a
    // fake wall on that cell.
    const bool isBurying = moving && moving->IsWall() && !moving->InstalledTrap() && ground &&
                           ground->InstalledTrap() && !IsCoveredWithFakeWall(ground->GetCell());
    return moving && !isBurying ? moving : ground;
}

Vec2 FieldGrid::GetCenterOfRect(int left, int top, int right, int bottom) const
{
    const Tile *one = GetTile(Cell{left, top}), *other = GetTile(Cell{right, bottom});
    return one && other ? (one->Position() + other->Position()) * 0.5f : Vec2{};
}

// Spreads from the start, with the group serving as result and queue at once. Its tiles are
// reached by index, since push_back may move the vector's storage.
std::vector<Tile*> FieldGrid::GetSameTileGroup(Tile& start, Grid<char>& checked) const
{
    std::vector<Tile*> group;
    const auto take = [&](Tile* tile) {
        // The type is tested before the mark is set, so tiles of other types stay unmarked for a
        // later call.
        if (tile && tile->GetType() == start.GetType() &&
            !std::exchange(checked[tile->GetCell()], true))
            group.push_back(tile);
    };
    take(&start);
    for (std::size_t next = 0; next < group.size(); ++next)
        for (int side = 0; side < 4; ++side)
            take(GetTile(group[next]->GetCell() + TurnedStep(side)));
    return group;
}

// -------------------------------------------------------------------------------------- walls

int FieldGrid::GetWallSimpleState(Cell cell) const
{
    // Whatever lies outside the field counts as closed: the cell in the lower left corner has at
    // least 1 | 4 = 5.
    return Mask(cell, 4, [this](Cell side) {
        const Tile* tile = GetTile(side);
        return !tile || tile->IsWall() || IsCoveredWithFakeWall(side);
    });
}

bool FieldGrid::CheckSimpleWallState(int wallState, Facing side)
{
    // Finds the bit by comparing steps, so the order of Facing doesn't matter. In state 9 the
    // upper side is bit 3, and 9 >> 3 & 1 is 1. A facing that matches none of the four steps
    // counts as open.
    for (int i = 0; i < 4; ++i)
        if (Around[i] == StepOf(side))
            return wallState >> i & 1;
    return false;
}

int FieldGrid::GetWallFullState(Cell cell) const
{
    return Mask(cell, 8, [this](Cell side) {
        const Tile* tile = GetTile(side);
        return !tile || tile->IsWall() || tile->IsStartingPoint || tile->IsFinishPoint() ||
               IsCoveredWithFakeWall(side);
    });
}

int FieldGrid::GetBlockState(Cell cell) const
{
    return Mask(cell, 4, [this](Cell side) {
        const Tile* tile = GetTile(side);
        return !tile || tile->IsFilled();
    });
}

GameConstants::WallState FieldGrid::GetWallState(Cell cell) const
{
    const auto isClosed = [&](int quarterTurns) {
        const Tile* tile = GetTile(cell + TurnedStep(quarterTurns));
        return !tile || tile->IsStartingPoint || tile->IsFilled();
    };
    // The turns 1, 2, 3 and 0 are below, right, above and left. Platforms play no part here.
    return GameConstants::CalcWallState(isClosed(1), isClosed(2), isClosed(3), isClosed(0));
}

FieldGrid::Enclosure FieldGrid::IsBlocked(Cell cell) const
{
    const int closed = Mask(cell, 8, [this](Cell side) {
        return IsCoveredWithFakeWall(side) ||
               !IsTile(side, [](const Tile& tile) { return tile.IsOpen(); });
    });
    // With only the upper right corner open the mask is 127, so ByFour is true and ByEight is
    // false.
    return {(closed & AllSides) == AllSides, closed == AllNeighbors};
}

bool FieldGrid::IsCoveredWithFakeWall(Cell cell) const
{
    return _tiles.Contains(cell) && std::any_of(_movingPlatforms.begin(), _movingPlatforms.end(),
                                                [cell](const auto* platform) {
                                                    return platform->IsBlockingFieldTile(cell);
                                                });
}

bool FieldGrid::IsStopMovingWall(Cell cell) const
{
    return std::any_of(
        _movingPlatforms.begin(), _movingPlatforms.end(), [cell](const auto* platform) {
            return !platform->IsMoving() && Contains(platform->OverlappedTiles(), cell);
        });
}

bool FieldGrid::IsUnderMovingWall(Cell cell) const
{
    return std::any_of(
        _movingPlatforms.begin(), _movingPlatforms.end(),
        [cell](const auto* platform) { return Contains(platform->OverlappedTiles(), cell); });
}

// On a platform, those beside it ride along.
bool FieldGrid::IsLoneWolf(const TileBase& tile)
{
    return std::none_of(Orthogonal.begin(), Orthogonal.end(), [&tile](Neighbour side) {
        const TileBase* next = tile.ConnectedTile(side);
        return next && next->InstalledTrap();
    });
}

// ------------------------------------------------------------------------ rails, portals, gates

bool FieldGrid::IsRail(Cell cell) const
{
    return IsTile(cell, [](const Tile& tile) { return tile.IsRail(); });
}

// Two adjacent sides with rails make a curve, and the first such pair in turning order wins, so
// left, below and right together give rotation 0. Above and left are found at side 3, where side +
// 1 wraps round to 0. Without a curve, a rail to the left or right gives rotation 1, anything else
// 0.
FieldGrid::RailState FieldGrid::GetRailState(Cell cell) const
{
    const auto leadsTo = [&](int side) { return IsRail(cell + TurnedStep(side)); };
    for (int side = 0; side < 4; ++side)
        if (leadsTo(side) && leadsTo(side + 1))
            return {true, side};
    return {false, leadsTo(0) || leadsTo(2) ? 1 : 0};
}

int FieldGrid::GetNearRailCount(Cell cell) const
{
    return std::popcount(
        static_cast<unsigned>(Mask(cell, 4, [this](Cell side) { return IsRail(side); })));
}

bool FieldGrid::IsRailExtendable(Cell cell) const
{
    // The end of a line, with one rail beside it, may be continued, but a rail that already has
    // two beside it gets no branch.
    return GetNearRailCount(cell) < 3 &&
           !Mask(cell, 4, [this](Cell side) { return IsRail(side) && GetNearRailCount(side) > 1; });
}

FieldGrid::PortalState FieldGrid::GetPortalState(Cell cell) const
{
    // Sums of the steps to the portal tiles around. In the middle of a three by three block they
    // cancel out, which gives size 3. In the lower left cell of a two by two block they reach (2,
    // 2), so the offset points half a tile right and up, to the middle of the block.
    int across = 0, along = 0;
    bool isAlone = true;
    for (Cell step : Around)
        if (IsTile(cell + step,
                   [](const Tile& tile) { return tile.GetType() == TileType::Portal; }))
        {
            isAlone = false;
            across += step.Column;
            along += step.Row;
        }
    if (isAlone)
        return {1, {}};
    if (across == 0 && along == 0)
        return {3, {}};
    return {2,
            {across < 0 ? -TileHalfSize : TileHalfSize, along < 0 ? -TileHalfSize : TileHalfSize}};
}

// A gate is a run of entrances with floor along one side. It ends here if the run doesn't go on.
FieldGrid::GateState FieldGrid::IsGateTile(Cell cell) const
{
    const auto isEntrance = [this](Cell at) {
        return IsTile(at, [](const Tile& tile) {
            return tile.GetType() == TileType::Floor && tile.IsStartingPoint;
        });
    };
    GateState gate{-1, 0};
    // The run is counted backwards from this cell, and the floor is looked for a quarter turn
    // further on. Take entrances in columns 4 to 6 with floor below: at column 4, side 0 looks
    // left, counts 3 and gives {3, 0}. Columns 5 and 6 have an entrance to their left and answer
    // -1, so the gate is reported once.
    for (int side = 0; side < 4; ++side)
    {
        const Cell ahead = TurnedStep(side), back = TurnedStep(side + 2);
        int length = 1;
        for (Cell next = cell + back; isEntrance(next); next = next + back)
            ++length;
        if (!IsTile(cell + TurnedStep(side + 1), [](const Tile& tile) {
                return tile.GetType() == TileType::Floor && !tile.IsStartingPoint;
            }))
            continue;
        if (IsTile(cell + ahead, [](const Tile& tile) { return tile.IsStartingPoint; }))
            return {-1, 0};
        if (length > gate.Length)
            gate = {length, side};
    }
    return gate;
}

bool FieldGrid::GetSacrificialPitState(Cell cell) const
{
    for (Cell step : {Cell{0, 0}, Cell{1, 0}, Cell{0, 1}, Cell{1, 1}})
        if (!IsTile(cell + step, [](const Tile& tile) { return tile.SacrificialPitIndex >= 0; }))
            return false;
    return true;
}

// --------------------------------------------------------------------------------- free ground

bool FieldGrid::HasRoom(Cell cell) const
{
    return IsTile(cell, [](const Tile& tile) { return tile.IsUnitPassable(false); }) &&
           !IsUnderMovingWall(cell);
}

Vec2 FieldGrid::NearestRoom(Vec2 place) const
{
    constexpr float Inside = TileHalfSize - 0.06f; // units from a tile's middle
    if (!IsUnderMovingWall(PathfindingLibrary::CellOf(place)))
        return place;
    Vec2 nearest = place;
    float best = std::numeric_limits<float>::max();
    // Each tile offers the point of its inner square that is closest to the place, and the closest
    // offer with room wins. If no tile has room, the place itself comes back.
    for (const Tile* tile : Tiles())
    {
        const Vec2 away = place - tile->Position();
        const Vec2 room = tile->Position() + Vec2{std::clamp(away.X, -Inside, Inside),
                                                  std::clamp(away.Y, -Inside, Inside)};
        if (const float distance = Distance(room, place);
            distance < best && HasRoom(tile->GetCell()))
        {
            nearest = room;
            best = distance;
        }
    }
    return nearest;
}

bool FieldGrid::IsRallyPoint(Cell cell) const
{
    return HasRoom(cell) && IsTile(cell, [](const Tile& tile) {
               const bool isGround =
                   tile.GetType() == TileType::Floor || tile.GetType() == TileType::Rail;
               return isGround && !tile.IsStartingPoint;
           });
}

bool FieldGrid::IsRallyPointAvailable(Cell cell) const
{
    return std::any_of(std::begin(Around), std::end(Around),
                       [&](Cell step) { return IsRallyPoint(cell + step); });
}

Tile* FieldGrid::FindNearestSuitableUnitSummonTile(Cell centre) const
{
    Tile* nearest = nullptr;
    int best = 0;
    for (int column = -1; column <= 1; ++column)
        for (int row = -1; row <= 1; ++row)
        {
            Tile* tile = GetTile(centre + Cell{column, row});
            const int distance = column * column + row * row;
            // `best` means nothing until a tile is found, hence the test of `nearest`. The
            // distance is 0 for the centre, 1 for a side and 2 for a corner; among equals the
            // first one met stays.
            if (tile && IsRallyPoint(tile->GetCell()) && !tile->IsOccupiedBySpawner() &&
                (!nearest || distance < best))
            {
                nearest = tile;
                best = distance;
            }
        }
    return nearest;
}

// Looks at the one or two sides that the unit is near, and at the corner between them only if both
// are open.
Vec2 FieldGrid::GetObstacleAvoidance(Vec2 place, bool isFlying) const
{
    constexpr float DeadZone = 0.03f, FullPush = 0.09f; // units from the middle; and from there on
    const Grid<char>& passable = _passable[isFlying];
    const Cell cell = PathfindingLibrary::CellOf(place);
    if (!passable.Contains(cell))
        return {};
    const Vec2 fromMiddle = place - PathfindingLibrary::CentreOf(cell);
    // Gives 0 towards the field's edge, so the border doesn't push and the lookups below stay
    // inside a table of the field's size.
    const auto towards = [](float offset, int at, int last) {
        return offset < -DeadZone && at > 0 ? -1 : offset > DeadZone && at < last ? 1 : 0;
    };
    // Points back to the middle: 0.12 to the right of it gives (0.03 - 0.12) / 0.09 = -1, and
    // 0.075 gives -0.5. Further out it grows past 1.
    const auto push = [](float offset, int side) { return (side * DeadZone - offset) / FullPush; };

    const int across = towards(fromMiddle.X, cell.Column, Width() - 1);
    const int along = towards(fromMiddle.Y, cell.Row, Height() - 1);
    const Vec2 away = {push(fromMiddle.X, across), push(fromMiddle.Y, along)};
    const bool isAcrossClosed = across && !passable[cell + Cell{across, 0}];
    const bool isAlongClosed = along && !passable[cell + Cell{0, along}];
    if (isAcrossClosed || isAlongClosed)
        return {isAcrossClosed ? away.X : 0, isAlongClosed ? away.Y : 0};
    return across && along && !passable[cell + Cell{across, along}] ? away : Vec2{};
}
