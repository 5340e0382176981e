// A burst that throws and hurts all around:
//
//     Blast{.Range = 0.36f, .Damage = 40, .Source = Source(), .MostPush = 150}.Burst(Position());
//
// Whoever bursts because he has died leaves it to Battle::AfterBlow. What it does counts as its
// source's, also in the records of a trap.
#pragma once

#include "battle/control/hits/EffectSourceContext.h"
#include "engine/math/Vector.h"

class HittableObject;
struct DamageInfo;

struct Blast
{
    float Range = 0.36f; // units, before what the player has learnt
    float Damage = 0;
    EffectSourceContext Source = {};      // unset, it is the ignored creature's deed
    HittableObject* Ignored = nullptr;    // who bursts
    bool SparesPlayerUnits = false;       // neither hurt nor thrown
    bool SparesPlayerObjects = false;     // his barricades
    bool SparesEnemyObjects = false;      // doors and the like
    bool SetsOnFire = false;              // all of them; else it is a matter of chance
    float LeastPush = 80, MostPush = 150; // along the ground, as for Unit::Knockback; 0: none
    float LeastLift = 3, MostLift = 9;

    int Burst(Vec2 place) const; // answers how many it has killed
    // Only walls and floors that break, bridges, and what lies about.
    static void DamageGround(Vec2 place, float range, const DamageInfo& blow);
};
