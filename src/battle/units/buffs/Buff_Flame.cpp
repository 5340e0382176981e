#include "battle/control/Battle.h"
#include "battle/units/buffs/BuffRule.h"

class Buff_Flame : public BuffRule
{
public:
    float ChangeDuration(const Unit&, float seconds) const override
    {
        return seconds * Battle::Stats().Factor(StatType::FlameDuration);
    }
    bool AlwaysStacks() const override { return true; }
    AttackType TickAttack() const override { return AttackType::Fire; }
};
BUFF_RULE(Flame);
