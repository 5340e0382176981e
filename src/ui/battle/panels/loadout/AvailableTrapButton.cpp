/*
 * Dresses a slot as a trap or a consumable. Show keeps the trap, GetTrapType gives it to whoever
 * handles the clicks, and SetLevel compares with it, so Show has to come before SetLevel.
 */
#include "ui/battle/panels/loadout/AvailableTrapButton.h"

#include "data/DataManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

COMPONENT(AvailableTrapButton, UISlot);

void AvailableTrapButton::Show(TrapType type)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    // A type without data turns the slot into Count, locked and not interactable.
    _trapType = trap ? type : TrapType::Count;
    SetLocked(!trap);
    SetInteractable(trap);
    if (trap)
        SetIcon(SerializedSprite(Collection::Get("UI"), trap->Icon));
}

void AvailableTrapButton::Show(ConsumableTrapType type)
{
    if (const ConsumableTrapData* consumable = DataManager::GetConsumableTrapData(type))
        SetIcon(SerializedSprite(Collection::Get("UI"), consumable->Icon));
}

// Green: higher than what he has learnt himself.
void AvailableTrapButton::SetLevel(int level)
{
    const UserUpgradeProfile* player = UserProfile::UpgradeProfile();
    // Level 3 with 2 learnt is raised, level 2 with 2 learnt is not; a slot on Count never is.
    const bool isRaised =
        player && _trapType != TrapType::Count && level > player->GetRealUpgradeLevel(_trapType);
    SetCount(level > 0 ? (isRaised ? "^C9FE56EFF" : "") + std::to_string(level) : "");
}

void AvailableTrapButton::SetHighlight(bool isTaken)
{
    SetRarity(isTaken ? "legendary" : "common");
    SetChecked(isTaken);
}
