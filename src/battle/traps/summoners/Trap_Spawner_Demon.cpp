/*
 * Turns the traits of this trap into the craft of each Unit_ArsenalSword it calls, and into the
 * extra health and places that Trap_Spawner reckons with.
 */
#include "battle/control/Battle.h"
#include "battle/traps/summoners/Trap_Spawner.h"
#include "battle/units/kinds/called/Unit_ArsenalSword.h"
#include "engine/scene/Template.h"

namespace
{
constexpr TraitID BringsFriend{1, 1}, LightFingers{1, 2}, Unremarkable{2, 0}, BadTeeth{2, 1},
    LiveFast{3, 0}, DramaticExit{3, 1};
} // namespace

// A lift from below, out of which demons come.
class Trap_Spawner_Demon : public Trap_Spawner
{
protected:
    void Teach(Unit& unit) const override
    {
        // Trap_Spawner calls this again when a trait is added, so the whole craft is built anew
        // from the traits each time.
        if (auto* demon = dynamic_cast<Unit_ArsenalSword*>(&unit))
            demon->SetCraft({.Pillages = HasTrait(LightFingers),
                             .Explodes = HasTrait(DramaticExit),
                             .IsFragile = HasTrait(LiveFast),
                             .IsIgnored = HasTrait(Unremarkable),
                             .Poisons = HasTrait(BadTeeth),
                             .Force = ModifiedForce()});
    }
    float HealthBonus() const override
    {
        return (HasTrait(BringsFriend) ? 0.3f : 0) + (IsAscensionUpgraded() ? 0.2f : 0);
    }
    int MoreUnits() const override
    {
        // Each flag counts as 1: both of them and a stat of 1 make three more places.
        return HasTrait(BringsFriend) + IsAscensionUpgraded() +
               Battle::Stats().Whole(StatType::TrapSummonCount);
    }
};
COMPONENT(Trap_Spawner_Demon);
