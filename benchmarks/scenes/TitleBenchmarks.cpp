/*
 * Runs the title scene without window, sound or drawing and times its frames one by one. Ten
 * frames pass before the measurement, and during it a press of Space is fed in at regular
 * intervals. Beside the benchmark's mean, it reports the longest single frame and the highest
 * number of enemies seen after a frame.
 */
#include "battle/units/Units.h"
#include "engine/input/Input.h"
#include "engine/program/Program.h"
#include "engine/scene/World.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <filesystem>

constexpr int Levels = 22, FramesOnEach = 300;

// A frame of the title without its drawing, over all the levels that it shows.
static void TitleFrame(benchmark::State& state)
{
    Options options;
    options.HasWindow = false;
    options.IsSilent = true;
    options.Saves = std::filesystem::temp_directory_path() / "title-benchmark";
    Program program(options);
    World& world = program.GetWorld();
    world.Drawing = {};
    world.IsSeen = false;
    world.ChangeScene("Title");
    for (int i = 0; i < 10; ++i) // until all is read
        world.Frame(Options::FixedFrame);

    double longest = 0; // milliseconds
    int most = 0, frame = 0;
    for (auto _ : state)
    {
        // The count goes up first, so Space comes in frames 300, 600 and so on up to 6600, the
        // last one.
        if (++frame % FramesOnEach == 0)
        {
            Input::Feed({.What = InputEvent::Kind::KeyPressed, .Key = KeyCode::Space});
            Input::Feed({.What = InputEvent::Kind::KeyReleased, .Key = KeyCode::Space});
        }
        // Hands over the input fed above, so it has to come before the world's frame. The
        // benchmark's mean includes it, while the longest frame does not.
        Input::BeginFrame();
        const auto begin = std::chrono::steady_clock::now();
        world.Frame(Options::FixedFrame);
        const std::chrono::duration<double, std::milli> passed =
            std::chrono::steady_clock::now() - begin;
        longest = std::max(longest, passed.count());
        // Without a Units instance the frame counts as having no enemies.
        most = std::max(most, Units::Instance() ? Units::EnemyCount() : 0);
    }
    state.counters["longest"] = longest;
    state.counters["living"] = most;
}
BENCHMARK(TitleFrame)->Iterations(Levels* FramesOnEach)->Unit(benchmark::kMillisecond);
