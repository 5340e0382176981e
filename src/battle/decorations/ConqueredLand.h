// The square around an outpost or a stronghold on which the player may build, where destroying
// wins the battle.
#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Object.h"

class Tile;

class ConqueredLand
{
public:
    // Tiles around, marked below the object. Its half-width is given in units.
    void Mark(Object& marks, const Tile& middle, float range, Color color);
    void Conquer(Color color);
    void Show(bool isShown);

private:
    Ref<Object> _marks;
    std::vector<Tile*> _tiles;
};
