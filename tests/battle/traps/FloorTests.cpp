#include "TrapScene.h"

#include "battle/units/UnitBuffs.h"
#include "data/Creatures.h"

namespace
{
const std::vector<std::string> Corridor = {"1111111111111111", "A000000000000009",
                                           "1111111111111111"};
} // namespace

TEST(Trap_Grind, JamsWhenItsMouthIsFullAndClearsAgain)
{
    BattleFixture battle(Corridor);
    Trap& trap = battle.Build(TrapType::Grind, {5, 1});
    Stand(battle, {5, 1}, UnitType::Peasant, 10000);
    battle.Wait(15);
    const auto eaten = trap.GetStat(TrapCommonStatKey::Damage);
    EXPECT_GT(eaten, 500);
    battle.Wait(2);
    EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Damage), eaten) << "it is jammed";
    EXPECT_GT(trap.GetTopPanelCooldownProgress(), 0);
    battle.Wait(15);
    EXPECT_GT(trap.GetStat(TrapCommonStatKey::Damage), eaten);
}

TEST(Trap_Tar, SlowsWhoeverIsInIt)
{
    BattleFixture battle(Corridor);
    battle.Build(TrapType::Tar, {5, 1});
    Unit& unit = battle.Spawn(UnitType::Peasant, {5, 1});
    const float speed = unit.MoveSpeed();
    battle.Wait(0.3f);
    EXPECT_NEAR(unit.MoveSpeed(), speed * 0.65f, speed * 0.05f);
    battle.Wait(5);
    EXPECT_NEAR(unit.MoveSpeed(), speed, speed * 0.05f);
}

TEST(Trap_Spring, ThrowsFourFartherThanEight)
{
    float ways[2];
    for (int crowd : {4, 8})
    {
        BattleFixture battle(Corridor);
        battle.Build(TrapType::Spring, {3, 1}, Facing::Right);
        std::vector<Unit*> units;
        for (int i = 0; i < crowd; ++i)
            units.push_back(&Stand(battle, {3, 1}, UnitType::Peasant));
        float sum = 0;
        battle.Wait(1.2f);
        for (const Unit* unit : units)
            sum += unit->Position().X - battle.At({3, 1}).Position().X;
        ways[crowd == 8] = sum / static_cast<float>(crowd);
    }
    EXPECT_GT(ways[0], TileSize);
    EXPECT_LT(ways[1], ways[0] * 0.8f);
}

TEST(Trap_Spin, CutsForAsLongAsSheIsOut)
{
    BattleFixture battle(Corridor);
    Trap& trap = battle.Build(TrapType::Spin, {5, 1});
    for (int second = 0; second < 4; ++second)
    {
        for (int i = 0; i < 5; ++i)
            battle.Spawn(UnitType::Peasant, {4, 1});
        battle.Wait(1);
    }
    EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Activation), 10);
    EXPECT_GT(trap.GetStat(TrapCommonStatKey::Damage), 0);
}

TEST(Trap_Harvester, IsPaidWhenASoulArrives)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    Trap& trap = battle.Build(TrapType::Harvester, {5, 1});
    Unit& unit = Stand(battle, {6, 1});
    Unit& other = Stand(battle, {12, 1});
    battle.Wait(1);
    ASSERT_TRUE(unit.HasBuff(BuffType::SoulHarvest));
    unit.Dead(UnitDeathReason::Damage);
    other.Dead(UnitDeathReason::Damage);
    const float gold = manager.Gold();
    battle.Wait(0.5f);
    EXPECT_EQ(manager.Gold(), gold) << "it is still on its way";
    battle.Wait(1.5f);
    EXPECT_EQ(manager.Gold(), gold + 5);
    EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Gold), 50);
}

TEST(Trap_Bolt, ShootsFourAtOnce)
{
    BattleFixture battle({"1111111", "A000009", "1000001", "1000001", "1111111"});
    Trap& trap = battle.Build(TrapType::Bolt, {3, 4});
    Unit& unit = Stand(battle, {3, 3}, UnitType::Peasant);
    battle.Wait(1.5f);
    const float hits = (unit.MaxHP() - unit.HP()) / trap.ModifiedDamage();
    EXPECT_GE(hits, 1.9f); // those in the middle
    EXPECT_LE(hits, 4.1f);
}
