/*
 * Checks how GameStats gathers a player's bonuses and how a battle reads them. The tests that need
 * a profile load the catalog with DataManager::Init, then let GameStats::Compute fold profile and
 * stage into one set of numbers. BattleEconomy turns that set into lives and start gold, while
 * BonusesFor turns it into bonuses that are stored in the profile before its deck size and trap
 * levels are read. A change to the ascension or the runes shows only after a fresh call of
 * Compute.
 */
#include "../../profile/PutRelicsAway.h"

#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/stats/DifficultyCurve.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/levels/FieldData.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/UserLevelData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/stages/StageData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <gtest/gtest.h>

namespace
{
// In what some rule reads.
template <StatType Stat> bool DifferIn(const GameStats& one, const GameStats& other)
{
    // UseOf settles at compile time what is compared: a stat read only as a share ignores a
    // changed amount, and the other way round. With neither use the answer stays false, so a bonus
    // that no rule reads doesn't pass for an effect.
    bool isDifferent = false;
    if constexpr (Includes(UseOf(Stat), StatUse::Share))
        isDifferent |= one.Factor(Stat) != other.Factor(Stat);
    if constexpr (Includes(UseOf(Stat), StatUse::Amount))
        isDifferent |= one.Amount(Stat) != other.Amount(Stat);
    return isDifferent;
}
using AllStats = std::make_index_sequence<static_cast<std::size_t>(StatType::Count)>;
// Stops at the first stat that differs. The indexes are cast straight to StatType, so its values
// have to run from 0 up to Count without gaps.
template <std::size_t... Each>
bool Differ(const GameStats& one, const GameStats& other, std::index_sequence<Each...>)
{
    return (DifferIn<StatType(Each)>(one, other) || ...);
}
} // namespace

TEST(GameStats, AddUpWhateverTheSource)
{
    GameStats stats;
    StatMap values;
    values["DamageMultiplier"] = 0.2f;
    values["HP"] = 5;
    values["InstallCost:Count"] = 100;
    values["ReceiveDamageMultiplier;Count"] = 0.1f;
    stats.Add(values);
    // Adds two more helpings to the first, so each value counts three times: damage gets 3 * 0.2 =
    // 0.6, which makes 16 of 10.
    stats.Add(values, 2);
    EXPECT_FLOAT_EQ(stats.Of(StatType::Damage).Apply(10), 16);
    EXPECT_FLOAT_EQ(stats.Of(StatType::HP).Apply(100), 115);
    EXPECT_FLOAT_EQ(stats.Of(TrapType::Spike, TrapStatType::InstallCost).Absolute, 300);
    // The key with the semicolon reaches the knight, 1 + 3 * 0.1, but leaves the skeleton at 1.
    EXPECT_FLOAT_EQ(stats.Of(UnitType::Knight, UnitStatType::ReceiveDamage).Multiplier, 1.3f);
    EXPECT_FLOAT_EQ(stats.Of(UnitType::Skeleton, UnitStatType::ReceiveDamage).Multiplier, 1);
    WaveStats wave;
    wave.Add(StatType::HP, {0.5f, 1});
    // Shares work on the base alone and amounts come after them: 100 * 1.5 + 15 + 1 = 166.
    // Multiplying the sum instead would give 174.
    EXPECT_FLOAT_EQ(stats.Of(StatType::HP, &wave).Apply(100), 166);
}

TEST(GameStats, TellLivesGoldAndLevelsOfACampaign)
{
    DataManager::Init();
    UserProfile profile(-1);
    const StageData& stage = *DataManager::GetStageData("OriginDepths");
    GameStats stats = GameStats::Compute(&profile, &stage);
    EXPECT_EQ(BattleEconomy::Life(stats, &profile), 20);
    FieldData level;
    level.StartGold = 200;
    EXPECT_EQ(BattleEconomy::StartGoldOf(stats, &profile, &level).Total(),
              200 + 1000 + 100 + 50 * profile.World.GetTileCount());

    profile.Game.AscensionCount = 2;
    stats = GameStats::Compute(&profile, &stage);
    EXPECT_EQ(stats.Whole(StatType::UnitLevel), 3);
    EXPECT_EQ(stats.Whole(StatType::HP), 5);
    EXPECT_EQ(BattleEconomy::GetOriginalAscensionUnitLevelBonus(19), 22);

    // A limit caps the lives instead of adding to them.
    stats.Add(StatType::LifeLimit, {0, 10});
    EXPECT_EQ(BattleEconomy::Life(stats, &profile), 10);
}

// Nobody who plays a run owns its runes: they come from the catalog.
TEST(GameStats, TakeEachRuneAndTheAscensionOfARun)
{
    DataManager::Init();
    UserProfile profile(-1);
    RoguelikeRun& run = profile.Stage.Run;
    run.Begin("warden", 2);
    PutRelicsAway(run);
    WorldMapTileItem card;
    card.StageUniqueID = "Respite";
    run.SetNextStage(card, 1);
    const StageData& stage = *DataManager::GetStageData("Respite");
    // The yardstick for the loop below. Kit and ascension are already in it, so a later difference
    // can only come from a rune.
    const GameStats bare = GameStats::Compute(&profile, &stage);
    EXPECT_EQ(bare.Whole(StatType::UnitLevel), 1) << "as the window with the kits tells";
    EXPECT_EQ(bare.Whole(StatType::HP), 5);
    FieldData level;
    // In a run the kit's StartingGold is the whole sum, and these 5000 must not show up in it.
    level.StartGold = 5000;
    EXPECT_EQ(BattleEconomy::StartGoldOf(bare, &profile, &level).Total(),
              RoguelikeDataManager::GetRoguelikeKitData("warden")->StartingGold);

    int offered = 0;
    for (int i = 0; i < static_cast<int>(DifficultyType::Count); ++i)
    {
        const auto type = static_cast<DifficultyType>(i);
        if (DataManager::GetDifficultyData(type)->SoulFragmentRewards.empty())
            continue;
        ++offered;
        // Emptied on each pass so that a single rune is at work. One left from an earlier pass
        // could hide that the present one does nothing.
        run.CurrentStageInfo()->DifficultyRunes = {};
        run.CurrentStageInfo()->DifficultyRunes[type] = 1;
        const GameStats stats = GameStats::Compute(&profile, &stage);
        EXPECT_TRUE(Differ(stats, bare, AllStats())) << NameOf(type);
        EXPECT_GE(profile.Stage.CalcExpRatio(), 1) << NameOf(type);
    }
    // Without this the test would also pass if the loop had skipped every type.
    EXPECT_GT(offered, 0);
}

TEST(DifficultyCurve, ChangesNothingOnAnEasyStage)
{
    // Difficulty 1 is the neutral point of the curve; at 2 health is already about 1.87 times the
    // base.
    EXPECT_FLOAT_EQ(DifficultyCurve::Health(100, 1), 100);
    EXPECT_NEAR(DifficultyCurve::Health(100, 2), 187.38f, 0.01f);
    EXPECT_EQ(DifficultyCurve::Experience(7, 1), 7);
}

// What the player owns counts in a battle by way of these.
TEST(BattleBonuses, ComeFromTheNumbersOfTheBattle)
{
    DataManager::Init();
    UserProfile profile(-1);
    const StageData& stage = *DataManager::GetStageData("RuinedPassages");
    GameStats stats = GameStats::Compute(&profile, &stage);
    profile.Stage.SetDeckSize(5);
    profile.Bonuses = stats.BonusesFor(profile, &stage);
    EXPECT_EQ(profile.Stage.DeckSize(), 5);
    EXPECT_EQ(profile.Upgrade.GetUpgradeLevel(TrapType::Dart), 1);

    StatMap values;
    values["SlotLimit"] = 4;
    values["MasteryLevel"] = 2;
    values["TrapMastery:Dart"] = 3;
    stats.Add(values);
    // Taken again because the earlier bonuses were made before these values joined the stats. The
    // limit of 4 now cuts the chosen deck of 5.
    profile.Bonuses = stats.BonusesFor(profile, &stage);
    EXPECT_EQ(profile.Stage.DeckSize(), 4);
    // The common mastery and the trap's own add up: 1 + 2 + 3 = 6. Spike gets only the common 2
    // and ends at 3.
    EXPECT_EQ(profile.Upgrade.GetUpgradeLevel(TrapType::Dart), 6);
    EXPECT_EQ(profile.Upgrade.GetUpgradeLevel(TrapType::Spike), 3);
}

TEST(BattleBonuses, LendTheTrapOfAStageAtHalfThePlayersLevel)
{
    DataManager::Init();
    const StageData& stage = *DataManager::GetStageData("RuinedPassages");
    // Player level and the level the lent trap must have. A beginner still gets 1 rather than 0,
    // and 6 and 7 both lead to 4.
    const std::pair<int, int> levels[] = {{1, 1}, {4, 2}, {6, 4}, {7, 4}};
    for (const auto& [player, trap] : levels)
    {
        UserProfile profile(-1);
        std::int64_t experience = 0;
        // Sums the steps below the wanted level: level 4 takes those of 1, 2 and 3, and level 1
        // takes none.
        for (int level = 1; level < player; ++level)
            experience += DataManager::GetUserLevelData(level)->EXPToNextLevel;
        profile.Game.SetEXP(experience);
        // Ends the test at once, since the trap levels below mean nothing for a player of another
        // level.
        ASSERT_EQ(profile.Game.Level(), player);
        profile.Bonuses = GameStats::Compute(&profile, &stage).BonusesFor(profile, &stage);
        EXPECT_EQ(profile.Upgrade.GetUpgradeLevel(TrapType::Push), trap) << player;
        EXPECT_FALSE(profile.Bonuses.NewTrapLevels.Contains(TrapType::Dart)) << "it is his";
    }
}
