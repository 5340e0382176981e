// What mastery adds to traps and consumables, level by level.
#pragma once

#include "data/types/TrapTypes.h"
#include "engine/core/OrderedMap.h"

class Fields;

struct UpgradeGroupData
{
    static constexpr int LevelsPerTier = 5; // of mastery, for the traits of the next tier

    TrapType Type = TrapType::Count;
    std::string Icon;
    float PriceBase = 0, PriceMultiplier = 0;
    OrderedMap<std::string, float> Values; // a level, such as "damageBonusPerLevel"
    int MaxLevel = 50;

    int GetUpgradeGemPrice(int level) const { return level; }
    int MoreTraps(int level) const; // of a kind that mastery limits, beyond the first ones

    static void Describe(Fields& field);
};

struct ConsumableUpgradeGroupData
{
    ConsumableTrapType Type = ConsumableTrapType::Count;
    std::string Icon;
    OrderedMap<std::string, float> Values;
    int MaxLevel = 50;

    int GetPrice(int level) const { return level; } // gems

    static void Describe(Fields& field);
};
