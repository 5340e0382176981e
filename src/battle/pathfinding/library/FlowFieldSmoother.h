// Turns ways from tile to tile into places to head for, so that a crowd cuts corners and crosses
// open ground as people do.
#pragma once

#include "battle/pathfinding/library/PathfindingField.h"

#include <cstdlib>

class FlowFieldManager;

class FlowFieldSmoother
{
public:
    // The middle of the farthest tile along the way to which a straight line stays clear; of the
    // portal beside the portal of this route; (0, 0), the corner of the field, where there is no
    // way.
    static Vec2 CalcTarget(const FlowFieldManager& manager,
                           const Grid<PathfindingLibrary::FlowVector>& ways, Cell cell,
                           int finishPointID);

    // Whether the line between two cells is clear, corners included. The end with the larger column
    // (or row, on a steep line) is not tested itself.
    template <class IsBlocked>
    static bool RaycastBresenhamLine(int width, int height, Cell from, Cell to,
                                     IsBlocked isBlocked);
};

template <class IsBlocked>
bool FlowFieldSmoother::RaycastBresenhamLine(int width, int height, Cell from, Cell to,
                                             IsBlocked isBlocked)
{
    // Walk along the longer side, always towards larger numbers.
    const bool isSteep = std::abs(to.Row - from.Row) > std::abs(to.Column - from.Column);
    int x = isSteep ? from.Row : from.Column, y = isSteep ? from.Column : from.Row;
    int endX = isSteep ? to.Row : to.Column, endY = isSteep ? to.Column : to.Row;
    if (x > endX)
    {
        std::swap(x, endX);
        std::swap(y, endY);
    }
    const auto isFree = [&](int along, int across) {
        const Cell cell = isSteep ? Cell{across, along} : Cell{along, across};
        const bool isInside =
            cell.Column >= 0 && cell.Row >= 0 && cell.Column < width && cell.Row < height;
        return !isInside || !isBlocked(cell);
    };
    const int length = endX - x, rise = std::abs(endY - y), step = y < endY ? 1 : -1;
    for (int error = 0; x <= endX; ++x)
    {
        if (x == endX && y == endY)
            return true;
        if (!isFree(x, y))
            return false;
        error += rise;
        if (2 * error >= length)
        {
            // A diagonal step is clear only when both cells beside the corner are.
            if (!isFree(x + 1, y))
                return false;
            y += step;
            if (!isFree(x, y))
                return false;
            error -= length;
        }
    }
    return true;
}
