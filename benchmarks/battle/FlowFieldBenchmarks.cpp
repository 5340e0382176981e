/*
 * Times the pathfinding on a random 40 x 40 maze: updating the flow fields after one tile changes,
 * and asking one of them for target points. A plain breadth-first search over the same maze gives
 * the mark to compare the update with. Maze prepares field, routes and a first update before the
 * clock runs. The crowd test does without it and steps a world instead.
 */
#include "../../tests/battle/pathfinding/DrawnField.h"

#include "battle/pathfinding/DynamicObstacleManager.h"
#include "engine/math/Random.h"
#include "engine/scene/World.h"

#include <benchmark/benchmark.h>

using namespace PathfindingLibrary;

// A field of 40 x 40 tiles with four routes on the ground and in the air.
struct Maze
{
    static std::vector<std::string> Rows()
    {
        Random random(3);
        std::vector<std::string> rows(40, std::string(40, '.'));
        for (auto& row : rows)
            for (char& sign : row)
                if (random.Next(5) == 0)
                    sign = '#';
        rows[39][20] = 'P';
        rows[0][3] = rows[0][36] = 'E';
        return rows;
    }
    Maze() : Field(Rows()), Manager(Field)
    {
        // The routes differ in their index alone; all point to the same lists in Field.
        for (int route = 0; route < 4; ++route)
            Manager.AddFlowField({.Index = route,
                                  .FinishPointID = 0,
                                  .StartingPoints = &Field.Entrances,
                                  .FinishPoints = &Field.Portals},
                                 true);
        Manager.UpdateFlowField(true);
    }
    // Stands before Manager, which is built from it: members are made in this order and destroyed
    // in reverse.
    DrawnField Field;
    FlowFieldManager Manager;
};

static void ChangeTerrain(benchmark::State& state)
{
    Maze maze;
    float time = 1;
    bool isWall = false;
    for (auto _ : state)
    {
        state.PauseTiming();
        maze.Manager.SetPlayingTime(time += 0.5f);
        // Switches between 'B' and '.', beginning with 'B', so each round has a real change to
        // work on.
        maze.Field.Set({20, 20}, (isWall = !isWall) ? 'B' : '.');
        state.ResumeTiming();
        maze.Manager.UpdateFlowField(false);
        maze.Manager.AddTerrainChangeDistanceField();
        maze.Manager.UpdateTerrainChangeDistanceField();
        maze.Field.Dirty.clear();
    }
}
BENCHMARK(ChangeTerrain)->Unit(benchmark::kMicrosecond);

// The limit to come close to: one plain search over the same cells for each route and kind.
static void PlainSearch(benchmark::State& state)
{
    Maze maze;
    Grid<int> distances(40, 40);
    std::vector<const IPathfindingTile*> queue;
    for (auto _ : state)
        for (int search = 0; search < 8; ++search)
        {
            // Eight searches make four routes of two kinds, search % 2 telling the kind. -1 marks
            // a cell not reached yet.
            distances.Cells().assign(1600, -1);
            queue.assign(maze.Field.Portals.begin(), maze.Field.Portals.end());
            // The queue grows while it is walked, hence an index: push_back may move the storage
            // and would break iterators. A cell at distance 3 gives its unreached neighbours 4.
            for (std::size_t i = 0; i < queue.size(); ++i)
                for (auto* next : queue[i]->GetOpenNeighborListForPathfinding(search % 2))
                    if (int& distance = distances[{next->Col(), next->Row()}]; distance < 0)
                    {
                        distance = distances[{queue[i]->Col(), queue[i]->Row()}] + 1;
                        queue.push_back(next);
                    }
        }
}
BENCHMARK(PlainSearch)->Unit(benchmark::kMicrosecond);

static void FindTargets(benchmark::State& state)
{
    Maze maze;
    Random random(5);
    std::vector<Vec2> places;
    for (int i = 0; i < 1000; ++i)
        places.push_back({random.Range(0, 12.7f), random.Range(0, 12.7f)});
    // Summed up and shown to DoNotOptimize, so that the compiler can't drop the queries.
    Vec2 sum;
    for (auto _ : state)
        for (Vec2 place : places)
            sum += maze.Manager.GetFlowField(0)->GetTargetPoint(false, place, 0.5f);
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(FindTargets)->Unit(benchmark::kMicrosecond);

static void SeparateCrowd(benchmark::State& state)
{
    World world;
    auto& crowd = world.Battle().AddChild("Crowd").Add<DynamicObstacleManager>();
    Random random(5);
    std::vector<Vec2> places;
    for (int i = 0; i < 1000; ++i)
        places.push_back({random.Range(4, 8), random.Range(4, 6)});
    for (auto _ : state)
    {
        // The same places are handed in before every frame, so the crowd doesn't thin out.
        for (Vec2 place : places)
            crowd.AddUnitPosition(0.06f, place);
        world.Frame(0.02);
    }
}
BENCHMARK(SeparateCrowd)->Unit(benchmark::kMicrosecond);
