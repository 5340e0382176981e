// One stage of a run: what it was made of, how it ended, and what was taken as its reward.
#pragma once

#include "data/levels/StageWaveData.h"
#include "data/types/ProgressTypes.h"
#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"
#include "engine/core/OrderedMap.h"
#include "profile/parts/StageClearInfo.h"

struct StageData;

// What the history keeps of it
struct RoguelikeStageResult
{
    int StageIndex = 0; // from 0
    std::string StageUniqueID;
    int StageSeed = 0;
    bool IsHardMode = false;
    int RuneCount = 0;
    RuneRarityType RewardRelicRarity = RuneRarityType::Common;
    RuneRarityType RewardRelicRarity2 = RuneRarityType::Common;
    OrderedMap<DifficultyType, int> DifficultyRunes;         // to their levels
    OrderedMap<DifficultyType, int> DifficultySoulFragments; // what each of them brings
    std::int64_t EXP = 0;
    int Gem = 0; // stars; above 0 the stage is won
    int RewardSoulFragments = 0;
    bool IsDefeated = false;

    bool IsCleared() const { return Gem > 0; }
};

struct RoguelikeStageInfo : RoguelikeStageResult
{
    MEMBER_ENUM(CheckType, Trap, Charm, Relic, Relic2); // the rewards

    std::string RewardRelicIndex, RewardRelicIndex2; // those taken
    TrapType RewardTrap = TrapType::Count;
    TrapType RewardCharmTrapType = TrapType::Count;
    int RewardCharmIndex = 0;
    int InstalledCol = StageClearInfo::NotInstalled, InstalledRow = StageClearInfo::NotInstalled;

    // Why it was lost: in which wave, from 1, and who took the most lives. Count: nobody did.
    int DefeatWave = 0;
    UnitType DefeatedBy = NoUnit;

    StageWaveData Waves; // as they were drawn: other tables change nothing of a chosen stage

    const ::StageData* StageData() const;
    bool HasWaves() const; // older games didn't save them
    bool CheckRewarded(CheckType kind) const;

    static void Describe(Fields& field);
};
