/*
 * Times text: laying out a tooltip from scratch, and drawing a mesh of 3,000 letters into a
 * canvas, without a window.
 */
#include "engine/render/Canvas.h"
#include "engine/scene/World.h"
#include "engine/text/TextMesh.h"

#include <benchmark/benchmark.h>

// A tooltip of four lines.
static const std::string Tooltip =
    "^Cffcf5cffSharper teeth^R\nEvery blade cuts deeper and keeps turning for ^C9fe56eff2 s^R "
    "after a "
    "jam. Hold the portal for 3 more waves, and the lair keeps half of its gold.";

static void SetTooltip(benchmark::State& state)
{
    TextStyle style;
    // The text holds one line break; the others come from wrapping at this width.
    style.WrapWidth = 150;
    for (auto _ : state)
        benchmark::DoNotOptimize(TextLayout(Tooltip, style));
}
BENCHMARK(SetTooltip)->Unit(benchmark::kMicrosecond);

// As many letters as a full battle screen shows.
static void Draw3000Letters(benchmark::State& state)
{
    World world;
    auto& mesh = world.Screen().AddChild("text").Add<TextMesh>();
    mesh.SetText(std::string(3000, 'x'));
    mesh.ChangeStyle().WrapWidth = 400;
    Canvas canvas;
    // Set once, before the loop; Clear in each round keeps the letters from piling up.
    canvas.SetToPixels({{300, 0}, {0, 300}, {}});
    for (auto _ : state)
    {
        canvas.Clear();
        mesh.Draw(canvas);
    }
}
BENCHMARK(Draw3000Letters)->Unit(benchmark::kMicrosecond);
