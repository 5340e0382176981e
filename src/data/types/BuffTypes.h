// What may be laid upon a creature for a while.
#pragma once

#include "engine/core/Enum.h"

// One slot of a creature each.
ENUM(BuffType, Frost, Tar, TarDamage, Fear, Bleeding, Flame, Haste, Ice, SoulHarvest, Poison, Midas,
     Bola, Immortality, Rejuvenation, Shield, Curse, Lure, ThirstingObelisk, BeamSlow, GravitySlow,
     Mire, UnholyPresence, Count);

// What an effect does, numbered apart from the slots of BuffType. Names recur with other numbers:
// Fear is 3 there and 6 here, so never cast one into the other.
ENUM(BuffEffectType, MoveSpeed, AttackSpeed, DamageMultiplier, AmplifyElectricity, Gold,
     DamageOverTime, Fear, Silence, IceShatter, SoulHarvest, HealMultiplier, Immortality,
     Rejuvenation, Shield, Lure, ComboGold, ThirstingObelisk, Armor, PoisonDamageMultiplier,
     FlameDamageMultiplier, AttackDamageMultiplier, Puppet, FreezingTrapDoubleDamageOnce, Count);

// Plain timers, whose effects GameConstants::SubbuffEffect tells.
ENUM(SubbuffType, AmplifyElectricity, FrostAttackSpeed, LureDamageAmplify, ShockwaveSlow,
     TarArmorBreaking, SpikePreventHealing, SpringSlow, SpringGold, PoisonGold,
     HarvesterPreventHealing, FrostDamageAmplify, LureSpeedBoost, LureAttackDamageDecrease,
     InfernoSlow, FreezingDoubleDamageOnce, Curse, SnareSlow, Silence, IceShatter, Fear,
     TeleportGold, SpikeDamageAmplify, PoisonDeathPetrified, TarPoisonDamageMultiplier,
     TarFlameDamageMultiplier, InfernoDamageAmplify, FreezingGold, Count);

// One effect and its strength. Made without arguments it is no effect at all.
struct BuffEffect
{
    BuffEffectType EffectType = BuffEffectType::Count; // Count: no effect
    // Has a meaning only together with EffectType. To learn whether there is an effect, compare
    // EffectType with Count rather than this with 0.
    float Value = 0;
};
