// What is written down of a battle: what the player did, in order, with what, and how it ended.
// Other programs read these records, so their names in JSON never change.
#pragma once

#include "data/types/Directions.h"
#include "data/types/ProgressTypes.h"
#include "data/types/TrapTypes.h"
#include "engine/core/OrderedMap.h"
#include "profile/run/RoguelikeStageInfo.h"

#include <optional>
#include <string>
#include <vector>

ENUM(BuildActionType, BuildTrap, UpgradeTrap, SellTrap, ActivateDecoration, UseConsumable,
     SetSpawnerRallyPoint, InstallPortal, WaveStart);

struct BuildAction
{
    BuildActionType ActionType = BuildActionType::BuildTrap;
    float Timestamp = 0;  // seconds of the battle, in hundredths
    int Row = 0, Col = 0; // or the wave, and the gold at its start
    ::TrapType TrapType{};
    Facing Direction = Facing::Down;
    ConsumableTrapType ConsumableType{};
    int RallyPointRow = 0; // or the wrath with which a wave begins
    int RallyPointCol = 0; // or the moving platform that carries a new trap, from 1

    static void Describe(Fields& field);
};

struct StartingGoldBreakdown
{
    // The whole; of the level, for everybody, by the player's level, his mastery, his stats, and
    // his land and buildings.
    std::vector<int> GoldValues = std::vector<int>(8);
    float PermanentBonusMultiplier = 1;

    static void Describe(Fields& field);
};

struct BattleFinalStats
{
    struct TrapStat
    {
        int Row = 0, Col = 0;
        int FieldIndex = 0; // of the moving platform that carries it, from 1
        ::TrapType TrapType{};
        Facing Direction = Facing::Down;
        std::int64_t Damage = 0; // tenths

        static void Describe(Fields& field);
    };

    std::int64_t DamageDealt = 0;
    int EnemiesKilled = 0, MaxCombo = 0, GoldSpent = 0, RemainGold = 0, LifeRemaining = 0;
    float BattleDuration = 0; // seconds
    std::optional<TrapStat> MostDamageDealtTrap;

    static void Describe(Fields& field);
};

struct BattleOutcome
{
    static constexpr int Abandoned = -1;
    int GemsEarned = 0;
    std::int64_t ExperienceGained = 0;
    bool IsPersonalBest = false;
    int EndlessWave = 0;

    static void Describe(Fields& field);
};

struct TelemetryBattleSession
{
    std::string SessionId; // a new one
    int SlotIndex = 0;
    std::optional<std::string> TelemetryId, ProfileUUID, StageId;
    float EXPMultiplier = 0;
    int PlayerLevel = 0, AscensionCount = 0;
    std::vector<BuildAction> PlayerActions;
    std::optional<BattleFinalStats> FinalStats; // these two once it has ended
    std::optional<BattleOutcome> Outcome;
    OrderedMap<DifficultyType, int> RunesUsed;
    std::vector<std::string> SigilsUsed;
    OrderedMap<TrapType, int> MasteryLevels;
    std::vector<TrapType> EquippedTraps;
    OrderedMap<TrapType, int> ActiveCharms;
    OrderedMap<TrapType, std::vector<int>> TrapTraits; // by tier
    std::optional<::StartingGoldBreakdown> StartingGoldBreakdown;
    int SchemaVersion = 2;

    static void Describe(Fields& field);
};

struct TelemetryRoguelikeStageInfo : RoguelikeStageInfo
{
    static void Describe(Fields& field);
};

// How a kind of trap does among all players.
struct TelemetryTrapAnalytics
{
    ::TrapType TrapType{};
    int TotalPlacements = 0, TotalVictoriesWithTrap = 0;
    float WinRateWithTrap = 0, AverageDamagePerPlacement = 0, AverageGoldCostPerPlacement = 0;
    std::vector<Cell> MostCommonPositions;
    std::vector<std::string> BestPerformingStages;
    std::string LastUpdated; // in UTC, as "2026-12-24T05:20:00Z"

    TelemetryTrapAnalytics();

    static void Describe(Fields& field);
};

// Where others have done well with a trap.
struct TrapPlacementHint
{
    MEMBER_ENUM(HintStrength, None, Weak, Medium, Strong);

    TrapPlacementHint() = default;
    TrapPlacementHint(Cell position, TrapType type, float successRate, float averageScore,
                      int sampleSize);

    Cell Position;
    ::TrapType TrapType{};
    float SuccessRate = 0, AverageScore = 0;
    int SampleSize = 0;
    HintStrength RecommendationStrength = HintStrength::None;

    static void Describe(Fields& field);
};
