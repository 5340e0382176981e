/*
 * Keeps a sprite id for each cell and layer and mirrors it as pieces of the batch. Set adds,
 * changes or removes the cell's piece by comparing the old id with the new one. SetCollection
 * comes before the first Set, since without a collection a cell takes its id but gets no piece.
 */
#include "engine/sprites/TileMap.h"

#include "engine/scene/Template.h"

COMPONENT(TileMap);

void TileMap::SetSize(int columns, int rows, int layers)
{
    RemoveAll();
    _layers.assign(static_cast<std::size_t>(layers), Grid<Tile>(columns, rows));
}

int TileMap::Get(int layer, Cell cell) const
{
    return _layers[static_cast<std::size_t>(layer)][cell].SpriteId;
}

void TileMap::Set(int layer, Cell cell, int spriteId)
{
    Tile& tile = _layers[static_cast<std::size_t>(layer)][cell];
    const int former = std::exchange(tile.SpriteId, spriteId);
    if (former == spriteId || !_collection)
        return;
    if (spriteId == Nothing)
        return Remove(tile.Shown);

    // Cell column 2, row 1 has its centre at 0.8, 0.48.
    const Vec2 centre =
        Vec2{static_cast<float>(cell.Column) + 0.5f, static_cast<float>(cell.Row) + 0.5f} *
        CellSize;
    // Higher layers get a smaller depth, so they are drawn later, over the lower ones.
    const Piece piece{
        {*_collection, spriteId}, {{1, 0}, {0, 1}, centre}, {}, -static_cast<float>(layer)};
    if (former == Nothing)
        tile.Shown = Add(piece);
    else
        StaticBatch::Set(tile.Shown, piece);
}
