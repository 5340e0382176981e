/*
 * Follows the missions of a stage through a battle and judges them at its end. TellObjectives
 * sends the open ones to the screens and remembers them in _watched; it has to run before Watch,
 * which reports each verdict under the line number given out then. Decide serves the running
 * battle and speaks up when a result can't change any more, while Check and CheckAll judge the
 * finished battle by its record and outcome. Both lean on the same helpers for time limits, runes
 * and rushed waves.
 */
#include "battle/control/results/BattleMissions.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

namespace
{
std::string StageID()
{
    const auto& stage = UserProfile::SelectedStageData;
    return stage ? stage->UniqueID : std::string();
}

bool IsExperienceReached(const StageMissionData& mission, const BattleEconomy::Feats& feats)
{
    const float* target = mission.ObjectiveValues.Find("EXPMultiplier");
    // A mission that names no multiplier counts as reached.
    return !target ||
           BattleEconomy::CalcEXPRatio(Battle::Stats(), UserProfile::Instance(), feats) >= *target;
}
} // namespace

// Null without a profile or when the battle does not count for records. All callers take that as a
// stage without missions.
const StageMissionDataGroup* BattleMissions::OfStage()
{
    const UserProfile* profile = UserProfile::Instance();
    return profile && profile->CountsForRecords() ? DataManager::GetStageMissionData(StageID())
                                                  : nullptr;
}

// Gives the text of an uncleared mission that forbids this type, so that it can be shown before
// the first such trap stands. Once one is built, or the mission has been cleared before, the
// answer is empty. The first match wins.
std::string BattleMissions::ObjectiveAgainst(TrapType type)
{
    const StageMissionDataGroup* group = OfStage();
    if (!group || !Traps::Instance() || Traps::BuiltCount(type) > 0)
        return {};
    // The record may be null for a stage not yet cleared; then every mission counts as open. It is
    // asked by the place of the mission in the group, so the order of Datas matters.
    const StageClearInfo* record = UserProfile::GameProfile()->GetStageClearInfo(StageID());
    for (std::size_t i = 0; i < group->Datas.size(); ++i)
        if (const StageMissionData& mission = group->Datas[i];
            mission.ObjectiveType == StageMissionObjectiveType::DoNotUseTrap &&
            mission.ObjectiveTrapType == type &&
            !(record && record->GetMissionClear(static_cast<int>(i))))
            return GetMissionObjectiveDesc(mission, true);
    return {};
}

void BattleMissions::TellObjectives()
{
    std::vector<std::string> lines;
    bool hasTimer = _battle.Goal() == VictoryCondition::Endless;
    // Telling the objectives again must not leave missions of the last time behind, or the line
    // numbers would no longer fit.
    _watched.clear();
    if (const StageMissionDataGroup* group = OfStage())
    {
        const StageClearInfo* record = UserProfile::GameProfile()->GetStageClearInfo(StageID());
        for (std::size_t i = 0; i < group->Datas.size(); ++i)
        {
            const StageMissionData& mission = group->Datas[i];
            if (record && record->GetMissionClear(static_cast<int>(i)))
                continue;
            // Runes are chosen before a battle. Who came without them can do nothing for it here.
            if ((mission.ObjectiveType == StageMissionObjectiveType::DifficultyRuneEquip ||
                 mission.ObjectiveType == StageMissionObjectiveType::RuneGrade ||
                 mission.ObjectiveType == StageMissionObjectiveType::EXPMultiplier) &&
                Decide(mission) == Verdict::Failed)
                continue;
            hasTimer |= mission.ObjectiveType == StageMissionObjectiveType::ClearStageInTime ||
                        mission.ObjectiveType == StageMissionObjectiveType::DestroyVaultInTime;
            // A mission without text is neither shown nor watched. Both lists grow together, so
            // that place i in _watched is always line i on the screen.
            if (std::string text = GetMissionObjectiveDesc(mission, true); !text.empty())
            {
                lines.push_back(std::move(text));
                _watched.push_back(&mission);
            }
        }
    }
    // The goals of the battle itself come after all missions. Put before them, they would shift
    // the lines and Watch would report verdicts for the wrong ones.
    if (_battle.Goal() == VictoryCondition::CollectGold)
    {
        lines.push_back(GetGoldObjectiveDesc(Field::Instance()->GetFieldData()));
        hasTimer = true;
    }
    if (_battle.Goal() == VictoryCondition::Destroy)
        lines.push_back(TextManager::GetLocalizedText("@UI_Mission_Objective_Destroy"));

    const auto& stage = UserProfile::SelectedStageData;
    std::string title = "^CFFA200FF" + (stage ? TextManager::GetText(stage->Name) : std::string());
    const UserGameProfile* profile = UserProfile::GameProfile();
    if (const int ascension = profile ? profile->AppliedAscensionCount() : 0)
        title += "^CAAAAAAFF - ^C6497CBFF" + TextManager::GetLocalizedText("@UI_Ascension_Name") +
                 " " + std::to_string(ascension);
    Battle::Tell(&BattleScreen::OnObjectivesKnown, title, lines, hasTimer);
}

// Goes through the open missions and tells each verdict once. Endless battles are left out, so
// their lines get no verdict from here.
void BattleMissions::Watch()
{
    if (_battle.Goal() == VictoryCondition::Endless)
        return;
    for (std::size_t line = 0; line < _watched.size(); ++line)
        if (const StageMissionData* mission = _watched[line])
            if (const Verdict verdict = Decide(*mission); verdict != Verdict::Open)
            {
                // The entry is emptied and not erased, because those behind it must keep their
                // line numbers.
                _watched[line] = nullptr;
                Battle::Tell(&BattleScreen::OnObjectiveDecided, static_cast<int>(line),
                             verdict == Verdict::Done);
            }
}

// Only what can't change any more.
BattleMissions::Verdict BattleMissions::Decide(const StageMissionData& mission) const
{
    using enum StageMissionObjectiveType;
    // Most missions can go one way before the end: a target is reached or stays open, a ban is
    // broken or stays open. These two helpers keep a case from giving the opposite verdict too
    // early.
    const auto doneIf = [](bool isDone) { return isDone ? Verdict::Done : Verdict::Open; };
    const auto failedIf = [](bool isFailed) { return isFailed ? Verdict::Failed : Verdict::Open; };
    const BattleRecord& record = _battle.Record;
    switch (mission.ObjectiveType)
    {
    case TotalEXP:
    {
        // What the victory itself pays comes in addition.
        const EXPParts sure =
            BattleEconomy::CalcEXPParts(Battle::Stats(), UserProfile::Instance(), {});
        // Counted with no feats at all, this is the least he will get, so reaching the target here
        // is final.
        return doneIf(BattleEconomy::CalcTotalEXP(_battle.Experience(), sure) >=
                      mission.ObjectiveValue("TargetEXP"));
    }
    case ReachWrathLevel:
        // The highest level is kept even when the wrath falls again, so this can't be undone.
        return doneIf(record.HighestWrath >= mission.ObjectiveValue("WrathLevelTarget"));
    case RushAllWaves:
        // Still being able to is no success yet; Check settles that at the end.
        return failedIf(!CanRushAllWaves());
    case EXPMultiplier:
    {
        // Only what he has lost for good counts against him: all else may still come.
        const BattleEconomy::Feats best = {
            .Gems = GameConstants::CalcGemCount(_battle.Life(), _battle.StartLife()),
            .RemainingGold = std::numeric_limits<int>::max(),
            .HasBuiltBarricade = record.HasBuiltBarricade,
            .HasRushedAllWaves = CanRushAllWaves()};
        // The gold is set to the largest number there is, and lives are taken as they stand. If
        // even this best case misses the multiplier, the mission is lost.
        return failedIf(!IsExperienceReached(mission, best));
    }
    case ClearStageInTime:
        return failedIf(Battle::Now() > TimeLimit(mission));
    case DestroyVaultInTime:
        // Success has to be tested first. After the limit the clock alone would call the mission
        // failed, even with the vault destroyed in time.
        if (record.VaultDestroyedAt < TimeLimit(mission))
            return Verdict::Done;
        return failedIf(Battle::Now() > TimeLimit(mission));
    case DoNotUseTrap:
        if (!Battle::IsRunning()) // what he builds now he may still sell
            return Verdict::Open;
        [[fallthrough]];
    case RuneGrade:
    case SaveDecoration:
    case DoNotLoseLife:
    case DifficultyRuneEquip:
        // These share the final check, since what is broken here stays broken: a no is final, and
        // a yes stays open until the end. None of them reads the experience in the outcome, so it
        // can be left out.
        return failedIf(
            !Check(mission, {GameConstants::CalcGemCount(_battle.Life(), _battle.StartLife())}));
    // Nothing is told about these during the battle, even if the count is already reached; Check
    // looks at them at the end.
    case Default:
    case DestroyDecoration:
    case ActivateSacrificialPit:
        break;
    }
    return Verdict::Open;
}

// The final judgement. Gems and experience come from the outcome, everything else from the record
// and the state of the battle, so it must be asked before those are cleared.
bool BattleMissions::Check(const StageMissionData& mission, const Outcome& outcome) const
{
    using enum StageMissionObjectiveType;
    const BattleRecord& record = _battle.Record;
    switch (mission.ObjectiveType)
    {
    case Default:
        return true;
    case RuneGrade:
        return HasRuneGrades(mission);
    case EXPMultiplier:
        // Uses what was really achieved, where Decide takes the best that could still come.
        return IsExperienceReached(mission, {.Gems = outcome.Gems,
                                             .RemainingGold = _battle.WholeGold(),
                                             .HasBuiltBarricade = record.HasBuiltBarricade,
                                             .HasRushedAllWaves = AreAllWavesRushed()});
    case DestroyDecoration:
        return record.DecorationsDestroyed >= mission.ObjectiveValue("DestroyCount");
    case ActivateSacrificialPit:
        return record.PitsActivated >= mission.ObjectiveValue("ActivateCount");
    case TotalEXP:
        return outcome.EXP >= mission.ObjectiveValue("TargetEXP");
    case DoNotUseTrap:
        // Counts traps that stand now, so one that was built and sold again does no harm.
        return Traps::BuiltCount(mission.ObjectiveTrapType) == 0;
    case ReachWrathLevel:
        return record.HighestWrath >= mission.ObjectiveValue("WrathLevelTarget");
    case RushAllWaves:
        return AreAllWavesRushed();
    case ClearStageInTime:
        return record.EndedAt <= TimeLimit(mission);
    case SaveDecoration:
        // The reverse of DestroyDecoration with the same value: for a count of 3, two lost
        // decorations are allowed and the third breaks the mission.
        return record.DecorationsDestroyed < mission.ObjectiveValue("DestroyCount");
    case DoNotLoseLife:
        return record.IsFlawless;
    case DestroyVaultInTime:
        return record.VaultDestroyedAt <= TimeLimit(mission);
    case DifficultyRuneEquip:
        return HasRunes(mission);
    }
    // Reached by a type that has no case above, which then counts as not fulfilled.
    return false;
}

// One answer for each mission in the order of the group, including those cleared before, so the
// places match the clear record. Without missions the list is empty.
std::vector<bool> BattleMissions::CheckAll(const Outcome& outcome) const
{
    std::vector<bool> results;
    if (const StageMissionDataGroup* group = OfStage())
        for (const StageMissionData& mission : group->Datas)
            results.push_back(Check(mission, outcome));
    return results;
}

// As long as no wave has come by itself.
bool BattleMissions::CanRushAllWaves() const
{
    const SpawnManager* spawner = SpawnManager::Instance();
    // The rushed waves must keep up with the current one. In a stage of 5 waves, at wave number 3
    // with 3 rushed all is still open; with 2 rushed one has come by itself. No more than 4 are
    // ever asked for. Without a spawner nothing speaks against it.
    return !spawner || spawner->MayStillBeCalled() ||
           _battle.Record.WavesRushed >= std::min(spawner->CurrentWave(), spawner->WaveCount() - 1);
}

// Of waves without end nobody has called all, however many he had called before he played on.
bool BattleMissions::AreAllWavesRushed() const
{
    const SpawnManager* spawner = SpawnManager::Instance();
    // Of 5 waves 4 must be rushed. A stage with a single wave still asks for one, as 0 would be
    // fulfilled without doing anything. Here a missing spawner means no, unlike above.
    return spawner && !spawner->IsEndlessMode() &&
           _battle.Record.WavesRushed >= std::max(spawner->WaveCount() - 1, 1);
}

float BattleMissions::TimeLimit(const StageMissionData& mission) const
{
    constexpr int Minute = 60; // seconds; one more for each ascension
    const UserGameProfile* profile = UserProfile::GameProfile();
    // The ascension is added before minutes become seconds: 10 minutes with ascension 3 give 13
    // minutes, that is 780 seconds.
    return static_cast<float>((mission.ObjectiveValue("TargetTimeInMinutes") +
                               (profile ? profile->AppliedAscensionCount() : 0)) *
                              Minute);
}

bool BattleMissions::HasRunes(const StageMissionData& mission) const
{
    const UserGameProfile* profile = UserProfile::GameProfile();
    // The test for an empty list is needed because all_of says yes to one, and a mission that
    // names no runes would be fulfilled for free.
    return profile && !mission.ObjectiveDifficultyTypes.empty() &&
           std::ranges::all_of(mission.ObjectiveDifficultyTypes, [&](DifficultyType type) {
               return profile->GetDifficultyRuneLevel(StageID(), type) > 0;
           });
}

bool BattleMissions::HasRuneGrades(const StageMissionData& mission) const
{
    // One counter for each grade, with the value of the rarity as its index. The values in
    // RuneGrades must therefore lie below its size, since the comparison at the end indexes
    // without a check.
    std::array<int, RuneGrades.size()> counts{};
    if (UserGameProfile* profile = UserProfile::GameProfile())
        for (const auto& [type, level] : profile->GetDifficultyRuneLevels(StageID()))
            if (const RuneItem* rune = level > 0 ? profile->GetDifficultyRuneItem(type) : nullptr)
                if (const auto grade = static_cast<std::size_t>(rune->RarityType);
                    grade < counts.size())
                    ++counts[grade];
    return std::ranges::all_of(RuneGrades, [&](RuneRarityType rarity) {
        // Each grade is held against its own number. A rune of a higher grade does not fill in for
        // a lower one.
        return counts[static_cast<std::size_t>(rarity)] >=
               mission.ObjectiveValue(std::string(NameOf(rarity)) + "RuneCount");
    });
}
