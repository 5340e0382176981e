/*
 * Turns a difficulty, a seed and modifiers into a finished level. Choose draws size and counts
 * once, then TryToGenerate builds a map from nothing until an attempt succeeds. One stream of
 * chance runs through all attempts, so each goes on where the last stopped and the seed still
 * decides the result. What doesn't depend on the ground, such as starting gold and creatures, is
 * added after success.
 */
#include "battle/level/labyrinth/Map.h"

#include "battle/level/LevelCheck.h"
#include "battle/level/labyrinth/RoomGrowth.h"
#include "data/Creatures.h"
#include "engine/core/Contains.h"

#include <algorithm>
#include <cmath>

namespace
{
// How large a labyrinth is, and how much of everything it gets.
struct Settings
{
    // Most counts are wishes, and what finds no place is left out. A missing tomb or vault,
    // however, fails the whole attempt.
    int Width = 0, Height = 0;
    int Bedrock = 0, Tunnels = 0, Entrances = 1, Portals = 1, Tracks = 0;
    int Orbs = 0, Tombs = 0, Treasures = 0, Vaults = 0, UnitGroups = 0, Spikes = 0, Barricades = 0;
    int Doors = 0, BreakingWalls = 0, Abysses = 0, BreakingFloors = 0;
};

// Rounds to the nearest number, so with a most of 3 the answers run from 0 to 3, where 0 and 3
// have just half a step each.
int Drawn(Random& random, float most)
{
    return static_cast<int>(std::nearbyint(random.Range(0, most)));
}

// Each kind takes what it needs from one budget. Whoever wants more than is left gets the rest, and
// those behind get nothing.
void ShareOut(Settings& map, int difficulty, int budget, Random& random)
{
    const auto df = static_cast<float>(difficulty);
    const auto take = [&](float most, int* count) {
        // With a budget of 2 and 3 wanted, the count becomes 2 and the budget -1, so the answer is
        // false and ShareOut ends. Without a count the budget is spent on nothing, which leaves
        // less for those behind.
        const int wanted = Drawn(random, most);
        if (count)
            *count = std::min(wanted, budget);
        budget -= wanted;
        return budget >= 0;
    };
    if (difficulty >= 2 && budget >= 1 && random.PercentUpTo(29) && !take(3, &map.Orbs))
        return;
    // Room that is left free on harder stages.
    if (difficulty >= 5 && budget >= 1 && random.PercentUpTo(39) &&
        !take(df * 0.2f + 1.5f, nullptr))
        return;
    if (difficulty >= 3 && budget >= 1 && !take(df * 0.2f + 1.5f, nullptr))
        return;
    if (difficulty >= 2 && budget >= 1 && random.PercentUpTo(9) && !take(df * 0.1f + 1, &map.Tombs))
        return;
    if (difficulty >= 2 && budget >= 1 && random.PercentUpTo(29))
        take(df * 0.1f + 1, &map.Treasures);
}

Settings Choose(int difficulty, const OrderedMap<std::string, float>& modifiers, Random& random)
{
    constexpr int Smallest = 5, MostWidth = 40, MostHeight = 30, TilesPerThing = 60, MostTracks = 6;
    const auto modifier = [&](std::string_view name) {
        const float* value = modifiers.Find(name);
        constexpr float Most = 1000; // beyond which nothing has room anyway
        // Clamped before the cast, as a float beyond the range of int has no defined result.
        // Fractions are cut off, so 2.7 counts as 2; a missing or infinite value counts as 0.
        return value && std::isfinite(*value) ? static_cast<int>(std::clamp(*value, -Most, Most))
                                              : 0;
    };
    const auto df = static_cast<float>(difficulty);

    Settings map;
    map.Width = random.Next(17, 23);
    map.Width = std::min(map.Width + static_cast<int>(random.Range(0, df * 0.5f)), MostWidth);
    map.Height = random.Next(15, 19);
    map.Height = std::min(map.Height + static_cast<int>(random.Range(0, df * 0.4f)), MostHeight);
    if (modifiers.Contains("MapWidth"))
        map.Width = std::clamp(modifier("MapWidth"), Smallest, MostWidth);
    if (modifiers.Contains("MapHeight"))
        map.Height = std::clamp(modifier("MapHeight"), Smallest, MostHeight);

    const int tiles = map.Width * map.Height;
    const auto area = static_cast<float>(tiles);
    // The last part shrinks with difficulty: 11 at 0, but 1 at 10.
    map.Bedrock =
        Drawn(random, area * 0.005f + 2) + 1 + static_cast<int>(std::nearbyint(11 / (df + 1)));
    map.Tunnels = Drawn(random, area * 0.01f + 3) + 3;
    // The condition in brackets adds 0 or 1, so there are two entrances, or three from difficulty
    // 10 and 300 tiles on.
    if (difficulty >= 3 && tiles >= 250 && random.PercentUpTo(39))
        map.Entrances = 2 + (difficulty >= 10 && tiles >= 300 && random.Next(100) < 50);
    // One portal or none. A value of 0.5 is cut to 0 and so leaves the portal in place.
    map.Portals = modifier("isPortalless") == 0;
    if (random.PercentUpTo(79))
        map.Tracks = std::min(Drawn(random, area * 0.005f), MostTracks);
    ShareOut(map, difficulty, tiles / TilesPerThing, random);
    map.UnitGroups = Drawn(random, area * 0.01f + 1);
    map.Spikes = Drawn(random, area * 0.005f + 3);
    map.Doors = Drawn(random, area * 0.01f + 2);
    map.BreakingWalls = Drawn(random, area * 0.003f + 2);
    map.Abysses = Drawn(random, area * 0.004f + 2);
    map.BreakingFloors = Drawn(random, area * 0.004f + 2);

    if (modifier("NoDestructibleFloor") != 0)
        map.BreakingFloors = 0;
    // Modifiers are added after the draws, so they leave the stream as it is, and MostTracks
    // doesn't limit them. A negative sum means none, because the loops that use these counts run
    // while they are above zero.
    map.Tracks += modifier("AdditionalTrack");
    map.Treasures += modifier("AdditionalTreasure");
    map.Abysses += modifier("AdditionalAbyss");
    map.Doors += modifier("AdditionalDoor");
    map.Barricades = modifier("AdditionalBarricade");
    map.Tombs += modifier("AdditionalTomb");
    map.Vaults = modifier("AdditionalVault");
    map.UnitGroups += modifier("AdditionalUnitGroups");
    return map;
}

bool CreateTomb(Map& map, int routeCount, Random& random)
{
    constexpr std::array Inhabitants = {UnitType::Peasant, UnitType::Adventurer, UnitType::Warrior,
                                        UnitType::Thief, UnitType::Knight};
    DecorationData* tomb = map.CreateLargeThing("Tomb", random);
    if (!tomb)
        return false;
    tomb->UnitType = random.Item(Inhabitants);
    tomb->SpawnerInterval = random.Range(0.1f, 0.3f); // seconds
    tomb->SpawnerUnitCount = random.Next(1, 6) * 10;
    // The level gets one route per entrance, so the index must stay below their number.
    tomb->SpawnerRouteIndex = random.Next(routeCount);
    return true;
}

template <class F> void Repeat(int count, F what)
{
    while (count-- > 0)
        what();
}

// One attempt; none: it has failed.
std::optional<FieldData> TryToGenerate(const Settings& wanted, Random& random)
{
    constexpr int Border = 4;
    Map map(wanted.Width, wanted.Height);
    Repeat(wanted.Bedrock, [&] { map.CreateBedrockZone(random.Next(1, 10), random); });
    RoomGrowth rooms(map, random, wanted.Tunnels);
    if (!rooms.Run(wanted.Entrances, wanted.Portals))
        return std::nullopt;

    // Zones come before the crop, which keeps every sign but rock, and before things, which look
    // for plain floor.
    Repeat(wanted.Abysses, [&] { map.CreateAbyss(random.Next(5, 20), random); });
    Repeat(wanted.BreakingFloors,
           [&] { map.CreateDestructibleFloorZone(random.Next(5, 10), random); });
    Repeat(wanted.BreakingWalls,
           [&] { map.CreateDestructiveWallZone(random.Next(5, 20), random); });
    // Must come before the first thing is placed, because cropping moves the ground but not the
    // coordinates of things.
    map.RemoveEmptyArea();
    Repeat(wanted.Treasures, [&] { map.CreateThing("Treasure", random); });
    Repeat(wanted.Orbs, [&] { map.CreateThing("Orb", random); });
    for (int tombs = wanted.Tombs; tombs > 0; --tombs)
        if (!CreateTomb(map, rooms.EntranceCount(), random))
            return std::nullopt;
    for (int vaults = wanted.Vaults; vaults > 0; --vaults)
        if (!map.CreateLargeThing("Vault", random))
            return std::nullopt;
    Repeat(wanted.Tracks, [&] { map.CreateMinecartTrack(random); });
    Repeat(wanted.Spikes, [&] { map.CreatePrebuiltFloorTrap(TrapType::Spike, random); });
    Repeat(wanted.Barricades, [&] { map.CreatePrebuiltFloorTrap(TrapType::Barricade, random); });
    Repeat(wanted.UnitGroups, [&] { map.CreateUnitGroup(random); });
    // Asked after pits, which can cut a way, and after large things, which clear walls and can
    // shorten one.
    if (!map.HasGoodWays())
        return std::nullopt;
    if (wanted.Portals == 0)
        map.RemoveTilesUnreachableFromEntrances();
    // Doors come after the unreachable floor is filled, so none is set there, and before the
    // torches, which need plain floor and unbroken wall.
    map.CreateRandomDoor(wanted.Doors, random);
    map.HangTorches();
    map.WrapWithWalls(Border);
    return map.GetFieldData(rooms.EntranceCount(), random);
}
} // namespace

FieldData Map::GenerateRandomMap(int difficulty, std::int32_t seed,
                                 const OrderedMap<std::string, float>& modifiers)
{
    constexpr int MostAttempts = 500; // one seed in thirty needs more than fifty
    constexpr int Patience = 150;     // attempts, until there is one gate less
    Random random(seed);
    Settings settings = Choose(difficulty, modifiers, random);
    for (int attempt = 1; attempt <= MostAttempts; ++attempt)
    {
        // With three entrances, attempt 150 goes on with two and attempt 300 with one.
        if (attempt % Patience == 0 && settings.Entrances > 1)
            --settings.Entrances;
        auto level = TryToGenerate(settings, random);
        if (!level)
            continue;
        if (const float* gold = modifiers.Find("AdditionalStartingGold"))
            level->StartGold += static_cast<int>(*gold);
        level->EnemyBaseLevel = difficulty;
        // Takes the seed itself, not the running stream, so the kinds are the same however many
        // attempts were needed.
        level->AllowedUnitTypes = GenerateAllowedUnitTypes(static_cast<float>(difficulty), seed);
        // Somebody who digs, where there is a wall to dig through.
        const auto hasBreakingWalls = [](const std::string& row) { return ::Contains(row, '@'); };
        if (std::ranges::any_of(level->Field, hasBreakingWalls))
            level->AllowedUnitTypes->push_back(UnitType::Digger);
        // Whatever this throws leaves the method at once, without another attempt.
        CheckLevel(*level);
        return *std::move(level);
    }
    throw LevelError("no labyrinth could be made of this seed");
}
