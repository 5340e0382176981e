// Which of its skills a creature uses next. Special ones go first, in their order.
#pragma once

#include "battle/units/skills/UnitSkillInfo.h"

class SkillCycle
{
public:
    std::vector<UnitSkillInfo> Basic, Special;
    static void Describe(Fields& field);

    void Update(float seconds, float attackSpeed);
    // One that is ready and has somebody to reach; none if there is none.
    UnitSkillInfo* Pick(Unit& owner);
    UnitSkillInfo* Picked() const { return _picked; }
    void Use();                        // its cooldown begins
    void Drop() { _picked = nullptr; } // it was interrupted
    float LongestRange() const;

private:
    UnitSkillInfo* _picked = nullptr;
    float _specialWait = 0; // seconds; between two special ones
};
