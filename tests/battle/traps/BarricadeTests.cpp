/*
 * Puts barricades into halls with and without a way round, lets the battle run with Wait, and
 * judges by health, passable cells, arrivals and the trap lists how enemies and barricade deal
 * with each other. A unit that reaches the exit dies with the reason EnterPortal, which is how
 * arrivals are counted. Where a barricade may fall, a Ref is kept, as it turns false once the trap
 * is gone. Traits are given as tier, choice within the tier and gold spent; relics and charms are
 * set before the battle is built.
 */
#include "battle/traps/floor/Trap_Barricade.h"

#include "../Halls.h"
#include "TrapScene.h"
#include "data/Creatures.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

namespace
{
// The short way is row 1, from A to 9. The other leaves it at column 1, runs along row 3 and comes
// back at column 10, so a barricade at {5, 1} or {7, 1} blocks only the short one.
const std::vector<std::string> TwoWays = {"111111111111", "100000000001", "101111111101",
                                          "A00000000009", "111111111111"};

// The cast to a reference throws if another kind of trap was built, so callers needn't check.
Trap_Barricade& BuildBarricade(BattleFixture& battle, Cell cell)
{
    return dynamic_cast<Trap_Barricade&>(battle.Build(TrapType::Barricade, cell));
}
} // namespace

TEST(Trap_Barricade, SendsEnemiesRoundWhileThereIsAnotherWay)
{
    BattleFixture battle(TwoWays);
    Trap_Barricade& barricade = BuildBarricade(battle, {5, 1});
    EXPECT_FALSE(battle.At({5, 1}).IsUnitPassable(false));
    battle.Wait(0.1f);
    int arrived = 0;
    for (int i = 0; i < 5; ++i)
        battle.Spawn(UnitType::Peasant, {1, 1})
            .Died.Add(&battle.TheWorld.Battle(), [&](Unit&, UnitDeathReason reason) {
                arrived += reason == UnitDeathReason::EnterPortal;
            });
    battle.Wait(25);
    EXPECT_EQ(arrived, 5);
    // Full health shows that they went round at once and didn't try to break through first.
    EXPECT_EQ(barricade.HP(), barricade.GetMaxHP());
}

// A crowd doesn't turn like one man.
TEST(Trap_Barricade, IsHeardOfLaterFromAfar)
{
    // Two lanes, 32 cells long, joined only at columns 1 and 32. A barricade at column 30 turns
    // the way round for everyone to its left, back to column 1.
    std::vector<std::string> rows(5, std::string(34, '1'));
    rows[1].replace(1, 32, std::string(32, '0'));
    rows[2][1] = rows[2][32] = '0';
    rows[3] = "A" + std::string(32, '0') + "9";
    BattleFixture battle(rows);
    battle.Rule({{0, UnitType::Peasant, 0}}).StartBattle();
    battle.Wait(1);
    FlowField& ways = *Field::Instance()->Paths().GetFlowField(0);
    // A place has heard of the change once both flow vectors agree there. That tells something
    // only where the way has turned, as it has in all the columns asked about.
    const auto hasHeard = [&](int column) {
        const Vec2 place = battle.At({column, 1}).Position();
        return ways.GetFlowVector(false, place) == ways.GetRecentFlowVector(false, place);
    };
    BuildBarricade(battle, {30, 1});
    battle.Wait(0.1f);
    // The news spreads with distance: column 29 is next to the barricade and has it within 0.1 s,
    // column 20 only after the next 1.5 s, and column 3, 27 cells away, after another 1.5 s.
    EXPECT_TRUE(hasHeard(29));
    EXPECT_FALSE(hasHeard(20));
    EXPECT_FALSE(hasHeard(3));
    battle.Wait(1.5f);
    EXPECT_TRUE(hasHeard(20));
    EXPECT_FALSE(hasHeard(3));
    battle.Wait(1.5f);
    EXPECT_TRUE(hasHeard(3));
}

TEST(Trap_Barricade, IsBrokenWhereNoOtherWayIsLeft)
{
    BattleFixture battle(Corridor);
    const Ref<Trap_Barricade> barricade = &BuildBarricade(battle, {5, 1});
    int arrived = 0;
    for (int i = 0; i < 6; ++i)
        battle.Spawn(UnitType::Warrior, {1, 1})
            .Died.Add(&battle.TheWorld.Battle(), [&](Unit&, UnitDeathReason reason) {
                arrived += reason == UnitDeathReason::EnterPortal;
            });
    battle.Wait(6);
    // An ASSERT, because the next line reads through the Ref, which would be empty if the
    // barricade had fallen already.
    ASSERT_TRUE(barricade);
    EXPECT_LT(barricade->HP(), barricade->GetMaxHP());
    battle.Wait(40);
    EXPECT_FALSE(barricade);
    EXPECT_TRUE(battle.At({5, 1}).IsUnitPassable(false));
    EXPECT_EQ(arrived, 6);
}

TEST(Trap_Barricade, CrushesWhoeverStandsThere)
{
    BattleFixture battle(Corridor);
    for (int i = 0; i < 3; ++i)
        Stand(battle, {5, 1}, UnitType::Peasant, 20);
    battle.Wait(0.1f);
    Trap_Barricade& barricade = BuildBarricade(battle, {5, 1});
    battle.Wait(0.1f);
    EXPECT_EQ(Units::EnemyCount(), 0);
    // Three victims cost it 6 health, 2 for each of them.
    EXPECT_NEAR(barricade.HP(), barricade.GetMaxHP() - 6, 0.01f);
    EXPECT_EQ(barricade.GetStat(TrapCommonStatKey::Kill), 30);
}

TEST(Trap_Barricade, RaisesTheAlarmOnlyWhenItIsAttacked)
{
    // Stands in for a screen of the battle and counts only the notices about barricades.
    struct Alarm : Component, BattleScreen
    {
        void ShowNotice(Notice kind, Vec2, float) override { Count += kind == Notice::Barricade; }
        int Count = 0;
    };
    for (int permits : {0, 1})
    {
        RelicKit kit("Rare_IllicitPermit", permits);
        BattleFixture battle(Corridor);
        battle.Rule().StartBattle();
        auto& alarm = battle.TheWorld.Battle().AddChild("Alarm").Add<Alarm>();
        Battle::Instance()->AddScreen(alarm);
        Stand(battle, {5, 1}, UnitType::Peasant, 20);
        battle.Wait(0.1f);
        Trap_Barricade& barricade = BuildBarricade(battle, {5, 1});
        // Landing on somebody is settled in the next frames and not while building, so health is
        // still full here and lower after the wait.
        EXPECT_EQ(barricade.HP(), barricade.GetMaxHP());
        battle.Wait(0.1f);
        EXPECT_LT(barricade.HP(), barricade.GetMaxHP()) << "it has fallen on somebody";
        EXPECT_EQ(alarm.Count, 0);
        // A blow through the hittable part is an attack and raises the alarm, unlike the health
        // lost in the fall.
        barricade.GetObject().GetInChildren<ProxyHittableObject>()->Damage({.Damage = 1});
        EXPECT_EQ(alarm.Count, 1);
    }
}

TEST(Trap_Barricade, LearnsToBearMore)
{
    BattleFixture battle(Corridor);
    Trap_Barricade& barricade = BuildBarricade(battle, {5, 1});
    auto& body = *barricade.GetObject().GetInChildren<ProxyHittableObject>();
    const float plain = barricade.GetMaxHP();
    barricade.AddTrait(1, 0, 0);
    EXPECT_NEAR(barricade.GetMaxHP(), plain * 1.5f, 0.01f);
    EXPECT_EQ(body.Armor, 1);
    barricade.AddTrait(2, 1, 0); // no blow takes more than a tenth
    body.Damage({.Damage = 1000});
    // The blow of 1000 is first cut to a tenth of the full health, then armour takes 1 off it.
    // With 200 at most that would be 20 less 1, leaving 181.
    EXPECT_NEAR(barricade.HP(), barricade.GetMaxHP() * 0.9f + 1, 0.01f);
    barricade.Repair(true);
    EXPECT_EQ(barricade.HP(), barricade.GetMaxHP());
    // Right after this repair the barricade can't be hurt; two seconds later the same blow counts
    // again.
    body.Damage({.Damage = 1000});
    EXPECT_EQ(barricade.HP(), barricade.GetMaxHP());
    battle.Wait(2);
    body.Damage({.Damage = 1000});
    EXPECT_LT(barricade.HP(), barricade.GetMaxHP());
}

TEST(Trap_Barricade, MendsItself)
{
    BattleFixture battle(Corridor);
    Trap_Barricade& barricade = BuildBarricade(battle, {5, 1});
    barricade.AddTrait(1, 0, 0);
    barricade.AddTrait(2, 2, 0);
    // The first trait brings 1 armour, so 20 of the 21 get through and have to grow back.
    barricade.GetObject().GetInChildren<ProxyHittableObject>()->Damage({.Damage = 21});
    battle.Wait(60);
    EXPECT_EQ(barricade.HP(), barricade.GetMaxHP());
}

TEST(Trap_Barricade, TauntsAndTakesToll)
{
    BattleFixture battle(TwoWays);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    Trap_Barricade& rude = BuildBarricade(battle, {5, 1});
    rude.AddTrait(1, 1, 0);
    Unit& unit = Stand(battle, {4, 1});
    // The taunt comes ten seconds in; looking just before and just after leaves room for the
    // length of a frame.
    battle.Wait(9.9f);
    EXPECT_FALSE(unit.Target());
    battle.Wait(0.2f);
    EXPECT_TRUE(unit.Target());

    Trap_Barricade& gate = BuildBarricade(battle, {7, 1});
    gate.AddTrait(1, 2, 0);
    EXPECT_FALSE(gate.GetObject().GetInChildren<ProxyHittableObject>()->IsTargettingImmune);
    // Read after building, so that only the toll at the start of the wave makes a difference.
    const float gold = manager.Gold();
    Traps::OnWaveStarted(1);
    EXPECT_EQ(manager.Gold(), gold + 100);
}

// Also where it stands out of their way. Whoever can do nothing against it goes on after a while,
// and isn't held again.
TEST(Trap_Barricade, IsStruckByThoseWhomItProvokes)
{
    const std::vector<std::string> hall = {"1111111111", "1000000001", "A000000009", "1000000001",
                                           "1111111111"};
    for (UnitType type : {UnitType::Peasant, UnitType::Marksman, UnitType::Berserker,
                          UnitType::Digger, UnitType::Boss_Archmage, UnitType::Bloon})
        for (bool mendsAtOnce : {false, true})
        {
            SCOPED_TRACE(NameOf(type));
            BattleFixture battle(hall);
            GameManager& manager = battle.Rule();
            // Enough lives that units getting through don't end the battle early.
            manager.SetLife(1000);
            manager.StartBattle();
            std::vector<Ref<Trap_Barricade>> rude;
            // All three stand beside row 2, the straight way from A to 9, so nobody has to break
            // them to get past.
            for (Cell cell : {Cell{4, 1}, Cell{5, 3}, Cell{6, 1}})
                rude.emplace_back(&BuildBarricade(battle, cell))->AddTrait(1, 1, 0);
            battle.Wait(5);
            const int count = type == UnitType::Boss_Archmage ? 1 : 12; // his end is the battle's
            for (int i = 0; i < count; ++i)
            {
                battle.Spawn(type, {3, 2}).IncreaseMaxHP(100);
                battle.Wait(1);
            }
            bool isStruck = false;
            float time = 0;
            for (; time < 300 && Units::EnemyCount() > 0; time += 0.1f)
            {
                battle.Wait(0.1f);
                for (const auto& barricade : rude)
                {
                    // Looked at before the repair, which would wipe out the trace of a blow. A
                    // barricade that has fallen counts as struck.
                    isStruck |= !barricade || barricade->HP() < barricade->GetMaxHP();
                    if (barricade && mendsAtOnce)
                        barricade->Repair(false);
                }
            }
            EXPECT_EQ(Units::EnemyCount(), 0);
            // Barricades mended every 0.1 s can't be worn down, so the units have to give up and
            // walk on, all within 30 s.
            EXPECT_LT(time, mendsAtOnce ? 30 : 300);
            EXPECT_EQ(isStruck, type != UnitType::Bloon);
        }
}

TEST(Trap_Barricade, CarriesATrapWhichGoesWithIt)
{
    BattleFixture battle(Corridor);
    Trap_Barricade& barricade = BuildBarricade(battle, {5, 1});
    // With these three traits the barricade's cell takes a wall trap, which the dart below needs.
    for (int tier : {1, 2, 3})
        barricade.AddTrait(tier, 0, 0);
    ASSERT_TRUE(battle.At({5, 1}).IsWallTrapInstallable());
    const Ref<Trap> dart = &battle.Build(TrapType::Dart, {5, 1}, Facing::Left);
    Unit& unit = Stand(battle, {3, 1});
    battle.Wait(6); // a dart may miss
    EXPECT_LT(unit.HP(), unit.MaxHP());
    EXPECT_FALSE(battle.At({5, 1}).IsUnitPassable(false));
    barricade.Crush();
    battle.Wait(0.1f);
    EXPECT_FALSE(dart);
    EXPECT_TRUE(battle.At({5, 1}).IsUnitPassable(false));
}

TEST(Trap_Barricade, StandsUpAgainAsItWas)
{
    BattleFixture battle(Corridor);
    Trap_Barricade& barricade = BuildBarricade(battle, {5, 1});
    // Gives choices 0, 0 and 1 for 100 gold each; the last one is what brings the barricade back.
    for (int tier : {1, 2, 3})
        barricade.AddTrait(tier, tier == 3, 100);
    const float health = barricade.GetMaxHP();
    barricade.Crush();
    battle.Wait(0.1f);
    ASSERT_EQ(Traps::Count(TrapType::BarricadeSpawner), 1);
    EXPECT_TRUE(battle.At({5, 1}).IsUnitPassable(false));
    // A unit on the cell holds up the return, so 25 s pass without a barricade. Once it is dead,
    // half a second is enough.
    Unit& visitor = Stand(battle, {5, 1});
    battle.Wait(25);
    EXPECT_EQ(Traps::Count(TrapType::Barricade), 0); // somebody stands on it
    visitor.Dead(UnitDeathReason::Damage);
    battle.Wait(0.5f);
    ASSERT_EQ(Traps::Count(TrapType::Barricade), 1);
    EXPECT_EQ(Traps::Count(TrapType::BarricadeSpawner), 0);
    // The returned barricade is a new object and has to be looked up; the old reference is no
    // longer valid.
    auto& again = *dynamic_cast<Trap_Barricade*>(Traps::Of(TrapType::Barricade).back().Get());
    EXPECT_TRUE(again.HasTrait({3, 1}));
    EXPECT_EQ(again.GetMaxHP(), health);
    EXPECT_EQ(again.SpentGold(), 300);
}

// With a relic that teaches each new trap something of its own choice.
TEST(Trap_Barricade, ComesBackWithItsOwnTraitsAlone)
{
    const RelicKit relics("Uncommon_ImbuedBlueprints", 1);
    BattleFixture battle(Corridor);
    battle.Rule().StartBattle();
    Ref<Trap> barricade = &BuildBarricade(battle, {5, 1});
    ASSERT_EQ(barricade->TraitTier(), 1);
    // The first trait is whatever the relic has picked; the others are chosen here, with 1 in tier
    // 3 so that it comes back. The relic must not change this set when the barricade is rebuilt.
    const std::vector<int> learnt = {barricade->Trait(1), 0, 1};
    for (int tier : {2, 3})
        barricade->AddTrait(tier, learnt[static_cast<std::size_t>(tier - 1)], 0);
    for (int fall = 0; fall < 3; ++fall)
    {
        dynamic_cast<Trap_Barricade&>(*barricade).Crush();
        battle.Wait(25);
        ASSERT_EQ(Traps::Count(TrapType::Barricade), 1) << "fall " << fall;
        // Every return makes a new trap, so the Ref is pointed at it for the next fall.
        barricade = Traps::Of(TrapType::Barricade).back();
        EXPECT_EQ(barricade->Craft().Traits, learnt);
    }
}

TEST(Trap_Barricade, BurstsAndLandsHeavily)
{
    for (int charm : {1, 2})
    {
        UserProfile::InitForTitle();
        UserProfile::UpgradeProfile()->SetActiveCharm(TrapType::Barricade, charm);
        BattleFixture battle(Corridor);
        Unit& under = Stand(battle, {5, 1}, UnitType::Peasant, 20);
        static_cast<void>(under);
        Unit& beside = Stand(battle, {6, 1}, UnitType::Peasant);
        battle.Wait(0.1f);
        Trap_Barricade& barricade = BuildBarricade(battle, {5, 1});
        // Taken before the landing is settled, as that is when the second charm adds its 5% for
        // the unit beneath.
        const float plain = barricade.GetMaxHP();
        battle.Wait(0.1f);
        EXPECT_NEAR(barricade.GetMaxHP(), charm == 2 ? plain * 1.05f : plain, 0.01f);
        barricade.Crush();
        // Only the first charm makes the fall hurt the neighbouring cell.
        EXPECT_EQ(beside.HP() < beside.MaxHP(), charm == 1);
    }
    // The profile is shared between tests, so the charm is cleared for those that follow.
    UserProfile::InitForTitle();
}
