/*
 * Writes to standard output what came of played games, as plain lines or as rows of Markdown
 * tables. An Outcome holds sums over all of its games, so the printers divide by Games or Wins to
 * get averages, and an Outcome without a game doesn't belong here. Print writes the full account
 * of one stage and hands parts of it to PrintDefeats and PrintThrough. Each table has a head, to
 * be printed once before its rows, and the two must keep the same columns in the same order.
 * Introduce and PrintWaves need no games: they read the profile and the rules of a stage.
 */
#include "balance/Report.h"

#include "balance/Player.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/level/LevelSource.h"
#include "data/texts/TextManager.h"
#include "engine/scene/World.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "scenes/battle/BattleScene.h"

#include <algorithm>
#include <cstdio>

void Introduce(const Player& player)
{
    std::printf("    player of level %d, mastery:", player.Level);
    for (TrapType type : player.Traps)
        std::printf(" %s %d", std::string(NameOf(type)).c_str(),
                    UserProfile::Instance()->Upgrade.GetUpgradeLevel(type));
    const Belongings& belongings = UserProfile::Instance()->Belongings();
    // Ground and buildings share one tally, so a tile with a building counts twice, once under
    // each name. The keys are views, so the names must outlive the map.
    std::map<std::string_view, int> land;
    for (const WorldMapTileInfo& tile : belongings.TileInfos)
    {
        ++land[NameOf(tile.TileType)];
        if (tile.Building != WorldMapBuildingType::Empty)
            ++land[NameOf(tile.Building)];
    }
    for (const auto& [name, count] : land)
        std::printf(", %s %d", std::string(name).c_str(), count);
    for (const std::string& sigil : belongings.EquippedSigils)
        std::printf(", %s", sigil.c_str());
    std::printf("\n");
}

// How many of each kind come, for each route apart if there are several.
void PrintWaves(const StageData& stage)
{
    // The world must outlive every use of the spawner below, and the rules are built in it before
    // the spawner is asked for.
    World world;
    BattleScene::BuildRules(world.Battle().AddChild("Field"), LevelSource::LevelOf(stage), stage,
                            1);
    const SpawnManager& spawner = *SpawnManager::Instance();
    std::printf("%s\n", stage.UniqueID.c_str());
    for (const auto& wave : spawner.Waves())
    {
        // The lists of types and routes, where a group has them, replace its single type and
        // route. Each type comes in full number on each route: two types, two routes and a release
        // count of 5 add up to 20 units.
        std::map<UnitType, std::map<int, int>> counts;
        for (const SpawnData& group : wave->Spawns)
            for (UnitType type : group.Types.value_or(std::vector{group.Type}))
                for (int route : group.Routes.value_or(std::vector{group.Route}))
                    counts[type][route] += group.ReleaseCount();
        std::printf("%4d", wave->Wave);
        for (const auto& [type, byRoute] : counts)
        {
            std::printf("  %s", std::string(NameOf(type)).c_str());
            // With several land routes each count carries its route, as in " 1:12"; with one the
            // number stands alone.
            for (const auto& [route, count] : byRoute)
                if (spawner.Played().LandUnitRoutes.size() > 1)
                    std::printf(" %d:%d", route, count);
                else
                    std::printf(" %d", count);
        }
        std::printf("\n");
    }
}

// Ends the line even if there was no defeat, since Print leaves its own line open for this.
void PrintDefeats(const Outcome& outcome)
{
    for (std::size_t i = 0; i < outcome.LostIn.size(); ++i)
        std::printf("%s%d", i == 0 ? "  lost in wave " : " ", outcome.LostIn[i]);
    std::printf("\n");
}

// Counts are averaged over all games, so 3 units in 20 games show as 0.1 or 0.2, not as a whole
// number.
void PrintThrough(const Outcome& outcome)
{
    if (outcome.Through.empty())
        return;
    std::printf("    got through:");
    for (const auto& [who, count] : outcome.Through)
        std::printf("  %d %s %.1f", who.first, std::string(NameOf(who.second)).c_str(),
                    static_cast<double>(count) / outcome.Games);
    std::printf("\n");
}

void PrintThings(const Outcome& outcome)
{
    // Losses are listed one by one rather than averaged; the game that each belongs to is left
    // out.
    for (const auto& [name, wear] : outcome.Things)
    {
        std::printf("    %s: %.0f hit points  lost", name.c_str(), static_cast<double>(wear.MaxHP));
        for (const auto& [game, lost] : wear.Lost)
            std::printf(" %.0f", static_cast<double>(lost));
        std::printf("  broke in wave");
        for (const int wave : wear.BrokenIn)
            std::printf(" %d", wave);
        std::printf("\n");
    }
}

void PrintTableHead()
{
    std::printf("| | waves | won | lives left | gold left | minutes | lost in wave | with the map: "
                "won | gold left | lost in wave | one kind: won |\n"
                "|-|-|-|-|-|-|-|-|-|-|-|\n");
}

// Of the defeats; empty: there was none.
static std::string MiddleWave(const Outcome& outcome)
{
    // Sorts a copy, so that the outcome keeps its order. Of an even number of defeats the later
    // middle one counts: waves 3, 5, 8 and 9 give index 2, wave 8.
    std::vector<int> waves = outcome.LostIn;
    std::ranges::sort(waves);
    return waves.empty() ? "" : std::to_string(waves[waves.size() / 2]);
}

void PrintTableRow(const StageData& stage, const Outcome& bare, const Outcome& withMap,
                   const Outcome& oneKind)
{
    constexpr int Hundred = 100;
    const auto hundreds = [](const Outcome& outcome) {
        // The cast drops what is short of a full hundred: 5300 gold left over 3 games is 1766 for
        // each, then 17, and shows as 1700.
        return Hundred * static_cast<int>(outcome.GoldLeft / outcome.Games / Hundred);
    };
    // Lives are averaged over the games won, unlike in Print, which divides them by all games: 60
    // lives from 4 wins in 10 games are 15 here and 6 there. Without a win the column shows 0.
    std::printf("| %s | %.0f | %d | %.0f | %d | %.0f | %s | %d | %d | %s | %d |\n",
                TextManager::GetText(stage.Name).c_str(), bare.WaveCount / bare.Games, bare.Wins,
                bare.Wins > 0 ? bare.Lives / bare.Wins : 0, hundreds(bare),
                bare.Seconds / bare.Games / 60, MiddleWave(bare).c_str(), withMap.Wins,
                hundreds(withMap), MiddleWave(withMap).c_str(), oneKind.Wins);
}

void PrintExamHead()
{
    std::printf("| | games | buys to the end | stops in the middle | a person | keeps gold, middle "
                "game | worst | without the map |\n"
                "|-|-|-|-|-|-|-|-|\n");
}

void PrintExamRow(const StageData& stage, const Outcome& toTheEnd, const Outcome& stops,
                  const Outcome& person, const Outcome& withoutMap)
{
    // The purses are sorted in a copy, so that the last is the largest and fills the column
    // "worst". There must be at least one, or neither the middle nor the last exists.
    std::vector<double> purses = person.Purses;
    std::ranges::sort(purses);
    // The number of games comes from the first outcome alone, so the wins beside it compare only
    // if the others played as many.
    std::printf("| %s | %d | %d | %d | %d | %.0f | %.0f | %d |\n",
                TextManager::GetText(stage.Name).c_str(), toTheEnd.Games, toTheEnd.Wins, stops.Wins,
                person.Wins, purses[purses.size() / 2], purses.back(), withoutMap.Wins);
}

void PrintLimitHead()
{
    std::printf(
        "| | waves | health, percent | lost in wave | with the map: health | lost in wave |\n"
        "|-|-|-|-|-|-|\n");
}

void PrintLimitRow(const StageData& stage, float health, const Outcome& games, float healthWithMap,
                   const Outcome& gamesWithMap)
{
    constexpr int Hundred = 100;
    // The wave count is taken from the games without the map and stands for both halves of the
    // row.
    std::printf("| %s | %.0f | %.0f | %s | %.0f | %s |\n", TextManager::GetText(stage.Name).c_str(),
                games.WaveCount / games.Games, Hundred * health, MiddleWave(games).c_str(),
                Hundred * healthWithMap, MiddleWave(gamesWithMap).c_str());
}

void Print(const StageData& stage, Bot::Style style, const Outcome& outcome, bool showsTraps)
{
    // As a double, it keeps the averages from being cut to whole numbers and fits the %f formats
    // where the total is an integer.
    const double games = outcome.Games;
    // No line break here: PrintDefeats adds the lost waves and ends the line. Kills are raised to
    // at least 1, so a game without any shows a combo instead of dividing by zero; the price of
    // traps below is treated likewise.
    std::printf("%-22s %-8s won %d of %d  wave %4.1f of %4.1f  gold %6.0f earned %6.0f spent "
                "%6.0f left  lives %4.1f  exp %6.0f  %5.0f s  combo %.2f",
                stage.UniqueID.c_str(), style == Bot::Style::Pile ? "pile" : "combine",
                outcome.Wins, outcome.Games, outcome.Waves / games, outcome.WaveCount / games,
                outcome.GoldEarned / games, outcome.GoldSpent / games, outcome.GoldLeft / games,
                outcome.Lives / games, outcome.Experience / games, outcome.Seconds / games,
                outcome.Combo / std::max(outcome.Kills, 1));
    PrintDefeats(outcome);
    if (showsTraps)
        for (const auto& [type, kind] : outcome.Traps)
            std::printf("    %-20s %5.1f built for %6.0f gold  %6.1f kills  %7.0f damage  earned "
                        "%6.0f = %4.2f for each gold\n",
                        std::string(NameOf(type)).c_str(), kind.Count / games, kind.Price / games,
                        kind.Kills / games, kind.Damage / games, kind.Gold / games,
                        kind.Gold / std::max(kind.Price, 1.0));
    if (showsTraps)
        PrintThrough(outcome);
    // Goes out as it is, so a percent sign in the map isn't taken for a format.
    std::fputs(outcome.Map.c_str(), stdout);
    // Whoever follows a long series of games sees each result at once, even through a pipe.
    std::fflush(stdout);
}
