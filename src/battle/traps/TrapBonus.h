// What a trait or a charm adds to a trap. Templates give it; tooltips read it too.
#pragma once

#include "battle/units/UnitBuffs.h"

struct HitBuff : BuffProfile
{
    // Damage over time that comes to this share of a hit's damage in all; else Value counts.
    float DamageShare = 0;

    static void Describe(Fields& field);
};

struct TrapBonus
{
    float Damage = 0, Reload = 0, Force = 0; // shares
    float AuthoredDamage = 0;                // hit points, which mastery raises as well
    float FlatDamage = 0;
    float ReloadTime = 1; // a factor: 2 makes it take twice as long, however fast it is
    float Range = 0;      // tiles
    float Width = 0;      // likewise, to either side of the way it looks
    int Pierce = 0;       // more creatures for each shot
    std::vector<HitBuff> OnHit = {};

    TrapBonus& operator+=(const TrapBonus& other);
    static void Describe(Fields& field);
};

// "2.0" in a template: the first trait of the second tier.
struct TraitID
{
    int Tier, Index;
};

// What a machine has learnt. Its shots take it along, so that they stay what they are when the
// machine is sold while they fly.
struct TrapCraft
{
    std::vector<int> Traits = {}; // by tier, from 1
    int Charm = -1;
    bool IsAscended = false;

    bool HasTrait(TraitID trait) const
    {
        const auto tier = static_cast<std::size_t>(trait.Tier);
        return tier <= Traits.size() && Traits[tier - 1] == trait.Index;
    }
    bool HasCharm(int charm) const { return Charm == charm; }
};
