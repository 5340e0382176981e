/*
 * Leads a unit along a path of cells. FindPathTo stores the path and its settings; Follow, asked
 * in every step, moves _next on when the unit is near and uses those settings to search again when
 * the way is lost.
 */
#include "battle/units/heroes/AStarUnitController.h"

#include "battle/grid/Field.h"

using PathfindingLibrary::CellOf;
using PathfindingLibrary::CentreOf;

bool AStarUnitController::FindPathTo(Vec2 from, Vec2 target, PathfindingManager::Doors doors,
                                     bool smoothPath)
{
    _path = Field::Instance()->Paths().Pathfind(CellOf(from), CellOf(target), false, doors);
    _next = 0;
    _basePosition = target;
    _doors = doors;
    _isSmooth = smoothPath;
    // One cell is enough, since NextPathPoint then gives the target itself.
    return !_path.empty() && (_path.size() == 1 || AimFarther());
}

Vec2 AStarUnitController::NextPathPoint() const
{
    return _next + 1 >= _path.size() ? _basePosition : CentreOf(_path[_next]);
}

// To the last cell that is in plain sight from the one that he has reached.
bool AStarUnitController::AimFarther()
{
    const PathfindingManager& paths = Field::Instance()->Paths();
    const Cell here = _path[_next];
    std::size_t seen = _next;
    // If cells 1 to 3 are in sight from cell 0 and 4 isn't, this stops at 3, or at 1 without
    // smoothing.
    while (seen + 1 < _path.size() && (seen == _next || _isSmooth) &&
           paths.IsLineClear(here, _path[seen + 1]))
        ++seen;
    return std::exchange(_next, seen) != seen;
}

AStarUnitController::Progress AStarUnitController::Follow(Vec2 from)
{
    constexpr float Near = 0.08f; // units
    if (_path.empty())
        return Progress::NoWay;
    // Thrown off, or cut off.
    const Cell cell = CellOf(from);
    // A unit pushed aside keeps its path as long as it still sees the next cell.
    if (cell != _path[_next] && !Field::Instance()->Paths().IsLineClear(cell, _path[_next]) &&
        !FindPathTo(from, _basePosition, _doors, _isSmooth))
        return Progress::NoWay;
    if (Distance(from, NextPathPoint()) >= Near)
        return Progress::OnTheWay;
    if (_next + 1 >= _path.size())
        return Progress::Arrived;
    // Nothing ahead in sight means that the path has been closed since, so a new one is sought.
    return AimFarther() || FindPathTo(from, _basePosition, _doors, _isSmooth) ? Progress::OnTheWay
                                                                              : Progress::NoWay;
}
