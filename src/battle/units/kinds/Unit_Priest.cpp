/*
 * Counts down the uses of non-basic skills and, when the count reaches zero, marks all special
 * skills for manual use.
 */
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

// His voice holds for so many prayers.
class Unit_Priest : public Unit
{
public:
    static void Describe(Fields& field)
    {
        Unit::Describe(field);
        field("maxHealCastCount", &Unit_Priest::_healsLeft);
    }

protected:
    void UseSkill(UnitSkillInfo& skill) override
    {
        const bool isHeal = !skill.IsBasic;
        Unit::UseSkill(skill);
        // With 20 to begin with, the twentieth use still goes through before the marking.
        if (isHeal && --_healsLeft <= 0)
            for (UnitSkillInfo& known : Skills().Special)
                known.IsManualUse = true;
    }

private:
    int _healsLeft = 20;
};
COMPONENT(Unit_Priest);
