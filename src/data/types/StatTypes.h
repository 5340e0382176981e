// The numbers of a battle that runes, sigils, relics, skills, land and buildings can change.
#pragma once

#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"
#include "engine/core/OrderedMap.h"

#include <algorithm>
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

// How a stat is meant: as a share of what it changes, as an amount, or as either of them. Content
// gives it so, and rules read it so.
enum class StatUse { Nothing = 0, Share = 1, Amount = 2, Either = 3 };
constexpr bool Includes(StatUse one, StatUse other)
{
    return (static_cast<int>(one) & static_cast<int>(other)) == static_cast<int>(other);
}
StatUse UseOf(TrapStatType stat);
StatUse UseOf(UnitStatType stat);
constexpr StatUse UseOf(StatType stat)
{
    using enum StatType;
    switch (stat)
    {
    case UnitLevel:
    case Life:
    case MoveSpeed:
    case HP:
    case Mass:
    case Damage:
    case ConsumableCooldown:
    case MasteryLevel:
    case WaveRushGold:
    case MultipleTrapPenalty:
    case UpgradeCost:
    case RefundPenalty:
    case TrapDamage:
    case PortalGuardianDamage:
    case PortalGuardianRange:
    case ProjectileTrapRange:
    case UltimateUpgradeCost:
    case GoldBonusFall:
    case EXPBonusUnitKill:
    case PlayerHP:
    case Armor:
    case BarricadeRefundPenalty:
    case BloodOrbLifeTime:
    case BloodGolemLevelBonus:
    case PlayerDamage:
    case PlayerArmor:
        return StatUse::Either;
    case SpawnInterval:
    case KillGold:
    case Cooldown:
    case HealthRegen:
    case AdjacentSameTrapCooldown:
    case SingleTrapCooldown:
    case EXP:
    case KillStreakDecay:
    case Interest:
    case ProjectilePierceProbability:
    case TrapRearmSpeed:
    case LightningStun:
    case LightningDamage:
    case Force:
    case FlameDuration:
    case FlameDamage:
    case IceDamage:
    case EXPBonusPerRune:
    case ComboDamage:
    case Gold:
    case TrapUpgradeCooldownBonus:
    case TrapCooldownGoldBonus:
    case CartSpawnTime:
    case CartSpecialProbability:
    case CartDamage:
    case EXPBonusCartKill:
    case EXPBonusFall:
    case DamageFromUnit:
    case SpawnCount:
    case DecorationHP:
    case ExplosionRange:
    case ExplosionBurnProbability:
    case SlowAmplify:
    case UnitReceiveDamagePerLevel:
    case TrapSkillDelay:
    case StunTime:
    case FrostDuration:
    case ConsumableDamage:
    case MaximumDamageRatio:
    case MoveSpeedPerHit:
    case PoisonDamage:
    case PlayerHealthRegen:
    case CCDamage:
    case CCDuration:
    case ProjectileTrapDamage:
    case ProjectileStun:
    case TrapDebuffDuration:
        return StatUse::Share;
    case GemLimit: // these change nothing
    case KillStreakReward:
    case KillStreakMaxEXPBonus:
    case KillStreakConsumableCooldownBonus:
    case ItemDropProbability:
    case EXPBonusPerKill:
    case ItemRarity:
    case HarpoonDealsRopeBreakDamage:
    case MaxDamageResistance:
    case DifficultyEffect:
    case MireStrength:
    case UnitCompressionMultiplier:
    case Count:
        return StatUse::Nothing;
    default:
        return StatUse::Amount;
    }
}

// One cell of the stat table: a value times the multiplier, plus the absolute part.
struct StatModifier
{
    float Multiplier = 1, Absolute = 0;

    float Apply(float value) const { return Multiplier * value + Absolute; }
    int ApplyAsInt(float value) const { return RoundStat(Apply(value)); }

    // Sums of tenths miss a whole number by a hair: 2.96 is meant as 3, 2.94 is 2.
    static int RoundStat(float value)
    {
        constexpr float Most = 2e9f; // more than an int holds is as good as endless
        return static_cast<int>(std::clamp(value > 0 ? value + 0.05f : value - 0.05f, -Most, Most));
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
    UnitType Unit = NoUnit;

    bool IsRead() const; // some rule asks for it, in this way
};

// Values by stat key, as runes, sigils, relics, skills, land and buildings carry them.
using StatMap = OrderedMap<std::string, float>;

// Notes every key that names nothing, or by which nothing changes. Some maps carry a few values
// that are no stats.
class Reading;
void CheckStatKeys(const StatMap& stats, Reading& reading,
                   std::initializer_list<std::string_view> alsoKnown = {});
