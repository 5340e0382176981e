/*
 * Times finding the topmost thing under a point among a thousand buttons spread over the screen.
 */
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIPointer.h"

#include <benchmark/benchmark.h>

// What lies under the pointer, among as many buttons as a map with open windows has.
static void PickAmong1000Buttons(benchmark::State& state)
{
    // Has to come before the first spawn, as Button is made from a template.
    Template::SetFolders({Resources::Root() / "templates"});
    World world;
    world.Lasting().AddChild("camera").Add<Camera>();
    for (int i = 0; i < 1000; ++i)
    {
        // 25 rows of 40: button 45 lies at (-2.4, -1.66).
        const Vec2 place{static_cast<float>(i % 40) * 0.16f - 3.2f,
                         static_cast<float>(i / 40) * 0.14f - 1.8f};
        SpawnAt<HitArea>("Button", place, world.Screen());
    }
    for (auto _ : state)
        benchmark::DoNotOptimize(UIPointer::TopmostAt(world, {640, 360}));
}
BENCHMARK(PickAmong1000Buttons)->Unit(benchmark::kMicrosecond);
