#include "TrapScene.h"
#include "data/Creatures.h"

namespace
{
// Traps on the top wall look down a passage of six tiles.
const std::vector<std::string> Shaft = {"1111111", "A000009", "1000001", "1000001",
                                        "1000001", "1000001", "1111111"};
} // namespace

TEST(Trap_Harpoon, DragsWhomItHooksToItself)
{
    BattleFixture battle(Shaft);
    Trap& trap = battle.Build(TrapType::Harpoon, {3, 6});
    Unit& unit = Stand(battle, {3, 3}, UnitType::Peasant);
    const float from = unit.Position().Y;
    for (int tenth = 0; tenth < 30 && unit.HarpoonCount == 0; ++tenth)
        battle.Wait(0.1f);
    EXPECT_EQ(unit.HarpoonCount, 1);
    EXPECT_LT(unit.HP(), unit.MaxHP());
    battle.Wait(1.5f);
    EXPECT_GT(unit.Position().Y, from + TileSize / 2);
    Traps::Remove(trap);
    battle.Wait(0.1f);
    EXPECT_EQ(unit.HarpoonCount, 0); // the rope ends with its trap
}

TEST(Trap_Harpoon, CountsAKillOnce)
{
    BattleFixture battle(Shaft);
    Trap& trap = battle.Build(TrapType::Harpoon, {3, 6});
    Unit& unit = Stand(battle, {3, 4}, UnitType::Peasant, 5);
    static_cast<void>(unit);
    battle.Wait(2);
    EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Kill), 10);
}

TEST(Trap_Chain, HoldsSomebodyBackForAWhile)
{
    BattleFixture battle({"1111111111111111", "A000000000000009", "1111111111111111"});
    Trap& trap = battle.Build(TrapType::Chain, {4, 1});
    Unit& unit = battle.Spawn(UnitType::Peasant, {3, 1});
    unit.IncreaseMaxHP(1000);
    battle.Wait(8);
    const float held = unit.Position().X;
    EXPECT_LT(held, battle.At({8, 1}).Position().X);
    Traps::Remove(trap);
    battle.Wait(4);
    EXPECT_GT(unit.Position().X, held + 2 * TileSize);
}
