/*
 * Turns a difficulty into a stage's list of waves, and a single order into the spawns of one wave.
 * GenerateWaves splits one total budget over the waves, lets written waves replace or join them,
 * and has GenerateWave fill the rest. There, Progress fixes which kinds are due, MakeGroup spends
 * each route's share, AddSpecialists adds creatures beyond the budget, and LayOutByTime flattens
 * it all into single releases. The draws come from generators that keep their state between calls,
 * so adding, dropping or reordering one changes what follows.
 */
#include "battle/control/waves/WaveGenerator.h"

#include "battle/control/stats/DifficultyCurve.h"
#include "battle/control/stats/GameStats.h"
#include "battle/pathfinding/PathfindingManager.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/levels/FieldData.h"
#include "data/units/EnemyData.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Contains.h"

#include <cfloat>
#include <numeric>

namespace
{
// The order matters: a battle moves through this list from front to back, and LimitCrowd takes its
// substitutes from near the end.
constexpr std::array PlainSoldiers = {
    UnitType::Peasant,         UnitType::Adventurer, UnitType::Warrior,   UnitType::Priest,
    UnitType::Thief,           UnitType::Knight,     UnitType::Berserker, UnitType::Druid,
    UnitType::Warrior_Veteran, UnitType::Journeyman, UnitType::Vanguard,  UnitType::HeavyArmor,
    UnitType::Brute,           UnitType::BlackKnight};

} // namespace

const int WaveConditions::BuildingRoute = PathfindingManager::SPECIAL_BUILDING;

// Routes become plain numbers: three routes in the level give 0, 1, 2, and a level without any
// still gets route 0. A '+' anywhere in the field's rows means that there is a building route,
// which then takes precedence in PickRoutes and MainRoute.
WaveConditions WaveConditions::Of(const FieldData& level, const GameStats& stats)
{
    WaveConditions at;
    at.Routes.resize(std::max<std::size_t>(level.Routes.size(), 1));
    std::iota(at.Routes.begin(), at.Routes.end(), 0);
    for (const std::string& row : level.Field)
        at.HasBuildingRoute |= row.find('+') != std::string::npos;
    at.SpawnCountMultiplier = stats.Factor(StatType::SpawnCount);
    at.AdditionalUnits = stats.AdditionalUnits;
    return at;
}

WaveGenerator::WaveGenerator(std::int32_t seed, WaveConditions at)
    : _at(std::move(at)), _random(seed), _offsets(seed)
{}

// Difficulty 2.5 gives 10 + 7 = 17 waves. The limit applies before the cast, so a huge difficulty
// cannot overflow the int.
int WaveGenerator::CalculateWaveCount(float difficulty)
{
    constexpr int Most = 500;
    return static_cast<int>(std::min(std::nearbyint(difficulty * 4) + 7, Most * 1.0f));
}

// Kinds without data are worth 0, which is why those who divide by the result raise it to at least
// 1 first.
int WaveGenerator::ExperienceOf(UnitType type, float difficulty) const
{
    const EnemyData* data = DataManager::GetEnemyData(type);
    return data ? DifficultyCurve::Experience(data->Exp, difficulty) : 0;
}

// ------------------------------------------------------------------------------------ all waves

// How much each wave is worth: each a little more than the one before.
static std::vector<float> BudgetsOf(float difficulty, float spawnCount)
{
    const float df = difficulty;
    // At difficulty 1 this is 1000 + 1000 + 150 + 20 = 2170, so 2270 for the whole stage at a
    // spawn count of 1. The limit keeps the total within an int.
    const double poly =
        std::nearbyint(1000 * df + 1000 * df * df + 150 * df * df * df + 20 * df * df * df * df);
    const double budget = std::min((poly + 100) * spawnCount, 2147483647.0);
    const int count = WaveGenerator::CalculateWaveCount(df);
    const float growth = std::min(1.0005f + 0.0001f * df, 1.005f);

    constexpr float First = 1000; // counts twice in the sum
    std::vector<float> values = {First};
    float sum = 2 * First;
    while (static_cast<int>(values.size()) < count)
    {
        values.push_back(5 * df + 500 + 0.01f * df * df + growth * values.back());
        sum += values.back();
    }
    // So far the values are only proportions; here they become parts of the budget. At difficulty
    // 1 the first wave has 1000 of about 39800 parts of 2270, some 57. As the first value is
    // counted twice, all waves together stay below the budget.
    for (float& value : values)
        value = static_cast<float>(value / sum * std::trunc(budget));
    return values;
}

std::vector<std::shared_ptr<WaveData>> WaveGenerator::GenerateWaves(float difficulty,
                                                                    const StageWaveData& written)
{
    const std::vector<float> budgets = BudgetsOf(difficulty, _at.SpawnCountMultiplier);
    // Who plays on goes on as strongly, however few waves came.
    _lastExperience = budgets.back() / _at.SpawnCountMultiplier;
    // A written maximum can only shorten the stage; 0 means no limit. Of 17 waves cut to 10, the
    // first ten keep their budgets, but the kinds run through the whole list within those ten,
    // since LastNumber is the shortened count.
    int count = static_cast<int>(budgets.size());
    if (written.MaxWaveCount > 0)
        count = std::min(count, written.MaxWaveCount);

    std::vector<std::shared_ptr<WaveData>> waves;
    for (int number = 1; number <= count; ++number)
    {
        std::shared_ptr<WaveData> wave;
        // Points into a wave that `written` keeps alive, so it outlasts the temporary list of the
        // loop below.
        const WaveData* beside = nullptr;
        bool isAppended = false;
        std::vector<int> shares;
        for (const auto& known : written.Waves.value_or(std::vector<std::shared_ptr<WaveData>>{}))
        {
            if (!known || known->Wave != number)
                continue;
            if (known->SpawnPercentagePerRoute)
                shares = *known->SpawnPercentagePerRoute;
            // A copy, because the additional units are pushed into it further down and the written
            // wave must stay as it was.
            if (known->ReplaceGeneratedWave)
                wave = std::make_shared<WaveData>(*known);
            else
                beside = known.get();
            isAppended |= known->AppendToGeneratedWave;
        }
        // A replacement wins: nothing is generated then, and a wave written to stand beside is
        // ignored. With several entries for one number, the last of each sort counts.
        if (!wave)
        {
            wave = std::make_shared<WaveData>();
            wave->Wave = number;
            wave->IsAutomaticallyGenerated = true;
            wave->Spawns = GenerateWave(
                {.Number = number,
                 .LastNumber = count,
                 .Difficulty = difficulty,
                 .BattleDifficulty = difficulty,
                 .Experience = Round(budgets[static_cast<std::size_t>(number - 1)]),
                 .SharesOfRoutes = shares,
                 .AllowedUnits = written.AllowedUnitTypes.value_or(std::vector<UnitType>{})});
            if (beside)
                wave->Spawns.insert(isAppended ? wave->Spawns.end() : wave->Spawns.begin(),
                                    beside->Spawns.begin(), beside->Spawns.end());
        }
        // These join written waves too, and cost nothing of the budget.
        for (const auto& [type, units] : _at.AdditionalUnits)
            wave->Spawns.push_back(MakeAdditionalGroup(type, units, _at.MainRoute()));
        // The spawns must be complete by now, since the route cache and the length are taken from
        // them.
        wave->GenerateRouteCache();
        wave->OriginalWaveLength = -1; // those who were added take their time as well
        const float length = wave->WaveLength();
        // Written waves keep their own delay. A generated one fills up the gap between waves, and
        // one that lasts longer than the gap still leaves 3.
        if (wave->IsAutomaticallyGenerated)
            wave->PostDelay = std::max(GameConstants::InterWaveGap - length, 3.0f);
        waves.push_back(std::move(wave));
    }
    return waves;
}

// -------------------------------------------------------------------------------------- one wave

// Where in the battle a wave stands, and what follows from that.
struct WaveGenerator::Progress
{
    Progress(const Order& order, const std::vector<UnitType>& allowed)
        : Wave(order), Allowed(allowed)
    {
        const auto number = static_cast<float>(order.Number);
        const auto last = static_cast<float>(Allowed.size()) - 1;
        const float passed = number - 1;
        const auto whole = static_cast<float>(std::max(order.LastNumber - 1, 1));
        if (order.IsEndless)
        {
            // Endless waves reach their final mix at wave 10 and stop at 85% of the list, while
            // the spread widens from 0.6 to 1.35.
            const float share = std::clamp(passed / 9, 0.0f, 1.0f);
            Middle = std::clamp(share * 0.85f * std::max(last, 0.0f), 0.0f, std::max(last, 0.0f));
            Spread = 0.6f + 0.75f * share;
        }
        else
        {
            // In a stage of fixed length the middle runs to the last kind and the spread narrows
            // from 1 to 0.35. Wave 8 of 15 with 14 kinds: 7 / 14 * 13 = 6.5 for the middle, 0.675
            // for the spread.
            const float share = order.LastNumber == 1 ? 0 : std::clamp(passed / whole, 0.0f, 1.0f);
            Middle = passed / whole * std::max(last, 1.0f);
            Spread = 1 - 0.65f * share;
        }
        // Pressure grows with the square of the number: 1.6 in wave 1, 16 in wave 10. Speed rises
        // by 0.04 a wave and stops at 4 in wave 76.
        Pressure = 1 + 0.5f * number + 0.1f * number * number;
        Speed = std::min(1 + 0.04f * passed, 4.0f);
    }

    bool Allows(UnitType type) const { return Contains(Allowed, type); }

    // Both are references, so the order and the list must outlive this object.
    const Order& Wave;
    const std::vector<UnitType>& Allowed;
    float Middle, Spread;  // of the kinds that come now, in the list of the allowed
    float Pressure, Speed; // how dense and how quick they come
};

std::vector<SpawnData> WaveGenerator::GenerateWave(const Order& order)
{
    std::vector<UnitType> allowed = order.AllowedUnits;
    if (allowed.empty())
        allowed.assign(PlainSoldiers.begin(), PlainSoldiers.end());
    const Progress progress(order, allowed);

    std::vector<int> shares = order.SharesOfRoutes;
    if (shares.empty())
        shares = {100};
    std::vector<int> routes(shares.size()); // the one with the largest share first
    std::iota(routes.begin(), routes.end(), 0);
    const auto largest = std::max_element(shares.begin(), shares.end()) - shares.begin();
    // Only the largest moves, the others keep their order: shares of 20, 50 and 30 give the routes
    // 1, 0, 2.
    std::rotate(routes.begin(), routes.begin() + largest, routes.begin() + largest + 1);

    std::vector<SpawnData> groups;
    float firstLength = 0; // the others begin while the first still comes
    for (int route : routes)
    {
        const int share = shares[static_cast<std::size_t>(route)];
        if (share == 0)
            continue;
        // The first group starts at once, because firstLength is still 0 here; it is set from that
        // group below.
        const float offset = static_cast<float>(_offsets.NextDouble()) * firstLength;
        const int budget =
            Round(static_cast<float>(share) / 100 * static_cast<float>(order.Experience));
        // With a single share the route is left open, and MakeGroup picks the routes itself.
        SpawnData group = MakeGroup(progress, shares.size() == 1 ? -1 : route, budget);
        group.TimeOffset = offset;
        if (firstLength == 0)
            firstLength =
                (group.TypeInterval * static_cast<float>(group.Types->size()) + group.Interval) *
                static_cast<float>(group.Count);
        groups.push_back(std::move(group));
    }
    AddSpecialists(progress, groups);
    return LayOutByTime(groups);
}

// Creatures of some kinds that come again and again. Route -1: routes are picked.
SpawnData WaveGenerator::MakeGroup(const Progress& progress, int route, int budget)
{
    const int number = progress.Wave.Number;
    const int mostTypes = number < 15 ? 3 : 4;
    const float some = Draw(0, 0.9f), more = Draw(-0.1f, 0.5f);
    // Wave 1 gets one or two kinds; later the second draw weighs more, up to 2.65 before rounding
    // in wave 15. There cannot be more kinds than are allowed.
    int count = Round(1 + some + static_cast<float>(number) * more * 0.1f);
    count = std::min(std::clamp(count, 1, mostTypes), static_cast<int>(progress.Allowed.size()));
    std::vector<UnitType> types = PickTypes(progress, count);

    SpawnData group;
    group.Routes = route < 0 ? PickRoutes(number) : std::vector{route};
    int experience = 0;
    for (UnitType type : types)
        experience += ExperienceOf(type, progress.Wave.BattleDifficulty);
    // Costly sets come at longer intervals, late and hard waves at shorter ones. A set worth 60 at
    // difficulty 2 in wave 5: 60 / (2 * 10 * 2) = 1.5, divided by the speed of 1.16, is about 1.3
    // seconds.
    const float divisor = progress.Wave.Difficulty * 10 * (1 + 0.2f * static_cast<float>(number));
    group.Interval = static_cast<float>(experience) / divisor / progress.Speed;
    constexpr float LeastTypeInterval = 0.06f; // seconds
    group.TypeInterval =
        std::max(Draw(0.1f, 0.3f) / progress.Pressure / progress.Speed, LeastTypeInterval);

    // One unit is a whole set, one creature of each kind. A budget of 1000 buys 16 sets worth 60;
    // even a budget that is too small buys one. The sets are then divided among the routes.
    int units = std::max(budget / std::max(experience, 1), 1);
    LimitCrowd(progress, budget, types, units);
    int onEach = units / static_cast<int>(std::max<std::size_t>(group.Routes->size(), 1));
    // Large numbers are rounded to fives: 33 becomes 35, 32 becomes 30.
    if (onEach >= 30)
        onEach = std::max(Round(static_cast<float>(onEach) / 5) * 5, 1);
    group.Count = onEach;

    const float length = (group.TypeInterval * static_cast<float>(types.size()) + group.Interval) *
                         static_cast<float>(onEach);
    // Both intervals shrink by the same factor, so the group fits into the time of a wave and
    // keeps its rhythm. The least type interval may be undercut here.
    if (length > GameConstants::TimePerWave)
    {
        group.Interval *= GameConstants::TimePerWave / length;
        group.TypeInterval *= GameConstants::TimePerWave / length;
    }
    group.Types = std::move(types);
    return group;
}

// Kinds near the middle of the battle's progress are drawn more often.
std::vector<UnitType> WaveGenerator::PickTypes(const Progress& progress, int count)
{
    std::vector<UnitType> chosen;
    for (int round = 0; round < count; ++round)
    {
        std::vector<UnitType> pool, kinds;
        int place = 0;
        for (UnitType type : progress.Allowed)
        {
            if (EnemyData::Of(type).HasOwnWaveRule)
                continue;
            const float distance = std::abs(progress.Middle - static_cast<float>(place++));
            // A kind right at the middle weighs 10, one as far away as the spread 5, and beyond
            // some twenty spreads it rounds to 0 and drops out. Each kind enters the pool as often
            // as it weighs, so an even draw from the pool is a weighted one.
            const int weight = Round(10 / (distance / progress.Spread + 1));
            pool.insert(pool.end(), static_cast<std::size_t>(std::max(weight, 0)), type);
        }
        // Happens when every allowed kind has its own wave rule or weighs nothing. One kind is
        // then drawn in each round, so later rounds can still add others.
        if (pool.empty())
            pool.push_back(progress.Allowed[static_cast<std::size_t>(
                Pick(0, static_cast<int>(progress.Allowed.size())))]);
        for (UnitType type : pool)
            if (!Contains(kinds, type))
                kinds.push_back(type);

        // Repeated draws of the same kind are thrown away, so the tries need an end. What is still
        // lacking afterwards is filled up below in the order of the list.
        constexpr int MostPicks = 128;
        const std::size_t limit = std::min(static_cast<std::size_t>(count), kinds.size());
        for (int pick = 0; pick < MostPicks && chosen.size() < limit; ++pick)
        {
            const UnitType type =
                pool[static_cast<std::size_t>(Pick(0, static_cast<int>(pool.size()) - 1))];
            if (!Contains(chosen, type))
                chosen.push_back(type);
        }
        for (UnitType type : kinds)
            if (chosen.size() < static_cast<std::size_t>(count) && !Contains(chosen, type))
                chosen.push_back(type);
    }
    return chosen;
}

// In place of a crowd without end come fewer of a stronger kind.
void WaveGenerator::LimitCrowd(const Progress& progress, int budget, std::vector<UnitType>& types,
                               int& units)
{
    constexpr int Crowd = 100, Attempts = 8;
    if (static_cast<int>(types.size()) * units <= Crowd)
        return;
    std::vector<UnitType> ordinary;
    for (UnitType type : progress.Allowed)
        if (!EnemyData::Of(type).HasOwnWaveRule)
            ordinary.push_back(type);
    const int allowed = static_cast<int>(progress.Allowed.size());
    const int last = static_cast<int>(ordinary.size()) - 1;
    // Starts near the end of the list, the nearer the later the wave. With 14 ordinary kinds, wave
    // 1 has 14 / (3 + 1) = 3 and starts at place 10; wave 10 has 14 / 33 = 0 and starts at the
    // last.
    const int base = std::clamp(last - allowed / (Round(2 * progress.Pressure) + 1), 0,
                                std::max(allowed - 1, 0));
    // Each attempt goes one kind further and buys anew from the full budget, until at most 100
    // come. If none suffices, the number is simply cut and the rest of the budget lapses.
    for (int attempt = 0; attempt < Attempts && !ordinary.empty(); ++attempt)
    {
        types = {ordinary[static_cast<std::size_t>(std::min(base + attempt, last))]};
        const int experience = ExperienceOf(types.front(), progress.Wave.BattleDifficulty);
        units = std::max(budget / std::max(experience, 1), 1);
        if (units <= Crowd)
            return;
    }
    units = std::min(units, Crowd);
}

// Those who come by a chance of their own, once the battle is far enough.
void WaveGenerator::AddSpecialists(const Progress& progress, std::vector<SpawnData>& groups)
{
    const float pressure = progress.Pressure;
    const float difficulty = progress.Wave.Difficulty;
    // Taken before anything is added, since pushing groups may move the first one in memory.
    int firstSize = 0;
    if (!groups.empty())
    {
        const SpawnData& first = groups.front();
        firstSize = first.Count * static_cast<int>(first.Types->size() * first.Routes->size());
    }
    const auto add = [&](UnitType type, int count) {
        SpawnData group(0, type, _at.MainRoute());
        group.Routes = {_at.MainRoute()};
        group.Interval = 1;
        group.Count = count;
        groups.push_back(std::move(group));
    };
    // One time in `chances` so many of them, times `each`.
    const auto tryType = [&](UnitType type, float from, int chances, int most, int each) {
        // The checks come before the draws, so a kind that is not due or not allowed uses up no
        // random number. Diggers: from pressure 10, which is wave 8, one time in five, 5 or 10 of
        // them.
        if (pressure >= from && progress.Allows(type) && Pick(1, chances + 1) == 1)
            add(type, Pick(1, most + 1) * each);
    };

    // Kings come without regard to the allowed kinds. In wave 8 the pressure of 11.4 gives a
    // chance of one in ten for 10, 20 or 30; otherwise 4 or 8 join a small first group, up to wave
    // 11.
    if (Pick(1, Round(pressure)) == 1)
        add(UnitType::King, Pick(1, 4) * 10);
    else if (pressure < 20 && firstSize <= 9)
        add(UnitType::King, Pick(1, 3) * 4);
    tryType(UnitType::Digger, 10, 5, 2, 5);
    tryType(UnitType::Dwarf, 1, 4, 2, 5);
    tryType(UnitType::Horseman, 15, 6, 2, 5);
    tryType(UnitType::BridgeSquad, 15, 6, 2, 5);
    tryType(UnitType::Vanguard, 15, 3, 3, 1);
    tryType(UnitType::Drummer, 15, 3, 2, 5);
    // The number grows with difficulty: at 9 there are one to three, and at most 10 come.
    if (pressure >= 15 && progress.Allows(UnitType::Ram) && Pick(1, 4) == 1)
        add(UnitType::Ram, std::min(1 + Pick(0, Round(difficulty / 3)), 10));
    // Fills a small first group up to ten: after 4 creatures, 6 more, or 9 at a spawn count of
    // 1.5.
    if (difficulty > 10 && firstSize <= 9)
        add(UnitType::Warrior,
            Round(_at.SpawnCountMultiplier * static_cast<float>(10 - firstSize)));
}

std::vector<int> WaveGenerator::PickRoutes(int number)
{
    if (_at.HasBuildingRoute)
        return {WaveConditions::BuildingRoute};
    if (number <= 3 || _at.Routes.empty())
        return {0};
    const int all = static_cast<int>(_at.Routes.size());
    int count = 0;
    if (number >= 10)
        count = Pick(1, all);
    else
    {
        // From wave 4 to 9 this gives one or two routes: in wave 9 the sum lies between 0.82 and
        // 1.95.
        const float some = Draw(0, 0.5f), more = Draw(-0.2f, 0.5f);
        count = std::min(Round(1 + some + static_cast<float>(number) * more * 0.1f), all);
    }
    std::vector<int> left = _at.Routes, picked;
    for (; count > 0 && !left.empty(); --count)
    {
        // A picked route leaves the list, so none is taken twice.
        const auto place = left.begin() + Pick(0, static_cast<int>(left.size()));
        picked.push_back(*place);
        left.erase(place);
    }
    return picked.empty() ? std::vector{0} : picked;
}

std::vector<SpawnData> LayOutByTime(const std::vector<SpawnData>& groups)
{
    struct Release
    {
        float Time;
        SpawnData Spawn;
    };
    std::vector<Release> releases;
    float start = 0;
    for (const SpawnData& group : groups)
    {
        if (group.TimeOffset < 0)
            continue;
        // Offsets add up: each counts from the start of the group before, not from that of the
        // wave.
        start += group.TimeOffset;
        float time = start;
        for (int count = group.ReleaseCount(); count > 0; --count)
        {
            for (UnitType type : group.Types.value_or(std::vector{group.Type}))
            {
                for (int route : group.Routes.value_or(std::vector{group.Route}))
                {
                    SpawnData spawn(-1, type, route);
                    spawn.SpecialTag = group.SpecialTag;
                    releases.push_back({time, spawn});
                }
                time += group.TypeInterval;
            }
            time += group.Interval;
        }
    }
    // Stable, so that releases at the same time stay in the order of their groups and routes.
    std::stable_sort(
        releases.begin(), releases.end(),
        [](const Release& one, const Release& other) { return one.Time < other.Time; });

    std::vector<SpawnData> spawns;
    float last = 0;
    for (Release& release : releases)
    {
        // The interval is the wait since the release before; those at the same moment get 0.
        release.Spawn.Interval = release.Time - std::exchange(last, release.Time);
        spawns.push_back(std::move(release.Spawn));
    }
    return spawns;
}

SpawnData MakeAdditionalGroup(UnitType type, MoreUnits units, int route)
{
    SpawnData group(-1, type, route);
    group.Routes = {route};
    group.Count = units.Count;
    group.Interval = 0.2f;
    group.SpecialTag = units.Tag;
    group.IsSpawnAddedByEffects = true;
    return group;
}
