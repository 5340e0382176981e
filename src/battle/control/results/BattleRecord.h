// Plain counters of a battle, for missions, results and records. Whoever does what counts adds to
// it.
#pragma once

#include "data/types/UnitTypes.h"
#include "engine/core/Enum.h"
#include "engine/core/OrderedMap.h"

#include <array>
#include <limits>

// Gold comes and goes for these reasons.
ENUM(GoldChangeReason, StartGold, EnemyKill, BuildTrap, SellTrap, UpgradeTrap, WaveRush,
     KillStreakBonus, SoulHarvester, BuyUnit, SkillBribe, SkillLooting, SkillTreasury,
     SkillTacticalSpending, Misc, Cheat, Sacrifice, CharmLureStealGold, DailyBonusGold, Loan,
     Count);

struct BattleRecord
{
    int Kills = 0; // of enemies, however they came about
    int KillsByFalling = 0, KillsByMinions = 0, KillsByBarricades = 0, KillsByConsumables = 0,
        KillsByObjects = 0;
    int Leaks = 0;                        // who got through
    OrderedMap<UnitType, int> LivesTaken; // by whom
    int BestCombo = 0;
    double DamageDealt = 0;

    int TrapsBuilt = 0, WavesRushed = 0;
    bool HasBuiltBarricade = false;

    std::array<double, static_cast<std::size_t>(GoldChangeReason::Count)> GoldByReason{};
    double GoldEarned = 0;    // by kills, called waves, the kill streak and souls
    double GoldSpent = 0;     // sales are taken off it
    double WaveSpentGold = 0; // likewise, in the present wave
    int ShopGoldFound = 0;    // of the run's shop
    int ShopGoldPaid = 0;     // for souls and kills: who plays on after a victory gets it once

    int DecorationsDestroyed = 0, PitsActivated = 0, HighestWrath = 0;
    float VaultDestroyedAt = std::numeric_limits<float>::max(); // battle time of the first one
    float EndedAt = 0;                                          // likewise
    bool IsFlawless = true;                                     // no life was lost
};
