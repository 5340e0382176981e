/*
 * Times the physics on a field crowded with walls, units and shots: one step alone, a step
 * together with moving the units, and single queries. CrowdedField places everything at random
 * from a fixed seed. Go runs before each step: it moves the units and turns back shots that have
 * left the field. The step then moves the shots, and contacts throw them to new places.
 */
#include "engine/math/Random.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CircleCollider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/World.h"

#include <benchmark/benchmark.h>

namespace
{
constexpr float FieldSize = 40 * 0.32f; // units
constexpr float Step = 0.02f;           // seconds

// It ends where it hits, and another one takes its place elsewhere.
class Shot : public Component, public ContactListener
{
public:
    Random* Chance = nullptr;

    // Chance has to be set before the first step, since it is used here unchecked.
    void OnContactBegins(Collider&, const Contact&) override
    {
        GetTransform().SetPosition({Chance->Range(0, FieldSize), Chance->Range(0, FieldSize)});
    }
};

// A field of 40 x 40 tiles with a wall on every tenth, 1,000 units and 200 shots.
struct CrowdedField
{
    CrowdedField()
    {
        // A tenth of 40 x 40 tiles is 160.
        for (int i = 0; i < 160; ++i)
            Make(Layer::Wall).Add<BoxCollider>();
        for (int i = 0; i < 1000; ++i)
        {
            Object& unit = Make(Layer::GroundUnit);
            unit.Add<CircleCollider>().SetRadius(0.08f);
            Units.push_back(&unit.Add<Body>());
            // The way of one step: 0.5 units a second for 0.02 s make 0.01 units.
            Ways.push_back(Chance.Direction() * (0.5f * Step));
        }
        for (int i = 0; i < 200; ++i)
        {
            Object& shot = Make(Layer::Shot);
            auto& collider = shot.Add<CircleCollider>();
            collider.SetRadius(0.03f);
            collider.SetTrigger(true);
            shot.Add<Shot>().Chance = &Chance;
            Shots.push_back(&shot.Add<Body>());
            Shots.back()->SetVelocity(Chance.Direction() * 5);
        }
    }
    Object& Make(int layer)
    {
        Object& made = TheWorld.Battle().AddChild("thing");
        made.SetLayer(layer);
        made.GetTransform().SetPosition(Place());
        return made;
    }
    Vec2 Place() { return {Chance.Range(0, FieldSize), Chance.Range(0, FieldSize)}; }

    // Units go by their own code; shots that leave the field come back on the other side.
    void Go()
    {
        for (std::size_t i = 0; i < Units.size(); ++i)
        {
            const Vec2 place = Units[i]->Position();
            // Turns before the step would lead out: at 12.795 with 0.01 to go, 12.805 lies beyond
            // 12.8, so the unit goes back to 12.785.
            if (!Rect{{}, {FieldSize, FieldSize}}.Contains(place + Ways[i]))
                Ways[i] = -Ways[i];
            Units[i]->GetTransform().SetPosition(place + Ways[i]);
        }
        // A shot covers 5 * 0.02 = 0.1 units a step, so one that has just left is back inside a
        // step after its velocity is turned round.
        for (Body* shot : Shots)
            if (!Rect{{}, {FieldSize, FieldSize}}.Contains(shot->Position()))
                shot->SetVelocity(-shot->Velocity());
    }

    World TheWorld;
    Random Chance{1};
    std::vector<Body*> Units, Shots;
    // Ways[i] belongs to Units[i]; the two have to grow together.
    std::vector<Vec2> Ways;
};
} // namespace

static void StepPhysics(benchmark::State& state)
{
    CrowdedField battle;
    // The world brings its own Physics, found below its lasting objects.
    Physics& physics = *battle.TheWorld.Lasting().GetInChildren<Physics>();
    for (auto _ : state)
    {
        state.PauseTiming();
        battle.Go();
        state.ResumeTiming();
        physics.Step(Step);
    }
}
BENCHMARK(StepPhysics)->Unit(benchmark::kMicrosecond);

// The same with what moving the units costs, which the step above doesn't count.
static void MoveUnitsAndStepPhysics(benchmark::State& state)
{
    CrowdedField battle;
    Physics& physics = *battle.TheWorld.Lasting().GetInChildren<Physics>();
    for (auto _ : state)
    {
        battle.Go();
        physics.Step(Step);
    }
}
BENCHMARK(MoveUnitsAndStepPhysics)->Unit(benchmark::kMicrosecond);

template <class Query> static void AskPhysics(benchmark::State& state, Query query)
{
    CrowdedField battle;
    std::vector<Vec2> places;
    // The places are drawn beforehand, so that the random numbers aren't timed; after 256 queries
    // the first place comes up again.
    for (int i = 0; i < 256; ++i)
        places.push_back(battle.Place());
    std::size_t i = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(query(places[i++ % places.size()]));
}
constexpr LayerMask AnyUnit = MaskOf(Layer::GroundUnit, Layer::FlyingUnit);
BENCHMARK_CAPTURE(AskPhysics, CircleOfOneUnit,
                  [](Vec2 place) { return Physics::InCircle(place, 1, AnyUnit).IsEmpty(); });
// 2.99 tiles of 0.32, just short of three.
BENCHMARK_CAPTURE(AskPhysics, BoxOfThreeTiles, [](Vec2 place) {
    return Physics::InBox(place, place + Vec2{0.9568f, 0.9568f}, AnyUnit).IsEmpty();
});
// The way is about 1.98 units long.
BENCHMARK_CAPTURE(AskPhysics, FirstWallWithinTwoUnits, [](Vec2 place) {
    return static_cast<bool>(Physics::FirstAlong(place, {1.4f, 1.4f}, MaskOf(Layer::Wall)));
});
// The way is about 2.97 units long.
BENCHMARK_CAPTURE(AskPhysics, AllUnitsAlongThreeUnits, [](Vec2 place) {
    return Physics::Along(place, {1, -2.8f}, AnyUnit, 0.05f).IsEmpty();
});
