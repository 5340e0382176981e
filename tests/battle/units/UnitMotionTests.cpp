/*
 * Plays short battles on maps drawn as strings and checks where units end up: at the portal, still
 * on their tile, or dead for another reason. A test builds a BattleFixture, spawns units or starts
 * a wave, lets time pass with Wait and then reads positions, states or what its Died handlers
 * counted. Rows are drawn from the top but counted from the bottom, so the last string is row 0
 * and {4, 1} lies in the string before it. The campaign test does the same on the stored levels.
 */
#include "../BattleFixture.h"

#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/grid/ProxyHittableObject.h"
#include "battle/level/LevelSource.h"
#include "data/Creatures.h"

#include <gtest/gtest.h>

#include <functional>
#include <set>

TEST(UnitMotion, BringsEveryoneRoundTheCornerToThePortal)
{
    // Walls close row 1 from column 2 to 4, so the way climbs column 1 to row 3 and comes down
    // column 5. The one unit sent must count as one leak.
    BattleFixture battle({"1111111", "1000001", "1011101", "A011109", "1111111"});
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.StartBattle();
    battle.Wait(20);
    EXPECT_EQ(manager.Record.Leaks, 1);
}

// Who has no way is told so by the corner of the field, which lies there.
TEST(UnitMotion, LeadsEveryoneThroughTheLowestAndLeftmostTile)
{
    // The only way from A at {0, 2} runs down to {0, 0} and along row 0, so nobody who takes that
    // corner for a refusal can leak.
    BattleFixture battle({"A111111", "0111111", "0000009"});
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.StartBattle();
    battle.Wait(20);
    EXPECT_EQ(manager.Record.Leaks, 1);
}

TEST(UnitMotion, LeadsEveryoneToHisOwnPortalBesideAnother)
{
    // Both routes start at A, and both portals stand in column 4: first with 9 right below 8, then
    // with a row between them.
    for (const std::vector<std::string>& rows :
         {std::vector<std::string>{"A00000000", "000333000", "000383000", "000393000", "000333000"},
          {"A00333000", "000383000", "000333000", "000393000", "000333000"}})
    {
        BattleFixture battle(LevelOf(rows, {{"A", "8"}, {"A", "9"}}));
        int arrived = 0;
        // Each tile of columns 0 and 8 gets two units, one for each route. For i = 7 that is
        // column 7 / 2 % 2 * 8 = 8, row 7 / 4 = 1 and route 7 % 2 = 1.
        for (int i = 0; i < 20; ++i)
            battle.Spawn(UnitType::Peasant, {i / 2 % 2 * 8, i / 4}, i % 2)
                .Died.Add(&battle.TheWorld.Battle(), [&](Unit&, UnitDeathReason reason) {
                    arrived += reason == UnitDeathReason::EnterPortal;
                });
        battle.Wait(30);
        EXPECT_EQ(arrived, 20);
    }
}

// However they are pressed, nobody is pushed into a wall, and all arrive.
TEST(UnitMotion, SqueezesACrowdThroughADoorway)
{
    BattleFixture battle({"11111111111", "10000100001", "10000100001", "A0000000009", "10000100001",
                          "10000100001", "11111111111"});
    int arrived = 0, lost = 0;
    // The twenty tiles left of the doorway at {5, 3} get ten units each: i = 23 goes to column 1 +
    // 3 = 4 and row 1 + 5 % 5 = 1.
    for (int i = 0; i < 200; ++i)
    {
        Unit& unit = battle.Spawn(UnitType::Peasant, {1 + i % 4, 1 + i / 4 % 5});
        unit.Died.Add(&battle.TheWorld.Battle(), [&](Unit&, UnitDeathReason reason) {
            ++(reason == UnitDeathReason::EnterPortal ? arrived : lost);
        });
    }
    battle.Wait(60);
    // A unit that is stuck raises neither count, so this check alone would miss it.
    EXPECT_EQ(lost, 0);
    EXPECT_EQ(arrived, 200);
}

TEST(UnitMotion, SlidesWhenThrownAndStopsAtWalls)
{
    BattleFixture battle({"111111111", "A00000009", "111111111"});
    Unit& who = battle.Spawn(UnitType::Peasant, {4, 1});
    const Vec2 from = who.Position();
    who.Knockback({-1, 0}, 150, 0);
    // A jump straight to the end of the slide would satisfy the later check, so the distance is
    // also bounded early on.
    battle.Wait(0.04f);
    EXPECT_LT(who.Position().X, from.X) << "it slides,";
    EXPECT_GT(who.Position().X, from.X - 0.1f) << "and doesn't jump";
    battle.Wait(0.5f);
    EXPECT_LT(who.Position().X, from.X - 0.15f);

    who.Knockback({0, 1}, 1000, 0);
    battle.Wait(1);
    EXPECT_EQ(who.CurrentTile()->GetCell().Row, 1);
    EXPECT_FALSE(who.IsDead());
}

// Neither fear, nor a stun that is over, nor a shield that breaks meanwhile.
TEST(UnitMotion, FliesOnWhateverElseHappensToWhomIsThrown)
{
    // Throws a unit in a fresh battle, lets something happen to it in flight and returns how far
    // it came in 0.6 seconds. Runs start alike, so results can be compared.
    const auto slide = [](UnitType type, auto happens) {
        BattleFixture battle({"111111111111", "A00000000009", "111111111111"});
        Unit& who = battle.Spawn(type, {4, 1});
        // Without speed of its own the unit adds no steps to the distance.
        who.IncreaseMoveSpeed(0);
        who.SetShield(1);
        const float from = who.Position().X;
        who.Knockback({1, 0}, 200, 2);
        happens(who);
        battle.Wait(0.6f);
        return who.Position().X - from;
    };
    const auto nothing = [](Unit&) {};
    const float free = slide(UnitType::Warrior, nothing);
    // If the throw moved nobody, the comparisons below would agree at zero.
    EXPECT_GT(free, 0.1f);
    const auto test = [&](auto happens) {
        EXPECT_FLOAT_EQ(slide(UnitType::Warrior, happens), free);
    };
    test([](Unit& who) { who.AddSubbuff(SubbuffType::Fear, 2, {}); });
    test([](Unit& who) { who.ApplyStun(0.1f, {}); });
    test([](Unit& who) { who.DamageShield(1); });
    test([](Unit& who) { who.SetPuppetCount(1); });
    // A horseman is measured against a horseman, since the free distance above is a warrior's.
    EXPECT_FLOAT_EQ(slide(UnitType::Horseman, [](Unit& who) { who.SetShield(0), who.SetHP(0); }),
                    slide(UnitType::Horseman, nothing));
}

TEST(UnitMotion, HangsWhereItIsHeldUntilItIsLetGo)
{
    BattleFixture battle({"111111111", "A00000009", "111111111"});
    Unit& who = battle.Spawn(UnitType::Peasant, {4, 1});
    // The stun of 0.1 ends well within the wait of 0.5, and its end must not set the held unit
    // walking.
    who.ApplyStun(0.1f, {});
    who.SetImpale(true, 0.15f);
    battle.Wait(0.5f);
    EXPECT_EQ(who.State(), Unit::UnitState::Impaled);
    who.SetImpale(false, 0);
    battle.Wait(1);
    EXPECT_EQ(who.State(), Unit::UnitState::Move);
}

TEST(UnitMotion, MindsNoWeakPush)
{
    BattleFixture battle({"111111111", "A00000009", "111111111"});
    Unit& who = battle.Spawn(UnitType::Peasant, {4, 1});
    who.Knockback({1, 0}, 1, 0.4f);
    // Read without a Wait, as a push that takes hold changes the state at once.
    EXPECT_EQ(who.State(), Unit::UnitState::Move);
}

TEST(UnitMotion, RunsBackInFear)
{
    BattleFixture battle({"111111111", "A00000009", "111111111"});
    Unit& who = battle.Spawn(UnitType::Peasant, {5, 1});
    battle.Wait(1);
    const float from = who.Position().X;
    who.AddSubbuff(SubbuffType::Fear, 2, {});
    // 1.8 falls within the fear of 2, and the 2.5 after it leaves 2.3 seconds to walk forward over
    // the same mark.
    battle.Wait(1.8f);
    EXPECT_LT(who.Position().X, from - 0.2f);
    battle.Wait(2.5f);
    EXPECT_GT(who.Position().X, from - 0.2f);
}

// Else a battle would never end where a guard heals faster than he is hurt.
TEST(UnitMotion, GoesOnWhenItHasLongShotAtWhoKeepsHisPost)
{
    BattleFixture battle({"111111111111", "A00000000009", "111111111111"});
    Unit& guard = battle.Spawn(UnitType::Demon, {8, 1});
    guard.IncreaseMaxHP(1000);
    const Ref<Unit> shooter = &battle.Spawn(UnitType::Marksman, {2, 1});
    battle.Wait(10);
    // Had the guard killed the shooter early, the check after the next wait would hold without any
    // walking.
    ASSERT_TRUE(shooter && !shooter->IsDead());
    battle.Wait(20);
    // The reference turns empty once the unit is gone, so it is tested before it is used.
    EXPECT_TRUE(!shooter || shooter->IsDead());
    EXPECT_FALSE(guard.IsDead());
}

// Nor would it where somebody stays with what he can't hurt, or can't reach.
TEST(UnitMotion, PassesWhatItCantGetAt)
{
    // The side door lies at {4, 2}, in the wall above the corridor. In the other map the pit at
    // {4, 2} parts the corridor from the guard at {4, 3}.
    const std::vector<std::string> sideDoor = {"111111111", "111141111", "A00000009", "111111111"},
                                   pit = {"111101111", "111121111", "A00000009", "111111111"};
    const struct
    {
        UnitType Who;
        std::vector<std::string> Rows;
        bool HasGuard, IsUnbreakable;
    } cases[] = {
        {UnitType::Sharpshooter, sideDoor, false, false}, // a corner stops shots from afar
        {UnitType::Sharpshooter, sideDoor, false, true},
        {UnitType::Warrior, sideDoor, false, true},
        {UnitType::Charger, pit, true, false},
    };
    for (const auto& [type, rows, hasGuard, isUnbreakable] : cases)
    {
        SCOPED_TRACE(NameOf(type));
        BattleFixture battle(rows);
        if (hasGuard)
            battle.Spawn(UnitType::Demon, {4, 3}).IncreaseMaxHP(1000);
        if (auto* door =
                Field::Instance()->ParentOfDecorations().GetInChildren<ProxyHittableObject>())
            door->IsDamageImmune = isUnbreakable;
        const Ref<Unit> who = &battle.Spawn(type, {1, 1});
        battle.Wait(60);
        EXPECT_TRUE(!who || who->IsDead());
    }
}

// Throws a unit from a given cell, waits, lets something happen and tells whether it reached the
// portal within 40 seconds more. The initial Count stands for a unit that hasn't died, so being
// stuck gives false just as a fall does.
static bool GetsThroughAfterAThrow(BattleFixture& battle, Cell from, float seconds,
                                   const std::function<void()>& happens)
{
    UnitDeathReason end = UnitDeathReason::Count;
    // It is made on the floor of {4, 1} and only then moved, for the cell it is thrown from may be
    // a pit.
    Unit& who = battle.Spawn(UnitType::Journeyman, {4, 1});
    who.SetPlace(battle.At(from).Position());
    who.Died.Add(&battle.TheWorld.Battle(), [&](Unit&, UnitDeathReason why) { end = why; });
    who.Knockback({0, 1}, 30, 3, nullptr, true);
    battle.Wait(seconds);
    happens();
    battle.Wait(40);
    return end == UnitDeathReason::EnterPortal;
}

// It comes to the ground below and above the pit, and rests there.
TEST(UnitMotion, StepsOffAFerryOntoWhichItWasThrown)
{
    FieldData level = LevelOf({"111111111", "100000001", "102222201", "A02222209", "102222201",
                               "100000001", "111111111"});
    // Three tiles wide and set at column 3, row 2, the ferry lies under {4, 2}, where the throw
    // begins over what is otherwise pit.
    MovingPlatformData& ferry = level.MovingPlatformDatas.emplace_back();
    ferry.Terrain = {"000"};
    ferry.Col = 3;
    ferry.Row = 2;
    ferry.RouteH = {0, 0};
    ferry.RouteV = {1, 1};
    ferry.MoveSpeed = 0.2f;
    ferry.StopTime = 4;
    BattleFixture battle(std::move(level));
    battle.Wait(1.5f);
    EXPECT_TRUE(GetsThroughAfterAThrow(battle, {4, 2}, 0, [] {}));
}

TEST(UnitMotion, LandsOnABridgeThatComesWhileItFalls)
{
    // Each moment gets a battle of its own, for a pit already bridged would prove nothing about
    // the next one.
    for (float time : {0.1f, 0.4f, 0.6f, 0.8f})
    {
        BattleFixture battle({"111111111", "100000001", "A02222209", "100000001", "111111111"});
        EXPECT_TRUE(GetsThroughAfterAThrow(battle, {4, 2}, time, [&] {
            Field::Instance()->BridgePit(battle.At({4, 2}), true);
        })) << time;
    }
}

TEST(UnitMotion, SqueezesPastStatues)
{
    BattleFixture battle({"111111111111", "A00000000009", "111111111111"});
    for (int column : {4, 5, 6})
        battle.Spawn(UnitType::PetrifiedUnit, {column, 1});
    int arrived = 0;
    for (int i = 0; i < 10; ++i)
    {
        battle.Spawn(UnitType::Peasant, {1, 1})
            .Died.Add(&battle.TheWorld.Battle(), [&](Unit&, UnitDeathReason reason) {
                arrived += reason == UnitDeathReason::EnterPortal;
            });
        battle.Wait(1);
    }
    battle.Wait(20);
    EXPECT_EQ(arrived, 10);
}

TEST(UnitMotion, StandsWhereItIsWithoutSpeed)
{
    BattleFixture battle({"111111111", "A00000009", "111111111"});
    Unit& who = battle.Spawn(UnitType::Peasant, {5, 1});
    who.IncreaseMoveSpeed(0);
    const Vec2 from = who.Position();
    who.AddSubbuff(SubbuffType::Fear, 2, {});
    battle.Wait(1);
    EXPECT_EQ(who.Position(), from);
}

// Where a player might: somewhere amidst the floor.
static void PlacePortals(Field& field)
{
    // Two tiles along each border are left out: in a field 10 wide, columns 2 to 7 qualify.
    std::vector<Tile*> places;
    for (Tile* tile : field.Tiles())
        if (tile->GetType() == TileType::Floor && tile->Col() > 1 && tile->Row() > 1 &&
            tile->Col() < field.Width() - 2 && tile->Row() < field.Height() - 2)
            places.push_back(tile);
    // With no portal to install, at() isn't reached, which would throw on an empty list. The index
    // is read as hexadecimal, so "A" gives 10.
    while (const auto portal = field.PopInstallablePortalData())
        field.InstallPortal(*places.at(places.size() / 2), std::stoi(portal->Index, nullptr, 16));
}

// On every stage that was drawn, each kind of creature comes from each entrance to its portal,
// unless traps stand there already, a cart comes or a wall: nobody falls or gets stuck on the way.
TEST(UnitMotion, FindsTheWayThroughTheCampaign)
{
    for (const std::string& path : Resources::List("levels"))
    {
        const std::filesystem::path file = path;
        if (file.extension() != ".json")
            continue;
        BattleFixture battle(LevelSource::GetFieldData(file.stem().string()));
        PlacePortals(*Field::Instance());
        battle.Wait(0.1f);
        for (const IPathfindingTile* tile : Field::Instance()->BuildingTiles(0))
            for (HittableObject& building : Hits<HittableObject>(
                     Physics::InCircle(PathfindingLibrary::CentreOf(Cell{tile->Col(), tile->Row()}),
                                       0.05f, MaskOf(Layer::Object))))
                building.RestoreHP(1); // a few can't tear it down in this time
        for (const auto* thing :
             Field::Instance()->ParentOfDecorations().GetAllInChildren<Decoration_Destroyable>())
            if (thing->Hittable().Side() == SideType::Player && thing->Data().HitPoints > 0)
                thing->Hittable().SetHP(1); // they stay until it breaks
        int sent = 0, arrived = 0;
        std::string lost;
        // Six units go out on each route that qualifies, so two such routes make sent 12. A route
        // without finish points has no portal to arrive at.
        for (const auto& [index, route] : Field::Instance()->GetRouteInfos())
            for (UnitType type : {UnitType::Peasant, UnitType::Thief, UnitType::Knight,
                                  UnitType::Copter, UnitType::Bloon, UnitType::Horseman})
                if (index < PathfindingManager::SPECIAL_DIGGER && !route->FinishPoints.empty())
                {
                    Unit* unit = Units::SpawnAtEntrance(type, index, -1);
                    ++sent;
                    unit->Died.Add(&battle.TheWorld.Battle(), [&](Unit& who, UnitDeathReason why) {
                        const FieldData& level = Field::Instance()->GetFieldData();
                        // A fall is excused where the level has rails or prebuilt traps: one rail
                        // and no trap make the bracket false and the whole true. With neither, the
                        // fall is reported as lost.
                        const bool isRammed =
                            why == UnitDeathReason::Fall &&
                            !(level.Rails.empty() && level.PrebuiltTrapDatas.empty());
                        if (why == UnitDeathReason::EnterPortal || why == UnitDeathReason::Damage ||
                            why == UnitDeathReason::CrushedByMovingWall || isRammed)
                            ++arrived;
                        else
                            lost += fmt::format("{} by {}, ", NameOf(who.GetType()), NameOf(why));
                    });
                }
        battle.Wait(150);
        // Who still stands there has not died, so no handler has named him. This only fills the
        // message; the comparison of arrived and sent is what fails.
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
            lost += fmt::format("{} stands at {}, {}, ", NameOf(unit->GetType()),
                                unit->CurrentTile()->Col(), unit->CurrentTile()->Row());
        // A stage that sent nobody would pass the next check with 0 equal to 0.
        EXPECT_GT(sent, 0);
        EXPECT_EQ(arrived, sent) << file.stem() << ": " << lost;
    }
}

TEST(UnitMotion, BeginsOnEveryTileOfAGate)
{
    BattleFixture battle({"11111111", "A0000009", "A0000001", "A0000001", "11111111"});
    std::set<int> rows;
    for (int i = 0; i < 40; ++i)
        rows.insert(
            PathfindingLibrary::CellOf(Units::SpawnAtEntrance(UnitType::Peasant, 0, -1)->Position())
                .Row);
    EXPECT_EQ(rows, (std::set{1, 2, 3}));
}

TEST(Fliers, HearOverPitsOfWhatHasBeenBuilt)
{
    BattleFixture battle({"11111111", "A0200009", "10000001", "11111111"});
    battle.Rule().StartBattle();
    // The battle already runs when the barricade is built, so the copter has to take account of a
    // change. It starts beside the pit at {2, 2}, with the barricade just beyond.
    battle.Wait(1);
    battle.Build(TrapType::Barricade, {3, 2});
    const Ref<Unit> copter = &battle.Spawn(UnitType::Copter, {1, 2});
    battle.Wait(30);
    EXPECT_FALSE(copter);
}
