/*
 * Turns the spawns of a wave into tooltip text: first the routes in use, then for each route a
 * tally of enemies by type, then lines with their names and counts. The long form keeps the
 * level's own enemies apart from those added by effects and goes on with unit levels, wrath, early
 * calling and expansion; the short one adds both kinds together. Battle, field and spawner are
 * fetched as singletons, and where one is null its part of the text is left out.
 */
#include "ui/tooltips/WaveTooltip.h"

#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/grid/Field.h"
#include "battle/pathfinding/PathfindingManager.h"
#include "data/DataManager.h"
#include "data/levels/WaveData.h"
#include "data/texts/TextManager.h"
#include "data/units/EnemyData.h"
#include "engine/core/Contains.h"
#include "ui/tooltips/texts/StatTexts.h"
#include "ui/tooltips/texts/Writing.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

namespace
{
using Tally = std::map<UnitType, int>; // in the order of the kinds

// All ways on which somebody comes, in order; only some of them lead to a portal.
std::set<int> RoutesOf(const WaveData& wave)
{
    std::set<int> routes;
    // A list of routes takes the place of the single one. The set drops repeats, so two spawns on
    // route 3 still make one block.
    for (const SpawnData& spawn : wave.Spawns)
        for (const int route : spawn.Routes.value_or(std::vector{spawn.Route}))
            routes.insert(route);
    return routes;
}

// Has to choose between Routes and Route just as RoutesOf does, or a route would be listed whose
// enemies Count doesn't find.
bool TakesRoute(const SpawnData& spawn, int route)
{
    return spawn.Routes ? Contains(*spawn.Routes, route) : spawn.Route == route;
}

enum class Whose { OfTheLevel, Added, All };

// A spawn with several routes counts in full on each of them, and one with several types in full
// for each type: two types and a ReleaseCount of 5 put 5 on both.
Tally Count(const WaveData& wave, int route, Whose whose)
{
    Tally tally;
    for (const SpawnData& spawn : wave.Spawns)
    {
        if (!TakesRoute(spawn, route) ||
            (whose != Whose::All && spawn.IsSpawnAddedByEffects != (whose == Whose::Added)))
            continue;
        if (spawn.Types)
            for (const UnitType type : *spawn.Types)
                tally[type] += spawn.ReleaseCount();
        else
            tally[spawn.Type] += spawn.ReleaseCount();
    }
    return tally;
}

std::string DescribeWay(int route)
{
    const Field* field = Field::Instance();
    const RouteInfo* info = field ? field->GetRouteInfo(route) : nullptr;
    // Without a field or a known route there is no heading, and the enemies are listed bare.
    if (!info)
        return {};
    if (route == PathfindingManager::SPECIAL_BUILDING)
        return Format("^CFF8173FF{0} › {1}\n", Text("@UI_Entrance"),
                      Text("@UI_Decoration_Building_Player"));
    return Format(
        "^CFF8173FF{0} › {1}\n",
        TextManager::Format("@UI_EntranceNumber", field->RoutePointIndex(info->StartPointID)),
        TextManager::Format("@UI_PortalNumber", field->RoutePointIndex(info->FinishPointID)));
}

std::string Describe(const Tally& tally, std::string_view color, std::string_view soft)
{
    std::string text;
    // Types without enemy data are passed over, so a tally that isn't empty can still give no
    // text.
    for (const auto& [type, count] : tally)
        if (const EnemyData* enemy = DataManager::GetEnemyData(type))
            text += Format("{0}{1} {2}× {0}{3}\n", color, TextManager::GetText(enemy->Name[0]),
                           soft, count);
    return text;
}

// Text of nothing but line ends is emptied too: find_last_not_of gives npos then, and npos + 1
// wraps round to 0.
void TrimEnd(std::string& text) { text.erase(text.find_last_not_of('\n') + 1); }

std::string TitleOf(const WaveData& wave, int number)
{
    return wave.IsBossWave() ? Text("@UI_BossWave") : TextManager::Format("@UI_WaveNumber", number);
}

std::string DescribeWrath(const GameManager& battle)
{
    const int level = battle.WrathLevel();
    if (level < 1)
        return {};
    std::string text =
        "^CFF8173FF" + TextManager::Format("@UI_Wrath_Level", level) + "^CCFC3E6FF\n";
    float more = 0;
    for (const GameManager::WrathMod& mod : GameManager::GetWrathDifficultyMods(level))
    {
        text += StatTexts::GetDifficultyModifierDesc(mod.Stat, false, mod.Value) + "\n";
        more += mod.MoreEXP;
    }
    // Rounded before the cast, which would cut: a float sum a hair below 0.15 is to read 15, not
    // 14.
    const int percent = static_cast<int>(std::nearbyint(more * 100));
    return text + "^CFFCF5CFF" + TextManager::Format("@UI_Wrath_XPIncrease", percent) + "\n";
}

std::string DescribeExpansion(int number)
{
    const SpawnManager* spawner = SpawnManager::Instance();
    // From the number the player sees back to the spawner's own index: with an offset of 10, wave
    // 13 is index 2.
    return spawner && spawner->GrowsLair(number - 1 - spawner->WaveOffset())
               ? "\n^CFFCF5CFF" + Text("@UI_Roguelike_ExpansionWaveNotice")
               : std::string();
}

} // namespace

TooltipText WaveTooltip::Of(const WaveData& wave, int number)
{
    std::string text;
    for (const int route : RoutesOf(wave))
    {
        const Tally own = Count(wave, route, Whose::OfTheLevel);
        const Tally added = Count(wave, route, Whose::Added);
        if (!own.empty())
            text += DescribeWay(route);
        text +=
            Describe(own, "^CFFF3DCFF", "^CA89DC2FF") + Describe(added, "^C9FE56EFF", "^C6FA54EFF");
    }
    text += "\n";
    if (wave.AdditionalUnitLevel > 0)
        text +=
            "^C8FC2FFFF" +
            TextManager::Format("@UI_RuneDifficultyMod_UnitLevel_Bonus", wave.AdditionalUnitLevel) +
            "\n\n";
    if (const GameManager* battle = GameManager::Instance())
    {
        text += DescribeWrath(*battle);
        if (const SpawnManager* spawner = SpawnManager::Instance();
            battle->IsStarted() && spawner && spawner->IsCallable())
        {
            // What came before may end in one line end or two; cut first, the gap below is always
            // one blank line.
            TrimEnd(text);
            // The number shown for the wave after the current one. With CurrentWave at 3 and no
            // offset that is 5: the tooltip of wave 7 speaks of calling 5 to 7, that of wave 5 of
            // calling this one now.
            const int next = spawner->CurrentWave() + 2 + spawner->WaveOffset();
            text += "\n\n^CFFCF5CFF" +
                    (number > next ? TextManager::Format("@UI_CallWavesUntilThis", next, number)
                                   : Text("@UI_CallThisWaveNow_Mobile"));
        }
    }
    // Takes away the blank line added after the enemies when nothing followed it. The expansion
    // notice comes later because it brings its own line end.
    TrimEnd(text);
    return {TitleOf(wave, number), text + DescribeExpansion(number), {}};
}

TooltipText WaveTooltip::ShortOf(const WaveData& wave, int number)
{
    std::string text;
    for (const int route : RoutesOf(wave))
        if (const Tally tally = Count(wave, route, Whose::All); !tally.empty())
            text += DescribeWay(route) + Describe(tally, "^CFFF3DCFF", "^CA89DC2FF");
    TrimEnd(text);
    std::string title = TitleOf(wave, number);
    // The total goes behind a wave number, so not behind the boss title, which has none, nor in
    // endless mode.
    if (const SpawnManager* spawner = SpawnManager::Instance();
        spawner && !spawner->IsEndlessMode() && !wave.IsBossWave())
        title += Format("/{0}", spawner->WaveCount());
    return {std::move(title), std::move(text), {}};
}
