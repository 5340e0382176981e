/*
 * Times how long levels take to make: labyrinths, whole lairs, and the growth of a lair room by
 * room. Measure runs the given maker with 0, 1, 2 and so on, and reports the longest single call
 * beside the benchmark's mean. With the iterations fixed at 1000, the same seeds come up in each
 * run, which keeps the longest comparable.
 */
#include "../../tests/battle/grid/FieldFixture.h"

#include "battle/level/RoguelikeMapBuilder.h"
#include "battle/level/labyrinth/Map.h"

#include <benchmark/benchmark.h>

#include <chrono>

// The longest one counts as well: the player waits for it.
template <class F> static void Measure(benchmark::State& state, F make)
{
    double longest = 0;
    for (int seed = 0; auto _ : state)
    {
        const auto begin = std::chrono::steady_clock::now();
        make(seed++);
        const std::chrono::duration<double, std::milli> time =
            std::chrono::steady_clock::now() - begin;
        longest = std::max(longest, time.count());
    }
    state.counters["LongestInMs"] = longest;
}

static void MakeLabyrinths(benchmark::State& state)
{
    Measure(state, [](int seed) {
        // Seeds 0 to 19 give 1 to 20 as the first argument, then it starts again at 1.
        benchmark::DoNotOptimize(Map::GenerateRandomMap(1 + seed % 20, seed, {}));
    });
}
BENCHMARK(MakeLabyrinths)->Iterations(1000)->Unit(benchmark::kMillisecond);

static void DigLairs(benchmark::State& state)
{
    Measure(state, [](int seed) {
        Random random(seed);
        benchmark::DoNotOptimize(RoguelikeMapBuilder::BuildInitialDungeon(random).Draw({}));
    });
}
BENCHMARK(DigLairs)->Iterations(1000)->Unit(benchmark::kMillisecond);

static void SearchRoomsForLairs(benchmark::State& state)
{
    Random random(1);
    auto lair = RoguelikeMapBuilder::BuildInitialDungeon(random);
    Measure(state, [&](int growth) {
        lair.RemoveCurrentEntrance();
        const auto options = lair.GetExpansionOptions(random);
        // Nine rounds each add a room, the tenth starts a new lair; so does a lair with no options
        // left.
        if (growth % 10 == 9 || options.empty())
            return void(lair = RoguelikeMapBuilder::BuildInitialDungeon(random));
        lair.RegisterRoom(options[0].Candidates[0].Room);
        lair.RegisterRoom(options[0].Candidates[0].Entrance);
    });
}
BENCHMARK(SearchRoomsForLairs)->Iterations(1000)->Unit(benchmark::kMillisecond);
