// The campaign on paper: its victories and what a player makes of them on the world map. All rules
// are the game's own; here stands only what he wishes for.
#pragma once

#include "data/types/ProgressTypes.h"

#include <array>

class UserProfile;
struct StageData;

namespace Campaign
{
// By what they are worth to somebody whose machines are of all kinds.
inline constexpr std::array Sigils = {"Gold",  "Candle", "Rage",   "Echo", "Surge", "Spear",
                                      "Spark", "Sunder", "Shift",  "Rust", "Brute", "Reach",
                                      "Ember", "Debris", "Choice", "Frost"};

// That help everybody; all points go to them evenly.
inline constexpr std::array ConquerorSkills = {"Stores", "Might", "Swiftness", "Vigour", "Fortune"};

// Those that trouble most players least.
inline constexpr std::array MildRunes = {DifficultyType::Veil, DifficultyType::Shell,
                                         DifficultyType::Vine, DifficultyType::Scythe,
                                         DifficultyType::Anchor};

// What he does besides winning.
struct Habits
{
    bool UsesMap = false; // lays cards, buys, learns skills and sets sigils
    int Runes = 0;        // the mildest ones, that he carries to every victory
};

// Wins all stages before this one, and so many more.
void WinBefore(const StageData& stage, int more, Habits habits, UserProfile& player);

// Wins it all, and begins anew: so often. No stage of the new life is won.
void Ascend(int lives, Habits habits, UserProfile& player);
} // namespace Campaign
