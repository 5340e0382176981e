/*
 * Checks how a World brings objects, components, routines, templates and scenes to life, steps
 * them and ends them. Components write short entries into the one Probe::Log; a test runs frames
 * by hand and compares what Probe::Taken() hands over, so the expected strings fix the exact order
 * of calls. The log is static and outlives each World, which is why the fixture and Make() empty
 * it before a test looks. Templates are given as JSON and find component classes by the names that
 * COMPONENT makes known.
 */
#include "engine/scene/Single.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace std::string_literals;

// Notes what happens to it.
class Probe : public Component
{
public:
    // One log for all probes, so that the order between different objects shows as well.
    static inline std::string Log;
    std::string Name = "?";
    // Becomes empty as soon as its target is destroyed, which the tests use to see whether
    // something still lives.
    Ref<Probe> Friend;
    Ref<const Template> Other;
    std::vector<int> Numbers;
    int Count = 0;

    // Ties the names used in JSON to the members. Count has no entry, so a template that names it
    // is refused like any unknown member.
    static void Describe(Fields& field)
    {
        field("name", &Probe::Name);
        field("friend", &Probe::Friend);
        field("other", &Probe::Other);
        field("numbers", &Probe::Numbers);
    }
    // The comma makes the note come first, so a probe made by Add() still logs "?:init" under its
    // old name. Awake has already run by then.
    void Init(std::string name) { Note("init"), Name = name; }
    void Note(std::string what) { Log += Name + ":" + what + " "; }
    // Hands over the log and empties it in one go, so the next call tells only of what came after.
    static std::string Taken() { return std::exchange(Log, ""); }

    // Logs "undone" when the routine's locals are destroyed, whether it ran to its end or was
    // stopped halfway.
    struct Guard
    {
        Probe& Of;
        ~Guard() { Of.Note("undone"); }
    };
    // The name is taken by value because the routine reads it after a pause, when the caller's
    // string may be gone.
    Routine Coroutine_Hold(std::string name)
    {
        Guard guard{*this};
        co_await GameSeconds(1);
        Note(name);
    }
    // Waits before it counts, so Count equals the number of steps the routine has lived through,
    // up to the number asked for.
    Routine Coroutine_Count(int steps)
    {
        for (; steps > 0; --steps)
        {
            co_await NextFrame();
            ++Count;
        }
    }
    // Starts 50 routines while the routines are being run, so their list grows under the loop that
    // walks it. The note then tells whether the new ones ran before this one had its next turn.
    Routine Coroutine_StartMany()
    {
        co_await NextFrame();
        for (int i = 0; i < 50; ++i)
            StartRoutine(Coroutine_Count(2));
        co_await NextFrame();
        Note(std::to_string(Count));
    }
    Routine Coroutine_StopSelf()
    {
        Guard guard{*this};
        co_await NextFrame();
        // Stops the routine that is running right now. It cannot be destroyed in the middle of a
        // statement, so it goes on to its next wait and ends there.
        StopRoutines();
        Note("still here");
        co_await NextFrame();
        Note("never");
    }
    Routine Coroutine_Fail()
    {
        co_await NextFrame();
        throw std::runtime_error("failed");
    }
    // An error passes from an awaited routine to the one that awaits it. The first is caught here;
    // the second leaves this routine and ends it.
    Routine Coroutine_Catch()
    {
        try
        {
            co_await Coroutine_Fail();
        }
        catch (const std::exception& error)
        {
            Note(error.what());
        }
        co_await Coroutine_Fail();
    }
    // Awaits a routine that belongs to another object. The reference is held by value, here and in
    // the lambda, so that it can be asked after that object is gone.
    Routine Coroutine_WaitFor(Ref<Probe> other)
    {
        co_await other->Coroutine_Hold("held");
        Note("went on");
        co_await Until([other] { return !other; });
        Note("alone");
    }

protected: // an override may be protected
    void Awake() override { Note("awake"); }
    void OnEnable() override { Note("on"); }
    void Start() override { Note("start"); }
    void Update() override
    {
        // Adds a component to its own object while that object is being updated. The new name
        // keeps it from doing so again in the next step.
        if (Name == "maker")
            GetObject().Add<Probe>("made"), Name = "done";
    }
    void OnDisable() override
    {
        Note("off");
        // Destroys itself while it is already being switched off, which must not end it twice.
        if (Name == "quitter")
            Destroy();
    }
    void OnDestroy() override { Note("end"); }
};
// Makes the class known to templates by its name. Classes without this line, such as Clumsy, are
// only added from code.
COMPONENT(Probe);

struct Scene : testing::Test
{
    // Throws away what an earlier test or the making of this World may have logged.
    Scene() { Probe::Taken(); }
    // Runs one frame so that Start is over, then empties the log; a test that uses it sees only
    // what happens afterwards. The result is valid until its object is destroyed.
    Probe& Make(std::string name)
    {
        Probe& made = TheWorld.Battle().AddChild(name).Add<Probe>(name);
        TheWorld.Frame(0.02);
        Probe::Taken();
        return made;
    }
    void Frames(int count)
    {
        while (count-- > 0)
            TheWorld.Frame(0.02);
    }

    World TheWorld;
};

TEST_F(Scene, GivesBirthInOrderAndDrawsNothingBeforeItsStart)
{
    Probe& maker = Make("idle");
    // Renamed only now, so that the frame inside Make() did not set it off.
    maker.Name = "maker";
    TheWorld.Drawing.Add(&maker, [] { Probe::Log += "drawn "; });
    Frames(1);
    // The component made during Update is awake, initialised, switched on and started within the
    // same frame, before anything is drawn.
    EXPECT_EQ(Probe::Taken(), "?:awake ?:init made:on made:start drawn ");
    maker.GetObject().SetActive(false);
    maker.GetObject().SetActive(true);
    maker.GetObject().Destroy();
    maker.GetObject().Destroy();
    // All parts are switched off before the first one ends, and the second Destroy() adds nothing.
    EXPECT_EQ(Probe::Taken(),
              "done:off made:off done:on made:on done:off made:off done:end made:end ");
}

TEST_F(Scene, RemovesParentAndChildEndedInOneFrame)
{
    Ref<Probe> parent = &Make("parent");
    Ref<Probe> child = &parent->GetObject().AddChild("child").Add<Probe>("quitter");
    // Kept as a plain reference, because the Ref is empty once the object is destroyed.
    Object& object = parent->GetObject();
    Probe::Taken();
    child->GetObject().Destroy();
    EXPECT_EQ(Probe::Taken(), "quitter:off quitter:end ");
    object.Destroy();
    // Adding a child to an object that has already ended must not break anything.
    object.AddChild("late").Destroy();
    EXPECT_FALSE(parent || child);
    // Ended objects keep their memory until a later frame, so the name can still be read here;
    // after Frames(1) it could not.
    EXPECT_EQ(object.Name(), "parent");
    Frames(1);
}

TEST_F(Scene, DividesAFrameIntoEqualSteps)
{
    Probe& probe = Make("probe");
    probe.StartRoutine(probe.Coroutine_Count(100));
    TheWorld.Speed = 4;
    TheWorld.Frame(1 / 60.0);
    // At speed 4 the frame lasts 4/60 s of game time, which is run as four steps rather than one
    // long one.
    EXPECT_EQ(probe.Count, 4);
    TheWorld.Speed = 1;
    TheWorld.Frame(1 / 50.0);
    TheWorld.Speed = 0;
    TheWorld.Frame(1 / 60.0);
    // One step for the frame of 1/50 s and one for the frame at speed 0: 4 + 1 + 1. A stopped game
    // still runs its routines, with a Delta of 0.
    EXPECT_EQ(probe.Count, 6);
    EXPECT_EQ(Time::Game.Delta, 0);

    Probe& moved = Make("moved"); // in the battle, whose steps it keeps
    moved.GetObject().SetParent(TheWorld.Lasting());
    moved.StartRoutine(moved.Coroutine_Count(100));
    TheWorld.Speed = 4;
    TheWorld.Frame(1 / 60.0);
    // Four steps and not one, although its parent is no longer in the battle.
    EXPECT_EQ(moved.Count, 4);
}

TEST_F(Scene, LetsRoutinesStartStopAndFail)
{
    Probe& probe = Make("p");
    probe.StartRoutine(probe.Coroutine_StartMany());
    probe.StartRoutine(probe.Coroutine_Count(1));
    Frames(4);
    // In the second frame the starter has its turn before its 50 routines have run, so it sees
    // only the 1 from Coroutine_Count(1). In the end there are 1 + 50 * 2 = 101.
    EXPECT_EQ(Probe::Taken(), "p:1 ");
    EXPECT_EQ(probe.Count, 101);

    probe.StartRoutine(probe.Coroutine_StopSelf());
    Frames(3);
    // "undone" comes after "still here": the locals live until the stopped routine reaches its
    // wait.
    EXPECT_EQ(Probe::Taken(), "p:still here p:undone ");

    testing::internal::CaptureStderr();
    Running failing = probe.StartRoutine(probe.Coroutine_Catch());
    Frames(3);
    // The handle turns false once the routine has ended, also when an error ended it.
    EXPECT_FALSE(failing);
    EXPECT_EQ(Probe::Taken(), "p:failed ");
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "error: [Probe] a routine ended by an error: failed\n");
}

TEST_F(Scene, EndsRoutinesWithTheirOwnObjectAndLetsOthersGoOn)
{
    Probe& a = Make("a");
    Probe& b = Make("b");
    a.StartRoutine(a.Coroutine_WaitFor(&b));
    Frames(1);
    b.GetObject().SetActive(false);
    // An object that is switched off starts no routine and gives back an empty handle.
    EXPECT_FALSE(b.StartRoutine(b.Coroutine_Hold("never")));
    // The awaited routine ends with b, whose method it is, long before its second is over, so
    // "held" is never logged.
    EXPECT_EQ(Probe::Taken(), "b:off b:undone ");
    Frames(1);
    b.GetObject().Destroy();
    Frames(1);
    // The waiting routine goes on in the next frame, not inside SetActive(). The second wait ends
    // once b is destroyed; being off already, b logs only its end.
    EXPECT_EQ(Probe::Taken(), "a:went on b:end a:alone ");
}

TEST_F(Scene, SpawnsCopiesWhoseReferencesStayInside)
{
    // The friend is a path from the object that carries the component, and "other" names a
    // template, here even its own.
    Template::Add("Base", R"({"components": {"Probe": {"name": "base", "friend": "Arm/Hand",
                                                       "numbers": [1], "other": "Base"}},
        "children": {"Arm": {"children": {"Hand": {"components": {"Probe": {"name": "hand"}}}}}}})");
    // "+numbers" appends to the inherited list and makes it {1, 2}; a plain "numbers" would take
    // its place.
    const Template& derived = Template::Add("Derived", R"({"extends": "Base",
        "components": {"Probe": {"+numbers": [2]}},
        "children": {"Arm": {"children": {"Hand": {"components": {"Probe": {"name": "claw"}}}}}}})");
    // Making a template wakes nobody; only what is spawned from it runs.
    EXPECT_EQ(Probe::Taken(), "");
    EXPECT_EQ(Template::Get<Probe>("Derived")->Friend->Name, "claw");
    EXPECT_EQ(Template::Get<Probe>("Base")->Friend->Name, "hand");

    Probe* one = derived.Spawn<Probe>(TheWorld.Battle(), "one");
    // Everything wakes before the root gets its Init, and only then is it switched on. The
    // argument goes to the root alone, so the claw keeps its name.
    EXPECT_EQ(Probe::Taken(), "base:awake claw:awake base:init one:on claw:on ");
    Probe* two = one->Other->Spawn<Probe>(TheWorld.Battle());
    EXPECT_EQ(one->Numbers, (std::vector{1, 2}));
    // The copy's friend is its own hand, not the one in the template or in the other copy.
    EXPECT_EQ(&one->Friend->GetObject(), one->GetObject().FindChild("Arm/Hand"));
    EXPECT_EQ(&two->Friend->GetObject(), two->GetObject().FindChild("Arm/Hand"));
    EXPECT_EQ(Spawn<Probe>("Missing", TheWorld.Battle()), nullptr);
}

// Kinds of a family.
class Smith : public Probe
{
public:
    int Strength = 1;
    static void Describe(Fields& field)
    {
        // Without this call a template could set only the strength and none of the inherited
        // members.
        Probe::Describe(field);
        field("strength", &Smith::Strength);
    }
};
COMPONENT(Smith);

TEST_F(Scene, LetsAKindTakeThePlaceOfItsFamily)
{
    Template::Add("Person", R"({"components": {"Probe": {"name": "person", "numbers": [7]}},
        "children": {"Arm": {"components": {"Probe": {"friend": "Hand"}},
                             "children": {"Hand": {"components": {"Probe": {"name": "hand"}}}}}}})");
    // Smith stands in for the inherited Probe and keeps its numbers. A child's key may be a path:
    // "Arm/Hand" changes an inherited child, and "Arm/Hand/Hammer" adds a new one below it.
    Template::Add("Smith", R"({"extends": "Person", "components": {"Smith": {"strength": 5}},
        "children": {"Arm/Hand": {"components": {"Smith": {"name": "fist"}}},
                     "Arm/Hand/Hammer": {"components": {"Probe": {"name": "hammer"}}}}})");
    // Naming the family reaches the Smith that took its place, so no second Probe is added.
    Template::Add("OldSmith", R"({"extends": "Smith", "components": {"Probe": {"name": "old"}}})");

    const Smith* smith = Spawn<Smith>("OldSmith", TheWorld.Battle());
    EXPECT_EQ(Probe::Taken(), "old:awake ?:awake fist:awake hammer:awake "
                              "old:on ?:on fist:on hammer:on ");
    EXPECT_EQ(smith->Numbers, (std::vector{7}));
    EXPECT_EQ(smith->Strength, 5);
    const Object& arm = *smith->GetObject().FindChild("Arm");
    // The friend was set in Person, where the hand was a Probe; it has to follow to the Smith that
    // replaced it.
    EXPECT_EQ(arm.GetComponent<Probe>()->Friend, arm.FindChild("Hand")->GetComponent<Smith>());

    // A path can add only its last part: there is no Leg to put a Foot on.
    EXPECT_THROW(Template::Add("Lost", R"({"extends": "Smith", "children": {"Leg/Foot": {}}})"),
                 std::runtime_error);
}

// Window and Row name no layer and take 5 from the screen; Shade names 3 and hands it to Edge. A
// later SetLayer(8) reaches Row but stops at Shade, which has a layer of its own.
TEST_F(Scene, PutsWhoNamesNoLayerOnHisParents)
{
    const Template& window = Template::Add("Window", R"({"components": {"Probe": {}},
        "children": {"Row": {}, "Shade": {"layer": 3, "children": {"Edge": {}}}}})");
    TheWorld.Screen().SetLayer(5);
    Object& made = window.Spawn<Probe>(TheWorld.Screen())->GetObject();
    const auto layers = [&] {
        return std::vector{made.Layer(), made.FindChild("Row")->Layer(),
                           made.FindChild("Shade")->Layer(), made.FindChild("Shade/Edge")->Layer()};
    };
    EXPECT_EQ(layers(), (std::vector{5, 5, 3, 3}));
    made.SetLayer(8);
    EXPECT_EQ(layers(), (std::vector{8, 8, 3, 3}));
}

TEST_F(Scene, TellsWhichReferenceWasForgotten)
{
    Probe& lonely = Make("lonely");
    // Using an empty reference ends the program, so googletest runs this in a process of its own
    // and compares the error output with a regular expression, hence the escaped brackets.
    EXPECT_DEATH(lonely.Friend->Note(""), "the reference 'friend' of Battle/lonely \\(Probe\\) was "
                                          "used, but nobody has ever given it a target");
}

// All three faults have to be listed at once, each with its path, and nothing of the template may
// remain.
TEST_F(Scene, RefusesAFaultyTemplateWithAllItsFaults)
{
    try
    {
        Template::Add("Bad", R"({"components": {"Prob": {}, "Probe": {"friend": "Leg"}},
            "children": {"Arm": {"components": {"Probe": {"nam": "x"}}}}})");
        ADD_FAILURE();
    }
    catch (const std::runtime_error& error)
    {
        // The s makes a std::string, so the text is compared; two plain character pointers would
        // be compared by address.
        EXPECT_EQ(error.what(), "Bad.json: Prob: no such component; did you mean 'Probe'?\n"
                                "Bad.json: Probe/friend: there is no child 'Leg'\n"
                                "Bad.json: Arm/Probe/nam: no such member; did you mean 'name'?"s);
    }
    EXPECT_EQ(Template::Find("Bad"), nullptr);
}

TEST_F(Scene, RefusesTemplatesThatExtendEachOther)
{
    const auto folder = std::filesystem::path(testing::TempDir()) / "circle";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "Hen.json") << R"({"extends": "Egg"})";
    std::ofstream(folder / "Egg.json") << R"({"extends": "Hen"})";
    // Templates are now looked for in these files as well, and read when they are asked for. The
    // list is shared by all tests, so it is emptied again before the folder is removed.
    Template::SetFolders({folder});
    try
    {
        Template::Find("Hen");
        ADD_FAILURE();
    }
    catch (const std::runtime_error& error)
    {
        EXPECT_EQ(error.what(), "Hen.json: Egg.json: extends itself in a circle"s);
    }
    Template::SetFolders({});
    std::filesystem::remove_all(folder);
}

// Hen refers to Chick, and Chick extends Hen. That is no circle, since a reference can be resolved
// after both are made, while extending needs the other one first.
TEST_F(Scene, ReadsTemplatesThatNameWhatIsMadeOfThem)
{
    const auto folder = std::filesystem::path(testing::TempDir()) / "family";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "Hen.json")
        << R"({"components": {"Probe": {"name": "hen", "other": "Chick"}}})";
    std::ofstream(folder / "Chick.json")
        << R"({"extends": "Hen", "components": {"Probe": {"name": "chick"}}})";
    std::ofstream(folder / "Cock.json") << R"({"components": {"Probe": {"other": "Worm"}}})";
    std::ofstream(folder / "Worm.json") << R"({"components": {"Prob": {}}})";
    Template::SetFolders({folder});
    const Probe* hen = Template::Get<Probe>("Hen");
    EXPECT_EQ(hen->Other->Prototype().GetComponent<Probe>()->Name, "chick");
    EXPECT_EQ(hen->Other.Get(), Template::Find("Chick"));
    // Cock itself can be read; the fault in Worm only shows when the reference is followed.
    EXPECT_THROW(Template::Get<Probe>("Cock")->Other->Prototype(), std::runtime_error);
    EXPECT_FALSE(Template::Get<Probe>("Cock")->Other); // a faulty one is forgotten
    Template::SetFolders({});
    std::filesystem::remove_all(folder);
}

TEST_F(Scene, RefersToOneOfSeveralComponentsOfOneClass)
{
    // The part after # tells components of one class apart, and the dot stands for the object
    // itself, so the first probe finds its neighbour.
    Template::Add("Pair", R"({"components": {"Probe": {"name": "first", "friend": ".#Second"},
                                             "Probe#Second": {"name": "second"}}})");
    Probe* made = Spawn<Probe>("Pair", TheWorld.Battle());
    EXPECT_EQ(made->Friend->Name, "second");
    EXPECT_EQ(&made->Friend->GetObject(), &made->GetObject());
}

TEST_F(Scene, CopiesLivingThingsWithAllTheirChildren)
{
    Probe& original = Make("original");
    original.Numbers = {4, 2};
    original.GetObject().GetTransform().SetPosition({1, 2});
    // Two children of the same name: a copy that matched them by name would lose one of them.
    for (const char* name : {"row", "row"})
        original.GetObject().AddChild(name).Add<Probe>(name);
    Probe* copy = Template::Copy(original, TheWorld.Battle(), "copy");
    EXPECT_EQ(copy->Numbers, (std::vector{4, 2}));
    EXPECT_EQ(copy->Position(), (Vec2{1, 2}));
    EXPECT_EQ(copy->GetObject().GetAllInChildren<Probe>().size(), 3u);

    original.GetObject().Add<Probe>("twin");
    Object& twins = Template::Copy(original, TheWorld.Battle())->GetObject();
    // Two probes on the object itself and one on each row.
    EXPECT_EQ(twins.GetAllInChildren<Probe>().size(), 4u);
}

// There is one at most, and it may refuse to be made.
class Crown : public Component, public Single<Crown>
{
public:
    static void Describe(Fields& field) { field("isBroken", &Crown::_isBroken); }
    void Init(std::string wearer) { Probe::Log += wearer + " "; }

protected:
    void Awake() override
    {
        // Throws before Claim(), so a broken crown never becomes the instance. The template's
        // value is already in place when Awake runs.
        if (_isBroken)
            throw std::runtime_error("broken");
        Claim(*this);
    }

private:
    bool _isBroken = false;
};
COMPONENT(Crown);

TEST_F(Scene, GivesNoBirthToWhatEndsInItsAwake)
{
    testing::internal::CaptureStderr();
    Template::Add("King", R"({"components": {"Crown": {}, "Probe": {"name": "head"}}})");
    // A Ref and not a pointer, because the test asks later whether the first crown is still the
    // instance.
    Ref<Crown> first = Spawn<Crown>("King", TheWorld.Battle(), "first");
    EXPECT_EQ(Probe::Taken(), "head:awake first head:on ");
    EXPECT_EQ(Spawn<Crown>("King", TheWorld.Battle(), "second"), nullptr);
    // Crown stands before Probe in the template, so the second one ends before the head wakes.
    // What never woke is neither switched on nor ended, and Init is skipped.
    EXPECT_EQ(Probe::Taken(), "");
    EXPECT_EQ(Crown::Instance(), first.Get());
    Frames(1);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "warning: [Crown] there is one already\n");
}

TEST_F(Scene, LeavesNothingHalfMadeBehind)
{
    // Probe stands before Crown here, so it is awake when the crown throws.
    const Template& broken = Template::Add("Broken", R"({"components": {
        "Probe": {"name": "p"}, "Crown": {"isBroken": true}}})");
    EXPECT_THROW(broken.Spawn<Probe>(TheWorld.Battle()), std::runtime_error);
    // The probe is ended without "off", because it had never been switched on.
    EXPECT_EQ(Probe::Taken(), "p:awake p:end ");
    Frames(1);
    EXPECT_EQ(TheWorld.Battle().ChildCount(), 0u);
}

// Puts its child beside itself when it wakes.
class Nest : public Component
{
protected:
    // Runs in the middle of the birth, so the child leaves the tree that is just being woken.
    void Awake() override { GetObject().Child(0).SetParent(*GetObject().Parent()); }
};
COMPONENT(Nest);

TEST_F(Scene, SwitchesOnWhatLeavesItsParentBeforeThatIsBorn)
{
    Template::Add("Nest", R"({"components": {"Nest": {}},
                              "children": {"Bird": {"components": {"Probe": {"name": "bird"}}}}})");
    Spawn<Nest>("Nest", TheWorld.Battle());
    Frames(1);
    // The bird must be neither forgotten nor treated twice: each call comes once and in the usual
    // order.
    EXPECT_EQ(Probe::Taken(), "bird:awake bird:on bird:start ");
}

TEST_F(Scene, KeepsPlaceAcrossParents)
{
    Object& parent = TheWorld.Battle().AddChild("parent");
    parent.GetTransform().SetPosition({3, 1});
    parent.GetTransform().SetLocalRotation(90);
    parent.GetTransform().SetLocalScale(2);
    Object& child = TheWorld.Battle().AddChild("child");
    child.GetTransform().SetPosition({3, 2});
    child.GetTransform().SetLocalDepth(-1);

    child.SetParent(parent);
    // The child lies {0, 1} from the parent. Turned back by 90 degrees that is {1, 0}, and halved
    // for the scale of 2 it is {0.5, 0}.
    EXPECT_NEAR(child.GetTransform().LocalPosition().X, 0.5f, 1e-6f);
    EXPECT_NEAR(Distance(child.GetTransform().Position(), {3, 2}), 0, 1e-6f);
    EXPECT_NEAR(child.GetTransform().Rotation(), 0, 1e-4f);
    EXPECT_EQ(child.GetTransform().Depth(), -1);

    parent.GetTransform().SetPosition({0, 0});
    EXPECT_NEAR(Distance(child.GetTransform().Position(), {0, 1}), 0, 1e-6f);
    // Keeps the local numbers instead of the place in the world, so 0.5 now counts from the battle
    // itself.
    child.SetParent(TheWorld.Battle(), Object::Keep::LocalPlace);
    EXPECT_NEAR(child.GetTransform().Position().X, 0.5f, 1e-6f);

    parent.GetTransform().SetLocalScale({-1, 1}); // it looks the other way
    child.GetTransform().SetLocalScale(1);
    child.GetTransform().SetLocalRotation(30);
    child.SetParent(parent);
    EXPECT_NEAR(child.GetTransform().Rotation(), 30, 1e-4f);
    // The child is mirrored once more to cancel the parent's mirroring, so it looks the same as
    // before.
    EXPECT_NEAR(child.GetTransform().LocalScale().X, -1, 1e-6f);
    child.GetTransform().SetRotation(50);
    EXPECT_NEAR(child.GetTransform().Rotation(), 50, 1e-4f);
}

TEST_F(Scene, BringsWhoStandsLowerNearer)
{
    Object& cart = TheWorld.Battle().AddChild("cart");
    cart.GetTransform().SetDepth(7);
    Transform& rider = cart.AddChild("rider").GetTransform();
    rider.SetPosition({0, 2});
    rider.SetDepthByHeight(-0.5f);
    // Depth is the given base plus a hundredth of the height: -0.5 + 0.02 = -0.48. The cart's own
    // depth of 7 plays no part.
    EXPECT_FLOAT_EQ(rider.Depth(), -0.48f);
    cart.GetTransform().Move({0, -10}); // whoever moves him
    // The cart's move brings the rider to height -8, so -0.5 - 0.08 = -0.58: lower and therefore
    // nearer.
    EXPECT_FLOAT_EQ(rider.Depth(), -0.58f);
    cart.Child(0).SetParent(TheWorld.Battle());
    rider.Move({0, 10});
    EXPECT_FLOAT_EQ(rider.Depth(), -0.48f);
    // A depth set directly ends the rule, so the next move leaves it at 1.
    rider.SetDepth(1);
    rider.Move({0, 10});
    EXPECT_FLOAT_EQ(rider.Depth(), 1);
}

// A listener is told of the first move and then not again until somebody has asked for the
// position, so two moves in a row cost one call.
TEST_F(Scene, TellsOfEveryMoveThatSomebodyHasNotSeenYet)
{
    struct Ear : Transform::Listener
    {
        void OnMoved() override { ++Heard; }
        int Heard = 0;
    } ear;
    Object& parent = TheWorld.Battle().AddChild("parent");
    Object& child = parent.AddChild("child");
    child.GetTransform().Add(ear);
    parent.GetTransform().SetPosition({1, 0});
    parent.GetTransform().SetPosition({2, 0});
    EXPECT_EQ(ear.Heard, 1);
    // Reading the position arms the listener again.
    EXPECT_EQ(child.GetTransform().Position().X, 2);
    parent.GetTransform().SetPosition({3, 0});
    parent.GetTransform().SetPosition({3, 0});
    child.SetLayer(15);
    // The move to {3, 0} is told, repeating it is not, and the new layer is told although nobody
    // has read the position since: 1 + 1 + 1.
    EXPECT_EQ(ear.Heard, 3);
}

// Fails whenever it may.
class Clumsy : public Component
{
protected:
    void Start() override { throw std::runtime_error("tripped"); }
    void Update() override { throw std::runtime_error("fell"); }
};

// Notes the order of a step.
class Stepper : public Component
{
protected:
    void Start() override { StartRoutine(Coroutine_Go()); }
    void Update() override { Probe::Log += "update "; }
    void LateStep() override { Probe::Log += "late "; }
    // Puts its LateStep behind that of Animated, although Stepper is added first.
    StepPhase PhaseOfStep() const override { return StepPhase::Crowd; }

private:
    Routine Coroutine_Go()
    {
        co_await NextFrame();
        Probe::Log += "routine ";
    }
};
class Animated : public Component
{
protected:
    void LateStep() override { Probe::Log += "animator "; }
};

TEST_F(Scene, RunsAStepInOrderAndOutlivesErrors)
{
    testing::internal::CaptureStderr();
    Object& thing = TheWorld.Battle().AddChild("thing");
    // Added first, so an error that got out of it would keep the others from running.
    thing.Add<Clumsy>();
    thing.Add<Stepper>();
    thing.Add<Animated>();
    TheWorld.BodiesMoving.Add(&thing, [] { Probe::Log += "bodies "; });
    // Start runs in this frame and only sets the routine waiting; the frame after it is the first
    // with every part of a step.
    Frames(1);
    Probe::Taken();
    Frames(1);
    EXPECT_EQ(Probe::Taken(), "bodies update routine animator late ");
    EXPECT_NE(
        testing::internal::GetCapturedStderr().find("[Clumsy] Start ended by an error: tripped"),
        std::string::npos);

    TheWorld.Frame(3600);
    EXPECT_EQ(Probe::Taken().substr(0, 14), "bodies update ");
    // A frame of an hour is cut short rather than made up for, so the game does not hang in
    // thousands of steps.
    EXPECT_LT(Time::Game.Now, 1);
}

// Ticks on a beat.
class Ticker : public Component
{
public:
    int Ticks = 0;
    Routine Coroutine_Tick(double interval)
    {
        // The beat is made once, before the first wait, and each tick follows from it and not from
        // the moment the last wait ended. The loop has no end of its own.
        for (Beat beat(Time::Game, interval);; ++Ticks)
            co_await beat.Next();
    }
};

TEST_F(Scene, KeepsTheBeatWhateverTheFrames)
{
    for (double frame : {0.013, 0.02, 0.1})
    {
        Ticker& ticker = TheWorld.Screen().AddChild("ticker").Add<Ticker>();
        ticker.StartRoutine(ticker.Coroutine_Tick(0.05));
        const double begin = Time::Game.Now;
        while (Time::Game.Now < begin + 5)
            TheWorld.Frame(frame);
        // Five seconds hold 100 beats of 0.05. Waiting afresh each time would round up to whole
        // frames: at 0.013 s a beat would take 0.052 and give about 96 ticks, and a frame of 0.1 s
        // must yield two.
        EXPECT_NEAR(ticker.Ticks, 100, 2) << frame;
    }
}

TEST_F(Scene, ChangesScenesBetweenFramesAndKeepsWhatLasts)
{
    Template::Add("Cellar", R"({"children": {
        "Battle": {"children": {"Rat": {"components": {"Probe": {"name": "rat"}}}}},
        "Screen": {"children": {"Lamp": {"components": {"Probe": {"name": "lamp"}}}}}}})");
    Ref<Probe> old = &Make("old");
    Ref<Probe> lasting = &TheWorld.Lasting().AddChild("lasting").Add<Probe>("lasting");
    // The old scene must still be whole when its end is announced, and a change asked for at that
    // moment must not replace the one under way.
    TheWorld.SceneEnding.Add(lasting, [&, old] {
        EXPECT_TRUE(old);
        TheWorld.ChangeScene("Attic");
    });
    TheWorld.ChangeScene("Cellar");
    // The first wish stands; this one is ignored, as the scene name shows below.
    TheWorld.ChangeScene("Attic");
    EXPECT_TRUE(old);
    Frames(1);
    EXPECT_EQ(Time::Game.Now, 0) << "else a second battle is rounded in another way";
    EXPECT_TRUE(!old && lasting);
    EXPECT_EQ(TheWorld.SceneName(), "Cellar");
    EXPECT_FALSE(TheWorld.IsChangingScene());
    // The lasting probe gets its start first, then the old scene ends, and only then is the new
    // one woken. Its start is left for the next frame.
    EXPECT_EQ(Probe::Taken(), "?:awake ?:init lasting:on lasting:start old:off old:end "
                              "rat:awake lamp:awake rat:on lamp:on ");

    testing::internal::CaptureStderr();
    // A scene that does not exist leaves the present one alone. Nor is its end announced: the old
    // probe is gone by now, so the listener's check would fail.
    TheWorld.ChangeScene("Attic");
    Frames(1);
    EXPECT_EQ(TheWorld.SceneName(), "Cellar");
    EXPECT_NE(testing::internal::GetCapturedStderr().find("no scene 'Attic'"), std::string::npos);
}

// Looks at its object once more when its memory goes.
class Mourner : public Component
{
public:
    // Needs its object in the destructor, so components have to be freed before the object they
    // belong to.
    ~Mourner() override { Probe::Log += GetObject().Name(); }
};

TEST_F(Scene, LetsPartsGoBeforeTheirObject)
{
    // Too long for the space inside a std::string, so it lies in memory that is given back
    // together with the object.
    Object& grave = TheWorld.Battle().AddChild("a name that needs memory of its own");
    grave.Add<Mourner>().Destroy();
    grave.Destroy();
    Frames(1);
    EXPECT_EQ(Probe::Taken(), "a name that needs memory of its own");

    Object& object = TheWorld.Battle().AddChild("thing");
    Ref<Probe> stays = &object.Add<Probe>("stays");
    Ref<Probe> goes = &object.Add<Probe>("goes");
    goes->Destroy();
    // A destroyed component is left out at once, although its memory stays until the next frame.
    EXPECT_EQ(object.GetAllInChildren<Probe>().size(), 1u);
    Frames(1);
    // Here the component and its object end in the same frame, and each must be freed just once.
    stays->Destroy();
    object.Destroy();
    Frames(1);
    EXPECT_FALSE(stays || goes);
}
