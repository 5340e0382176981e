// A cell of a moving platform. What is built on it rides along, and as its cell counts that of the
// field which it covers now.
#pragma once

#include "battle/grid/TileBase.h"

class MovingPlatform;

class MovingTile : public TileBase
{
public:
    // `place` is its own on the platform, from the lower left one; Lava is an empty cell.
    void Init(MovingPlatform* platform, Cell place, TileType type);

    Cell Place() const { return _place; }
    Cell FirstCell() const; // of the field, before the platform moved
    void Follow();          // the platform has moved
    bool IsTrapBuildAvailable(const TrapData& trap) const override;

    void Draw();
    void SetAlpha(float alpha);

private:
    void Add(const std::string& picture, int angle, int order);

    Ref<MovingPlatform> _platform;
    Cell _place;
};
