// The numbers that are the same for every run, and what follows from them.
#pragma once

#include <algorithm>

namespace RoguelikeConstants
{
constexpr int StageOptionCount = 3;  // to choose the next one from
constexpr int RewardOptionCount = 3; // charms or relics in a parcel, as a rule

// How hard a stage may be, by its place in the run; both bounds are included.
struct DifficultyBand
{
    int Min, Max;
};
constexpr DifficultyBand BaseDifficultyTable[] = {{1, 3}, {4, 6}, {9, 12}, {13, 16}, {17, 20}};

constexpr int GetStageRuneCount(int stageIndex) { return std::max(stageIndex, 0); }

// In soul fragments, after so many.
constexpr int GetRerollCost(int rerollCount) { return 50 * rerollCount + 50; }
} // namespace RoguelikeConstants
