/*
 * Makes the ticks of this buff count as poison instead of magic.
 */
#include "battle/units/buffs/BuffRule.h"

class Buff_Poison : public BuffRule
{
public:
    AttackType TickAttack() const override { return AttackType::Poison; }
};
BUFF_RULE(Poison);
