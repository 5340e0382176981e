// What it takes to unlock a trap, a trait or a consumable. All of it must be met.
#pragma once

#include "data/PlayerProgress.h"
#include "engine/core/OrderedMap.h"

#include <span>
#include <string>

class Fields;

struct TrapUnlockCondition
{
    int Level = 0;
    std::string Stage;                         // has been cleared
    OrderedMap<std::string, int> RuneMaxLevel; // by name of the rune

    bool IsUnlocked(const PlayerProgress& progress) const;

    // Whether the runes alone are far enough. With a list, each must be among those that just rose.
    bool CheckRuneLevelUpUnlock(const PlayerProgress& progress) const;
    bool CheckRuneLevelUpUnlock(const PlayerProgress& progress,
                                std::span<const DifficultyType> levelUpRunes) const;

    static void Describe(Fields& field);
};
