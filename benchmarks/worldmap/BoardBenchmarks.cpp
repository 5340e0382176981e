/*
 * Measures the world map board for lands of different sizes, without showing it. Both benchmarks
 * first lay the tiles into the current profile, then build the board in a world of its own. One
 * repeats the building together with the first frame, the other builds once and times only the
 * frames after that.
 */
#include "data/DataManager.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "worldmap/board/WorldMapBoard.h"

#include <benchmark/benchmark.h>

namespace
{
// A profile with so many tiles, in a block around the middle.
void LayLand(int count)
{
    DataManager::Init();
    UserProfile::InitForTitle();
    Template::SetFolders({Resources::Root() / "templates"});
    constexpr int Width = 15;
    auto& land = UserProfile::Instance()->Belongings().TileInfos;
    // With 150 tiles the rows run from -5 to 4 and the columns from -7 to 7. Types go round from 1
    // to 8 and the last value from 0 to 2, so neighbours differ.
    for (int i = 0; i < count; ++i)
        land.push_back({static_cast<WorldMapTileType>(1 + i % 8), i / Width - count / Width / 2,
                        i % Width - Width / 2, i % 3});
}
} // namespace

// What the frame takes in which a visit begins.
static void OpenBoard(benchmark::State& state)
{
    LayLand(static_cast<int>(state.range(0)));
    for (auto _ : state)
    {
        // A new world in each round makes every board start from nothing; making and destroying
        // the world is timed too.
        World world;
        world.IsSeen = false;
        Spawn<WorldMapBoard>("WorldMapBoard", world.Screen())->Build(WorldMapSession());
        world.Frame(0.02);
    }
}
BENCHMARK(OpenBoard)->Arg(1)->Arg(150)->Arg(330)->Unit(benchmark::kMillisecond);

static void FrameOfBoard(benchmark::State& state)
{
    LayLand(static_cast<int>(state.range(0)));
    World world;
    world.IsSeen = false;
    Spawn<WorldMapBoard>("WorldMapBoard", world.Screen())->Build(WorldMapSession());
    for (auto _ : state)
        world.Frame(0.02);
}
BENCHMARK(FrameOfBoard)->Arg(150)->Arg(330)->Unit(benchmark::kMillisecond);
