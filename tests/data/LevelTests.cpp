/*
 * Checks the sums that turn experience into levels, for the player, for conquerors and for runs,
 * mostly at the last point before a level and the first point of it. The Catalog tests rely on the
 * numbers in the real tables, so changing those tables means changing these numbers too. The last
 * test writes its own UserLevelData.
 */
#include "TablesInUse.h"
#include "data/progress/UserLevelData.h"

TEST_F(Catalog, CountsThePlayersLevels)
{
    EXPECT_EQ(DataManager::CalcCurrentLevel(4999), 1);
    EXPECT_EQ(DataManager::CalcCurrentLevel(5000), 2);
    EXPECT_EQ(DataManager::GetUserLevelData(2)->EXPToNextLevel, 13000);

    const auto all = DataManager::CalcLevelRequiredEXP(50, 0);
    // The total is large and compared loosely; the exact edge is tested with the value itself, one
    // point below and at it.
    EXPECT_NEAR(static_cast<double>(all), 11006800, 100);
    EXPECT_EQ(DataManager::CalcCurrentLevel(all - 1), 49);
    EXPECT_EQ(DataManager::CalcCurrentLevel(all), 50);
    // The plain count stops at 50. The continuous one goes on with conqueror levels, and 6000 is
    // worth one of them, hence 51. One point short of 50 they don't count yet, and it stays 49.
    EXPECT_EQ(DataManager::CalcCurrentLevel(all * 1000), 50);
    EXPECT_EQ(DataManager::CalcContinuousLevel(all, 0), 50);
    EXPECT_EQ(DataManager::CalcContinuousLevel(all, 6000), 51);
    EXPECT_EQ(DataManager::CalcContinuousLevel(all - 1, 6000), 49);
    // Level 2 begins at 5000 and takes 13000, so 6500 points into it is one half.
    EXPECT_FLOAT_EQ(DataManager::CalcCurrentLevelProgress(5000 + 13000 / 2), 0.5f);
}

TEST_F(Catalog, CountsTheLevelsOfConquerorsAndRuns)
{
    EXPECT_EQ(DataManager::CalcCurrentConquerorLevel(5999), 0);
    EXPECT_EQ(DataManager::CalcCurrentConquerorLevel(6000), 1);
    EXPECT_EQ(DataManager::CalcCurrentConquerorLevel(18299), 1);
    // The cap: 50 + 4950 makes 5000, the last level for which GetUserLevelData has a record.
    EXPECT_EQ(DataManager::CalcCurrentConquerorLevel(1LL << 60), 4950);

    EXPECT_EQ(DataManager::CalcRoguelikeConquerorLevel(14899), 0);
    EXPECT_EQ(DataManager::CalcRoguelikeConquerorLevel(14900), 1);
    EXPECT_EQ(DataManager::CalcRoguelikeConquerorLevel(1LL << 60), 5000);
    EXPECT_EQ(DataManager::GetRoguelikeEXPToNextLevel(2), 16000);
    // The total is the sum of the steps before it, while GetRoguelikeEXPToNextLevel gives a single
    // step.
    EXPECT_EQ(DataManager::CalcRoguelikeLevelRequiredEXP(2), 14900 + 15500);
}

TEST(Levels, KeepTheirSlotsUntilTheTableNamesMore)
{
    const OtherTables tables;
    // A row holds until the next one, so 1 serves up to 9. The row for 60 has no effect: level
    // 5000 still has the 4 slots of row 10.
    tables.Write("UserLevelData", R"({"1": {"slotCount": 2, "sigilCount": 3},
                                      "10": {"slotCount": 4, "sigilCount": 5},
                                      "60": {"slotCount": 9, "sigilCount": 9}})");
    DataManager::Init();
    EXPECT_EQ(DataManager::GetUserLevelData(9)->SlotCount, 2);
    EXPECT_EQ(DataManager::GetUserLevelData(10)->SlotCount, 4);
    EXPECT_EQ(DataManager::GetUserLevelData(5000)->SlotCount, 4);
    EXPECT_EQ(DataManager::GetUserLevelData(5001), nullptr);
    // The table written above says nothing of unlocks, so these come from the level alone.
    EXPECT_TRUE(DataManager::GetUserLevelData(4)->UnlockRunes);
    EXPECT_TRUE(DataManager::GetUserLevelData(30)->UnlockEndless);
}
