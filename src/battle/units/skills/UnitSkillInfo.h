// A skill of a creature, as its template tells it: whom it finds, what it does, when.
#pragma once

#include "battle/units/UnitBuffs.h"
#include "data/UnitTypes.h"

#include <string>

struct UnitSkillInfo
{
    std::string Targets = "Enemy"; // SkillTargets_Enemy
    std::string Effect = "Strike"; // SkillEffect_Strike
    UnitAnimation Animation = UnitAnimation::Cast0;
    float MinimumRange = 0, MaximumRange = 0.2f; // units
    float Cooldown = 1;                          // seconds
    AttackType Attack = AttackType::Physical;
    float Value = 1; // share of the creature's own strength, or what the effect makes of it
    int Count = 0;   // how often it can be used in a life; 0: always
    std::string Projectile;
    UnitType Summons = UnitType::Count;
    BuffProfile Buff;

    float Wait = 0; // seconds until it can be used again
    int Used = 0;

    static void Describe(Fields& field);
};
