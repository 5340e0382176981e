/*
 * Shows a bleeding unit losing blood every 0.375 seconds, at a random spot within 0.05 units of
 * its position and smaller for units that aren't large; all else stays as BuffRule has it.
 */
#include "battle/effects/EffectManager.h"
#include "battle/units/Unit.h"
#include "battle/units/buffs/BuffRule.h"
#include "engine/math/Looks.h"

class Buff_Bleeding : public BuffRule
{
public:
    void OnStep(Unit& owner, const UnitBuffs::Buff&, float seconds) const override
    {
        constexpr float BetweenDrops = 0.375f, Spread = 0.05f;
        if (IsBeat(owner, BetweenDrops, seconds))
            EffectManager::SpawnBleedingEffect(owner.Position() +
                                                   Looks::Random().InUnitDisc() * Spread,
                                               owner.IsLargeUnit() ? 1 : 0.6f);
    }
};
BUFF_RULE(Bleeding);
