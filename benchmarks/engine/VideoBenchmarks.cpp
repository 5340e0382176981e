#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/render/gpu/Projector.h"
#include "engine/scene/World.h"
#include "engine/video/VideoPlayer.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <thread>

// A second of a window in which a film plays (1) or stands still (0), in real time: what comes next
// is unpacked between its frames. No frame may feel that, so the longest one counts, too.
static void PlayVideo(benchmark::State& state)
{
    using Clock = std::chrono::steady_clock;
    using Seconds = std::chrono::duration<double>;
    constexpr int Rate = 60;
    Window window({.Width = 1280, .Height = 720, .IsOnScreen = false});
    World world;
    Projector projector(world);
    world.Lasting().AddChild("camera").Add<Camera>();
    auto& player = world.Screen().AddChild("film").Add<VideoPlayer>();
    player.SetSize({2.22f, 1.25f});
    if (!player.Play("VideoPreview/Preview_Spring.mp4"))
        return state.SkipWithError("no film was made here");
    while (!player.GetTexture())
        world.Frame(1.0 / Rate);

    double longestOfAll = 0;
    for (auto _ : state)
    {
        double sum = 0, longest = 0;
        for (int i = 0; i < Rate; ++i)
        {
            const auto begin = Clock::now();
            world.Frame(state.range(0) == 1 ? 1.0 / Rate : 0);
            window.Present();
            const double took = Seconds(Clock::now() - begin).count();
            sum += took;
            longest = std::max(longest, took);
            std::this_thread::sleep_until(begin + std::chrono::milliseconds(1000 / Rate));
        }
        state.SetIterationTime(sum);
        longestOfAll += longest;
    }
    state.counters["longest_ms"] =
        benchmark::Counter(1000 * longestOfAll, benchmark::Counter::kAvgIterations);
}
BENCHMARK(PlayVideo)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(6);
