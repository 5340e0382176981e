// Pictures in the cells of a grid, in several layers.
#pragma once

#include "engine/math/Grid.h"
#include "engine/sprites/StaticBatch.h"

class TileMap : public StaticBatch
{
public:
    static constexpr int Nothing = -1;
    static constexpr float CellSize = 0.32f; // units

    void SetSize(int columns, int rows, int layers = 1); // empties it
    void SetCollection(Collection& collection) { _collection = &collection; }
    int Get(int layer, Cell cell) const;
    void Set(int layer, Cell cell, int spriteId); // shows in the next frame

private:
    struct Tile
    {
        int SpriteId = Nothing;
        Entry Shown = 0;
    };

    Collection* _collection = nullptr;
    std::vector<Grid<Tile>> _layers; // the first one lies lowest
};
