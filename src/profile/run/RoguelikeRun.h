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
    bool IsOn = false;

    // What the campaign has as well. The land is not saved: it follows from the seed.
    Belongings Own{true};

    // Kit and loadout
    std::string SelectedKit;
    int DeckSize = 3;
    OrderedMap<TrapType, int> TrapLevels;                   // of the traps that the run owns
    OrderedMap<TrapType, std::vector<int>> TraitSelections; // by tier; else as in the campaign
    AnimaTrackType SelectedAnimaTrack = AnimaTrackType::Apprentice;
    StringSet UnlockedItems; // charms as "Spike_0", and sigils

    // Means
    int Gold = 0; // the kit's, with which each battle begins
    int Life = 20;
    int BonusGems = 0; // those that no stage gave
    int Ascension = 0;

    // The first seed lays out the map; the other advances with the run.
    int StartSeed = 0, Seed = 0;

    // Relics, each copy for itself, and their levels and numbers by key
    std::vector<RelicItem> RelicItems;
    OrderedMap<std::string, int> RelicItemLevels, RelicItemCount;
    std::string LastGetRelicIndex;

    // Progress and rewards
    std::vector<RoguelikeStageInfo> StageInfos;
    bool IsCleared = false;
    bool IsGivenUp = false; // on the map; its last stage may have been won
    OrderedMap<CheckType, int> RerollCounts;
    int PendingCommonRelicRewards = 0; // owed to the next run
    bool ReceivedDefeatRelic = false;

    // ------------------------------------------------------------------- begin and end
    // What the title asks of the run's map: a new run with this kit. No kit: the saved run goes on.
    static void ReserveNew(std::string kitIndex, int ascension);
    static void ClearReserved() { ReserveNew({}, 0); }
    static const std::string& ReservedKit() { return _reservedKit; }
    static int ReservedAscension() { return _reservedAscension; }

    void Begin(std::string_view kitIndex, int ascension);
    void ApplyKit(std::string_view kitIndex);
    bool Continue(); // false: there is no run to go on with
    void ProcessLastStageClear();
    void EndInDefeat(); // of the present stage
    void GiveUp();      // on the map, whatever is asked there
    bool IsLost() const;

    // ------------------------------------------------------------------------- stages
    const RoguelikeStageInfo* Present() const // none outside a run
    {
        return IsOn ? CurrentStageInfo() : nullptr;
    }
    const RoguelikeStageInfo* CurrentStageInfo() const;
    RoguelikeStageInfo* CurrentStageInfo();
    int StageCursor() const { return static_cast<int>(StageInfos.size()) - 1; }
    const RoguelikeStageInfo* GetStageInfo(std::string_view stageID, int index) const;
    RoguelikeStageInfo& SetNextStage(const WorldMapTileItem& card, int seed);
    void ProcessStageClear(std::int64_t earnedEXP, int life, int earnedShopGold);
    int UnitBaseLevel() const;
    static int TierOf(int stageIndex, bool isHard); // the level at which its visitors begin
    int WonStages() const;
    int StartGold() const; // of the next battle: the kit's, and what won stages add

    // -------------------------------------------------------------------------- seeds
    int GetRandom(int min, int max, bool advanceRng);
    static int GetRandomFromSeed(int seed, int offset, int min, int max);
    int PeekNextStageSeed(std::string_view stageID) const; // SetNextStage moves on to another
    static int ComposeStageSeed(std::string_view stageID, int randomComponent);

    // ------------------------------------------------------------------------- relics
    bool IsRelicObtainable(const RelicItemData& relic) const; // it would help this player now
    static bool SpoilEachOther(RelicName relic, RelicName other);
    void AddRelicItem(const std::string& key);
    int GetRelicItemLevel(RelicName relic) const; // 0 outside a run
    int GetRelicItemCount(RelicName relic) const; // likewise
    std::span<const RelicItem> HeldRelics() const // none outside a run
    {
        return IsOn ? std::span(RelicItems) : std::span<const RelicItem>();
    }
    int RelicCount() const { return static_cast<int>(RelicItems.size()); }
    RelicItem* PickSingleRelicItem(RelicName relic); // none: not held, or all are switched off
    bool HasRelicToExchange() const; // the last one, unless it was paid for when it was gained
    void RemoveSingleRelicItem(std::string_view key);
    void SubtractRelicCount(std::string_view key);

    // ---------------------------------------------------------- charms, sigils, traps
    void UnlockCharm(TrapType trapType, int charmIndex);
    bool IsCharmUnlocked(TrapType trapType, int charmIndex) const;
    void SetActiveCharm(TrapType trapType, int charmIndex); // -1: none
    int GetActiveCharm(TrapType trapType) const;
    bool IsCharmOutdone(TrapType trapType, int charmIndex) const; // by a relic that does the same
    static bool Outdoes(RelicName relic, TrapType trapType, int charmIndex);
    bool IsSigilUnlocked(std::string_view key) const { return UnlockedItems.Contains(key); }
    void UnlockSigil(std::string_view key) { UnlockedItems.Add(key); }
    bool IsTrapUnlocked(TrapType type) const;
    int GetTrapLevel(TrapType type) const;
    void SetTrapLevel(TrapType type, int level);
    void GainTrap(TrapType type); // onto the belt as well, if there is room

    int GetRerollCount(CheckType kind) const;
    void IncrementRerollCount(CheckType kind) { ++RerollCounts[kind]; }
    void ResetRerollCount(CheckType kind) { RerollCounts[kind] = 0; }

    // ---------------------------------------------------------------------------- gems
    static int CalcGems(int gem, int stageIndex); // what the stars of a stage bring
    void ResetGems();
    void ConsolidateBonusGems(); // those spent on levels come back with the levels

    static void Describe(Fields& field);

private:
    void ApplyAtOnce(RelicName relic);
    int GemsOfStages() const;
    void ExpireUnidentifiedRelics();
    void GainRandomRelics(int count, RuneRarityType rarity);

    static inline std::string _reservedKit;
    static inline int _reservedAscension = 0;
};
