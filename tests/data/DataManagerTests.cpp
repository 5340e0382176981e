/*
 * Checks how the tables load, how broken ones are reported and what lookups give back. Tests that
 * break or rewrite a table first make an OtherTables, which points the resources at a private
 * copy, and then call DataManager::Init themselves; the others use the real tables or fill in a
 * record by hand. The catalog is static state shared between tests, so the order is copy, change,
 * Init, look up. When an OtherTables goes out of scope, the real tables are loaded again for
 * whatever runs next.
 */
#include "TablesInUse.h"
#include "data/Creatures.h"
#include "data/stages/StageData.h"
#include "data/stages/TilesetData.h"
#include "data/traps/TrapData.h"
#include "data/units/EnemyData.h"
#include "data/world/WorldMapTileItem.h"

namespace
{
// What the start tells when the tables are as they are; nothing if it succeeds.
std::string FaultAtStart()
{
    // Init tells of a broken table by throwing, and the text is copied into the result before the
    // exception is gone. Anything not derived from std::exception would pass through and fail the
    // test.
    try
    {
        DataManager::Init();
        return "";
    }
    catch (const std::exception& error)
    {
        return error.what();
    }
}
} // namespace

TEST(BrokenTables, StopTheStartWithTableAndPlaceAndReason)
{
    // In each row the first What found in the table is replaced by With, and Told lists fragments
    // of the message, not the whole of it. Putting "many" where a number belongs must name the
    // file, the path Peasant/exp and the word "number".
    const struct
    {
        const char *Table, *What, *With;
        std::vector<const char*> Told;
    } Faults[] = {
        {"EnemyData",
         "\"exp\": 3",
         "\"exp\": \"many\"",
         {"EnemyData.json", "Peasant/exp", "number"}},
        {"EnemyData", "\"Peasant\"", "\"Pheasant\"", {"EnemyData.json", "Pheasant", "Peasant"}},
        {"StageData", "\"baseEXP\"", "\"baseXP\"", {"StageData.json", "0/baseXP", "baseEXP"}},
        {"StageMissionData",
         "\"RuinedPassages\"",
         "\"OriginDepths\"",
         {"StageMissionData", "twice"}},
        {"Trap/TrapData_Dart", "\"Kill\"", "\"Kil\"", {"TrapData_Dart.json", "tooltipStats/0"}},
        {"SigilData", "\"StartGold\"", "\"StartGlod\"", {"SigilData.json", "Gold", "StartGlod"}},
        {"RelicItemData", "\"Common_AlchemyCore\"", "\"Common_AbyssalHook\"", {"another relic"}},
        {"RelicItemData", "Rare_QuietHorn", "Rare_QuiteHorn", {"'Rare_QuietHorn' is missing"}},
        {"RoguelikeWaveData_L3", "\"tier\"", "\"teir\"", {"WaveData_L3.json", "teir", "tier"}},
        {"TipData", "[", "{", {"TipData.json", "line"}},
    };
    for (const auto& fault : Faults)
    {
        // Made anew for each row, so that one broken table is never mixed with the damage of the
        // row before.
        const OtherTables tables;
        tables.Replace(fault.Table, fault.What, fault.With);
        const std::string told = FaultAtStart();
        for (const char* word : fault.Told)
            EXPECT_NE(told.find(word), told.npos) << word << " is missing in: " << told;
        // A failed start leaves nothing behind: Peasant is not found even where the fault lies in
        // a table other than EnemyData.
        EXPECT_EQ(DataManager::GetEnemyData(UnitType::Peasant), nullptr);
    }
}

TEST(BrokenTables, AreReadAnewOnceTheyAreMended)
{
    const OtherTables tables;
    tables.Remove("SkillData");
    // The whole message is compared here, so a missing table has to be named with its folder.
    EXPECT_EQ(FaultAtStart(), "tables/SkillData.json is missing");
    EXPECT_EQ(DataManager::GetEnemyData(UnitType::Peasant), nullptr);

    // An empty object is enough for SkillData. The second Init reads the tables again without a
    // Clear in between, so a failed start must not count as done.
    tables.Write("SkillData", "{}");
    EXPECT_EQ(FaultAtStart(), "");
    EXPECT_NE(DataManager::GetEnemyData(UnitType::Peasant), nullptr);
}

TEST(BrokenTables, MayLackATrapButNothingElse)
{
    const OtherTables tables;
    tables.Remove("Trap/TrapData_Hex");
    // Called without FaultAtStart on purpose of the check: if the missing trap made Init throw,
    // the test would fail here.
    DataManager::Init();
    EXPECT_EQ(DataManager::GetTrapData(TrapType::Hex), nullptr);
    EXPECT_NE(DataManager::GetTrapData(TrapType::Bola), nullptr);
}

TEST(Records, NameTheirTextsAfterThemselves)
{
    const OtherTables tables;
    // Spike has no name of its own, tier 1 has one and tier 2 has none, so both given and made-up
    // texts can be seen.
    tables.Write("Trap/TrapData_Spike", R"({"tiers": {"1": {"name": "@Mine"}, "2": {}},
        "traits": {"2": [{}, {}]}, "charms": [{}, {}], "tooltipStats": ["Kill", "3"]})");
    tables.Write("EnemyData", R"({"Boss_Frog": {}, "Peasant": {"name": []}, "King": {}})");
    DataManager::Init();

    const TrapData& spike = *DataManager::GetTrapData(TrapType::Spike);
    EXPECT_EQ(spike.Name, "@Spike_Name");
    EXPECT_EQ(spike.Tiers.Find(1)->Name, "@Mine");
    EXPECT_EQ(spike.Tiers.Find(2)->Name, "@Spike_Tier2_Name");
    // Traits are looked up by tier and then by an index from 0. Tier 2 has two, so index 1 is the
    // last and index 2 gives null, as does tier 1, which the table doesn't list.
    EXPECT_EQ(spike.GetTraitData(2, 1)->Desc, "@Spike_Trait2_1_Desc");
    EXPECT_EQ(spike.GetTraitData(2, 2), nullptr);
    EXPECT_EQ(spike.GetTraitData(1, 0), nullptr);
    // The text key counts charms from 0 but the icon counts from 1, so charm 1 goes with
    // "charm_spike_2".
    EXPECT_EQ(spike.GetCharmData(1)->Name(), "@Spike_Charm_1_Name");
    EXPECT_EQ(spike.GetCharmData(1)->Icon(), "charm_spike_2");
    // A word becomes its key with the number 0, while a number in quotes becomes Count with that
    // number: "3" is read as {Count, 3}.
    EXPECT_EQ(spike.TooltipStats,
              (std::vector<TrapData::Statistic>{{TrapCommonStatKey::Kill, 0},
                                                {TrapCommonStatKey::Count, 3}}));

    // Without a "name" the list of names is made up from the enemy's key, four of them for
    // Boss_Frog. An empty list that is written out, as for Peasant, stays empty.
    EXPECT_EQ(DataManager::GetEnemyData(UnitType::Boss_Frog)->Name.size(), 4u);
    EXPECT_TRUE(DataManager::GetEnemyData(UnitType::Peasant)->Name.empty());
    EXPECT_EQ(DataManager::GetEnemyData(UnitType::King)->Name.back(), "@King_Name_2");
}

TEST(Tilesets, GiveTheFirstOneForAnUnknownName)
{
    DataManager::Init();
    // Upper and lower case make no difference to the lookup; an unknown name falls back to the
    // front of GetTilesetNames.
    EXPECT_EQ(DataManager::GetTilesetData("Dungeon"), DataManager::GetTilesetData("dungeon"));
    EXPECT_EQ(DataManager::GetTilesetData("cheese"),
              DataManager::GetTilesetData(DataManager::GetTilesetNames().front()));
}

TEST(Tilesets, CoverHalfOfTheGroundWithTheFirstFloor)
{
    TilesetData tiles;
    // The first floor takes half of the draws and the others share the rest evenly: of 4000, about
    // 2000 are plain and 1000 each are worn and odd. The fixed seed makes the counts the same on
    // every run.
    tiles.FloorTiles = {{"plain"}, {"worn"}, {"odd"}};
    Random random(7);
    std::map<std::string, int> drawn;
    for (int i = 0; i < 4000; ++i)
        ++drawn[tiles.GetFloorTileName(random).Name];
    EXPECT_NEAR(drawn["plain"], 2000, 150);
    EXPECT_NEAR(drawn["worn"], drawn["odd"], 150);
}

TEST(Tilesets, DrawObstaclesByWeight)
{
    DataManager::Init();
    TilesetData tiles;
    // The weights add up to 4, so stone comes once in four draws, about 1000 times in 4000.
    tiles.ObstacleTable["stone"] = 1;
    tiles.ObstacleTable["crate"] = 3;
    Random random(7);
    int stones = 0;
    for (int i = 0; i < 4000; ++i)
        stones += DataManager::GetRandomObstacleData(tiles, random)->Type == "stone";
    EXPECT_NEAR(stones, 1000, 120);
}

TEST_F(Catalog, TurnsWhatAShopSellsIntoCards)
{
    // One string can stand for a trap to unlock, a building, a tile or a relic, and the kind
    // decides which field of the card is filled. For a trap the "Unlock_" in front is dropped. A
    // string that fits none gives an empty result.
    EXPECT_EQ(DataManager::ShopItemTypeToTileItem("Unlock_Spike")->StringValue, "Spike");
    EXPECT_EQ(DataManager::ShopItemTypeToTileItem("Forge")->BuildingType,
              WorldMapBuildingType::Forge);
    EXPECT_EQ(DataManager::ShopItemTypeToTileItem("Meadow")->TileType, WorldMapTileType::Meadow);
    EXPECT_EQ(DataManager::ShopItemTypeToTileItem("Rare_QuietHorn")->StringValue, "Rare_QuietHorn");
    EXPECT_FALSE(DataManager::ShopItemTypeToTileItem("cheese"));
}

TEST_F(Catalog, KeepsShopAndLibraryFromThoseWhoHaveAscended)
{
    Random random(3);
    // The buildings are drawn at random, so many draws are needed for an excluded one to show
    // itself. ASSERT stops at the first instead of reporting hundreds.
    for (int i = 0; i < 500; ++i)
    {
        const auto* building = DataManager::GetRandomWorldBuildingData(random, true);
        ASSERT_NE(building, DataManager::GetWorldMapBuildingData(WorldMapBuildingType::Shop));
        ASSERT_NE(building, DataManager::GetWorldMapBuildingData(WorldMapBuildingType::Library));
    }
}

// --------------------------------------------------------------------------------------- stages

TEST(Stages, AreSortedByTheNumberInTheirLevelsName)
{
    // The index is the number times 1000 plus the place of the letter: L12B gives 12 * 1000 + 2
    // and L7 gives 7000. S counts as 99, which puts 5-S behind the lettered stages of 5. Names
    // without a number get 9999999 and so sort last.
    const struct
    {
        const char *Level, *Key;
        int Index;
    } Cases[] = {{"L12B_x", "12-2", 12002}, {"L5S_x", "5-S", 5099},  {"L7_x", "7", 7000},
                 {"L10C_x", "10-3", 10003}, {"Lobby", "X", 9999999}, {"", "X", 9999999},
                 {"Lost_x", "ost", 9999999}};
    for (const auto& [level, key, index] : Cases)
    {
        StageData stage;
        stage.Level = level;
        EXPECT_EQ(stage.OrderKey(), key);
        EXPECT_EQ(stage.OrderIndex(), index);
    }
}

TEST(Stages, OfALabyrinthChangeWithEveryVictory)
{
    StageData stage;
    stage.UniqueID = "Labyrinth";
    stage.IsLabyrinth = true;
    stage.BaseDifficultyFactor = 8;
    stage.BaseRandomSeed = 100;
    // Each of the two victories adds one to the base of 8.
    EXPECT_EQ(stage.DifficultyFactor({.ClearCount = 2}), 10);
    EXPECT_EQ(stage.RandomSeed({.ClearCount = 2, .AppliedAscensionCount = 1}), 12447);

    // With these values the same two victories give 9 instead of 10, and the seed is
    // RoguelikeStageSeed as it stands, not one worked out from BaseRandomSeed. Designated
    // initializers must keep the order in which the fields are declared.
    const StageCircumstances run = {
        .IsRoguelikeMode = true, .QuietHornCount = 1, .RoguelikeStageSeed = 5, .ClearCount = 2};
    EXPECT_EQ(stage.DifficultyFactor(run), 9);
    EXPECT_EQ(stage.RandomSeed(run), 5);

    // IsLabyrinth is still set, yet under this UniqueID the victories add nothing and the base of
    // 8 remains.
    stage.UniqueID = "Labyrinth_Lesser";
    EXPECT_EQ(stage.DifficultyFactor({.ClearCount = 2}), 8);
}

TEST(Stages, DrawTheSameOnEveryAttempt)
{
    StageData stage;
    stage.UniqueID = "OriginDepths";
    // Each generator has its own state, so drawing from one doesn't move the other on. The first
    // draw of each is compared: the same number gives the same draw, another number a different
    // one.
    auto first = stage.GetRandomGenerator(3, {}), again = stage.GetRandomGenerator(3, {});
    auto other = stage.GetRandomGenerator(4, {});
    const auto drawn = first.Next();
    EXPECT_EQ(drawn, again.Next());
    EXPECT_NE(drawn, other.Next());
}

TEST_F(Catalog, MakesAStageOfAMapToken)
{
    RandomStageInfo info;
    info.RandomSeed = 42;
    info.DifficultyFactor = 3;
    const StageData made(info);
    // The id is put together from the seed and the difficulty, so both must be set before the
    // StageData is made.
    EXPECT_EQ(made.UniqueID, "Random42_3");
    EXPECT_EQ(made.RandomSeed({}), 42);

    info.CustomMapID = "Token_MirrorLake";
    EXPECT_EQ(StageData(info).Level,
              DataManager::GetStageDataForUniqueMapToken("Token_MirrorLake")->Level);
    info.CustomMapID = "Token_Nowhere";
    // The braces matter: StageData(info) as a statement of its own would declare a new variable
    // called info instead of making a stage from this one.
    EXPECT_THROW(StageData{info}, std::out_of_range);
}
