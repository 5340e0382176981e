/*
 * Repairs the barricade or door on a tile at once. IsUsableOn, WhyNotOn and Act look in the same
 * order, barricade first, so what was found worn is also what gets mended.
 */
#include "battle/decorations/barriers/Decoration_Door.h"
#include "battle/traps/consumables/InstantConsumable.h"
#include "battle/traps/floor/Trap_Barricade.h"
#include "engine/scene/Template.h"

// Hammer and nails, for a barricade or a door that has suffered.
class Consumable_Repair : public InstantConsumable
{
public:
    bool IsUsableOn(const TileBase& tile) const override
    {
        // A barricade decides alone: if it is whole, a damaged door on the same tile isn't
        // considered.
        if (const Trap_Barricade* barricade = BarricadeOn(tile))
            return barricade->HP() < barricade->GetMaxHP();
        const Decoration_Door* door = Decoration_Door::On(tile);
        return door && door->HP() < door->MaxHP();
    }
    std::string WhyNotOn(const TileBase& tile) const override
    {
        // The text fits because it is asked for after a refusal: with a target present, only full
        // health can be the reason. With none, it stays empty.
        return BarricadeOn(tile) || Decoration_Door::On(tile) ? "@UI_HPisFull" : "";
    }

protected:
    void Act(TileBase& tile) const override
    {
        if (Trap_Barricade* barricade = BarricadeOn(tile))
            barricade->Repair(false);
        else if (Decoration_Door* door = Decoration_Door::On(tile))
            door->Repair(false);
    }

private:
    static Trap_Barricade* BarricadeOn(const TileBase& tile)
    {
        // A barricade may be kept in either of two places on a tile; the cast turns any other
        // trap, or none, into null.
        auto* below = dynamic_cast<Trap_Barricade*>(tile.TrapInstallableBarricade());
        return below ? below : dynamic_cast<Trap_Barricade*>(tile.InstalledTrap());
    }
};
COMPONENT(Consumable_Repair);
