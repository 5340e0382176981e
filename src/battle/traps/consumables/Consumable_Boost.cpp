#include "battle/effects/EffectManager.h"
#include "battle/traps/consumables/InstantConsumable.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"

// Strong coffee: a trap is ready at once, and loads twice as fast for a while.
class Consumable_Boost : public InstantConsumable
{
public:
    bool IsUsableOn(const TileBase& tile) const override
    {
        const Trap* trap = TrapOn(tile);
        return trap && Drinks(trap->GetType());
    }
    std::string WhyNotOn(const TileBase& tile) const override
    {
        return TrapOn(tile) ? "@UI_BoostCantUse" : "@UI_BoostTarget";
    }

protected:
    void Act(TileBase& tile) const override
    {
        constexpr float BoostTime = 9.9f; // seconds
        Trap& trap = *TrapOn(tile);
        trap.AddBoost("Boost", {.Reload = 1}, BoostTime);
        trap.ResetCooldown();
        EffectManager::CreateBoostEffect(trap);
    }

private:
    static Trap* TrapOn(const TileBase& tile) { return dynamic_cast<Trap*>(tile.InstalledTrap()); }

    // Those that don't load, or whose pace is their whole trick, do without.
    static bool Drinks(TrapType type)
    {
        using enum TrapType;
        constexpr std::array Abstainers = {
            Barricade, BarricadeSpawner, Grind,          Blade,         Tar,      Slot,
            Circuit,   Circuit_Wire,     Circuit_Button, Circuit_Delay, Harvester};
        return !Contains(Abstainers, type);
    }
};
COMPONENT(Consumable_Boost);
