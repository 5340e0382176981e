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
    // Whether enemies leave it alone. This is decided as soon as it stands, perhaps before it
    // starts: what is made ready only then asks here.
    bool IsTargetingImmune() const { return _isTargetingImmune; }
    void SetTargetingImmune(bool isImmune)
    {
        _isTargetingImmune = isImmune;
        OnTargetingImmuneChanged();
    }

protected:
    ~IBarricade() = default;
    virtual void OnTargetingImmuneChanged() {}

private:
    bool _isTargetingImmune = true;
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
