// Which of its skills a creature uses next. Basic ones serve against its present target; special
// ones find their own, and go first, in their order.
#pragma once

#include "battle/units/skills/UnitSkillInfo.h"

#include <vector>

class Unit;

class SkillCycle
{
public:
    std::vector<UnitSkillInfo> Basic, Special;
    static void Describe(Fields& field);

    void Start(); // once, when all of them are known
    void Update(float seconds, float attackSpeed);

    // One that is ready and has somebody to reach, about five times a second; none if there is
    // none. The owner's target becomes that of a special one.
    UnitSkillInfo* Pick(Unit& owner);
    UnitSkillInfo* Picked() const { return _picked; }
    void PickAnyway(UnitSkillInfo& skill) { _picked = &skill; } // for who picks by his own rules
    void Use(UnitSkillInfo& skill);                             // its cooldown begins
    void Drop() { _picked = nullptr; }                          // it is over, or was interrupted

    bool HasBasic() const { return !Basic.empty(); }
    bool IsShooter() const;
    float LongestRange() const { return _longestRange; } // of basic ones

    // In one clip: whether its event has come. Who has none takes effect at its end.
    bool HasActed = false;

private:
    UnitSkillInfo* _picked = nullptr;
    float _untilCheck = 0, _specialWait = 0; // seconds
    float _longestRange = 0;
};
