#include "engine/scene/Template.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

// ---------------------------------------------------------------------------------------- core

ENUM(Side, Player, Enemy = 4, Ally, None = Ally + 5);

struct Tier
{
    MEMBER_ENUM(Rank, Low, High = 7);

    int Cost = 1;
    Rank Level = Rank::Low;

    static void Describe(Fields& field)
    {
        field("cost", &Tier::Cost).LeftOutAtDefault();
        field("level", &Tier::Level);
    }
};

struct Record
{
    std::string Name = "frog";
    std::vector<int> Skills = {1};
    std::vector<Tier> Tiers;
    OrderedMap<Side, float> Bonus;
    std::optional<int> Limit;
    float Price() const { return Skills.size() * 0.1f; }

    static void Describe(Fields& field)
    {
        field("name", &Record::Name);
        field("title", &Record::Name).ReadOnly();
        field("skills", &Record::Skills);
        field("tiers", &Record::Tiers);
        field("bonus", &Record::Bonus);
        field("limit", &Record::Limit);
        field.Computed<&Record::Price>("price");
    }
};

static std::vector<std::string> ReadInto(Record& record, std::string text,
                                         Reading::Mode mode = Reading::Mode::Strict)
{
    Reading reading("frog.json", mode);
    JsonDocument document(std::move(text));
    Read(document.Root(), record, reading);
    return reading.Errors();
}

static std::string Written(const auto& value)
{
    JsonWriter json;
    Write(value, json);
    return json.Written();
}

TEST(Enum, KnowsItsNamesAcrossGaps)
{
    EXPECT_EQ(NameOf(Side::None), "None");
    EXPECT_EQ(FindValue<Side>("None"), static_cast<Side>(10));
    EXPECT_EQ(NameOf(static_cast<Side>(1)), "");
    EXPECT_EQ(FindValue<Tier::Rank>("High"), Tier::Rank::High);
}

TEST(OrderedMap, KeepsTheOrderAndFindsAfterRemoval)
{
    OrderedMap<std::string, int> map;
    for (int i = 100; i > 0; --i)
        map[std::to_string(i)] = i;
    map.Remove("100");
    EXPECT_EQ(map.begin()->Key, "99");
    EXPECT_EQ(*map.Find("1"), 1);
    EXPECT_FALSE(map.Contains("100"));
}

TEST(Json, ReadsBackExactlyWhatItWrote)
{
    JsonWriter json;
    json.BeginList();
    json.Whole(INT64_MIN);
    json.Real(0.1f);
    json.Text("a \"line\"\n\x01\\ end");
    json.EndList();
    JsonDocument document(json.Written());
    auto item = document.Root().begin();
    EXPECT_EQ((*item).Whole(), INT64_MIN);
    EXPECT_EQ(static_cast<float>((*++item).Real()), 0.1f);
    EXPECT_EQ((*++item).Text(), "a \"line\"\n\x01\\ end");
    EXPECT_EQ(JsonDocument(R"("\u00e4\ud83d\udc38")").Root().Text(), "ä🐸");
}

TEST(Json, RefusesWithLineAndColumn)
{
    const std::pair<const char*, const char*> cases[] = {
        {"{\"a\": \"x\\ny\",\n  \"b\" 2}", "line 2, column 7: ':' is missing"},
        {"[1, 2", "line 1, column 6: ',' or ']' is missing"},
        {"[\"abc", "line 1, column 6: a text does not end"},
        {"", "line 1, column 1: a value is missing"},
        {"1 2", "line 1, column 3: nothing may follow the value"},
    };
    for (auto [text, error] : cases)
        try
        {
            JsonDocument document(text);
            ADD_FAILURE() << text;
        }
        catch (const std::runtime_error& thrown)
        {
            EXPECT_EQ(thrown.what(), std::string(error));
        }
    EXPECT_THROW(JsonDocument(std::string(1'000'000, '[')), std::runtime_error);
}

TEST(Fields, MergeMapsReplaceListsAndKeepWhatIsAbsent)
{
    Record record;
    record.Bonus[Side::Ally] = 1;
    EXPECT_EQ(ReadInto(record, R"({"title": "toad", "+skills": [2], "tiers": [{"level": "High"}],
                                   "bonus": {"Player": 0.5, "5": 2}, "limit": 3})"),
              std::vector<std::string>{});
    EXPECT_EQ(Written(record), R"({"name":"toad","skills":[1,2],"tiers":[{"level":7}],)"
                               R"("bonus":{"Ally":2,"Player":0.5},"limit":3,"price":0.2})");
    ReadInto(record, Written(record));
    EXPECT_EQ(record.Skills, (std::vector{1, 2}));
}

TEST(Fields, TellAllFaultsOfContentAndSkipTheUnknownInSaves)
{
    const auto text = R"({"nmae": 1, "skills": [1, "x"], "bonus": {"Enmy": 1}, "tiers": null})"s;
    Record record;
    EXPECT_EQ(ReadInto(record, text),
              (std::vector{"frog.json: nmae: no such member; did you mean 'name'?"s,
                           "frog.json: skills/1: must be a whole number"s,
                           "frog.json: bonus/Enmy: no such value; did you mean 'Enemy'?"s,
                           "frog.json: tiers: must be a list"s}));
    EXPECT_EQ(ReadInto(record, R"({"nmae": 1, "tiers": null})", Reading::Mode::Tolerant).size(),
              0u);
}

struct Named
{
    virtual ~Named() = default;
};
struct Thing : Living, Named
{};

TEST(Ref, IsNoneForeverOnceItsTargetHasEnded)
{
    auto thing = std::make_unique<Thing>();
    Ref<Thing> early = thing.get();
    Ref<Named> named = early;
    EXPECT_TRUE(early && named);
    thing->EndLife();
    Ref<Thing> late = thing.get();
    EXPECT_FALSE(early || named || late);
    Thing takesTheSlot;
    EXPECT_FALSE(early || named || late);
    EXPECT_DEATH((void)*early, "Thing");
}

TEST(Event, BearsChangesWhileItIsRaised)
{
    Event<int> event;
    Thing first, second;
    auto third = std::make_unique<Thing>();
    std::string heard;
    event.Add(&first, [&](int) {
        heard += "1";
        event.Remove(&second);
        third.reset();
        for (int i = 0; i < 100; ++i)
            event.Add(&first, [&](int) { heard += "."; });
    });
    event.Add(&second, [&](int) { heard += "2"; });
    event.Add(third.get(), [&](int) { heard += "3"; });
    event.Raise(0);
    EXPECT_EQ(heard, "1");
    event.Raise(0);
    EXPECT_EQ(heard.size(), 102u);
}

// --------------------------------------------------------------------------------------- scene

// Notes what happens to it.
class Probe : public Component
{
public:
    static inline std::string Log;
    std::string Name = "?";
    Ref<Probe> Friend;
    Ref<const Template> Other;
    std::vector<int> Numbers;
    int Count = 0;

    static void Describe(Fields& field)
    {
        field("name", &Probe::Name);
        field("friend", &Probe::Friend);
        field("other", &Probe::Other);
        field("numbers", &Probe::Numbers);
    }
    void Init(std::string name) { Note("init"), Name = name; }
    void Note(std::string what) { Log += Name + ":" + what + " "; }
    static std::string Taken() { return std::exchange(Log, ""); }

    struct Guard
    {
        Probe& Of;
        ~Guard() { Of.Note("undone"); }
    };
    Routine Coroutine_Hold(std::string name)
    {
        Guard guard{*this};
        co_await GameSeconds(1);
        Note(name);
    }
    Routine Coroutine_Count(int steps)
    {
        for (; steps > 0; --steps)
        {
            co_await NextFrame();
            ++Count;
        }
    }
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
        if (Name == "maker")
            GetObject().Add<Probe>("made"), Name = "done";
    }
    void OnDisable() override
    {
        Note("off");
        if (Name == "quitter")
            Destroy();
    }
    void OnDestroy() override { Note("end"); }
};
COMPONENT(Probe);

struct Scene : testing::Test
{
    Scene() { Probe::Taken(); }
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
    maker.Name = "maker";
    TheWorld.Drawing.Add(&maker, [] { Probe::Log += "drawn "; });
    Frames(1);
    EXPECT_EQ(Probe::Taken(), "?:awake ?:init made:on made:start drawn ");
    maker.GetObject().SetActive(false);
    maker.GetObject().SetActive(true);
    maker.GetObject().Destroy();
    maker.GetObject().Destroy();
    EXPECT_EQ(Probe::Taken(),
              "done:off made:off done:on made:on done:off made:off done:end made:end ");
}

TEST_F(Scene, RemovesParentAndChildEndedInOneFrame)
{
    Ref<Probe> parent = &Make("parent");
    Ref<Probe> child = &parent->GetObject().AddChild("child").Add<Probe>("quitter");
    Object& object = parent->GetObject();
    Probe::Taken();
    child->GetObject().Destroy();
    EXPECT_EQ(Probe::Taken(), "quitter:off quitter:end ");
    object.Destroy();
    object.AddChild("late").Destroy();
    EXPECT_FALSE(parent || child);
    EXPECT_EQ(object.Name(), "parent");
    Frames(1);
}

TEST_F(Scene, DividesAFrameIntoEqualSteps)
{
    Probe& probe = Make("probe");
    probe.StartRoutine(probe.Coroutine_Count(100));
    TheWorld.Frame(1 / 60.0, 4);
    EXPECT_EQ(probe.Count, 4);
    TheWorld.Frame(1 / 50.0);
    TheWorld.Frame(1 / 60.0, 0);
    EXPECT_EQ(probe.Count, 6);
    EXPECT_EQ(Time::Game.Delta, 0);
}

TEST_F(Scene, LetsRoutinesStartStopAndFail)
{
    Probe& probe = Make("p");
    probe.StartRoutine(probe.Coroutine_StartMany());
    probe.StartRoutine(probe.Coroutine_Count(1));
    Frames(4);
    EXPECT_EQ(Probe::Taken(), "p:1 ");
    EXPECT_EQ(probe.Count, 101);

    probe.StartRoutine(probe.Coroutine_StopSelf());
    Frames(3);
    EXPECT_EQ(Probe::Taken(), "p:still here p:undone ");

    testing::internal::CaptureStderr();
    Running failing = probe.StartRoutine(probe.Coroutine_Catch());
    Frames(3);
    EXPECT_FALSE(failing);
    EXPECT_EQ(Probe::Taken(), "p:failed ");
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "[Probe] a routine ended by an error: failed\n");
}

TEST_F(Scene, EndsRoutinesWithTheirOwnObjectAndLetsOthersGoOn)
{
    Probe& a = Make("a");
    Probe& b = Make("b");
    a.StartRoutine(a.Coroutine_WaitFor(&b));
    Frames(1);
    b.GetObject().SetActive(false);
    EXPECT_FALSE(b.StartRoutine(b.Coroutine_Hold("never")));
    EXPECT_EQ(Probe::Taken(), "b:off b:undone ");
    Frames(1);
    b.GetObject().Destroy();
    Frames(1);
    EXPECT_EQ(Probe::Taken(), "a:went on b:end a:alone ");
}

TEST_F(Scene, SpawnsCopiesWhoseReferencesStayInside)
{
    Template::Add("Base", R"({"components": {"Probe": {"name": "base", "friend": "Arm/Hand",
                                                       "numbers": [1], "other": "Base"}},
        "children": {"Arm": {"children": {"Hand": {"components": {"Probe": {"name": "hand"}}}}}}})");
    const Template& derived = Template::Add("Derived", R"({"extends": "Base",
        "components": {"Probe": {"+numbers": [2]}},
        "children": {"Arm": {"children": {"Hand": {"components": {"Probe": {"name": "claw"}}}}}}})");
    EXPECT_EQ(Probe::Taken(), "");
    EXPECT_EQ(Template::Get<Probe>("Derived")->Friend->Name, "claw");
    EXPECT_EQ(Template::Get<Probe>("Base")->Friend->Name, "hand");

    Probe* one = derived.Spawn<Probe>(TheWorld.Battle(), "one");
    EXPECT_EQ(Probe::Taken(), "base:awake claw:awake base:init one:on claw:on ");
    Probe* two = one->Other->Spawn<Probe>(TheWorld.Battle());
    EXPECT_EQ(one->Numbers, (std::vector{1, 2}));
    EXPECT_EQ(&one->Friend->GetObject(), one->GetObject().FindChild("Arm/Hand"));
    EXPECT_EQ(&two->Friend->GetObject(), two->GetObject().FindChild("Arm/Hand"));
    EXPECT_EQ(Spawn<Probe>("Missing", TheWorld.Battle()), nullptr);
}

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
        EXPECT_EQ(error.what(), "Bad.json: Prob: no such component; did you mean 'Probe'?\n"
                                "Bad.json: Probe/friend: there is no child 'Leg'\n"
                                "Bad.json: Arm/Probe/nam: no such member; did you mean 'name'?"s);
    }
    EXPECT_EQ(Template::Find("Bad"), nullptr);
}
