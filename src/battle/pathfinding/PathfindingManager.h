// Everybody who wants to know the way asks here.
#pragma once

#include "battle/pathfinding/BarricadePrioritizer.h"
#include "battle/pathfinding/library/FlowFieldManager.h"

#include <map>

class PathfindingManager
{
public:
    // Keys of routes. The level's own are smaller.
    static constexpr int SPECIAL_DIGGER = 100; // to the walls that can be dug through
    // To the barricades that stand in the way.
    static constexpr int SPECIAL_BARRICADE = FlowFieldManager::BarricadeRoute;
    static constexpr int SPECIAL_BISON = 300;    // + number of the rail
    static constexpr int SPECIAL_BUILDING = 400; // to the player's; + 1: to the enemy's

    explicit PathfindingManager(IRouteField& field);

    // ---------------------------------------------------------------------------- the field

    void InitFlowFields();                    // once all routes are known
    void AddBisonFlowField(RouteInfo& route); // sleeps until somebody runs along it
    void UpdateFlowField(bool forceUpdate);
    void UpdateFlowField(int routeIndex) { _flowFields.UpdateFlowField(routeIndex); }
    void DisableFlowField(int routeIndex);
    void AddTerrainChangeDistanceField() { _flowFields.AddTerrainChangeDistanceField(); }
    void UpdateTerrainChangeDistanceField() { _flowFields.UpdateTerrainChangeDistanceField(); }
    void OnStaticWallDestroyed(Cell cell) { _flowFields.OnStaticWallDestroyed(cell); }
    void SetPlayingTime(float time) { _flowFields.SetPlayingTime(time); }
    void OnStartEndless();

    // ---------------------------------------------------------------------------- questions

    FlowField* GetFlowField(int routeIndex) const { return _flowFields.GetFlowField(routeIndex); }
    int FlowFieldUniqueIndex() const { return _flowFields.FlowFieldUniqueIndex(); }

    // What the way costs from here on: to its end or, where it is closed, to what bars it.
    int WayLeft(int routeIndex, bool isFlying, Cell from) const;
    bool IsRouteBlocked(int routeIndex) const;
    bool IsAllRoutesBlocked() const;
    bool IsBlockable(Cell cell); // whether a barricade there leaves every entrance a way

    // From cell to cell, for who walks alone; empty where there is no way. A path has both its
    // ends. A smooth one keeps only the corners.
    enum class Doors { Open, Closed };
    std::vector<Cell> Pathfind(Cell from, Cell to, bool smooth, Doors doors = Doors::Open) const;
    bool IsLineClear(Cell from, Cell to) const; // for who walks
    std::vector<Cell> PathfindWithBlock(Cell from, Cell to, Cell block, bool smooth) const;

    // Back towards the entrance; zero without a way.
    Vec2 GetFearMoveDirection(int route, Cell from);
    bool IsTileAccessibleFromEntrance(Cell cell) const;

private:
    RouteInfo& AddRoute(int index);
    void AddFlowField(const RouteInfo& route, bool useAir);
    void UpdateBarricadeFlowField();
    std::vector<Cell> Search(Cell from, Cell to, const std::vector<Cell>& blocked) const;
    std::vector<Cell> SmoothPath(const std::vector<Cell>& path) const;

    IRouteField& _field;
    FlowFieldManager _flowFields;
    BarricadePrioritizer _barricadePrioritizer;
    std::map<std::pair<int, std::size_t>, Vec2> _fearMoveDirections; // by route and cell
    std::map<std::size_t, bool> _blockable;                          // by cell
};
