// Machines that send somebody off, or something after him.
#include "TraitTable.h"
#include "TrapScene.h"

#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "data/Creatures.h"

namespace
{
// Ten columns by four rows of open floor, with row 5 as the top wall. It leaves room to throw
// people about or hit them from a distance.
const std::vector<std::string> SendingGround = {"111111111111", "A00000000009", "100000000001",
                                                "100000000001", "100000000001", "111111111111"};
} // namespace

TEST(Trap_Teleporter, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Teleporter,
               .Rows = SendingGround,
               .At = {5, 3},
               .Duration = 40,
               .Play =
                   [](BattleFixture& battle, Trap& trap, int second) {
                       // The player's choice of stop comes after the first second, so there are
                       // rides both without and with one.
                       if (second == 1)
                           trap.OnClickAction(battle.At({6, 4}).Position());
                       // Five at a time are one more than it seats.
                       if (second % 4 == 0)
                           for (int i = 0; i < 5; ++i)
                               Stand(battle, {5, 3}, UnitType::Peasant);
                   }}
        .Try();
}

// The stop that the player has chosen waits until a way leads on from there.
TEST(Trap_Teleporter, SendsNobodyToAnIslandBeforeAWayLeadsThere)
{
    // The free tile in row 1 has walls all round. Taking away the one above it opens a way to the
    // passage in row 3, which leads to the exit.
    constexpr Cell Island = {5, 1}, Wall = {5, 2};
    BattleFixture battle({"1111111111", "1111000009", "A000011111", "1111101111", "1111111111"});
    Trap& trap = battle.Build(TrapType::Teleporter, {4, 2});
    // The first choice on tiers 1 and 2, the second on tier 3.
    for (int tier = 1; tier <= 3; ++tier)
        trap.AddTrait(tier, tier == 3, 0);
    trap.OnClickAction(battle.At(Island).Position());
    // The choice is kept and shown although nobody can be sent there yet.
    EXPECT_EQ(trap.RallyPoint(), battle.At(Island).Position());
    // Counts the rides out of ten on which the guest was on the island at some moment, at most
    // once for each.
    const auto arrivals = [&] {
        int count = 0;
        for (int ride = 0; ride < 10; ++ride)
        {
            const Ref<Unit> guest = &Stand(battle, {4, 2}, UnitType::Peasant);
            // Makes it ready again, so that no ride is lost to reloading.
            trap.Rearm(100);
            bool wasThere = false;
            // Two seconds a ride. The tile is looked at after every step, because he may walk on
            // from the island at once.
            for (int i = 0; i < 100 && guest; ++i)
            {
                battle.Wait(0.02f);
                wasThere |= guest && guest->CurrentTile() == &battle.At(Island);
            }
            count += wasThere;
            // Whoever is left over would take the seat of the next guest.
            if (guest)
                guest->Dead(UnitDeathReason::Skill);
        }
        return count;
    };
    EXPECT_EQ(arrivals(), 0);
    // The stop isn't chosen again: the same choice has to take effect once the way is open.
    Field::Instance()->RemoveWall(battle.At(Wall));
    EXPECT_GT(arrivals(), 0);
}

TEST(Trap_Teleporter, LeavesTheCrowdBehindThatItCantSeat)
{
    BattleFixture battle(SendingGround);
    std::vector<Ref<Unit>> crowd;
    for (int i = 0; i < 6; ++i)
        crowd.emplace_back(&Stand(battle, {5, 3}, UnitType::Peasant));
    // Built when all six are already standing there, so they would all board at the same moment.
    battle.Build(TrapType::Teleporter, {5, 3});
    battle.Wait(1);
    const auto gone = std::ranges::count_if(crowd, [&](const Ref<Unit>& unit) {
        // Nobody has walked that far, so whoever is more than 0.7 tiles away has been carried off.
        return Distance(unit->Position(), battle.At({5, 3}).Position()) > TileSize * 0.7f;
    });
    EXPECT_EQ(gone, 4);
}

// Not into statues, nor into chambers without a door; but people may get off over a pit.
TEST(Trap_Teleporter, LetsPeopleOffWhereTheyCanGoOn)
{
    // Near the trap are a statue, a pit and, in row 2, a chamber of three tiles walled in on all
    // sides. Whoever got off in the chamber would never reach the exit.
    BattleFixture battle({"11111111111", "A0000000009", "10050200001", "10111110001", "10100010001",
                          "10111110001", "11111111111"});
    Trap& trap = battle.Build(TrapType::Teleporter, {4, 5});
    trap.AddTrait(1, 1, 0);
    std::map<UnitDeathReason, int> ends;
    for (int i = 0; i < 60; ++i)
    {
        // Notes how each one ends, since the units themselves are gone by the time of the count.
        battle.Spawn(UnitType::Peasant, {3, 5})
            .Died.Add(&battle.TheWorld.Battle(),
                      [&](Unit&, UnitDeathReason reason) { ++ends[reason]; });
        battle.Wait(1);
    }
    // Gives the last ones time to walk to the exit.
    battle.Wait(60);
    EXPECT_GT(ends[UnitDeathReason::Fall], 0);
    // Everybody has to have fallen or left. If one were stuck in a statue or the chamber, the sum
    // would stay below 60.
    EXPECT_EQ(ends[UnitDeathReason::Fall] + ends[UnitDeathReason::EnterPortal], 60);
}

TEST(Trap_Shockwave, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Shockwave,
               .Rows = SendingGround,
               .At = {5, 3},
               .Duration = 40,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       constexpr float Solid = 1620; // hit points; just too many for plain blows
                       if (second == 0)
                           for (float health : {50.0f, Solid})
                           {
                               const Cell cell = {health == Solid ? 6 : 4, 3};
                               // One weak barrel to the left and a solid one to the right.
                               // Comparing floats exactly works here because the list holds the
                               // very same constant.
                               auto* barrel = dynamic_cast<Decoration_Destroyable*>(
                                   Decoration::Install("WallTotem", battle.At(cell)));
                               battle.Wait(0.02f);
                               barrel->Hittable().SetMaxHP(health);
                               barrel->Hittable().RestoreHP(health);
                           }
                       // Knights come between the blows and stand next to the trap, on the side
                       // away from the barrels' row.
                       if (second % 5 == 0)
                           Stand(battle, {5, 2}, UnitType::Knight);
                   }}
        .Try();
}

TEST(Trap_Rocket, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Rocket,
               .Rows = SendingGround,
               .At = {5, 4},
               .Duration = 20,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       // Three at different distances and angles, so that traits which change the
                       // blast or the flight find somebody to act on.
                       if (second % 4 == 0)
                           for (Cell cell : {Cell{5, 1}, {4, 2}, {6, 2}})
                               Stand(battle, cell, UnitType::Peasant, 200);
                   }}
        .Try();
}

// What it hits before it has lit up, it only bounces off.
TEST(Trap_Rocket, IsADudAgainstWhoeverStandsTooClose)
{
    // Row 3 is right before the rocket, row 1 three tiles off. Statistic 1 counts the hits that
    // only bounce, 0 those that go off. Each round must raise one by a single hit, 10 in tenths,
    // and leave the other at 0.
    for (int row : {3, 1})
    {
        BattleFixture battle(SendingGround);
        Trap& trap = battle.Build(TrapType::Rocket, {5, 4});
        Stand(battle, {5, row}, UnitType::Peasant);
        battle.Wait(2.5f);
        EXPECT_EQ(trap.GetStat(row == 3 ? 1 : 0), 10) << "row " << row;
        EXPECT_EQ(trap.GetStat(row == 3 ? 0 : 1), 0) << "row " << row;
    }
}

TEST(Trap_Bola, HasNoIdleTraits)
{
    // One stands alone at first. Later nothing is thrown any more, so that the knots can come
    // loose.
    TraitTable{.Type = TrapType::Bola,
               .Rows = SendingGround,
               .At = {5, 5},
               .Duration = 30,
               .Play =
                   [](BattleFixture& battle, Trap& trap, int second) {
                       if (second == 0)
                           Stand(battle, {5, 3}, UnitType::Peasant, 300);
                       // From now on there are neighbours to be tied together.
                       if (second == 4)
                           for (int column : {5, 6})
                               Stand(battle, {column, 3}, UnitType::Peasant, 300);
                       if (second == 8)
                           trap.Stun(1000);
                   }}
        .Try();
}

TEST(Trap_Bola, HobblesForAsLongAsEnemiesBearIt)
{
    BattleFixture battle(SendingGround);
    Battle::ChangeStat(StatType::TrapDebuffDuration, {-0.6f, 0});
    battle.Build(TrapType::Bola, {5, 5});
    Unit& unit = Stand(battle, {5, 3});
    // He needs a neighbour, as somebody alone is only hurt and not tied.
    Stand(battle, {6, 3});
    // Stops within one step of the knot's being tied, so what is left of it is still nearly its
    // whole time and 0.1 seconds of tolerance is enough.
    for (int step = 0; step < 500 && !unit.HasBuff(BuffType::Bola); ++step)
        battle.Wait(0.02f);
    ASSERT_TRUE(unit.HasBuff(BuffType::Bola));
    EXPECT_NEAR(unit.Buffs().Find(BuffType::Bola)->Left(), 4, 0.1f);
}

TEST(Trap_Bola, TiesTwoTogetherAndHurtsTheLonely)
{
    for (bool isAlone : {false, true})
    {
        BattleFixture battle(SendingGround);
        Trap& trap = battle.Build(TrapType::Bola, {5, 5});
        trap.AddTrait(1, 2, 0); // hurts ten times as much when nobody is near
        Unit& first = Stand(battle, {5, 3}, UnitType::Peasant);
        Unit* second = isAlone ? nullptr : &Stand(battle, {6, 3}, UnitType::Peasant);
        battle.Wait(1.2f);
        // Stunned after the first throw, so that the damage measured is that of a single bola.
        trap.Stun(1000);
        battle.Wait(2);
        EXPECT_EQ(first.HasBuff(BuffType::Bola), !isAlone);
        // Alone he takes ten times the base damage and isn't tied; with a neighbour it is the
        // plain damage.
        EXPECT_NEAR(first.MaxHP() - first.HP(), trap.BaseDamage() * (isAlone ? 10 : 1), 0.1f);
        if (second)
        {
            // They began a full tile apart, so the knot has drawn them together.
            EXPECT_LT(Distance(first.Position(), second->Position()), TileSize * 0.8f);
        }
    }
}

TEST(Trap_Boulder, RollsOverWhoeverBumpsIntoIt)
{
    BattleFixture battle(SendingGround);
    battle.Build(TrapType::Boulder, {2, 3}, Facing::Right);
    battle.Wait(1);
    Unit& ahead = Stand(battle, {6, 3}, UnitType::Peasant);
    battle.Wait(1);
    // Standing in its path doesn't set it off. Only somebody on its own tile does, and then it
    // rolls over the one ahead.
    EXPECT_EQ(ahead.HP(), ahead.MaxHP());
    Stand(battle, {2, 3}, UnitType::Peasant);
    battle.Wait(3);
    EXPECT_LT(ahead.HP(), ahead.MaxHP());
}

// Somebody stands there while it grows anew.
TEST(Trap_Boulder, RollsAgainAfterAStun)
{
    BattleFixture battle(SendingGround);
    Trap& trap = battle.Build(TrapType::Boulder, {2, 3}, Facing::Right);
    battle.Wait(1);
    // Comes while it lies ready, so the stun makes it start over.
    trap.Stun(0.1f);
    for (int rolls : {1, 2})
    {
        Stand(battle, {2, 3});
        // Long enough for it to roll and grow anew. The second round shows that the first roll
        // didn't leave it stuck.
        battle.Wait(12);
        EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Activation), 10 * rolls); // in tenths
    }
}

TEST(Trap_Hex, ChangesOnlyWhoCouldntHaveBorneTheBlow)
{
    // One health below the blow and one far above it. The weak one is replaced, which empties his
    // reference and counts as a summon; the strong one stays who he is.
    for (float health : {20.0f, 1000.0f})
    {
        BattleFixture battle(SendingGround);
        Trap& trap = battle.Build(TrapType::Hex, {5, 5});
        const Ref<Unit> unit = &Stand(battle, {5, 3}, UnitType::Peasant, health);
        battle.Wait(1);
        EXPECT_EQ(bool(unit), health > trap.BaseDamage());
        EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Summon) > 0, health < trap.BaseDamage());
    }
}

TEST(Trap_Hex, MakesNobodyOfWhoChangesByHimself)
{
    BattleFixture battle(SendingGround);
    Trap& trap = battle.Build(TrapType::Hex, {5, 5});
    // With 1 health the blow would be more than enough to change him, so only what he is can
    // prevent it.
    const Ref<Unit> shaper = &Stand(battle, {5, 3}, UnitType::Boss_Shaper, 1);
    Stand(battle, {5, 3}, UnitType::Peasant);
    battle.Wait(5);
    // The reference still holds, so he is the same unit and hasn't been replaced.
    EXPECT_TRUE(shaper);
    EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Summon), 0);
}
