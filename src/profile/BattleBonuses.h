// What the battle at hand adds to the player's own levels and sizes. Whoever computes the stats of
// a battle writes it into the open profile, which rules over levels ask.
#pragma once

#include "data/types/ProgressTypes.h"
#include "data/types/StatTypes.h"
#include "data/types/TrapTypes.h"

#include <array>

struct BattleBonuses
{
    bool IsBattle = false; // else levels are told as they were bought

    int SlotSize = 0;      // of the campaign's deck
    int SlotSizeLimit = 9; // with all that adds to it
    int PermanentTierBonus = 0;
    StatModifier MasteryLevel;
    std::array<int, static_cast<int>(TrapType::Count)> TrapMasteryBonus{};
    std::array<int, static_cast<int>(SkillTreeType::Count)> SkillLevelBonus{};

    // Traps that this very stage offers for the first time begin at a level of their own.
    OrderedMap<TrapType, int> NewTrapLevels;
};
