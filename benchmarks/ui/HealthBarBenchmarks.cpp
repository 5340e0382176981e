#include "../../tests/battle/BattleFixture.h"

#include "data/Creatures.h"
#include "engine/render/Canvas.h"
#include "ui/battle/panels/UnitHPBars.h"
#include "ui/battle/panels/UnitMarks.h"
#include "ui/framework/input/IBattleView.h"

#include <benchmark/benchmark.h>

namespace
{
// Leaves field places unchanged as interface places, so no camera has a part in the result.
struct View : Component, IBattleView
{
    static void Describe(Fields&) {}
    void ShakeCamera(float, float) override {}
    Object& ParentOfTexts() const override { return GetObject(); }
    Vec2 FieldToInterface(Vec2 place) const override { return place; }
    Vec2 WayIntoView(const Rect&) const override { return {}; }
    Vec2 RealPosition() const override { return {}; }
};
} // namespace

// A throng in which everybody was hurt, and every tenth one wears a pin.
static void HealthBars(benchmark::State& state)
{
    std::vector<std::string> rows(30, "1" + std::string(28, '0') + "1");
    rows.front() = rows.back() = std::string(30, '1');
    rows[1][1] = 'A';
    rows[28][28] = '9';
    BattleFixture battle(rows);
    for (int i = 0; i < state.range(0); ++i)
    {
        // Fills the 28 by 28 inner cells row by row and then starts over: unit 30 stands at 3, 2,
        // and unit 784 shares 1, 1 with unit 0.
        Unit& unit = battle.Spawn(i % 10 ? UnitType::Warrior : UnitType::Priest,
                                  {1 + i % 28, 1 + i / 28 % 28});
        unit.RestoreHP(unit.MaxHP() * 0.3f);
    }
    battle.Wait(0.1f);
    auto& bars = battle.TheWorld.Battle().AddChild("Bars").Add<UnitHPBars>();
    auto& marks = battle.TheWorld.Battle().AddChild("Marks").Add<UnitMarks>();
    IBattleView::Present = &marks.GetObject().Add<View>();
    battle.Wait(0.1f);
    Canvas canvas;
    for (auto _ : state)
    {
        // Without this the vertices of all rounds would add up, and the counter below would not
        // show a single drawing.
        canvas.Clear();
        bars.Draw(canvas);
        marks.Draw(canvas);
    }
    state.counters["vertices"] = static_cast<double>(canvas.Vertices().size());
}
BENCHMARK(HealthBars)->Arg(40)->Arg(300)->Arg(1000)->Unit(benchmark::kMicrosecond);
