/*
 * Adds a throw to the skill: units that were in range before the blow are knocked away from him
 * after it.
 */
#include "battle/control/Battle.h"
#include "battle/control/hits/Hits.h"
#include "battle/units/Unit.h"
#include "battle/units/skills/SkillTargets.h"
#include "engine/scene/Template.h"

// Whom he hits flies.
class Unit_Mauler : public Unit
{
public:
    void ProcessSkillEffect(const UnitSkillInfo& skill) override
    {
        // Found before the blow, which may move or kill them; hence the test of each reference
        // below.
        const auto victims =
            SkillTargets::Of(skill.Targets)
                .Find({*this, skill.MinimumRange, skill.MaximumRange, TargetLayers});
        Unit::ProcessSkillEffect(skill);
        for (const Ref<HittableObject>& victim : victims)
            if (victim && victim->IsUnit() && !IsDead())
            {
                // One draw serves both: 0 gives push 100 and lift 3, 1 gives 180 and 2, so a
                // harder throw is a flatter one.
                const float share = Battle::Random().Range(0, 1);
                static_cast<Unit&>(*victim).Knockback(
                    (victim->Position() - Position()).Normalized(), 100 + 80 * share, 3 - share);
            }
    }
};
COMPONENT(Unit_Mauler);
