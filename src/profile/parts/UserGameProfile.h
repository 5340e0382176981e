// The player's overall progress: experience, gems, what is unlocked, tutorials, presets, the daily
// bonus and ascensions. Windows and battles change its members in place and then save the slot.
#pragma once

#include "data/SavedValues.h"
#include "data/attic/RandomStageInfo.h"
#include "profile/GamePresetData.h"
#include "profile/TutorialTypes.h"
#include "profile/parts/StageRecords.h"

#include <algorithm>

class UserProfile;
struct StageData;
struct StageMissionRewardData;

ENUM(PermanentBonusType, ItemQuantity, ItemRarity, GoldMultiplier, ConsumableMastery, Count);

struct AchievementUnlockInfo
{
    bool IsUnlocked = false;
    std::string UnlockTime = "0001-01-01 00:00:00Z";

    static void Describe(Fields& field);
};

// What waits for the next battle.
struct DailyGift
{
    int Gold = 0, Reloads = 0;
    OrderedMap<std::string, int> FreeTraps;

    bool IsEmpty() const
    {
        return Gold <= 0 && Reloads <= 0 &&
               std::ranges::none_of(FreeTraps, [](const auto& trap) { return trap.Value > 0; });
    }
};

class UserGameProfile : public StageRecords
{
public:
    UserGameProfile();

    int DataTypeVersion = 0; // the layout of the slot's file
    std::string ProfileUUID; // of this game; kept by all its copies
    bool IsEarlyHardcoreUser = false;

    // Experience, gems and points
    std::int64_t EXP() const { return _exp; }
    std::int64_t LastEXP() const { return _lastEXP; } // of which the player has been told
    // For a conqueror, what the lives before an ascension gained counts as well.
    std::int64_t WithFormerLives(std::int64_t exp) const;
    void SetEXP(std::int64_t exp) { _exp = exp; }
    void NoteEXPTold() { _lastEXP = _exp; }
    int LastRewardedLevel = 0;
    int PermanentBonusGem = 0;
    int UnlockGems = 0; // spent for good, in this life
    int PermanentBonusSkillPoint = 0;
    OrderedMap<TrapType, int> PermanentBonusUpgradeLevel;
    OrderedMap<PermanentBonusType, int> PermanentBonuses;

    // Daily bonus, and what adds up over battles
    std::int64_t DailyBonusLastClaimUtcTicks = 0;
    int DailyBonusStreakCount = 0, DailyBonusCycleNumber = 1, DailyBonusCurrentDay = 0;
    int AccumulatedBonusGold = 0, AccumulatedReloadStacks = 0;
    OrderedMap<std::string, int> AccumulatedFreeTrapPlacements;
    // It is spent when a wave begins with it, and still there for whoever tries again at once.
    DailyGift GiftInUse;
    DailyGift Gift() const; // for the battle at hand, with what is in use
    // Gold that didn't arrive goes on waiting, and free uses for whoever has packed nothing for
    // them.
    void UseGift(int gold, bool areUsesWaiting);

    int TutorialVersion = 0;
    int TutorialProgress = 0; // a TutorialType; Count: all of it is seen
    int TutorialStep = 0;     // the one shown last, for whoever left in the middle of a lesson
    OrderedMap<StandaloneTutorialType, bool> StandaloneTutorialFlags;
    bool HasSeenTraitLesson = false;                   // how to buy one in battle
    std::string LastPlayedStageID, LastClearedStageID; // empty: none

    std::vector<TrapType> UnlockedTrapTypes;
    std::vector<ConsumableTrapType> UnlockedConsumableTrapTypes;
    std::vector<UnitType> UnlockedHeroes;
    std::vector<RandomStageInfo> RandomStages;
    OrderedMap<DifficultyType, bool> RuneNotifyStates;
    OrderedMap<AchievementType, ::AchievementUnlockInfo> AchievementUnlockInfo;
    bool DefeatBossFrog = false;
    AnimaTrackType SelectedAnimaTrack = AnimaTrackType::Apprentice;
    OrderedMap<int, GamePresetData> BuildDatas; // by preset slot

    int AscensionCount = 0, AscensionStack = 0, BestAscensionCount = 0;
    std::int64_t AscensionAccEXP = 0;
    int AscensionUpgradePoint = 0;
    OrderedMap<TrapType, int> AscensionUpgradeLevel;

    int RoguelikeRunsCompleted = 0, RoguelikeMaxAscension = 0;
    StringSet RoguelikeClearedKits;
    std::int64_t RoguelikeConquerorEXP = 0;

    // ------------------------------------------------------------------------- levels
    int Level() const;
    std::int64_t CalcOverGainEXP(std::int64_t exp) const; // beyond the last level
    std::int64_t OverGainEXP() const { return CalcOverGainEXP(_exp); }
    std::int64_t LastOverGainEXP() const { return CalcOverGainEXP(_lastEXP); }
    int SkillPoint() const; // those that are left
    int CalcTotalGemCount() const;
    int CalcRemainGemCount() const;        // callers write it into the campaign's
    int CalcCurrentConquerorLevel() const; // with what former lives gained
    int RoguelikeConquerorLevel() const;
    int CalcRemainConquerorSkillPoint() const;
    int CalcRemainRoguelikeConquerorSkillPoint() const;

    // Cards and items are given by the world map itself.
    void ApplyStageMissionReward(const StageMissionRewardData& reward);

    // ------------------------------------------------------------------------ unlocks
    void UnlockTrap(TrapType type);
    void UnlockConsumableTrap(ConsumableTrapType type);
    // Those that won stages give, as far as he hasn't got them yet.
    std::vector<ConsumableTrapType> TakeConsumablesOfStages();
    bool IsTrapUnlocked(TrapType type) const;
    bool IsTrapUnlocked(TrapType type, const StageData* stage) const; // offered there first
    bool IsConsumableTrapUnlocked(ConsumableTrapType type) const;
    // That the player may choose to take along, to this stage or to any; in their order. A run has
    // what it has found, and no choice.
    std::vector<ConsumableTrapType> OfferedConsumables(const StageData* stage) const;

    bool IsStandaloneTutorialAvailable(StandaloneTutorialType type) const;
    void SetStandaloneTutorialState(StandaloneTutorialType type) // it was seen
    {
        StandaloneTutorialFlags[type] = true;
    }

    const RandomStageInfo* GetRandomStageInfoWithSeed(int seed) const;

    void SetPreset(int slotIndex, GamePresetData preset); // saves it as well
    const GamePresetData* GetPreset(int slotIndex) const { return BuildDatas.Find(slotIndex); }

    // ---------------------------------------------------------------------- ascension
    int AppliedAscensionCount() const; // of the run, while there is one
    bool IsAscended() const { return AppliedAscensionCount() > 0; }
    bool DidAscended() const { return BestAscensionCount > 0 || AscensionStack > 0; }
    bool IsAscensionAvailableGeneral() const; // the last stage is won
    bool IsAscensionAvailable() const;
    bool IsAscensionButtonAvailable() const;

    int SpentAscensionUpgradePoint() const;
    int RemainAscensionUpgradePoint() const
    {
        return AscensionUpgradePoint - SpentAscensionUpgradePoint();
    }
    void EnsureAscensionUpgradeLevelKeys();
    int GetAscensionUpgradeLevel(TrapType type) const;
    bool IsAscensionUpgraded(TrapType type) const // never in a run
    {
        return !IsInRun() && GetAscensionUpgradeLevel(type) > 0;
    }
    void ApplyAscensionUpgrades(const OrderedMap<TrapType, int>& stagedLevels,
                                int earnedPointTotal);

    void Postprocess(); // after each reading, and when it begins anew
    void Ascension(int targetLevel);

    static void Describe(Fields& field);

private:
    int AscensionTierBonus() const { return 0; } // written for others
    void ClearPermanentBonuses();

    std::int64_t _exp = 0, _lastEXP = 0;
};
