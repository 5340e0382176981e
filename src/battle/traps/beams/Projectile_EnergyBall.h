// What somebody leaves behind whom a machine has heated too much: it drifts on as he went, swells,
// and bursts among those who walk there.
#pragma once

#include "battle/control/hits/EffectSourceContext.h"
#include "battle/grid/VisualObject.h"

class Projectile_EnergyBall : public VisualObject
{
public:
    static void Describe(Fields& field);

    static void LeaveBehind(Vec2 place, Vec2 velocity, float damage,
                            const EffectSourceContext& source);
    void Init(EffectSourceContext source, float damage, Vec2 velocity);

protected:
    void Update() override;

private:
    void Explode();

    EffectSourceContext _source;
    float _damage = 0;
    Vec2 _velocity;                 // with which it begins, in units a second
    float _fuseTime = 1, _time = 0; // seconds
    float _spin = 0;                // degrees a second
    float _firstScale = 0.4f, _lastScale = 1;
    float _range = 0.2f; // units
};
