/*
 * Times the light controller's LateUpdate on a 40 x 40 field, alone or with a thousand shadow
 * casters. LitLevel lays out field, camera, controller and lights and steps the world once;
 * RunFrames then shifts some of the lights with the clock stopped and times the controller by
 * itself. The controller's record of its work ends up in the counters.
 */
#include "../../tests/battle/grid/FieldFixture.h"

#include "battle/lighting/FieldLightController.h"
#include "battle/lighting/ShadowCaster.h"
#include "engine/render/Camera.h"

#include <benchmark/benchmark.h>

namespace
{
// A hundred lights in sight, on a field full of pillars. Without a window, so that only the game's
// own work counts: what it would hand to the graphics card is told beside the time.
struct LitLevel
{
    static constexpr int Count = 100, Side = 40;

    static std::vector<std::string> Rows()
    {
        std::vector<std::string> rows(Side, std::string(Side, '0'));
        // Pillars of 2 x 2 tiles, repeating every 4 rows and 5 columns. The two marks below fall
        // on open tiles, as 2 % 4 and 38 % 4 are both 2.
        for (int row = 0; row < Side; ++row)
            for (int column = 0; column < Side; ++column)
                if (row % 4 < 2 && column % 5 < 2)
                    rows[static_cast<std::size_t>(row)][static_cast<std::size_t>(column)] = '1';
        rows[2][2] = 'A';
        rows[Side - 2][Side - 2] = '9';
        return rows;
    }

    LitLevel()
    {
        World& world = Drawn.TheWorld;
        world.Lasting().AddChild("Eye").Add<Camera>().SetBaseSize({30, 30});
        Controller = &world.Battle().AddChild("Lights").Add<FieldLightController>();
        for (int i = 0; i < Count; ++i)
        {
            Object& object = world.Battle().AddChild("Light");
            // Ten by ten lights, 4 tiles apart: light 37 stands at (30.5, 14.5) tiles.
            object.GetTransform().SetPosition(
                Vec2{static_cast<float>(i % 10) * 4 + 2.5f, static_cast<float>(i / 10) * 4 + 2.5f} *
                GameConstants::TileSize);
            Lights.push_back(&object.Add<FieldLight>());
            Lights.back()->SetRadius(1.1f);
        }
        Drawn.Step();
    }

    // Holds the world in which the controller and the lights live; the pointers below are good as
    // long as it stands.
    FieldFixture Drawn{Rows()};
    FieldLightController* Controller;
    std::vector<FieldLight*> Lights;
};

void RunFrames(benchmark::State& state, LitLevel& level, int moving)
{
    float way = 0.02f;
    for (auto _ : state)
    {
        state.PauseTiming();
        // Back and forth by 0.02, so the lights don't drift however many rounds run.
        way = -way;
        // Spreads the moving ones evenly: 10 of 100 are lights 0, 10, 20 and so on to 90. With 0
        // the loop is skipped, and so is the division.
        for (int i = 0; i < moving; ++i)
            level.Lights[static_cast<std::size_t>(i * LitLevel::Count / moving)]
                ->GetTransform()
                .Move({way, 0});
        state.ResumeTiming();
        level.Controller->LateUpdate();
    }
    // Tells of the last frame, not of a sum over all.
    const auto& work = level.Controller->LastWork();
    state.counters["rebuilt"] = work.RebuiltShadows;
    state.counters["draws"] = work.DrawCalls;
    state.counters["bytes"] = static_cast<double>(work.Bytes);
}
} // namespace

static void HundredLights(benchmark::State& state)
{
    LitLevel level;
    RunFrames(state, level, static_cast<int>(state.range(0)));
}
BENCHMARK(HundredLights)->Arg(0)->Arg(10)->Arg(100)->Unit(benchmark::kMicrosecond);

static void HundredLightsOverACrowd(benchmark::State& state)
{
    LitLevel level;
    // 25 rows of 40, 1.6 tiles apart: unit 41 stands at (1.5, 2.1) tiles.
    for (int i = 0; i < 1000; ++i)
    {
        Object& unit = level.Drawn.TheWorld.Battle().AddChild("Unit");
        unit.GetTransform().SetPosition(
            Vec2{static_cast<float>(i % 40) + 0.5f, static_cast<float>(i / 40) * 1.6f + 0.5f} *
            GameConstants::TileSize);
        unit.Add<ShadowCaster>();
    }
    level.Drawn.Step();
    RunFrames(state, level, 10);
}
BENCHMARK(HundredLightsOverACrowd)->Unit(benchmark::kMicrosecond);
