/*
 * Spawns two ordinary slimes on the route of a slain king. These are of another type, so their own
 * death spawns nothing.
 */
#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "engine/scene/Template.h"

// The king of slimes parts in two.
class Unit_Slime : public Unit
{
protected:
    void OnDead(UnitDeathReason reason) override
    {
        if (GetType() != UnitType::SlimeKing || reason == UnitDeathReason::SpawnerRemoved)
            return;
        // Captures values and not the king, who may be gone when this runs.
        Battle::AfterBlow([place = Position(), source = EffectSource(), route = Route()] {
            constexpr float Spread = 0.08f; // units
            for (int i = 0; i < 2; ++i)
            {
                // Up to 0.08 either way on each axis, so the two seldom head for the same spot.
                const Vec2 way = {Battle::Random().Range(-Spread, Spread),
                                  Battle::Random().Range(-Spread, Spread)};
                const Vec2 free = Field::Instance()->Walk(place, place + way, false);
                if (Unit* slime = Units::Spawn(UnitType::Slime, free, route))
                    slime->SetEffectSource(source);
            }
        });
    }
};
COMPONENT(Unit_Slime);
