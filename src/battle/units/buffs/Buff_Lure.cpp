#include "battle/traps/Trap.h"
#include "battle/units/buffs/BuffRule.h"

class Buff_Lure : public BuffRule
{
public:
    std::optional<Vec2> Attraction(Unit&, const UnitBuffs::Buff& lure) const override
    {
        const Trap* trap = lure.Source.RootTrap().Get();
        return trap ? std::optional(trap->Position()) : std::nullopt;
    }
};
BUFF_RULE(Lure);
