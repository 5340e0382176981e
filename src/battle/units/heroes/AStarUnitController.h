// Leads somebody to a place of his own choice, round all that stands in the way. Enemies follow the
// field's flow instead.
#pragma once

#include "battle/pathfinding/PathfindingManager.h"
#include "engine/math/Vector.h"

class AStarUnitController
{
public:
    // False: no way leads there, and the former one is forgotten. Who isn't to cut corners goes
    // from cell to cell.
    bool FindPathTo(Vec2 from, Vec2 target, PathfindingManager::Doors doors,
                    bool smoothPath = true);

    // To be asked in every step. What is built or falls meanwhile is gone round.
    enum class Progress { OnTheWay, Arrived, NoWay };
    Progress Follow(Vec2 from);
    Vec2 NextPathPoint() const; // the place itself in the end
    void Clear() { _path.clear(); }

private:
    bool AimFarther(); // false: the way is closed

    std::vector<Cell> _path; // without gaps
    std::size_t _next = 0;   // of its cells, the one to which he walks
    Vec2 _basePosition;      // the end
    PathfindingManager::Doors _doors = PathfindingManager::Doors::Closed;
    bool _isSmooth = true;
};
