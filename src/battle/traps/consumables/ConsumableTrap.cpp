#include "battle/traps/consumables/ConsumableTrap.h"

#include "battle/control/Battle.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"

COMPONENT(ConsumableTrap);

void ConsumableTrap::Describe(Fields& field)
{
    Trap::Describe(field);
    field("consumableType", &ConsumableTrap::_consumableType);
}

bool ConsumableTrap::CanLieOn(const TileBase& tile)
{
    return tile.IsConsumableInstallEnabled() && (tile.IsUnitPassable(false) || tile.HasBarricade());
}

bool ConsumableTrap::UseOn(TileBase& tile) const
{
    return Traps::InstallConsumable(tile, _consumableType);
}

bool ConsumableTrap::Refuse(const std::string& why)
{
    constexpr float ReadingTime = 3; // seconds
    Battle::Tell(&BattleScreen::ShowMessage, BattleScreen::Message::Warning,
                 TextManager::GetLocalizedText(why), ReadingTime);
    return false;
}

void ConsumableTrap::OnAttackOver()
{
    TileBase& tile = ParentTile();
    Traps::Remove(*this);
    if (IsPlayers)
        Battle::Tell(&BattleScreen::OnConsumableSpent, _consumableType, tile);
}

int ConsumableTrap::MasteryLevel() const
{
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    return profile ? profile->GetUpgradeLevel(_consumableType) : 1;
}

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
    return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Level"), MasteryLevel());
}
