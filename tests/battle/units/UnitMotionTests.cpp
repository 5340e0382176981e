#include "../BattleFixture.h"

#include <gtest/gtest.h>

TEST(UnitMotion, BringsEveryoneRoundTheCornerToThePortal)
{
    BattleFixture battle({"1111111", "1000001", "1011101", "A011109", "1111111"});
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    manager.StartBattle();
    battle.Wait(20);
    EXPECT_EQ(manager.Record.Leaks, 1);
}

// However they are pressed, nobody is pushed into a wall, and all arrive.
TEST(UnitMotion, SqueezesACrowdThroughADoorway)
{
    BattleFixture battle({"11111111111", "10000100001", "10000100001", "A0000000009", "10000100001",
                          "10000100001", "11111111111"});
    std::vector<Ref<Unit>> crowd;
    int arrived = 0, lost = 0;
    for (int i = 0; i < 200; ++i)
    {
        Unit& unit = battle.Spawn(UnitType::Peasant, {1 + i % 4, 1 + i / 4 % 5});
        unit.Died.Add(&battle.TheWorld.Battle(), [&](Unit&, UnitDeathReason reason) {
            ++(reason == UnitDeathReason::EnterPortal ? arrived : lost);
        });
    }
    battle.Wait(60);
    EXPECT_EQ(lost, 0);
    EXPECT_EQ(arrived, 200);
}

TEST(UnitMotion, SlidesWhenThrownAndStopsAtWalls)
{
    BattleFixture battle({"111111111", "A00000009", "111111111"});
    Unit& who = battle.Spawn(UnitType::Peasant, {4, 1});
    const Vec2 from = who.Position();
    who.Knockback({-1, 0}, 150, 0);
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

TEST(UnitMotion, MindsNoWeakPush)
{
    BattleFixture battle({"111111111", "A00000009", "111111111"});
    Unit& who = battle.Spawn(UnitType::Peasant, {4, 1});
    who.Knockback({1, 0}, 1, 0.4f);
    EXPECT_EQ(who.State(), Unit::UnitState::Move);
}

TEST(UnitMotion, RunsBackInFear)
{
    BattleFixture battle({"111111111", "A00000009", "111111111"});
    Unit& who = battle.Spawn(UnitType::Peasant, {5, 1});
    battle.Wait(1);
    const float from = who.Position().X;
    who.AddSubbuff(SubbuffType::Fear, 2, {});
    battle.Wait(1.8f);
    EXPECT_LT(who.Position().X, from - 0.2f);
    battle.Wait(2.5f);
    EXPECT_GT(who.Position().X, from - 0.2f);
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
