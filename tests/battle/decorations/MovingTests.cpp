// What slides, rolls and runs through the dungeon.
#include "../Halls.h"
#include "DecorationFixture.h"
#include "battle/decorations/homes/Decoration_CryptBeamTarget.h"
#include "battle/decorations/platforms/MovingPlatform.h"
#include "battle/traps/Traps.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "data/Creatures.h"
#include "engine/sprites/particles/ParticleSystem.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

using PathfindingLibrary::CellOf;
using PathfindingLibrary::CentreOf;

// The cell is the lower left one: two rows of terrain put at {5, 1} lie on rows 1 and 2. The steps
// are relative moves, not places, and are split into columns and rows, so both route lists always
// have the same length.
static MovingPlatformData Sliding(std::vector<std::string> terrain, Cell at,
                                  const std::vector<Cell>& steps)
{
    MovingPlatformData data;
    data.Terrain = std::move(terrain);
    data.Col = at.Column;
    data.Row = at.Row;
    data.MoveSpeed = 0.64f;
    // A platform that has arrived stays there for the rest of a short test. Who wants to see it
    // return has to wait beyond 100 s or set a shorter time.
    data.StopTime = 100;
    for (Cell step : steps)
    {
        data.RouteH.push_back(step.Column);
        data.RouteV.push_back(step.Row);
    }
    return data;
}

// Hides what is below until the player has 5000 gold.
static MovingPlatformData OpenedByGold(std::vector<std::string> terrain, Cell at)
{
    // Without steps it stays where it is. The tests open it by adding 9000 gold, well above the
    // threshold.
    MovingPlatformData data = Sliding(std::move(terrain), at, {});
    data.CoverObjectsBelow = true;
    data.UncoverConditions = {
        {.EventCondition = InGameEventData::EventConditionType::GoldGreaterOrEqual, .Value = 5000}};
    return data;
}

// Puts exactly one platform into the level, which is what First relies on.
static FieldData LevelWith(std::vector<std::string> rows, MovingPlatformData platform)
{
    FieldData level = LevelOf(std::move(rows));
    level.MovingPlatformDatas = {std::move(platform)};
    return level;
}

// May be called only while a platform exists: front() of an empty list is undefined, and a fake
// wall is taken off the list once it has opened.
static MovingPlatform& First()
{
    return dynamic_cast<MovingPlatform&>(*Field::Instance()->MovingPlatforms().front());
}

TEST(MovingWall, KeepsAStubbornBarricadeWaiting)
{
    BattleFixture battle(LevelWith(SmallHall, Sliding({"1", "1"}, {5, 1}, {{0, 1}})));
    Trap& barricade = battle.Build(TrapType::Barricade, {5, 3});
    // Asks for the current tier each time, so the three traits go in as successive tiers with the
    // choices 0, 0 and 1.
    for (int stubbornness : {0, 0, 1})
        barricade.AddTrait(barricade.TraitTier() + 1, stubbornness, 0);
    // By now the wall has gone from rows 1 and 2 to rows 2 and 3 and rests on the barricade, which
    // must live on as a BarricadeSpawner. After 120 s the rest of 100 s is over and the barricade
    // can stand up again.
    battle.Wait(60);
    EXPECT_EQ(Traps::Count(TrapType::BarricadeSpawner), 1) << "the wall stands on it";
    EXPECT_EQ(Traps::Count(TrapType::Barricade), 0);
    battle.Wait(60); // it has gone back
    EXPECT_EQ(Traps::Count(TrapType::Barricade), 1);
}

TEST(MovingWall, CostsNobodyABarricadeBeforeTheBattle)
{
    BattleFixture battle(LevelWith(SmallHall, Sliding({"1", "1"}, {5, 1}, {{0, 1}})));
    GameManager& manager = battle.Rule();
    // With none for free, the barricade has to be paid for in gold.
    manager.SetFreeTrapCount(TrapType::Barricade, 0);
    manager.AddGold(1000, GoldChangeReason::Cheat);
    // Read before the purchase, so the equal sum at the end means that the whole price came back.
    const int gold = manager.WholeGold();
    Trap* barricade = manager.InstallTrap(battle.At({5, 3}), TrapType::Barricade);
    ASSERT_TRUE(barricade);
    for (int tier : {1, 2, 3}) // it would even stand up again
        barricade->AddTrait(tier, 1, 0);
    // The battle isn't started, so the wall crushes the barricade during the preparations. Then it
    // must neither cost anything nor be noted as built.
    battle.Wait(60);
    EXPECT_EQ(Traps::Count(TrapType::Barricade), 0);
    EXPECT_EQ(manager.WholeGold(), gold);
    EXPECT_FALSE(manager.Record.HasBuiltBarricade);
}

TEST(MovingWall, ClosesTheWayAndBreaksBarricades)
{
    // Across the whole hall but one row; it goes up and closes that.
    BattleFixture battle(LevelWith(SmallHall, Sliding({"1", "1"}, {5, 1}, {{0, 1}})));
    battle.Build(TrapType::Barricade, {5, 3});
    battle.Wait(0.1f);
    const Field& field = *Field::Instance();
    // All routes may count as blocked only as long as the barricade stands; the wall alone must
    // leave a way.
    EXPECT_FALSE(field.Paths().IsAllRoutesBlocked() && !battle.At({5, 3}).HasBarricade());
    battle.Wait(2);
    EXPECT_FALSE(battle.At({5, 3}).HasBarricade());
    const auto& covered = First().OverlappedTiles();
    // Compared as sets, so the order in which the covered tiles are listed doesn't matter. One
    // step up from rows 1 and 2 gives 2 and 3.
    EXPECT_EQ(std::set({covered.front().Row, covered.back().Row}), std::set({2, 3}));
    EXPECT_FALSE(field.Paths().IsAllRoutesBlocked()) << "they go round below it";
    // The neighbours on both sides and the row that the wall has left must not be taken for part
    // of it.
    for (Cell beside : {Cell{4, 2}, Cell{6, 2}, Cell{5, 1}})
        EXPECT_FALSE(field.GetMovingTile(CentreOf(beside)));
    EXPECT_TRUE(field.GetMovingTile(CentreOf(Cell{5, 2})));
}

TEST(MovingWall, LeavesATrapBelowItToBeSold)
{
    BattleFixture battle(LevelWith(SmallHall, Sliding({"1"}, {5, 1}, {{0, 1}})));
    const Vec2 middle = CentreOf(Cell{5, 2});
    battle.Wait(2);
    EXPECT_TRUE(Field::Instance()->GetTopTile(middle)->IsWall());
    // Built on the ground that the wall covers. From now on GetTopTile has to prefer this tile to
    // the wall, or nobody could pick the trap in order to sell it.
    Trap& trap = battle.Build(TrapType::Spike, {5, 2});
    EXPECT_EQ(Field::Instance()->GetTopTile(middle), &trap.ParentTile());
}

TEST(MovingWall, PushesPeopleAlongAndCrushesThemAgainstWalls)
{
    BattleFixture battle(LevelWith(
        SmallHall, Sliding({"1"}, {2, 2}, {{1, 0}, {1, 0}, {1, 0}, {1, 0}, {1, 0}, {1, 0}})));
    // Six steps from column 2 end in column 8. With rock there, whoever is pushed along the row is
    // caught between it and the platform.
    Field::Instance()->ChangeTile(battle.At({8, 2}), TileType::Wall);
    const Ref<Unit> pushed = &battle.Spawn(UnitType::Dummy, {4, 2});
    // One row beside the track, to show that the wall takes along only who is in its way.
    const Ref<Unit> beside = &battle.Spawn(UnitType::Dummy, {4, 3});
    battle.Wait(1.5f);
    ASSERT_TRUE(pushed);
    // More than half a tile from the middle of the platform means in front of it, not inside it.
    EXPECT_GT(pushed->Position().X, First().Position().X + GameConstants::TileHalfSize);
    battle.Wait(4);
    EXPECT_FALSE(pushed);
    EXPECT_TRUE(beside);
}

// The pit is in column 6. The platform starts in column 2 and ends in column 7, so the dummy from
// column 4 is shoved over the edge on the way.
TEST(MovingWall, PushesPeopleIntoPits)
{
    const std::vector<std::string> edge = {"1111111111", "A000002009", "1111111111"};
    BattleFixture battle(
        LevelWith(edge, Sliding({"1"}, {2, 1}, {{1, 0}, {1, 0}, {1, 0}, {1, 0}, {1, 0}})));
    const Ref<Unit> pushed = &battle.Spawn(UnitType::Dummy, {4, 1});
    battle.Wait(4);
    EXPECT_FALSE(pushed);
}

// Where they gather the player has chosen: they wait until the wall has gone back.
TEST(MovingWall, LetsNobodyBeSummonedIntoIt)
{
    MovingPlatformData wall = Sliding({"1"}, {5, 1}, {{0, 1}, {0, 1}});
    // Within 2 s the wall reaches {5, 3}, the place where the gate is to send its people, and
    // rests there for 20 s. At 17 s it is still there and nobody may have come; at 32 s it has
    // left and both are there.
    wall.StopTime = 20;
    BattleFixture battle(LevelWith(SmallHall, wall));
    battle.Wait(2);
    Trap& gate = battle.Build(TrapType::Spawner_Demon, {5, 4});
    const Vec2 place = battle.At({5, 3}).Position();
    gate.OnClickAction(place);
    battle.Wait(15);
    EXPECT_EQ(gate.GetStat(TrapCommonStatKey::Summon), 0);
    // Waiting must not shift the place that the player chose.
    EXPECT_EQ(gate.RallyPoint(), place);
    battle.Wait(15);
    EXPECT_EQ(Units::All(SideType::Player).size(), 2u);
}

TEST(MovingWall, CarriesAGateThatSendsPeopleOutBesideIt)
{
    BattleFixture battle(LevelWith(SmallHall, Sliding({"1"}, {5, 2}, {})));
    // GetTile takes a cell counted from the platform's own corner, not from that of the field, so
    // the gate rides on the platform.
    Trap& gate =
        *Traps::Install(*First().GetTile({0, 0}), TrapType::Spawner_Demon, Facing::Down, {});
    // The cell asked about is covered by the platform itself, so the nearest suitable one has to
    // lie beside it. It may be null, hence the ASSERT.
    const Tile* beside = Field::Instance()->FindNearestSuitableUnitSummonTile({5, 2});
    ASSERT_TRUE(beside);
    gate.OnClickAction(beside->Position());
    battle.Wait(20);
    EXPECT_EQ(Units::All(SideType::Player).size(), 2u);
}

TEST(MovingWall, HasTheChampionComeBackBesideIt)
{
    const std::vector<std::string> yard = {"111111111", "1A0000001", "100000001",
                                           "100090001", "100000001", "111111111"};
    for (const std::vector<std::string>& terrain :
         {std::vector<std::string>{"1"}, {"111", "111", "111"}}) // also over the portal
    {
        // The small one lies on {5, 2}, right beside the portal at {4, 2}. The large one covers
        // columns 3 to 5 and rows 1 to 3, with the portal in its middle.
        const bool isLarge = terrain.size() > 1;
        BattleFixture battle(
            LevelWith(yard, Sliding(terrain, isLarge ? Cell{3, 1} : Cell{5, 2}, {})));
        GameManager& manager = battle.Rule();
        manager.InitHeroicUnit(UnitType::Heroic_Fisherman, {});
        battle.Wait(2);
        ASSERT_TRUE(manager.Hero()) << isLarge;
        // It isn't enough that the champion comes back; the cell on which he stands must not be
        // covered.
        EXPECT_TRUE(Field::Instance()->HasRoom(CellOf(manager.Hero()->Position())));
    }
}

// Whoever comes into being where he was sent, where somebody died or where a den opens.
TEST(MovingWall, LeavesRoomForWhoeverAppearsBelowIt)
{
    // Lies on exactly the four cells on which people appear below, and never moves away. Everyone
    // has to be put elsewhere.
    BattleFixture battle(LevelWith(SmallHall, Sliding({"11", "11"}, {4, 1}, {})));
    std::vector<Ref<Unit>> all;
    for (const Cell cell : {Cell{4, 1}, Cell{5, 1}, Cell{4, 2}, Cell{5, 2}})
        all.emplace_back(&battle.Spawn(UnitType::Dummy, cell));
    battle.Wait(2);
    for (const Ref<Unit>& unit : all)
    {
        ASSERT_TRUE(unit);
        EXPECT_TRUE(Field::Instance()->HasRoom(CellOf(unit->Position())));
    }
}

// The pit fills columns 2 to 6. Six steps from column 1 end in column 7, on firm ground again.
TEST(MovingFloor, CarriesPeopleAndMachinesOverAPit)
{
    const std::vector<std::string> pit = {"1111111111", "A022222009", "1111111111"};
    MovingPlatformData platform =
        Sliding({"0"}, {1, 1}, {{1, 0}, {1, 0}, {1, 0}, {1, 0}, {1, 0}, {1, 0}});
    FieldData level = LevelWith(pit, platform);
    // Row and Col count within the field that FieldIndex names, which is the platform here, so the
    // spike is found on its tile {0, 0}.
    level.PrebuiltTrapDatas = {{.Row = 0, .Col = 0, .FieldIndex = 1, .Type = TrapType::Spike}};
    BattleFixture battle(std::move(level));
    auto* spike = dynamic_cast<Trap*>(First().GetTile({0, 0})->InstalledTrap());
    ASSERT_TRUE(spike);
    const Ref<Unit> rider = &battle.Spawn(UnitType::Dummy, {1, 1});
    battle.Wait(2);
    ASSERT_TRUE(rider);
    EXPECT_FALSE(rider->IsFalling());
    // The ground below the rider is still a hole, so only the platform keeps him from falling.
    EXPECT_TRUE(battle.At(PathfindingLibrary::CellOf(rider->Position())).IsHole);
    // The spike has to move along with its tile instead of staying where it was built.
    EXPECT_NEAR(spike->Position().X, First().Position().X, 1e-4f);
    battle.Wait(3);
    ASSERT_TRUE(rider);
    EXPECT_EQ(PathfindingLibrary::CellOf(rider->Position()), (Cell{7, 1}));
}

TEST(MovingFloor, CountsAsNeighboursOnlyWhoRideAlong)
{
    BattleFixture battle(LevelWith(SmallHall, Sliding({"00"}, {4, 2}, {})));
    // The spike on the ground lies right above the platform's left tile at {4, 2}, and yet it must
    // not count as that tile's neighbour, for the platform may leave it behind.
    battle.Build(TrapType::Spike, {4, 3});
    MovingTile &one = *First().GetTile({0, 0}), &other = *First().GetTile({1, 0});
    EXPECT_TRUE(Field::IsLoneWolf(one));
    // The right tile rides along with the left one, so a trap on it does count.
    Traps::Install(other, TrapType::Spike, Facing::Down, {});
    EXPECT_FALSE(Field::IsLoneWolf(one));
    // On the ground itself the rule is as usual: the spike at {4, 3} is right beside this cell.
    EXPECT_FALSE(Field::IsLoneWolf(battle.At({5, 3})));
}

TEST(WallButton, StartsWhatIsBesideItAndBearsOnlySoManyPresses)
{
    MovingPlatformData platform = Sliding({"1"}, {2, 3}, {{0, -1}});
    // Without a press the platform has to stay at {2, 3}, which the first 2 s prove. Pressed, it
    // goes one row down to {2, 2}.
    platform.IsManuallyActivated = true;
    platform.StopAtFinalCheckpoint = true;
    BattleFixture battle(LevelWith(SmallHall, platform));
    DecorationData data;
    // Two presses are granted. The refused one between them uses up none, so the second accepted
    // one is the last and the button disappears with it.
    data.IntProperty = 2;
    data.FloatProperty = 1;
    const Ref<Decoration> button = &Put<Decoration>(battle, "WallButton", {2, 4}, data);
    battle.Wait(2);
    EXPECT_EQ(First().OverlappedTiles().front(), (Cell{2, 3}));
    EXPECT_TRUE(button->OnClick());
    EXPECT_FALSE(button->OnClick()) << "it is pressed already";
    battle.Wait(2);
    EXPECT_EQ(First().OverlappedTiles().front(), (Cell{2, 2}));
    EXPECT_TRUE(button->OnClick());
    EXPECT_FALSE(button);
}

TEST(FakeWall, HidesWhatIsBelowUntilItsTimeHasCome)
{
    // Covers columns 4 to 6 and rows 2 and 3, and with them all four cells of the vault, whose
    // upper left one is {5, 3}.
    FieldData level = LevelWith(SmallHall, OpenedByGold({"111", "111"}, {4, 2}));
    DecorationData vault;
    vault.Type = "Vault";
    vault.Col = 5;
    vault.Row = 3;
    vault.IntProperty = 100;
    level.Decorations = {vault};
    BattleFixture battle(std::move(level));
    GameManager& manager = battle.Rule();
    // The tile still knows its decoration while it is hidden; it is only the object that has been
    // switched off.
    Object& hidden = battle.At({5, 3}).InstalledDecoration()->GetDecorationObject();
    battle.Wait(0.5f);
    EXPECT_FALSE(hidden.IsActive());
    EXPECT_TRUE(Field::Instance()->IsCoveredWithFakeWall({4, 2}));
    EXPECT_TRUE(Field::Instance()->IsBlocked({5, 3}).ByFour) << "as it would be in rock";
    manager.StartBattle();
    Traps::Install(*First().GetTile({1, 0}), TrapType::Dart, Facing::Down, {.Price = 900});
    // Saving is wise as long as a wall still waits for gold, and no longer once it has opened.
    EXPECT_TRUE(manager.IsSavingWise());
    // Read after the trap is in place, so the wall's opening has to add the 900 recorded as its
    // price to the 9000 given here.
    const int before = manager.WholeGold();
    manager.AddGold(9000, GoldChangeReason::Cheat);
    battle.Wait(1);
    EXPECT_EQ(manager.WholeGold(), before + 9000 + 900) << "all that he had paid";
    EXPECT_TRUE(hidden.IsActive());
    EXPECT_TRUE(Field::Instance()->MovingPlatforms().empty());
    EXPECT_FALSE(manager.IsSavingWise());
}

TEST(FakeWall, SetsFreeWhoeverHasWaitedBehindIt)
{
    FieldData level = LevelWith(SmallHall, OpenedByGold({"111"}, {4, 2}));
    DecorationData group;
    group.Type = "UnitGroup";
    group.Col = 5;
    group.Row = 2;
    group.Count = 3;
    group.UnitType = UnitType::Skeleton;
    level.Decorations = {group};
    BattleFixture battle(std::move(level));
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    battle.Wait(0.5f);
    // The player's groups otherwise stand there even before the battle. Behind the wall they have
    // to wait, although the battle is running.
    EXPECT_TRUE(Units::All(SideType::Player).empty());
    manager.AddGold(9000, GoldChangeReason::Cheat);
    battle.Wait(2);
    const auto freed = Units::All(SideType::Player);
    ASSERT_EQ(freed.size(), 3u);
    // Asks where they came into being, since in 2 s they may have walked away from there.
    for (const Ref<Unit>& unit : freed)
        EXPECT_EQ(CellOf(unit->SpawnedPosition), (Cell{5, 2}));
}

TEST(FakeWall, TakesAlongWhatNobodyCanSell)
{
    BattleFixture battle(LevelWith(SmallHall, OpenedByGold({"1"}, {5, 4})));
    GameManager& manager = battle.Rule();
    const Ref<Trap> trap =
        Traps::Install(*First().GetTile({0, 0}), TrapType::Dart, Facing::Down, {});
    // It can't be turned into gold when the wall goes, so it has to be destroyed together with the
    // tile it stands on.
    trap->IsSellable = false;
    manager.StartBattle();
    manager.AddGold(9000, GoldChangeReason::Cheat);
    battle.Wait(1);
    EXPECT_TRUE(Field::Instance()->MovingPlatforms().empty());
    EXPECT_FALSE(trap);
}

TEST(FakeWall, TakesAlongThePictureOfWhatWasUsedOnIt)
{
    BattleFixture battle(LevelWith(SmallHall, OpenedByGold({"1"}, {5, 4})));
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    manager.SetConsumableSkill(0, ConsumableTrapType::Boost);
    TileBase& tile = *First().GetTile({0, 0});
    Traps::Install(tile, TrapType::Dart, Facing::Down, {});
    ASSERT_TRUE(manager.UseConsumable(0, tile));
    const Ref<ConsumableTrap> shown = battle.Place->GetInChildren<ConsumableTrap>();
    ASSERT_TRUE(shown);
    manager.AddGold(9000, GoldChangeReason::Cheat);
    // Looks soon after the wall has gone. A picture that outlived it would still refer to a tile
    // that no longer exists.
    battle.Wait(0.56f);
    EXPECT_TRUE(Field::Instance()->MovingPlatforms().empty());
    EXPECT_FALSE(shown) << "it would ask for its tile";
}

TEST(FakeWall, PaysForWhatIsBuiltWhileItFades)
{
    BattleFixture battle(LevelWith(SmallHall, OpenedByGold({"1"}, {5, 4})));
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    manager.AddGold(9000, GoldChangeReason::Cheat);
    // The wall is fading by now but still on the list, so First can find it and a trap can be put
    // on it.
    battle.Wait(0.2f);
    const int before = manager.WholeGold();
    const Ref<Trap> trap =
        Traps::Install(*First().GetTile({0, 0}), TrapType::Dart, Facing::Down, {.Price = 900});
    battle.Wait(1);
    EXPECT_TRUE(Field::Instance()->MovingPlatforms().empty());
    EXPECT_FALSE(trap);
    // The gold was read while the wall was already fading, so the 900 can only be the price of the
    // trap that came late.
    EXPECT_EQ(manager.WholeGold(), before + 900);
}

TEST(FakeWall, LetsTrapsShootOverTheRockBelow)
{
    MovingPlatformData platform = Sliding({"1"}, {5, 4}, {});
    platform.CoverObjectsBelow = true;
    platform.UncoverConditions.emplace_back();
    BattleFixture battle(LevelWith(SmallHall, platform));
    // Faces down towards {5, 2}, where the peasant stands two rows below. He idles there, so he
    // doesn't leave the line of fire.
    Trap& trap = *Traps::Install(*First().GetTile({0, 0}), TrapType::Harpoon, Facing::Down, {});
    battle.Spawn(UnitType::Peasant, {5, 2}).SetState(Unit::UnitState::Idle);
    // Looks every 0.02 s, for 4 s at most, and stops at the first harm done.
    for (int step = 0; step < 200 && trap.GetStat(TrapCommonStatKey::Damage) == 0; ++step)
        battle.Wait(0.02f);
    EXPECT_GT(trap.GetStat(TrapCommonStatKey::Damage), 0);
}

TEST(FakeWall, OpensWithFewLivesLeftAndNotWithNone)
{
    for (int lives : {5, 0})
    {
        MovingPlatformData platform = OpenedByGold({"1"}, {5, 4});
        platform.UncoverConditions = {
            {.EventCondition = InGameEventData::EventConditionType::LifeLessOrEqual, .Value = 10}};
        BattleFixture battle(LevelWith(SmallHall, platform));
        GameManager& manager = battle.Rule();
        struct Discoveries : Component, BattleScreen
        {
            void ShowMessage(Message kind, const std::string&, float) override
            {
                // The comparison adds 1 for a discovery and 0 for messages of other kinds.
                Count += kind == Message::Discovery;
            }
            int Count = 0;
        };
        auto& told = battle.Place->Add<Discoveries>();
        Battle::Instance()->AddScreen(told);
        manager.StartBattle();
        battle.Wait(0.1f);
        manager.SetLife(lives);
        battle.Wait(0.1f);
        // Becomes 1 for 5 lives and 0 for none. Both meet the condition of at most 10, but with no
        // life left the battle is over and nothing may be announced.
        EXPECT_EQ(told.Count, lives > 0);
    }
}

// A tomb crumbles for a while, but it is broken at once.
TEST(FakeWall, OpensAsSoonAsWhatItWatchesIsBroken)
{
    // Covers only {4, 2} and {5, 2}, so the tomb that it watches stands in the open.
    MovingPlatformData platform = Sliding({"11"}, {4, 2}, {});
    platform.CoverObjectsBelow = true;
    // Row and Col have to name the cell on which the tomb is put below, column 7 and row 3; that
    // is how the condition finds it.
    platform.UncoverConditions = {
        {.EventCondition = InGameEventData::EventConditionType::DecorationDestroyed,
         .Row = 3,
         .Col = 7}};
    BattleFixture battle(LevelWith(SmallHall, platform));
    GameManager& manager = battle.Rule();
    auto& tomb = Put(battle, "Tomb", {7, 3});
    manager.StartBattle();
    battle.Wait(1);
    EXPECT_FALSE(Field::Instance()->MovingPlatforms().empty());
    tomb.Hittable().Damage({.Damage = 10000});
    // The rubble of a tomb lies for more than 2 s, so a wall that waited for it to vanish would
    // still be there.
    battle.Wait(1);
    EXPECT_TRUE(Field::Instance()->MovingPlatforms().empty());
}

// Four steps a frame are what the highest speed makes of it.
TEST(MineCart, RamsEverybodyOnceAndBreaksInTheEnd)
{
    FieldData level = LevelOf({"11111111111", "16666666661", "A0000000009", "11111111111"});
    // With 100 s between two carts no second one comes in the 4 s watched, so a second hit could
    // only be by the same cart.
    level.Rails = {{.StartRow = 2, .StartCol = 1, .EndRow = 2, .EndCol = 9, .Interval = 100}};
    BattleFixture battle(std::move(level));
    const Ref<Unit> near = &battle.Spawn(UnitType::Golem, {4, 2});
    const Ref<Unit> far = &battle.Spawn(UnitType::Golem, {7, 2});
    const float before = near->HP();
    float least = before;
    int hits = 0;
    for (int i = 0; i < 200 && near; ++i)
    {
        battle.Wait(0.02f);
        // The lowest health so far is kept, so each further drop counts as a new hit. A cart that
        // hurt him in every step of its passage would give far more than one.
        if (near && near->HP() < least)
        {
            ++hits;
            least = near->HP();
        }
    }
    EXPECT_EQ(hits, 1);
    // Dead or wounded, either shows that the cart went on after the first golem.
    EXPECT_TRUE(!far || far->HP() < far->MaxHP());
}

TEST(MineCart, MakesNoSparksInAPause)
{
    // The rail runs along row 2 and then turns down column 6, so the pauses also fall into a bend.
    FieldData level = LevelOf({"11111111", "1A000091", "16666661", "11111161", "11111161"});
    level.Rails = {{.StartRow = 2, .StartCol = 0, .EndRow = 0, .EndCol = 6, .Interval = 1}};
    BattleFixture battle(std::move(level));
    battle.TheWorld.IsSeen = true;
    const auto sparks = [&] {
        std::size_t count = 0;
        for (const auto* system : battle.TheWorld.Battle().GetAllInChildren<ParticleSystem>())
            count += system->Particles().size();
        return count;
    };
    // Forty rounds of 0.2 s follow the carts for 8 s, with a pause at each stop.
    for (int i = 0; i < 40; ++i) // wherever one is
    {
        battle.Wait(0.2f);
        battle.TheWorld.Speed = 0;
        // A short step at standstill comes before the count, so that only what a pause itself
        // creates or removes can make a difference.
        battle.Wait(0.02f);
        const std::size_t before = sparks();
        battle.Wait(1);
        ASSERT_EQ(sparks(), before);
        battle.TheWorld.Speed = 1;
    }
}

TEST(Boulder, RollsOverPeopleAndBarricadesIntoThePit)
{
    // In the order of the columns: the boulder in 2, the peasant in 5, the barricade in 7 and the
    // pit in 9.
    BattleFixture battle({"111111111111", "A00000000209", "111111111111"});
    DecorationData data;
    data.Rotation = 270; // to the right
    const Ref<Decoration> boulder = &Put<Decoration>(battle, "Boulder", {2, 1}, data);
    battle.Build(TrapType::Barricade, {7, 1});
    const Ref<Unit> peasant = &battle.Spawn(UnitType::Peasant, {5, 1});
    battle.Wait(0.1f);
    EXPECT_FALSE(battle.At({2, 1}).IsPassable());
    EXPECT_TRUE(boulder->OnClick());
    // The decoration ends with the click itself. What rolls on is a separate object among the
    // shots, which has to be gone as well once the pit has swallowed it.
    EXPECT_FALSE(boulder);
    battle.Wait(3);
    EXPECT_TRUE(battle.At({2, 1}).IsPassable());
    EXPECT_FALSE(peasant);
    EXPECT_FALSE(battle.At({7, 1}).HasBarricade());
    battle.Wait(2);
    EXPECT_TRUE(Battle::Instance()->ParentOfShots().GetAllInChildren<VisualObject>().empty());
}

TEST(Boulder, RollsByItselfOnceItIsSeen)
{
    BattleFixture battle(LevelWith(SmallHall, OpenedByGold({"1"}, {5, 2})));
    GameManager& manager = battle.Rule();
    DecorationData data;
    data.FloatProperty = 2; // seconds
    const Ref<Decoration> hidden = &Put<Decoration>(battle, "Boulder", {5, 2}, data);
    const Ref<Decoration> seen = &Put<Decoration>(battle, "Boulder", {7, 2}, data);
    // Longer than the 2 s of both boulders. The visible one has rolled off, while for the covered
    // one the time must not have begun.
    battle.Wait(3);
    EXPECT_FALSE(seen);
    EXPECT_TRUE(hidden);
    manager.AddGold(9000, GoldChangeReason::Cheat);
    // One second after it was uncovered is too early; three are enough. This shows that the 2 s
    // count from the moment it is seen.
    battle.Wait(1);
    EXPECT_TRUE(hidden);
    battle.Wait(2);
    EXPECT_FALSE(hidden);
}

// Fast battles have several steps in a frame, and only one question where the pointer is.
TEST(Boulder, ShowsItsWayWhileOnePointsAtItHoweverFastTimeRuns)
{
    BattleFixture battle(SmallHall);
    auto& boulder = Put<Decoration>(battle, "Boulder", {2, 1});
    const Object& arrow = *boulder.GetObject().FindChild("Arrow");
    bool isPointedAt = false;
    // Reports the pointer once at the beginning of a frame, before any step of it.
    battle.TheWorld.FrameBeginning.Add(&boulder, [&] {
        if (isPointedAt)
            boulder.OnCursorOver();
    });
    // The longer frame holds several steps. If each of them took the arrow away, it would be
    // hidden again before that frame ended.
    for (const float frame : {0.02f, 0.08f})
    {
        isPointedAt = true;
        battle.TheWorld.Frame(frame);
        EXPECT_TRUE(arrow.IsSelfActive()) << frame;
        isPointedAt = false;
        battle.TheWorld.Frame(frame);
        EXPECT_FALSE(arrow.IsSelfActive()) << frame;
    }
}

TEST(Bison, ComeOutOfTheirCaveAndAsAHerdAtTheGong)
{
    FieldData level = LevelOf(SmallHall);
    level.Rails = {{.Type = RailType::Bison,
                    .StartRow = 1,
                    .StartCol = 1,
                    .EndRow = 1,
                    .EndCol = 8,
                    .Interval = 4}};
    BattleFixture battle(std::move(level));
    battle.Wait(0.5f);
    // Searches all sides, so the count doesn't depend on whose side the bison are.
    const auto countBison = [] {
        int count = 0;
        for (const Ref<Unit>& unit : Units::All(SideType::All))
            count += unit->GetType() == UnitType::Bison;
        return count;
    };
    EXPECT_EQ(countBison(), 1);
    // The test puts nothing there: it is the level that sets the gong at the start of the rail.
    auto& gong = dynamic_cast<Decoration&>(*battle.At({1, 1}).InstalledDecoration());
    EXPECT_TRUE(gong.OnClick());
    EXPECT_FALSE(gong.OnClick()) << "a struck one calls no more of them";
    battle.Wait(1.2f);
    // The one from before and those at 0, 0.5 and 1 s make four. The next regular one is due only
    // after 4 s and doesn't mix in.
    EXPECT_EQ(countBison(), 4) << "ten seconds of them, half a second apart";
}

TEST(Bison, LeaveOthersTheirWayWhereTheyHaveNone)
{
    BattleFixture battle(SmallHall);
    Put<Decoration>(battle, "BisonSpawner", {2, 3}).OnClick();
    // Outlasts the ten seconds in which a herd comes. There is no rail here for them to follow.
    battle.Wait(12);
    // Bison without a way must not switch off the flow field that others walk by.
    EXPECT_TRUE(Field::Instance()->Paths().GetFlowField(0)->Enabled);
}

TEST(Crypt, FreesWhomItHolds)
{
    BattleFixture battle({"111111111111", "100000000001", "100000000001", "100000000001",
                          "A00000000009", "100000000001", "111111111111"});
    DecorationData data;
    data.UnitType = UnitType::EnemySkeleton;
    data.SpawnerUnitCount = 1;
    data.SpawnerInterval = 0.2f;
    auto& crypt = Put(battle, "Crypt", {2, 5}, data);
    auto& seal = Put<Decoration_CryptBeamTarget>(battle, "CryptBeamTarget", {5, 5});
    const Ref<Decoration> stasis = &Put<Decoration>(battle, "NecromancerStasis", {7, 5});
    battle.Wait(1);
    EXPECT_TRUE(stasis);
    // Two columns to the right of and two rows below the cell on which the stasis was put, and
    // still its ground.
    EXPECT_FALSE(battle.At({9, 3}).IsPassable());
    // Sets off a chain that needs its time: within 3.5 s the seal is free, and only then does the
    // stasis dissolve, in another 5 s.
    crypt.Hittable().Damage({.Damage = 10000});
    battle.Wait(3.5f);
    EXPECT_TRUE(seal.IsFree());
    battle.Wait(5);
    EXPECT_FALSE(stasis);
    EXPECT_TRUE(battle.At({9, 3}).IsPassable());
}

TEST(Stasis, LetsWhoeverOpensItKeepTheHeroEvenIfTheBattleEndsMeanwhile)
{
    // The inner block ends the battle before the profile, to which it adds the hero, is replaced.
    UserProfile::InitForTitle();
    {
        BattleFixture battle(SmallHall);
        GameManager& manager = battle.Rule();
        auto& seal = Put<Decoration_CryptBeamTarget>(battle, "CryptBeamTarget", {2, 1});
        Put<Decoration>(battle, "NecromancerStasis", {4, 3});
        manager.StartBattle();
        // Starts the sequence directly, without a crypt. The battle is lost one second into it,
        // and the hero must be kept all the same.
        seal.PlayExplosionSequence();
        battle.Wait(1);
        manager.SetLife(0);
        battle.Wait(0.1f);
        EXPECT_TRUE(manager.IsOver());
        EXPECT_TRUE(UserProfile::Instance()->Stage.IsHeroUnlocked(UnitType::Heroic_Necromancer));
    }
    UserProfile::InitForTitle(); // as others found it
}
