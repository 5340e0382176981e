// What the flow fields know of the ground they lie on. The game's field and its tiles answer these.
#pragma once

#include "data/utilities/TileGeometry.h"
#include "engine/math/Grid.h"

#include <cstdint>
#include <span>

class FlowField;

namespace PathfindingLibrary
{
// Which way to go from a tile: the eight neighbours from the right, counter-clockwise, or none.
using FlowVector = std::uint8_t;
constexpr FlowVector Blocked = 8;
constexpr Cell Steps[8] = {{1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};

using ::CellOf, ::CentreOf, ::TileHalfSize, ::TileSize;
} // namespace PathfindingLibrary

class IPathfindingTile
{
public:
    virtual int Row() const = 0;
    virtual int Col() const = 0;
    virtual bool IsFinishPoint() const = 0;     // a portal
    virtual bool IsNearFinishPoint() const = 0; // touches one
    virtual int FinishPointID() const = 0;      // of the portal it is or touches

    // The orthogonal neighbours that such a unit may enter.
    virtual std::span<IPathfindingTile* const>
    GetOpenNeighborListForPathfinding(bool flying) const = 0;
    virtual bool IsUnitPassable(bool flying) const = 0;
    virtual int GetTileCost(bool flying, int checkPoint) const = 0; // of leaving it; at least 1
    virtual bool IsStaticWall() const = 0;                          // never opens by itself

    // Whether the way from here is Blocked in this flow field, whatever its neighbours say.
    virtual bool StopsFlow(const FlowField& flowField) const = 0;
    virtual Vec2
    TargetPointOverride() const = 0; // where to go in or beside a portal, in tile units

protected:
    ~IPathfindingTile() = default;
};

class IPathfindingField
{
public:
    virtual IPathfindingTile* GetPathfindingTile(Cell cell) const = 0;
    virtual int Width() const = 0;
    virtual int Height() const = 0;
    // Where moving things cover the ground.
    virtual const Grid<char>& DynamicObstacleTable() const = 0;
    virtual const std::vector<Cell>& LogicDirtyTiles() const = 0; // changed since the last update

protected:
    ~IPathfindingField() = default;
};

// A way through the field. The lists belong to whoever adds the route and may change later.
struct PathfindingRouteInfo
{
    int Index = -1;
    int StartPointID = -1;
    int CheckPointID = -1;
    int FinishPointID = -1;
    const std::vector<IPathfindingTile*>* StartingPoints = nullptr;
    const std::vector<IPathfindingTile*>* FinishPoints = nullptr;
};
