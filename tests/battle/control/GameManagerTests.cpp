/*
 * Plays small battles to their end and checks what the manager makes of them: who wins, what is
 * paid, what the player's profile keeps and how relics, waves and objectives act. A test lays out
 * a BattleFixture from a map or level, gets the GameManager from Rule or RuleWaves, starts the
 * battle and lets time pass with Wait before it looks at the outcome. Manager, field, spawner and
 * clock are reached through shared instances, so where a test needs several battles, each one is
 * gone before the next is built. The profile outlives them, and this is how the later tests carry
 * a setup, gold or a relic from one battle into another. Whatever a battle reads from the profile
 * as it begins has to be set before its fixture is built.
 */
#include "../BattleFixture.h"
#include "../Halls.h"
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/results/BattleMissions.h"
#include "battle/decorations/treasures/RunVault.h"
#include "data/Creatures.h"
#include "data/progress/KillStreakData.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <gtest/gtest.h>

namespace
{
// Gold and time are filled in whatever the goal is, so that one helper serves all goals. For
// CollectGold they mean 50000 gold within 10 seconds of battle; the tests that add 50000 at a
// stroke rely on that number.
FieldData LevelWithGoal(VictoryCondition goal)
{
    FieldData level = LevelOf(Corridor);
    level.VictoryCondition = goal;
    level.VictoryParameters["gold"] = 50000;
    level.VictoryParameters["time"] = 10;
    return level;
}

// Counts how often it hears of an end.
struct Listener : Component, BattleScreen
{
    // The comparison counts as 0 or 1, so phases other than Won and Lost leave the sum alone. Two
    // announcements of the same end would give 2, which is what the tests look for.
    void OnPhaseChanged(BattleState state) override
    {
        Ends += state == BattleState::Won || state == BattleState::Lost;
    }
    void OnResults(const BattleResult& result) override
    {
        ++Results;
        Last = result;
    }
    // Kept apart because the end and its results are told by separate calls, and either could come
    // twice or not at all without the other.
    int Ends = 0, Results = 0;
    BattleResult Last;
};

// Sets up the profile before each test, so that gems, relics or setups from one don't reach the
// next. The data is loaded once, before the first constructor runs, because that looks up a stage
// in it. At the end the chosen stage is dropped and the profile set up once more, so that suites
// run later don't find the last test's player.
struct BattleWithPlayer : testing::Test
{
    BattleWithPlayer()
    {
        UserProfile::InitForTitle();
        UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
    }
    ~BattleWithPlayer() override { UserProfile::SelectedStageData.reset(); }
    static void SetUpTestSuite() { DataManager::Init(); }
    static void TearDownTestSuite() { UserProfile::InitForTitle(); }

    UserProfile& Player() { return *UserProfile::Instance(); }
    // Relics belong to a run, so the run is switched on first. The tests call this before they
    // build their fixture, so that the battle finds the relics from its beginning. A count above 1
    // adds the same relic again as a further item.
    void Hold(const char* relic, int count = 1)
    {
        Player().Stage.Run.IsOn = true;
        for (int i = 0; i < count; ++i)
            Player().Stage.Run.AddRelicItem(relic);
    }
};
} // namespace

// ------------------------------------------------------------------------------------------- goals

TEST(Goals, GoldIsGatheredInTimeOrNot)
{
    for (bool isGathered : {true, false})
    {
        SCOPED_TRACE(isGathered);
        BattleFixture battle(LevelWithGoal(VictoryCondition::CollectGold));
        GameManager& manager = battle.Rule();
        auto& listener = battle.Place->Add<Listener>();
        Battle::Instance()->AddScreen(listener);
        manager.StartBattle();
        // Stops just short of the 10 seconds that the level grants, so the battle must still be
        // open.
        battle.Wait(9.9f);
        EXPECT_EQ(manager.State(), BattleState::Playing);
        Time::Battle.Now = 10; // also in the step in which the time runs out
        if (isGathered)
            manager.AddGold(50000, GoldChangeReason::Cheat);
        // Long enough for the results too, which come after the decision. The counts of 1 below
        // then also show that none of the later steps announces the end again.
        battle.Wait(5);
        EXPECT_EQ(manager.State(), isGathered ? BattleState::Won : BattleState::Lost);
        EXPECT_EQ(listener.Ends, 1);
        EXPECT_EQ(listener.Results, 1);
    }
}

TEST(Goals, WhoseBuildingsFallHasLost)
{
    for (bool isOwnGone : {true, false})
    {
        SCOPED_TRACE(isOwnGone);
        BattleFixture battle(LevelWithGoal(VictoryCondition::Destroy));
        Field& field = *Field::Instance();
        // One building for each side: side 0 is the player, side 1 the enemy. With a single one
        // each, one removal decides the battle.
        Tile &own = battle.At({3, 1}), &theirs = battle.At({7, 1});
        field.AddBuildingTile(0, own);
        field.AddBuildingTile(1, theirs);
        GameManager& manager = battle.Rule();
        manager.StartBattle();
        battle.Wait(1);
        EXPECT_EQ(manager.State(), BattleState::Playing);
        // The enemy's building goes first, yet when both are gone before the next step the player
        // must have lost. His own loss outweighs the victory, whatever the order of removal.
        field.RemoveBuildingTile(1, theirs);
        if (isOwnGone) // in the same step
            field.RemoveBuildingTile(0, own);
        battle.Wait(0.1f);
        EXPECT_EQ(manager.State(), isOwnGone ? BattleState::Lost : BattleState::Won);
    }
}

TEST(Goals, LetMachinesStandAnywhereOnceNothingIsToBeConquered)
{
    BattleFixture battle(LevelWithGoal(VictoryCondition::Destroy));
    Field& field = *Field::Instance();
    field.AddBuildingTile(0, battle.At({3, 1}));
    field.AddBuildingTile(1, battle.At({7, 1}));
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    battle.Wait(0.1f);
    // The same tile is asked twice. It refuses a floor trap while a building is left to conquer,
    // and takes one after the battle goes on without end.
    EXPECT_FALSE(battle.At({5, 1}).IsFloorTrapInstallable());
    field.RemoveBuildingTile(1, battle.At({7, 1}));
    battle.Wait(0.1f);
    manager.StartEndless();
    EXPECT_TRUE(battle.At({5, 1}).IsFloorTrapInstallable());
}

TEST(Goals, WaitForNoBossWhoCanNeitherComeNorBeHurt)
{
    BattleFixture battle({"11111111", "A0000009", "11111111"});
    GameManager& manager = battle.Rule();
    // The map has a single row of floor, so the barricade closes it and the boss at column 2 can't
    // walk on to the portal.
    battle.Build(TrapType::Barricade, {5, 1});
    manager.StartBattle();
    battle.Spawn(UnitType::Boss_Robot, {2, 1})
        .Damage({.Damage = 100000, .DamageSourceIndex = 2000});
    // The two waits set bounds for the patience: after 60 seconds the battle must still wait for
    // the boss, after 120 it must have been won without him.
    battle.Wait(60);
    EXPECT_EQ(manager.State(), BattleState::Playing);
    battle.Wait(60);
    EXPECT_EQ(manager.State(), BattleState::Won);
}

TEST(Goals, NobodyLosesLivesAfterTheVictory)
{
    BattleFixture battle(LevelWithGoal(VictoryCondition::CollectGold));
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    manager.AddGold(50000, GoldChangeReason::Cheat);
    battle.Wait(0.1f);
    ASSERT_EQ(manager.State(), BattleState::Won);
    // Taken after the victory, so that whatever the victory itself may pay doesn't disturb the
    // comparison.
    const float gold = manager.Gold();
    // The peasant is sent into the portal by hand after the end. Life, gold and the flawless
    // record must all stay as they were, because the result is already settled.
    battle.Spawn(UnitType::Peasant, {5, 1}).Dead(UnitDeathReason::EnterPortal);
    EXPECT_EQ(manager.Life(), manager.StartLife());
    EXPECT_EQ(manager.Gold(), gold);
    EXPECT_TRUE(manager.Record.IsFlawless);
}

TEST(Goals, AWonBattleGoesOnWithoutEnd)
{
    BattleFixture battle(Corridor);
    // A single wave of one peasant, so killing him leaves nothing but the wave's time to wait for.
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.StartBattle();
    battle.Wait(5);
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        unit->Damage({.Damage = 10000});
    battle.Wait(60); // until the last wave's time is over
    ASSERT_EQ(manager.State(), BattleState::Won);
    // The battle's clock stands still after the victory. It is compared exactly, since even one
    // more step would move it.
    const float wonAt = Battle::Now();
    battle.Wait(1);
    EXPECT_EQ(Battle::Now(), wonAt) << "nothing is timed any more";
    manager.StartEndless();
    battle.Wait(1);
    EXPECT_EQ(manager.State(), BattleState::Playing);
    EXPECT_EQ(manager.Goal(), VictoryCondition::Endless);
    // The wave counter begins at 0 again, and the offset carries the one wave already played.
    // Together they go on counting instead of starting over.
    EXPECT_EQ(SpawnManager::Instance()->CurrentWave(), 0);
    EXPECT_EQ(SpawnManager::Instance()->WaveOffset(), 1) << "the next wave is the second";
    EXPECT_FALSE(TimeManager::Instance()->IsPaused());
    // There is no victory left to reach in an endless battle, so giving up ends it as a defeat
    // even though it was won before.
    manager.GiveUp();
    battle.Wait(0.1f);
    EXPECT_EQ(manager.State(), BattleState::Lost);
}

// Where hundreds are already, several come as one that is as strong as they.
TEST(Waves, LoseNobodyInAThrong)
{
    BattleFixture battle(Corridor);
    // Ten warriors without delay, due in the same moment, so that they can be joined into one.
    std::vector<SpawnData> wave(10, SpawnData(-1, UnitType::Warrior, 0));
    GameManager& manager = battle.Rule(wave);
    // A lone warrior serves as the measure. He is spawned directly, before the crowd, so his life
    // and bounty are those of one.
    Unit& alone = battle.Spawn(UnitType::Warrior, {5, 1});
    // Makes 451 units with the warrior. The remainder spreads them over columns 2 to 9 of the
    // corridor.
    for (int i = 0; i < 450; ++i)
        battle.Spawn(UnitType::Peasant, {2 + i % 8, 1});
    manager.StartBattle();
    battle.Wait(0.1f);
    // The newest unit stands last in the list, so this is what the wave has brought. It must cost
    // 10 lives and have ten times the life and bounty; with nothing left to spawn, nobody was
    // dropped and nobody comes twice.
    const Unit* many = Units::All(SideType::Enemy).back().Get();
    ASSERT_EQ(many->GetType(), UnitType::Warrior);
    EXPECT_EQ(many->LifeCost(), 10);
    EXPECT_FLOAT_EQ(many->MaxHP(), 10 * alone.MaxHP());
    EXPECT_FLOAT_EQ(many->Bounty(), 10 * alone.Bounty());
    EXPECT_EQ(SpawnManager::Instance()->RemainingSpawnCount(), 0);
}

// ------------------------------------------------------------------------------------ what it pays

TEST(Interest, IsAShareOfTheGoldThatOneKeeps)
{
    // 1200 gold earns 60, a twentieth, and becomes 1260. A debt of 1200 stays as it is: it must
    // neither grow nor shrink through interest.
    for (const auto& [before, after] : {std::pair(1200.0f, 1260), {-1200.0f, -1200}}) // in debt
    {
        BattleFixture battle(Corridor);
        GameManager& manager = battle.Rule();
        Battle::ChangeStat(StatType::Interest, {0.5f, 0});
        // Adds the difference, so the purse holds exactly the wanted amount whatever the battle
        // began with. For a debt the difference is negative.
        manager.AddGold(before - manager.Gold(), GoldChangeReason::Cheat);
        manager.StartBattle();
        battle.Wait(0.1f);
        EXPECT_EQ(manager.WholeGold(), after);
    }
}

TEST(KillStreak, PaysALevelAfterItsFlight)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    KillStreakController& streak = manager.KillStreak();
    const KillStreakData::LevelData& first = streak.Track()->LevelDatas.front();
    // Without a bonus the last comparison would hold even if nothing were ever paid, so the test
    // insists on one.
    ASSERT_GT(first.GoldBonus, 0);
    for (int i = 0; i < first.RequiredKills; ++i)
        streak.OnUnitDead(UnitType::Peasant);
    // The kill that fills the level raises it and sets the count back to 0, so the next level is
    // counted from the start.
    EXPECT_EQ(streak.Level(), 1);
    EXPECT_EQ(streak.Kills(), 0);
    const float before = manager.Gold();
    // The bonus is under way for a while: after half a second nothing has arrived, after one and a
    // half all of it has. Gold is read after the kills and before the first wait, so the two
    // checks enclose the moment of payment.
    battle.Wait(0.5f);
    EXPECT_EQ(manager.Gold(), before);
    battle.Wait(1);
    EXPECT_EQ(manager.Gold(), before + static_cast<float>(first.GoldBonus));
}

TEST(KillStreak, RunsEmpty)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    for (int i = 0; i < 10; ++i)
        manager.KillStreak().OnUnitDead(UnitType::Peasant);
    // Without further kills both the count and the level must fall back to 0, not just the count.
    battle.Wait(30);
    EXPECT_EQ(manager.KillStreak().Kills(), 0);
    EXPECT_EQ(manager.KillStreak().Level(), 0);
}

TEST(Deaths, PayGoldAndExperienceByTheirCombo)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    // Reports one death with the given combo and returns the experience it brought. The gold is
    // checked on the way: the combo is added to the bounty and the sum rounded to a whole number.
    // A bounty of 10 with a combo of 3 would pay trunc(13.5), which is 13.
    const auto pay = [&](int combo) {
        Unit& peasant = battle.Spawn(UnitType::Peasant, {5, 1});
        const auto bounty = peasant.Bounty();
        const float gold = manager.Gold();
        const std::int64_t experience = manager.Experience();
        manager.OnUnitDead({peasant, UnitDeathReason::Damage, -1, combo});
        EXPECT_EQ(manager.Gold() - gold, std::trunc(bounty + static_cast<float>(combo) + 0.5f));
        return manager.Experience() - experience;
    };
    const std::int64_t alone = pay(1);
    EXPECT_GT(alone, 0);
    // Experience is multiplied by the combo, whereas gold only gets it added: a combo of 3 brings
    // three times the experience of a lone kill.
    EXPECT_EQ(pay(3), 3 * alone);
}

TEST(FreeBarricades, CanBePlacedAnewBeforeTheBattle)
{
    // Two rows of floor, so that a barricade in one leaves a way round through the other.
    BattleFixture battle({"1111111", "A000009", "1000001", "1111111"});
    GameManager& manager = battle.Rule();
    manager.SetFreeTrapCount(TrapType::Barricade, 1);
    const float gold = manager.Gold();
    Tile& tile = battle.At({3, 1});
    // In the first round the sale comes before the battle and gives the free barricade back, which
    // the second round then uses. There the battle has begun before the sale, and the count stays
    // at 0. The gold is the same throughout: what cost nothing must not bring money when it is
    // sold.
    for (int left : {1, 0}) // once the battle runs, it is gone
    {
        ASSERT_TRUE(manager.InstallTrap(tile, TrapType::Barricade));
        EXPECT_EQ(manager.FreeTrapCount(TrapType::Barricade), 0);
        if (left == 0)
            manager.StartBattle();
        Traps::Sell(tile);
        battle.Wait(0.1f);
        EXPECT_EQ(manager.FreeTrapCount(TrapType::Barricade), left);
        EXPECT_EQ(manager.Gold(), gold);
    }
}

TEST(FreeBarricades, CanBePlacedInDebtAsWell)
{
    BattleFixture battle({"1111111", "A000009", "1000001", "1111111"});
    GameManager& manager = battle.Rule();
    manager.SetFreeTrapCount(TrapType::Barricade, 1);
    // Takes away all the gold and 100 more, so the purse stands at exactly -100.
    manager.AddGold(-manager.Gold() - 100, GoldChangeReason::Loan);
    EXPECT_TRUE(manager.InstallTrap(battle.At({3, 1}), TrapType::Barricade));
    EXPECT_FALSE(manager.InstallTrap(battle.At({4, 1}), TrapType::Barricade)) << "this one costs";
    // Still -100: the free barricade took nothing, and the refused one wasn't charged either.
    EXPECT_EQ(manager.WholeGold(), -100);
}

TEST(SacrificialPit, GivesItsGoldOnce)
{
    FieldData level = LevelOf(Corridor);
    level.SacrificialPitDatas = {
        {.Left = 4, .Bottom = 1, .Right = 5, .Top = 1, .EffectID = 2, .SacrificeCount = 2}};
    BattleFixture battle(std::move(level));
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    EXPECT_TRUE(battle.At({4, 1}).IsHole);
    // The pit covers columns 4 and 5, and both tiles belong to pit 0, the first in the level's
    // list.
    EXPECT_EQ(battle.At({5, 1}).SacrificialPitIndex, 0);
    // Reports a fall into pit 0 straight to the manager, without anyone walking there. The peasant
    // is spawned outside the pit and carries no reward, so that any change in the gold comes from
    // the pit alone.
    const auto fall = [&] {
        Unit& peasant = battle.Spawn(UnitType::Peasant, {7, 1});
        peasant.IsRewarded = false;
        manager.OnUnitDead({peasant, UnitDeathReason::Fall, -1, 1, 0});
    };
    const float gold = manager.Gold();
    fall();
    EXPECT_EQ(manager.Gold(), gold);
    const Tile& pit = battle.At({5, 1});
    // One of two sacrifices is made, so the panel shows half. It is read from column 5 to see that
    // the second tile of the pit tells it as well.
    EXPECT_TRUE(pit.GetTopPanelProgressBarVisible());
    EXPECT_EQ(pit.GetTopPanelCooldownString(), "1 / 2");
    EXPECT_FLOAT_EQ(pit.GetTopPanelCooldownProgress(), 0.5f);
    fall();
    EXPECT_EQ(manager.Gold(), gold + 500);
    EXPECT_FALSE(pit.GetTopPanelProgressBarVisible()) << "it takes nobody any more";
    // Two more falls would fill the count of 2 again. A pit that began counting afresh would pay
    // another 500 here.
    fall();
    fall();
    EXPECT_EQ(manager.Gold(), gold + 500);
}

// However it has come, the ray finds it.
TEST(SacrificialPit, BeamsAtTheBossWhoLives)
{
    FieldData level = LevelOf(Corridor);
    level.SacrificialPitDatas = {
        {.Left = 4, .Bottom = 1, .Right = 5, .Top = 1, .EffectID = 0, .SacrificeCount = 1}};
    BattleFixture battle(std::move(level));
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    // The boss stands at column 1, away from the pit at columns 4 and 5, so it is the ray and not
    // the pit that has to reach him.
    Unit& boss = battle.Spawn(UnitType::Boss_Knight, {1, 1});
    boss.IncreaseMoveSpeed(0);
    // One sacrifice is all this pit asks for, so it is ready to be activated by the next line.
    manager.OnUnitDead({battle.Spawn(UnitType::Peasant, {7, 1}), UnitDeathReason::Fall, -1, 1, 0});
    manager.ActivateSacrificialPit(0);
    battle.Wait(2);
    EXPECT_LT(boss.HP(), boss.MaxHP());
}

// ------------------------------------------------------------------------------------- the profile

TEST_F(BattleWithPlayer, KeepsWhatAVictoryBrings)
{
    BattleFixture battle(LevelWithGoal(VictoryCondition::CollectGold));
    GameManager& manager = battle.Rule();
    auto& listener = battle.Place->Add<Listener>();
    Battle::Instance()->AddScreen(listener);
    // Remembered before the battle, because the player's gems are a running total and only their
    // growth can be checked.
    const int gems = Player().Campaign.Gems;
    // The second call must say no: the same find counts once in a battle. It goes into the profile
    // only through the victory; the test of a defeat below shows that it is lost otherwise.
    EXPECT_TRUE(manager.Unlock(GameManager::Find::Sigil, "Frost"));
    EXPECT_FALSE(manager.Unlock(GameManager::Find::Sigil, "Frost"));
    manager.StartBattle();
    manager.AddGold(50000, GoldChangeReason::Cheat);
    // Set by hand, so that the 4 in the stage's record can only have come from this battle's own
    // record.
    manager.Record.BestCombo = 4;
    battle.Wait(5);
    EXPECT_TRUE(listener.Last.IsFirstClear);
    EXPECT_EQ(listener.Last.Gems, 3);
    const StageClearInfo* record = Player().Game.GetStageClearInfo("OriginDepths");
    ASSERT_TRUE(record);
    EXPECT_EQ(record->Gem, 3);
    EXPECT_EQ(record->MaxCombo, 4);
    EXPECT_GT(Player().Game.EXP(), 0);
    EXPECT_GT(Player().Campaign.Gems, gems);
    EXPECT_TRUE(Player().Upgrade.IsSigilUnlocked("Frost"));
}

TEST_F(BattleWithPlayer, KeepsAVictoryFromTheMomentItIsDecided)
{
    BattleFixture battle(LevelWithGoal(VictoryCondition::CollectGold));
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    manager.AddGold(50000, GoldChangeReason::Cheat);
    battle.Wait(0.1f);
    ASSERT_EQ(manager.State(), BattleState::Won);
    // Looked up a tenth of a second after the gold came in, long before the five seconds that
    // other tests grant the results. Whoever quits right after winning must find his victory
    // saved.
    const StageClearInfo* record = Player().Game.GetStageClearInfo("OriginDepths");
    ASSERT_TRUE(record);
    EXPECT_EQ(record->Gem, 3);
    const int gems = Player().Campaign.Gems;
    // Finishing by hand comes on top of the end already decided. The gems were read after they
    // were first credited, so a second credit would show.
    manager.FinishGame(false);
    battle.Wait(5);
    EXPECT_EQ(Player().Campaign.Gems, gems) << "it counts once";
}

TEST_F(BattleWithPlayer, CanGatherGoldHoweverOftenHeBeganAnew)
{
    // The goal grows by a twentieth for each new beginning: 50000 at 0, half as much again at 10
    // and twice as much at 20.
    for (const auto& [ascension, gold] : {std::pair(0, 50000), {10, 75000}, {20, 100000}})
    {
        // Has to be set before the fixture is built, as the battle takes its goal from the
        // profile.
        Player().Game.AscensionCount = ascension;
        FieldData level = LevelWithGoal(VictoryCondition::CollectGold);
        DecorationData& treasure = level.Decorations.emplace().emplace_back();
        treasure.Type = "Treasure";
        treasure.Row = 1;
        treasure.Col = 5;
        BattleFixture battle(std::move(level));
        EXPECT_EQ(battle.Rule().GoldToCollect(), gold);
        EXPECT_TRUE(battle.At({5, 1}).InstalledDecoration()) << "it pays in part";
    }
}

TEST_F(BattleWithPlayer, BeginsWithLittleOfTheGoldThatIsTheGoalHoweverRichHeIs)
{
    Player().Game.AccumulatedBonusGold = 30000;
    // The battle is a temporary that lasts until its starting gold has been read. It is gone
    // before the next call builds another.
    const auto startGold = [](VictoryCondition goal) {
        return BattleFixture(LevelWithGoal(goal)).Rule().StartGold();
    };
    // Of 30000 saved up only 15000 may be brought along, three tenths of the 50000 to be
    // collected. Otherwise a rich player would have most of the goal in hand from the start. With
    // any other goal the savings count in full.
    EXPECT_EQ(startGold(VictoryCondition::CollectGold), 15000);
    EXPECT_GT(startGold(VictoryCondition::Defense), 30000);

    // Who plays on without end isn't after gold.
    UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
    Player().Game.GetDifficultyRuneLevels("OriginDepths")[DifficultyType::Infinity] = 1;
    EXPECT_GT(startGold(VictoryCondition::CollectGold), 30000);
}

TEST_F(BattleWithPlayer, GetsAPlaceOnTheBeltWithTheSecondStage)
{
    for (const char* stage : {"OriginDepths", "RuinedPassages"})
    {
        // Asked at the start of each round. In the second round it thereby proves that the first
        // stage alone doesn't bring the place; the count after the loop proves that the second
        // brings exactly one.
        EXPECT_FALSE(Player().World.IsShopItemPurchased("TrapSlot")) << stage;
        UserProfile::SelectedStageData = *DataManager::GetStageData(stage);
        BattleFixture battle(LevelWithGoal(VictoryCondition::CollectGold));
        GameManager& manager = battle.Rule();
        manager.StartBattle();
        manager.AddGold(50000, GoldChangeReason::Cheat);
        battle.Wait(5);
    }
    EXPECT_EQ(Player().World.GetShopItemPurchaseCount("TrapSlot"), 1);
}

TEST_F(BattleWithPlayer, KeepsNothingOfADefeatButItsCount)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    manager.Unlock(GameManager::Find::Sigil, "Frost");
    // No lives left means defeat at the next step, without any enemy having to come.
    manager.SetLife(0);
    battle.Wait(5);
    EXPECT_EQ(manager.State(), BattleState::Lost);
    EXPECT_EQ(Player().Game.EXP(), 0);
    EXPECT_FALSE(Player().Upgrade.IsSigilUnlocked("Frost"));
    // A single defeat stands as 10 in this statistic, as does a single restart in the next test.
    EXPECT_EQ(Player().Stat.GetStageCommonStat("OriginDepths", StageCommonStatKey::Fail), 10);
}

TEST_F(BattleWithPlayer, LaysOutTheLastSetupAgain)
{
    {
        // The block ends the battle before the next is built. Only what FinishGame has put into
        // the profile is carried over.
        BattleFixture battle(Corridor);
        GameManager& manager = battle.Rule();
        manager.AddGold(5000, GoldChangeReason::Cheat);
        ASSERT_TRUE(manager.InstallTrap(battle.At({4, 1}), TrapType::Spike));
        ASSERT_TRUE(manager.InstallTrap(battle.At({6, 2}), TrapType::Dart, Facing::Down));
        manager.StartBattle();
        manager.FinishGame(true);
    }
    EXPECT_EQ(Player().Stat.GetStageCommonStat("OriginDepths", StageCommonStatKey::Restart), 10);
    {
        BattleFixture battle(Corridor); // begun by mistake, with nothing built
        GameManager& manager = battle.Rule();
        // Ending a battle without a single trap must not replace the remembered setup with an
        // empty one, or the restore further down would have nothing to lay out.
        manager.StartBattle();
        manager.FinishGame(true);
    }
    // An old save may know traits that are there no more.
    Player().Stage.TrapInstallInfos.front().Traits[1] = 99;
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.AddGold(5000, GoldChangeReason::Cheat);
    ASSERT_TRUE(manager.IsRestoreAvailable());
    manager.RestoreLastSetup();
    EXPECT_TRUE(battle.At({4, 1}).InstalledTrap());
    EXPECT_TRUE(battle.At({6, 2}).InstalledTrap());
    // Once laid out, the setup is no longer offered, so that it can't be bought a second time.
    EXPECT_FALSE(manager.IsRestoreAvailable());
}

TEST_F(BattleWithPlayer, LaysOutAlsoWhatTookThePlaceOfAPrebuiltTrap)
{
    FieldData level = LevelOf(Corridor);
    level.PrebuiltTrapDatas = {{.Row = 1, .Col = 4, .Type = TrapType::Spike}};
    for (const bool isFirst : {true, false})
    {
        BattleFixture battle(level);
        GameManager& manager = battle.Rule();
        manager.AddGold(5000, GoldChangeReason::Cheat);
        TileBase& tile = battle.At({4, 1});
        // True in both rounds, since each battle begins with the prebuilt spike. In the second,
        // the restore therefore has to clear the spike away before the barricade fits.
        ASSERT_TRUE(tile.InstalledTrap());
        if (isFirst)
        {
            Traps::Sell(tile);
            ASSERT_TRUE(manager.InstallTrap(tile, TrapType::Barricade));
        }
        else
            manager.RestoreLastSetup();
        // Counted over the whole field: one barricade and no spike means the trap was replaced,
        // not merely added elsewhere.
        EXPECT_EQ(Traps::Count(TrapType::Barricade), 1) << isFirst;
        EXPECT_EQ(Traps::Count(TrapType::Spike), 0) << isFirst;
        manager.FinishGame(true);
    }
}

// A hidden place looks like rock, and what slides has gone on by the time that one asks.
TEST_F(BattleWithPlayer, LaysOutAlsoWhatStoodOnPlatforms)
{
    MovingPlatformData secret, sliding;
    secret.Row = 2;
    secret.Col = 6;
    secret.Terrain = {"1"};
    // Covered, and with a condition for being uncovered, so this platform is still hidden when the
    // trap is laid.
    secret.CoverObjectsBelow = true;
    secret.UncoverConditions.emplace_back();
    sliding.Row = 1;
    sliding.Col = 3;
    // A wall with a floor beside it: the wall takes the dart trap, the floor later takes the bomb.
    sliding.Terrain = {"10"};
    sliding.RouteH = {1, 1};
    sliding.RouteV = {0, 0};
    sliding.MoveSpeed = 0.32f;
    FieldData level = LevelOf(Corridor);
    // The order matters: the tests below speak of the secret platform as 0 and the sliding one as
    // 1.
    level.MovingPlatformDatas = {secret, sliding};
    // Finds the tile of a platform's first wall by where it is now. It has to be asked anew each
    // time, because the sliding platform is elsewhere a moment later.
    const auto tileOf = [](std::size_t platform) {
        const IMovingPlatform& moving = *Field::Instance()->MovingPlatforms()[platform];
        return Field::Instance()->GetMovingTile(moving.WallPlaces()[0]);
    };
    // In the first round the platform has been sliding for 1.5 seconds when the trap is built; in
    // the second the setup is laid out at once. The positions differ, so a setup remembered by
    // place alone would miss the platform.
    for (const float secondsBefore : {1.5f, 0.0f})
    {
        BattleFixture battle(level);
        battle.Wait(secondsBefore);
        GameManager& manager = battle.Rule();
        manager.AddGold(5000, GoldChangeReason::Cheat);
        if (secondsBefore > 0)
            for (const std::size_t platform : {0, 1})
                ASSERT_TRUE(manager.InstallTrap(*tileOf(platform), TrapType::Dart));
        else
            manager.RestoreLastSetup();
        for (const std::size_t platform : {0, 1})
            EXPECT_TRUE(tileOf(platform)->InstalledTrap()) << platform;
        // One tile to the right of the platform's wall lies its floor, wherever it has slid to.
        TileBase* floor = Field::Instance()->GetMovingTile(tileOf(1)->Position() +
                                                           Vec2{GameConstants::TileSize, 0});
        ASSERT_TRUE(Traps::InstallConsumable(*floor, ConsumableTrapType::Bomb));
        manager.FinishGame(true);
        // Two dart traps and no bomb. This holds in the second round too, where the restored traps
        // are saved again.
        EXPECT_EQ(Player().Stage.TrapInstallInfos.size(), 2u) << "consumables aren't laid again";
    }
}

// Who has lost, or only looked round in mastery, may have chosen others since.
TEST_F(BattleWithPlayer, LaysOutTrapsWithTheTraitsThatAreChosenByNow)
{
    Player().Upgrade.SetUpgradeLevel(TrapType::Spike, 10);
    for (const int chosen : {0, 1})
    {
        SCOPED_TRACE(chosen);
        // The profile counts the tiers from 0, whereas BuyTrait and Trait count them from 1, so
        // this is the choice for tier 1.
        Player().Upgrade.SetSelectedTrait(TrapType::Spike, 0, chosen);
        BattleFixture battle(Corridor);
        GameManager& manager = battle.Rule();
        manager.AddGold(5000, GoldChangeReason::Cheat);
        // The first round buys trait 0 and saves it with the setup. In the second the player
        // prefers trait 1, so the restored spike must come with 1 although 0 was saved. The tier
        // stays as it was; only the choice within it follows the profile.
        if (chosen == 0)
            manager.BuyTrait(*manager.InstallTrap(battle.At({4, 1}), TrapType::Spike), 1, chosen);
        else
            manager.RestoreLastSetup();
        const auto* trap = dynamic_cast<Trap*>(battle.At({4, 1}).InstalledTrap());
        ASSERT_TRUE(trap);
        ASSERT_EQ(trap->TraitTier(), 1);
        EXPECT_EQ(trap->Trait(1), chosen);
        manager.FinishGame(true);
    }
}

TEST_F(BattleWithPlayer, LetsTeleportersStopWhereTheyDidTheTimeBefore)
{
    Player().Upgrade.SetUpgradeLevel(TrapType::Teleporter, 50);
    Player().Upgrade.SetSelectedTrait(TrapType::Teleporter, 2, 1);
    // Lives outside the loop to carry the stop of the first battle into the second, where it is
    // compared.
    std::optional<Vec2> stop;
    for (const bool isFirst : {true, false})
    {
        BattleFixture battle(Corridor);
        GameManager& manager = battle.Rule();
        manager.AddGold(50000, GoldChangeReason::Cheat);
        if (!isFirst)
            manager.RestoreLastSetup();
        else if (Trap* trap = manager.InstallTrap(battle.At({4, 1}), TrapType::Teleporter))
        {
            // Tiers are bought from the lowest up. The third takes trait 1, the one chosen in the
            // profile above, where the same tier is number 2.
            for (const auto& [tier, index] : {std::pair{1, 0}, {2, 0}, {3, 1}})
                ASSERT_TRUE(manager.BuyTrait(*trap, tier, index));
            trap->OnClickAction(battle.At({5, 1}).Position());
            stop = trap->RallyPoint();
        }
        // Without a stop the comparison below would prove nothing, as two missing ones would be
        // equal.
        ASSERT_TRUE(stop);
        const auto* trap = dynamic_cast<Trap*>(battle.At({4, 1}).InstalledTrap());
        ASSERT_TRUE(trap);
        EXPECT_EQ(trap->RallyPoint(), stop);
        manager.FinishGame(true);
    }
}

// Whoever begins anew while he is still building loses nothing, unless more stood the time before.
TEST_F(BattleWithPlayer, RemembersWhatStoodBeforeTheFirstWave)
{
    // Two, three and one spikes in three battles, none of them started. Three replace two, but the
    // single one at the end doesn't replace three, so columns 6, 7 and 8 remain.
    for (const std::vector<int>& columns : {std::vector{3, 4}, {6, 7, 8}, {5}})
    {
        BattleFixture battle(Corridor);
        GameManager& manager = battle.Rule();
        manager.AddGold(5000, GoldChangeReason::Cheat);
        for (const int column : columns)
            ASSERT_TRUE(manager.InstallTrap(battle.At({column, 1}), TrapType::Spike));
        manager.FinishGame(true);
    }
    std::vector<int> remembered;
    for (const TrapInstallInfo& trap : Player().Stage.TrapInstallInfos)
        remembered.push_back(trap.Col);
    EXPECT_EQ(remembered, (std::vector{6, 7, 8}));
}

// Nobody could lay out at once what has grown through a whole battle.
TEST_F(BattleWithPlayer, RemembersTheOpeningWhenItIsPlayedOn)
{
    BattleFixture battle(LevelWithGoal(VictoryCondition::Defense));
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.AddGold(5000, GoldChangeReason::Cheat);
    ASSERT_TRUE(manager.InstallTrap(battle.At({4, 1}), TrapType::Tar));
    manager.StartBattle();
    // The wave is out by now, so the second tar trap is built during the battle and doesn't belong
    // to the opening.
    battle.Wait(2);
    ASSERT_TRUE(manager.InstallTrap(battle.At({6, 1}), TrapType::Tar));
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        unit->Damage({.Damage = 10000});
    battle.Wait(40);
    ASSERT_EQ(manager.State(), BattleState::Won);
    manager.StartEndless();
    // Two traps were built, but only the one at column 4 stood before the start. Going on without
    // end must not save the field as it is now.
    ASSERT_EQ(Player().Stage.TrapInstallInfos.size(), 1);
    EXPECT_EQ(Player().Stage.TrapInstallInfos.front().Col, 4);
}

// Whoever buys: a ring, a key, the last setup or the bot.
TEST_F(BattleWithPlayer, TeachesTheLastTraitToOneOfAKind)
{
    Player().Upgrade.SetUpgradeLevel(TrapType::Spike, GameConstants::MaxLevel);
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    // Ample gold, so that a refusal can't be due to the price.
    manager.AddGold(90000, GoldChangeReason::Cheat);
    for (const int column : {4, 6})
    {
        Trap* spike = manager.InstallTrap(battle.At({column, 1}), TrapType::Spike);
        ASSERT_TRUE(spike);
        for (int tier : {1, 2})
            ASSERT_TRUE(manager.BuyTrait(*spike, tier, 0));
        const bool isFirst = column == 4;
        // Asked before buying, because the purchase itself changes the answer. Reason and purchase
        // must agree: the first spike gets the third trait, the second is refused since another of
        // its kind has it.
        EXPECT_EQ(manager.WhyNotTrait(*spike, 3, 0),
                  isFirst ? GameManager::WhyNot::Nothing : GameManager::WhyNot::LastTrait);
        EXPECT_EQ(manager.BuyTrait(*spike, 3, 0), isFirst);
    }
}

// ------------------------------------------------------------------------------------------ relics

TEST_F(BattleWithPlayer, HoldsRelicsThatActWithEveryWave)
{
    Hold("Common_CreditCard");
    Hold("Common_MasonsBlessing", 2);
    Hold("Rare_InfernalDrink");
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    // Changed before the gold is read, so the figure below already holds whatever the share does
    // to the start.
    Battle::ChangeStat(StatType::Gold, {0.25f, 0});
    const float gold = manager.Gold();
    manager.StartBattle();
    battle.Wait(0.2f);
    EXPECT_EQ(manager.Gold(), gold + 2500);
    // What can be reckoned up in advance from stats and profile must match what the purse really
    // holds once the relics have acted.
    EXPECT_EQ(manager.WholeGold(), BattleEconomy::StartGoldOf(Battle::Stats(), &Player()).Total());
    EXPECT_EQ(manager.FreeTrapCount(TrapType::Barricade), 4);
}

TEST_F(BattleWithPlayer, CountsNoInstalmentAsSpent)
{
    Hold("Common_CreditCard");
    Hold("Uncommon_MisersBounty");
    BattleFixture battle(Corridor);
    GameManager& manager =
        battle.RuleWaves({{{0, UnitType::Peasant, 0}}, {{0, UnitType::Peasant, 0}}}, 1);
    const float before = manager.Gold();
    manager.StartBattle();
    battle.Wait(2);
    // 1000 comes in on credit, 100 goes out as an instalment and 500 is the reward for spending
    // nothing, 1400 in all. If the instalment counted as spending, the 500 would be missing.
    EXPECT_EQ(manager.Gold(), before + 1000 - 100 + 500) << "the frugal get it all the same";
}

TEST_F(BattleWithPlayer, BeginsWithWhatLiesUnderTheFloorboard)
{
    Hold("Common_SecretStash");
    const auto startGold = [] { return BattleFixture(Corridor).Rule().StartGold(); };
    // Measured with the relic already held but nothing stored in it, so the difference is the
    // stored 700 alone.
    const int before = startGold();
    Player().Stage.Run.RelicItems.front().StatusValue = 700;
    EXPECT_EQ(startGold(), before + 700);
}

// Whoever leaves this stage and begins it anew finds nothing under the floorboard.
TEST_F(BattleWithPlayer, HidesGoldForTheNextStageAlone)
{
    Hold("Common_SecretStash");
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.AddGold(5000, GoldChangeReason::Cheat);
    manager.StartBattle();
    battle.Wait(0.2f);
    const RelicItem& relic = Player().Stage.Run.RelicItems.front();
    // StatusValue is what this stage finds, NextStatus what is put by for the next. Kept apart,
    // the hidden gold can't be found in the stage that hid it, and forgetting the battle drops
    // only the second.
    EXPECT_EQ(relic.StatusValue, 0);
    EXPECT_GE(relic.NextStatus.value_or(0), 500);
    Player().ForgetBattle();
    EXPECT_FALSE(relic.NextStatus);
}

// What turned up here is spent, and never turns up again.
TEST_F(BattleWithPlayer, HidesNothingForWhoeverHasDebts)
{
    Hold("Common_SecretStash");
    RelicItem& relic = Player().Stage.Run.RelicItems.front();
    relic.StatusValue = 700;
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.AddGold(-100 - manager.Gold(), GoldChangeReason::Loan);
    manager.StartBattle();
    battle.Wait(0.2f);
    // Set to 0, not left unset as in the test before: the 700 found here must be overwritten, or
    // the next stage would find it again.
    EXPECT_EQ(relic.NextStatus, 0);
}

TEST_F(BattleWithPlayer, NeverFindsAnEmptyVaultOnARun)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    RoguelikeRun& run = Player().Stage.Run;
    run.Begin("warden", 0);
    // Goes through all stages of a run with sixty seeds each, since the draw depends on both.
    for (int stage = 0; stage < RoguelikeRun::StageCount; ++stage)
    {
        run.SetNextStage({.StageUniqueID = "OriginDepths"}, 0);
        for (int seed = 0; seed < 60; ++seed)
        {
            // Cleared before each draw, so that relics offered in earlier ones don't narrow this
            // one.
            manager.OfferedRelics.clear();
            run.CurrentStageInfo()->StageSeed = seed;
            const RunVault vault = RunVault::Draw(Player());
            EXPECT_TRUE(vault.SoulFragments > 0 || !vault.Relic.empty()) << stage << " " << seed;
        }
    }
}

TEST_F(BattleWithPlayer, IsSavedOnceByAButton)
{
    Hold("Common_PanicButton");
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.StartBattle();
    manager.SetLife(1);
    battle.Spawn(UnitType::Peasant, {5, 1}).Dead(UnitDeathReason::EnterPortal);
    // The first time the last life is lost, the button brings the player to 5. The same again ends
    // at 0, so it is used up.
    EXPECT_EQ(manager.Life(), 5);
    manager.SetLife(1);
    battle.Spawn(UnitType::Peasant, {5, 1}).Dead(UnitDeathReason::EnterPortal);
    EXPECT_EQ(manager.Life(), 0);
}

TEST_F(BattleWithPlayer, IsNotSavedByWhoFollowsABoss)
{
    Hold("Common_PanicButton");
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.StartBattle();
    // Both enter before the battle takes its next step. The button may answer the boss, but it
    // must not shield from the peasant right behind him.
    for (const UnitType type : {UnitType::Boss_Knight, UnitType::Peasant}) // in the same step
        battle.Spawn(type, {5, 1}).Dead(UnitDeathReason::EnterPortal);
    battle.Wait(0.1f);
    EXPECT_EQ(manager.State(), BattleState::Lost);
}

TEST_F(BattleWithPlayer, PaysNothingForWhomAWardKeepsOut)
{
    Hold("Rare_HeartofGold");
    Hold("Common_ThreeWaveWard");
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.StartBattle();
    // Read after the start, so that gold paid at the beginning isn't mistaken for payment for the
    // peasant.
    const float gold = manager.Gold();
    battle.Spawn(UnitType::Peasant, {5, 1}).Dead(UnitDeathReason::EnterPortal);
    EXPECT_EQ(manager.Gold(), gold);
    EXPECT_EQ(manager.Life(), manager.StartLife());
}

TEST_F(BattleWithPlayer, HearsOfNoWrathThatAHornHasCalmed)
{
    struct Ear : Component, BattleScreen
    {
        // Keeps the highest level ever told. A brief 3 that was taken back to 0 at once would
        // still be noticed.
        void OnWrathChanged(int level) override { Highest = std::max(Highest, level); }
        int Highest = 0;
    };
    Hold("Rare_QuietHorn");
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    auto& ear = battle.Place->Add<Ear>();
    Battle::Instance()->AddScreen(ear);
    manager.SetWrathLevel(3);
    EXPECT_EQ(manager.WrathLevel(), 0);
    EXPECT_EQ(ear.Highest, 0);
}

TEST_F(BattleWithPlayer, MeetsMisterMoneybagsInTheLastWaveAtTheLatest)
{
    Hold("Common_LuckyCoin");
    // The test is meant for a player below level 6, so it stops here if the fresh profile should
    // begin higher.
    ASSERT_LT(Player().Game.Level(), 6);
    BattleFixture battle(Corridor);
    // With a single wave the first is also the last, so he can't be put off any longer.
    battle.Rule({{0, UnitType::Peasant, 0}}).StartBattle();
    battle.Wait(0.2f);
    EXPECT_TRUE(std::ranges::any_of(Units::All(SideType::All), [](const Ref<Unit>& unit) {
        return unit && unit->GetType() == UnitType::MrMoneybags;
    }));
}

// Two waves of five golems each, 0.8 seconds apart.
static GameManager& RuleGolems(BattleFixture& battle)
{
    // The five golems of a wave need 4 times 0.8, or 3.2 seconds, from the first to the last.
    SpawnData golem(-1, UnitType::Golem, 0);
    golem.Interval = 0.8f;
    return battle.RuleWaves(std::vector(2, std::vector(5, golem)));
}

TEST(SpawnManager, LetsAWaveInToItsEndAlsoWhenTheNextIsCalled)
{
    BattleFixture battle(Corridor);
    RuleGolems(battle).StartBattle();
    battle.Wait(0.5f);
    // Called after half a second, when most of the first wave is still to come. Six seconds later
    // both waves must be there in full, 5 and 5.
    SpawnManager::Instance()->NextWave(1);
    battle.Wait(6);
    EXPECT_EQ(Units::EnemyCount(), 10);
}

TEST(SpawnManager, PaysACallInFullOnceEverybodyHasCome)
{
    BattleFixture battle(Corridor);
    SpawnData golem(-1, UnitType::Golem, 0);
    golem.Interval = 0.8f;
    GameManager& manager = battle.RuleWaves(std::vector(2, std::vector(5, golem)), 16);
    Battle::ChangeStat(StatType::Gold, {0.5f, 0});
    manager.StartBattle();
    // The last golem comes only after about 3.2 seconds, so at 3 the wave isn't complete and the
    // call is worth less.
    battle.Wait(3);
    EXPECT_LT(manager.GoldForCall(), 300) << "while they come, it melts";
    battle.Wait(10);
    // Both are read before the call, as the call changes them. The 300 are 200 and the half that
    // the gold stat adds, and the purse must grow by exactly what was announced.
    const int told = manager.GoldForCall(), before = manager.WholeGold();
    EXPECT_EQ(told, 300) << "half as much again";
    EXPECT_TRUE(manager.RushToWave());
    battle.Wait(3);
    EXPECT_EQ(SpawnManager::Instance()->CurrentWave(), 1);
    EXPECT_EQ(manager.WholeGold(), before + told);
}

// Whenever it is pressed. A moment late, the call also counts for the wave that has just come.
TEST(SpawnManager, PaysForEachCallWhatItSaidAndBringsTheNextWave)
{
    for (const float late : {0.5f, 3.0f})
    {
        SCOPED_TRACE(late);
        BattleFixture battle(Corridor);
        SpawnData golem(-1, UnitType::Golem, 0);
        GameManager& manager = battle.RuleWaves(std::vector(4, std::vector(1, golem)), 16);
        // Makes the pay depend on wrath, so that the announced sum differs from call to call and
        // must be right each time.
        Battle::ChangeStat(StatType::WaveRushGoldPerWrathLevel, {0, 50});
        manager.StartBattle();
        SpawnManager& spawner = *SpawnManager::Instance();
        // Small steps catch the arrival of the second wave closely, so that the delay after it is
        // what the loop says. The limit of 1000 steps, 20 seconds, ends the wait even if the wave
        // never comes.
        for (int i = 0; i < 1000 && spawner.CurrentWave() == 0; ++i)
            battle.Wait(0.02f);
        battle.Wait(late);
        EXPECT_EQ(spawner.MayStillBeCalled(), late < 1);
        // Waves are counted from 0, so of the four only 2 and 3 are left to call.
        for (int wave = 2; wave < 4; ++wave)
        {
            const int told = manager.GoldForCall(), before = manager.WholeGold();
            EXPECT_TRUE(manager.RushToWave());
            battle.Wait(2);
            EXPECT_EQ(spawner.CurrentWave(), wave);
            EXPECT_EQ(manager.WholeGold(), before + told);
            // With the 2 seconds above this makes 9.2, so the wrath from the last call still lasts
            // when the next is made.
            battle.Wait(7.2f); // of wrath's ten seconds
        }
        // Pressed half a second late, the first call counts for wave 1 as well: 3 calls for the 3
        // waves that can be called. After 3 seconds wave 1 has come by itself, and only 2 are
        // left.
        EXPECT_EQ(manager.Record.WavesRushed, late < 1 ? 3 : 2);
        EXPECT_EQ(BattleMissions(manager).AreAllWavesRushed(), late < 1);
    }
}

TEST(SpawnManager, TakesNobodyForACallerWhoNeverCalled)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.StartBattle();
    battle.Wait(1);
    // No wave could be called and none was, so merely comparing the two numbers would wrongly
    // count this as fulfilled.
    EXPECT_FALSE(BattleMissions(manager).AreAllWavesRushed()) << "the only wave comes by itself";
}

// Who plays at four times the speed reads a ring as slowly as everybody else.
TEST(SlowMotion, IsAsSlowWhateverSpeedIsChosen)
{
    BattleFixture battle(Corridor);
    battle.Rule();
    TimeManager& time = *TimeManager::Instance();
    time.SetGameSpeed(4);
    {
        // The hold lasts as long as this object, so the end of the block gives the speed back.
        const TimeManager::Request ring = TimeManager::Hold(0.2f);
        EXPECT_FLOAT_EQ(battle.TheWorld.Speed, 0.2f);
        // A speed chosen during the hold isn't lost: it shows only after the block, as 2.
        time.SetGameSpeed(2);
        EXPECT_FLOAT_EQ(battle.TheWorld.Speed, 0.2f);
    }
    EXPECT_FLOAT_EQ(battle.TheWorld.Speed, 2);
    TimeManager::Request ending = TimeManager::Hold(0.2f);
    // Here the speed is changed while the hold is running out. When it is over, the newly chosen 4
    // must apply and not the one from before.
    ending.End(1);
    time.SetGameSpeed(4);
    battle.Wait(2);
    EXPECT_FLOAT_EQ(battle.TheWorld.Speed, 4);
}

TEST_F(BattleWithPlayer, LosesAnExperienceGoalOnlyWhenItIsOutOfReach)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.RuleWaves({{}, {}});
    BattleMissions missions(manager);
    StageMissionData mission;
    mission.ObjectiveType = StageMissionObjectiveType::EXPMultiplier;
    mission.ObjectiveValues["EXPMultiplier"] = 1.3f; // all stars, no barricade, all waves called
    // Not reached at this moment, even with three gems, but still within reach. That is why Check
    // says no while Decide leaves it open.
    EXPECT_FALSE(missions.Check(mission, {.Gems = 3}));
    EXPECT_EQ(missions.Decide(mission), BattleMissions::Verdict::Open);
    // The goal needs all its parts, so a single barricade puts 1.3 out of reach for good.
    manager.Record.HasBuiltBarricade = true;
    EXPECT_EQ(missions.Decide(mission), BattleMissions::Verdict::Failed);
}

TEST_F(BattleWithPlayer, ReachesExperienceWithAllThatARuneTakes)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    const BattleMissions missions(manager);
    StageMissionData mission;
    mission.ObjectiveType = StageMissionObjectiveType::TotalEXP;
    mission.ObjectiveValues["TargetEXP"] = 80;
    GameStats stats;
    // Three tenths are taken off: 100 experience counts as 70 and misses the 80, while 120 counts
    // as 84 and reaches it. Judged by the raw figure, the goal would be met too early.
    stats.Add(StatType::EXP, {-0.3f, 0});
    Battle::SetStats(std::move(stats));
    manager.AddExperience(100);
    EXPECT_EQ(missions.Decide(mission), BattleMissions::Verdict::Open);
    manager.AddExperience(20);
    EXPECT_EQ(missions.Decide(mission), BattleMissions::Verdict::Done);
}

TEST_F(BattleWithPlayer, HearsWhichObjectiveATrapWouldFail)
{
    BattleFixture battle(Corridor);
    battle.Rule();
    UserProfile::SelectedStageData = *DataManager::GetStageData("RuinedPassages");
    // An empty answer means that no objective speaks against the trap.
    EXPECT_EQ(BattleMissions::ObjectiveAgainst(TrapType::Dart), "");
    EXPECT_NE(BattleMissions::ObjectiveAgainst(TrapType::Spike), "");
    Traps::Install(*Field::Instance()->GetTile(Cell{2, 1}), TrapType::Spike, Facing::None, {});
    EXPECT_EQ(BattleMissions::ObjectiveAgainst(TrapType::Spike), ""); // it is lost already
}

// On a map that a player made: no way leads on, and he turns away to draw one.
TEST_F(BattleWithPlayer, LosesNothingInAPauseWhileTheWaysAreClosed)
{
    UserProfile::SelectedStageData->RootFolder = "somebody's map";
    Player().Stage.IsEndless = true;
    // The wall in the middle of the only row of floor cuts the way from one end to the other.
    BattleFixture battle({"111111111111", "A00001000009", "111111111111"});
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    // Without a way the battle is lost after a while. It still runs at 40 and at 55 seconds of
    // battle and is over at 65.
    battle.Wait(40);
    ASSERT_FALSE(manager.IsOver());
    {
        // A hold at speed 0 stops the battle. If the minute spent in it counted, 100 seconds would
        // have gone by and the battle would be lost.
        const TimeManager::Request pause = TimeManager::Hold(0);
        battle.Wait(60);
        EXPECT_FALSE(manager.IsOver());
    }
    battle.Wait(15);
    EXPECT_FALSE(manager.IsOver());
    battle.Wait(10);
    EXPECT_TRUE(manager.IsOver());
}
