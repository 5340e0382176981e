/*
 * Counts down five seconds of game time after each ordinary update, then has the unit die as if by
 * damage.
 */
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

// Burns out soon.
class Unit_Firebat : public Unit
{
protected:
    void Update() override
    {
        Unit::Update();
        if ((_lifeLeft -= Time::Game.Delta) <= 0)
            Dead(UnitDeathReason::Damage);
    }

private:
    float _lifeLeft = 5; // seconds
};
COMPONENT(Unit_Firebat);
