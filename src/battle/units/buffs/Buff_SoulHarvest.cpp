/*
 * Lets a new harvest replace the known one only if its trap is strictly nearer to the owner; at
 * equal distance the first stays.
 */
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "battle/units/buffs/BuffRule.h"

// The nearest harvester gets the soul.
class Buff_SoulHarvest : public BuffRule
{
public:
    bool Yields(const Unit& owner, const UnitBuffs::Buff& known,
                const EffectSourceContext& source) const override
    {
        return DistanceTo(owner, source) < DistanceTo(owner, known.Source);
    }

private:
    static float DistanceTo(const Unit& owner, const EffectSourceContext& source)
    {
        const Trap* trap = source.RootTrap().Get();
        // Squares compare like the lengths themselves. A source without a trap counts as farthest
        // and displaces nobody.
        return trap ? (trap->Position() - owner.Position()).SquaredLength()
                    : std::numeric_limits<float>::max();
    }
};
BUFF_RULE(SoulHarvest);
