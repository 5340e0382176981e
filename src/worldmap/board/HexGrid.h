// Where the hexagons of the world map lie. Rows go upwards, each half a cell further to the right.
#pragma once

#include "engine/math/Vector.h"

#include <vector>

namespace HexGrid
{
constexpr Vec2 Pitch = {0.64f, 0.39f}; // units from cell to cell, and from row to row

constexpr Vec2 PlaceOf(Cell cell)
{
    return Vec2{float(cell.Column) + float(cell.Row) / 2, float(cell.Row)} * Pitch;
}
Cell CellAt(Vec2 place);
int Distance(Cell one, Cell other); // steps from cell to cell

// The closed lines around cells: clockwise around each group, the other way round in its holes.
std::vector<std::vector<Vec2>> Outline(const std::vector<Cell>& cells);
} // namespace HexGrid
