/*
 * Times the scene's basic costs on crowds of small objects: updates, routines, references,
 * transforms and reading a table from JSON. Walker gives the first three something to run, and Row
 * is a table line whose fields Describe names for writing and reading. Each test builds its scene
 * or text before the loop, so that just the repeated work is timed.
 */
#include "engine/core/Fields.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

#include <benchmark/benchmark.h>

namespace
{
class Walker : public Component
{
public:
    Routine Coroutine_Wait()
    {
        // At 0.02 s a frame it takes 50,000 frames to wake, so this stands for routines that
        // sleep.
        for (;;)
            co_await GameSeconds(1000);
    }
    Routine Coroutine_Run()
    {
        // Wakes in each frame, the opposite case.
        for (;;)
            co_await NextFrame();
    }
    float Way = 0;

protected:
    void Update() override { Way += Time::Game.Delta; }
};

struct Row
{
    std::string Name;
    std::vector<float> Numbers;
    int Price = 0;
    bool IsRare = false;

    static void Describe(Fields& field)
    {
        field("name", &Row::Name);
        field("numbers", &Row::Numbers);
        field("price", &Row::Price);
        field("isRare", &Row::IsRare);
    }
};
} // namespace

static void UpdateComponents(benchmark::State& state)
{
    World world;
    for (int i = 0; i < 3000; ++i)
        world.Battle().AddChild("walker").Add<Walker>();
    for (auto _ : state)
        world.Frame(0.02);
}
BENCHMARK(UpdateComponents)->Unit(benchmark::kMillisecond);

static void StepRoutines(benchmark::State& state)
{
    World world;
    for (int i = 0; i < 5000; ++i)
    {
        auto& walker = world.Battle().AddChild("walker").Add<Walker>();
        // The walkers' own Update runs as well and is part of the time in both cases.
        walker.StartRoutine(state.range(0) ? walker.Coroutine_Run() : walker.Coroutine_Wait());
    }
    for (auto _ : state)
        world.Frame(0.02);
}
BENCHMARK(StepRoutines)->ArgName("going on")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

static void CheckReferences(benchmark::State& state)
{
    World world;
    std::vector<Ref<Walker>> walkers;
    for (int i = 0; i < 1000; ++i)
        walkers.push_back(&world.Battle().AddChild("walker").Add<Walker>());
    // Summed so that the reads through Ref can't be dropped.
    float way = 0;
    for (auto _ : state)
        for (auto& walker : walkers)
            way += walker->Way;
    benchmark::DoNotOptimize(way);
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(CheckReferences);

static void MoveObjects(benchmark::State& state)
{
    World world;
    std::vector<Object*> objects;
    for (int i = 0; i < 1000; ++i)
    {
        objects.push_back(&world.Battle().AddChild("unit"));
        objects.back()->AddChild("body").AddChild("shadow");
    }
    Vec2 sum;
    for (auto _ : state)
        for (Object* object : objects)
        {
            // Moving the top object changes where its grandchild stands, so each read has to take
            // in the new place across two levels.
            object->GetTransform().Move({0.01f, 0});
            sum += object->Child(0).Child(0).GetTransform().Position();
        }
    benchmark::DoNotOptimize(sum);
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(MoveObjects);

static void ReadTable(benchmark::State& state)
{
    std::vector<Row> rows(
        40000, {"a thing with a name of some length", {1.5f, 2.25f, -3, 1e-3f}, 120, true});
    JsonWriter json;
    Write(rows, json);
    for (auto _ : state)
    {
        // Parses a fresh copy of the text each time; the copy counts too.
        JsonDocument document(std::string(json.Written()));
        Reading reading("rows.json");
        std::vector<Row> read;
        Read(document.Root(), read, reading);
        benchmark::DoNotOptimize(read);
    }
    // Bytes of text over all rounds, from which the library reports a throughput.
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * json.Written().size()));
}
BENCHMARK(ReadTable)->Unit(benchmark::kMillisecond);
