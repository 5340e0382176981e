// Tells the barricades that hold enemies back from those that merely stand about. Only the former
// are worth breaking.
#pragma once

#include "battle/pathfinding/RouteField.h"

class FlowFieldManager;

class BarricadePrioritizer
{
public:
    BarricadePrioritizer(const IRouteField& field, const FlowFieldManager& flowFields);

    // Rebuilds the list of tiles whose barricades part open ground from the end of some route, and
    // makes every barricade immune.
    void RefreshPriorities(std::vector<IPathfindingTile*>& highPriorityTiles);

private:
    using TileGroup = std::vector<IPathfindingTile*>;

    std::vector<TileGroup> GroupBarricadeTiles() const;
    void RankGroups(const std::vector<TileGroup>& groups);
    int GetTileGroupPriority(const TileGroup& group) const;
    bool IsTileGroupHasPriorityGap(const TileGroup& group) const;
    void FloodFill(Cell from, int value);
    template <class F> void VisitNeighbors(const TileGroup& group, F visit) const;

    const IRouteField& _field;
    const FlowFieldManager& _flowFields;
    Grid<int> _states;
    std::vector<Cell> _filling;
};
