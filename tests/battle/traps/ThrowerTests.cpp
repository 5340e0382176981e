// Machines that throw in bows, and the one that pulls.
#include "TraitTable.h"
#include "TrapScene.h"
#include "battle/traps/Projectile.h"
#include "data/Creatures.h"

namespace
{
// The first string is the top row, so the gates A and 9 are at row 3, the floor covers rows 1 to
// 3, and a machine at {5, 4} hangs in the upper wall.
const std::vector<std::string> ThrowingGround = {"11111111111", "A0000000009", "10000000001",
                                                 "10000000001", "11111111111"};
} // namespace

TEST(Trap_Barrage, ThrowsAllThatItHasGatheredWhileNobodyWasThere)
{
    const auto volley = [](float patience) {
        BattleFixture battle(ThrowingGround);
        battle.Build(TrapType::Barrage, {5, 2});
        battle.Wait(patience);
        Unit& target = Stand(battle, {3, 2}, UnitType::Peasant, 100000);
        // Both volleys are counted over the same 4.9 s, so they differ in nothing but the time the
        // machine had to gather beforehand: 5.5 s against 32 s.
        battle.Wait(4.9f);
        return target.MaxHP() - target.HP();
    };
    const float one = volley(5.5f), four = volley(32);
    EXPECT_GT(one, 0);
    EXPECT_GT(four, 2 * one);
}

TEST(Trap_Barrage, AimsAsFarAsItSees)
{
    float hurt[2];
    for (bool isLong : {false, true})
    {
        BattleFixture battle({"1111111111111111111", "A000000000000000009", "1111111111111111111"});
        // The range is changed when the battle exists and before the machine is built. The target
        // then stands five tiles away instead of three, and must still take over 70% of what the
        // nearer one took.
        if (isLong)
            Battle::ChangeStat(StatType::ProjectileTrapRange, {0, 0.64f});
        battle.Build(TrapType::Barrage, {9, 1});
        battle.Wait(30);
        Unit& target = Stand(battle, {isLong ? 4 : 6, 1}, UnitType::Peasant, 100000);
        battle.Wait(4);
        hurt[isLong] = target.MaxHP() - target.HP();
    }
    EXPECT_GT(hurt[true], 0.7f * hurt[false]);
}

TEST(Trap_Chakram, WearsItsBladeOutOnThreeEnemies)
{
    BattleFixture battle(ThrowingGround);
    Trap& trap = battle.Build(TrapType::Chakram, {5, 4}, Facing::Down);
    std::vector<Ref<Unit>> crowd;
    for (int column : {4, 5, 6})
        for (int row : {3, 2})
            crowd.emplace_back(&Stand(battle, {column, row}, UnitType::Peasant, 100000));
    while (trap.GetStat(TrapCommonStatKey::Activation) < 10)
        battle.Wait(0.02f);
    battle.Wait(0.5f);
    // No further blades after these, and the six seconds that follow let the last one finish, so
    // that the damage is complete and the air empty when both are checked.
    trap.Stun(100); // one blade is enough
    battle.Wait(6);
    // The mean number of hits for a blade: if ten blades hit three enemies each, the damage is
    // thirty times that of one hit, and 30 / 10 is 3. The bounds leave room for rounding.
    const double hits =
        static_cast<double>(trap.GetStat(TrapCommonStatKey::Damage)) / 10 / trap.ModifiedDamage();
    EXPECT_GT(hits, 0.9);
    EXPECT_LT(hits, 3.1);
    EXPECT_EQ(0u, Battle::Instance()->ParentOfShots().ChildCount());
}

// Those who pass close to its wall are hit while the blade still touches that.
TEST(Trap_Chakram, KeepsItsBladeOutOfTheRock)
{
    BattleFixture battle({"1111111111", "11A0000911", "1100000011", "1111111111"});
    constexpr Cell Place = {4, 3};
    battle.Build(TrapType::Chakram, Place);
    for (int column : {3, 4, 5, 6})
        Stand(battle, {column, 2}, UnitType::Peasant, 1e6f);
    for (int step = 0; step < 1500; ++step)
    {
        battle.Wait(0.02f);
        // Looked at in each of 1500 steps, so over 30 s, since a blade may be in the rock for a
        // moment only. Its own wall tile is allowed, as that is where it comes from.
        for (const auto* blade : Battle::Instance()->ParentOfShots().GetAllInChildren<Projectile>())
        {
            const Tile* tile = Field::Instance()->GetTile(blade->Position());
            ASSERT_TRUE(tile->GetCell() == Place || !tile->IsWall()) << "step " << step;
        }
    }
}

TEST(Trap_Blackhole, DragsEverybodyToItsMiddle)
{
    BattleFixture battle(ThrowingGround);
    Trap& trap = battle.Build(TrapType::Blackhole, {5, 2});
    Unit& left = Stand(battle, {3, 2}, UnitType::Peasant);
    Unit& right = Stand(battle, {7, 3}, UnitType::Peasant);
    battle.Wait(3);
    EXPECT_LT(Distance(left.Position(), trap.Position()), 0.15f);
    EXPECT_LT(Distance(right.Position(), trap.Position()), 0.15f);
}

// With all it can learn it would fling them to and fro.
TEST(Trap_Blackhole, HoldsThemInItsMiddleHoweverStrongItIs)
{
    BattleFixture battle(ThrowingGround);
    Trap& trap = battle.Build(TrapType::Blackhole, {5, 2});
    trap.Strengthen({.Force = 4});
    Unit& walker = battle.Spawn(UnitType::Peasant, {3, 2});
    battle.Wait(2);
    // Twenty looks in 0.4 s: somebody who is flung to and fro passes through the middle too, and a
    // single look might catch him just there.
    for (int step = 0; step < 20; ++step)
    {
        battle.Wait(0.02f);
        EXPECT_LT(Distance(walker.Position(), trap.Position()), 0.1f);
    }
}

// Three have no common pause, and nothing here hurts.
TEST(Trap_Blackhole, HoldsNobodyForEver)
{
    const std::vector<std::string> aroundAWall = {"1111111111", "A000000001", "1111111101",
                                                  "1111111101", "9000000001", "1111111111"};
    const auto timeToPass = [&](int row, int count) {
        BattleFixture battle(aroundAWall);
        for (int i = 0; i < count; ++i)
        {
            battle.Build(TrapType::Blackhole, {4 + i, row});
            // The holes start 1.5 s apart, so they don't pull and rest in step. That is the hard
            // case: there is hardly a moment when none of them works.
            battle.Wait(1.5f);
        }
        const Ref<Unit> walker = &battle.Spawn(UnitType::Peasant, {1, 1});
        float time = 0;
        // In steps of 0.5 s, which a float adds up exactly, so two runs can be compared for
        // equality. A result of 60 means that he never got out.
        for (; walker && time < 60; time += 0.5f)
            battle.Wait(0.5f);
        return time;
    };
    // He starts at {1, 1}, beside the way out. Holes at row 4 have two rows of rock between them
    // and him, so they mustn't cost him even one step against no holes at all.
    EXPECT_EQ(timeToPass(4, 3), timeToPass(4, 0)) << "through a wall";
    EXPECT_GT(timeToPass(1, 3), 10) << "it holds them for a while";
    EXPECT_LT(timeToPass(1, 3), 60);
}

TEST(Trap_Arcane, HitsWhoeverWalksOn)
{
    BattleFixture battle({"111111111111111", "A00000000000009", "111111111111111"});
    Trap& trap = battle.Build(TrapType::Arcane, {7, 2});
    for (int i = 0; i < 10; ++i)
    {
        battle.Spawn(UnitType::Peasant, {2, 1}).IncreaseMaxHP(1000);
        battle.Wait(2);
    }
    const auto uses = static_cast<double>(trap.GetStat(TrapCommonStatKey::Activation));
    const auto damage = static_cast<double>(trap.GetStat(TrapCommonStatKey::Damage));
    // Damage for each use against that of one hit: above 0.5, the balls do on average more than
    // half of what they would if each hit once.
    EXPECT_GT(damage / uses, trap.ModifiedDamage() * 0.5) << "most of its balls miss";
}

// He heads for somewhere, but gets nowhere.
TEST(Trap_Arcane, HitsWhoeverIsStuckInANiche)
{
    // The niche is the single tile {3, 1}, with rock on all sides and the machine right below it
    // at {3, 0}. He can't leave in the 60 s, so aiming ahead of where he seems to go would miss
    // him.
    BattleFixture battle({"1111111", "A000009", "1111111", "1110111", "1111111"});
    Trap& trap = battle.Build(TrapType::Arcane, {3, 0});
    battle.Spawn(UnitType::Peasant, {3, 1}).IncreaseMaxHP(1e5f);
    battle.Wait(60);
    const auto uses = static_cast<double>(trap.GetStat(TrapCommonStatKey::Activation));
    const auto damage = static_cast<double>(trap.GetStat(TrapCommonStatKey::Damage));
    EXPECT_GT(damage / uses, trap.ModifiedDamage() * 0.5);
}

// --------------------------------------------------------------------------- traits and charms

TEST(Trap_Chakram, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Chakram,
               .Rows = ThrowingGround,
               .At = {5, 4},
               .Duration = 20,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       // Three at a time in seconds 0, 5, 10 and so on, already slowed, so that a
                       // trait which needs a slowed enemy finds one.
                       for (int column : {4, 5, 6})
                           if (second % 5 == 0)
                               Stand(battle, {column, 2}, UnitType::Peasant, 400)
                                   .AddSubbuff(SubbuffType::SnareSlow, 20, {});
                   }}
        .Try();
}

TEST(Trap_Arcane, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Arcane,
               .Rows = ThrowingGround,
               .At = {5, 4},
               .Duration = 30,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       for (int i = 0; i < 10; ++i) // for the anima engine
                           battle.Spawn(UnitType::Peasant, {1, 1}).Dead(UnitDeathReason::Damage);
                       if (second % 5 == 0)
                           Stand(battle, {5, 2}, UnitType::Knight, 800)
                               .AddBuff({.Type = BuffType::Haste, .Duration = 20}, {});
                   }}
        .Try();
}

TEST(Trap_Blackhole, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Blackhole,
               .Rows = ThrowingGround,
               .At = {5, 2},
               .Duration = 150,
               .Play =
                   [](BattleFixture& battle, Trap& trap, int second) {
                       for (int i = 0; i < 3; ++i)
                           trap.Rearm(4); // so that it is used often enough
                       // They start on both sides of the hole at column 5, three and two tiles to
                       // its left and two to its right.
                       if (second % 6 == 0)
                           for (int column : {2, 3, 7})
                               battle.Spawn(UnitType::Peasant, {column, 1}).IncreaseMaxHP(5);
                   }}
        .Try();
}
