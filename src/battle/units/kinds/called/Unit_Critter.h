// A rabbit that was somebody a moment ago. Hexed well, it bursts after a few hops.
#pragma once

#include "battle/units/Unit.h"

class Unit_Critter : public Unit
{
public:
    void Init(int route, int wave) override;

    void SetToExplode(float damage);
    void SetFrost();

protected:
    void Update_Idle() override;
    void Update_Move() override;
    void OnDead(UnitDeathReason reason) override;

private:
    enum class Burst { None, Explosion, Ice };
    void Arm(Burst burst, Color tint, float damage);

    Burst _burst = Burst::None;
    int _hopsLeft = 0;
    float _timer = 0; // seconds, of this rest or hop
    Vec2 _way, _target;
};
