/*
 * Counts what happens in battles, over a lifetime and within the current run. The tables are
 * indexed directly by enum value, so CompleteTables has to give them their full length before the
 * getters are used; the constructor does so, and a reading calls for it again. Global and stage
 * values are held in tenths, trap and death counts as whole numbers. Battles feed in through the
 * Add and Set methods, and Add merges another profile's lifetime tables into this one.
 */
#include "profile/parts/UserStatProfile.h"

#include "data/Creatures.h"
#include "data/stages/StageData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Fields.h"
#include "profile/UserProfile.h"
#include "profile/parts/Bounds.h"
#include "profile/parts/UserStageProfile.h"

#include <algorithm>
#include <numeric>

namespace
{
// Count stands behind the last kind, so these are the lengths the tables need.
constexpr auto TrapCount = static_cast<std::size_t>(TrapType::Count);
constexpr auto UnitCount = static_cast<std::size_t>(UnitType::Count);
constexpr auto ReasonCount = static_cast<std::size_t>(UnitDeathReason::Count);

// Nothing checks the range: Count itself would point behind a table of just that length.
template <IsEnumeration T> constexpr std::size_t PlaceOf(T value)
{
    return static_cast<std::size_t>(value);
}

UserStatProfile::Counter InTenths(float value)
{
    // 2.5 is stored as 25, so one decimal place survives in a counter.
    return static_cast<UserStatProfile::Counter>(value * 10);
}

// Longer ones keep what they have: a later game may know more kinds.
template <class List> void Lengthen(List& list, std::size_t size)
{
    // New numbers begin at 0 and new rows empty.
    if (list.size() < size)
        list.resize(size);
}

// Adds one table to another, cell by cell. Columns that hold a record take the greater value
// instead: 4 and 6 make 10 as a sum, but 6 as a maximum. Both the table and each row are
// lengthened first, since the other one may know more kinds.
void AddRows(std::vector<UserStatProfile::Row>& sums, const std::vector<UserStatProfile::Row>& rows,
             bool (*isMaximum)(std::size_t column))
{
    Lengthen(sums, rows.size());
    for (std::size_t row = 0; row < rows.size(); ++row)
    {
        Lengthen(sums[row], rows[row].size());
        for (std::size_t column = 0; column < rows[row].size(); ++column)
        {
            auto& sum = sums[row][column];
            const auto value = rows[row][column];
            sum = isMaximum(column) ? std::max(sum, value) : sum + value;
        }
    }
}
} // namespace

void UserStatProfile::Describe(Fields& field)
{
    using Self = UserStatProfile;
    field("GlobalStats", &Self::_globalStats);
    field("TrapStats", &Self::TrapStats);
    field("UnitDeathStats", &Self::UnitDeathStats);
    field("UnitEncounter", &Self::UnitEncounter);
    field("StageCommonStats", &Self::StageCommonStats);
    field("RoguelikeTrapClearCounts", &Self::RoguelikeTrapClearCounts);
    field("RoguelikeRunsCompleted", &Self::RoguelikeRunsCompleted);
    field("RoguelikeMaxAscensionCompleted", &Self::RoguelikeMaxAscensionCompleted);
    field("RoguelikeMaxScore", &Self::RoguelikeMaxScore);
    field("RoguelikeKitClearCounts", &Self::RoguelikeKitClearCounts);
    field("RoguelikeClearedStage", &Self::RoguelikeClearedStage);
    field("RoguelikeKill", &Self::RoguelikeKill);
    field("RoguelikeFlawlessVictory", &Self::RoguelikeFlawlessVictory);
    field("RoguelikeMaxComboTotal", &Self::RoguelikeMaxComboTotal);
    field("RoguelikeMaxAnimaLevelTotal", &Self::RoguelikeMaxAnimaLevelTotal);
    field("RoguelikeClearTime", &Self::RoguelikeClearTime);
    field("RoguelikeEarnedShopGold", &Self::RoguelikeEarnedShopGold);
    field("RoguelikeKillByFalling", &Self::RoguelikeKillByFalling);
    field("RoguelikeKillByAllyUnit", &Self::RoguelikeKillByAllyUnit);
    field("RoguelikeKillByBarricade", &Self::RoguelikeKillByBarricade);
    // The small k belongs to the key in the files; spelled otherwise, the saved count would no
    // longer be found.
    field("RoguelikekillByConsumable", &Self::RoguelikeKillByConsumable);
    field("RoguelikeKillByObject", &Self::RoguelikeKillByObject);
}

// Spawner_Demon, Harvester and Rocket count two things of their own, twelve others one.
int UserStatProfile::TrapSpecificStatKeyCount(TrapType type)
{
    // CompleteTables sizes the rows with this. A new trap that counts something of its own needs a
    // case here, or its row gets the common columns only.
    switch (type)
    {
    case TrapType::Spawner_Demon:
    case TrapType::Harvester:
    case TrapType::Rocket:
        return 2;
    case TrapType::Spike:
    case TrapType::Barricade:
    case TrapType::Wind:
    case TrapType::Inferno:
    case TrapType::Lightning:
    case TrapType::Dart:
    case TrapType::Spring:
    case TrapType::Spawner_Necromancer:
    case TrapType::Blackhole:
    case TrapType::Teleporter:
    case TrapType::Shockwave:
    case TrapType::Harpoon:
        return 1;
    default:
        return 0;
    }
}

// A profile that was never read from a file needs its full tables as well.
UserStatProfile::UserStatProfile() { CompleteTables(); }

// It only adds what is missing, so it may run repeatedly without losing a count.
void UserStatProfile::CompleteTables()
{
    Bounds::KeepAll(_globalStats, TrapStats, UnitDeathStats, StageCommonStats,
                    RoguelikeTrapClearCounts, RoguelikeRunsCompleted,
                    RoguelikeMaxAscensionCompleted, RoguelikeMaxScore, RoguelikeKitClearCounts,
                    RoguelikeClearedStage, RoguelikeFlawlessVictory, RoguelikeKill,
                    RoguelikeMaxComboTotal, RoguelikeMaxAnimaLevelTotal, RoguelikeEarnedShopGold,
                    RoguelikeKillByFalling, RoguelikeKillByAllyUnit, RoguelikeKillByBarricade,
                    RoguelikeKillByConsumable, RoguelikeKillByObject);
    _globalStats[GlobalStatKey::UniqueItemFound]; // a missing one begins at 0
    Lengthen(TrapStats, TrapCount);
    // Rows differ in length: that of Rocket has the common columns and 2 more, that of a trap from
    // the default case just the common ones.
    for (std::size_t trap = 0; trap < TrapCount; ++trap)
        Lengthen(TrapStats[trap],
                 static_cast<std::size_t>(TrapCommonStatKeyCount +
                                          TrapSpecificStatKeyCount(static_cast<TrapType>(trap))));
    Lengthen(UnitDeathStats, UnitCount);
    for (Row& reasons : UnitDeathStats)
        Lengthen(reasons, ReasonCount);
    Lengthen(UnitEncounter, UnitCount);
    Lengthen(RoguelikeTrapClearCounts, TrapCount);

    // The flag isn't saved but worked out from the stages: one recorded failure on any of them is
    // enough.
    StageFailRecorded = std::ranges::any_of(StageCommonStats, [](const auto& stage) {
        return ValueIn(stage.Value, StageCommonStatKey::Fail) > 0;
    });
    // The two are opposites only at this point; AddStageCommonStat raises StageFailRecorded and
    // leaves this one alone.
    IsFirstFail = !StageFailRecorded;
}

// ------------------------------------------------------------------------------------------- runs

void UserStatProfile::ResetRoguelikeRunStat() { static_cast<RoguelikeRunStats&>(*this) = {}; }

// Despite its name it adds: each call puts one battle on top of the run's totals, so it must come
// once per battle.
void UserStatProfile::SetRoguelikeStageClearStat(bool victory, bool flawlessVictory,
                                                 const RoguelikeRunStats& battle)
{
    RoguelikeClearedStage += victory;
    // A flawless battle counts only if it was won too. The sums below grow after a defeat as well.
    RoguelikeFlawlessVictory += victory && flawlessVictory;
    RoguelikeKill += battle.RoguelikeKill;
    // This is the sum of each battle's best combo, not the best of the run: 40 and 60 make 100.
    RoguelikeMaxComboTotal += battle.RoguelikeMaxComboTotal;
    RoguelikeMaxAnimaLevelTotal += battle.RoguelikeMaxAnimaLevelTotal;
    RoguelikeClearTime += battle.RoguelikeClearTime;
    RoguelikeEarnedShopGold += battle.RoguelikeEarnedShopGold;
    RoguelikeKillByFalling += battle.RoguelikeKillByFalling;
    RoguelikeKillByAllyUnit += battle.RoguelikeKillByAllyUnit;
    RoguelikeKillByBarricade += battle.RoguelikeKillByBarricade;
    RoguelikeKillByConsumable += battle.RoguelikeKillByConsumable;
    RoguelikeKillByObject += battle.RoguelikeKillByObject;
}

void UserStatProfile::AddRoguelikeTrapClearCounts(TrapType type)
{
    ++RoguelikeTrapClearCounts[PlaceOf(type)];
}
int UserStatProfile::GetRoguelikeTrapClearCounts(TrapType type) const
{
    return RoguelikeTrapClearCounts[PlaceOf(type)];
}

void UserStatProfile::AddRoguelikeRunCompleted(int ascensionLevel)
{
    ++RoguelikeRunsCompleted;
    // The highest level stays: after a 3, a run at level 2 changes only the number of runs.
    RoguelikeMaxAscensionCompleted = std::max(RoguelikeMaxAscensionCompleted, ascensionLevel);
}

void UserStatProfile::AddRoguelikeKitClearCounts(std::string_view kitIndex)
{
    // Without a kit index the run is counted for no kit, and no entry with an empty key arises.
    if (!kitIndex.empty())
        ++RoguelikeKitClearCounts[kitIndex];
}
int UserStatProfile::GetRoguelikeKitClearCounts(std::string_view kitIndex) const
{
    return ValueIn(RoguelikeKitClearCounts, kitIndex);
}

// --------------------------------------------------------------------------------------- lifetime

UserStatProfile::Counter UserStatProfile::GetGlobalStat(GlobalStatKey key) const
{
    // Stored in tenths: 30 is returned as 3.
    return ValueIn(_globalStats, key) / 10;
}

UserStatProfile::Counter UserStatProfile::GetTrapCommonStat(TrapType type,
                                                            TrapCommonStatKey key) const
{
    // No division here, since AddTrapStat stores its values as they come.
    return TrapStats[PlaceOf(type)][PlaceOf(key)];
}
// The sign tells how a value is to be joined. From 0 upwards it is added; a negative one is a
// record, of which the greater stays. With 50 in the row, 5 makes 55, -70 makes 70, and -30 leaves
// 50.
void UserStatProfile::AddTrapStat(TrapType type, const Row& values)
{
    Row& row = TrapStats[PlaceOf(type)];
    Lengthen(row, values.size());
    for (std::size_t column = 0; column < values.size(); ++column)
        if (values[column] >= 0)
            row[column] += values[column];
        else
            row[column] = std::max(row[column], -values[column]);
}

void UserStatProfile::AddStageCommonStat(std::string_view stageID, StageCommonStatKey key,
                                         float value)
{
    // The check looks at the selected stage, not at stageID. On a custom map nothing is recorded,
    // not even the failure flag.
    if (UserProfile::SelectedStageData && UserProfile::SelectedStageData->IsCustomMap())
        return;
    StageCommonStats[stageID][key] += InTenths(value);
    StageFailRecorded |= key == StageCommonStatKey::Fail;
}

// The result is still in tenths, unlike that of GetGlobalStat, so callers have to divide by 10. A
// stage without records gives 0.
UserStatProfile::Counter UserStatProfile::GetStageCommonStat(std::string_view stageID,
                                                             StageCommonStatKey key) const
{
    const auto* stage = StageCommonStats.Find(stageID);
    return stage ? ValueIn(*stage, key) : 0;
}

UserStatProfile::Counter UserStatProfile::GetStageTotalEarnedXP(std::string_view stageID) const
{
    // The tenths are added first and divided once: 25 and 15 make 40, which is returned as 4.
    return (GetStageCommonStat(stageID, StageCommonStatKey::TotalEXPGain) +
            GetStageCommonStat(stageID, StageCommonStatKey::TotalEndlessEXPGain)) /
           10;
}

int UserStatProfile::GetAllStageClearCount() const
{
    // A run answers with its position among the stages and leaves the campaign's records aside.
    if (IsInRun())
        return Slot().Stage.Run.StageCursor();
    Counter tenths = 0;
    for (const auto& [stageID, stats] : StageCommonStats)
        for (auto key : {StageCommonStatKey::ClearGem1, StageCommonStatKey::ClearGem2,
                         StageCommonStatKey::ClearGem3})
            tenths += GetStageCommonStat(stageID, key);
    // One clear is stored as 10, so 10 and 20 under two of the keys make 3 clears.
    return static_cast<int>(tenths / 10);
}

UserStatProfile::Counter UserStatProfile::GetUnitTotalDeathCount(UnitType type,
                                                                 bool exceptNaturalDeath) const
{
    const Row& reasons = UnitDeathStats[PlaceOf(type)];
    // Only the reasons this version knows are summed; a row from a later game may be longer. The
    // row must have at least ReasonCount places, which CompleteTables sees to.
    Counter sum = std::accumulate(reasons.begin(), reasons.begin() + ReasonCount, Counter{});
    if (exceptNaturalDeath)
        for (auto reason : {UnitDeathReason::EnterPortal, UnitDeathReason::SpawnerRemoved,
                            UnitDeathReason::ArrivedAtGoal, UnitDeathReason::Skill})
            sum -= reasons[PlaceOf(reason)];
    return sum;
}

bool UserStatProfile::GetUnitEncounter(UnitType type) const { return UnitEncounter[PlaceOf(type)]; }

// Merges the global, trap, death and stage tables. Encounters and the run's counters stay as they
// are.
void UserStatProfile::Add(const UserStatProfile& other)
{
    // Both sides hold tenths, so the values are added without conversion.
    for (const auto& [key, value] : other._globalStats)
        _globalStats[key] += value;
    // These two columns are records, so the better of both profiles counts; the function must not
    // capture anything, as AddRows takes a plain pointer.
    AddRows(TrapStats, other.TrapStats, [](std::size_t column) {
        return column == PlaceOf(TrapCommonStatKey::MaxKill) ||
               column == PlaceOf(TrapCommonStatKey::MaxDamage);
    });
    AddRows(UnitDeathStats, other.UnitDeathStats, [](std::size_t) { return false; });
    // The cells are written directly, because AddStageCommonStat would multiply by ten again and
    // skip everything while a custom map is selected.
    for (const auto& [stageID, stats] : other.StageCommonStats)
        for (const auto& [key, value] : stats)
            StageCommonStats[stageID][key] += value;
}
