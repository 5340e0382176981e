/*
 * Checks how a run gets its wave patterns, stages, runes and traps. UseRoguelikeWaveDataForStage
 * chooses the table of patterns for all later queries, so that choice is shared state and lasts
 * until the next call. The first test writes small tables of its own to show which one is chosen;
 * the Catalog tests check the real ones.
 */
#include "TablesInUse.h"
#include "data/roguelike/RoguelikeDataManager.h"

#include <algorithm>

namespace
{
// The name goes into the JSON as it is, so it must hold nothing that needs escaping.
std::string Pattern(const char* name, int tier)
{
    return R"({"name": ")" + std::string(name) + R"(", "tier": )" + std::to_string(tier) + "}";
}

std::string DrawnName(int tier)
{
    // Seeded with the tier, so a failing draw can be repeated. No fitting pattern gives an empty
    // name.
    Random random(tier);
    const auto* pattern = RoguelikeDataManager::GetRandomRoguelikeWaveData(
        RoguelikeWaveCategory::Normal, tier, random);
    return pattern ? pattern->Name : "";
}
} // namespace

TEST(RunWaves, ComeFromTheTableOfTheStageOrOfAnEarlierOne)
{
    const OtherTables tables;
    // Stages 2 to 5 lose their tables and only 1 and 3 get new ones, which leaves gaps to fall
    // back over.
    for (int stage = 2; stage <= 5; ++stage)
        tables.Remove("RoguelikeWaveData_L" + std::to_string(stage));
    tables.Write("RoguelikeWaveData", "[" + Pattern("any", 1) + "]");
    tables.Write("RoguelikeWaveData_L1", "[" + Pattern("first", 1) + "," + Pattern("", 9) + "]");
    tables.Write("RoguelikeWaveData_L3",
                 "[" + Pattern("three", 3) + "," + Pattern("five", 5) + "]");
    DataManager::Init();
    // The 3 is no tier of the general table, whose one pattern has tier 1.
    EXPECT_EQ(RoguelikeDataManager::RoguelikeMaxWaveTier(), 3); // none is chosen yet
    EXPECT_EQ(DrawnName(1), "");

    // Stage 2 falls back to table 1 and stage 7 to table 3, the nearest before it. Stage 0 has
    // none before it and takes table 1.
    for (auto [stage, name] : {std::pair{0, "first"}, {2, "first"}, {3, "three"}, {7, "three"}})
    {
        RoguelikeDataManager::UseRoguelikeWaveDataForStage(stage);
        EXPECT_TRUE(RoguelikeDataManager::GetRoguelikeWavePattern(name)) << stage;
    }
    // Stage 7 came last in the loop, so table 3 is still in use here.
    EXPECT_EQ(RoguelikeDataManager::RoguelikeMinWaveTier(), 3);
    EXPECT_EQ(RoguelikeDataManager::RoguelikeMaxWaveTier(), 5);
    EXPECT_EQ(DrawnName(2), "three"); // one tier beside it is near enough
    EXPECT_EQ(DrawnName(5), "five");
    // Two tiers above the highest pattern, 5, is too far, and nothing is drawn.
    EXPECT_EQ(DrawnName(7), "");

    RoguelikeDataManager::UseRoguelikeWaveDataForStage(1);
    EXPECT_EQ(RoguelikeDataManager::RoguelikeMaxWaveTier(), 9); // of those without a name, too
    EXPECT_EQ(RoguelikeDataManager::GetAllRoguelikeWaveData().size(), 1u);
}

TEST_F(Catalog, HasPatternsForEveryWaveOfARun)
{
    for (int stage = 1; stage <= 5; ++stage)
    {
        RoguelikeDataManager::UseRoguelikeWaveDataForStage(stage);
        // A stage has six waves more than its number: 7 in the first, 11 in the fifth.
        for (int wave = 1; wave <= stage + 6; ++wave)
        {
            const auto patterns = RoguelikeDataManager::GetAllRoguelikeWaveData();
            EXPECT_TRUE(std::ranges::any_of(patterns,
                                            [=](const RoguelikeWaveData* pattern) {
                                                // The tier must match exactly, though a draw would
                                                // also take a neighbouring one, and a pattern that
                                                // spawns nobody doesn't count.
                                                return pattern->Tier == wave &&
                                                       pattern->TotalSpawnCount() > 0;
                                            }))
                << stage << " " << wave;
        }
    }
}

TEST(RunStages, AreMadeUpForWithRunesWhenTheyAreTooEasy)
{
    RoguelikeStagePoolData stage;
    // The further the stage falls short of the difficulty asked for, the more runes it gets, but
    // ever more slowly: 2 gives one, 6 gives two and 20 only three.
    for (auto [least, runes] : {std::pair{1, 0}, {2, 1}, {6, 2}, {20, 3}})
        EXPECT_EQ(RoguelikeDataManager::CalculateRuneCompensation(stage, least), runes);
    // The least number of runes wins where the shortfall alone gives fewer: 2 gave one rune above
    // and gives two now.
    stage.MinRuneCount = 2;
    EXPECT_EQ(RoguelikeDataManager::CalculateRuneCompensation(stage, 2), 2);
}

TEST_F(Catalog, SelectsEachStageOfARunOnce)
{
    Random random(5);
    const std::string excluded[] = {"OriginDepths"};
    // Far more stages are asked for than exist, so all that fit the range come out, each once and
    // without the excluded one. Their order is random, hence the sorting below.
    const auto stages = RoguelikeDataManager::SelectRoguelikeStages(100, 1, 3, excluded, random);
    std::vector<std::string> ids;
    for (const auto& selected : stages)
    {
        EXPECT_LE(selected.Stage->BaseDifficulty, 3);
        ids.push_back(selected.Stage->StageUniqueID);
    }
    std::ranges::sort(ids);
    EXPECT_EQ(ids, (std::vector<std::string>{"DustfallMines", "GroveVault", "RuinedPassages"}));
}

TEST_F(Catalog, OffersNoTrapThatTheRunOwns)
{
    const TrapType owned[] = {TrapType::Chain, TrapType::Spike};
    const auto traps = RoguelikeDataManager::GetRoguelikeAvailableTrapPerCategory(owned, true);
    // The whole list is compared in its order, so a new utility trap must be added here too.
    EXPECT_EQ(*traps.Find(RoguelikeTrapCategory::Utility),
              (std::vector{TrapType::Barricade, TrapType::Tar, TrapType::Lure, TrapType::Wind}));
    EXPECT_EQ(traps.Find(RoguelikeTrapCategory::Damage_Floor)->front(), TrapType::Poison);
}
