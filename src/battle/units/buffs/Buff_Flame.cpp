/*
 * Scales how long a unit burns by a stat, lets flames stack whatever their tier, counts their
 * ticks as fire and shows a flame about three times a second.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/Unit.h"
#include "battle/units/buffs/BuffRule.h"

class Buff_Flame : public BuffRule
{
public:
    float ChangeDuration(const Unit&, float seconds) const override
    {
        // A factor of 1.5 turns 4 seconds into 6.
        return seconds * Battle::Stats().Factor(StatType::FlameDuration);
    }
    bool AlwaysStacks() const override { return true; }
    void OnStep(Unit& owner, const UnitBuffs::Buff&, float seconds) const override
    {
        constexpr float BetweenFlames = 0.333f;
        if (IsBeat(owner, BetweenFlames, seconds))
            EffectManager::SpawnBurnEffect(owner.Position());
    }
    AttackType TickAttack() const override { return AttackType::Fire; }
};
BUFF_RULE(Flame);
