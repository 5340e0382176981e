// What does somebody good, and what changes its user.
#include "battle/control/GameUtilities.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/Unit.h"
#include "battle/units/skills/SkillEffect.h"
#include "data/units/EnemyData.h"

// Heals the units among the targets by one amount, worked out once from the user and not from the
// one who is healed.
class SkillEffect_Heal : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo&, const Targets& targets) const override
    {
        const float perLevel = who.Data().StatBonusPerLevel.SpecialStat_Float;
        // A bonus of 5 at level 3 heals 15. Without a bonus, twice the magic damage is used, so 10
        // heals 20.
        const float amount = perLevel > 0 ? perLevel * static_cast<float>(who.Level())
                                          : who.GetDamage(AttackType::Magic) * 2;
        bool hasHelped = false;
        for (const Ref<HittableObject>& target : targets)
            if (auto* friendly = dynamic_cast<Unit*>(target.Get());
                friendly && friendly->Buffs().Total().Heal > 0)
            {
                friendly->Heal(amount);
                hasHelped = true;
            }
        if (hasHelped) // one sign for all: twenty of them would cover the fight
            EffectManager::AddEffectOnUnit(who, "Heal");
    }
};
SKILL_EFFECT(Heal);

// Makes all of them hurry.
class SkillEffect_Buff : public SkillEffect
{
public:
    void Apply(Unit&, const UnitSkillInfo&, const Targets& targets) const override
    {
        // The profile is the same for all, so it is fetched once; targets that are not units get
        // neither buff nor sign.
        const BuffProfile haste = GameUtilities::HasteBuffProfile();
        for (const Ref<HittableObject>& target : targets)
            if (auto* friendly = dynamic_cast<Unit*>(target.Get()))
            {
                friendly->AddBuff(haste, {});
                EffectManager::AddEffectOnUnit(*friendly, "Cheer");
            }
    }
};
SKILL_EFFECT(Buff);

// Works on the user alone and takes the new shape from the skill's Look.
class SkillEffect_Metamorphosis : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets&) const override
    {
        who.Metamorphosis(skill.Look);
    }
};
SKILL_EFFECT(Metamorphosis);

// Hands skill and targets back to the unit, so a kind with an effect of its own can do it there
// without a class here.
class SkillEffect_Custom : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets& targets) const override
    {
        who.CustomSkillEffect(skill, targets);
    }
};
SKILL_EFFECT(Custom);
