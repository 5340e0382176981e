/*
 * Prepares written waves for play by adding creatures, joining groups of the level, repairing
 * routes and shortening what lasts too long. MultiplySpawns works out extra creatures for each
 * wave, AddTo turns them into groups at the wave's end, and LimitLength then squeezes the groups
 * at that end first. The waves are changed in place, and the extra counts are matched to them by
 * position, so no wave may be inserted or removed in between. Whoever changes groups or intervals
 * must also reset OriginalWaveLength to -1 before the length is measured again.
 */
#include "battle/control/waves/AuthoredWaves.h"

#include "battle/control/waves/WaveGenerator.h"
#include "data/Creatures.h"
#include "data/units/EnemyData.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Contains.h"

#include <map>

namespace
{
// Only these kinds are multiplied: a larger factor brings no second boss and no more of the
// player's own.
bool ComesInNumbers(const EnemyData& kind)
{
    return kind.ComesInNumbers && !kind.IsBoss() && !kind.IsPlayersOwn;
}

// A list of types replaces the single type, even if the list is empty.
std::vector<UnitType> TypesOf(const SpawnData& group)
{
    return group.Types.value_or(std::vector{group.Type});
}

// Empty places are skipped but still counted, so the index fits tables that are as long as Waves.
template <class F> void ForEachWave(const StageWaveData& waves, F visit)
{
    if (waves.Waves)
        for (std::size_t i = 0; i < waves.Waves->size(); ++i)
            if ((*waves.Waves)[i])
                visit(*(*waves.Waves)[i], i);
}
} // namespace

// A group counts in full on each of its routes: 5 on route 0 and 3 on routes 0 and 1 make 8
// against 3. On a tie the route that comes first in the map wins. The fallback is returned only
// when there are no routes to count, since even a count of 0 beats the starting -1.
int BusiestRoute(const std::vector<SpawnData>& groups, int otherwise)
{
    OrderedMap<int, int> counts;
    for (const SpawnData& group : groups)
        for (int route : group.Routes.value_or(std::vector{group.Route}))
            counts[route] += group.Count;
    int busiest = otherwise, most = -1;
    for (const auto& [route, count] : counts)
        if (count > most)
        {
            busiest = route;
            most = count;
        }
    return busiest;
}

std::vector<OrderedMap<UnitType, int>> AuthoredWaves::MultiplySpawns(const StageWaveData& waves,
                                                                     float factor)
{
    const float extra = factor - 1;
    // The result is empty here, not a list of empty waves, so callers must check the index against
    // its size.
    if (extra <= 0 || !waves.Waves)
        return {};
    std::vector<std::map<UnitType, int>> counts(waves.Waves->size());
    std::map<UnitType, int> totals;
    ForEachWave(waves, [&](const WaveData& wave, std::size_t index) {
        for (const SpawnData& group : wave.Spawns)
            for (UnitType type : TypesOf(group))
                if (ComesInNumbers(EnemyData::Of(type)))
                {
                    // Each route gets the whole release, so 4 creatures on two routes count as 8.
                    const int routes = group.Routes ? static_cast<int>(group.Routes->size()) : 1;
                    counts[index][type] += routes * group.ReleaseCount();
                    totals[type] += routes * group.ReleaseCount();
                }
    });

    std::vector<OrderedMap<UnitType, int>> added(waves.Waves->size());
    for (const auto& [type, total] : totals)
    {
        // The extra number is fixed for the whole stage first and then shared out by each wave's
        // part. With a factor of 1.5 and waves of 10, 6 and 4, the 10 extra become 5, 3 and 2.
        const int wanted = Round(extra * static_cast<float>(total));
        int given = 0, most = 0;
        std::size_t fullest = 0;
        for (std::size_t wave = 0; wave < counts.size(); ++wave)
        {
            const auto found = counts[wave].find(type);
            if (found == counts[wave].end())
                continue;
            const float share = static_cast<float>(found->second) / static_cast<float>(total);
            // Rounding up could hand out too many, so a wave gets no more than is left. Three
            // waves of 5 that share 5 extra get 2, 2 and 1.
            const int more = std::min(Round(share * static_cast<float>(wanted)), wanted - given);
            if (more > 0)
                added[wave][type] += more;
            given += std::max(more, 0);
            if (found->second > most)
            {
                most = found->second;
                fullest = wave;
            }
        }
        // Rounding down can leave some over, and the fullest wave takes them, the first one on a
        // tie. Waves of 4, 3 and 3 with one extra each round to 0, so the wave of 4 gets it.
        if (given < wanted && most > 0)
            added[fullest][type] += wanted - given;
    }
    return added;
}

static void AddTo(WaveData& wave, const OrderedMap<UnitType, MoreUnits>& more,
                  const WaveConditions& at)
{
    // The route is chosen anew for each group, with those just added counted in. Groups go to the
    // end because LimitLength looks for added ones there.
    for (const auto& [type, units] : more)
        wave.Spawns.push_back(
            MakeAdditionalGroup(type, units, BusiestRoute(wave.Spawns, at.MainRoute())));
}

void AuthoredWaves::Multiply(StageWaveData& waves, const WaveConditions& at)
{
    const auto multiplied = MultiplySpawns(waves, at.SpawnCountMultiplier);
    ForEachWave(waves, [&](WaveData& wave, std::size_t index) {
        // Without a factor above 1 the table is empty, and the waves stay as they are.
        if (index >= multiplied.size())
            return;
        OrderedMap<UnitType, MoreUnits> more;
        for (const auto& [type, count] : multiplied[index])
            more[type].Count = count;
        AddTo(wave, more, at);
        wave.OriginalWaveLength = -1;
    });
}

void AuthoredWaves::HurryAdded(StageWaveData& waves)
{
    ForEachWave(waves, [](WaveData& wave, std::size_t) {
        // LimitLength counts only added groups that stand together at the end. This moves them
        // there and keeps the order within both parts.
        const auto added = std::ranges::stable_partition(
            wave.Spawns, [](const SpawnData& group) { return !group.IsSpawnAddedByEffects; });
        float own = 0;
        for (auto group = wave.Spawns.begin(); group != added.begin(); ++group)
            own += group->Length();
        // The wave's own groups set the limit if they alone last longer: with 40 seconds of its
        // own it is held to 40, with 20 to the usual 32.
        if (!added.empty())
            LimitLength(wave, std::max(own, Longest));
    });
}

void AuthoredWaves::PostProcess(StageWaveData& waves, const StageWaveData* levelWaves,
                                const WaveConditions& at)
{
    // Counted before the level's groups join, so those are not multiplied.
    const auto multiplied = MultiplySpawns(waves, at.SpawnCountMultiplier);
    if (levelWaves)
        ForEachWave(*levelWaves, [&](const WaveData& own, std::size_t) {
            // The first wave with the same number takes the groups. If none has it, they are left
            // out.
            for (const auto& wave : *waves.Waves)
                if (wave && wave->Wave == own.Wave)
                {
                    wave->Spawns.insert(wave->Spawns.end(), own.Spawns.begin(), own.Spawns.end());
                    break;
                }
        });
    ForEachWave(waves, [&](WaveData& wave, std::size_t index) {
        // A copy, since each wave starts from the same additional units. Extra creatures of a kind
        // that is already in it raise its count and make no second group.
        OrderedMap<UnitType, MoreUnits> more = at.AdditionalUnits;
        if (index < multiplied.size())
            for (const auto& [type, count] : multiplied[index])
                more[type].Count += count;
        AddTo(wave, more, at);
        LimitLength(wave);
        wave.GenerateRouteCache();
    });
}

// Takes time from the added groups first, then from the others, and last from the pause. With a
// limit of 32, a core of 30 seconds and ten added creatures, their interval becomes 0.2 and the
// rest stays. With a core of 36 it would be negative, so it stops at 0.05, and the core is hurried
// by 31.5 / 36, about 0.88. The core never drops below 0.7 of its intervals, so a very long wave
// can stay above the limit.
void AuthoredWaves::LimitLength(WaveData& wave, float longest)
{
    constexpr float LeastPause = 3, LeastInterval = 0.05f; // seconds
    constexpr float MostHurry = 0.7f;
    const auto measure = [&wave] {
        wave.OriginalWaveLength = -1;
        return wave.WaveLength();
    };
    const float length = measure();
    if (length <= longest)
        return;
    float addedLength = 0;
    int addedCount = 0;
    auto firstAdded = wave.Spawns.end();
    // Stops at the first group from the end that wasn't added. An added group further to the front
    // counts as core.
    while (firstAdded != wave.Spawns.begin() && std::prev(firstAdded)->IsSpawnAddedByEffects)
    {
        --firstAdded;
        addedCount += firstAdded->Count;
        addedLength += firstAdded->Interval * static_cast<float>(firstAdded->Count);
    }
    const float core = length - addedLength;
    const float interval =
        std::max((longest - core) / static_cast<float>(std::max(addedCount, 1)), LeastInterval);
    addedLength = interval * static_cast<float>(addedCount);
    std::for_each(firstAdded, wave.Spawns.end(),
                  [interval](SpawnData& group) { group.Interval = interval; });

    float present = measure();
    if (present > longest + 0.1f)
    {
        const float hurry = std::max((longest - addedLength) / core, MostHurry);
        std::for_each(wave.Spawns.begin(), firstAdded, [hurry](SpawnData& group) {
            group.Interval *= hurry;
            group.TypeInterval *= hurry;
        });
        present = measure();
    }
    // The pause only shrinks. At a limit of 32, a wave of 32 seconds keeps at most 3 of it, and
    // one of 35 or more keeps none.
    wave.PostDelay = std::min(wave.PostDelay, std::max(longest + LeastPause - present, 0.0f));
}

std::vector<UnitType> AuthoredWaves::AllowedUnitsOf(const StageWaveData& waves)
{
    // Each kind is listed once, in the order in which it first appears. Bloon is left out too.
    std::vector<UnitType> types;
    ForEachWave(waves, [&](const WaveData& wave, std::size_t) {
        for (const SpawnData& group : wave.Spawns)
            for (UnitType type : TypesOf(group))
                if (!EnemyData::Of(type).IsBoss() && type != UnitType::Bloon &&
                    type != UnitType::King && !Contains(types, type))
                    types.push_back(type);
    });
    return types;
}

void AuthoredWaves::MakePlayable(StageWaveData& waves, const WaveConditions& at)
{
    const auto knows = [&](int route) {
        return Contains(at.Routes, route) ||
               (route == WaveConditions::BuildingRoute && at.HasBuildingRoute);
    };
    const int first = at.Routes.empty() ? at.MainRoute() : at.Routes.front();
    ForEachWave(waves, [&](WaveData& wave, std::size_t) {
        for (SpawnData& group : wave.Spawns)
        {
            // Unknown routes are replaced and not removed. Where only routes 0 and 1 exist and 0
            // is first, 7 and 8 become 0 and 0, and the group still counts for two routes.
            if (!knows(group.Route))
                group.Route = first;
            if (group.Routes)
                for (int& route : *group.Routes)
                    if (!knows(route))
                        route = first;
        }
        const bool isTimed =
            std::any_of(wave.Spawns.begin(), wave.Spawns.end(),
                        [](const SpawnData& group) { return group.TimeOffset >= 0; });
        if (isTimed)
        {
            // An offset below 0 means that no time is given. These groups are copied before Spawns
            // is replaced, and then follow the timed ones in their old order.
            std::vector<SpawnData> following;
            for (const SpawnData& group : wave.Spawns)
                if (group.TimeOffset < 0)
                    following.push_back(group);
            const std::vector<SpawnData> timed = LayOutByTime(wave.Spawns);
            wave.Spawns = timed;
            wave.Spawns.insert(wave.Spawns.end(), following.begin(), following.end());
            wave.OriginalWaveLength = -1;
        }
        if (!knows(wave.BossRoute))
            wave.BossRoute = first;
        wave.WaveLength();
        wave.GenerateRouteCache();
    });
}
