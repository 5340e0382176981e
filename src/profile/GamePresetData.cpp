#include "profile/GamePresetData.h"

#include "engine/core/Fields.h"
#include "profile/UserProfile.h"

void GamePresetData::Describe(Fields& field)
{
    field("SlotIndex", &GamePresetData::SlotIndex);
    field("Name", &GamePresetData::Name);
    field("TrapDeck", &GamePresetData::TrapDeck);
    field("ConsumableDeck", &GamePresetData::ConsumableDeck);
    field("UpgradeLevel", &GamePresetData::UpgradeLevel);
    field("TraitSelections", &GamePresetData::TraitSelections);
    field("ActiveCharms", &GamePresetData::ActiveCharms);
    field("ConsumableMasteryLevel", &GamePresetData::ConsumableMasteryLevel);
    field("EquippedSigils", &GamePresetData::EquippedSigils);
    field("HeroUnit", &GamePresetData::HeroUnit);
}

std::optional<GamePresetData> GamePresetData::CreateFromCurrentProfile()
{
    UserProfile* profile = UserProfile::Instance();
    if (!profile)
        return std::nullopt;
    const UserUpgradeProfile& upgrade = profile->Upgrade;
    GamePresetData preset;
    preset.TrapDeck = profile->Belongings().Deck;
    preset.ConsumableDeck = profile->Belongings().ConsumableDeck;
    preset.UpgradeLevel = upgrade.UpgradeLevel;
    preset.TraitSelections = upgrade.TraitSelections;
    preset.ActiveCharms = upgrade.ActiveCharms;
    preset.ConsumableMasteryLevel = upgrade.ConsumableMasteryLevel;
    preset.EquippedSigils = upgrade.EquippedSigils;
    preset.HeroUnit = profile->Stage.HeroUnit;
    return preset;
}
