// A small bomb that is thrown in an arc: it bounces where it lands, and from then on its fuse
// burns. Like gems, it meets nothing but walls.
#pragma once

#include "battle/control/hits/EffectSourceContext.h"
#include "battle/grid/VisualObject.h"

class Body;

class Projectile_Grenade : public VisualObject
{
public:
    struct Throw
    {
        Vec2 Direction;
        float Damage = 0;
        float ForceH = 100, ForceV = 4; // as Unit::Knockback takes them
        float Fuse = 1;                 // seconds, more or less
        EffectSourceContext Source = {};
    };

    static void Describe(Fields& field);
    void Init(Throw how);

protected:
    void Update() override;

private:
    void Land(float ground, bool isPit);
    void Burst();
    void Smoke(float seconds);

    Ref<Body> _body;
    Throw _throw;
    float _height = 0, _zVelocity = 0; // units, units a second
    float _spin = 0;                   // degrees a second
    float _untilSmoke = 0, _untilSpark = 0;
    bool _isIgnited = false;
};
