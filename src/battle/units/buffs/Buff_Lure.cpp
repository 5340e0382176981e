/*
 * Draws a walking unit the way that its Trap_Lure names, and a flying one, or one held by another
 * kind of trap, to the trap's position; without a trap it draws nobody.
 */
#include "battle/traps/summoners/Trap_Lure.h"
#include "battle/units/Unit.h"
#include "battle/units/buffs/BuffRule.h"

class Buff_Lure : public BuffRule
{
public:
    std::optional<Vec2> Attraction(Unit& unit, const UnitBuffs::Buff& lure) const override
    {
        Trap* trap = lure.Source.RootTrap().Get();
        if (auto* host = dynamic_cast<Trap_Lure*>(trap); host && !unit.IsFlying())
            return host->WayFrom(unit.Position());
        return trap ? std::optional(trap->Position()) : std::nullopt;
    }
};
BUFF_RULE(Lure);
