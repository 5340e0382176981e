/*
 * Finds the ground units near a beast, leaves out those it has hit within the last second, and
 * throws and hurts the others. Victims clears old entries before it reads the memory, and Hit adds
 * new ones; each Trample object has its own.
 */
#include "battle/units/kinds/beasts/Trample.h"

#include "battle/control/Battle.h"
#include "battle/units/Units.h"

std::vector<Unit*> Trample::Victims(const Unit& beast, float reach)
{
    constexpr double Interval = 1; // seconds
    // A unit hit at 10.0 can be hit again from 11.0 on.
    std::erase_if(_hit, [](const Known& known) {
        return !known.Who || Time::Game.Now - known.Time >= Interval;
    });
    std::vector<Unit*> victims;
    for (Unit& unit : Units::Within(beast.Position(), reach, MaskOf(Layer::GroundUnit)))
        if (&unit != &beast && std::none_of(_hit.begin(), _hit.end(), [&](const Known& known) {
                return known.Who.Get() == &unit;
            }))
            victims.push_back(&unit);
    return victims;
}

bool Trample::Hit(Unit& beast, Unit& victim, float damage)
{
    constexpr float Push = 100, MorePush = 80, Lift = 3;
    _hit.push_back({&victim, Time::Game.Now});
    // 0.5 gives push 140 and lift 2.5; 0.7 gives 156 and 2.3.
    const float share = Battle::Random().Range(0.5f, 0.7f);
    victim.Knockback((victim.Position() - beast.Position()).Normalized(), Push + MorePush * share,
                     Lift - share);
    victim.Damage({.Damage = damage,
                   .HitPosition = beast.Position(),
                   .DamageSourceIndex = beast.DamageSourceIndex(),
                   .SourceContext = EffectSourceContext::FromUnit(&beast)});
    // Always true, so that Run can add it up as 1.
    return true;
}
