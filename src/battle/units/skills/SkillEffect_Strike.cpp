/*
 * Lands one blow on the first target, worth the user's damage of the skill's attack type times its
 * Value.
 */
#include "battle/units/Unit.h"
#include "battle/units/skills/SkillEffect.h"

// Hits the nearest one.
class SkillEffect_Strike : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill,
               const std::vector<Ref<HittableObject>>& targets) const override
    {
        who.Strike(*targets.front(), who.GetDamage(skill.Attack) * skill.Value, skill.Attack);
    }
};
SKILL_EFFECT(Strike);
