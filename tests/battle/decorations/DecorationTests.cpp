/*
 * Plays short battles around breakable, clickable and spawning decorations and checks what they
 * leave behind: blocked ground, units, gold, records and the outcome. Each test builds its own
 * BattleFixture from rows of characters, installs what it needs, lets simulated time pass with
 * Wait and then damages or clicks things. Ref handles turn false once their object is gone, which
 * is how destruction is proved. The tests that change UserProfile put that shared state back at
 * their end, because later tests in the same process would see it.
 */
#include "DecorationFixture.h"
#include "battle/decorations/Clutter.h"
#include "battle/decorations/Decoration_Totem.h"
#include "battle/level/LevelCheck.h"
#include "battle/scenery/FieldScenery.h"
#include "battle/scenery/FloorShadows.h"
#include "data/Creatures.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/TiledSprite.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/framework/input/IBattleView.h"

#include <limits>

// Rows are listed from top to bottom while Cell counts them upwards from 0, so the row with A and
// 9 is row 2. The free floor spans columns 1 to 10 and rows 1 to 4; row 0 is the bottom wall in
// which the wall totems hang.
static const std::vector<std::string> Yard = {"111111111111", "100000000001", "100000000001",
                                              "A00000000009", "100000000001", "111111111111"};

// The blast must reach the second barrel one column on and the peasant one row up, but not the
// peasant six columns away. No Wait follows the damage, so the whole chain has to finish inside
// that one Damage call.
TEST(Barrel, HurtsAllAroundAndSetsOffTheNextOne)
{
    BattleFixture battle(Yard);
    auto& first = Put(battle, "ExplosiveBarrel", {4, 2});
    // Held as Ref, as are the two peasants, because they are asked about after they may have been
    // destroyed; first is not touched again after its blow.
    const Ref<Decoration_Destroyable> second = &Put(battle, "ExplosiveBarrel", {5, 2});
    const Ref<Unit> near = &battle.Spawn(UnitType::Peasant, {4, 3});
    const Ref<Unit> far = &battle.Spawn(UnitType::Peasant, {10, 2});
    battle.Wait(0.1f);
    first.Hittable().Damage({.Damage = 1000});
    EXPECT_FALSE(second);
    EXPECT_FALSE(near);
    EXPECT_TRUE(far);
    EXPECT_TRUE(battle.At({4, 2}).IsPassable());
}

// Follows one tomb from whole to rubble to nothing. Its ground can be walked on while the rubble
// still crumbles, but floor traps have to wait until that is over.
TEST(Tomb, ReleasesItsTroopAndFreesItsGround)
{
    BattleFixture battle(Yard);
    DecorationData data;
    data.UnitType = UnitType::Warrior;
    data.SpawnerUnitCount = 4;
    // Four units 0.3 s apart need 0.9 s from the first to the last, so the 2 s waited after the
    // blow leave room for all of them.
    data.SpawnerInterval = 0.3f;
    data.FloatProperty = 4; // three levels more
    data.HitPoints = 5000;
    auto& tomb = Put(battle, "Tomb", {5, 4}, data);
    const FloorShadows& shadows = battle.Place->Add<FieldScenery>(*Field::Instance()).Shadows();
    battle.Wait(0.1f);
    // The tomb covers columns 5 and 6, so {7, 3} is the floor just right of it, where its shadow
    // falls.
    EXPECT_GE(shadows.IndexAt({7, 3}), 0);
    EXPECT_EQ(tomb.MaxHP(), 5000);
    // The cell given to Put is the upper left one of a 2 by 2 block: the tomb extends one column
    // to the right and one row down.
    constexpr Cell Ground[] = {{5, 4}, {6, 4}, {5, 3}, {6, 3}};
    for (Cell cell : Ground)
        EXPECT_FALSE(battle.At(cell).IsPassable());
    tomb.Hittable().Damage({.Damage = 10000});
    battle.Wait(2);
    EXPECT_EQ(Units::EnemyCount(), 4);
    // FloatProperty 4 puts the troop three above the base level, which counts as 0 here, hence 3.
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        EXPECT_EQ(unit->Level(), 3);
    for (Cell cell : Ground)
    {
        EXPECT_TRUE(battle.At(cell).IsPassable());
        EXPECT_FALSE(battle.At(cell).IsFloorTrapInstallable()) << "it still crumbles";
    }
    // Makes five seconds since the blow: at two the rubble must still bar floor traps, at five no
    // longer.
    battle.Wait(3);
    for (Cell cell : Ground)
        EXPECT_TRUE(battle.At(cell).IsFloorTrapInstallable());
    EXPECT_EQ(shadows.IndexAt({7, 3}), TileMap::Nothing) << "a ruin is flat";
}

// Late stages are easier in a run than in the campaign.
TEST(Tomb, TellsTheLevelAtWhichItsTroopComes)
{
    // The run is part of the profile, so a profile has to exist before anything below reaches into
    // it.
    UserProfile::InitForTitle();
    RoguelikeRun& run = UserProfile::Instance()->Stage.Run;
    run.StageInfos.resize(1);
    for (const bool isInRun : {false, true})
    {
        run.IsOn = isInRun;
        FieldData level = LevelOf(Yard);
        level.EnemyBaseLevel = 39;
        BattleFixture battle(level);
        DecorationData data;
        data.UnitType = UnitType::Warrior;
        data.SpawnerInterval = 0.3f;
        data.FloatProperty = 3; // two levels more
        auto& tomb = Put(battle, "Tomb", {5, 4}, data);
        // In the campaign the base of 39 and the two levels of FloatProperty 3 add up to 41; in a
        // run the same level and the same tomb must give 3.
        const int expected = isInRun ? 3 : 41;
        battle.Wait(0.1f);
        // Read while the tomb still stands, then compared with the unit that really comes out, so
        // that the promise and the deed are held to the same number.
        const std::string told = tomb.GetTopPanelStat1String();
        EXPECT_NE(told.find(std::to_string(expected)), told.npos) << told;
        tomb.Hittable().Damage({.Damage = 100'000});
        battle.Wait(1);
        // SpawnerUnitCount is left at its default, with which a single unit comes. The ASSERT also
        // guards front() below, which needs a list that isn't empty.
        ASSERT_EQ(Units::EnemyCount(), 1);
        EXPECT_EQ(Units::All(SideType::Enemy).front()->Level(), expected);
    }
    UserProfile::Close();
}

// The tomb counts waves from 1 and on across the victory: two of the level and the second endless
// one make 4. CurrentWave counts from 0 and begins anew in the endless part, so the same wave is 1
// there.
TEST(Tomb, OpensInTheWaveThatItTellsAlsoAfterAVictory)
{
    BattleFixture battle(Yard);
    GameManager& manager = battle.RuleWaves({{}, {}});
    DecorationData data;
    data.IntProperty = 4; // the second one after both
    const auto& tomb = Put(battle, "Tomb", {5, 4}, data);
    manager.StartBattle();
    // Bounded at 100 s, so that a battle without an end fails at the ASSERT below instead of
    // hanging the test.
    for (int i = 0; i < 100 && !manager.IsOver(); ++i)
        battle.Wait(1);
    ASSERT_EQ(manager.State(), BattleState::Won);
    manager.StartEndless();
    battle.Wait(1);
    EXPECT_FALSE(tomb.IsDead());
    manager.RushToWave();
    battle.Wait(10);
    ASSERT_EQ(SpawnManager::Instance()->CurrentWave(), 1);
    EXPECT_TRUE(tomb.IsDead());
    manager.FinishGame(false); // the next battle has its end again
}

TEST(Totem, StrengthensWhoPassesUntilItBreaks)
{
    BattleFixture battle(Yard);
    DecorationData data;
    data.TotemType = TotemType::Emboldening;
    auto& totem = Put(battle, "Totem", {5, 3}, data);
    Unit& warrior = battle.Spawn(UnitType::Warrior, {5, 2});
    // Taken before any time passes, so the totem can't have worked on him yet.
    const float before = warrior.MaxHP();
    battle.Wait(0.8f);
    EXPECT_GT(warrior.MaxHP(), before);
    totem.Hittable().Damage({.Damage = 10000});
    // No Wait since the blow: other than a tomb, a broken totem gives its ground back to feet and
    // floor traps at once.
    EXPECT_FALSE(totem.IsActivated());
    EXPECT_TRUE(battle.At({5, 3}).IsPassable());
    EXPECT_TRUE(battle.At({5, 3}).IsFloorTrapInstallable());
}

// The end of a battle doesn't wait for it, and nothing stays blocked for whoever goes on.
namespace
{
// A battle view without a camera. It remembers only whether it was last sent to look at a place or
// called back, which is what the vault's opening is judged by.
struct Watcher : Component, IBattleView
{
    void ShakeCamera(float, float) override {}
    Object& ParentOfTexts() const override { return GetObject(); }
    Vec2 FieldToInterface(Vec2 place) const override { return place; }
    Vec2 RealPosition() const override { return {}; }
    void LookAt(Vec2) override { IsAway = true; }
    void ComeBack() override { IsAway = false; }

    bool IsAway = false;
};
} // namespace

// The opening is a scene that takes time. What the vault held counts as found while the scene
// still runs, with the ground blocked and the view away. Taking the last life ends the battle in
// the middle of it, and within 0.2 s the ground must be free, the vault gone and the view back.
TEST(Vault, KeepsSomethingForWhoeverBreaksItAndIsOpenWhenTheBattleEnds)
{
    UserProfile::InitForTitle();
    BattleFixture battle(Yard);
    auto& watcher = battle.TheWorld.Battle().AddChild("Watcher").Add<Watcher>();
    // Has to be set before the blow, since the opening moves the view through this shared pointer.
    IBattleView::Present = &watcher;
    GameManager& manager = battle.Rule();
    DecorationData data;
    data.IntProperty = 20;
    data.UnlockContent = "Frost";
    auto& vault = Put(battle, "Vault", {5, 4}, data);
    manager.StartBattle();
    battle.Wait(0.1f);
    vault.Hittable().Damage({.Damage = 10000});
    EXPECT_EQ(vault.GetTopPanelCooldownString(), "0") << "however hard the last blow was";
    battle.Wait(0.5f);
    EXPECT_TRUE(manager.Found(GameManager::Find::Consumable).contains("Frost"));
    // {6, 3} isn't the cell the vault was put on but the one diagonally below it, so blocking and
    // freeing are checked beyond its own cell.
    EXPECT_FALSE(battle.At({6, 3}).IsPassable()) << "it is still opening";
    EXPECT_TRUE(watcher.IsAway);
    manager.SetLife(0);
    battle.Wait(0.2f);
    EXPECT_TRUE(battle.At({6, 3}).IsPassable());
    EXPECT_FALSE(battle.At({6, 3}).InstalledDecoration());
    EXPECT_FALSE(watcher.IsAway);
    UserProfile::InitForTitle(); // as others found it
}

// Where vaults or tombs are to be destroyed, or a treasure to be kept.
TEST(Missions, SpeakOfNothingThatCameDuringTheBattle)
{
    // The inner block ends the battle before the selection is reset, so the battle never loses its
    // stage while it lives.
    UserProfile::SelectedStageData = *DataManager::GetStageData("Respite");
    {
        BattleFixture battle(Yard);
        const GameManager& manager = battle.Rule();
        // Install without data is how something arrives in the course of a battle, while Put hands
        // over a record as a level does. That difference decides which of the two counts.
        Decoration* things[] = {Decoration::Install("WallTotem", battle.At({4, 0})),
                                &Put<Decoration>(battle, "Treasure", {4, 2})};
        battle.Wait(0.1f);
        for (int destroyed = 0; Decoration * thing : things)
        {
            // The postfix increment compares first and adds afterwards: 0 is expected once the
            // wall totem is broken and 1 once the treasure is, so only the treasure is counted.
            dynamic_cast<Decoration_Destroyable*>(thing)->Hittable().Damage({.Damage = 10000});
            EXPECT_EQ(manager.Record.DecorationsDestroyed, destroyed++);
        }
    }
    UserProfile::SelectedStageData.reset();
}

// One that a wave brings is of any kind.
TEST(WallTotem, HangsInTheWallAndLeavesItWhole)
{
    BattleFixture battle(Yard);
    std::set<TotemType> kinds;
    // Columns 1 to 10 leave out the corners. Without data each totem settles on a kind by itself,
    // and at least three kinds must turn up among the ten.
    for (int column = 1; column < 11; ++column)
        kinds.insert(dynamic_cast<Decoration_Totem&>(
                         *Decoration::Install("WallTotem", battle.At({column, 0})))
                         .Kind());
    EXPECT_GT(kinds.size(), 2U);
    battle.Wait(0.1f);
    auto& totem = dynamic_cast<Decoration_Destroyable&>(*battle.At({4, 0}).InstalledDecoration());
    totem.Hittable().Damage({.Damage = 10000});
    battle.Wait(0.1f);
    // The cell remains wall and so stays impassable even with nothing installed in it, whereas the
    // cell of a totem on the floor opens.
    EXPECT_FALSE(battle.At({4, 0}).IsPassable());
    EXPECT_FALSE(battle.At({4, 0}).InstalledDecoration());
}

// The one on the floor has to rest between two pulses.
TEST(WallTotem, LeavesNoGapInImmortality)
{
    for (const bool isInWall : {true, false})
    {
        BattleFixture battle(Yard);
        DecorationData data;
        data.Type = isInWall ? "WallTotem" : "Totem";
        data.TotemType = TotemType::Immortality;
        // The warrior in row 1 stands right between both places, so either totem is exactly one
        // cell away from him.
        const Cell place = {5, isInWall ? 0 : 2};
        Decoration::Install(data.Type, battle.At(place), data);
        Unit& warrior = battle.Spawn(UnitType::Warrior, {5, 1});
        // Far longer than the 6 s of the test, so that he doesn't walk out of the totem's reach
        // and spoil the count.
        warrior.ApplyStun(100, {});
        // Leaves time for a first pulse, so that the wait for it isn't taken for a gap.
        battle.Wait(1);
        int mortal = 0;
        for (int i = 0; i < 100; ++i)
        {
            battle.Wait(0.05f);
            // Adds 0 or 1: the number of samples without the buff, out of 100 taken every 0.05 s
            // over 5 s.
            mortal += !warrior.HasBuff(BuffType::Immortality);
        }
        // Compares two truths: in the wall there must be no mortal sample, on the floor there must
        // be at least one.
        EXPECT_EQ(mortal == 0, isInWall);
    }
}

TEST(Door, LetsNobodyThroughUntilItBreaks)
{
    BattleFixture battle({"11111111", "11111111", "A0040009", "11111111"});
    // This door comes from the 4 in column 3 of the level text and not from Put, so it has to be
    // searched for among the decorations.
    auto* door = Field::Instance()->ParentOfDecorations().GetInChildren<Decoration_Destroyable>();
    ASSERT_TRUE(door);
    const Ref<Unit> alive = &battle.Spawn(UnitType::HeavyArmor, {1, 1});
    for (int i = 0; i < 3; ++i) // who pushes from behind must not keep him from striking
        battle.Spawn(UnitType::HeavyArmor, {1, 1});
    battle.Wait(6);
    ASSERT_TRUE(alive);
    EXPECT_LT(alive->Position().X, door->Position().X);
    EXPECT_LT(door->HP(), door->MaxHP()) << "they knock, with axes";
    door->Hittable().Damage({.Damage = 10000});
    battle.Wait(4);
    // Passes if he is beyond the door's column or has gone altogether. The Ref is tested first, so
    // that no position is asked of a unit that no longer exists.
    EXPECT_FALSE(alive && alive->Position().X < 4 * TileSize);
}

// Both doors stand in the only corridor and nothing else opens them. The one leak can be recorded
// only if the warrior breaks the first and then also the one behind it.
TEST(Door, IsBrokenByHandAlsoBehindAnotherOne)
{
    BattleFixture battle({"1111111111", "A000440009", "1111111111"});
    GameManager& manager = battle.Rule({{0, UnitType::Warrior, 0}});
    manager.StartBattle();
    battle.Wait(120);
    EXPECT_EQ(manager.Record.Leaks, 1);
}

// The corridor is one row high, so a lengthwise door can be reached only at its narrow end. One
// such door and two in a row must both give way; that the warrior is gone is taken as his having
// got through.
TEST(Door, FallsAlsoToWhoComesToItsEnd)
{
    for (const char* corridor : {"A00^0009", "A00^^009"}) // which stands lengthwise there
    {
        BattleFixture battle({"11111111", corridor, "11111111"});
        const Ref<Unit> who = &battle.Spawn(UnitType::Warrior, {1, 1});
        battle.Wait(90);
        EXPECT_FALSE(who) << corridor;
    }
}

TEST(UnitGroup, StandsThereAtOnceIfItIsThePlayersAndElseWaitsForTheBattle)
{
    BattleFixture battle(Yard);
    GameManager& manager = battle.Rule();
    DecorationData data;
    data.Count = 3;
    // Skeletons are the player's and warriors the enemy's. One group of three therefore stands
    // there before the start, and two groups make six afterwards.
    data.UnitType = UnitType::Skeleton;
    Put<Decoration>(battle, "UnitGroup", {3, 4}, data);
    // Put takes the record by value, so changing it here doesn't touch the group already placed.
    data.UnitType = UnitType::Warrior;
    Put<Decoration>(battle, "UnitGroup", {8, 3}, data);
    Put<Decoration>(battle, "UnitGroup", {8, 1}, data);
    battle.Wait(5);
    EXPECT_EQ(Units::All(SideType::Player).size(), 3u);
    EXPECT_EQ(Units::All(SideType::Enemy).size(), 0u);
    // Stands on the very cell from which the last group is still to come; all six must appear
    // nevertheless and live on.
    battle.Build(TrapType::Barricade, {8, 1});
    manager.StartBattle();
    battle.Wait(0.1f);
    EXPECT_EQ(Units::All(SideType::Enemy).size(), 6u);
    battle.Wait(1);
    EXPECT_EQ(Units::All(SideType::Enemy).size(), 6u) << "nobody was built in";
}

TEST(Bridge, CarriesWhoeverWalksUntilItBreaks)
{
    BattleFixture battle({"1111111", "A002009", "1111111"});
    Tile& pit = battle.At({3, 1});
    const Ref<Decoration> bridge = Decoration::Install("Bridge", pit);
    battle.Wait(0.1f);
    EXPECT_TRUE(pit.IsPassable());
    EXPECT_FALSE(pit.IsFloorTrapInstallable()) << "it carries people, not machines";
    const Ref<Unit> warrior = &battle.Spawn(UnitType::Warrior, {3, 1});
    battle.Wait(0.2f);
    ASSERT_TRUE(warrior);
    EXPECT_FALSE(warrior->IsFalling());
    // Without any push the blast can't throw the warrior aside, so he goes down only because the
    // bridge under him is gone.
    Blast{.Range = 0.2f, .Damage = 200, .LeastPush = 0, .MostPush = 0}.Burst(pit.Position() +
                                                                             Vec2{0.3f, 0});
    EXPECT_FALSE(bridge);
    battle.Wait(2);
    EXPECT_TRUE(pit.IsHole);
    EXPECT_FALSE(warrior);
}

TEST(Treasure, PaysAsLongAsItStands)
{
    BattleFixture battle(Yard);
    GameManager& manager = battle.Rule();
    auto& treasure = Put(battle, "Treasure", {5, 3});
    battle.Wait(2);
    // Read after the two idle seconds, so only what is paid once the battle runs enters the sum.
    const float before = manager.Gold();
    manager.StartBattle();
    battle.Wait(2.2f);
    EXPECT_FLOAT_EQ(manager.Gold(), before + 10);
    treasure.Hittable().Damage({.Damage = 10000});
    // Read after the blow, so the next 3 s show nothing but regular income, which has to be none.
    const float after = manager.Gold();
    battle.Wait(3);
    EXPECT_FLOAT_EQ(manager.Gold(), after);
}

// Levels come from outside: an interval that is missing must not flood the battle.
TEST(Nest, TakesItsTimeWhateverTheLevelSays)
{
    BattleFixture battle(Yard);
    GameManager& manager = battle.Rule();
    // The record is empty, so the nest needs an interval of its own: three units in 3.5 s, about
    // one a second.
    Put(battle, "Spawner", {5, 3});
    manager.StartBattle();
    battle.Wait(3.5f);
    EXPECT_EQ(Units::EnemyCount(), 3);
}

// Who has beaten all waves is told what he still has to do, and not before nests alone keep him
// from winning.
TEST(Nest, PointsToItselfOnceOnlyItsBroodIsLeft)
{
    // Collects the place of each notice whatever its kind, so an unexpected one would show up as
    // well.
    struct Pointers : Component, BattleScreen
    {
        void ShowNotice(Notice, Vec2 place, float) override { Places.push_back(place); }
        std::vector<Vec2> Places;
    };
    BattleFixture battle(Yard);
    GameManager& manager = battle.RuleWaves({{{0, UnitType::Peasant, 0}}, {}}, 5);
    auto& pointers = battle.Place->Add<Pointers>();
    Battle::Instance()->AddScreen(pointers);
    auto& nest = Put(battle, "Spawner", {5, 3});
    manager.StartBattle();
    const Ref<Unit> last = &battle.Spawn(UnitType::HeavyArmor, {4, 3});
    // Keeps him in the yard as the somebody else on whose account the nest must not be pointed at
    // yet.
    last->ApplyStun(100, {});
    battle.Wait(8);
    EXPECT_TRUE(SpawnManager::Instance()->IsSpawnFinished());
    EXPECT_TRUE(pointers.Places.empty()) << "somebody else is there";
    // ComesForEver marks the nest's own brood. It is spared, so that afterwards only the nest and
    // its brood are left.
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        if (!unit->ComesForEver)
            unit->Dead(UnitDeathReason::Damage);
    battle.Wait(1);
    EXPECT_TRUE(pointers.Places.empty()) << "its brood may go any moment";
    // The notice has to come between one and two seconds after the others have died, and comparing
    // with a list of one element also rules out a second notice.
    battle.Wait(1);
    EXPECT_EQ(pointers.Places, std::vector{nest.Position()});
    nest.Hittable().Damage({.Damage = 1e6f});
    battle.Wait(3);
    EXPECT_EQ(pointers.Places.size(), 1u);
}

// Somebody stands where no machine reaches him. Who can't break a nest, or breaks what bars
// nobody's way, would wait for ever.
TEST(Decorations, DontHoldUpTheEnd)
{
    for (const std::string thing : {"Spawner", "Tomb", "Totem", "Treasure"})
    {
        BattleFixture battle(Yard);
        GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
        auto& object = Put(battle, thing.c_str(), {5, 4});
        manager.StartBattle();
        Unit& cornered = battle.Spawn(UnitType::HeavyArmor, {2, 2});
        // Outlasts the loop, so he stays in his corner alive and the battle has to be won in spite
        // of him.
        cornered.ApplyStun(1000, {});
        for (int seconds = 0; seconds < 100 && !manager.IsOver(); ++seconds)
        {
            battle.Wait(1);
            Battle::NoteActivity(Battle::Activity::Traps); // machines are at work
            // Each blow takes 1/200 of full health, so even 100 of them leave half and the object
            // still stands at the end. The nest isn't struck at all.
            if (thing != "Spawner")
                object.Hittable().Damage({.Damage = object.MaxHP() / 200});
            // A copy, because the blows may kill and so change the list of units. Each Ref is
            // checked again, since one death may have taken another unit along.
            const std::vector<Ref<Unit>> all = Units::All(SideType::Enemy);
            for (const Ref<Unit>& unit : all)
                if (unit && unit.Get() != &cornered)
                    unit->Damage({.Damage = 1000});
        }
        EXPECT_EQ(manager.State(), BattleState::Won) << thing;
        EXPECT_FALSE(object.IsDead());
    }
}

TEST(Den, LearnsForGoldAndNeverFloodsTheBattle)
{
    BattleFixture battle(Yard);
    GameManager& manager = battle.Rule();
    DecorationData data;
    data.UnitType = UnitType::Skeleton;
    data.SpawnerInterval = 4;
    Decoration& den = Put<Decoration>(battle, "MonsterDen", {5, 3}, data);
    auto& seller = dynamic_cast<ISeller&>(den);
    manager.AddGold(2000, GoldChangeReason::Cheat);
    // The three lessons cost 900 of the 2000 gold, so it isn't lack of money that stops the fourth
    // purchase. A negative price means that nothing is left to buy.
    for (int price : {150, 300, 450})
    {
        EXPECT_EQ(seller.PriceOf(0), price);
        EXPECT_TRUE(manager.BuyFrom(seller, 0));
    }
    EXPECT_LT(seller.PriceOf(0), 0);
    EXPECT_FALSE(manager.BuyFrom(seller, 0));
    manager.StartBattle();
    battle.Wait(2.1f);
    const std::vector<Ref<Unit>> guards = Units::All(SideType::Player);
    // An ASSERT, since the loop below reads guards[0].
    ASSERT_EQ(guards.size(), 4U);
    for (std::size_t i = 1; i < guards.size(); ++i) // they wait side by side
        EXPECT_GT(Distance(guards[i]->Position(), guards[0]->Position()), 0.01f);
}

TEST(Outpost, RisesUnderTwoAndIsFinishedInOneLongStep)
{
    BattleFixture battle(Yard);
    auto& outpost = Put<Decoration>(battle, "Outpost", {5, 3});
    battle.Spawn(UnitType::Dummy, {5, 2});
    // Longer than the 5.2 s that suffice for two, so it is the missing second one and not the time
    // that keeps the outpost down.
    battle.Wait(6);
    EXPECT_FALSE(outpost.IsActivated());
    EXPECT_FALSE(battle.At({5, 2}).IsConquered);
    battle.Spawn(UnitType::Dummy, {5, 4});
    battle.Wait(5.2f);
    EXPECT_TRUE(outpost.IsActivated());
    EXPECT_TRUE(battle.At({5, 2}).IsConquered);
    EXPECT_FALSE(battle.At({10, 2}).IsConquered);
}

TEST(Obelisk, DrinksFromThoseWhoDieNearIt)
{
    BattleFixture battle(Yard);
    DecorationData data;
    // Two deaths are needed. The one at {9, 3} is too far away, the one at {3, 2} is the first and
    // the one at {4, 3} the second.
    data.IntProperty = 2;
    auto& obelisk = Put<Decoration>(battle, "ThirstingObelisk", {3, 3}, data);
    const auto kill = [&](Cell cell) {
        Unit& unit = battle.Spawn(UnitType::Peasant, cell);
        // Lets the obelisk take notice of the unit before it dies.
        battle.Wait(0.4f);
        unit.Dead(UnitDeathReason::Damage);
    };
    kill({9, 3});
    kill({3, 2});
    EXPECT_FALSE(obelisk.IsActivated());
    // Is beside the obelisk at the moment it is activated and dies only afterwards.
    Unit& late = battle.Spawn(UnitType::Dummy, {4, 3});
    kill({4, 3});
    EXPECT_TRUE(obelisk.IsActivated());

    // Who was beside it then is free to die elsewhere.
    battle.Wait(0.5f);
    // Each beam shows as a TiledSprite below the obelisk, so an unchanged number means that the
    // late death drew none.
    const auto beams = [&] { return obelisk.GetObject().GetAllInChildren<TiledSprite>().size(); };
    const std::size_t seen = beams();
    late.Dead(UnitDeathReason::Damage);
    EXPECT_EQ(beams(), seen);
}

TEST(Clutter, BreaksUnderWhoeverWalksThere)
{
    BattleFixture battle(Yard);
    const Template& prefab = *Template::Find("Clutter");
    // Clutter is spawned at a position and not installed on the tile, so the cell stays passable.
    const Ref<Clutter> lying = prefab.SpawnAt<Clutter>(battle.At({3, 2}).Position(),
                                                       Field::Instance()->ParentOfDecorations());
    battle.Wait(0.1f);
    EXPECT_TRUE(lying);
    EXPECT_TRUE(battle.At({3, 2}).IsPassable());
    // Starts one column to the left in the row that leads from A to 9, so his way takes him over
    // the clutter.
    battle.Spawn(UnitType::Peasant, {2, 2});
    battle.Wait(1.5f);
    EXPECT_FALSE(lying);
}

TEST(Clutter, IsBlownToPiecesByWhatBurstsBesideIt)
{
    BattleFixture battle(Yard);
    const Template& prefab = *Template::Find("Clutter");
    const auto lay = [&](Cell cell) {
        return Ref<Clutter>(prefab.SpawnAt<Clutter>(battle.At(cell).Position(),
                                                    Field::Instance()->ParentOfDecorations()));
    };
    const Ref<Clutter> near = lay({3, 2}), far = lay({8, 2});
    battle.Wait(0.1f);
    // Burst tells how many it has hit. Clutter breaks from it without being counted, and the
    // default range has to reach one column but not four.
    EXPECT_EQ(Blast{.Damage = 5}.Burst(battle.At({4, 2}).Position()), 0) << "it is nobody";
    EXPECT_FALSE(near);
    EXPECT_TRUE(far);
}

// Whatever somebody draws, and however senseless its numbers are.
TEST(Decorations, StandWhereverALevelPutsThem)
{
    // A free floor cell, two opposite corners and one cell in each side wall.
    constexpr Cell Places[] = {{5, 2}, {0, 0}, {0, 3}, {11, 3}, {11, 5}};
    constexpr std::string_view Prefix = "Decoration_";
    // Goes by the names of the templates, so a new decoration is tried here without being listed.
    for (const std::string& name : Template::Names())
    {
        if (!name.starts_with(Prefix))
            continue;
        for (const int number : {0, -1, std::numeric_limits<int>::max()})
        {
            FieldData level = LevelOf(Yard, {{"A", "9"}});
            auto& things = level.Decorations.emplace();
            for (const Cell place : Places)
            {
                DecorationData& thing = things.emplace_back();
                thing.Type = name.substr(Prefix.size());
                thing.Row = place.Row;
                thing.Col = place.Column;
                thing.Rotation = thing.Count = thing.IntProperty = thing.SpawnerUnitCount =
                    thing.TargetCol = thing.SpawnerRouteIndex = number;
                // As a float the largest int becomes 2147483648, one more than an int can hold, so
                // converting it back needs a limit.
                thing.FloatProperty = thing.SpawnerInterval = static_cast<float>(number);
                thing.StringProperty = thing.UnlockContent = "nothing";
            }
            // Puts the name and the number into each failure below; without it nobody could tell
            // which of the many passes failed.
            SCOPED_TRACE(name + " " + std::to_string(number));
            // Comes before the level is moved into the fixture, as it must not be read after that.
            CheckLevel(level);
            BattleFixture battle(std::move(level));
            battle.Rule().StartBattle();
            battle.Spawn(UnitType::Peasant, {1, 3});
            battle.Wait(1);
            // A place may have refused the decoration or hold something of another type; the cast
            // gives null then and the place is passed over.
            for (const Cell place : Places)
                if (auto* thing = dynamic_cast<Decoration*>(battle.At(place).InstalledDecoration()))
                    thing->OnClick();
            battle.Wait(1);
        }
    }
}
