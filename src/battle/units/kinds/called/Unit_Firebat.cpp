/*
 * Lets a bat bob up and down and kills it, as if by damage, after 5 seconds.
 */
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "engine/scene/Template.h"

#include <cmath>

// Burns out soon.
class Unit_Firebat : public Unit
{
protected:
    void Update() override
    {
        constexpr float Tempo = 4, Sway = 0.05f; // radians a second; units
        Unit::Update();
        if (IsDead())
            return;
        // The bobbing halts during a knockback, but the life time runs on.
        if (State() != UnitState::Knockback)
            _flown += Time::Game.Delta;
        Visual().SetHover(Sway * (1 + std::sin(Tempo * _flown)));
        if ((_lifeLeft -= Time::Game.Delta) <= 0)
            Dead(UnitDeathReason::Damage);
    }

private:
    float _lifeLeft = 5, _flown = 0; // seconds
};
COMPONENT(Unit_Firebat);
