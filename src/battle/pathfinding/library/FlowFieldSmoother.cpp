/*
 * Follows the ways from a tile step by step and keeps the last place still in plain sight, unless
 * the tile belongs to the route's own portal.
 */
#include "battle/pathfinding/library/FlowFieldSmoother.h"

#include "battle/pathfinding/library/FlowFieldManager.h"

using namespace PathfindingLibrary;

Vec2 FlowFieldSmoother::CalcTarget(const FlowFieldManager& manager, const Grid<FlowVector>& ways,
                                   Cell cell, int finishPointID)
{
    const IPathfindingTile& tile = manager.Tile(cell);
    if ((tile.IsFinishPoint() || tile.IsNearFinishPoint()) && tile.FinishPointID() == finishPointID)
        return CentreOf(tile.TargetPointOverride());
    if (ways[cell] == Blocked)
        return {};

    // Blocked has no entry in Steps, so the loop must break on such a tile before it steps on; the
    // tile itself may still be the target.
    const auto isBlocked = [&ways](Cell on) { return ways[on] == Blocked; };
    Cell target = cell + Steps[ways[cell]];
    for (Cell next = target;
         ways.Contains(next) &&
         RaycastBresenhamLine(ways.Width(), ways.Height(), cell, next, isBlocked);
         next = next + Steps[ways[next]])
    {
        target = next;
        if (isBlocked(next))
            break;
    }
    return CentreOf(target);
}
