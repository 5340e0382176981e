/*
 * Times building the scenery of a large random field, and bringing it up to date after one wall
 * goes. Both draw the scenery's batches into a throwaway canvas, so that the work put off until
 * drawing counts, too.
 */
#include "../../tests/battle/grid/FieldFixture.h"

#include "battle/scenery/FieldBatcher.h"
#include "battle/scenery/FieldScenery.h"

#include <benchmark/benchmark.h>

static std::vector<std::string> LargeLevel()
{
    // The fixed seed gives the same field in each run. About a quarter of the tiles change, on
    // average three in four of them to '1' and the rest to '2'.
    Random random(4);
    std::vector<std::string> rows(40, std::string(40, '0'));
    for (auto& row : rows)
        for (char& sign : row)
            if (random.Next(4) == 0)
                sign = "1112"[random.Next(4)];
    rows[0][20] = '9';
    rows[39][3] = 'A';
    return rows;
}

// What the next frame has to do because pieces have changed.
static std::size_t Draw(const FieldScenery& scenery)
{
    Canvas canvas;
    for (auto batch :
         {FieldBatcher::Batch::Floor, FieldBatcher::Batch::Walls, FieldBatcher::Batch::Rims})
        scenery.Batcher().Get(batch).Draw(canvas);
    return canvas.Batches().size();
}

static void BuildField(benchmark::State& state)
{
    for (auto _ : state)
    {
        // Made and destroyed inside the loop, so both count in the time.
        FieldFixture drawn(LargeLevel());
        state.counters["DrawCalls"] = static_cast<double>(
            Draw(drawn.TheField->GetObject().Add<FieldScenery>(*drawn.TheField)));
    }
}
BENCHMARK(BuildField)->Unit(benchmark::kMillisecond);

static void RemoveWalls(benchmark::State& state)
{
    FieldFixture drawn(LargeLevel());
    auto& scenery = drawn.TheField->GetObject().Add<FieldScenery>(*drawn.TheField);
    auto tiles = drawn.TheField->Tiles();
    for (auto _ : state)
    {
        state.PauseTiming();
        Tile* wall = nullptr;
        for (Tile* tile : tiles)
            if (tile->GetType() == TileType::Wall)
                wall = tile;
        if (!wall)
            wall = tiles[0];
        state.ResumeTiming();
        drawn.TheField->RemoveWall(*wall);
        drawn.Step();
        Draw(scenery);
        state.PauseTiming();
        // The wall goes back with the clock stopped, and its step and draw are done here too, so
        // the next round starts from a finished field.
        drawn.TheField->ChangeTile(*wall, TileType::Wall);
        drawn.Step();
        Draw(scenery);
        state.ResumeTiming();
    }
}
BENCHMARK(RemoveWalls)->Unit(benchmark::kMicrosecond);
