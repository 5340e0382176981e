// Plays stages without a window, far faster than real time, and prints what came of it: change a
// number, run it, compare.
#include "balance/Player.h"
#include "balance/Promises.h"
#include "balance/Report.h"
#include "balance/Runs.h"
#include "balance/Tasks.h"
#include "balance/Worth.h"
#include "balance/whole/KilledGame.h"
#include "balance/whole/WholeGame.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/audio/SoundLibrary.h"
#include "engine/core/Log.h"
#include "engine/scene/Template.h"
#include "engine/storage/Resources.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/transitions/BattleRoad.h"

#include <algorithm>
#include <cstdio>
#include <stdexcept>

// With all that he may do to get it, and nothing that forbids it.
static void TryForMissions(const StageData& stage, const Settings& settings)
{
    // Null is allowed: the loop's condition then ends it before the first round.
    const StageMissionDataGroup* group = DataManager::GetStageMissionData(stage.UniqueID);
    for (std::size_t i = 0; group && i < group->Datas.size(); ++i)
    {
        const StageMissionData& mission = group->Datas[i];
        if (mission.ObjectiveType == StageMissionObjectiveType::Default)
            continue; // to win
        Outcome outcome;
        int count = 0;
        std::int64_t mostExperience = 0;
        // One practice, aimed at this mission, serves all its games. They differ by their seeds,
        // which count up from the given one.
        std::optional<Practice> practice = Practise(stage, settings, &mission);
        for (int game = 0; game < settings.Games; ++game)
        {
            PlayGame(stage, settings, Bot::Style::Combine, settings.Seed + game, outcome, &mission,
                     practice ? &*practice : nullptr);
            const StageClearInfo* record =
                UserProfile::GameProfile()->GetStageClearInfo(stage.UniqueID);
            // Without a record the game adds nothing to the count, though it stays among the games
            // that the count is set against.
            if (!record)
                continue;
            // The index is the mission's place in the whole group, the skipped ones included, so
            // it must not be counted anew.
            count += record->GetMissionClear(static_cast<int>(i));
            mostExperience = std::max(mostExperience, record->MaxEXP);
        }
        // Two counts that may differ: how often the mission was fulfilled, and how often the stage
        // was won while he tried.
        std::printf("    mission %d of %d  won %d  experience %lld  %s", count, settings.Games,
                    outcome.Wins, static_cast<long long>(mostExperience),
                    std::string(NameOf(mission.ObjectiveType)).c_str());
        PrintDefeats(outcome);
        if (settings.ShowsTraps)
            PrintThrough(outcome);
        if (settings.ShowsThings)
            PrintThings(outcome);
        std::fputs(outcome.Map.c_str(), stdout);
        std::fflush(stdout);
    }
}

// All games add to one outcome. Only the combining style practises beforehand; the others get a
// null pointer. Seeds count up from the given one, so a seed of 10 and 3 games give 10, 11 and 12,
// and variants that are compared meet the same seeds.
static Outcome Play(const StageData& stage, const Settings& settings, Bot::Style style)
{
    Outcome outcome;
    std::optional<Practice> practice;
    if (style == Bot::Style::Combine)
        practice = Practise(stage, settings);
    for (int game = 0; game < settings.Games; ++game)
        PlayGame(stage, settings, style, settings.Seed + game, outcome, nullptr,
                 practice ? &*practice : nullptr);
    return outcome;
}

using Stages = std::vector<const StageData*>;

// Works on its own copy, so that one task can play with and without the map while the caller's
// settings stay as they are.
static Settings WithMap(Settings settings, bool usesIt)
{
    settings.UsesMap = usesIt;
    return settings;
}

// The head is a task like the rows and first in the list. The rows hold the settings by reference,
// so these have to outlive the tasks, as those of main do.
static std::vector<Task> MakeTable(const Stages& stages, const Settings& settings)
{
    std::vector<Task> tasks = {PrintTableHead};
    for (const StageData* stage : stages)
        tasks.emplace_back([=, &settings] {
            BattleRoad::Choose(*stage);
            // Serves the first and the last column, so that these two differ by style alone, and
            // the first two by the map alone.
            const Settings bare = WithMap(settings, false);
            PrintTableRow(*stage, Play(*stage, bare, Bot::Style::Combine),
                          Play(*stage, WithMap(settings, true), Bot::Style::Combine),
                          Play(*stage, bare, Bot::Style::Pile));
        });
    return tasks;
}

// Does the last third ask for anything?
static std::vector<Task> Examine(const Stages& stages, const Settings& settings)
{
    // Each column differs from the first in one thing: two in pace, the last in having no map. The
    // empty pace also replaces one that the settings may bring.
    constexpr Bot::Pace Stops = {0, 0.5f}, Person = {16, 1};
    std::vector<Task> tasks = {PrintExamHead};
    for (const StageData* stage : stages)
        tasks.emplace_back([=, &settings] {
            BattleRoad::Choose(*stage);
            const auto play = [&](bool usesMap, Bot::Pace pace) {
                Settings player = WithMap(settings, usesMap);
                player.Pace = pace;
                return Play(*stage, player, Bot::Style::Combine);
            };
            PrintExamRow(*stage, play(true, {}), play(true, Stops), play(true, Person),
                         play(false, {}));
        });
    return tasks;
}

static std::vector<Task> MeasureStrengths(const Stages& stages, const Settings& settings)
{
    std::vector<Task> tasks = {PrintLimitHead};
    for (const StageData* stage : stages)
        tasks.emplace_back([=, &settings] {
            BattleRoad::Choose(*stage);
            // The limit is sought twice, without and with the map; each time the number of games
            // that it took comes along.
            const auto [health, games] = FindLimit(*stage, WithMap(settings, false));
            const auto [healthWithMap, gamesWithMap] = FindLimit(*stage, WithMap(settings, true));
            PrintLimitRow(*stage, health, games, healthWithMap, gamesWithMap);
        });
    return tasks;
}

// One mode excludes the next: waves are printed without playing, missions come before the styles,
// and the styles are played if neither was asked for.
static void PlayStage(const StageData& stage, const Settings& settings)
{
    BattleRoad::Choose(stage);
    if (settings.ShowsWaves)
    {
        Player::Before(stage, settings, settings.Seed); // land and buildings send visitors
        return PrintWaves(stage);
    }
    if (settings.TriesMissions)
    {
        std::printf("%s\n", stage.UniqueID.c_str());
        return TryForMissions(stage, settings);
    }
    for (Bot::Style style : settings.Styles)
    {
        const Outcome outcome = Play(stage, settings, style);
        Print(stage, style, outcome, settings.ShowsTraps);
        if (settings.ShowsThings)
            PrintThings(outcome);
    }
}

// Answers 0 if all went well, 1 if what was run reports a failure, and 2 if an exception ended it,
// such as an unknown stage. The try spans the whole body, so errors in the settings end here as
// well.
int main(int count, char** arguments)
try
{
    const std::vector<std::string> words(arguments + 1, arguments + count);
    if (std::ranges::count(words, "--help"))
    {
        std::fputs(Help, stdout);
        return 0;
    }
    HushLog(LogLevel::Warning); // thousands of battles have too much to tell
    DataManager::Init();
    const Settings settings = ReadSettings(words);
    // The process that started this one reads the output line by line and takes any exit code but
    // 0 for a failure, so nothing else may be printed on this way.
    if (!settings.Return.empty())
        return PrintReturn(settings), 0;
    if (settings.IsKilled)
        return PlayUntilKilled(settings) ? 0 : 1;
    if (settings.IsWhole)
        return PlayWholeGame(settings) ? 0 : 1;
    Template::SetFolders({Resources::Root() / "templates"});
    SoundLibrary::Open(); // nothing is heard, but each sound is known
    OptionManager::Init();
    TextManager::Init();

    if (settings.TriesPromises)
        return TryPromises(settings) ? 0 : 1;
    // With things to compare, the number of runs is left to the branch further down, where relics
    // are measured in runs.
    if (settings.Runs > 0 && settings.Compared.empty())
        return PlayRuns(settings) ? 0 : 1;
    Stages stages;
    for (const std::string& name : settings.Stages)
    {
        stages.push_back(DataManager::GetStageData(name));
        // Checked at once, as everything later dereferences these pointers.
        if (!stages.back())
            throw std::runtime_error("there is no stage '" + name + "'");
    }
    if (stages.empty())
        for (const StageData& stage : DataManager::GetStageDatas())
            stages.push_back(&stage);

    if (!settings.Compared.empty())
    {
        // The first thing speaks for the kind of all.
        const bool areRelics = settings.Compared.front().What == Possession::Kind::relic;
        // Relics with runs to play skip the stages. Relics without runs, and all other kinds, are
        // compared on stages.
        const bool isWell = (areRelics && settings.Runs > 0) || CompareThings(stages, settings);
        // The relics stand on the left, so they are compared even if the stages have failed; one
        // failure of the two is enough for a 1.
        return (settings.Runs == 0 || CompareRelics(settings)) && isWell ? 0 : 1;
    }
    std::vector<Task> tasks;
    // If several are asked for, the limit goes before the exam and the exam before the table.
    // Plain play is what remains.
    if (settings.SeeksLimit)
        tasks = MeasureStrengths(stages, settings);
    else if (settings.IsExam)
        tasks = Examine(stages, settings);
    else if (settings.MakesTable)
        tasks = MakeTable(stages, settings);
    else
        for (const StageData* stage : stages)
            tasks.emplace_back([stage, &settings] { PlayStage(*stage, settings); });
    return RunTasks(tasks, settings.Jobs) ? 0 : 1;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "balance: %s\n", error.what());
    return 2;
}
