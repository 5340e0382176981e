#include "ui/battle/panels/loadout/AvailableTrapButton.h"

#include "data/DataManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"

COMPONENT(AvailableTrapButton, UISlot);

void AvailableTrapButton::Show(TrapType type)
{
    const TrapData* trap = DataManager::GetTrapData(type);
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

void AvailableTrapButton::SetLevel(int level)
{
    SetCount(level > 0 ? std::to_string(level) : std::string());
}

void AvailableTrapButton::SetHighlight(bool isTaken)
{
    SetRarity(isTaken ? "legendary" : "common");
    SetChecked(isTaken);
}
