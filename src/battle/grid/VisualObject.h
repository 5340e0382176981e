// Everything that is seen on the battlefield.
#pragma once

#include "engine/scene/Object.h"

class Fields;
class Sprite;

class VisualObject : public Component
{
public:
    // Who stands lower on the screen is nearer: so much for each unit.
    static constexpr float DepthByHeight = 0.01f;

    static void Describe(Fields& field);

    void SetPosition(Vec2 place); // in the world; brings it to its own depth as well
    float ZOffset() const { return _zOffset; }
    Sprite* MainSprite() const { return _sprite.Get(); }

protected:
    void SetZOffset(float depth) { _zOffset = depth; } // from the next place on

private:
    Ref<Sprite> _sprite;
    float _zOffset = 0;
};
