/*
 * Carries out the effect through the subclass's Act first, then spawns a second instance to play
 * the picture. If that spawn fails the consumable still counts as used, because its effect has
 * already happened.
 */
#include "battle/traps/consumables/InstantConsumable.h"

#include "battle/control/PrefabManager.h"
#include "battle/traps/Traps.h"
#include "engine/scene/Template.h"

bool InstantConsumable::UseOn(TileBase& tile, bool isPlayers) const
{
    Act(tile);
    // Its picture rides along with a platform, and goes with it.
    auto* shown =
        PrefabManager::GetConsumableTrapPrefab(ConsumableType())
            ->SpawnAt<InstantConsumable>(tile.Position(), tile.GetObject(), &tile, Facing::None,
                                         Trap::Building{.IsPrebuilt = true});
    if (!shown)
        return true;
    shown->IsPlayers = isPlayers;
    shown->UseSkill();
    return true;
}
