// Finds a path from cell to cell in eight directions, straight towards the goal wherever that goes.
// It knows no routes, doors or crowds: for tools and previews.
#pragma once

#include "battle/pathfinding/library/PathfindingField.h"

class PathGenerator
{
public:
    explicit PathGenerator(const IPathfindingField& field) : _field(field) {}

    // Both ends included; empty if there is no path, or if they are the same cell.
    std::vector<Cell> FindPath(Cell start, Cell end) const;

private:
    const IPathfindingField& _field;
};
