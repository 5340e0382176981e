// Flies in an arc into a pit, and unfolds to a bridge.
#pragma once

#include "battle/grid/VisualObject.h"

class Tile;

class Projectile_BridgeBox : public VisualObject
{
public:
    static void Describe(Fields& field);
    void Init(Tile* pit);

protected:
    void Update() override;

private:
    float _speed = 1, _spin = 90; // units, and degrees, a second
    Tile* _pit = nullptr;
    Vec2 _start;
    float _flownTime = 0; // seconds
};
