/*
 * Makes a unit alternate between rests in Update_Idle and short hops in Update_Move, with _timer
 * shared by both. Arm gives it a burst and a number of hops; when they have run out it dies as if
 * by damage, and OnDead then sets off the ice or the explosion. A critter that isn't armed dies
 * without a burst.
 */
#include "battle/units/kinds/called/Unit_Critter.h"

#include "battle/control/Battle.h"
#include "battle/control/GameUtilities.h"
#include "battle/control/hits/Blast.h"
#include "battle/units/UnitVisual.h"
#include "engine/scene/Template.h"

COMPONENT(Unit_Critter);

constexpr float Rest = 0.75f, LongestRest = 1.25f, Hop = 0.3f, LongestHop = 0.35f; // seconds

void Unit_Critter::Init(int route, int wave)
{
    constexpr float Nimbleness = 2;
    Steering().Sharpen(Nimbleness);
    Unit::Init(route, wave);
    _timer = Battle::Random().Range(Rest, LongestRest);
    SetState(UnitState::Idle);
}

void Unit_Critter::SetToExplode(float damage) { Arm(Burst::Explosion, {0.5f, 0, 0, 1}, damage); }
void Unit_Critter::SetFrost() { Arm(Burst::Ice, {0, 0.3f, 0.6f, 1}, 0); }

void Unit_Critter::Arm(Burst burst, Color tint, float damage)
{
    _burst = burst;
    _hopsLeft = Battle::Random().Within(3, 4);
    // OnDead reads this back through GetDamage for the explosion.
    SetStrength(damage);
    Visual().SetBaseTint(tint);
}

void Unit_Critter::Update_Idle()
{
    Random& chance = Battle::Random();
    if ((_timer -= Time::Game.Delta) > 0)
        return;
    _timer = chance.Range(Hop, LongestHop);
    // From the second hop on it turns by 90 to 270 degrees, so it never goes straight on.
    _way = _way == Vec2{} ? chance.Direction() : _way.Turned(chance.Range(90, 270));
    _target = Position() + _way * chance.Range(0.36f, 0.48f);
    SetState(UnitState::Move);
    // The count falls as a hop begins: armed with 3, it makes two hops and dies at the start of
    // the third. An unarmed one stays at 0 and is never counted.
    if (_hopsLeft > 0 && --_hopsLeft == 0)
        Dead(UnitDeathReason::Damage);
}

void Unit_Critter::Update_Move()
{
    if ((_timer -= Time::Game.Delta) > 0)
    {
        const Vec2 before = Position();
        MoveTo(_target - before);
        if (Distance(before, Position()) < Steering().Velocity().Length() * Time::Game.Delta / 2)
            _timer = 0; // a wall has stopped it
        return;
    }
    SetState(UnitState::Idle);
    _timer = Battle::Random().Range(Rest, LongestRest);
}

void Unit_Critter::OnDead(UnitDeathReason reason)
{
    if (reason != UnitDeathReason::Damage || _burst == Burst::None)
        return;
    Battle::AfterBlow([place = Position(), isIce = _burst == Burst::Ice,
                       damage = GetDamage(AttackType::Physical),
                       source = EffectSourceContext::FromBurst(this)] {
        constexpr float IceRange = 0.24f, IceTime = 3.5f; // units, seconds
        if (isIce)
            GameUtilities::Frost(place, IceRange, IceTime, source);
        else
            Blast{.Damage = damage,
                  .Source = source,
                  .SparesPlayerUnits = true,
                  .SparesPlayerObjects = true}
                .Burst(place);
    });
}
