#include "engine/core/Event.h"
#include "engine/core/Fields.h"
#include "engine/math/Noise.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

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
    return std::string(json.Written());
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
    JsonDocument document(std::string(json.Written()));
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
    EXPECT_EQ(ReadInto(record, R"({"name": "toad", "+skills": [2], "tiers": [{"level": "High"}],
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

TEST(Event, ForgetsTheEndedAlsoWhenItIsNeverRaised)
{
    Event<> event;
    Thing lasting;
    const auto held = std::make_shared<int>();
    for (int i = 0; i < 1000; ++i)
    {
        Thing thing;
        event.Add(i % 100 ? &thing : &lasting, [held] { ++*held; });
    }
    EXPECT_LT(held.use_count(), 50);
    event.Raise();
    EXPECT_EQ(*held, 10);
}

TEST(Fields, ReadSavesWhateverTheCaseAndLetNullEmpty)
{
    Record record;
    EXPECT_TRUE(
        ReadInto(record,
                 R"({"NAME": "newt", "Skills": null, "tiers": [{"Cost": 3, "level": "high"}]})",
                 Reading::Mode::Tolerant)
            .empty());
    EXPECT_EQ(record.Name, "newt");
    EXPECT_TRUE(record.Skills.empty());
    EXPECT_EQ(record.Tiers.at(0).Cost, 3);
    EXPECT_EQ(record.Tiers.at(0).Level, Tier::Rank::High);
}

TEST(Fields, ReadColoursAndPlaces)
{
    struct Spot
    {
        Color Tint;
        Vec2 At;
        static void Describe(Fields& field)
        {
            field("tint", &Spot::Tint);
            field("at", &Spot::At);
        }
    };
    const auto read = [](const char* text) {
        Spot spot;
        Reading reading("spot.json");
        JsonDocument document(text);
        Read(document.Root(), spot, reading);
        return std::pair(Written(spot), reading.Errors().size());
    };
    EXPECT_EQ(read(R"({"tint": "#FF8000", "at": [1.5, -2]})").first,
              R"({"tint":"#FF8000FF","at":[1.5,-2]})");
    EXPECT_EQ(read(R"({"tint": [2, 0, 0, 1]})").first, R"({"tint":[2,0,0,1],"at":[0,0]})");
    EXPECT_EQ(read(R"({"tint": "#12", "at": [1]})").second, 2u);
}

TEST(Noise, IsSmoothAndFillsItsRange)
{
    float least = 1, most = 0, last = 0.5f;
    for (float x = 0; x < 60; x += 0.01f)
    {
        const float value = Noise({x, x * 0.37f});
        EXPECT_LT(std::abs(value - last), 0.05f);
        least = std::min(least, value);
        most = std::max(most, value);
        last = value;
    }
    EXPECT_LT(least, 0.2f);
    EXPECT_GT(most, 0.8f);
    EXPECT_EQ(Noise({5, 7}), 0.5f);
}
