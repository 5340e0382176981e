#include "battle/units/skills/SkillTargets.h"

// Somebody of its own side who could use help.
class SkillTargets_HurtFriend : public SkillTargets
{
public:
    SideType SideFor(SideType own) const override { return own; }
    bool IsWanted(const Unit&, const HittableObject& object) const override
    {
        return object.IsUnit() && object.HP() < object.MaxHP();
    }
};
SKILL_TARGETS(HurtFriend);
