// Where the cells of a battlefield lie in the world.
#pragma once

#include "engine/core/Vector.h"

constexpr float TileSize = 0.32f; // world units

// Truncated towards zero: just left of the field is still column 0.
constexpr Cell ToGridPosition(Vec2 point)
{
    return {static_cast<int>(point.X / TileSize), static_cast<int>(point.Y / TileSize)};
}

// The centre of a cell.
constexpr Vec2 ToPixelPosition(Cell cell)
{
    return {static_cast<float>(cell.Column) * TileSize + TileSize / 2,
            static_cast<float>(cell.Row) * TileSize + TileSize / 2};
}
