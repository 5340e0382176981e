/*
 * Times frames of a whole battle in a walled hall full of enemies and traps, in some runs with our
 * own skeletons. All is built once; then the loop steps the world under the clock and replaces
 * missing enemies with the clock stopped, so the load stays about even.
 */
#include "../../tests/battle/BattleFixture.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/units/EnemyData.h"

#include <benchmark/benchmark.h>

// A frame at four times the speed: a thousand walk through a hall of two hundred traps, and none
// ever dies.
static void Crowd(benchmark::State& state)
{
    std::vector<std::string> rows(40, "1" + std::string(38, '0') + "1");
    rows.front() = rows.back() = std::string(40, '1');
    // The gap alternates between columns 31 to 38 (rows 4, 16, 28) and 1 to 7 (rows 10, 22, 34).
    for (int row = 4; row < 36; row += 6) // they wind their way between walls
        rows[static_cast<std::size_t>(row)] = row % 12 == 4
                                                  ? "1" + std::string(30, '1') + "000000001"
                                                  : "10000000" + std::string(32, '1');
    rows[1][1] = 'A';
    rows[38][38] = '9';
    BattleFixture battle(rows);
    // 36 and 37 share no factor, so no place comes up twice before i = 1332.
    for (int i = 0; i < state.range(1); ++i)
        battle.Build(i % 2 ? TrapType::Spike : TrapType::Dart, {2 + i % 36, 1 + (i * 7) % 37});

    const int count = static_cast<int>(state.range(0));
    std::vector<UnitType> kinds;
    for (int i = 0; i < static_cast<int>(UnitType::Count); ++i)
    {
        const UnitType type{i};
        const auto* unit = Template::Get<Unit>(fmt::format("Unit_{}", NameOf(type)));
        if (unit && unit->Side() == SideType::Enemy && !DataManager::GetEnemyData(type)->IsBoss())
            kinds.push_back(type);
    }
    for (int i = 0; i < state.range(2); ++i) // ours
        battle.Spawn(UnitType::Skeleton, {2 + i % 36, 2}).IncreaseMaxHP(1e6f);
    Random random(5);
    // A draw that hits an impassable tile still counts as a try, so a refill may end below count;
    // the living counter tells the real number.
    const auto refill = [&] {
        for (int living = Units::EnemyCount(); living < count; ++living)
            if (Tile& tile = battle.At({random.Next(1, 39), random.Next(1, 39)}); tile.IsPassable())
                Units::Spawn(random.Item(kinds), tile.Position(), 0)->IncreaseMaxHP(1e6f);
    };
    refill();
    battle.Wait(2);
    for (auto _ : state)
    {
        // Four steps of 0.02 s make 0.08 s of game time per iteration.
        for (int step = 0; step < 4; ++step)
            battle.TheWorld.Frame(0.02);
        state.PauseTiming();
        refill();
        state.ResumeTiming();
    }
    state.counters["living"] = Units::EnemyCount();
}
// Enemies, traps, own skeletons.
BENCHMARK(Crowd)
    ->Args({300, 60, 10})
    ->Args({1000, 200, 0})
    ->Args({1000, 200, 50})
    ->Unit(benchmark::kMillisecond);
