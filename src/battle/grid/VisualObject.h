// Everything that is seen on the battlefield.
#pragma once

#include "engine/scene/Object.h"

class Fields;
class Sprite;

class VisualObject : public Component
{
public:
    static void Describe(Fields& field);

    void SetPosition(Vec2 place); // in the world; its depth follows from its height, also in flight
    Sprite* MainSprite() const { return _sprite.Get(); }

protected:
    void SetZOffset(float depth) { _zOffset = depth; } // from the next place on

private:
    Ref<Sprite> _sprite;
    float _zOffset = 0;
};
