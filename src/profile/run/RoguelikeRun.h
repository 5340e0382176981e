// A run: a chain of five stages, played with what a starting kit gives and the way adds. It is
// saved with the stage profile and stays there when it is over, until the next one begins.
#pragma once

#include "data/SavedValues.h"
#include "data/roguelike/RelicItem.h"
#include "profile/Belongings.h"
#include "profile/parts/ProfilePart.h"
#include "profile/run/RoguelikeStageInfo.h"
#include "profile/world/WorldMapRecords.h"

#include <span>

class Fields;

class RoguelikeRun : public ProfilePart
{
public:
    static constexpr int StageCount = 5;
    static constexpr int SigilPoints = 10;
    using CheckType = RoguelikeStageInfo::CheckType;

    // While it is on, most of what the profile does is done to the run. It is never saved.
    bool IsRoguelikeMode = false;

    // What the campaign has as well. The land is not saved: it follows from the seed.
    Belongings Own{true};

    // Kit and loadout
    std::string RoguelikeSelectedKit;
    int RoguelikeDeckSize = 3;
    OrderedMap<TrapType, int> RoguelikeTrapLevels; // of the traps that the run owns
    AnimaTrackType RoguelikeSelectedAnimaTrack = AnimaTrackType::Apprentice;
    StringSet RoguelikeUnlockedItems; // charms as "Spike_0", and sigils

    // Means
    int RoguelikeGold = 0; // the kit's, with which each battle begins
    int RoguelikeLife = 20;
    int RoguelikeBonusGem = 0; // those that no stage gave
    int RoguelikeAscension = 0;

    // The first seed lays out the map; the other advances with the run.
    int RoguelikeStartSeed = 0, RoguelikeSeed = 0;

    // Relics, each copy for itself, and their levels and numbers by key
    std::vector<RelicItem> RelicItems;
    OrderedMap<std::string, int> RelicItemLevels, RelicItemCount;
    std::string LastGetRelicIndex;

    // Progress and rewards
    std::vector<RoguelikeStageInfo> RoguelikeStageInfos;
    bool RoguelikeCleared = false;
    OrderedMap<CheckType, int> RoguelikeRerollCounts;
    int RoguelikePendingCommonRelicRewards = 0; // owed to the next run
    bool RoguelikeReceivedDefeatRelicThisRun = false;

    // ------------------------------------------------------------------- begin and end
    // What the title asks of the run's map: a new run with this kit. No kit: the saved run goes on.
    static void ReserveNewRoguelikeRun(std::string kitIndex, int ascension);
    static void ClearReservedRoguelikeRun() { ReserveNewRoguelikeRun({}, 0); }
    static const std::string& ReservedRoguelikeKit() { return _reservedKit; }
    static int ReservedRoguelikeAscension() { return _reservedAscension; }

    void InitRoguelikeMode(std::string_view kitIndex, int ascension);
    void ApplyRoguelikeKit(std::string_view kitIndex);
    bool ContinueRoguelikeMode(); // false: there is no run to go on with
    void ProcessRoguelikeLastStageClear();
    void EndInDefeat(); // on the present stage, fought or not

    // ------------------------------------------------------------------------- stages
    const RoguelikeStageInfo* Present() const // none outside a run
    {
        return IsRoguelikeMode ? CurrentRoguelikeStageInfo() : nullptr;
    }
    const RoguelikeStageInfo* CurrentRoguelikeStageInfo() const;
    RoguelikeStageInfo* CurrentRoguelikeStageInfo();
    int RoguelikeStageCursor() const { return static_cast<int>(RoguelikeStageInfos.size()) - 1; }
    const RoguelikeStageInfo* GetRoguelikeStageInfo(std::string_view stageID, int index) const;
    RoguelikeStageInfo& SetNextRoguelikeStage(const WorldMapTileItem& card, int seed);
    void ProcessRoguelikeStageClear(std::int64_t earnedEXP, int life, int earnedShopGold);
    int RoguelikeUnitBaseLevel() const;
    static int TierOf(int stageIndex, bool isHard); // the level at which its visitors begin
    int WonStages() const;
    int StartGold() const; // of the next battle: the kit's, and what won stages add

    // -------------------------------------------------------------------------- seeds
    int GetRoguelikeRandom(int min, int max, bool advanceRng);
    static int GetRoguelikeRandomFromSeed(int seed, int offset, int min, int max);
    int PeekNextRoguelikeStageSeed(std::string_view stageID) const;
    int GetNextRoguelikeStageSeed(std::string_view stageID);
    static int ComposeRoguelikeStageSeed(std::string_view stageID, int randomComponent);

    // ------------------------------------------------------------------------- relics
    bool IsRelicObtainable(const RelicItemData& relic) const; // it would help this player now
    void AddRelicItem(const std::string& key);
    int GetRelicItemLevel(std::string_view key) const; // 0 outside a run
    int GetRelicItemCount(std::string_view key) const; // likewise
    std::span<const RelicItem> HeldRelics() const      // none outside a run
    {
        return IsRoguelikeMode ? std::span(RelicItems) : std::span<const RelicItem>();
    }
    int RelicCount() const { return static_cast<int>(RelicItems.size()); }
    RelicItem* PickSingleRelicItem(std::string_view key); // none: not held, or all are switched off
    void RemoveSingleRelicItem(const RelicItem& relic);
    void RemoveSingleRelicItem(std::string_view key);
    void SubtractRelicCount(std::string_view key);

    // ---------------------------------------------------------- charms, sigils, traps
    void UnlockRoguelikeCharm(TrapType trapType, int charmIndex);
    bool IsRoguelikeCharmUnlocked(TrapType trapType, int charmIndex) const;
    void SetRoguelikeActiveCharm(TrapType trapType, int charmIndex); // -1: none
    int GetRoguelikeActiveCharm(TrapType trapType) const;
    bool IsSigilUnlocked(std::string_view key) const
    {
        return RoguelikeUnlockedItems.Contains(key);
    }
    void UnlockSigil(std::string_view key) { RoguelikeUnlockedItems.Add(key); }
    bool IsRoguelikeTrapUnlocked(TrapType type) const;
    int GetRoguelikeTrapLevel(TrapType type) const;
    void SetRoguelikeTrapLevel(TrapType type, int level);
    void GainRoguelikeTrap(TrapType type); // onto the belt as well, if there is room

    int GetRoguelikeRerollCount(CheckType kind) const;
    void IncrementRoguelikeRerollCount(CheckType kind) { ++RoguelikeRerollCounts[kind]; }
    void ResetRoguelikeRerollCount(CheckType kind) { RoguelikeRerollCounts[kind] = 0; }
    void ResetAllRoguelikeRerollCounts() { RoguelikeRerollCounts.Clear(); }

    // ---------------------------------------------------------------------------- gems
    static int CalcRoguelikeGem(int gem, int stageIndex); // what the stars of a stage bring
    void ResetRoguelikeGem();
    void ConsolidateRoguelikeBonusGems(); // those spent on levels come back with the levels

    static void Describe(Fields& field);

private:
    void ApplyAtOnce(std::string_view relic);
    int BuildRoguelikeStageSeed(std::string_view stageID, int& nextSeed) const;
    int GemsOfStages() const;
    void ExpireUnidentifiedRelics();
    void GainRandomRelics(int count, RuneRarityType rarity);

    static inline std::string _reservedKit;
    static inline int _reservedAscension = 0;
};
