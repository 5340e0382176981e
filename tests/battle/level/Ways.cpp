/*
 * Follows the flow fields from each entrance tile to the portal, on foot and flying, and works out
 * how much longer the walk becomes when a tile is closed. The constructor collects the ways once.
 * CostOfClosing searches the field anew for each of them, and Draw does so for each tile that can
 * be closed. The field is kept by reference, so it must live longer than this object.
 */
#include "Ways.h"

#include <algorithm>
#include <deque>
#include <set>

using PathfindingLibrary::Blocked;
using PathfindingLibrary::Steps;

namespace
{
std::vector<Cell> Follow(const Field& field, const FlowField& flow, Cell cell, bool isFlying)
{
    std::vector<Cell> way{cell};
    while (!field.GetTile(cell)->IsFinishPoint())
    {
        const auto step = flow.GetRecentFlowVector(isFlying, cell);
        // A way that visits no tile twice has at most width times height tiles. A longer one runs
        // in a circle and would never end, so it counts as none.
        if (step == Blocked || std::ssize(way) > field.Width() * field.Height())
            return {};
        way.push_back(cell = cell + Steps[step]);
    }
    return way;
}

// From tile to tile beside it; NoWayLeft without a way.
int StepsToPortal(const Field& field, Cell from, int finishPointID, Cell closed)
{
    // NoWayLeft is negative and also marks tiles not reached yet, which is what the test for < 0
    // below relies on.
    Grid<int> steps(field.Width(), field.Height(), Ways::NoWayLeft);
    std::deque<Cell> open{from};
    // A breadth-first search: the first portal tile taken from the queue is the nearest. The front
    // is removed after the body, so it can still be read while neighbours are added.
    for (steps[from] = 0; !open.empty(); open.pop_front())
    {
        const Tile& tile = *field.GetTile(open.front());
        if (tile.IsFinishPoint() && tile.FinishPointID() == finishPointID)
            return steps[open.front()];
        for (const IPathfindingTile* next : tile.GetOpenNeighborListForPathfinding(false))
            if (const Cell cell{next->Col(), next->Row()}; cell != closed && steps[cell] < 0)
            {
                steps[cell] = steps[open.front()] + 1;
                open.push_back(cell);
            }
    }
    return Ways::NoWayLeft;
}

char SignOf(const Tile& tile)
{
    switch (tile.GetType())
    {
    case TileType::Wall:
        return '#';
    case TileType::SpikedWall:
        return '%';
    case TileType::DestroyableWall:
        return '@';
    case TileType::DestroyableFloor:
        return '=';
    case TileType::Obstacle:
        return 'o';
    default:
        return tile.IsHole ? '~' : tile.InstalledDecoration() ? '\'' : ' ';
    }
}
} // namespace

Ways::Ways(const Field& field) : _field(field)
{
    // Routes are numbered without gaps, and the first number without a route ends the loop.
    for (int route = 0; field.GetRouteInfo(route); ++route)
    {
        const FlowField& flow = *field.Paths().GetFlowField(route);
        for (const IPathfindingTile* start : flow.StartingPoints())
        {
            const Cell cell{start->Col(), start->Row()};
            _ways.push_back(
                {route, Follow(field, flow, cell, false), Follow(field, flow, cell, true)});
        }
    }
}

int Ways::CostOfClosing(Cell closed) const
{
    int cost = 0;
    for (const Way& way : _ways)
    {
        const int finish = _field.GetRouteInfo(way.Route)->FinishPointID;
        const Cell from = way.OnFoot.front();
        const int now = StepsToPortal(_field, from, finish, closed);
        if (now == NoWayLeft)
            return NoWayLeft;
        // {-1, -1} is no tile, so the second search closes nothing. A walk that grows from 12 to
        // 15 steps costs 3, and the largest difference counts, not the sum.
        cost = std::max(cost, now - StepsToPortal(_field, from, finish, {-1, -1}));
    }
    return cost;
}

std::string Ways::Draw() const
{
    // Sets, so that a route with several entrance tiles counts once on a tile they share.
    Grid<std::set<int>> walked(_field.Width(), _field.Height());
    for (const Way& way : _ways)
        for (Cell cell : way.OnFoot)
            walked[cell].insert(way.Route);

    std::string map;
    // Row 0 is at the bottom, so the highest row is printed first.
    for (int row = _field.Height() - 1; row >= 0; --row)
    {
        std::string routes, costs;
        for (int column = 0; column < _field.Width(); ++column)
        {
            const Cell cell{column, row};
            const Tile& tile = *_field.GetTile(cell);
            const char sign = SignOf(tile);
            const auto count = walked[cell].size();
            routes += count > 0 ? static_cast<char>('0' + count) : sign;
            const bool canClose =
                tile.IsUnitPassable(false) && !tile.IsStartingPoint && !tile.IsFinishPoint();
            const int cost = canClose ? CostOfClosing(cell) : 0;
            // A cost of 10 gives 'a', and from 35 on it stays 'z'. Tiles that cost nothing or
            // can't be closed show their own sign.
            costs += cost == NoWayLeft ? '!'
                     : cost > 0        ? "0123456789abcdefghijklmnopqrstuvwxyz"[std::min(cost, 35)]
                                       : sign;
        }
        map += fmt::format("{:3} {}   {}\n", row, routes, costs);
    }
    return map;
}
