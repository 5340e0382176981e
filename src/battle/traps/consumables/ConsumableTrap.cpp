/*
 * Holds what the consumable traps share: finding the template, laying the trap on a tile, choosing
 * a target, and taking the trap away after its attack. Callers ask the template's component
 * whether and how it can be used; UseOn then has Traps install one on the tile. Numbers come from
 * the player's upgrade profile and the type's upgrade group, and both may be absent.
 */
#include "battle/traps/consumables/ConsumableTrap.h"

#include "battle/control/Battle.h"
#include "battle/control/PrefabManager.h"
#include "battle/control/hits/Targeting.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/Unit.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

COMPONENT(ConsumableTrap, Trap, _consumableType, _buff, _reach);

const ConsumableTrap* ConsumableTrap::Of(ConsumableTrapType type)
{
    const Template* prefab = PrefabManager::GetConsumableTrapPrefab(type);
    return prefab ? prefab->Prototype().GetComponent<ConsumableTrap>() : nullptr;
}

// A barricade makes a tile acceptable even where units can't pass, but the tile's own permission
// and the absence of a moving wall are needed in either case.
bool ConsumableTrap::CanLieOn(const TileBase& tile)
{
    return tile.IsConsumableInstallEnabled() &&
           (tile.IsUnitPassable(false) || tile.HasBarricade()) &&
           !Field::Instance()->IsUnderMovingWall(tile.GetCell());
}

bool ConsumableTrap::UseOn(TileBase& tile, bool isPlayers) const
{
    return Traps::InstallConsumable(tile, _consumableType, isPlayers);
}

// The tile is fetched before the removal, while the trap still lies on it. A trap laid by a relic
// goes without the battle screen being told.
void ConsumableTrap::OnAttackOver()
{
    TileBase& tile = ParentTile();
    Traps::Remove(*this);
    if (IsPlayers)
        Battle::Tell(&BattleScreen::OnConsumableSpent, _consumableType, tile);
}

// -------------------------------------------------------------------------------- whom it strikes

Unit* ConsumableTrap::NearestTarget() const
{
    std::vector<HittableObject*> targets;
    for (HittableObject& target : FindTargets())
        if (IsInReach(target))
            targets.push_back(&target);
    return dynamic_cast<Unit*>(Targeting::GetNearestUnit(targets, Position()));
}

void ConsumableTrap::LayBuffOn(Unit& unit)
{
    unit.AddBuff(_buff, EffectSourceContext::FromTrap(this));
    unit.ComboSources.Add(DamageSourceIndex(), 0);
}

// ---------------------------------------------------------------------------------------- numbers

int ConsumableTrap::MasteryLevel() const
{
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    return profile ? profile->GetUpgradeLevel(_consumableType) : 1;
}

// Only levels above the first count: 0.1 a level at level 4 gives 0.3. An unknown key or a missing
// group gives 0, so callers can add the result unchecked.
float ConsumableTrap::MasteryBonus(std::string_view key) const
{
    const auto* group = DataManager::GetConsumableUpgradeGroupData(_consumableType);
    const float* perLevel = group ? group->Values.Find(std::string(key)) : nullptr;
    // Its slot is what recharges faster.
    return perLevel && key != "cooldownBonusPerLevel"
               ? static_cast<float>(MasteryLevel() - 1) * *perLevel
               : 0;
}

std::string ConsumableTrap::GetTopPanelNameString() const
{
    const ConsumableTrapData* data = DataManager::GetConsumableTrapData(_consumableType);
    return data ? data->Name : std::string();
}

std::string ConsumableTrap::GetTopPanelLevelString() const
{
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Loadout_Mastery"), MasteryLevel());
}

std::string ConsumableTrap::DurationText(float seconds)
{
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Duration"), SecondsText(seconds));
}
