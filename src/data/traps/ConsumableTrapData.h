// What is authored about a kind of consumable.
#pragma once

#include "data/traps/TrapUnlockCondition.h"

#include <optional>

struct ConsumableTrapData
{
    int Index = 0;
    std::string Name, Desc, Bonus; // text keys; the last tells what mastery adds
    std::string Icon, PreviewSprite;
    int Price = 0;
    float Cooldown = 0; // seconds until one use comes back
    int MaxStack = 0;   // uses that a slot can hold
    std::optional<TrapUnlockCondition> UnlockCondition;
    ConsumableActionType ActionType = ConsumableActionType::Install;

    void NameAfter(ConsumableTrapType type);
    static void Describe(Fields& field);
};
