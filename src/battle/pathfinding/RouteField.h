// The battlefield as the ways through it need to know it. Field answers these.
#pragma once

#include "battle/pathfinding/library/PathfindingField.h"
#include "engine/core/OrderedMap.h"

#include <memory>

// One way that enemies take: where they come in, and where they want to go.
struct RouteInfo
{
    int Index = -1; // the route's key
    int StartPointID = -1, CheckPointID = -1, FinishPointID = -1;
    std::vector<IPathfindingTile*> StartingPoints, FinishPoints;
};
using RouteInfos = OrderedMap<int, std::unique_ptr<RouteInfo>>; // flow fields keep their addresses

// What stands in the way and can be broken.
class IBarricade
{
public:
    virtual void SetTargetingImmune(bool isImmune) = 0; // whether enemies leave it alone

protected:
    ~IBarricade() = default;
};

class IRouteField : public IPathfindingField
{
public:
    virtual RouteInfos& GetRouteInfos() = 0;
    virtual const std::vector<IPathfindingTile*>& StartPoints() const = 0; // of all routes
    virtual const std::vector<IPathfindingTile*>& BarricadeTiles() const = 0;
    virtual IBarricade* BarricadeOn(const IPathfindingTile& tile) const = 0; // may be none
    virtual const std::vector<IPathfindingTile*>& DestroyableWalls() const = 0;
    virtual const std::vector<IPathfindingTile*>&
    BuildingTiles(int side) const = 0; // player, enemy
    virtual std::vector<Cell> DoorCells() const = 0;

protected:
    ~IRouteField() = default;
};
