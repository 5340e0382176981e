// What is authored about a difficulty rune: what it changes at each of its levels.
#pragma once

#include "data/traps/TrapUnlockCondition.h"
#include "data/types/StatTypes.h"

#include <optional>

struct DifficultyData
{
    DifficultyType Type = DifficultyType::Count;
    int Order = 0;
    std::string Icon, Sigil; // the stone and the sign on it
    int Tier = -1;
    StatMap Values; // those of the first level, unless the table gives others
    std::vector<StatMap> LevelValues;
    std::vector<std::string> DescParameters;
    std::optional<TrapUnlockCondition> UnlockCondition;
    std::vector<int> SoulFragmentRewards;

    std::string Name() const;
    std::string Desc() const;
    std::string Flavor() const; // what is said of it
    int MaxLevel() const { return static_cast<int>(LevelValues.size()); }

    static void Describe(Fields& field);
};
