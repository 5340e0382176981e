/*
 * Works out, for each route with starting and finish points, a chain of tiles from start to
 * finish, or the place where it breaks off. The field is first reduced to a grid that tells how
 * badly each tile is barred. A route then tries the flow field, and after it breadth-first floods
 * over that grid that put up with worse and worse bars. If none arrives, floods from both ends
 * yield the gap. Where no field stands yet, one is built for the moment and destroyed once the
 * ways are found.
 */
#include "battle/level/LevelWays.h"

#include "battle/control/Battle.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/grid/Field.h"
#include "battle/grid/TileKind.h"
#include "battle/level/LevelRemarks.h"
#include "engine/core/Contains.h"
#include "engine/scene/World.h"

#include <algorithm>
#include <deque>
#include <limits>

using PathfindingLibrary::Steps;

namespace
{
constexpr int StraightSteps[] = {0, 2, 4, 6};

// What keeps people from a tile when the battle begins, from the least on.
enum class Bar {
    // The order counts: Flood compares with <= and GroundOf takes the greater with std::max, so a
    // new value belongs where its severity puts it.
    None,   // or what they break, and what slides on by itself
    Thing,  // that somebody has to break, to free or to move
    Digger, // a wall that breaks
    Ever
};

// A null thing fails both casts, so a tile without a decoration gives false.
bool CanGo(const ITileDecoration* thing)
{
    constexpr std::string_view Unhurt[] = {"Boulder", "Cage", "NecromancerStasis"};
    const auto* decoration = dynamic_cast<const Decoration*>(thing);
    return dynamic_cast<const Decoration_Destroyable*>(thing) ||
           (decoration && Contains(Unhurt, decoration->Data().Type));
}

Bar BarOf(const Tile& tile)
{
    if (tile.IsUnitPassable(false) || tile.HasBarricade())
        return Bar::None;
    if (tile.IsDestroyableWall())
        return Bar::Digger;
    // The ground itself would let people through, so what bars the tile is the thing on it: Thing
    // if that can go, Ever if not.
    return TileKind::Of(tile.GetType()).IsPassable && CanGo(tile.InstalledDecoration()) ? Bar::Thing
                                                                                        : Bar::Ever;
}

Bar BarOf(const MovingPlatformData& platform)
{
    // Asked before the route, because a platform that waits to be uncovered counts as Thing even
    // if it has no route.
    if (platform.CoverObjectsBelow && !platform.UncoverConditions.empty())
        return Bar::Thing;
    if (platform.RouteH.empty())
        return Bar::Ever;
    return platform.IsManuallyActivated ? Bar::Thing : Bar::None;
}

Grid<Bar> GroundOf(const Field& field)
{
    Grid<Bar> ground(field.Width(), field.Height());
    for (const Tile* tile : field.Tiles())
        ground[tile->GetCell()] = BarOf(*tile);
    const auto& platforms = field.GetFieldData().MovingPlatformDatas;
    // Data and platforms are paired by index, so the shorter list sets the end.
    for (std::size_t i = 0; i < std::min(platforms.size(), field.MovingPlatforms().size()); ++i)
        for (const Cell cell : field.MovingPlatforms()[i]->OverlappedTiles())
            if (ground.Contains(cell))
                ground[cell] = std::max(ground[cell], BarOf(platforms[i]));
    return ground;
}

// Where one comes from, by tile, from all that can be reached if nothing worse stands in the way.
constexpr int Unreached = -1, Beginning = 8;
// Breadth-first, so the first arrival at a tile is by the fewest steps. A reached tile holds the
// index of the step that led to it, 0 to 6, and the first tile holds Beginning; hence >= 0 means
// reached. The bar of the first tile itself isn't looked at.
Grid<int> Flood(const Grid<Bar>& ground, Cell from, Bar worst)
{
    Grid<int> cameBy(ground.Width(), ground.Height(), Unreached);
    std::deque<Cell> open{from};
    for (cameBy[from] = Beginning; !open.empty(); open.pop_front())
        for (const int side : StraightSteps)
            if (const Cell next = open.front() + Steps[side];
                cameBy.Contains(next) && cameBy[next] == Unreached && ground[next] <= worst)
            {
                // Marked when it is queued, not when it is taken out, so that no tile is queued
                // twice.
                cameBy[next] = side;
                open.push_back(next);
            }
    return cameBy;
}

// Goes back from the end: a tile marked 2 was entered by Steps[2], so the one before it is the
// tile minus Steps[2]. The end must have been reached, since Unreached would be used as an index.
std::vector<Cell> WayTo(Cell end, const Grid<int>& cameBy)
{
    std::vector<Cell> way{end};
    while (cameBy[way.back()] != Beginning)
        way.push_back(way.back() - Steps[cameBy[way.back()]]);
    std::ranges::reverse(way);
    return way;
}

// Both sides are walked as far as one comes. Of many cells only those at a border can be nearest.
LevelWay WithGap(const Grid<Bar>& ground, Cell from, Cell to)
{
    const Grid<int> here = Flood(ground, from, Bar::Digger), there = Flood(ground, to, Bar::Digger);
    // The reached cells with at least one straight neighbour that is unreached or off the grid.
    const auto shoreOf = [](const Grid<int>& reached) {
        std::vector<Cell> shore;
        for (std::size_t i = 0; i < reached.Cells().size(); ++i)
        {
            const Cell cell = reached.CellAt(i);
            bool isInside = reached[cell] >= 0;
            for (const int side : StraightSteps)
                isInside &=
                    reached.Contains(cell + Steps[side]) && reached[cell + Steps[side]] >= 0;
            if (reached[cell] >= 0 && !isInside)
                shore.push_back(cell);
        }
        return shore;
    };
    std::vector<Cell> near = shoreOf(here), far = shoreOf(there);
    constexpr std::size_t Enough = 3000; // of a maze as large as a map can be, some will do
    // Bounds the double loop below to 3000 times 3000 pairs; the cells latest in grid order are
    // dropped.
    near.resize(std::min(near.size(), Enough));
    far.resize(std::min(far.size(), Enough));

    LevelWay way;
    std::pair<Cell, Cell> gap = {from, to};
    for (int least = std::numeric_limits<int>::max(); const Cell one : near)
        for (const Cell other : far)
        {
            const Cell apart = other - one;
            // The square is enough for comparing: 3 columns and 4 rows apart give 25. Of equal
            // pairs the first stays.
            const int distance = apart.Column * apart.Column + apart.Row * apart.Row;
            if (distance < least)
            {
                least = distance;
                gap = {one, other};
            }
        }
    // The steps end at the near side of the gap. That cell comes from the shore of here, so WayTo
    // finds its way back.
    way.Steps = WayTo(gap.first, here);
    way.Gap = gap;
    return way;
}

// Both point lists must hold something; WaysOf sees to that.
LevelWay WayOf(const RouteInfo& route, const Field& field, const Grid<Bar>& ground)
{
    const auto cellOf = [](const IPathfindingTile& tile) { return Cell{tile.Col(), tile.Row()}; };
    // The middle one of the starting points: of three the second, of four the third.
    const Cell from = cellOf(*route.StartingPoints[route.StartingPoints.size() / 2]),
               to = cellOf(*route.FinishPoints.front());
    std::vector<Cell> now = field.Paths().GetFlowField(route.Index)->GetRecentWay(from);
    // The flow field's way counts if it ends on a finish point and no tile of it is barred;
    // otherwise the floods decide.
    if (field.GetTile(now.back())->IsFinishPoint() &&
        std::ranges::all_of(now, [&](Cell cell) { return ground[cell] == Bar::None; }))
        return {route.Index, std::move(now), {}};

    // From the mildest bar on, so the first flood that arrives tells the least that has to be
    // overcome, and the remark fits it.
    for (const Bar worst : {Bar::None, Bar::Thing, Bar::Digger})
    {
        const Grid<int> cameBy = Flood(ground, from, worst);
        if (cameBy[to] == Unreached)
            continue;
        if (worst == Bar::Thing)
            LevelRemarks::Add("route {} is closed until something has gone", route.Index + 1);
        if (worst == Bar::Digger)
            LevelRemarks::Add("only Diggers get through on route {}", route.Index + 1);
        return {route.Index, WayTo(to, cameBy), {}};
    }
    LevelWay way = WithGap(ground, from, to);
    way.Route = route.Index;
    return way;
}

std::vector<LevelWay> WaysOf(const Field& field)
{
    const Grid<Bar> ground = GroundOf(field);
    std::vector<LevelWay> ways;
    // Routes without points are left out, so a place in the result is no route number: if route 1
    // of 0 to 2 has no start, the result holds routes 0 and 2. LevelWay::Route tells which is
    // which.
    for (int index = 0; const RouteInfo* route = field.GetRouteInfo(index); ++index)
        if (!route->StartingPoints.empty() && !route->FinishPoints.empty())
            ways.push_back(WayOf(*route, field, ground));
    return ways;
}
} // namespace

std::vector<LevelWay> LevelWays::Of(const FieldData& level, World& world)
{
    // The level passed in isn't looked at then; the standing field gives the ways.
    if (const Field* present = Field::Instance())
        return WaysOf(*present);
    Object& place = world.Battle().AddChild("Preview");
    // Kept over the build and put back, so that a preview doesn't change whether a battle is on.
    const bool isBattleOn = world.IsBattleOn;
    Battle::Build(place, level, 0);
    world.IsBattleOn = isBattleOn;
    Field& field = *Field::Instance();
    field.Paths().UpdateFlowField(true); // round what has come to stand there
    // Must come before Destroy, as it reads the field; the ways hold cells of their own and
    // outlast it.
    std::vector<LevelWay> ways = WaysOf(field);
    place.Destroy();
    return ways;
}
