// What the player's companions have learnt, and how they grow with him.
#pragma once

#include "data/types/ProgressTypes.h"

#include <string_view>

namespace HeroSkills
{
int Value(std::string_view skillId);  // what the skill gives; 0 for one that is not learnt
int Value2(std::string_view skillId); // its second number
// The player's level; in a run, how far that has come.
int LevelBonus();

// What a companion can do with all that he has learnt; also for whoever asks outside a battle.
struct Strength
{
    float Damage = 0, Cooldown = 0; // seconds
    float HP = 0;                   // 0: nobody can hurt it
};
Strength Of(HeroSkillOwnerType owner);
float FamiliarDamage(float own);
float FamiliarCooldown(float own);
} // namespace HeroSkills
