#include "../profile/SlotsInUse.h"

#include "battle/control/stats/GameStats.h"
#include "data/Creatures.h"
#include "profile/world/WorldTerrainEffects.h"

using enum WorldMapTileType;

class LandInBattle : public Slots
{};

TEST_F(LandInBattle, CountsForestsAsWorkedOut)
{
    UserProfile slot(-1);
    auto& land = slot.Belongings().TileInfos;
    land.clear();
    for (int column = 0; column < 5; ++column)
        land.push_back({Forest, 0, column});
    slot.Game.SetStageInstallInfo("OriginDepths", 0, 2);
    const StageData& stage = *DataManager::GetStageData("OriginDepths");
    EXPECT_FALSE(GameStats::Compute(&slot, &stage).Has(StatType::Bounty))
        << "the player hasn't read what land does";

    // The one below the stage counts twice: six, which are a step of six and one of four.
    slot.Game.SetStandaloneTutorialState(StandaloneTutorialType::TerrainGroups);
    const GameStats stats = GameStats::Compute(&slot, &stage);
    EXPECT_EQ(stats.Whole(StatType::Bounty), 1);
    ASSERT_EQ(stats.AdditionalUnits.Size(), 1u);
    EXPECT_EQ(stats.AdditionalUnits.Find(UnitType::Druid)->Count, 1);
}

TEST_F(LandInBattle, DependsOnWhatLiesBesideIt)
{
    const auto calculate = [](std::vector<WorldMapTileInfo> land, std::vector<Cell> stages = {}) {
        return WorldTerrainEffects::Calculate(land, stages);
    };
    EXPECT_TRUE(calculate({}).Sources.empty());

    const auto alone = calculate({{Plains, 0, 0}, {Forest, 0, 4}, {Forest, 0, 5}});
    EXPECT_EQ(alone.GetDisplayType({0, 0}, Empty), FloatingIsland);
    EXPECT_EQ(alone.GetDisplayType({4, 0}, Empty), Forest);
    EXPECT_EQ(alone.GetDisplayType({9, 0}, Empty), Empty);

    // Between two rivers a desert is an oasis, twice as much of one below a stage. It counts as
    // desert no more, but lets others slow enemies down further.
    std::vector<WorldMapTileInfo> land = {{River, 0, 0}, {Desert, 0, 1}, {River, 0, 2}};
    EXPECT_EQ(*calculate(land).StatModifiers.Find("PlayerHPMultiplier"), 0.1f);
    EXPECT_EQ(*calculate(land, {{1, 0}}).StatModifiers.Find("PlayerHPMultiplier"), 0.2f);
    EXPECT_FALSE(calculate(land).TerrainCounts.Contains(Desert));
    for (int i = 0; i < 60; ++i)
        land.push_back({Desert, 5 + i / 10, i % 10});
    EXPECT_FLOAT_EQ(*calculate(land).StatModifiers.Find("MoveSpeedMultiplier"), -0.12f);
}

// Clever land helps; it mustn't win alone, nor leave enemies without any weight.
TEST_F(LandInBattle, ComesToAnEndWhateverLiesSideBySide)
{
    std::vector<WorldMapTileInfo> islands, shores, range;
    for (int i = 0; i < 30; ++i)
    {
        islands.push_back({Plains, 3 * (i / 6), 3 * (i % 6)});
        shores.push_back({i % 2 == 0 ? River : i % 4 == 1 ? Forest : Desert, 0, i});
        range.push_back({Mountain, i / 6, i % 6});
    }
    const auto most = [](const std::vector<WorldMapTileInfo>& land, const char* key) {
        return *WorldTerrainEffects::Calculate(land).StatModifiers.Find(key);
    };
    EXPECT_FLOAT_EQ(most(islands, "MassMultiplier"), -0.4f);
    EXPECT_FLOAT_EQ(most(shores, "MireDuration"), 12);
    EXPECT_FLOAT_EQ(most(shores, "PoisonDamageMultiplier"), 0.72f);
    const float rivers = 5 * 0.05f;
    EXPECT_FLOAT_EQ(most(shores, "PlayerHPMultiplier"), 0.3f + rivers);
    const float foothills = 0.04f; // the corners are no peaks
    EXPECT_FLOAT_EQ(most(range, "TrapForceMultiplier:Count"), 0.2f + foothills);
}
