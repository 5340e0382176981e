/*
 * Lets a lair grow by rooms in a running battle and checks that field, units, traps, torches and
 * scenery agree afterwards. A growth has a fixed course: Open takes the entrance away and offers
 * candidates, Draw and Foresee tell what one of them would bring, and either Choose builds it or
 * Cancel restores the old ground. The first tests drive this by hand on a GrowingBattle. Those on
 * BattleOfRun leave it to the waves, where a screen answers as the player would and the moment of
 * asking is what counts.
 */
#include "../BattleFixture.h"

#include "battle/expansion/LairGrowth.h"
#include "battle/lighting/Decoration_Torch.h"
#include "battle/scenery/FieldBatcher.h"
#include "battle/scenery/FieldScenery.h"
#include "battle/scenery/Gate.h"
#include "data/Creatures.h"
#include "data/stages/StageData.h"
#include "profile/UserProfile.h"

#include <algorithm>

namespace
{
// Seeds a new Random on each call, so that the same seed gives the same dungeon again.
// GrowingBattle relies on it.
RoguelikeMapBuilder LairOf(int seed)
{
    Random random(seed);
    return RoguelikeMapBuilder::BuildInitialDungeon(random);
}

struct GrowingBattle : BattleFixture
{
    // The lair is built twice from one seed: first drawn as the field of the battle, then handed
    // to LairGrowth. With different seeds the growth would plan for another ground than the one
    // that stands. The base comes first, as Place exists only after it.
    explicit GrowingBattle(int seed)
        : BattleFixture(LairOf(seed).Draw(LevelOf({"1"}))),
          Growth(Place->Add<LairGrowth>(LairOf(seed), seed))
    {}

    Field& Ground() const { return *Field::Instance(); }
    // Dart stands here for whatever hangs on walls, Spike for what lies on the floor. The list is
    // a snapshot: once something is built or the lair grows, it has to be asked for again.
    std::vector<Tile*> Free(bool isWall) const
    {
        const TrapData& kind = *DataManager::GetTrapData(isWall ? TrapType::Dart : TrapType::Spike);
        std::vector<Tile*> free;
        for (Tile* tile : Ground().Tiles())
            if (tile->IsTrapBuildAvailable(kind))
                free.push_back(tile);
        return free;
    }
    // Sorted by row and then column, so that two lists can be compared whatever the order of the
    // children. Two things in one cell remain two entries, which keeps the size a true count.
    template <class T> std::vector<Cell> PlacesOf() const
    {
        std::vector<Cell> places;
        for (const T* thing : Ground().GetObject().GetAllInChildren<T>())
            places.push_back(PathfindingLibrary::CellOf(thing->Position()));
        std::ranges::sort(places, {}, [](Cell cell) { return std::pair(cell.Row, cell.Column); });
        return places;
    }
    void ExpectNobodyInRock() const
    {
        for (const auto& unit : Units::All(SideType::All))
            EXPECT_TRUE(Ground().GetTile(unit->Position())->IsUnitPassable(unit->IsFlying()))
                << NameOf(unit->GetType());
    }

    LairGrowth& Growth;
};
} // namespace

// The parameter is the speed of the world: the growth has to hold at normal and at fourfold speed.
class GrowingAtSpeed : public testing::TestWithParam<int>
{};
INSTANTIATE_TEST_SUITE_P(LairGrowth, GrowingAtSpeed, testing::Values(1, 4));

TEST_P(GrowingAtSpeed, KeepsEverybodyAliveThroughTenGrowths)
{
    GrowingBattle battle(4);
    battle.TheWorld.Speed = GetParam();
    Random random(4);
    for (int growth = 0; growth < 10; ++growth)
    {
        SCOPED_TRACE(growth);
        // Read anew in each round and before Open, which leaves no start points behind.
        Tile& gate = static_cast<Tile&>(*battle.Ground().StartPoints()[0]);
        std::vector<Ref<Unit>> present;
        for (int i = 0; i < 3; ++i)
            present.push_back(&battle.Spawn(UnitType::HeavyArmor, gate.GetCell()));
        // Five spikes and five darts a round. The free tiles are collected again for each one, as
        // the trap before has taken a place.
        for (bool isWall : {false, true})
            for (int i = 0; i < 5; ++i)
                battle.Build(isWall ? TrapType::Dart : TrapType::Spike,
                             random.Item(battle.Free(isWall))->GetCell());
        ASSERT_TRUE(battle.Growth.Open());
        EXPECT_TRUE(battle.Ground().StartPoints().empty());
        battle.Wait(0.1f);
        battle.ExpectNobodyInRock();

        const LairGrowth::Candidate& room = battle.Growth.Options()[0].Candidates[0];
        // Plan and steps are copied before the choice. The room is a mere reference into the
        // options of the open growth and is not touched after Choose.
        const std::vector<std::string> drawn = battle.Growth.Draw(room).Field;
        const int steps = battle.Growth.Foresee(room).StepsThen;
        EXPECT_GT(steps, 0);
        ASSERT_TRUE(battle.Growth.Choose(room));
        EXPECT_FALSE(battle.Growth.IsOpen());
        EXPECT_EQ(battle.Ground().GetFieldData().Field, drawn) << "not what was shown";
        battle.Wait(0.5f);
        battle.ExpectNobodyInRock();
        for (const auto& unit : present)
            EXPECT_TRUE(unit && !unit->IsDead());

        EXPECT_EQ(battle.Ground().GetRouteInfo(0)->StartingPoints.size(), 2u);
        EXPECT_FALSE(battle.Ground().Paths().IsAllRoutesBlocked());
        // Torches are counted twice, by the tiles that hold them and as objects below the field.
        // An object whose tile was rebuilt and forgot it would make the second count larger.
        std::size_t torches = 0;
        for (const Tile* tile : battle.Ground().Tiles())
            if (dynamic_cast<const Decoration_Torch*>(tile->InstalledDecoration()))
            {
                ++torches;
                EXPECT_EQ(tile->GetType(), TileType::Floor);
            }
        EXPECT_EQ(battle.PlacesOf<Decoration_Torch>().size(), torches) << "one hangs in the air";
        // Walls turn into floor as rooms are added. A dart trap left on such a tile, or another
        // trap now inside a wall, shows up here.
        Traps::ForEach([](const Trap& trap) {
            EXPECT_EQ(trap.ParentTile().IsWall(), trap.GetType() == TrapType::Dart);
        });
        for (const auto& unit : present) // the next ones come alone
            unit->GetObject().Destroy();
    }
}

TEST(LairGrowth, LeavesNothingBehindWhenItIsCancelled)
{
    GrowingBattle battle(7);
    battle.Place->Add<FieldScenery>(battle.Ground());
    battle.Wait(0.1f);
    // Copies, not references, since the field itself changes as soon as the growth opens.
    const auto ground = battle.Ground().GetFieldData().Field;
    const auto torches = battle.PlacesOf<Decoration_Torch>();
    const auto gates = battle.PlacesOf<Gate>();
    EXPECT_EQ(gates.size(), 1u);

    ASSERT_TRUE(battle.Growth.Open());
    battle.Wait(0.1f);
    EXPECT_TRUE(battle.PlacesOf<Gate>().empty());
    EXPECT_NE(battle.Ground().GetFieldData().Field, ground);
    // Choose goes by identity, not by content: a caller has to pass the very candidate from
    // Options(). A refusal leaves the growth open, so that a proper choice or Cancel can still
    // follow.
    const LairGrowth::Candidate unknown = battle.Growth.Options()[0].Candidates[0];
    EXPECT_FALSE(battle.Growth.Choose(unknown)) << "a copy was never offered";
    EXPECT_TRUE(battle.Growth.IsOpen());

    battle.Growth.Cancel();
    battle.Wait(0.1f);
    EXPECT_FALSE(battle.Growth.IsOpen());
    EXPECT_EQ(battle.Ground().GetFieldData().Field, ground);
    EXPECT_EQ(battle.PlacesOf<Decoration_Torch>(), torches);
    EXPECT_EQ(battle.PlacesOf<Gate>(), gates);
    battle.Growth.Cancel(); // there is nothing left to do
    EXPECT_EQ(battle.Ground().GetFieldData().Field, ground);
}

TEST(LairGrowth, RefundsWhatStoodAtTheEntrance)
{
    GrowingBattle battle(9);
    GameManager& manager = battle.Rule();
    const Tile& gate = static_cast<Tile&>(*battle.Ground().StartPoints()[0]);
    // Looks for the free floor tile nearest to the gate, where the growth is sure to need the
    // ground. Of two equally near the first one stays.
    Tile* place = nullptr;
    for (Tile* tile : battle.Free(false))
        if (!place || Distance(tile->Position(), gate.Position()) <
                          Distance(place->Position(), gate.Position()))
            place = tile;
    const Ref<Trap> trap = Traps::Install(*place, TrapType::Spike, Facing::Down, {.Price = 120});
    battle.Wait(0.1f);
    // Read after the trap was installed, so that the difference is the refund alone: the full 120
    // which the trap was given as its price.
    const float gold = manager.Gold();
    ASSERT_TRUE(battle.Growth.Open());
    EXPECT_FALSE(trap);
    EXPECT_EQ(manager.Gold(), gold + 120);
    EXPECT_EQ(Traps::Count(TrapType::Spike), 0);
}

// Takes the first room that it is offered.
class Chooser : public Component, public BattleScreen
{
public:
    bool ChoosesRooms() const override { return true; }
    void OnLairOpened() override
    {
        ++Growths;
        // Counted before the choice, so that it tells how many enemies were left at the moment of
        // asking.
        EnemiesThen = Units::EnemyCount();
        LairGrowth& lair = *LairGrowth::Instance();
        EXPECT_TRUE(lair.Choose(lair.Options()[0].Candidates[0]));
    }
    int Growths = 0, EnemiesThen = 0;
};

// Four waves of one each, after the third of which the lair grows.
struct BattleOfRun : GrowingBattle
{
    BattleOfRun() : GrowingBattle(4), Player(Place->AddChild("Chooser").Add<Chooser>())
    {
        // The mode has to be set and the screen added before the battle starts, so that the first
        // wave already runs under them.
        UserProfile::SelectedStageData.emplace().IsRoguelikeExpansionMode = true;
        Battle::Instance()->AddScreen(Player);
        RuleWaves(std::vector(4, std::vector{SpawnData(0, UnitType::HeavyArmor, 0)}), 1)
            .StartBattle();
    }
    // The selected stage is static; left in place, it would turn the battles of later tests into
    // runs as well.
    ~BattleOfRun() { UserProfile::SelectedStageData.reset(); }

    Chooser& Player;
};

TEST(LairGrowth, ForetellsTheWayThroughBarricades)
{
    GrowingBattle battle(4);
    ASSERT_TRUE(battle.Growth.Open());
    const LairGrowth::Candidate& room = battle.Growth.Options()[0].Candidates[0];
    // The steps of the open way are noted first and the growth is cancelled, so that the
    // barricades are built on the old ground with its entrance.
    const int steps = battle.Growth.Foresee(room).StepsThen;
    battle.Growth.Cancel();
    for (const Tile* tile : battle.Free(false))
        battle.Build(TrapType::Barricade, tile->GetCell());
    ASSERT_TRUE(battle.Growth.Open());
    const auto prospect = battle.Growth.Foresee(battle.Growth.Options()[0].Candidates[0]);
    // Barricades on all free floor tiles must not make the way count as closed, and they can only
    // lengthen it, never shorten it.
    EXPECT_GT(prospect.StepsNow, 0);
    EXPECT_GE(prospect.StepsThen, steps);
}

TEST(LairGrowth, WaitsForTheLastOfItsWave)
{
    BattleOfRun battle;
    const auto currentWave = [] { return SpawnManager::Instance()->CurrentWave(); };
    // Waves count from zero, so 2 is the third. The limit of 100 rounds, 50 s in all, ends the
    // loop if the wave never comes.
    for (int i = 0; i < 100 && currentWave() < 2; ++i)
        battle.Wait(0.5f);
    battle.Wait(4);
    EXPECT_EQ(currentWave(), 2) << "the third wave is still there";
    EXPECT_EQ(battle.Player.Growths, 0);
    EXPECT_FALSE(GameManager::Instance()->RushToWave()) << "as the bell is hidden";
    for (const auto& unit : Units::All(SideType::Enemy))
        unit->Dead(UnitDeathReason::Damage);
    battle.Wait(6);
    EXPECT_EQ(battle.Player.Growths, 1);
    EXPECT_EQ(battle.Player.EnemiesThen, 0);
    EXPECT_EQ(currentWave(), 3);
    EXPECT_EQ(GameManager::Instance()->Record.WavesRushed, 0);
}

TEST(LairGrowth, AsksNobodyWhoLosesInTheDark)
{
    // Life runs out at two different moments between the death of the last enemy and the question.
    // Each takes a fresh battle, since a lost one cannot go on.
    for (const float seconds : {1.6f, 2.2f})
    {
        BattleOfRun battle;
        battle.Wait(8);
        ASSERT_EQ(SpawnManager::Instance()->CurrentWave(), 2);
        for (const auto& unit : Units::All(SideType::Enemy))
            unit->Dead(UnitDeathReason::Damage);
        battle.Wait(seconds);
        GameManager::Instance()->SetLife(0);
        battle.Wait(2);
        EXPECT_EQ(battle.Player.Growths, 0) << seconds;
    }
}

TEST(LairGrowth, WaitsForNobodyWhoIsStuck)
{
    BattleOfRun battle;
    battle.Wait(8);
    const auto present = Units::All(SideType::Enemy);
    ASSERT_FALSE(present.empty());
    for (const auto& unit : present)
        unit->ApplyStun(1e6f, {});
    // The loss of 0.1 HP a second counts as progress and keeps the growth waiting, though nobody
    // moves. One unit is enough for all; over 120 s it loses 12 HP.
    for (int second = 0; second < 120; ++second) // in which they get somewhere
    {
        battle.Wait(1);
        present.front()->SetHP(present.front()->HP() - 0.1f);
    }
    EXPECT_EQ(battle.Player.Growths, 0);
    // Now nothing changes any more, so the growth gives up waiting and comes while the stunned are
    // still on the field.
    battle.Wait(100);
    EXPECT_EQ(battle.Player.Growths, 1);
    EXPECT_EQ(battle.Player.EnemiesThen, static_cast<int>(present.size()));
}

// A battle without end has ten growths. After the last one, or without room, nobody waits any more.
TEST(LairGrowth, IsToldForEveryWaveThatBringsOne)
{
    GrowingBattle battle(4);
    battle.Rule();
    SpawnManager& spawner = *SpawnManager::Instance();
    spawner.InitEndless();
    std::vector<int> told;
    // GrowsLair counts from zero, the list from one: wave 2 is told as 3. Sixty waves are asked,
    // twice as many as needed, to see that nothing follows the 30th.
    for (int wave = 0; wave < 60; ++wave)
        if (spawner.GrowsLair(wave))
            told.push_back(wave + 1);
    EXPECT_EQ(told, (std::vector{3, 6, 9, 12, 15, 18, 21, 24, 27, 30}));
    // Open itself ends the loop by failing once the lair cannot grow. Then wave 2, which was told
    // above, no longer brings a growth.
    while (battle.Growth.Open())
        ASSERT_TRUE(battle.Growth.Choose(battle.Growth.Options()[0].Candidates[0]));
    EXPECT_FALSE(battle.Growth.CanGrow());
    EXPECT_FALSE(spawner.GrowsLair(2));
}

// Shown over the field while it is thought of, and gone without a trace.
TEST(LairGrowth, ShowsAPlanJustAsItWillStand)
{
    GrowingBattle battle(11);
    auto& scenery = battle.Place->Add<FieldScenery>(battle.Ground());
    ASSERT_TRUE(battle.Growth.Open());
    battle.Wait(0.1f);
    // Lists the pieces tile by tile as text, so that a changed sprite, a shifted piece or a
    // different order makes two looks unequal.
    const auto look = [&] {
        std::vector<std::string> pieces;
        for (const Tile* tile : battle.Ground().Tiles())
            for (const auto& piece : scenery.Batcher().PiecesAt(tile->GetCell()))
                pieces.push_back(fmt::format("{} {}", piece.Sprite.Id(), piece.Matrix.Origin.X));
        return pieces;
    };
    const auto before = look();
    const LairGrowth::Candidate& room = battle.Growth.Options()[0].Candidates[0];
    // Both callbacks answer alike for all cells, so that nothing but the plan itself can make a
    // difference.
    scenery.ShowPlan(
        battle.Growth.Draw(room), [](Cell) { return Color{}; }, [](Cell) { return true; });
    const auto planned = look();
    EXPECT_NE(planned, before);
    scenery.HidePlan();
    // Hiding has to bring back the look of the open growth, not that of the field before it was
    // opened.
    EXPECT_EQ(look(), before);
    ASSERT_TRUE(battle.Growth.Choose(room));
    battle.Wait(0.1f);
    EXPECT_EQ(look(), planned);
}
