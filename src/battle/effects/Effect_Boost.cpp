/*
 * Turns the two gears by equal and opposite steps of game time in each frame, and destroys its
 * object once the trap is gone or no longer has the boost.
 */
#include "battle/effects/Effect_Boost.h"

#include "battle/traps/Trap.h"
#include "engine/scene/Template.h"

COMPONENT(Effect_Boost, Component, _largeGear, _smallGear);

void Effect_Boost::Update()
{
    constexpr float Speed = 200; // degrees a second, against each other
    const auto turn = [](Object& gear, float degrees) {
        gear.GetTransform().SetLocalRotation(gear.GetTransform().LocalRotation() + degrees);
    };
    turn(*_largeGear, Speed * Time::Game.Delta);
    turn(*_smallGear, -Speed * Time::Game.Delta);
    if (!_trap || !_trap->HasBoost("Boost"))
        GetObject().Destroy();
}
