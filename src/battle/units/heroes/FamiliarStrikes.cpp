// The familiar's lightning.
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/PortalGuardian.h"
#include "battle/units/Units.h"
#include "battle/units/heroes/Familiar.h"
#include "battle/units/heroes/HeroSkills.h"
#include "battle/units/heroes/Remarks.h"
#include "engine/core/Contains.h"
#include "profile/UserProfile.h"

// It grows with the player, or with the run.
void Familiar::ApplyHeroSkillEffects()
{
    // Writes the grown values over the authored ones, so it may run only once for each familiar: a
    // second call would add the bonus again. Start does that.
    _damage = HeroSkills::FamiliarDamage(_damage);
    _cooldown = HeroSkills::FamiliarCooldown(_cooldown);
    _chainBounceCount = HeroSkills::Value("Familiar_Chain");
    _igniteDamagePerSecond = HeroSkills::Value("Familiar_Ignite");
}

void Familiar::UpdateStrike(float seconds)
{
    constexpr float BetweenSearches = 0.5f; // seconds
    _sinceStrike += seconds;
    // The search time only runs once the cooldown is over. With a cooldown of 3 seconds, strokes
    // are therefore at least 3.5 seconds apart.
    if (_sinceStrike <= _cooldown || (_sinceSearch += seconds) <= BetweenSearches)
        return;
    _sinceSearch = 0;
    if (Unit* prey = PortalGuardian::FindPrey(Position(), _attackRadius))
        Strike(*prey);
}

void Familiar::Strike(Unit& target)
{
    constexpr float Recoil = 0.4f; // units a second
    // Read before the blow, because the target may be gone after it; lightning, recoil and chain
    // still need the place.
    const Vec2 place = target.Position();
    _sinceStrike = 0;
    const Ref<Unit> struck = &target;
    if (DamageUnit(target, Position()))
    {
        Laugh();
        _remarks->Say(Remarks::DialogueType::Killing);
    }
    else
        _remarks->Say(Remarks::DialogueType::Attacking);
    if (_chainBounceCount > 0)
        StartRoutine(Coroutine_ChainBounce(place, {struck}, _chainBounceCount));

    PortalGuardian::ShowStrike(Position(), place);
    _velocity += (Position() - place).Normalized() * Recoil;
}

bool Familiar::DamageUnit(Unit& unit, Vec2 from)
{
    // False also when nothing was struck, so Strike can't tell a refused blow from a survived one.
    if (!PortalGuardian::IsPrey(unit) || !unit.IsTargettable())
        return false;
    // Asked after the blow whether the unit is still there; only then may it be set alight.
    const Ref<Unit> living = &unit;
    const bool isKill = unit.Damage({.Damage = _damage, .HitPosition = from});
    if (living)
        ApplyIgnite(unit);
    return isKill;
}

void Familiar::ApplyIgnite(Unit& unit)
{
    constexpr float TickShare = 0.2f;
    // Below 1 the skill gives nothing, and no buff is added.
    if (_igniteDamagePerSecond < 1)
        return;
    // A skill value of 10 gives 2 for Value, before the factor for flame damage.
    unit.AddBuff({.Type = BuffType::Flame,
                  .Duration = _igniteDuration,
                  .Effect = BuffEffectType::DamageOverTime,
                  .Value = Battle::Stats().Factor(StatType::FlameDamage) *
                           static_cast<float>(_igniteDamagePerSecond) * TickShare,
                  .Tint = {0.15f, 0.05f, 0, 0}},
                 {}, Battle::NextActivation());
}

// From each one to the nearest that has not been hit yet.
Routine Familiar::Coroutine_ChainBounce(Vec2 from, std::vector<Ref<Unit>> struck, int bounces)
{
    // The place and the list are the routine's own copies, as it runs on after Strike has
    // returned. Each bounce starts from the last unit hit, and the list keeps any from being hit
    // twice. The chain ends early when nobody is in range.
    constexpr double Delay = 0.15; // seconds
    for (; bounces > 0; --bounces)
    {
        co_await GameSeconds(Delay);
        Unit* next = Units::Nearest(from, _chainBounceRange, [&](const Unit& unit) {
            return PortalGuardian::IsPrey(unit) && unit.IsTargettable() && !Contains(struck, &unit);
        });
        if (!next)
            co_return;
        const Vec2 place = next->Position();
        struck.emplace_back(next);
        EffectManager::CreateHexLightning(from, place);
        DamageUnit(*next, from);
        from = place;
    }
}
