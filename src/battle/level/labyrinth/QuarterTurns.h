// Rooms are drawn once and used in all four directions. Turns are clockwise, as the room is seen.
#pragma once

#include "data/types/Directions.h"
#include "engine/math/Grid.h"

// Where a cell lies after one turn of a block of this width.
constexpr Cell Turned(Cell cell, int width) { return {cell.Row, width - 1 - cell.Column}; }

constexpr Facing Turned(Facing facing)
{
    return facing == Facing::None ? facing
                                  : static_cast<Facing>((static_cast<int>(facing) + 1) % 4);
}

template <class T> Grid<T> Turned(const Grid<T>& block)
{
    Grid<T> turned(block.Height(), block.Width());
    for (std::size_t i = 0; i < block.Cells().size(); ++i)
        turned[Turned(block.CellAt(i), block.Width())] = block.Cells()[i];
    return turned;
}
