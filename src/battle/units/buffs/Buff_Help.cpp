// Those that do somebody good.
#include "battle/units/Unit.h"
#include "battle/units/buffs/BuffRule.h"

// Its value is the share of all hit points that come back in a second.
class Buff_Rejuvenation : public BuffRule
{
public:
    void OnStep(Unit& owner, const UnitBuffs::Buff& buff, float seconds) const override
    {
        if (owner.HP() < owner.MaxHP())
            owner.Heal(owner.MaxHP() * buff.Value * seconds);
    }
};
BUFF_RULE(Rejuvenation);

class Buff_Immortality : public BuffRule
{
public:
    float ChangeDamage(const Unit& owner, const DamageInfo&, float damage) const override
    {
        constexpr float Least = 0.1f; // hit points that stay
        return owner.HP() - damage < Least ? std::max(owner.HP() - Least, 0.0f) : damage;
    }
};
BUFF_RULE(Immortality);

// Its value is the number of losses that it swallows.
class Buff_Shield : public BuffRule
{
public:
    bool AbsorbsLoss(Unit&, UnitBuffs::Buff& buff) const override
    {
        if (buff.Value <= 0)
            return false;
        if (--buff.Value <= 0)
            buff.End();
        return true;
    }
};
BUFF_RULE(Shield);
