#include "../BattleFixture.h"

#include <gtest/gtest.h>

static const std::vector<std::string> Corridor = {"111111111111", "A00000000009", "111111111111"};

TEST(Battle, IsWonByTrapsThatStandInTheWay)
{
    BattleFixture battle(Corridor);
    for (int column = 2; column < 10; ++column)
        battle.Build(TrapType::Spike, {column, 1});
    battle.Build(TrapType::Dart, {6, 2}, Facing::Down);
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    const int life = manager.Life();
    manager.StartBattle();
    battle.Wait(30);
    EXPECT_EQ(manager.State(), BattleState::Won);
    EXPECT_EQ(manager.Life(), life);
    EXPECT_GT(manager.Gold(), 0);
}

TEST(Battle, IsLostWhenNobodyStopsThem)
{
    BattleFixture battle(Corridor);
    SpawnData crowd(0, UnitType::Warrior, 0);
    crowd.Count = 20;
    GameManager& manager = battle.Rule({crowd});
    manager.StartBattle();
    battle.Wait(40);
    EXPECT_EQ(manager.State(), BattleState::Lost);
}

// What the dead set off joins one queue.
TEST(Battle, WorksOffTwoHundredDeedsInALoop)
{
    BattleFixture battle(Corridor);
    Unit& peasant = battle.Spawn(UnitType::Peasant, {3, 1});
    int count = 0;
    std::function<void()> chain = [&] {
        if (++count < 200)
        {
            Unit& next = battle.Spawn(UnitType::Peasant, {3, 1});
            next.Died.Add(&battle.TheWorld.Battle(),
                          [&](Unit&, UnitDeathReason) { Battle::AfterBlow(chain); });
            next.Damage({.Damage = 1000});
            EXPECT_TRUE(next.IsDead());
        }
    };
    peasant.Died.Add(&battle.TheWorld.Battle(),
                     [&](Unit&, UnitDeathReason) { Battle::AfterBlow(chain); });
    EXPECT_TRUE(peasant.Damage({.Damage = 1000}));
    EXPECT_EQ(count, 200);
}

// The player may be looking elsewhere; many blows are still one wall.
TEST(Battle, WarnsOnceWhenACrackedWallGivesWay)
{
    BattleFixture battle({"A00000000009", "1111@1111111"});
    struct : Component, BattleScreen
    {
        void ShowMessage(Message kind, const std::string&, float) override
        {
            Warnings += kind == Message::Warning;
        }
        int Warnings = 0;
    } listener;
    Battle::Instance()->AddScreen(listener);
    Tile& wall = battle.At({4, 0});
    for (int blow = 0; blow < 3; ++blow)
    {
        wall.Damage({.Damage = 1});
        EXPECT_EQ(listener.Warnings, 1);
    }
    EXPECT_TRUE(wall.IsDestroyableWall());
}
