#include "battle/control/BattleEconomy.h"
#include "battle/control/stats/DifficultyCurve.h"
#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "profile/UserProfile.h"

#include <gtest/gtest.h>

TEST(GameStats, AddUpWhateverTheSource)
{
    GameStats stats;
    StatMap values;
    values["DamageMultiplier"] = 0.2f;
    values["HP"] = 5;
    values["InstallCost:Count"] = 100;
    values["ReceiveDamageMultiplier;Count"] = 0.1f;
    stats.Add(values);
    stats.Add(values, 2);
    EXPECT_FLOAT_EQ(stats.Of(StatType::Damage).Apply(10), 16);
    EXPECT_FLOAT_EQ(stats.Of(StatType::HP).Apply(100), 115);
    EXPECT_FLOAT_EQ(stats.Of(TrapType::Spike, TrapStatType::InstallCost).Absolute, 300);
    EXPECT_FLOAT_EQ(stats.Of(UnitType::Knight, UnitStatType::ReceiveDamage).Multiplier, 1.3f);
    EXPECT_FLOAT_EQ(stats.Of(UnitType::Skeleton, UnitStatType::ReceiveDamage).Multiplier, 1);
    WaveStats wave;
    wave.Add(StatType::HP, {0.5f, 1});
    EXPECT_FLOAT_EQ(stats.Of(StatType::HP, &wave).Apply(100), 166);
}

TEST(GameStats, TellLivesGoldAndLevelsOfACampaign)
{
    DataManager::Init();
    UserProfile profile(-1);
    const StageData& stage = *DataManager::GetStageData("OriginDepths");
    GameStats stats = GameStats::Compute(&profile, &stage);
    EXPECT_EQ(BattleEconomy::Life(stats, &profile), 20);
    EXPECT_EQ(BattleEconomy::StartGold(stats, &profile, 200),
              200 + 1000 + 100 + 50 * profile.World.GetTileCount());

    profile.Game.AscensionCount = 2;
    stats = GameStats::Compute(&profile, &stage);
    EXPECT_EQ(stats.Whole(StatType::UnitLevel), 3);
    EXPECT_EQ(stats.Whole(StatType::HP), 5);
    EXPECT_EQ(BattleEconomy::GetOriginalAscensionUnitLevelBonus(19), 22);

    stats.Add(StatType::LifeLimit, {0, 10});
    EXPECT_EQ(BattleEconomy::Life(stats, &profile), 10);
    stats.Add(StatType::UltimateUpgradeCost, {1, 0});
    stats.Add(StatType::UpgradeCost, {0, 100});
    EXPECT_EQ(BattleEconomy::CalcUpgradePrice(stats, 200, true), 600);
}

TEST(DifficultyCurve, ChangesNothingOnAnEasyStage)
{
    EXPECT_FLOAT_EQ(DifficultyCurve::Health(100, 1), 100);
    EXPECT_NEAR(DifficultyCurve::Health(100, 2), 187.38f, 0.01f);
    EXPECT_EQ(DifficultyCurve::Experience(7, 1), 7);
}
