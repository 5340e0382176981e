// Where the cells of a battlefield lie in the world.
#pragma once

#include "engine/math/Vector.h"

constexpr float TileSize = 0.32f, TileHalfSize = TileSize / 2; // world units

// Truncated towards zero: just left of the field is still column 0.
constexpr Cell CellOf(Vec2 place)
{
    return {static_cast<int>(place.X / TileSize), static_cast<int>(place.Y / TileSize)};
}

constexpr Vec2 CentreOf(Vec2 tileUnits) // (column, row) as a point
{
    return tileUnits * TileSize + Vec2{TileHalfSize, TileHalfSize};
}
constexpr Vec2 CentreOf(Cell cell)
{
    return CentreOf(Vec2{static_cast<float>(cell.Column), static_cast<float>(cell.Row)});
}
