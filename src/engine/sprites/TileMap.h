// Pictures in the cells of a grid, in several layers.
#pragma once

#include "engine/math/Grid.h"
#include "engine/sprites/StaticBatch.h"

class TileMap : public StaticBatch
{
public:
    static constexpr int Nothing = -1;

    void SetSize(int columns, int rows, int layers = 1); // empties it
    void SetCollection(Collection& collection);
    Collection* GetCollection() const { return _collection; }

    int Get(int layer, Cell cell) const;
    void Set(int layer, Cell cell, int spriteId); // shows in the next frame

    static void Describe(Fields& field);

protected:
    void Awake() override;

private:
    struct Tile
    {
        int SpriteId = Nothing;
        Entry Shown = 0;
    };

    std::string _collectionName;
    float _cellSize = 0.32f; // units
    Collection* _collection = nullptr;
    std::vector<Grid<Tile>> _layers; // the first one lies lowest
};
