// What the player's companions have learnt, and how they grow with him.
#pragma once

#include <string_view>

namespace HeroSkills
{
int Value(std::string_view skillId);  // what the skill gives; 0 for one that is not learnt
int Value2(std::string_view skillId); // its second number
// The player's level; in a run, how far that has come.
int LevelBonus();
} // namespace HeroSkills
