// The numbers of a battle that runes, sigils, relics, skills, land and buildings can change.
#pragma once

#include "data/TrapTypes.h"
#include "data/UnitTypes.h"
#include "engine/core/OrderedMap.h"

#include <optional>

ENUM(StatType, UnitLevel, GemLimit, Life, LifeLimit, SlotSize, SlotLimit, SpawnInterval, MoveSpeed,
     HP, Mass, KillGold, StartGold, Damage, Cooldown, HealthRegen, ConsumableCooldown, MasteryLevel,
     WaveRushGold, MultipleTrapPenalty, UpgradeCost, AdjacentSameTrapCooldown, SingleTrapCooldown,
     SingularityTrapRestrictionBonus, EXP, LoopholeCooldown, RefundPenalty, StartConsumableCount,
     TrapDamage, LootingGold, KillStreakDecay, KillStreakReward, KillStreakMaxEXPBonus,
     KillStreakConsumableCooldownBonus, Interest, PortalGuardianCount, PortalGuardianDamage,
     PortalGuardianRange, PortalGuardianFreezing, PortalGuardianIgnition, BribeEnablingGoldAmount,
     BribeGoldPercentage, ProjectilePierceProbability, ConsumableCooldownResetCost, TrapRearmSpeed,
     ProjectileTrapRange, UltimateUpgradeCost, EXPBonusUnitGold, LightningStun, LightningJumpCount,
     LightningDamage, Force, FlameDuration, FlameDamage, IceDamage, EXPBonusPerRune, ComboDamage,
     Gold, NewTrapRearmSpeedIncrease, NewTrapRearmSpeedIncreaseDuration, TrapUpgradeCooldownBonus,
     AdditionalUltimateUpgradeCost, TrapCooldownGold, TrapCooldownGoldBonus, CartSpawnTime,
     CartSpecialProbability, CartDamage, EXPBonusCartKill, EXPBonusFall, GoldBonusFall,
     EXPBonusUnitKill, DamageFromUnit, HealOnDie, AdditionalHorse, AdditionalDwarf,
     SpawnSkeletonOnDie, SpawnCount, PlayerHP, TrapSummonCount, ItemDropProbability,
     ChakramHitCount, DecorationHP, BarricadeKillRewardHP, BarricadeKillRewardGold, ExplosionRange,
     ExplosionBurnProbability, PushWallStunProbability, EXPBonusPerKill, BoltPointBlankDamageBonus,
     SellTrapOnTileDestroy, SlowAmplify, DartChainLightning, ChakramKnockback, FreeTier1Upgrade,
     SkillLevel_Brute, SkillLevel_Elite, SkillLevel_Greed, UnitReceiveDamagePerLevel,
     TrapSkillDelay, ItemRarity, PlayerHealOnDead, StunTime, InfernoLongerFireTime, FrostDuration,
     CullLowHealthUnits, HarpoonDealsRopeBreakDamage, DamageResistancePerHit, MaxDamageResistance,
     Phasing, WallTotemOnWaveBeginning, SlowResistance, BarricadeStrikeImmunity, Tier,
     PermanentTier, ConsumableDamage, UnitCompressionMultiplier, Armor, ArmorPerHit, Shield,
     MaximumDamageRatio, MoveSpeedPerHit, ProjectilePierceCount, PoisonDamage,
     BarricadeRefundPenalty, DifficultyEffect, BloodOrbSpawnUnitDeathCount, BloodOrbLifeTime,
     BloodGolemLevelBonus, Bounty, PlayerHealthRegen, SoulFragmentsRewardsPer200Kills,
     TrapCostPenaltyThresshold, ShieldDamage, CCDamage, CCDuration, PlayerDamage, PlayerArmor,
     PlayerHealByKill, WaveRushGoldPerWrathLevel, PortalGuardianDamageUpByKill,
     ProjectileTrapDamage, PillageGold, FreeBoulder, ProjectileStun, ProjectilePillageGold,
     MireStrength, TrapDebuffDuration, MireDuration, Count);

ENUM(TrapStatType, Rearm, Damage, UltimateUpgradeLimit, InstallCost, TrapMastery, SightRange,
     TrapForce, Count);
ENUM(UnitStatType, ReceiveDamage, BountyBonus, HP, Count);

// One cell of the stat table: a value times the multiplier, plus the absolute part.
struct StatModifier
{
    float Multiplier = 1, Absolute = 0;

    float Apply(float value) const { return Multiplier * value + Absolute; }
    int ApplyAsInt(float value) const { return RoundStat(Apply(value)); }

    // Sums of tenths miss a whole number by a hair: 2.96 is meant as 3, 2.94 is 2.
    static int RoundStat(float value)
    {
        return static_cast<int>(value > 0 ? value + 0.05f : value - 0.05f);
    }
};

// What a key of a table's stat map changes:
//     "Armor", "DamageMultiplier"        the battle
//     "InstallCost:Spike"                one kind of trap, or all with ":Count"
//     "ReceiveDamageMultiplier;Golem"    one kind of creature, or all with ";Count"
struct StatKey
{
    static std::optional<StatKey> Parse(std::string_view key); // none: it names nothing

    enum class Of { Battle, Trap, Unit };
    Of Whose = Of::Battle;
    bool IsMultiplier = false;
    StatType Stat = StatType::Count;
    TrapStatType TrapStat = TrapStatType::Count;
    UnitStatType UnitStat = UnitStatType::Count;
    TrapType Trap = TrapType::Count; // Count: all of them
    UnitType Unit = UnitType::Count;
};

// Values by stat key, as runes, sigils, relics, skills, land and buildings carry them.
using StatMap = OrderedMap<std::string, float>;

// Notes every key that names nothing. Some maps carry a few values that are no stats.
class Reading;
void CheckStatKeys(const StatMap& stats, Reading& reading,
                   std::initializer_list<std::string_view> alsoKnown = {});
