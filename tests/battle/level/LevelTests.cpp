/*
 * Feeds level texts to LevelSource and checks what comes out: the records it yields, the
 * LevelError that refuses the whole level, or the one record that is dropped while the rest stays.
 * Many tests take Rows or a drawn LDtk level, change one spot and read it again, and FaultOf turns
 * a refusal into its text. The wave readers work differently: they return an empty optional where
 * there is nothing to use. The last test damages both kinds of text at random and walks the levels
 * that are still accepted.
 */
#include "DrawnLevels.h"
#include "battle/level/LDtkProcessor.h"
#include "battle/level/LevelSource.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "engine/math/Random.h"

#include <gtest/gtest.h>

using namespace DrawnLevels;

// Why a level is refused; empty: it can be built.
static std::string FaultOf(const std::string& text)
{
    // Only LevelError is caught, so an exception of another kind escapes and fails the calling
    // test.
    try
    {
        LevelSource::ReadFieldData(text);
    }
    catch (const LevelError& error)
    {
        return error.what();
    }
    return "";
}

static std::string Changed(std::string text, const std::string& from, const std::string& to)
{
    // Just the first occurrence is replaced. If there is none, the expectation fails and the text
    // comes back unchanged, so the caller goes on with a level that is still whole.
    const auto place = text.find(from);
    EXPECT_NE(place, text.npos) << from;
    return place == text.npos ? text : text.replace(place, from.size(), to);
}

TEST(Level, IsReadFromRowsOfCharacters)
{
    const FieldData level = LevelSource::ReadFieldData(Rows);
    EXPECT_EQ(level.Title, "The Test");
    EXPECT_EQ(level.Width(), 10);
    EXPECT_EQ(level.Height(), 6);
    EXPECT_EQ(level.At(4, 1), 'A');
    EXPECT_EQ(level.PitType, PitType::Lava);
    EXPECT_EQ(level.StartGold, 250);
    // A number written with an empty fraction still counts as whole, so 250.0 is read as 250.
    EXPECT_EQ(LevelSource::ReadFieldData(Changed(Rows, ": 250", ": 250.0")).StartGold, 250);
    EXPECT_EQ(level.WeatherEffectType, WeatherEffectType::Snow);
    EXPECT_EQ(level.AllowedUnitTypes, (std::vector{UnitType::Peasant, UnitType::Knight}));
    // ASSERT, because the next lines index the second decoration and would read past the end of a
    // shorter list.
    ASSERT_EQ(level.Decorations->size(), 2u);
    EXPECT_EQ((*level.Decorations)[1].UnitType, UnitType::Skeleton);
    EXPECT_EQ((*level.Decorations)[1].Count, 1);
    EXPECT_EQ(level.PrebuiltTrapDatas[0].Direction, Facing::Up);
    EXPECT_EQ(level.MovingPlatformDatas[0].UncoverConditions[0].Row, -1);
    EXPECT_FALSE(level.InstallablePortals);
}

TEST(Level, IsRefusedWithAReasonWhenItCannotBeBuilt)
{
    // Each case replaces the first From in Rows by To and needs Reason to be a part of the
    // message. Rows and columns in messages count from 1: in "1A00x@0331" the x has index 4 and is
    // reported as column 5. Dropping the last character of the same row leaves 9 tiles where the
    // level is 10 wide.
    const struct
    {
        std::string From, To, Reason;
    } cases[] = {
        {"1A00#@0331", "1A00#@033", "row 2 of the ground is 9 tiles long"},
        {"1A00#@0331", "1A00x@0331", "row 2, column 5 of the ground holds 'x'"},
        {"[\"0000000000\", ", "[", "the tileset layer has 5 rows, the ground has 6"},
        {"0011000000", "0012000000", "asks for tileset '2', and there are 1"},
        {"0011000000", "001x000000", "asks for tileset 'x'"},
        {"\"weights\": {\"0\"", "\"weights\": {\"1\"", "number 0 is missing"},
        {"  !@#$%   ", "!", "row 2 of a table of path weights is 1 tiles long"},
        {"\"startGold\": 250", "\"startGold\": \"much\"", "startGold: must be a whole number"},
        {"\"field\"", "\"meadow\"", "The layer 'Entities' is missing or empty"},
        {"\"title\"", "title", "line 2"},
    };
    for (const auto& [from, to, reason] : cases)
    {
        const auto fault = FaultOf(Changed(Rows, from, to));
        EXPECT_NE(fault.find(reason), fault.npos) << fault << "\nnot: " << reason;
    }
    // An empty text and a bare null must be refused with some reason, whatever its words are.
    EXPECT_NE(FaultOf(""), "");
    EXPECT_NE(FaultOf("null"), "");

    // A level may be 256 tiles wide. "A9" and the 255 zeros left by substr(2) make 257, which is
    // refused; with substr(3) there are 254 zeros and 256 tiles, which is accepted.
    const std::string wide(257, '0');
    EXPECT_NE(FaultOf("{\"route\":[[\"A\",\"9\"]],\"field\":[\"A9" + wide.substr(2) + "\"]}"), "");
    EXPECT_EQ(FaultOf("{\"route\":[[\"A\",\"9\"]],\"field\":[\"A9" + wide.substr(3) + "\"]}"), "");

    // One object and 5000 more make 5001. With the two decorations that Rows already has, the
    // message must count 5003.
    std::string things = "{}";
    for (int i = 0; i < 5000; ++i)
        things += ",{}";
    EXPECT_NE(FaultOf(Changed(Rows, "\"decorations\": [", "\"decorations\": [" + things + ","))
                  .find("there are 5003 entries"),
              std::string::npos);

    // These 2000 keys have different names, so none replaces another. The message speaks of 1001
    // entries, so the counting ends at the first one above 1000.
    std::string unknown;
    for (int i = 0; i < 2000; ++i)
        unknown += fmt::format("\"x{}\": 0, ", i);
    EXPECT_NE(FaultOf(Changed(Rows, "\"decorations\"", unknown + "\"decorations\""))
                  .find("there are 1001 entries"),
              std::string::npos);

    // Here the record is filled by hand and given to CheckLevel directly, without any text. 101
    // routes are one too many.
    FieldData level;
    level.Routes.assign(101, {"A", "9"});
    level.Field = {"A09"};
    EXPECT_THROW(CheckLevel(level), LevelError) << "the last would be taken for a way to walls";
    // With 100 routes and 256 rows, both limits are reached at once and the level still passes.
    // The row added after that makes 257 and is refused.
    level.Routes.pop_back();
    level.Field.assign(256, "A09");
    EXPECT_NO_THROW(CheckLevel(level));
    level.Field.emplace_back("A09");
    EXPECT_THROW(CheckLevel(level), LevelError);
}

TEST(Level, NeedsAWayThroughIt)
{
    // Makes the smallest level there can be: a list of routes as JSON and a single row of ground.
    // A route names its entrance first and its portal last.
    const auto faultOf = [](std::string routes, std::string row) {
        return FaultOf("{\"route\":" + routes + ",\"field\":[\"" + row + "\"]}");
    };
    EXPECT_EQ(faultOf(R"([["A","9"]])", "A009"), "");
    // A small letter in the route finds the capital one on the map.
    EXPECT_EQ(faultOf(R"([["a","9"]])", "A009"), "");
    EXPECT_EQ(faultOf(R"([["A","9"]])", "A000"), ""); // the player builds the portal
    EXPECT_EQ(faultOf("[]", "A0+-"), "");             // from building to building
    EXPECT_EQ(faultOf(R"([["A","9"]])", "0009"), "there is no entrance on the map");
    EXPECT_EQ(faultOf(R"([["A"]])", "A000"), "there is no portal on the map");
    // The map has an entrance and a portal, but the only route begins at B, which is not there. So
    // the message names the route and not a missing gate.
    EXPECT_EQ(faultOf(R"([["B","9"]])", "A009"),
              "no route leads from an entrance to a portal: its entrance is not on the map");

    // The others keep their numbers.
    const auto level = LevelSource::ReadFieldData(
        R"({"route":[["C","9"],["A","7","9"],["A","4","9"],["A","x"]],"field":["A009"]})");
    // Waves refer to routes by index, so an unusable route is filled in rather than removed.
    // Routes 0 and 3 lead from C and to x, and both become A, 7, 9, the first usable one as it was
    // written. In route 1 itself the 7 drops out, because the map has no such portal, while the 4
    // in route 2 stays.
    EXPECT_EQ(level.Routes, (std::vector<std::vector<std::string>>{
                                {"A", "7", "9"}, {"A", "9"}, {"A", "4", "9"}, {"A", "7", "9"}}));
}

TEST(Level, HasNoGoalThatIsReachedOrMissedAtOnce)
{
    using enum VictoryCondition;
    // Goal is put behind "victoryCondition": as raw JSON, so it can bring its "victoryParameters"
    // along. A goal that makes no sense becomes Defense: Destroy when the row has + but no -,
    // CollectGold when no gold is asked for or when the time is 0.
    const struct
    {
        const char *Goal, *Row;
        VictoryCondition Kept;
    } cases[] = {
        {R"("Destroy")", "A+-9", Destroy},
        {R"("Destroy")", "A+09", Defense},
        {R"("CollectGold","victoryParameters":{"gold":500})", "A009", CollectGold},
        {R"("CollectGold","victoryParameters":{"gold":500,"time":0})", "A009", Defense},
        {R"("CollectGold")", "A009", Defense},
    };
    // Doubled braces are how fmt writes a single brace, and the two lone pairs take the row and
    // the goal.
    for (const auto& [goal, row, kept] : cases)
        EXPECT_EQ(LevelSource::ReadFieldData(
                      fmt::format(R"({{"route":[["A","9"]],"field":["{}"],"victoryCondition":{}}})",
                                  row, goal))
                      .VictoryCondition,
                  kept)
            << goal << ' ' << row;
}

TEST(Level, LeavesOutWhatStandsOutsideOrIsUnknown)
{
    // Each case spoils a single record: a place outside the map, a number or name that stands for
    // nothing, or a platform that does not exist. The top of 2147483647 is the largest int, so a
    // check that added to it would overflow.
    const struct
    {
        std::string From, To;
    } cases[] = {{"\"row\": 4, \"col\": 1", "\"row\": 6, \"col\": 1"},
                 {"\"spawnerUnitType\": \"Skeleton\"", "\"spawnerUnitType\": 74"},
                 {"\"type\": \"Torch\"", "\"type\": \"SacrificalPitIndicator\""}, // without a pit
                 {"\"startRow\": 2", "\"startRow\": -1"},
                 {"\"top\": 3", "\"top\": 2147483647"},
                 {"\"type\": \"Demon\"", "\"type\": -5"},
                 {"\"type\": \"Demon\"", "\"type\": \"Nobody\""},
                 {"\"type\": \"Spike\"", "\"type\": \"Thorn\""},
                 {"\"spawnerUnitType\": \"Skeleton\"", "\"spawnerUnitType\": \"Bones\""},
                 {"\"row\": 1, \"col\": 0, \"fieldIndex\": 1", "\"fieldIndex\": 2"},
                 {"\"row\": 1, \"col\": 0, \"fieldIndex\": 1", "\"row\": 2, \"fieldIndex\": 1"}};
    // Adds up five lists, so a case need not say which of them becomes shorter. Decorations is
    // optional and is read without a check, which Rows allows because it has some.
    const auto countOf = [](const FieldData& level) {
        return level.Decorations->size() + level.Rails.size() + level.SacrificialPitDatas.size() +
               level.PrebuiltTrapDatas.size() + level.ManualSpawnItems.size();
    };
    // Exactly one record less is wanted. A smaller sum would mean that a bad record takes good
    // ones with it, and an exception that it spoils the whole level.
    const auto whole = countOf(LevelSource::ReadFieldData(Rows));
    for (const auto& [from, to] : cases)
        EXPECT_EQ(countOf(LevelSource::ReadFieldData(Changed(Rows, from, to))), whole - 1) << to;

    // Without its platform, a trap has no place to stand.
    const auto level =
        LevelSource::ReadFieldData(Changed(Rows, "\"row\": 2, \"col\": 2", "\"row\": 9"));
    // Row 9 lies outside the 6 rows, so the platform is dropped. The trap that names it by its
    // fieldIndex has to go too, and the other one stays.
    EXPECT_TRUE(level.MovingPlatformDatas.empty());
    EXPECT_EQ(level.PrebuiltTrapDatas.size(), 1u);
}

TEST(Level, GivesATrapOnlyTraitsThatItHas)
{
    DataManager::Init();
    const std::string spike = "\"type\": \"Spike\", \"tier\": 1";
    // Swaps the type and tier of the spike trap in Rows for the given text and returns the tier
    // that is left after reading.
    const auto tierWith = [&](const std::string& trap) {
        return LevelSource::ReadFieldData(Changed(Rows, spike, trap)).PrebuiltTrapDatas[0].Tier;
    };
    EXPECT_EQ(tierWith("\"type\": \"Spike\", \"tier\": 3, \"traitIndex\": 1"), 3);
    // The tier gives way to the trait, not the other way round: tier 3 holds with trait 1, falls
    // to 2 with trait 2, and to 0 with trait -1.
    EXPECT_EQ(tierWith("\"type\": \"Spike\", \"tier\": 3, \"traitIndex\": 2"), 2);
    EXPECT_EQ(tierWith("\"type\": \"Spike\", \"tier\": 3, \"traitIndex\": -1"), 0);
}

// ---------------------------------------------------------------------------------- drawn levels

static FieldData ReadDrawn(const LDtk& level) { return LevelSource::ReadFieldData(level.Text()); }

TEST(DrawnLevel, BecomesRowsWithEntrancesAndPortals)
{
    LDtk drawn;
    // Ground is one flat list that begins with the top row, so Width + 4 is column 4 of the second
    // row. The numbers 8, 3 and 7 come out as '#', 'S' and '@' in "1000#S@00001".
    drawn.Ground[drawn.Width + 4] = 8;
    drawn.Ground[drawn.Width + 5] = 3;
    drawn.Ground[drawn.Width + 6] = 7;
    const FieldData level = ReadDrawn(drawn);
    // The entrance is two tiles high and puts its B into two rows. A portal becomes a block of 3
    // by 3 tiles with '3' around and '9' in the middle, here in column 9.
    EXPECT_EQ(level.Field, (std::vector<std::string>{"111111111111", "1000#S@00001", "1B0000000001",
                                                     "1B0000003331", "100000003931", "100000003331",
                                                     "100000000001", "111111111111"}));
    EXPECT_EQ(level.Title, "Drawn");
    EXPECT_EQ(level.Tileset, "stone");
    EXPECT_EQ(level.LDtkUID, "7d44");
    EXPECT_EQ(level.AllowedUnitTypes, std::vector{UnitType::Warrior});
    // The entrance's number stood behind the portal's.
    EXPECT_EQ(level.Routes, (std::vector<std::vector<std::string>>{{"B", "9"}}));
}

TEST(DrawnLevel, MakesRecordsOfItsEntities)
{
    const FieldData level = ReadDrawn(WithEverything());
    EXPECT_EQ(level.AdditionalTilesets, (std::vector<std::string>{"ice", "snow"}));
    EXPECT_EQ(level.AllowedUnitTypes, (std::vector{UnitType::Knight, UnitType::Thief}));

    std::vector<std::string> kinds;
    for (const auto& decoration : *level.Decorations)
        kinds.push_back(decoration.Type);
    // The decorations keep the order in which they were drawn, and the indices below depend on it.
    EXPECT_EQ(kinds, (std::vector<std::string>{"Torch", "Cage", "Treasure", "Spawner", "Tomb",
                                               "Crypt", "Vault", "Boulder"}));
    const auto& decorations = *level.Decorations;
    EXPECT_EQ(decorations[0].Rotation, 180);
    EXPECT_EQ(decorations[0].Row, 1);
    EXPECT_EQ(decorations[3].SpawnerInterval, 2.5f);
    EXPECT_EQ(decorations[3].SpawnerRouteIndex, 0);
    EXPECT_EQ(decorations[4].FloatProperty, 3);
    EXPECT_EQ(decorations[7].Rotation, 90);

    // A rail may end in the corner of the map, and its fields come in any order.
    ASSERT_EQ(level.Rails.size(), 1u);
    EXPECT_EQ(level.Rails[0].EndRow, 0);
    EXPECT_EQ(level.Rails[0].EndCol, 0);
    EXPECT_EQ(level.Rails[0].Interval, 10);

    ASSERT_EQ(level.MovingPlatformDatas.size(), 1u);
    const auto& platform = level.MovingPlatformDatas[0];
    EXPECT_EQ(platform.RouteH, (std::vector{1, 0}));
    EXPECT_EQ(platform.RouteV, (std::vector{0, 1}));
    // Drawn rows count from the top and those of the records from the bottom. In a level 8 rows
    // high, the drawn row 3 becomes 8 - 1 - 3 = 4.
    EXPECT_EQ(platform.UncoverConditions[0].Row, LDtk{}.Height - 1 - 3);

    // The first trap was drawn on the platform.
    EXPECT_EQ(level.PrebuiltTrapDatas[0].FieldIndex, 1);
    EXPECT_EQ(level.PrebuiltTrapDatas[0].Row, 1);
    EXPECT_EQ(level.PrebuiltTrapDatas[0].Col, 1);
    EXPECT_EQ(level.PrebuiltTrapDatas[1].FieldIndex, 0);
}

TEST(DrawnLevel, MayHaveAThirdPortalAndATrackAndACaveOfTheSameNumber)
{
    LDtk drawn;
    // The first two entities of a fresh drawing are its entrance and its portal. Both are
    // replaced, so that the target 3 finds a portal with the index 3.
    drawn.Entities[0] =
        Entity("Entrance", 1, 2, {{"Index", "1"}, {"TargetPortalIndex", "3"}}, 32, 64);
    drawn.Entities[1] = Entity("Portal", 9, 4, {{"Index", "3"}});
    // All four share the index 1, so ends must be paired by kind as well as by number. The track
    // runs from column 3 to 5 and the cave from 4 to 6; paired by number alone, the ends would be
    // mixed up.
    for (const auto& [kind, column] : {std::pair{"MinecartEntrance", 3},
                                       {"MinecartExit", 5},
                                       {"BisonEntrance", 4},
                                       {"BisonExit", 6}})
        drawn.Entities.push_back(Entity(kind, column, 5, {{"Index", "1"}}));
    const FieldData level = ReadDrawn(drawn);
    // The middle of the third portal is written as '7', and the route ends in the same sign.
    EXPECT_EQ(level.Field[4], "100000003731");
    EXPECT_EQ(level.Routes, (std::vector<std::vector<std::string>>{{"A", "7"}}));
    ASSERT_EQ(level.Rails.size(), 2u);
    EXPECT_EQ(level.Rails[0].EndCol, 5);
    EXPECT_EQ(level.Rails[1].Type, RailType::Bison);
    EXPECT_EQ(level.Rails[1].StartCol, 4);
}

TEST(DrawnLevel, IsRefusedWhenItsLastGateLiesOverTheEdge)
{
    LDtk drawn;
    // The map is 12 wide, so column 11 is its last one, and the block around the portal would
    // reach into column 12.
    drawn.Entities[1] = Entity("Portal", 11, 4);
    EXPECT_NE(FaultOf(drawn.Text()).find("no portal is left"), std::string::npos);
    drawn = {};
    // An entrance two tiles high that begins in the last row, 7, would end in row 8, below the
    // map. It is left out as a whole, and then no entrance remains.
    drawn.Entities[0] =
        Entity("Entrance", 1, 7, {{"Index", "1"}, {"TargetPortalIndex", "1"}}, 32, 64);
    EXPECT_EQ(FaultOf(drawn.Text()), "there is no entrance on the map");
    // This one stands inside the map, but no entrance is made for the index 7.
    drawn.Entities[0] =
        Entity("Entrance", 1, 2, {{"Index", "7"}, {"TargetPortalIndex", "1"}}, 32, 64);
    EXPECT_EQ(FaultOf(drawn.Text()), "there is no entrance on the map");

    drawn = {};
    // 12 x 8 cells are 96, so one less gives the 95 in the message.
    drawn.Ground.pop_back();
    EXPECT_EQ(FaultOf(drawn.Text()), "the layer 'Field' has 95 cells, and 12 x 8 are needed");
    // Brings the layer back to 96 cells, so that the check of its size passes and the unknown
    // value 55 is reached.
    drawn.Ground.push_back(55);
    EXPECT_NE(FaultOf(drawn.Text()).find("Fatal error: 55 is not mapped."), std::string::npos);
}

// ------------------------------------------------------------------------------------------ waves

static std::optional<StageWaveData> WavesOf(const std::string& overrides)
{
    // The overrides go into the level settings as raw JSON, so a test can also pass something that
    // is no list.
    LDtk drawn;
    drawn.Settings.push_back({"WaveOverrides", overrides});
    return LevelSource::ReadLDtkStageWaveData(drawn.Text());
}

TEST(DrawnWaves, GatherTheirGroupsByNumber)
{
    // An entry holds wave, unit, count and route, with blanks allowed around them. Three of the
    // nine are usable: two for wave 3 and one for wave 1. The others are null, have a field too
    // few, an unknown unit, a word for a number, or a route too large for an int. Waves stay in
    // the order in which they first appear, so 3 comes before 1.
    const auto waves = WavesOf(R"([" 3 , Knight , 5 , 1 ", "3,Thief,1,2", null, "1,King,1,1",
        "1,King,1", "x,King,1,1", "1,Nobody,1,1", "1,King,many,1", "1,King,1,99999999999"])");
    ASSERT_TRUE(waves && waves->Waves);
    ASSERT_EQ(waves->Waves->size(), 2u);
    const WaveData& third = *waves->Waves->front();
    EXPECT_EQ(third.Wave, 3);
    ASSERT_EQ(third.Spawns.size(), 2u);
    EXPECT_EQ(third.Spawns[0].Type, UnitType::Knight);
    EXPECT_EQ(third.Spawns[0].Count, 5);
    // Routes are written from 1 and stored from 0. TimeOffset is -1 because the entry has no field
    // for it.
    EXPECT_EQ(third.Spawns[0].Route, 0);
    EXPECT_EQ(third.Spawns[0].TimeOffset, -1);
    EXPECT_EQ(waves->Waves->back()->Spawns.size(), 1u);

    // Two kinds of nothing: overrides that are no list give no data at all, while a drawing
    // without overrides gives data whose Waves are empty but whose allowed units are filled.
    EXPECT_FALSE(WavesOf("\"3, Knight, 5, 1\""));
    EXPECT_FALSE(WavesOf("null"));
    const auto none = LevelSource::ReadLDtkStageWaveData(LDtk().Text());
    ASSERT_TRUE(none);
    EXPECT_FALSE(none->Waves);
    EXPECT_EQ(none->AllowedUnitTypes, std::vector{UnitType::Warrior});
    EXPECT_FALSE(LevelSource::ReadLDtkStageWaveData(R"({"allowedUnitTypes": ["Peasant"]})"))
        << "a level of our own kind leaves its waves to chance";
}

TEST(Waves, ThatCannotBeReadCountAsNone)
{
    // A unit with the number 99, one without a type and a null in place of a wave are passed over.
    // The Knight alone is left.
    const auto waves = LevelSource::ReadStageWaveData(
        R"({"waves": [{"spawn": [{"type": "Knight"}, {"type": 99}, {"count": 3}]}, null]})");
    ASSERT_TRUE(waves);
    EXPECT_EQ(waves->Waves->front()->Spawns.size(), 1u);
    const auto known = LevelSource::ReadStageWaveData(
        R"({"waves": [{"spawn": [{"type": "Nobody"}, {"type": "Knight"}]}]})");
    ASSERT_TRUE(known);
    EXPECT_EQ(known->Waves->front()->Spawns.size(), 1u);
    // Where no wave can be read, the whole result is empty, so callers need not handle a list
    // without waves.
    EXPECT_FALSE(LevelSource::ReadStageWaveData(R"({"waves": [{"spawn": 3}]})"));
    EXPECT_FALSE(LevelSource::ReadStageWaveData("{"));
    EXPECT_FALSE(LevelSource::ReadStageWaveData(
        R"({"waves": [{"spawn": [{"type": "Warrior", "count": 1000000}]}]})"))
        << "no machine could move them";
}

// -------------------------------------------------------------------------------- damaged files

// Walks a level as the field does when it builds itself.
static void ExpectBuildable(const FieldData& level)
{
    // Decorations must have a value here, which the caller checks. A failed ASSERT leaves just
    // this function, so the caller must also ask HasFatalFailure.
    const int width = level.Width(), height = level.Height();
    ASSERT_TRUE(width > 0 && width <= 256);
    for (const auto& row : level.Field)
        ASSERT_EQ(std::ssize(row), width);
    // A table of weights is looked up with the cells of the ground, so it needs as many rows.
    for (const auto& [checkpoint, rows] : level.Weights)
    {
        ASSERT_TRUE(checkpoint >= 0 && checkpoint < FieldData::MaxWeights);
        ASSERT_EQ(std::ssize(rows), height);
    }
    for (const auto& route : level.Routes)
        ASSERT_TRUE(!route.empty() && route.size() <= 3);
    for (const auto& decoration : *level.Decorations)
    {
        ASSERT_TRUE(level.Contains(decoration.Row, decoration.Col));
        ASSERT_LT(decoration.UnitType, NoUnit);
        ASSERT_LT(decoration.SpawnerRouteIndex, std::ssize(level.Routes));
    }
    for (const auto& trap : level.PrebuiltTrapDatas)
    {
        ASSERT_LE(trap.FieldIndex, std::ssize(level.MovingPlatformDatas));
        // A trap on a platform counts its place from there, so the borders of the map hold only
        // for traps with the FieldIndex 0.
        ASSERT_TRUE(trap.FieldIndex > 0 || level.Contains(trap.Row, trap.Col));
        ASSERT_TRUE(trap.Type >= TrapType::Spike && trap.Type < TrapType::Count);
    }
    for (const auto& rail : level.Rails)
        ASSERT_TRUE(level.Contains(rail.StartRow, rail.StartCol) &&
                    level.Contains(rail.EndRow, rail.EndCol));
    for (const auto& pit : level.SacrificialPitDatas)
        ASSERT_TRUE(level.Contains(pit.Bottom, pit.Left) && level.Contains(pit.Top, pit.Right));
}

static std::string Damaged(std::string text, Random& random)
{
    static constexpr std::string_view Signs = "0123456789-\"[]{},:.eAFnull \\";
    // An index into the text as it is at this moment. It needs at least one character, which the
    // condition of the loop ensures after each damage.
    const auto place = [&] {
        return static_cast<std::size_t>(random.Next(static_cast<int>(text.size())));
    };
    for (int count = random.Within(1, 3); count > 0 && !text.empty(); --count)
        switch (random.Next(5))
        {
        case 0: // a flipped bit
            text[place()] ^= static_cast<char>(1 << random.Next(8));
            break;
        case 1: // another sign, mostly another number
            text[place()] = random.Item(Signs);
            break;
        case 2: // a piece is missing
            // May ask for more than is left: erase stops at the end of the text.
            text.erase(place(), random.Within(1, 30));
            break;
        case 3: // a number has become longer
            // Looks for the next digit from a random place onward. If none follows, this damage
            // changes nothing.
            if (const auto digit = text.find_first_of("0123456789", place()); digit != text.npos)
                text.insert(digit, random.Next(2) ? "9999" : "-7");
            break;
        default: // a piece comes twice
            // Three times out of four, up to 30 characters are copied to another place. Otherwise
            // the text ends at from, and with 0 nothing is left.
            if (const auto from = place(); random.Next(4) > 0)
                text.insert(place(), text.substr(from, random.Within(1, 30)));
            else
                text.resize(from);
        }
    return text;
}

TEST(Level, NeverTripsOverTenThousandDamagedFiles)
{
    const std::string whole[] = {Rows, WithEverything().Text()};
    // A fixed seed damages the files in the same way in each run, so a failure can be repeated.
    Random random(4);
    int built = 0, refused = 0;
    for (int i = 0; i < 10000; ++i)
    {
        const auto text = Damaged(whole[i % 2], random);
        // Stands outside the try block: for waves even a LevelError would fail the test. The
        // result doesn't matter here.
        LevelSource::ReadLDtkStageWaveData(text);
        try
        {
            const FieldData level = LevelSource::ReadFieldData(text);
            ++built;
            if (level.Decorations)
                ExpectBuildable(level);
            // Ends the loop at the first level that cannot be built and prints its text.
            ASSERT_FALSE(HasFatalFailure()) << text;
        }
        catch (const LevelError& error)
        {
            ++refused;
            ASSERT_NE(std::string_view(error.what()), "");
        }
    }
    // Shows that the damage is neither too light nor too heavy. If nearly all files were refused
    // or nearly all were built, one half of the test would check next to nothing.
    EXPECT_GT(built, 1000);
    EXPECT_GT(refused, 1000);
}
