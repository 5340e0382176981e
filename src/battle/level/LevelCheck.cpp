/*
 * Examines the records of a level, a room or a set of waves and makes them fit for a battle,
 * changing them in place. There are three answers to a fault: Refuse throws and ends the check,
 * LeaveOut drops an entry from its list, and Settle puts a default for a value without a name; the
 * last two leave a remark. CheckLevel and CheckRoom share most steps, but a room needs no goal and
 * no routes. The order of the steps counts: the ground is measured first because places are
 * compared with it, routes come before the spawners that name them, and platforms before their
 * traps.
 */
#include "battle/level/LevelCheck.h"

#include "battle/control/PrefabManager.h"
#include "battle/level/LevelRemarks.h"
#include "battle/pathfinding/PathfindingManager.h"
#include "battle/units/Unit.h"
#include "data/DataManager.h"
#include "data/TextKeys.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"
#include "engine/core/ParseNumber.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Collection.h"

#include <algorithm>

namespace
{
constexpr int MostColumns = 256; // a cell's key has 8 bits for its column
constexpr int MostRows = 256;
constexpr int MostRoutes = 100; // from here, ways to walls, barricades and buildings are numbered
constexpr int MostWaves = 1000; // more would take days to play and minutes to make up
// For all platforms of a level together.
constexpr int MostMovingTiles = 20000;
// For one group of a wave; CheckWaves cuts its Count down to this before CheckCrowd multiplies it.
constexpr int MostReleases = 10000;
constexpr std::int64_t MostOfAWave = 3000; // creatures: no machine can move more

// Never returns, so the code after a test that refuses can rely on what was tested.
template <class... Parts>
[[noreturn]] void Refuse(fmt::format_string<Parts...> sentence, const Parts&... parts)
{
    if constexpr (sizeof...(Parts) > 0)
        throw LevelError(sentence, parts...);
    else
        throw LevelError(LevelWords::Fill(sentence));
}

// A number in a file may name no value at all.
template <class T> bool IsOneOf(T value)
{
    // "Count" is the number of values in an enumeration and not one of them, although it has a
    // name.
    const std::string_view name = NameOf(value);
    return !name.empty() && name != "Count";
}

template <class T> void Settle(T& value, T otherwise, const char* what)
{
    // The default passes without being looked up. This matters where it is Count, as for totems,
    // which IsOneOf would turn down.
    if (value == otherwise || IsOneOf(value))
        return;
    LevelRemarks::Add("there is no {} {}, it becomes {}", what, static_cast<int>(value),
                      NameOf(otherwise));
    // Only after the remark, which still needs the old number.
    value = otherwise;
}

// Takes out of a list what a question finds a fault with; it answers none or the fault.
template <class T, class F> void LeaveOut(std::vector<T>& list, const char* what, F faultOf)
{
    if (std::ssize(list) > MostThings)
        Refuse("there are {} entries of the kind '{}', and {} are the most", list.size(), what,
               MostThings);
    // Counts the entries as they were given, from 1: if the first of three is dropped, the third
    // is still called 3 in its remark.
    int number = 0;
    std::erase_if(list, [&](T& record) {
        ++number;
        // faultOf is asked once for each entry and may change it. CheckPlatforms and CheckWaves
        // make use of that.
        const char* fault = faultOf(record);
        if (fault)
            LevelRemarks::Add("{} {} is left out: {}", what, number, fault);
        return fault != nullptr;
    });
}

// ----------------------------------------------------------------------------------- the ground

// Rows are counted as they are drawn, from the top and from 1.
void CheckSize(const std::vector<std::string>& rows, const FieldData& level, const char* what)
{
    // The number of rows comes first, the length of each row after it, so a table that passes can
    // be read with any row and column of the ground.
    if (std::ssize(rows) != level.Height())
        Refuse("{} has {} rows, the ground has {}", what, rows.size(), level.Height());
    for (std::size_t row = 0; row < rows.size(); ++row)
        if (std::ssize(rows[row]) != level.Width())
            Refuse("row {} of {} is {} tiles long, the ground is {} wide", row + 1, what,
                   rows[row].size(), level.Width());
}

void CheckGround(const FieldData& level)
{
    if (level.Width() == 0)
        Refuse("the ground has no tiles");
    if (level.Width() > MostColumns)
        Refuse("the ground is {} tiles wide, and {} are the most", level.Width(), MostColumns);
    if (level.Height() > MostRows)
        Refuse("the ground is {} tiles high, and {} are the most", level.Height(), MostRows);
    // Holds the ground to its own measures, so that every row is really as wide as Width says.
    CheckSize(level.Field, level, "the ground");
    for (std::size_t row = 0; row < level.Field.size(); ++row)
    {
        const auto& tiles = level.Field[row];
        // Letters of entrances pass in both cases, and CarriesPoint looks for both.
        const auto place = tiles.find_first_not_of("0123456789ABCDEFabcdef#@+-W{M}S^V<>");
        if (place != tiles.npos)
            Refuse("row {}, column {} of the ground holds '{}', which is no tile", row + 1,
                   place + 1, fmt::string_view(&tiles[place], 1));
    }
}

// Another one takes its place.
void CheckTilesets(const FieldData& level)
{
    // This only leaves remarks; the names in the level stay as they are. The wanted name is put in
    // lower case before it is looked up, the known ones are taken as they come.
    const std::vector<std::string> known = DataManager::GetTilesetNames();
    std::vector<std::string> wanted = level.AdditionalTilesets;
    wanted.push_back(level.Tileset);
    for (const std::string& name : wanted)
        if (!Contains(known, InLowerCase(name)))
            LevelRemarks::Add("there is no tileset '{}'", name);
}

void CheckOverlay(const FieldData& level)
{
    // Without further tilesets the overlay is not examined at all.
    const auto& rows = level.AdditionalTilesetOverlayField;
    if (rows.empty() || level.AdditionalTilesets.empty())
        return;
    CheckSize(rows, level, "the tileset layer");
    // With two additional tilesets '0', '1' and '2' pass and '3' is refused. Signs that are no
    // digits fall outside 0 to 9 after the subtraction, so the same test catches them.
    for (std::size_t row = 0; row < rows.size(); ++row)
        for (std::size_t column = 0; column < rows[row].size(); ++column)
            if (const int tileset = rows[row][column] - '0';
                tileset < 0 || tileset > 9 || tileset > std::ssize(level.AdditionalTilesets))
                Refuse("row {}, column {} of the tileset layer asks for tileset '{}', and there "
                       "are {}",
                       row + 1, column + 1, rows[row][column], level.AdditionalTilesets.size());
}

void CheckWeights(const FieldData& level)
{
    const int count = static_cast<int>(level.Weights.Size());
    if (count > FieldData::MaxWeights)
        Refuse("there are path weights for {} checkpoints, and {} are the most", count,
               FieldData::MaxWeights);
    // Asking for each number below the count is enough: if 3 tables are numbered 0, 1 and 5,
    // number 2 is missing.
    for (int checkpoint = 0; checkpoint < count; ++checkpoint)
    {
        const auto* rows = level.Weights.Find(checkpoint);
        if (!rows)
            Refuse("the path weights must be numbered from 0 on, and number {} is missing",
                   checkpoint);
        CheckSize(*rows, level, "a table of path weights");
    }
}

// ------------------------------------------------------------------------------------- the ways

// "A" is 10; -1: it is no hexadecimal digit.
int PointOf(std::string_view id) { return ParseNumber<int>(id, 16).value_or(-1); }

bool Carries(const FieldData& level, std::string_view signs)
{
    return std::any_of(level.Field.begin(), level.Field.end(), [&](const std::string& row) {
        return row.find_first_of(signs) != row.npos;
    });
}

bool CarriesPoint(const FieldData& level, int point)
{
    // The point is used as an index, so it must be 0 to 15. The callers compare it with the range
    // of entrances or portals first.
    const char signs[] = {"0123456789ABCDEF"[point], "0123456789abcdef"[point]};
    return Carries(level, {signs, 2});
}

// None, or why nobody can walk this way. A finish point that no tile carries is one for the player
// to build, unless the level lists those itself.
const char* FaultOf(const std::vector<std::string>& route, const FieldData& level)
{
    // Two ids are an entrance and a finish point, a third one between them is a checkpoint. That
    // one is not judged here, because CheckRoutes can take it out and keep the way.
    if (route.empty() || route.size() > 3)
        return "it needs an entrance and a finish point";
    const int start = PointOf(route.front());
    if (start < 10 || start > 15)
        return "it does not begin at an entrance, A to F";
    if (!CarriesPoint(level, start))
        return "its entrance is not on the map";
    // An entrance alone is a way to the building that '+' marks on the ground.
    if (route.size() == 1)
        return Carries(level, "+") ? nullptr : "it leads nowhere";
    const int finish = PointOf(route.back());
    if (finish < 7 || finish > 9)
        return "it does not end at a portal, 7 to 9";
    if (!CarriesPoint(level, finish) && level.InstallablePortals &&
        std::none_of(level.InstallablePortals->begin(), level.InstallablePortals->end(),
                     [&](const auto& portal) { return portal.Index == std::to_string(finish); }))
        return "its portal is not on the map";
    return nullptr;
}

// Waves and spawners name ways by their number, so a wrong one gives its place to a good one.
void CheckRoutes(FieldData& level)
{
    if (!Carries(level, "ABCDEFabcdef"))
        Refuse("there is no entrance on the map");
    if (std::ssize(level.Routes) > MostRoutes)
        Refuse("there are {} routes, and {} are the most", level.Routes.size(), MostRoutes);

    // The first route without a fault, which later stands in for the faulty ones.
    const std::vector<std::string>* good = nullptr;
    for (const auto& route : level.Routes)
        if (!good && !FaultOf(route, level))
            good = &route;
    if (!good)
    {
        // With both buildings on the map no route to a portal is needed.
        if (Carries(level, "+") && Carries(level, "-"))
        {
            level.Routes.clear(); // they march from building to building
            return;
        }
        if (!Carries(level, "789"))
            Refuse("there is no portal on the map");
        // None of the routes is good at this point, so FaultOf gives a text here and not null.
        const char* fault =
            level.Routes.empty() ? "none is given" : FaultOf(level.Routes[0], level);
        Refuse("no route leads from an entrance to a portal: {}", fault);
    }

    const auto substitute = *good;
    int number = 0;
    for (auto& route : level.Routes)
    {
        ++number;
        if (const int finish = PointOf(route.back()); // the first portal is 9
            finish >= 7 && finish <= 9 && Carries(level, "789") && !CarriesPoint(level, finish))
            LevelRemarks::Add("route {} leads to portal {}, which the player has to place", number,
                              10 - finish);
        if (const char* fault = FaultOf(route, level))
        {
            LevelRemarks::Add("route {} is replaced by another: {}", number, fault);
            route = substitute;
        }
        else if (route.size() == 3 &&
                 (PointOf(route[1]) < 0 || PointOf(route[1]) >= FieldData::MaxWeights))
        {
            // Only the checkpoint goes: a route of A, an unknown id and 9 becomes A and 9, and
            // keeps its number.
            LevelRemarks::Add("route {} has no checkpoint '{}' to go by", number, route[1]);
            route.erase(route.begin() + 1);
        }
    }
}

// --------------------------------------------------------------------------- what stands on tiles

constexpr const char* Outside = "it lies outside the map";

void CheckPlatforms(FieldData& level)
{
    // Traps know their platform by its number.
    std::vector<int> newNumbers{0};
    // newNumbers leads from the old number of a platform to its new one, with 0 for the ground. If
    // the second of three is dropped it holds 0, 1, -1, 2, and a trap on platform 3 moves to
    // number 2.
    int kept = 0, tiles = 0;
    LeaveOut(level.MovingPlatformDatas, "moving platform", [&](MovingPlatformData& platform) {
        const char* fault = nullptr;
        // The tests build on each other: rows must be equal before the width means anything, and
        // sizes are compared with the map before they are multiplied. Only a platform that passes
        // the rest is added to tiles. The sum is not taken back, so once it is over the limit,
        // later platforms that get this far are refused as well.
        const int width = platform.Width(), height = platform.Height();
        if (width == 0 || std::any_of(platform.Terrain.begin(), platform.Terrain.end(),
                                      [&](auto& row) { return std::ssize(row) != width; }))
            fault = "its rows are empty or of different length";
        else if (!level.Contains(platform.Row, platform.Col))
            fault = Outside;
        else if (width > level.Width() || height > level.Height())
            fault = "it is larger than the map";
        else if (platform.RouteH.size() != platform.RouteV.size())
            fault = "its route has steps that are only half told";
        else if ((tiles += width * height) > MostMovingTiles)
            fault = "too much moves already";
        // Has to run for refused platforms too, or the numbers of those behind them would slip.
        newNumbers.push_back(fault ? -1 : ++kept);
        return fault;
    });

    // The number is tested before it is used as an index. A trap with a wrong one, or on a
    // platform that was dropped, gets -1, and CheckTraps leaves it out.
    for (auto& trap : level.PrebuiltTrapDatas)
        if (trap.FieldIndex < 0 || trap.FieldIndex >= std::ssize(newNumbers))
            trap.FieldIndex = -1;
        else
            trap.FieldIndex = newNumbers[trap.FieldIndex];
}

void CheckTraps(FieldData& level)
{
    LeaveOut(level.PrebuiltTrapDatas, "trap", [&](PrebuiltTrapData& trap) -> const char* {
        if (!IsOneOf(trap.Type))
            return "there is no such trap";
        if (trap.FieldIndex < 0)
            return "there is no such moving platform";
        // On the ground the place counts from the corner of the map; on a platform it counts from
        // the platform, so it is compared with the platform's size below.
        if (trap.FieldIndex == 0 && !level.Contains(trap.Row, trap.Col))
            return Outside;
        if (trap.FieldIndex > 0)
        {
            // Numbers start at 1, the list at 0. CheckPlatforms must have run before, since it
            // makes the numbers fit the shortened list.
            const auto& platform = level.MovingPlatformDatas[trap.FieldIndex - 1];
            if (trap.Row < 0 || trap.Row >= platform.Height() || trap.Col < 0 ||
                trap.Col >= platform.Width())
                return "it lies beside its moving platform";
        }
        return nullptr;
    });

    for (auto& trap : level.PrebuiltTrapDatas)
    {
        Settle(trap.Direction, Facing::Down, "direction");
        const TrapData* data = DataManager::GetTrapData(trap.Type);
        // Only traps with traits and without tiers of their own have something to look up here.
        if (!data || data->Tiers.Size() > 0 || data->Traits.Size() == 0)
            continue;
        // The limit is worked out anew in each round, so lowering the tier ends the loop. A trap
        // of tier 3 whose trait is missing at tier 2 drops to tier 1 and gets one remark.
        for (int tier = 1; tier <= std::min(trap.Tier, 3); ++tier)
            if (!data->GetTraitData(tier, trap.TraitIndex))
            {
                LevelRemarks::Add("the trap {} has no trait {} of tier {}, so it stands without",
                                  NameOf(trap.Type), trap.TraitIndex, tier);
                trap.Tier = tier - 1;
            }
    }
}

// Torches and obstacles come with the ground.
bool IsKnown(const std::string& thing)
{
    return thing == "Torch" || thing == "Obstacle" || PrefabManager::GetDecorationPrefab(thing);
}

// A picture that nobody has painted would be a bright square.
bool IsPainted(std::string_view picture)
{
    constexpr std::string_view Folder = "InGame/";
    // The folder may be written or left out: "InGame/Moss" and "Moss" ask for the same picture.
    if (picture.starts_with(Folder))
        picture.remove_prefix(Folder.size());
    return Collection::Get("InGame").IdOf(picture) >= 0;
}

bool IsObstacle(std::string_view type)
{
    // The lookup wants a source of random numbers. It gets one of its own with a fixed seed, as
    // only the existence of an obstacle matters here and not which one is drawn.
    Random any(0);
    return DataManager::GetObstacleData(type, any);
}

bool HasPitAt(const FieldData& level, const DecorationData& place)
{
    return std::ranges::any_of(level.SacrificialPitDatas, [&](const SacrificialPitData& pit) {
        // All four edges belong to the pit, so one from Left 2 to Right 4 covers three columns.
        return pit.Left <= place.Col && place.Col <= pit.Right && pit.Bottom <= place.Row &&
               place.Row <= pit.Top;
    });
}

void CheckDecorations(FieldData& level)
{
    // A list that is not there is left that way and not made empty.
    if (!level.Decorations)
        return;
    LeaveOut(*level.Decorations, "decoration", [&](DecorationData& decoration) -> const char* {
        if (decoration.Type.empty())
            return "it does not say what it is";
        if (!level.Contains(decoration.Row, decoration.Col))
            return Outside;
        if (!IsOneOf(decoration.UnitType))
            return "there is no such creature";
        // Looks at the pits that are still in the level, which is why CheckRecords has to sort
        // those out first.
        if (decoration.Type == "SacrificalPitIndicator" && !HasPitAt(level, decoration))
            return "there is no pit below it";
        if (decoration.Type == "FloorDecal" && !IsPainted(decoration.StringProperty))
            return "there is no such picture";
        if (decoration.Type == "Obstacle" && !IsObstacle(decoration.ObstacleType))
            return "there is no such thing";
        return nullptr;
    });
    // An unknown thing is only remarked on and stays in the list.
    for (const DecorationData& decoration : *level.Decorations)
        if (!IsKnown(decoration.Type))
            LevelRemarks::Add("there is no thing '{}'", decoration.Type);
    for (auto& decoration : *level.Decorations)
    {
        Settle(decoration.TotemType, TotemType::Count, "totem");
        Settle(decoration.UnlockConsumableTrapType, ConsumableTrapType::Count, "consumable");
        const int route = decoration.SpawnerRouteIndex;
        constexpr int ToPlayersStronghold = PathfindingManager::SPECIAL_BUILDING,
                      ToTheirs = ToPlayersStronghold + 1;
        // These two numbers stand for ways to buildings and lie outside the list of routes, so
        // they must be let through before the range is tested.
        if ((route == ToPlayersStronghold || route == ToTheirs) && Carries(level, "+"))
            continue;
        // With 3 routes, 0 to 2 are good, and 3 or -1 becomes 0. If the level has no routes, the
        // number is left alone.
        if (!level.Routes.empty() && (route < 0 || route >= std::ssize(level.Routes)))
        {
            LevelRemarks::Add("{} sends creatures on route {}, which is not there", decoration.Type,
                              decoration.SpawnerRouteIndex);
            decoration.SpawnerRouteIndex = 0;
        }
    }
}

// None, or why a wave can't be made of this kind.
const char* FaultOfVisitor(UnitType type)
{
    if (!IsOneOf(type))
        return "there is no such creature";
    // A creature without a prefab, or whose prefab has no Unit, is not held to be the player's and
    // passes.
    const Template* kind = PrefabManager::GetUnitPrefab(type);
    const auto* one = kind ? kind->Prototype().GetComponent<Unit>() : nullptr;
    return one && one->Side() == SideType::Player ? "it fights for the player" : nullptr;
}

void CheckRecords(FieldData& level)
{
    // Before the traps, which are given new platform numbers by it.
    CheckPlatforms(level);
    CheckTraps(level);
    LeaveOut(level.Rails, "rail", [&](RailData& rail) -> const char* {
        if (!IsOneOf(rail.Type))
            return "there is no such rail";
        return level.Contains(rail.StartRow, rail.StartCol) &&
                       level.Contains(rail.EndRow, rail.EndCol)
                   ? nullptr
                   : Outside;
    });
    LeaveOut(level.SacrificialPitDatas, "pit", [&](SacrificialPitData& pit) -> const char* {
        // With two opposite corners on the map and in the right order, the whole pit is on it.
        // HasPitAt needs that order, or no place would lie between the edges.
        return level.Contains(pit.Bottom, pit.Left) && level.Contains(pit.Top, pit.Right) &&
                       pit.Bottom <= pit.Top && pit.Left <= pit.Right
                   ? nullptr
                   : Outside;
    });
    CheckDecorations(level); // some belong to a pit
    LeaveOut(level.ManualSpawnItems, "creature to call", [](ManualSpawnItem& item) {
        return IsOneOf(item.Type) ? nullptr : "there is no such creature";
    });
    // A missing list is not the same as an empty one and stays missing.
    if (level.AllowedUnitTypes)
        LeaveOut(*level.AllowedUnitTypes, "allowed creature", FaultOfVisitor);
}

void CheckBuildable(FieldData& level)
{
    // Comes first because the steps below measure their tables against the width and height of the
    // ground.
    CheckGround(level);
    CheckTilesets(level);
    CheckOverlay(level);
    CheckWeights(level);
    if (level.InstallablePortals)
        LeaveOut(*level.InstallablePortals, "portal to build",
                 [&](InstallablePortalData& portal) -> const char* {
                     if (portal.Index != "7" && portal.Index != "8" && portal.Index != "9")
                         return "it serves no finish point, 7 to 9";
                     // The shorter side decides: on a map of 20 x 12, sizes from 1 to 12 pass.
                     if (portal.Size < 1 || portal.Size > std::min(level.Width(), level.Height()))
                         return "it does not fit on the map";
                     return nullptr;
                 });

    Settle(level.WeatherEffectType, WeatherEffectType::None, "weather");
    Settle(level.PitType, PitType::BlueWater, "pit");
    Settle(level.VictoryCondition, VictoryCondition::Defense, "goal");
    Settle(level.PathSmoothing, FieldData::SmoothingType::Normal, "smoothing");
    level.MaxWaveCount = std::clamp(level.MaxWaveCount, 0, MostWaves);
}

// Else the battle would be over as soon as it begins.
void CheckGoal(FieldData& level)
{
    // Kept for the remark, which names the old goal after the level has got the new one.
    const VictoryCondition goal = level.VictoryCondition;
    const int* gold = level.VictoryParameters.Find("gold");
    const int* time = level.VictoryParameters.Find("time");
    // Collecting gold needs an amount above 0; a time may be missing, but if there is one it must
    // be above 0 too. Destroying needs both buildings on the ground. Other goals need nothing
    // here.
    const bool hasAll =
        goal == VictoryCondition::CollectGold
            ? gold && *gold > 0 && (!time || *time > 0)
            : goal != VictoryCondition::Destroy || (Carries(level, "+") && Carries(level, "-"));
    if (hasAll)
        return;
    level.VictoryCondition = VictoryCondition::Defense;
    LevelRemarks::Add("the goal {} lacks what it needs, it becomes {}", NameOf(goal),
                      NameOf(level.VictoryCondition));
}
} // namespace

// The goal is judged after CheckBuildable, which may already have settled it. The records come
// after the routes, since spawners are compared with the final list.
void CheckLevel(FieldData& level)
{
    CheckBuildable(level);
    CheckGoal(level);
    CheckRoutes(level);
    CheckRecords(level);
}

// A room needs neither an entrance nor a portal, so its routes are not examined.
void CheckRoom(FieldData& room)
{
    CheckBuildable(room);
    CheckRecords(room);
}

static void CheckCrowd(const WaveData& wave)
{
    std::int64_t count = 0;
    // A group sends each of its types on each of its routes: 10 releases of 2 types on 3 routes
    // are 60 creatures. A list of types that has become empty makes it 0.
    for (const SpawnData& spawn : wave.Spawns)
        count += std::int64_t{spawn.ReleaseCount()} * (spawn.Types ? std::ssize(*spawn.Types) : 1) *
                 (spawn.Routes ? std::ssize(*spawn.Routes) : 1);
    if (count > MostOfAWave)
        Refuse("wave {} sends {} creatures, but no more than {} can come", wave.Wave, count,
               MostOfAWave);
}

void CheckWaves(StageWaveData& waves)
{
    waves.MaxWaveCount = std::clamp(waves.MaxWaveCount, 0, MostWaves);
    if (waves.AllowedUnitTypes)
        LeaveOut(*waves.AllowedUnitTypes, "allowed creature", FaultOfVisitor);
    if (!waves.Waves)
        return;
    for (auto& wave : *waves.Waves)
    {
        // An empty pointer is passed over and stays in the list.
        if (!wave)
            continue;
        // NoUnit is the default and passes, so a wave may do without a boss.
        Settle(wave->Boss, NoUnit, "boss");
        // In a group with a list, wrong creatures are taken out one by one and the group stays,
        // even if nothing is left. Its single Type is only judged when there is no list.
        LeaveOut(wave->Spawns, "group", [&](SpawnData& spawn) {
            spawn.Count = std::clamp(spawn.Count, 0, MostReleases);
            if (spawn.Types)
                LeaveOut(*spawn.Types, "creature", FaultOfVisitor);
            return spawn.Types ? nullptr : FaultOfVisitor(spawn.Type);
        });
        // Counts after the mending, so what was left out does not weigh against the limit.
        CheckCrowd(*wave);
        // The caches are made from the groups that remain: first that of each wave, and after the
        // loop the one for the whole stage. A change to the groups after this would not be in
        // them.
        wave->GenerateRouteCache();
    }
    waves.GenerateRouteCache();
}
