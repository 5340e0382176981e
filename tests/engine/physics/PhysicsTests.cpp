/*
 * Builds small scenes of walls, units and shots, runs them in fixed steps and compares positions,
 * speeds and contacts with values worked out by hand. The fixture owns the world and its helpers
 * put objects into it; a test then sets velocities or moves transforms and lets frames pass.
 * Contacts come back through a listener that writes them into a string, "+name" for a beginning
 * and "=name" while they last, so one comparison covers what was touched, how often and in which
 * order. The last test goes without the fixture: it plays one random scene twice and compares the
 * final places bit by bit.
 */
#include "engine/math/Random.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CircleCollider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

#include <cstring>

namespace
{
// A step moves a body by its speed times 0.02: a shot of 15 goes 0.3 units, one of 200 goes 4. The
// expected places below are worked out from this.
constexpr float Step = 0.02f; // seconds

// Notes its contacts, and does what the test wants.
class Feeler : public Component, public ContactListener
{
public:
    // Keeps growing until a test clears it, so a shot that is switched off and on again still
    // carries its earlier entries.
    std::string Log;
    std::function<void(const Contact&)> OnBegin;
    std::vector<Vec2> Places; // of its own, at each beginning

    void OnContactBegins(Collider&, const Contact& contact) override
    {
        // Name and place are noted before the test's own code runs, because OnBegin may destroy
        // the object this part sits on. Nothing of the part is used after that call.
        Log += "+" + contact.Other->GetObject().Name();
        Places.push_back(Position());
        if (OnBegin)
            OnBegin(contact);
    }
    void OnContactLasts(Collider&, const Contact& contact) override
    {
        Log += "=" + contact.Other->GetObject().Name();
    }
};

// GoogleTest builds a new fixture for each test, so no test sees the objects of another.
struct Physical : testing::Test
{
    Object& Make(std::string name, int layer, Vec2 place)
    {
        Object& made = TheWorld.Battle().AddChild(std::move(name));
        made.SetLayer(layer);
        made.GetTransform().SetPosition(place);
        return made;
    }
    BoxCollider& MakeWall(Rect room, int layer = Layer::Wall, std::string name = "wall")
    {
        // The object stands in the middle of the room and the box lies around it: {{2, -1}, {2.01,
        // 1}} gives an object at (2.005, 0) with a box of 0.01 by 2. There is no body, so nothing
        // moves it.
        auto& wall = Make(std::move(name), layer, room.Centre()).Add<BoxCollider>();
        wall.SetSize(room.Size());
        return wall;
    }
    Body& MakeUnit(Vec2 place, int layer = Layer::GroundUnit, std::string name = "unit")
    {
        Object& unit = Make(std::move(name), layer, place);
        // This radius is part of many expected numbers: a unit is stopped with its centre 0.1 in
        // front of a wall.
        unit.Add<CircleCollider>().SetRadius(0.1f);
        return unit.Add<Body>();
    }
    Body& MakeShot(Vec2 place, Vec2 velocity, float radius = 0.02f)
    {
        Body& shot = MakeUnit(place, Layer::Shot, "shot");
        auto* collider = shot.GetObject().GetComponent<CircleCollider>();
        collider->SetRadius(radius);
        // As a trigger the shot reports what it touches but isn't stopped by it; a test that wants
        // it to stop must say so in OnBegin.
        collider->SetTrigger(true);
        shot.GetObject().Add<Feeler>();
        shot.SetVelocity(velocity);
        return shot;
    }
    // The object must carry a Feeler, since the pointer is followed unchecked. MakeShot adds one,
    // MakeUnit does not. The reference is good only as long as the object lives.
    static Feeler& FeelerOf(Component& part) { return *part.GetObject().GetComponent<Feeler>(); }
    void Steps(int count)
    {
        while (count-- > 0)
            TheWorld.Frame(Step);
    }

    World TheWorld;
};
} // namespace

// -------------------------------------------------------------------------------------- shots

TEST_F(Physical, AFastShotNeverPassesThroughAThinWall)
{
    for (int i = 0; i < 50; ++i)
    {
        auto& wall = MakeWall({{2, -1}, {2.01f, 1}});
        // The start shifts by 0.013 each round, so the wall falls at another point of a step each
        // time. Even rounds go 4 units a step, odd ones 0.3, both far more than the 0.05 that wall
        // and shot measure together.
        const float start = 0.013f * static_cast<float>(i);
        Body& shot = MakeShot({start, 0}, {i % 2 ? 15.f : 200.f, 0});
        FeelerOf(shot).OnBegin = [&](const Contact& contact) {
            // The point lies on the near face of the wall, at 2, and the centre of the shot one
            // radius before it: 2 - 0.02 = 1.98.
            EXPECT_NEAR(contact.Point.X, 2, 1e-3f);
            EXPECT_NEAR(shot.Position().X, 1.98f, 3e-3f); // it stands where it touched
            EXPECT_EQ(contact.Normal, (Vec2{-1, 0}));
        };
        Steps(12);
        EXPECT_EQ(FeelerOf(shot).Log, "+wall");
        EXPECT_GT(shot.Position().X, 2.1f); // a trigger flies on, unless told otherwise
        wall.GetObject().Destroy();
        shot.GetObject().Destroy();
    }
}

TEST_F(Physical, AShotAndAUnitThatRunTowardsEachOtherMeet)
{
    for (int i = 0; i < 50; ++i)
    {
        // Both go 0.3 a step towards each other, so the gap closes by 0.6 while the radii add up
        // to just 0.03. Comparing only where they stand after each step would miss many of the
        // fifty starts.
        Body& shot = MakeShot({0, 0}, {15, 0});
        Body& unit = MakeUnit({2 + 0.01f * static_cast<float>(i), 0});
        unit.GetObject().GetComponent<CircleCollider>()->SetRadius(0.01f);
        for (int step = 0; step < 12; ++step)
        {
            // Moved through its transform and not by a velocity, so the step has to take such a
            // move into account as well.
            unit.GetTransform().Move({-0.3f, 0});
            Steps(1);
        }
        EXPECT_EQ(FeelerOf(shot).Log, "+unit");
        shot.GetObject().Destroy();
        unit.GetObject().Destroy();
    }
}

TEST_F(Physical, AShotHitsInTheOrderOfItsWay)
{
    // Made in the reverse of the expected order, so the order of creation can't give the right
    // answer. The shot's centre touches a at 0.05 - 0.04 = 0.01, b at 0.15 - 0.12 = 0.03 and c at
    // 0.25 - 0.12 = 0.13, all within one step of 0.4.
    MakeUnit({0.25f, 0}, Layer::GroundUnit, "c");
    MakeUnit({0.15f, 0}, Layer::FlyingUnit, "b");
    MakeUnit({0.05f, 0}, Layer::GroundUnit, "a")
        .GetObject()
        .GetComponent<CircleCollider>()
        ->SetRadius(0.02f);
    Body& shot = MakeShot({-0.1f, 0}, {20, 0});
    Steps(1);
    EXPECT_EQ(FeelerOf(shot).Log, "+a+b+c");
    EXPECT_NEAR(shot.Position().X, 0.3f, 1e-5f);
}

TEST_F(Physical, AHaltedShotHitsNothingBehindTheWall)
{
    MakeWall({{0.1f, -1}, {0.12f, 1}});
    MakeUnit({0.25f, 0});
    Body& shot = MakeShot({0, 0}, {20, 0});
    // Without the halt the step would end at 0.4 and touch the unit at 0.13 on the way. Halting at
    // 0.1 - 0.02 = 0.08 must also drop the hits that lie further along the same step.
    FeelerOf(shot).OnBegin = [&](const Contact&) { shot.Halt(); };
    Steps(1);
    EXPECT_EQ(FeelerOf(shot).Log, "+wall");
    EXPECT_NEAR(shot.Position().X, 0.08f, 3e-3f);

    // Thrown back where it touched, it goes its new way from there.
    shot.SetVelocity({-5, 0});
    // Two steps of 0.1 lead from 0.08 to -0.12. The first already takes it off the wall, so no
    // "=wall" is added.
    Steps(2);
    EXPECT_NEAR(shot.Position().X, -0.12f, 3e-3f);
    EXPECT_EQ(FeelerOf(shot).Log, "+wall");
}

TEST_F(Physical, AHitMayDoAnything)
{
    Body& victim = MakeUnit({0.2f, 0}, Layer::GroundUnit, "victim");
    MakeUnit({0.25f, 0.05f}, Layer::GroundUnit, "neighbour");
    auto& wall = MakeWall({{0.4f, -1}, {0.5f, 1}}, Layer::BreakableWall);
    // One step goes 0.5 units. It touches the victim first, at about 0.08, and would go on to the
    // neighbour and to the wall at 0.38, but both are destroyed during that first contact.
    Body& shot = MakeShot({0, 0}, {25, 0});
    Body* split = nullptr;
    FeelerOf(shot).OnBegin = [&](const Contact& contact) {
        for (const Contact& near : Physics::InCircle(contact.Point, 1, ~0u))
            if (near.Other->GetObject().Name() != "shot")
                near.Other->GetObject().Destroy(); // also those that come later in the list
        // What is destroyed has to be gone from queries at once, not only when the frame ends.
        EXPECT_TRUE(Physics::InCircle(contact.Point, 1, ~MaskOf(Layer::Shot)).IsEmpty());
        split = &MakeShot(contact.Point, {0, 1});
        MakeWall({{0.3f, -1}, {0.35f, 1}}, Layer::Wall, "new");
        shot.GetObject().Destroy();
    };
    // A Ref turns false when its target is gone, which a plain pointer could not tell.
    const Ref<Component> watched[] = {&victim, &wall, &shot};
    Steps(1);
    for (const auto& one : watched)
        EXPECT_FALSE(one);
    Steps(3);
    // Three steps at speed 1 make 0.06; the tolerance is the way of one step.
    EXPECT_NEAR(split->Position().Y, 0.06f, 0.02f);
}

TEST_F(Physical, ASwitchedOffShotFliesAgainAsIfNothingHadBeen)
{
    MakeWall({{0.1f, -1}, {0.12f, 1}});
    Body& shot = MakeShot({0, 0}, {20, 0});
    FeelerOf(shot).OnBegin = [&](const Contact&) { shot.GetObject().SetActive(false); };
    Steps(3);
    EXPECT_NEAR(shot.Position().X, 0.08f, 3e-3f);
    // The velocity of 20 is not set again, so it has to survive the pause. From -0.2 the shot goes
    // 0.4 and touches the unit at 0.15 - 0.12 = 0.03. Neither a late "=wall" nor anything between
    // the old place and the new may show up in the log.
    shot.GetTransform().SetPosition({-0.2f, 5});
    shot.GetObject().SetActive(true);
    MakeUnit({0.15f, 5});
    Steps(1);
    EXPECT_EQ(FeelerOf(shot).Log, "+wall+unit");
}

// ------------------------------------------------------------------------------ bodies and walls

TEST_F(Physical, AForceChangesTheSpeedAlikeWhateverTheStep)
{
    for (const float step : {0.02f, 0.01f, 0.003f})
    {
        Body& unit = MakeUnit({0, 0});
        unit.SetMass(2);
        unit.SetDamping(4);
        unit.AddForce({400, 0});
        // The force counts as if it acted for 0.02 seconds, whatever the length of the frames that
        // follow: 400 * 0.02 / 2 = 4.
        EXPECT_FLOAT_EQ(unit.Velocity().X, 4);
        for (float time = 0; time < 4; time += step)
            TheWorld.Frame(step);
        EXPECT_NEAR(unit.Position().X, 1, 2e-3f); // speed / damping, whatever the step
        // Pure decay would still leave about 4 * e^-16 after four seconds. The exact comparison
        // asks that so small a speed becomes nothing.
        EXPECT_EQ(unit.Velocity(), Vec2{});
        unit.GetObject().Destroy();
    }
}

TEST_F(Physical, AThrownUnitStopsAtWallsAndGlidesAlongThem)
{
    // Two walls make one floor; nothing catches on the seam.
    MakeWall({{-1, -1}, {1, 0}});
    MakeWall({{1, -1}, {3, 0}});
    MakeWall({{2, 0}, {3, 1}});
    Body& unit = MakeUnit({0, 0.15f});
    // The floor stops the fall with the centre at 0.1, but the 7 along it must stay whole: five
    // steps of 0.14 make 0.7.
    unit.SetVelocity({7, -7});
    Steps(5);
    EXPECT_NEAR(unit.Position().X, 0.7f, 1e-3f);
    EXPECT_NEAR(unit.Position().Y, 0.1f, 2e-3f);
    // Forty steps would carry it 5.6 units further. The wall at 2 holds the centre at 2 - 0.1 =
    // 1.9, and since the floor has taken the other part of the speed, nothing is left.
    Steps(40);
    EXPECT_NEAR(unit.Position().X, 1.9f, 2e-3f);
    EXPECT_NEAR(unit.Velocity().Length(), 0, 1e-5f);

    // It can always leave, also from inside a wall.
    unit.GetTransform().SetPosition({1.5f, -0.05f});
    // The centre lies 0.05 below the top of the floor. Ten steps of 0.1 must lift it by exactly
    // one unit, from -0.05 to 0.95, neither held back nor pushed out faster.
    unit.SetVelocity({0, 5});
    Steps(10);
    EXPECT_NEAR(unit.Position().Y, 0.95f, 1e-3f);
}

TEST_F(Physical, AUnitThatHasComeToRestStaysThereWhenItIsHit)
{
    Body& unit = MakeUnit({0, 0});
    unit.SetDamping(10);
    unit.SetVelocity({7, 0});
    // Two seconds at damping 10 leave about 7 * e^-20 by decay alone. The speed has to be exactly
    // nothing, or the exact comparisons of the place below could not hold.
    Steps(100);
    EXPECT_EQ(unit.Velocity(), Vec2{});
    const Vec2 place = unit.Position();
    Body& shot = MakeShot(place + Vec2{0.3f, 0}, {-15, 0});
    FeelerOf(shot).OnBegin = [&](const Contact&) { EXPECT_EQ(unit.Position(), place); };
    // The first step ends with the shot right on the unit, the second 0.3 beyond it, so there is
    // one beginning and no "=unit".
    Steps(3);
    EXPECT_EQ(FeelerOf(shot).Log, "+unit");
    EXPECT_EQ(unit.Position(), place);
}

TEST_F(Physical, AGemBouncesByTheHigherShare)
{
    Template::Add("Mattress",
                  R"({"components": {"BoxCollider": {"size": [1, 2], "bounce": 0.5}}})");
    Spawn<BoxCollider>("Mattress", Make("wall", Layer::Wall, {1.5f, 0}));
    Body& gem = MakeUnit({0.8f, 0}, Layer::Gem, "gem");
    gem.GetObject().Add<Feeler>();
    // The mattress is 1 wide around 1.5, so its face is at 1 and the gem touches with its centre
    // at 0.9, after 0.01 seconds. The other 0.01 seconds at speed 5 bring it back to 0.85. The 1
    // along the face stays as it was.
    gem.SetVelocity({10, 1});
    Steps(1);
    EXPECT_EQ(gem.Velocity(), (Vec2{-5, 1}));
    EXPECT_NEAR(gem.Position().X, 0.85f, 1e-3f); // half a step to the wall, the other half back
    EXPECT_EQ(FeelerOf(gem).Log, "+Mattress");
}

TEST_F(Physical, WhatItsCodeMovesTouchesWithoutBeingPushed)
{
    MakeWall({{0, -1}, {0.1f, 1}});
    Body& unit = MakeUnit({-0.5f, 0});
    unit.GetObject().Add<Feeler>();
    for (int step = 0; step < 20; ++step)
    {
        const Vec2 place{-0.5f + 0.05f * static_cast<float>(step), 0};
        unit.GetTransform().SetPosition(place);
        Steps(1);
        EXPECT_EQ(unit.Position(), place);
    }
    const std::string& log = FeelerOf(unit).Log;
    EXPECT_EQ(log.substr(0, 10), "+wall=wall");
    EXPECT_EQ(log.rfind('+'), 0u);
    // Wall and unit touch while the centre is between -0.1 and 0.2. With 0.05 a step that makes
    // seven places, and each entry has five characters: one "+wall" and six "=wall".
    EXPECT_EQ(log.size(), 5u * 7); // over 0.3 units, and not when it has left

    // What jumps touches nothing between.
    FeelerOf(unit).Log.clear();
    // The jump leads from 0.45 to -3, right across the wall, and must not be taken for a way that
    // was travelled.
    unit.GetTransform().SetPosition({-3, 0});
    Steps(1);
    EXPECT_EQ(FeelerOf(unit).Log, "");
}

TEST_F(Physical, ARestingBoulderFeelsWhoeverLeansOnIt)
{
    auto& boulder = MakeWall({{0, 0}, {0.3f, 0.3f}}, Layer::Object, "boulder").GetObject();
    auto& feeler = boulder.Add<Feeler>(); // without a body
    // The unit's edge reaches 0.005 into the boulder. Neither of them moves, and the contact must
    // still be told in each step.
    MakeUnit({-0.095f, 0.15f});
    Steps(3);
    EXPECT_EQ(feeler.Log, "+unit=unit=unit");
    TheWorld.Speed = 0; // a pause
    // The two still touch, but while no time passes a lasting contact must not be told again.
    Steps(1);
    TheWorld.Speed = 1;
    EXPECT_EQ(feeler.Log, "+unit=unit=unit");
    feeler.SetEnabled(false);
    Steps(1);
    EXPECT_EQ(feeler.Log, "+unit=unit=unit");
}

TEST_F(Physical, OnlyLayersOfTheTableMeet)
{
    EXPECT_EQ(MeetingLayers[Layer::Fallen], 0u);
    for (int one = 0; one < Layer::Count; ++one)
        for (int other = 0; other < Layer::Count; ++other)
            EXPECT_EQ(!(MeetingLayers[one] & MaskOf(other)), !(MeetingLayers[other] & MaskOf(one)));

    MakeUnit({0, 0}, Layer::GroundUnit, "one").GetObject().Add<Feeler>();
    Body& fallen = MakeUnit({0.05f, 0}, Layer::GroundUnit, "fallen");
    // Without any speed the shot lies over both units from the start. The layer of one of them
    // changes only after its collider exists, so the collider has to follow its object.
    Body& shot = MakeShot({0.05f, 0}, {});
    fallen.GetObject().SetLayer(Layer::Fallen);
    Steps(1);
    EXPECT_EQ(FeelerOf(shot).Log, "+one");
}

TEST_F(Physical, IgnoredPairsLetEachOtherPass)
{
    auto& door = MakeWall({{0.5f, -1}, {0.6f, 1}}, Layer::Object, "door");
    MakeWall({{1, -1}, {1.1f, 1}});
    Body& hero = MakeUnit({0, 0});
    hero.GetObject().Add<Feeler>();
    auto& own = *hero.GetObject().GetComponent<CircleCollider>();
    // Only this pair is ignored. The door would have held the hero at 0.4; now it gets through and
    // the wall stops it at 1 - 0.1 = 0.9.
    Physics::Ignore(own, door);
    hero.SetVelocity({5, 0});
    Steps(20);
    EXPECT_NEAR(hero.Position().X, 0.9f, 1e-3f);
    EXPECT_EQ(FeelerOf(hero).Log.substr(0, 5), "+wall");
    Physics::StopIgnoring(own, door);
    // On the way back the door counts again, and its far side stops the hero at 0.6 + 0.1 = 0.7.
    hero.SetVelocity({-5, 0});
    Steps(20);
    EXPECT_NEAR(hero.Position().X, 0.7f, 1e-3f);
}

// ----------------------------------------------------------------------- colliders and queries

TEST_F(Physical, QueriesSeeWhatWasWrittenAMomentAgo)
{
    // No frame passes in this test, so each query has to take in the latest changes by itself.
    Body& unit = MakeUnit({0, 0});
    const auto at = [](Vec2 point) {
        return !Physics::At(point, MaskOf(Layer::GroundUnit)).IsEmpty();
    };
    EXPECT_TRUE(at({0, 0}));
    unit.GetTransform().SetPosition({5, 5});
    EXPECT_TRUE(at({5, 5}) && !at({0, 0}));
    auto& collider = *unit.GetObject().GetComponent<CircleCollider>();
    collider.SetRadius(1);
    EXPECT_TRUE(at({5.9f, 5}));
    collider.SetOffset({2, 0});
    unit.GetTransform().SetRotation(90);
    // The offset turns with the object: (2, 0) becomes (0, 2) and the centre lies at (5, 7). With
    // radius 1 it covers (5, 7.9), while (5.9, 5) is about 2.2 away.
    EXPECT_TRUE(at({5, 7.9f}) && !at({5.9f, 5}));
    unit.GetObject().SetLayer(Layer::Corpse);
    EXPECT_FALSE(at({5, 7}));
    unit.GetObject().SetLayer(Layer::GroundUnit);
    unit.SetEnabled(false); // not simulated
    EXPECT_FALSE(at({5, 7}));
    unit.SetEnabled(true);
    EXPECT_TRUE(at({5, 7}));
    unit.Destroy(); // its collider stays, as a boulder's in its hole
    EXPECT_TRUE(at({5, 7}));
    EXPECT_EQ(collider.GetBody(), nullptr);
    collider.SetEnabled(false);
    EXPECT_FALSE(at({5, 7}));
}

TEST_F(Physical, AMergedWallTellsWhichOfItsCellsWasHit)
{
    MakeWall({{0, 0}, {0.32f * 5, 0.32f}});
    // Lies behind the start at height 2, seen along the ray, and so must not be hit.
    MakeWall({{0, 3}, {1, 4}});
    const Contact contact = Physics::FirstAlong({0.7f, 2}, {0, -5}, MaskOf(Layer::Wall));
    ASSERT_TRUE(contact);
    EXPECT_NEAR(contact.Distance, 1.68f, 1e-5f);
    // 0.7 / 0.32 is 2.19, which is cell 2. The height is the delicate one: a point exactly on the
    // upper edge would give 0.32 / 0.32 = 1, a cell that doesn't exist, so the point has to lie a
    // little inside.
    EXPECT_EQ(static_cast<int>(contact.PointInside().X / 0.32f), 2);
    EXPECT_EQ(static_cast<int>(contact.PointInside().Y / 0.32f), 0);
    // This ray ends at 0.4, 0.08 above the wall. A width of 0.1 bridges that gap in the next line.
    EXPECT_FALSE(Physics::FirstAlong({0.7f, 2}, {0, -1.6f}, MaskOf(Layer::Wall)));
    EXPECT_TRUE(Physics::FirstAlong({0.7f, 2}, {0, -1.6f}, MaskOf(Layer::Wall), 0.1f));
    EXPECT_FALSE(Physics::FirstAlong({0.7f, 2}, {0, -5}, MaskOf(Layer::Object)));
}

TEST_F(Physical, ACollidersOwnerIsSoughtUpToItsBody)
{
    auto& tile = TheWorld.Battle().AddChild("tile");
    auto& onTile = tile.Add<Feeler>();
    auto& unit = tile.AddChild("unit");
    unit.Add<Body>();
    auto& head = unit.AddChild("head").Add<CircleCollider>();
    auto& loose = tile.AddChild("stone").Add<CircleCollider>();
    EXPECT_EQ(head.Owner<Body>(), &unit.GetComponent<Body>()[0]);
    // The search ends at the object with the body, so the listener on the tile above it stays
    // unseen. The stone has no body over it and is followed up to the tile.
    EXPECT_EQ(head.Owner<Feeler>(), nullptr);
    EXPECT_EQ(loose.Owner<Feeler>(), &onTile);
    EXPECT_EQ(loose.Owner<ContactListener>(), &onTile);
    onTile.Destroy();
    EXPECT_EQ(loose.Owner<Feeler>(), nullptr);
}

// Says when it is ready to hit.
class Primer : public Component
{
public:
    bool IsReady = false;

protected:
    void Start() override { IsReady = true; }
};

TEST_F(Physical, PartsThatComeLaterAreSeen)
{
    MakeWall({{1, -1}, {1.1f, 1}});
    Body& shot = MakeUnit({0, 0}, Layer::Shot);
    const auto* collider = shot.GetObject().GetComponent<CircleCollider>();
    // Asked before the part exists: an answer of "none" that is remembered must not hide the
    // Primer added later.
    EXPECT_EQ(collider->Owner<Primer>(), nullptr);
    Steps(2);
    auto& primer = shot.GetObject().Add<Primer>();
    auto& feeler = shot.GetObject().Add<Feeler>();
    EXPECT_EQ(collider->Owner<Primer>(), &primer);

    // However fast it is, it hits nothing before it is ready.
    feeler.OnBegin = [&](const Contact&) { EXPECT_TRUE(primer.IsReady); };
    // The step of 1.2 units reaches the wall after 0.9, so the contact falls into the very first
    // frame of the new parts. Start has to run before bodies move.
    shot.SetVelocity({60, 0});
    Steps(1);
    EXPECT_EQ(feeler.Log, "+wall");

    // In a cart it belongs to the cart.
    Object& cart = MakeUnit({5, 0}, Layer::MineCart, "cart").GetObject();
    Object& load = Make("load", Layer::Shot, {5, 0});
    const auto& box = load.Add<BoxCollider>();
    // The collider existed before it got its new parent, so the body it belongs to has to be
    // looked up anew.
    load.SetParent(cart);
    EXPECT_EQ(box.GetBody(), cart.GetComponent<Body>());
}

TEST_F(Physical, TemplatesGiveBodiesAndColliders)
{
    Template::Add("Crate", R"({ "layer": 31, "components": {
        "BoxCollider": { "size": [1, 0.5], "offset": [0, 1], "bounce": 0.3 },
        "CircleCollider": { "radius": 0.2, "isTrigger": true },
        "Body": { "mass": 4, "damping": 2, "isKinematic": true } } })");
    Body* crate = SpawnAt<Body>("Crate", {3, 0}, TheWorld.Battle());
    const Contacts contacts = Physics::InBox({4, 2}, {2, -2}, MaskOf(Layer::Clutter));
    int count = 0;
    for (const Contact& contact : contacts)
        count += contact.Owner<Body>() == crate;
    // Both colliders of the crate are found, each with a contact of its own, and both lead to the
    // same body.
    EXPECT_EQ(count, 2);
    EXPECT_EQ(crate->GetObject().GetComponent<BoxCollider>()->Bounds(),
              (Rect{{2.5f, 0.75f}, {3.5f, 1.25f}}));
}

// Two worlds that are treated alike stay alike to the last bit, whatever is done in a contact.
TEST(Physics, IsExact)
{
    Template::Add("Rubber", R"({"components": {"BoxCollider": {"bounce": 0.9}}})");
    const auto play = [] {
        World world;
        world.Speed = 2;
        // All choices come from this one generator. A single contact more, or two in another
        // order, shifts every later number, so a small difference between the runs grows until the
        // end shows it.
        Random random(3);
        const auto make = [&](int layer) -> Object& {
            Object& made = world.Battle().AddChild("thing");
            made.SetLayer(layer);
            // Inside braces the values are drawn from left to right, so X always gets the first
            // number. Arguments of a plain call would have no such fixed order.
            made.GetTransform().SetPosition({random.Range(-4, 4), random.Range(-4, 4)});
            return made;
        };
        std::function<void()> throwOne = [&] {
            Object& object = make(random.OneIn(3) ? Layer::Shot : Layer::GroundUnit);
            auto& collider = object.Add<CircleCollider>();
            collider.SetRadius(0.05f);
            collider.SetTrigger(object.Layer() == Layer::Shot);
            Ref<Body> body = &object.Add<Body>();
            body->SetVelocity(random.Direction() * 6);
            // The Ref is copied because the local variable is gone when throwOne returns. Object
            // and collider are references, so capturing them leads to the things themselves.
            object.Add<Feeler>().OnBegin = [&, body](const Contact& contact) {
                Object& other = contact.Other->GetObject();
                auto* otherBody = contact.Owner<Body>();
                // An earlier contact may have destroyed the body while its collider still touches
                // things.
                if (!body)
                    return;
                switch (random.Next(12))
                {
                case 0:
                    object.Destroy();
                    return throwOne();
                case 1:
                    other.Destroy();
                    return throwOne();
                case 2:
                    return collider.SetEnabled(false);
                case 3:
                    return body->Destroy();
                case 4:
                    return otherBody ? otherBody->SetEnabled(false) : contact.Other->Destroy();
                case 5:
                    return other.SetLayer(Layer::Fallen);
                case 6:
                    return object.SetActive(false);
                case 7:
                    return object.GetTransform().SetPosition({});
                case 8:
                    return Physics::Ignore(collider, *contact.Other);
                case 9:
                    return otherBody ? otherBody->SetVelocity({}) : body->Halt();
                case 10:
                    for (const Contact& near : Physics::InCircle(contact.Point, 0.3f, ~0u))
                        if (auto* thrown = near.Owner<Body>())
                            thrown->AddImpulse(near.Normal * -2);
                    return;
                default:
                    return body->SetVelocity(contact.Normal * 6);
                }
            };
        };
        for (int i = 0; i < 40; ++i)
            Spawn<BoxCollider>("Rubber", make(Layer::Wall));
        for (int i = 0; i < 300; ++i)
            throwOne();
        std::vector<Vec2> places;
        for (int frame = 0; frame < 200; ++frame)
        {
            // The frames last 0, 0.013 and 0.026 seconds in turn, doubled by the world's speed, so
            // empty and uneven frames are covered too.
            world.Frame(frame % 3 * 0.013);
            throwOne();
        }
        for (std::size_t i = 0; i < world.Battle().ChildCount(); ++i)
            places.push_back(world.Battle().Child(i).GetTransform().Position());
        return places;
    };
    const auto first = play(), second = play();
    // Has to stop the test on a difference, since memcmp reads as many places from the second list
    // as the first one has.
    ASSERT_EQ(first.size(), second.size());
    EXPECT_EQ(std::memcmp(first.data(), second.data(), first.size() * sizeof(Vec2)), 0);
}
