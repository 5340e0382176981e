// How a battle begins and ends, and what a player can't have twice by that.
#include "../../engine/storage/OwnFolder.h"
#include "../../profile/PutRelicsAway.h"
#include "../BattleFixture.h"
#include "../Halls.h"
#include "battle/control/economy/ISeller.h"
#include "battle/control/results/BattleMissions.h"
#include "battle/decorations/Decoration.h"
#include "battle/grid/ProxyHittableObject.h"
#include "data/Creatures.h"
#include "data/progress/KillStreakData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <gtest/gtest.h>

namespace
{
// The tests count on this sum: 50000 at once reaches it, and 49999 leaves the battle one coin
// short.
FieldData GoldStage()
{
    FieldData level = LevelOf(Corridor);
    level.VictoryCondition = VictoryCondition::CollectGold;
    level.VictoryParameters["gold"] = 50000;
    return level;
}

// Here the way runs from right to left, from A to 9. Side 0 is the player's and side 1 the
// enemies', which lies to the right of {7, 1}.
FieldData CastleStage()
{
    FieldData level = LevelOf({"1111111111111", "39300+000-00A", "1111111111111"});
    level.VictoryCondition = VictoryCondition::Destroy;
    return level;
}

// Goes from a building's tile to the decoration on it, and from there to the part that takes
// blows. Nothing is checked on the way, so the tile must come from BuildingTiles and have its
// decoration installed.
HittableObject& StrongholdOn(IPathfindingTile* tile)
{
    return *static_cast<Tile*>(tile)
                ->InstalledDecoration()
                ->GetDecorationObject()
                .GetInChildren<HittableObject>();
}

// Brings down all that one side has built. The list of tiles is a copy, so whatever a fall changes
// in the field doesn't disturb the loop. The short wait gives the rules a few frames to decide the
// battle.
void Raze(int side, BattleFixture& battle)
{
    const auto tiles = Field::Instance()->BuildingTiles(side);
    for (IPathfindingTile* tile : tiles)
        StrongholdOn(tile).Damage({.Damage = 1e9f});
    battle.Wait(0.1f);
}

// On a stage that asks for it.
bool WinsByGold(BattleFixture& battle)
{
    // Taken from the instance, so Rule must have been called on this battle before.
    GameManager& rules = *GameManager::Instance();
    rules.StartBattle();
    rules.AddGold(50000, GoldChangeReason::Cheat);
    // One frame is all the rules get to notice that the goal is met. Whatever a test checks after
    // this has come with the victory itself and not some seconds later.
    battle.Wait(0.02f);
    return rules.State() == BattleState::Won;
}

// Gives each test a new profile and a chosen stage. Battles read both when they are built and
// ruled, so a test that wants another stage, track or deck sets it before that, unless the change
// in between is what it tries.
struct Endings : testing::Test
{
    Endings()
    {
        UserProfile::InitForTitle();
        UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
        // Where one chooses a track.
        Player().Campaign.TileInfos.emplace_back().Building = WorldMapBuildingType::AnimaLab;
    }
    // The chosen stage is static and would otherwise reach into the next test.
    ~Endings() override
    {
        UserProfile::SelectedStageData.reset();
        UserProfile::Close();
    }
    // Runs once, before the first Endings is constructed, whose constructor already asks for stage
    // data.
    static void SetUpTestSuite() { DataManager::Init(); }

    UserProfile& Player() { return *UserProfile::Instance(); }
};
} // namespace

// --------------------------------------------------------------------------- before the first wave

// Nobody would defend the other one until then.
TEST_F(Endings, SoldiersSetOutFromTheStrongholdWithTheFirstWave)
{
    FieldData level = CastleStage();
    // The index given to BuyFrom counts these items, so 0 buys the skeleton.
    level.ManualSpawnItems = {{.Type = UnitType::Skeleton}};
    BattleFixture battle(std::move(level));
    GameManager& rules = battle.Rule();
    const Field& field = *Field::Instance();
    const HittableObject& theirs = StrongholdOn(field.BuildingTiles(1).front());
    ASSERT_TRUE(
        rules.BuyFrom(*ISeller::On(static_cast<Tile&>(*field.BuildingTiles(0).front())), 0));
    // As long as the wait after StartBattle, so the time to get there can't explain the
    // difference.
    battle.Wait(20);
    EXPECT_EQ(theirs.HP(), theirs.MaxHP());
    rules.StartBattle();
    battle.Wait(20);
    EXPECT_LT(theirs.HP(), theirs.MaxHP());
}

TEST_F(Endings, NoBoulderHurtsAStrongholdBeforeTheFirstWave)
{
    BattleFixture battle(CastleStage());
    GameManager& rules = battle.Rule();
    const HittableObject& theirs = StrongholdOn(Field::Instance()->BuildingTiles(1).front());
    Trap& boulder = battle.Build(TrapType::Boulder, {7, 1}, Facing::Right);
    // Both rolls are alike, with nine seconds before the click and three after it. Only
    // StartBattle lies between them, so it alone must decide whether the stronghold suffers.
    const auto roll = [&] {
        battle.Wait(9);
        boulder.OnClickAction({});
        battle.Wait(3);
    };
    roll();
    EXPECT_EQ(theirs.HP(), theirs.MaxHP());
    rules.StartBattle();
    roll();
    EXPECT_LT(theirs.HP(), theirs.MaxHP());
}

TEST_F(Endings, SoldiersWaitSideBySide)
{
    FieldData level = CastleStage();
    level.ManualSpawnItems = {{.Type = UnitType::Skeleton}, {.Type = UnitType::Demon}};
    BattleFixture battle(std::move(level));
    GameManager& rules = battle.Rule();
    ISeller& ours = *ISeller::On(static_cast<Tile&>(*Field::Instance()->BuildingTiles(0).front()));
    ASSERT_TRUE(rules.BuyFrom(ours, 0) && rules.BuyFrom(ours, 1));
    battle.Wait(5);
    const std::vector<Ref<Unit>> soldiers = Units::All(SideType::Player);
    ASSERT_EQ(soldiers.size(), 2u);
    // Two soldiers on the very same point would look like one. Any visible gap will do.
    EXPECT_GT(Distance(soldiers[0]->Position(), soldiers[1]->Position()), 0.01f);
}

// And they fight whom they meet there.
TEST_F(Endings, SoldiersHoldTheirGroundWhenTheOtherStrongholdHasFallen)
{
    // A longer way than in CastleStage, so that the soldier can be far from home and still short
    // of the other stronghold when that one falls.
    FieldData level = LevelOf(
        {"1111111111111111111111111", "39300+00000000000000-000A", "1111111111111111111111111"});
    level.VictoryCondition = VictoryCondition::Destroy;
    level.ManualSpawnItems = {{.Type = UnitType::Skeleton}};
    BattleFixture battle(std::move(level));
    GameManager& rules = battle.Rule();
    rules.StartBattle();
    ASSERT_TRUE(rules.BuyFrom(
        *ISeller::On(static_cast<Tile&>(*Field::Instance()->BuildingTiles(0).front())), 0));
    const Unit& soldier = *Units::All(SideType::Player).back();
    battle.Wait(4);
    const Vec2 ground = soldier.Position();
    // Makes the last check worth something: a soldier who walked home after the victory would be
    // more than two tiles from his ground, while less than one is allowed.
    ASSERT_GT(Distance(ground, soldier.SpawnedPosition), 2 * TileSize);
    Raze(1, battle);
    ASSERT_EQ(rules.State(), BattleState::Won);
    rules.StartEndless();
    battle.Wait(2);
    // Half a tile beside him, within his reach. It is a Ref because he may kill the visitor, and
    // then a missing one counts as fought, too.
    const Ref<Unit> visitor =
        Units::Spawn(UnitType::Peasant, soldier.Position() + Vec2{TileSize / 2, 0}, 0);
    battle.Wait(2);
    EXPECT_TRUE(!visitor || visitor->HP() < visitor->MaxHP());
    EXPECT_LT(Distance(soldier.Position(), ground), TileSize);
}

TEST_F(Endings, TheLoadoutClosesWithTheFirstThingThatIsBuiltOrUsed)
{
    using Deed = void (*)(GameManager&, Tile&);
    // Four ways to commit oneself: a trap, a barricade, a free boulder and a consumable. Each gets
    // a battle of its own, since the loadout can close only once in each.
    const Deed deeds[] = {
        [](GameManager& rules, Tile& tile) { rules.InstallTrap(tile, TrapType::Spike); },
        [](GameManager& rules, Tile& tile) { rules.InstallTrap(tile, TrapType::Barricade); },
        [](GameManager& rules, Tile& tile) {
            // Given for free just before, so that there is one to place.
            rules.SetFreeTrapCount(TrapType::DecorationBoulder, 1);
            rules.InstallTrap(tile, TrapType::DecorationBoulder);
        },
        [](GameManager& rules, Tile& tile) {
            rules.SetConsumableSkill(0, ConsumableTrapType::Bomb);
            rules.UseConsumable(0, tile);
        }};
    for (const Deed deed : deeds)
    {
        SCOPED_TRACE(&deed - deeds);
        BattleFixture battle({"1111111111", "A000000009", "1000000001", "1111111111"});
        GameManager& rules = battle.Rule();
        // Plenty, so that no deed fails for its price.
        rules.AddGold(9000, GoldChangeReason::Cheat);
        EXPECT_TRUE(rules.IsLoadoutOpen());
        Tile& tile = battle.At({5, 1});
        deed(rules, tile);
        EXPECT_FALSE(rules.IsLoadoutOpen());
        // Takes back what was built. The loadout must not follow, or one could build, sell and
        // choose again.
        Traps::Sell(tile);
        EXPECT_FALSE(rules.IsLoadoutOpen()) << "for good";
    }
}

TEST_F(Endings, WhatALessonAsksForKeepsTheLoadoutOpen)
{
    // Any screen may tell the rules that it is teaching. This one does nothing else, and a spike
    // that is built while it listens doesn't close the loadout.
    struct Lesson : Component, BattleScreen
    {
        bool IsTeachingToBuild() const override { return true; }
    };
    BattleFixture battle(Corridor);
    GameManager& rules = battle.Rule();
    Battle::Instance()->AddScreen(battle.Place->Add<Lesson>());
    rules.SetFreeTrapCount(TrapType::Barricade, 1);
    rules.AddGold(9000, GoldChangeReason::Cheat);
    ASSERT_TRUE(rules.InstallTrap(battle.At({5, 1}), TrapType::Spike));
    EXPECT_TRUE(rules.IsLoadoutOpen());
}

TEST_F(Endings, FreeBouldersAreRolledBeforeTheBattleOrNever)
{
    BattleFixture battle(Corridor);
    GameManager& rules = battle.Rule();
    rules.SetFreeTrapCount(TrapType::DecorationBoulder, 2);
    rules.StartBattle();
    // Both are forfeited at the start, not merely hidden.
    EXPECT_EQ(rules.FreeTrapCount(TrapType::DecorationBoulder), 0);
    // Someone may have picked up a boulder before the start and put it down after it. The tile is
    // checked, as it must stay empty whatever the call returns.
    rules.InstallTrap(battle.At({5, 1}), TrapType::DecorationBoulder);
    EXPECT_FALSE(battle.At({5, 1}).InstalledDecoration()) << "one was still in the hand";
}

// One tomb with a warrior inside. With openedByWave at 0 it waits to be broken; otherwise it opens
// by itself with that wave.
static FieldData LevelWithTomb(int openedByWave = 0)
{
    FieldData level = LevelOf({"11111111", "10000001", "A0000009", "11111111"});
    DecorationData& tomb = level.Decorations.emplace().emplace_back();
    tomb.Type = "Tomb";
    tomb.Row = 2;
    tomb.Col = 3;
    tomb.UnitType = UnitType::Warrior;
    tomb.IntProperty = openedByWave;
    return level;
}

TEST_F(Endings, TombsRestUntilTheFirstWave)
{
    BattleFixture battle(LevelWithTomb());
    GameManager& rules = battle.Rule();
    // Hits everything that can take damage except units, gives the tombs three seconds and counts
    // who has come out. Units are left out, since a blow on the warriors would kill the very ones
    // to be counted.
    const auto strike = [&] {
        for (HittableObject* thing : battle.Place->GetAllInChildren<HittableObject>())
            if (!dynamic_cast<Unit*>(thing) && thing->MaxHP() > 0)
                thing->Damage({.Damage = 100000});
        battle.Wait(3);
        return Units::EnemyCount();
    };
    // The tomb has to survive this strike as well, or the second one would find nothing to open.
    EXPECT_EQ(strike(), 0);
    rules.StartBattle();
    EXPECT_GT(strike(), 0);
}

// Where tombs are to be destroyed, whoever lets them open by themselves has paid for it.
TEST_F(Endings, ATombThatOpensByItselfIsDestroyed)
{
    UserProfile::SelectedStageData = *DataManager::GetStageData("DustfallMines");
    BattleFixture battle(LevelWithTomb(2));
    SpawnData group(-1, UnitType::Peasant, 0);
    group.Count = 1;
    // Three waves of one peasant each with two seconds between them. The first second is still too
    // early for the second wave, and after five it has come and opened the tomb.
    GameManager& rules = battle.RuleWaves({{group}, {group}, {group}}, 2);
    rules.StartBattle();
    battle.Wait(1);
    EXPECT_EQ(rules.Record.DecorationsDestroyed, 0);
    battle.Wait(4);
    EXPECT_EQ(rules.Record.DecorationsDestroyed, 1);
}

TEST_F(Endings, AFreeBarricadeComesBackWhateverItHasLearnt)
{
    BattleFixture battle(Corridor);
    GameManager& rules = battle.Rule();
    rules.SetFreeTrapCount(TrapType::Barricade, 1);
    Trap* barricade = rules.InstallTrap(battle.At({5, 1}), TrapType::Barricade);
    ASSERT_TRUE(barricade);
    // The last number is the price that was paid for the trait.
    ASSERT_TRUE(barricade->AddTrait(1, 0, 300));
    const int gold = rules.WholeGold();
    Traps::Sell(battle.At({5, 1}));
    EXPECT_EQ(rules.FreeTrapCount(TrapType::Barricade), 1);
    // The barricade cost nothing and returns as a free one, so gold grows by the 300 of its trait
    // alone. Paying for the barricade as well would turn free ones into money.
    EXPECT_EQ(rules.WholeGold(), gold + 300);
}

// -------------------------------------------------------------------------------- it comes to rest

// Machines fire and people strike in both battles, for as long as one likes. Only what is mended as
// fast as it suffers keeps nobody from winning.
TEST_F(Endings, ASiegeIsFoughtOutAndAStandstillIsNot)
{
    for (const bool isShotAt : {true, false})
    {
        SCOPED_TRACE(isShotAt ? "a visitor under fire" : "a barricade under blows");
        BattleFixture battle(Corridor);
        GameManager& rules = battle.Rule({{0, UnitType::Warrior, 0}});
        // Makes the visitor and the barricade so tough that neither can fall during the test. The
        // battle can then end only by the rule that is tried here.
        Battle::ChangeStat(StatType::HP, {1e5f, 0});
        Battle::ChangeStat(StatType::DecorationHP, {1e5f, 0});
        if (isShotAt)
            battle.Build(TrapType::Dart, {5, 2});
        else
            battle.Build(TrapType::Barricade, {8, 1});
        rules.StartBattle();
        battle.Wait(5);
        ASSERT_EQ(Units::EnemyCount(), 1);
        Unit& visitor = *Units::All(SideType::Enemy).front();
        HittableObject* victim = &visitor;
        if (isShotAt)
        {
            // Puts the visitor right below the dart trap and stuns him for longer than the test
            // lasts, so he stays under fire and never reaches the exit.
            visitor.SetPlace(battle.At({5, 1}).Position());
            visitor.ApplyStun(1e6f, {});
        }
        else
            victim = dynamic_cast<Trap&>(*battle.At({8, 1}).InstalledTrap())
                         .GetObject()
                         .GetInChildren<ProxyHittableObject>();
        // The victim loses HP all the time, however slowly, and so even 200 seconds mustn't end
        // the battle.
        battle.Wait(200);
        EXPECT_LT(victim->HP(), victim->MaxHP());
        EXPECT_EQ(rules.State(), BattleState::Playing);
        // From here on each frame gives back what the last one took, so nothing comes any nearer
        // to an end. Within 100 seconds the rules have to call that a victory, though the visitor
        // is still alive.
        for (float time = 0; time < 100 && !rules.IsOver(); time += 0.02f)
        {
            battle.Wait(0.02f);
            // Traps go on working meanwhile, which shows that the battle isn't won just because
            // they have fallen silent.
            EXPECT_LT(Battle::QuietTime(Battle::Activity::Traps), 20) << "it is no silence";
            victim->SetHP(victim->MaxHP());
        }
        EXPECT_EQ(rules.State(), BattleState::Won);
        EXPECT_EQ(Units::EnemyCount(), 1);
    }
}

// A single one would need ten minutes for it, and nobody waits for that.
TEST_F(Endings, NobodyIsBesiegedByWhoOnlyPlunders)
{
    BattleFixture battle({"111111111111", "A00000000009", "100000000001", "111111111111"});
    GameManager& rules = battle.Rule({{0, UnitType::Warrior, 0}});
    // The treasure can't be broken in these two minutes, so the warrior stays busy with it.
    Battle::ChangeStat(StatType::DecorationHP, {1e5f, 0});
    Decoration::Install("Treasure", battle.At({6, 2}), {});
    rules.StartBattle();
    battle.Wait(60);
    auto* treasure = battle.Place->GetInChildren<ProxyHittableObject>();
    ASSERT_TRUE(treasure);
    EXPECT_LT(treasure->HP(), treasure->MaxHP());
    // After one minute of plundering the battle still goes on; after the second it is won, with
    // the warrior alive and the treasure whole. The siege above had to last more than three
    // minutes without such an end.
    EXPECT_EQ(rules.State(), BattleState::Playing);
    battle.Wait(60);
    EXPECT_EQ(rules.State(), BattleState::Won);
    EXPECT_EQ(Units::EnemyCount(), 1);
    EXPECT_FALSE(treasure->IsDead());
}

// ------------------------------------------------------------------------------------ it goes on

TEST_F(Endings, GoldStagesJustGoOnAfterTheirVictory)
{
    BattleFixture battle(GoldStage());
    GameManager& rules = battle.Rule();
    // Keeps the waves that come later from winning while nobody defends.
    rules.SetLife(10000);
    rules.StartBattle();
    battle.Wait(40);
    const SpawnManager& waves = *SpawnManager::Instance();
    const int wave = waves.CurrentWave();
    ASSERT_GT(wave, 0);
    // Speed and pause are left set on purpose. StartEndless has to undo both, and the clock below
    // shows it: 60 seconds of frames must be 60 seconds of battle, neither 240 nor none.
    TimeManager::Instance()->SetGameSpeed(4);
    TimeManager::Instance()->SetTacticalPause(true); // what he sells in it may be enough
    rules.AddGold(50000, GoldChangeReason::Cheat);
    battle.Wait(4);
    ASSERT_EQ(rules.State(), BattleState::Won);
    const float wonAt = Battle::Now();
    rules.StartEndless();
    EXPECT_EQ(TimeManager::Instance()->GameSpeed(), 1);
    EXPECT_EQ(rules.State(), BattleState::Playing);
    EXPECT_EQ(waves.CurrentWave(), wave) << "as it was";
    battle.Wait(60);
    EXPECT_NEAR(Battle::Now(), wonAt + 60, 0.1f);
    // If the old timer ran on beside a new one, waves would come twice as often and pass this
    // limit.
    EXPECT_LE(waves.CurrentWave(), wave + 4) << "one timer lets them in";
    // He still owns more than the 50000 that were asked for, and that mustn't win the battle
    // again.
    EXPECT_EQ(rules.State(), BattleState::Playing) << "its gold has been counted";
}

TEST_F(Endings, CastleStagesGoOnUntilTheOwnOneFalls)
{
    BattleFixture battle(CastleStage());
    GameManager& rules = battle.Rule();
    rules.StartBattle();
    battle.Wait(1);
    // The enemies' stronghold falls and wins the stage. Afterwards waves have to keep coming,
    // until the fall of the player's own decides the rest.
    Raze(1, battle);
    ASSERT_EQ(rules.State(), BattleState::Won);
    battle.Wait(4);
    rules.StartEndless();
    const int wave = SpawnManager::Instance()->CurrentWave();
    battle.Wait(40);
    EXPECT_GT(SpawnManager::Instance()->CurrentWave(), wave);
    EXPECT_GT(Units::EnemyCount(), 0);
    ASSERT_EQ(rules.State(), BattleState::Playing);
    Raze(0, battle);
    EXPECT_EQ(rules.State(), BattleState::Lost);
}

TEST_F(Endings, AStrongholdThatFallsWinsNoStarsHoweverManyLivesAreLeft)
{
    // A stage already won with one gem and played with the Infinity rune. The rune replaces the
    // level's own goal, which the check of Goal confirms before anything else is tried.
    Player().Game.StageClearInfo["OriginDepths"].Gem = 1;
    Player().Game.GetDifficultyRuneLevels("OriginDepths")[DifficultyType::Infinity] = 1;
    const int gems = Player().Campaign.Gems;
    BattleFixture battle(CastleStage());
    GameManager& rules = battle.Rule();
    ASSERT_EQ(rules.Goal(), VictoryCondition::Endless);
    rules.StartBattle();
    battle.Wait(1);
    // No life has been lost to visitors, so stars counted by lives would be many. The defeat has
    // to come first: neither the stage's gem nor the player's purse may change.
    Raze(0, battle);
    ASSERT_EQ(rules.State(), BattleState::Lost);
    EXPECT_EQ(Player().Game.StageClearInfo["OriginDepths"].Gem, 1);
    EXPECT_EQ(Player().Campaign.Gems, gems);
}

TEST_F(Endings, ABattleWithoutEndHasNoObjectives)
{
    struct Objectives : Component, BattleScreen
    {
        std::size_t Count = 0;
        bool HasTimer = false;
        void OnObjectivesKnown(const std::string&, const std::vector<std::string>& lines,
                               bool hasTimer) override
        {
            Count = lines.size();
            HasTimer = hasTimer;
        }
    };
    for (const int infinity : {0, 1})
    {
        SCOPED_TRACE(infinity);
        UserProfile::SelectedStageData = *DataManager::GetStageData("RuinedPassages");
        Player().Game.GetDifficultyRuneLevels("RuinedPassages")[DifficultyType::Infinity] =
            infinity;
        BattleFixture battle(Corridor);
        auto& told = battle.Place->Add<Objectives>();
        // Registered before Rule, so that it hears what is announced from then on.
        Battle::Instance()->AddScreen(told);
        battle.Rule({{0, UnitType::Peasant, 0}});
        battle.Wait(0.1f);
        // Without the rune there are lines and no timer; with it there is a timer and no line. The
        // traps' own hints about objectives vanish with them.
        EXPECT_EQ(told.Count > 0, !infinity);
        EXPECT_EQ(told.HasTimer, !!infinity);
        EXPECT_EQ(BattleMissions::ObjectiveAgainst(TrapType::Spike).empty(), !!infinity);
    }
}

TEST_F(Endings, NoObjectiveFailsAfterTheVictory)
{
    struct Objectives : Component, BattleScreen
    {
        int Failed = 0;
        // Adds one for each objective that is decided as failed and nothing for one that is
        // fulfilled.
        void OnObjectiveDecided(int, bool isDone) override { Failed += !isDone; }
    };
    for (const bool isBrokenInTime : {true, false})
    {
        SCOPED_TRACE(isBrokenInTime);
        UserProfile::SelectedStageData = *DataManager::GetStageData("Respite"); // save the treasure
        BattleFixture battle({"111111111111", "A00000000009", "100000000001", "111111111111"});
        auto& told = battle.Place->Add<Objectives>();
        Battle::Instance()->AddScreen(told);
        GameManager& rules = battle.Rule({{0, UnitType::Peasant, 0}});
        DecorationData treasure;
        treasure.Type = "Treasure";
        Decoration::Install("Treasure", battle.At({6, 1}), treasure);
        rules.StartBattle();
        // Gives the peasant time to come in, since the loop below can only hit whoever is there
        // already.
        battle.Wait(2);
        const auto breakIt = [&] {
            battle.Place->GetInChildren<ProxyHittableObject>()->Damage({.Damage = 1e6f});
        };
        if (isBrokenInTime)
            breakIt();
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
            unit->Damage({.Damage = 10000});
        battle.Wait(40);
        ASSERT_EQ(rules.State(), BattleState::Won);
        // Breaking it after the victory still enters the record, so both rounds count one
        // destroyed decoration. Only the round in which it broke during the battle may report a
        // failure.
        if (!isBrokenInTime)
            breakIt();
        battle.Wait(1);
        EXPECT_EQ(rules.Record.DecorationsDestroyed, 1);
        EXPECT_EQ(told.Failed, isBrokenInTime);
    }
}

TEST_F(Endings, TheClockGoesOnWhenABattleIsPlayedOn)
{
    BattleFixture battle(Corridor);
    GameManager& rules = battle.Rule({{0, UnitType::Peasant, 0}});
    rules.StartBattle();
    battle.Wait(5);
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        unit->Damage({.Damage = 10000});
    battle.Wait(40);
    ASSERT_EQ(rules.State(), BattleState::Won);
    const float wonAt = Battle::Now();
    rules.StartEndless();
    battle.Wait(1);
    // The battle's clock runs on from the victory, while the clock of the wave starts again.
    EXPECT_NEAR(Battle::Now(), wonAt + 1, 0.1f);
    EXPECT_LT(SpawnManager::Instance()->WaveTime(), 2) << "waves begin anew";
    // Here the count returns to 0, whereas a gold stage keeps its wave when it is played on.
    EXPECT_EQ(SpawnManager::Instance()->CurrentWave(), 0);
}

TEST_F(Endings, WhatMasteryTaughtGoesWithIt)
{
    // High enough for traits of the first two tiers, which are bought below.
    Player().Upgrade.SetUpgradeLevel(TrapType::Spike, 30);
    Player().Upgrade.SetUpgradeLevel(TrapType::Dart, 30);
    BattleFixture battle(GoldStage());
    GameManager& rules = battle.Rule();
    rules.AddGold(40000, GoldChangeReason::Cheat);
    for (const auto& [type, cell] :
         {std::pair(TrapType::Spike, Cell{5, 1}), {TrapType::Dart, {5, 2}}})
    {
        Trap* trap = rules.InstallTrap(battle.At(cell), type);
        ASSERT_TRUE(trap);
        for (int tier : {1, 2})
            ASSERT_TRUE(rules.BuyTrait(*trap, tier, 0)) << NameOf(type) << tier;
    }
    ASSERT_TRUE(WinsByGold(battle));
    // As if he had taken back his points between the victory and going on. The dart keeps its
    // level and serves as the comparison.
    Player().Upgrade.SetUpgradeLevel(TrapType::Spike, 1); // its gems are back
    const auto& spike = dynamic_cast<Trap&>(*battle.At({5, 1}).InstalledTrap());
    // What was spent on the trap less its price is what its traits cost. With 700 spent and a
    // price of 100, 600 would come back, and the spike itself would stay.
    const int gold = rules.WholeGold() + spike.SpentGold() - spike.PaidPrice();
    rules.StartEndless();
    EXPECT_EQ(rules.WholeGold(), gold) << "and so is what its lessons cost";
    // Takes the trap from its tile at each call and not from a reference that is older than
    // StartEndless.
    const auto traits = [&](Cell cell) {
        return dynamic_cast<Trap&>(*battle.At(cell).InstalledTrap()).TraitTier();
    };
    EXPECT_EQ(traits({5, 1}), 0);
    EXPECT_EQ(traits({5, 2}), 2);
}

// His own level of it is the first one.
TEST_F(Endings, WhatTheStageHasLentForgetsNothingWhenABattleIsPlayedOn)
{
    UserProfile::SelectedStageData = *DataManager::GetStageData("ShapersStand");
    // Each pass more than doubles the experience, from 0 to 1000, 3000, 7000 and so on, so the
    // loop ends whatever level is asked for.
    while (Player().Game.Level() < GameConstants::EndlessModeUnlockLevel)
        Player().Game.SetEXP(Player().Game.EXP() * 2 + 1000);
    BattleFixture battle(GoldStage());
    GameManager& rules = battle.Rule();
    rules.AddGold(40000, GoldChangeReason::Cheat);
    Trap* trap = rules.InstallTrap(battle.At({5, 1}), TrapType::Grind);
    ASSERT_TRUE(trap);
    ASSERT_TRUE(rules.BuyTrait(*trap, 1, 0));
    // Noted with the trait in effect. After going on the new trap or the old one must reach the
    // same value, so neither the trait nor the lent level may get lost.
    const float damage = trap->ModifiedDamage();
    ASSERT_TRUE(WinsByGold(battle));
    EXPECT_EQ(Player().Upgrade.GetUpgradeLevel(TrapType::Grind), 1) << "as his mastery tells";
    rules.StartEndless();
    EXPECT_EQ(dynamic_cast<Trap&>(*battle.At({5, 1}).InstalledTrap()).TraitTier(), 1);
    EXPECT_EQ(dynamic_cast<Trap&>(*battle.At({5, 1}).InstalledTrap()).ModifiedDamage(), damage);
}

// Between victory and going on he may have been in his mastery.
TEST_F(Endings, WhoPlaysOnFightsWithWhatHeWearsAndHasPacked)
{
    BattleFixture battle(GoldStage());
    GameManager& rules = battle.Rule();
    ASSERT_TRUE(WinsByGold(battle));
    // The amount before the sigil is worn. The difference of 300 below is then the sigil's alone.
    const float gold = Battle::Stats().Amount(StatType::StartGold);
    Player().Belongings().EquippedSigils = {"Gold"};
    Player().Game.UnlockConsumableTrap(ConsumableTrapType::Bomb);
    Player().Belongings().ConsumableDeck = {ConsumableTrapType::Bomb};
    Player().Game.SelectedAnimaTrack = AnimaTrackType::Brute;
    // Has to read sigils, deck and track from the profile again, as all three were changed after
    // the battle had begun.
    rules.StartEndless();
    EXPECT_EQ(Battle::Stats().Amount(StatType::StartGold), gold + 300);
    ASSERT_TRUE(rules.Consumables().at(0));
    EXPECT_EQ(rules.Consumables()[0]->Type(), ConsumableTrapType::Bomb);
    EXPECT_EQ(rules.KillStreak().Track(), DataManager::GetKillStreakData(AnimaTrackType::Brute));
}

TEST_F(Endings, WhatKillsHaveEarnedLastsWhenABattleIsPlayedOn)
{
    Player().Game.SelectedAnimaTrack = AnimaTrackType::Brute;
    BattleFixture battle(GoldStage());
    GameManager& rules = battle.Rule();
    rules.StartBattle();
    // Exactly as many kills as the first level of the track asks for.
    for (int i = 0; i < rules.KillStreak().Track()->LevelDatas.front().RequiredKills; ++i)
        rules.KillStreak().OnUnitDead(UnitType::Peasant);
    const float bonus = rules.AnimaDamageBonus();
    ASSERT_GT(bonus, 0);
    rules.AddGold(50000, GoldChangeReason::Cheat);
    battle.Wait(0.1f);
    rules.StartEndless();
    // The track is still the same one, so its level and the bonus must outlast the start of the
    // endless part.
    EXPECT_EQ(rules.AnimaDamageBonus(), bonus);
}

// ----------------------------------------------------------------------------------- what it pays

TEST_F(Endings, AWholeOrbPaysWithTheVictory)
{
    FieldData level = GoldStage();
    DecorationData& orb = level.Decorations.emplace().emplace_back();
    orb.Type = "Orb";
    orb.Row = 1;
    orb.Col = 5;
    BattleFixture battle(std::move(level));
    battle.Rule();
    ASSERT_TRUE(WinsByGold(battle));
    EXPECT_GE(Player().Game.EXP(), 50000);
}

// Results only tell of it, and some close the game before they come.
TEST_F(Endings, AStageGivesItsGiftsWithTheVictory)
{
    UserProfile::SelectedStageData = *DataManager::GetStageData("GroveVault");
    BattleFixture battle(GoldStage());
    battle.Rule();
    ASSERT_TRUE(WinsByGold(battle));
    EXPECT_TRUE(Player().Game.IsConsumableTrapUnlocked(ConsumableTrapType::Snare));
    EXPECT_TRUE(Player().Progress().HasClearedStage("GroveVault"));
}

// One of them may have cost lives.
TEST_F(Endings, ARunTellsWhatItsRelicsHaveBrought)
{
    RoguelikeRun& run = Player().Stage.Run;
    run.Begin("warden", 0);
    // Clears what the run began with, so that the crate is the first of the relics counted below.
    PutRelicsAway(run);
    run.SetNextStage({.StageUniqueID = "OriginDepths"}, 0);
    run.AddRelicItem("Rare_CommonersCrate");
    BattleFixture battle(GoldStage());
    GameManager& rules = battle.Rule();
    ASSERT_TRUE(WinsByGold(battle));
    // The crate and the one relic that it has brought.
    ASSERT_EQ(run.RelicCount(), 2);
    // Only the new one is told as found. The crate was there before the battle.
    EXPECT_EQ(rules.Found(GameManager::Find::Relic), std::set{run.RelicItems.back().Index()});
}

// The first one that is found can be used at once, and is packed for that.
TEST_F(Endings, AConsumableThatWasFoundIsKeptWithTheVictory)
{
    // The defeat comes first, because both rounds share one profile: after a victory the Frost
    // would be kept and spoil the other round.
    for (const bool isWon : {false, true})
    {
        {
            BattleFixture battle(GoldStage());
            GameManager& rules = battle.Rule();
            rules.StartBattle();
            ASSERT_TRUE(rules.Unlock(GameManager::Find::Consumable, "Frost"));
            ASSERT_TRUE(rules.Consumables().at(0));
            rules.AddGold(isWon ? 50000 : 0, GoldChangeReason::Cheat);
            // Becomes 1 or 0, and without a life the battle is lost.
            rules.SetLife(isWon);
            battle.Wait(0.1f);
            ASSERT_EQ(rules.State(), isWon ? BattleState::Won : BattleState::Lost);
        }
        // Built only after the first battle is gone, and it shows what the profile has kept: the
        // slot is filled only after the victory.
        BattleFixture next(Corridor);
        EXPECT_EQ(next.Rule().Consumables().at(0).has_value(), isWon);
    }
}

TEST_F(Endings, TheLastKillPaysItsAnimaLevel)
{
    BattleFixture battle(GoldStage());
    GameManager& rules = battle.Rule();
    rules.StartBattle();
    KillStreakController& streak = rules.KillStreak();
    const KillStreakData::LevelData& first = streak.Track()->LevelDatas.front();
    ASSERT_GT(first.GoldBonus, 0);
    // One coin short, whatever the battle began with.
    rules.AddGold(49999 - rules.Gold(), GoldChangeReason::Cheat);
    for (int i = 0; i < first.RequiredKills; ++i)
        streak.OnUnitDead(UnitType::Peasant);
    // This coin alone meets the goal. The bonus for the last kill must arrive all the same, so the
    // sum is 49999 + 1 + the bonus.
    rules.AddGold(1, GoldChangeReason::Cheat);
    battle.Wait(0.1f);
    ASSERT_EQ(rules.State(), BattleState::Won);
    EXPECT_EQ(rules.WholeGold(), 50000 + first.GoldBonus);
}

TEST_F(Endings, GoldOnItsWayCountsWhenTheTimeIsOver)
{
    FieldData level = GoldStage();
    // The goal must be met within one second of battle. The waits below stop at 0.8 s, before the
    // limit, and at 1.1 s, after it.
    level.VictoryParameters["time"] = 1;
    BattleFixture battle(std::move(level));
    GameManager& rules = battle.Rule();
    rules.StartBattle();
    battle.Wait(0.5f);
    rules.AddGold(49999 - rules.Gold(), GoldChangeReason::Cheat);
    // The kills earn a bonus that would close the gap. It hasn't decided the battle at 0.8 s, and
    // when time runs out it has to be counted before the battle is judged.
    for (int i = 0; i < rules.KillStreak().Track()->LevelDatas.front().RequiredKills; ++i)
        rules.KillStreak().OnUnitDead(UnitType::Peasant);
    battle.Wait(0.3f);
    ASSERT_EQ(rules.State(), BattleState::Playing);
    battle.Wait(0.3f);
    EXPECT_EQ(rules.State(), BattleState::Won);
}

TEST_F(Endings, WhoPlaysOnIsPaidOnceForWhatHeHasDone)
{
    BattleFixture battle(GoldStage());
    GameManager& rules = battle.Rule();
    // Ten for every 200 kills, so the 400 recorded below are worth 2 * 10 = 20.
    Battle::ChangeStat(StatType::SoulFragmentsRewardsPer200Kills, {0, 10});
    rules.StartBattle();
    rules.AddExperience(1000);
    rules.Record.Kills = 400;
    rules.AddGold(50000, GoldChangeReason::Cheat);
    battle.Wait(4);
    ASSERT_EQ(rules.State(), BattleState::Won);
    const auto purse = [&] {
        return std::pair(Player().Game.EXP(), Player().Belongings().ShopGold);
    };
    const auto afterVictory = purse();
    EXPECT_GT(afterVictory.first, 1000);
    EXPECT_GE(afterVictory.second, 20);
    rules.StartEndless();
    // Ends the battle a second time, now as a defeat. Experience and kills were paid with the
    // victory, so the purse must stay exactly as it was.
    rules.GiveUp();
    battle.Wait(0.1f);
    ASSERT_EQ(rules.State(), BattleState::Lost);
    EXPECT_EQ(purse(), afterVictory);
}

TEST_F(Endings, WhoHasCalledAllWavesIsPaidForThemWithTheVictoryAlone)
{
    BattleFixture battle(Corridor);
    GameManager& rules = battle.Rule();
    rules.StartBattle();
    rules.Record.WavesRushed = 30;
    battle.Wait(40);
    ASSERT_EQ(rules.State(), BattleState::Won);
    // The missions are made anew from the rules for each question, so the second answer differs
    // only because of StartEndless.
    EXPECT_TRUE(BattleMissions(rules).AreAllWavesRushed());
    rules.StartEndless();
    EXPECT_FALSE(BattleMissions(rules).AreAllWavesRushed());
}

TEST_F(Endings, TheGiftOfTheDayIsSpentOnceAWaveHasBegunWithIt)
{
    struct Attempt
    {
        bool IsStarted, IsRestarted;
    };
    struct Case
    {
        const char* What;
        bool IsInRun;
        std::vector<Attempt> Attempts;
        int Left;
    };
    // Shows when the 700 are gone. Looking at a battle without starting it costs nothing, even if
    // one begins anew. Once a wave has started they are spent, but whoever restarts that battle
    // has them again in the next attempt. A run neither uses the gift nor spends it.
    for (const Case& at :
         {Case{"only looked", false, {{false, true}, {false, false}}, 700},
          Case{"left", false, {{true, false}}, 0},
          Case{"begun anew, and only looked", false, {{true, true}, {false, false}}, 0},
          Case{"begun anew, and left", false, {{true, true}, {true, false}}, 0},
          Case{"a run", true, {{true, false}}, 700}})
    {
        SCOPED_TRACE(at.What);
        Player().Stage.Run.IsOn = at.IsInRun;
        Player().Game.AccumulatedBonusGold = 700;
        for (const Attempt& attempt : at.Attempts)
        {
            BattleFixture battle(Corridor);
            GameManager& rules = battle.Rule({{0, UnitType::Peasant, 0}});
            const auto reason = static_cast<std::size_t>(GoldChangeReason::DailyBonusGold);
            // Checked in every attempt, so a restarted battle must offer the same 700 as the one
            // before it.
            EXPECT_EQ(rules.Record.GoldByReason[reason], at.IsInRun ? 0 : 700);
            if (attempt.IsStarted)
                rules.StartBattle();
            rules.FinishGame(attempt.IsRestarted);
        }
        EXPECT_EQ(Player().Game.Gift().Gold, at.Left);
    }
    Player().Stage.Run.IsOn = false;
}

TEST_F(Endings, TheGiftOfTheDayStaysSpentForWhoeverClosesTheGameInTheBattle)
{
    // This test writes real save files, and they go here.
    const OwnFolder folder;
    UserProfile::SetEncryption(true);
    UserProfile::Init();
    Player().Game.AccumulatedBonusGold = 700;
    Player().Save();
    {
        BattleFixture battle(Corridor);
        battle.Rule().StartBattle();
        // Writes out what still waits to be saved, as FinishGame is never called here.
        SaveFile::Flush();
        // Reads the slot from its file into a second profile while the battle is still going on,
        // which is what a new start of the game would find.
        EXPECT_EQ(UserProfile(0).Game.Gift().Gold, 0);
    }
    // Leaves the saved profile before the folder is removed at the end of the test.
    UserProfile::InitForTitle();
}

TEST_F(Endings, GoldThatFindsNoRoomGoesOnWaiting)
{
    Player().Game.AccumulatedBonusGold = 30000;
    BattleFixture battle(GoldStage());
    GameManager& rules = battle.Rule();
    // What the battle could take in. The checks below make sure that the gift was really cut: some
    // of it came, but less than half.
    const auto arrived = static_cast<int>(
        rules.Record.GoldByReason[static_cast<std::size_t>(GoldChangeReason::DailyBonusGold)]);
    ASSERT_GT(arrived, 0);
    ASSERT_LT(arrived, 15000);
    rules.StartBattle();
    rules.FinishGame(false);
    // Only the part that arrived is spent. If 10000 had found room, 20000 would wait for the next
    // battle.
    EXPECT_EQ(Player().Game.AccumulatedBonusGold, 30000 - arrived);
}

TEST_F(Endings, FreeUsesCoverOnlyWhatIsLaidDown)
{
    Player().Game.AccumulatedReloadStacks = 2;
    BattleFixture battle(Corridor);
    GameManager& rules = battle.Rule();
    EXPECT_EQ(rules.FreeConsumableUses(ConsumableTrapType::Bomb), 2);
    int instant = 0;
    // Counts the consumables that get no free use in spite of the two stacks. At least one must
    // exist, or the free uses would cover everything.
    for (const auto type : GameConstants::ValidConsumableTrapSet)
        instant += rules.FreeConsumableUses(type) == 0;
    EXPECT_GT(instant, 0);
}

TEST_F(Endings, FreeUsesWaitForWhoeverHasPackedWhatTheyAreFor)
{
    using enum ConsumableTrapType;
    // Only the round with the Snare packed can make use of the two reloads, and only there are
    // they spent when the battle ends. In the others both must still be waiting.
    for (const ConsumableTrapType packed : {Count, Repair, Snare})
    {
        Player().Game.UnlockConsumableTrap(packed);
        Player().Stage.SetCurrentConsumableDeck({packed, Count});
        Player().Game.AccumulatedReloadStacks = 2;
        BattleFixture battle(Corridor);
        GameManager& rules = battle.Rule();
        rules.StartBattle();
        EXPECT_EQ(rules.FreeConsumableUses(Snare), packed == Snare ? 2 : 0);
        rules.FinishGame(false);
        EXPECT_EQ(Player().Game.Gift().Reloads, packed == Snare ? 0 : 2);
    }
}

// 30 % of the tracks and 100 % of a boost are 130 %, not 160 %.
TEST_F(Endings, TheBruteTrackIsOneShareAmongOthers)
{
    Player().Game.SelectedAnimaTrack = AnimaTrackType::Brute;
    BattleFixture battle(Corridor);
    GameManager& rules = battle.Rule();
    Trap& spike = battle.Build(TrapType::Spike, {5, 1});
    const float plain = spike.ModifiedDamage();
    // Adds 100 %, so the spike does twice its plain damage before the track gives anything.
    spike.Strengthen({.Damage = 1});
    rules.StartBattle();
    KillStreakController& streak = rules.KillStreak();
    const KillStreakData::LevelData& first = streak.Track()->LevelDatas.front();
    ASSERT_EQ(first.StatBonuses.front().StatType, StatType::TrapDamage);
    for (int i = 0; i < first.RequiredKills; ++i)
        streak.OnUnitDead(UnitType::Peasant);
    // Shares are added before they multiply. With a plain damage of 10 and a track bonus of 0.3
    // that makes 10 * 2.3 = 23; multiplied one after the other they would make 26.
    EXPECT_NEAR(spike.ModifiedDamage(), plain * (2 + first.StatBonuses.front().Amount), 0.01f);
    streak.SelectTrack(AnimaTrackType::Greed);
    // Another track takes the bonus away at once and leaves the boost alone, which is 20 in the
    // same example.
    EXPECT_NEAR(spike.ModifiedDamage(), plain * 2, 0.01f);
}
