#include "battle/control/Battle.h"
#include "battle/units/Units.h"
#include "battle/units/buffs/BuffRule.h"

class Buff_Frost : public BuffRule
{
public:
    float ChangeDuration(const Unit&, float seconds) const override
    {
        return seconds * Battle::Stats().Factor(StatType::FrostDuration);
    }
};
BUFF_RULE(Frost);

// Who dies in it may burst, and his shards hurt everybody around.
class Buff_Ice : public Buff_Frost
{
public:
    void OnDead(Unit& owner, const UnitBuffs::Buff& ice) const override
    {
        if (!owner.HasSubbuff(SubbuffType::IceShatter) ||
            owner.LastAttackType() == AttackType::Removal)
            return;
        Battle::AfterBlow([place = owner.Position(), source = ice.Source] {
            constexpr float Range = 0.2f, Damage = 5; // units
            for (Unit& unit : Units::Within(place, Range))
                unit.Damage({.Damage = Damage,
                             .HitPosition = place,
                             .DamageSourceIndex = source.DamageSourceIndex(),
                             .SourceContext = source});
        });
    }
};
BUFF_RULE(Ice);
