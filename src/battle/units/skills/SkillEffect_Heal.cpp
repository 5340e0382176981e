/*
 * Heals each unit among the targets by the user's magic damage times the skill's Value, so 10 and
 * 1.5 give 15; other targets are skipped.
 */
#include "battle/units/Unit.h"
#include "battle/units/skills/SkillEffect.h"

// Heals all of them.
class SkillEffect_Heal : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill,
               const std::vector<Ref<HittableObject>>& targets) const override
    {
        for (const Ref<HittableObject>& target : targets)
            if (Unit* friendly = dynamic_cast<Unit*>(target.Get()))
                friendly->Heal(who.GetDamage(AttackType::Magic) * skill.Value);
    }
};
SKILL_EFFECT(Heal);
