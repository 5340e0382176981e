// Darkens the floor below and to the right of walls and of whatever else is high.
#pragma once

#include "engine/sprites/TileMap.h"

class Field;
class FieldGrid;
class TileBase;

class FloorShadows : public Component
{
public:
    static constexpr int Order = 1; // above the floor

    // The looks of lava's rims differ: there are two families of pictures for them.
    enum class Family { Light, Dark };

    void Init(const Field& field);
    void Update(Cell cell);
    void Follow(const FieldGrid& grid) { _grid = &grid; } // as the batcher of the ground does
    int IndexAt(Cell cell) const { return _map->Get(0, cell); }

    // A picture of the collection "Shadows"; -1: no shadow falls there.
    static int GetLavaShadowIndex(const TileBase& tile, Family family);

    static void Describe(Fields&) {}

private:
    const FieldGrid* _grid = nullptr;
    Family _family = Family::Light;
    TileMap* _map = nullptr;
};
