/*
 * Gathers the player's present build into a preset and names the preset's fields. Decks, charms
 * and sigils come from the belongings, levels and traits from the upgrades, and the hero from the
 * stage part of the profile.
 */
#include "profile/GamePresetData.h"

#include "engine/core/Fields.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

// A new member needs its line here and, if it belongs to the build, another in
// CreateFromCurrentProfile; else it is left out.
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

// SlotIndex and Name aren't filled in: they stay 0 and empty until the caller sets them.
std::optional<GamePresetData> GamePresetData::CreateFromCurrentProfile()
{
    UserProfile* profile = UserProfile::Instance();
    if (!profile)
        return std::nullopt;
    const UserUpgradeProfile& upgrade = profile->Upgrade;
    GamePresetData preset;
    // Held by reference, since the copy constructor of the belongings is explicit and this form
    // would not compile without the reference.
    const Belongings& own = profile->Belongings();
    preset.TrapDeck = own.Deck;
    preset.ConsumableDeck = own.ConsumableDeck;
    preset.UpgradeLevel = upgrade.UpgradeLevel;
    preset.TraitSelections = upgrade.TraitSelections;
    preset.ActiveCharms = own.ActiveCharms;
    preset.ConsumableMasteryLevel = upgrade.ConsumableMasteryLevel;
    preset.EquippedSigils = own.EquippedSigils;
    preset.HeroUnit = profile->Stage.HeroUnit;
    return preset;
}
