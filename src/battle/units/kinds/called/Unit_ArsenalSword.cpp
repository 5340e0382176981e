/*
 * Bends the usual course of a Unit's fight by two things: the fields that COMPONENT lists, and the
 * Craft that SetCraft hands over. A blow goes through CheckSkill, which drops hidden targets,
 * UseSkill, which may turn it into a sweep, and Strike, which adds loot, poison and a throw around
 * the base blow. Death by damage sets off the explosion or the last strike, both as strong as
 * MaxHP(), and then heals friends; other deaths do none of this.
 */
#include "battle/units/kinds/called/Unit_ArsenalSword.h"

#include "battle/control/Battle.h"
#include "battle/control/hits/Blast.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Trap.h"
#include "battle/units/Units.h"
#include "battle/units/kinds/called/Legacy.h"
#include "engine/scene/Template.h"

COMPONENT(Unit_ArsenalSword, Unit, _sweepPercent, _throws, _growsWithKills);

// Strike puts it on the victim and OnKill books it for the trap, so both must use the same sum.
constexpr float Loot = 5; // gold

void Unit_ArsenalSword::SetCraft(const Craft& craft)
{
    _craft = craft;
    IsTargettingImmune = IsLowPriorityTarget = craft.IsIgnored;
}

// Bolts stick in whatever is in the way.
void Unit_ArsenalSword::Awake()
{
    Unit::Awake();
    if (IsRangeUnit())
        HidingLayers |= MaskOf(Layer::Object);
}

// -------------------------------------------------------------------------------------- its skills

float Unit_ArsenalSword::Leash() const
{
    return IsRangeUnit() ? Skills().LongestRange() : Unit::Leash();
}

// Who shoots forgets whoever has gone behind something.
UnitSkillInfo* Unit_ArsenalSword::CheckSkill()
{
    const Contact hit =
        IsRangeUnit() && Target()
            ? Physics::FirstAlong(Position(), Target()->Position() - Position(), HidingLayers)
            : Contact();
    if (hit && hit.Owner<HittableObject>() != Target())
    {
        SetTarget(nullptr);
        Resume();
        return nullptr;
    }
    return Unit::CheckSkill();
}

void Unit_ArsenalSword::UseSkill(UnitSkillInfo& skill)
{
    // With _sweepPercent 25 the draws 0 to 24 out of 0 to 99 sweep. A unit with a percentage needs
    // a special skill, as front() is taken unasked.
    const bool isSweep =
        skill.IsBasic && _sweepPercent > 0 && Battle::Random().Next(100) < _sweepPercent;
    Unit::UseSkill(isSweep ? Skills().Special.front() : skill);
}

// A bow that is drawn shoots, however far its victim has got.
void Unit_ArsenalSword::ProcessSkillEffect(const UnitSkillInfo& skill)
{
    constexpr float Anywhere = 10; // units
    UnitSkillInfo used = skill;
    if (IsRangeUnit())
        used.MaximumRange = Anywhere;
    Unit::ProcessSkillEffect(used);
}

bool Unit_ArsenalSword::Strike(HittableObject& target, float damage, AttackType attack)
{
    const Ref<Unit> victim = dynamic_cast<Unit*>(&target);
    if (!victim)
        return Unit::Strike(target, damage, attack);
    const float loot = _craft.Pillages ? Loot : 0;
    // The bonus has to be on the victim before the blow that may kill it. A survivor loses it
    // again below, so blows don't pile it up.
    victim->KillBonusGold += loot;
    if (_craft.Poisons)
        Poison(*victim);
    // The blow may destroy either of them, hence the Refs that are asked again afterwards.
    const Ref<Unit> self = this;
    const bool isKilled = Unit::Strike(target, damage, attack);
    if (victim && !victim->IsDead())
    {
        victim->KillBonusGold -= loot;
        if (self && _throws)
            Throw(*victim);
    }
    return isKilled;
}

// As much as another blow.
void Unit_ArsenalSword::Poison(Unit& unit)
{
    // A blow of 30 makes 3 a second, 30 over the ten seconds; TickTime turns that into the part
    // for one tick.
    constexpr float Duration = 10; // seconds
    unit.AddBuff({.Type = BuffType::Poison,
                  .Duration = Duration,
                  .Effect = BuffEffectType::DamageOverTime,
                  .Value = GetDamage(AttackType::Physical) / Duration * UnitBuffs::TickTime,
                  .Tint = {0, 0.25f, 0, 0}},
                 EffectSourceContext::FromUnit(this));
}

// Whoever is thrown far isn't thrown high.
void Unit_ArsenalSword::Throw(Unit& unit)
{
    constexpr float Least = 60, Most = 70, LeastLift = 1.5f, MostLift = 2;
    // One draw sets both: 0 gives force 60 and lift 2, 1 gives 70 and 1.5, each times Force.
    const float share = Battle::Random().Range(0, 1);
    unit.Knockback(
        (unit.Position() - Position()).Normalized(), Lerp(Least, Most, share) * _craft.Force,
        Lerp(MostLift, LeastLift, share) * _craft.Force, EffectSource().RootTrap().Get());
}

void Unit_ArsenalSword::OnKill(HittableObject& target)
{
    if (_growsWithKills)
        SetMaxHP(MaxHP() + 1);
    if (Trap* trap = EffectSource().RootTrap().Get(); trap && _craft.Pillages && target.IsUnit())
        trap->AddStat(TrapCommonStatKey::Gold, Loot);
}

// ----------------------------------------------------------------------------------------- its end

void Unit_ArsenalSword::TakeDamage(const DamageInfo& damage)
{
    constexpr float Shattering = 100;
    DamageInfo taken = damage;
    // Any damage above 0 becomes a hundred times MaxHP(): with 40 hit points, 4000.
    if (_craft.IsFragile && damage.Damage > 0)
        taken.Damage = MaxHP() * Shattering;
    Unit::TakeDamage(taken);
}

void Unit_ArsenalSword::OnDead(UnitDeathReason reason)
{
    if (reason != UnitDeathReason::Damage)
        return;
    // The blast waits until the blow is over, so it takes copies: the sword itself may be gone by
    // then.
    if (_craft.Explodes)
        Battle::AfterBlow([place = Position(), damage = MaxHP(), source = EffectSource()] {
            Blast{.Range = 0.24f,
                  .Damage = damage,
                  .Source = source.WithInstigator(nullptr),
                  .SparesPlayerUnits = true,
                  .SparesPlayerObjects = true}
                .Burst(place);
        });
    if (_craft.Pillages)
        StrikeOnceMore();
    Legacy::HealFriends(*this);
}

// As hard as it was healthy.
void Unit_ArsenalSword::StrikeOnceMore()
{
    constexpr float Reach = 0.3f; // units
    if (const Ref<Unit> victim = Units::Nearest(Position(), Reach, SideType::Enemy))
        Battle::AfterBlow([victim, damage = MaxHP(), trap = EffectSource().RootTrap()] {
            // Victim and trap were chosen at death, and either may have gone since.
            if (!victim || !trap)
                return;
            EffectManager::SpawnSlashFlash(victim->Position(), 45, 0.5f);
            trap->DamageUnit(*victim, damage, AttackType::Physical);
        });
}

void Unit_ArsenalSword::SpawnDeadEffect(UnitDeathReason reason)
{
    EffectManager::SpawnRadialSmoke(Position(), 5, 0.03f);
    Unit::SpawnDeadEffect(reason);
}
