#include "worldmap/board/HexGrid.h"

#include "engine/core/Contains.h"

#include <cstdlib>

// Of the three coordinates of a hexagon, whose sum is 0, the one that was rounded furthest follows
// from the others.
Cell HexGrid::CellAt(Vec2 place)
{
    const float row = place.Y / Pitch.Y, column = place.X / Pitch.X - row / 2;
    const float third = -row - column;
    float nearRow = std::round(row), nearColumn = std::round(column);
    const float nearThird = std::round(third);
    const float offRow = std::abs(nearRow - row), offColumn = std::abs(nearColumn - column);
    const float offThird = std::abs(nearThird - third);
    if (offColumn > offRow && offColumn > offThird)
        nearColumn = -nearRow - nearThird;
    else if (offRow > offThird)
        nearRow = -nearColumn - nearThird;
    return {int(nearColumn), int(nearRow)};
}

int HexGrid::Distance(Cell one, Cell other)
{
    const Cell way = other - one;
    return std::max({std::abs(way.Column), std::abs(way.Row), std::abs(way.Column + way.Row)});
}

std::vector<std::vector<Vec2>> HexGrid::Outline(const std::vector<Cell>& cells)
{
    // Corners lie on a grid of half cells and of thirds of a row. Each side of a hexagon runs from
    // one corner to the next one, clockwise from the top, and has a neighbour behind it.
    constexpr Cell Corners[] = {{0, 2}, {1, 1}, {1, -1}, {0, -2}, {-1, -1}, {-1, 1}};
    constexpr Cell Behind[] = {{0, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, 0}, {-1, 1}};
    struct Side
    {
        Cell From, To;
    };
    std::vector<Side> open;
    for (Cell cell : cells)
        for (std::size_t i = 0; i < 6; ++i)
            if (!Contains(cells, cell + Behind[i]))
            {
                const Cell middle = {2 * cell.Column + cell.Row, 3 * cell.Row};
                open.push_back({middle + Corners[i], middle + Corners[(i + 1) % 6]});
            }

    // Three hexagons meet in a corner, so exactly one side goes on from where another one ends.
    std::vector<std::vector<Vec2>> loops;
    while (!open.empty())
    {
        const Cell start = open.back().From;
        loops.emplace_back();
        Cell corner = start;
        do
        {
            loops.back().push_back(Vec2{float(corner.Column) / 2, float(corner.Row) / 3} * Pitch);
            const auto next = std::find_if(open.begin(), open.end(),
                                           [&](const Side& side) { return side.From == corner; });
            corner = next->To;
            open.erase(next);
        } while (corner != start);
    }
    return loops;
}
