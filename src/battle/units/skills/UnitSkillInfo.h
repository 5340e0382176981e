// A skill of a creature, as its template tells it: whom it finds, what it does, when.
#pragma once

#include "battle/control/PrefabManager.h"

#include <string>

class Fields;

struct UnitSkillInfo
{
    std::string Targets = "NearestEnemyInRange";    // SkillTargets_NearestEnemyInRange
    std::string Effect = "PhysicalDamage";          // SkillEffect_PhysicalDamage
    UnitAnimation Animation = UnitAnimation::Count; // Count: it takes effect at once
    float MinimumRange = 0, MaximumRange = 0.12f;   // units
    float Cooldown = 3;                             // seconds
    std::string BeginSound;
    bool ClearTargetBeforeUse = false;
    bool IsManualUse = false; // its kind decides when

    // What effects make use of.
    ProjectileType Projectile = ProjectileType::Count;
    float SpawnOffset = 0; // of the shot: units ahead
    UnitType Summons = NoUnit;
    int Count = 1;                // of those who come
    float ForceH = 0, ForceV = 0; // of a kick
    float StunTime = 0;           // of traps; seconds
    float Damage = 2;             // of a corpse that bursts
    int Look = 0;                 // that it takes on

    float Wait = 0; // seconds until it can be used again
    bool IsBasic = false;

    bool IsUsable() const { return Wait <= 0; }
    float CooldownProgress() const; // from 1, just used, to 0
    void Use();
    static void Describe(Fields& field);
};
