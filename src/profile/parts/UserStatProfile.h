// Lifetime statistics, and the counters of the run at hand, from which its score is made. What is
// counted of traps, of stages and globally is stored as tenths; deaths and runs are plain numbers.
#pragma once

#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"
#include "engine/core/OrderedMap.h"
#include "profile/parts/ProfilePart.h"

#include <cstdint>
#include <string>
#include <vector>

class Fields;

ENUM(GlobalStatKey, UniqueItemFound, Count);
ENUM(StageCommonStatKey, Enter, Start, ClearGem1, ClearGem2, ClearGem3, Fail, GiveUp, Restart,
     TotalEXPGain, TotalEndlessEXPGain);

// What is counted in the battles of one run.
struct RoguelikeRunStats : ProfilePart
{
    int RoguelikeClearedStage = 0, RoguelikeFlawlessVictory = 0;
    int RoguelikeKill = 0;
    int RoguelikeMaxComboTotal = 0;      // the highest of each battle, added up
    int RoguelikeMaxAnimaLevelTotal = 0; // in the same way
    float RoguelikeClearTime = 0;        // seconds
    int RoguelikeEarnedShopGold = 0;
    int RoguelikeKillByFalling = 0, RoguelikeKillByAllyUnit = 0, RoguelikeKillByBarricade = 0,
        RoguelikeKillByConsumable = 0, RoguelikeKillByObject = 0;
};

class UserStatProfile : public RoguelikeRunStats
{
public:
    using Counter = std::int64_t;
    using Row = std::vector<Counter>;
    static constexpr int TrapCommonStatKeyCount = static_cast<int>(TrapCommonStatKey::Count);

    // A trap's own statistics stand behind the common ones, by these numbers.
    static constexpr int Key_Spike_DestroyedCorpse = 0, Key_Barricade_TraitGold = 0,
                         Key_Wind_Ice = 0, Key_Inferno_TraitSpread = 0, Key_Lightning_TraitAOE = 0,
                         Key_Dart_HighestDamage = 0, Key_Spring_TraitBomb = 0,
                         Key_Spawner_Demon_MaxSummon = 0, Key_Spawner_Demon_TraitDemonLord = 1,
                         Key_Spawner_Necromancer_MaxSummon = 0, Key_Harvester_MaxGold = 0,
                         Key_Harvester_FallingUnit = 1, Key_Blackhole_TraitMissing = 0,
                         Key_Teleporter_TraitRecall = 0, Key_Rocket_Exploded = 0,
                         Key_Rocket_Unexploded = 1, Key_Shockwave_TotemDestroy = 0,
                         Key_Harpoon_PulledToDeath = 0;
    static int TrapSpecificStatKeyCount(TrapType type);

    UserStatProfile();

    std::vector<Row> TrapStats;      // by TrapType
    std::vector<Row> UnitDeathStats; // by UnitType and UnitDeathReason
    std::vector<bool> UnitEncounter; // by UnitType
    OrderedMap<std::string, OrderedMap<StageCommonStatKey, Counter>> StageCommonStats;
    bool StageFailRecorded = false; // not saved: it follows from the stages
    bool IsFirstFail = true;        // until the first defeat was answered for

    std::vector<int> RoguelikeTrapClearCounts; // by TrapType
    int RoguelikeRunsCompleted = 0, RoguelikeMaxAscensionCompleted = 0;
    int RoguelikeMaxScore = 0;
    OrderedMap<std::string, int> RoguelikeKitClearCounts;

    void ResetRoguelikeRunStat();
    void SetRoguelikeStageClearStat(bool victory, bool flawlessVictory,
                                    const RoguelikeRunStats& battle);

    Counter GetGlobalStat(GlobalStatKey key) const;

    Counter GetTrapCommonStat(TrapType type, TrapCommonStatKey key) const;
    void AddTrapStat(TrapType type, const Row& values); // a negative value is a new maximum

    void AddStageCommonStat(std::string_view stageID, StageCommonStatKey key, float value);
    Counter GetStageCommonStat(std::string_view stageID, StageCommonStatKey key) const; // tenths
    Counter GetStageTotalEarnedXP(std::string_view stageID) const;
    int GetAllStageClearCount() const; // in a run, how many stages lie behind

    Counter GetUnitTotalDeathCount(UnitType type, bool exceptNaturalDeath = false) const;
    bool GetUnitEncounter(UnitType type) const;

    void AddRoguelikeTrapClearCounts(TrapType type);
    int GetRoguelikeTrapClearCounts(TrapType type) const;
    void AddRoguelikeRunCompleted(int ascensionLevel);
    void AddRoguelikeKitClearCounts(std::string_view kitIndex);
    int GetRoguelikeKitClearCounts(std::string_view kitIndex) const;

    void Add(const UserStatProfile& other); // what another copy counted

    void CompleteTables(); // after reading what a game with fewer kinds has written
    static void Describe(Fields& field);

private:
    OrderedMap<GlobalStatKey, Counter> _globalStats;
};
