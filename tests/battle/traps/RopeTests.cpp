/*
 * Lets harpoons and chains catch somebody in a passage and checks what the rope does to him:
 * whether it drags, holds, hurts or controls him, and whether it lets go when its trap is removed.
 * The tests wait until the victim is caught, note his place or health, change one thing and
 * compare after a further wait. Victims who must last get a great deal of health. What a trap has
 * done is read from its statistics, which count in tenths.
 */
#include "../Halls.h"
#include "TrapScene.h"
#include "battle/traps/Projectile.h"
#include "data/Creatures.h"
#include "engine/sprites/Sprite.h"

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
    // Waits for the hook, three seconds at most, and stops soon after it catches, so that most of
    // the dragging is still to come.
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
    // With 5 health the hook itself is meant to kill him, so that hit and rope could both claim
    // the kill.
    Unit& unit = Stand(battle, {3, 4}, UnitType::Peasant, 5);
    static_cast<void>(unit);
    battle.Wait(2);
    // One kill in tenths; counted twice it would be 20.
    EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Kill), 10);
}

TEST(Trap_Chain, HoldsSomebodyBackForAWhile)
{
    BattleFixture battle(LongCorridor);
    Trap& trap = battle.Build(TrapType::Chain, {4, 1});
    Unit& unit = battle.Spawn(UnitType::Peasant, {3, 1});
    unit.IncreaseMaxHP(1000);
    battle.Wait(8);
    const float held = unit.Position().X;
    // Left to himself he would be farther on after eight seconds. Once the chain is gone, he has
    // to make more than two tiles in half that time.
    EXPECT_LT(held, battle.At({8, 1}).Position().X);
    Traps::Remove(trap);
    battle.Wait(4);
    EXPECT_GT(unit.Position().X, held + 2 * TileSize);
}

// Nor does it keep him for ever.
TEST(Trap_Chain, HurtsAlsoWhomItMakesItsPuppet)
{
    BattleFixture battle(LongCorridor);
    Trap& trap = battle.Build(TrapType::Chain, {4, 1});
    for (int tier = 1; tier <= 3; ++tier)
        trap.AddTrait(tier, 0, 0);
    const Ref<Unit> strong = &battle.Spawn(UnitType::Peasant, {2, 1});
    strong->IncreaseMaxHP(1e5f);
    bool wasPuppet = false;
    // Ends early once he is gone; 60 seconds is the most he may be kept.
    for (int second = 0; second < 60 && strong; ++second)
    {
        battle.Wait(1);
        // He may have died during the wait, so the reference is checked before he is asked.
        wasPuppet |= strong && strong->IsPuppet();
    }
    EXPECT_TRUE(wasPuppet);
    EXPECT_FALSE(strong);
    // Damage counts in tenths, so this asks for at least one full blow by the chain.
    EXPECT_GE(trap.GetStat(TrapCommonStatKey::Damage), 10 * trap.ModifiedDamage());
}

TEST(Trap_Chain, LetsGoOfItsPuppetWhenItIsSold)
{
    BattleFixture battle(LongCorridor);
    Trap& trap = battle.Build(TrapType::Chain, {4, 1});
    for (int tier = 1; tier <= 3; ++tier)
        trap.AddTrait(tier, 0, 0);
    Unit& puppet = Stand(battle, {5, 1}, UnitType::Warrior, 1e5f);
    battle.Wait(2);
    // Must hold before the sale, or his being free afterwards would prove nothing.
    ASSERT_TRUE(puppet.IsPuppet());
    Traps::Remove(trap);
    battle.Wait(0.1f);
    EXPECT_FALSE(puppet.IsPuppet());
}

TEST(Trap_Chain, SnapsWhileHeIsWeakAlsoWhenItIsSold)
{
    BattleFixture battle(LongCorridor);
    Trap& trap = battle.Build(TrapType::Chain, {4, 1});
    trap.AddTrait(1, 2, 0);
    trap.AddTrait(2, 1, 0);
    Unit& unit = Stand(battle, {5, 1}, UnitType::Warrior, 1e5f);
    battle.Wait(2);
    ASSERT_EQ(unit.WeaknessCount, 1);
    // Both are read before the trap goes, as its figures can't be asked for afterwards.
    const float before = unit.HP(), damage = trap.ModifiedDamage();
    Traps::Remove(trap);
    battle.Wait(0.1f);
    EXPECT_EQ(unit.WeaknessCount, 0);
    // The snap does five times the damage, and 1.3 times that because he is weak. If the weakness
    // were lifted before the snap, only the five would be left.
    EXPECT_NEAR(before - unit.HP(), 5 * 1.3f * damage, 1);
}

TEST(Trap_Chain, ShowsWhoIsBelowItsRoof)
{
    BattleFixture battle(LongCorridor);
    const Trap& trap = battle.Build(TrapType::Chain, {4, 1});
    const auto& roof = *trap.GetObject().FindChild("Roof")->GetComponent<Sprite>();
    battle.Wait(0.5f);
    EXPECT_EQ(roof.Alpha(), 1);
    Unit& unit = Stand(battle, {4, 1});
    battle.Wait(0.5f);
    EXPECT_LT(roof.Alpha(), 0.5f);
    // Taken away without dying, so the roof has to notice that he is gone and not only that he was
    // killed.
    unit.GetObject().Destroy();
    battle.Wait(0.5f);
    EXPECT_EQ(roof.Alpha(), 1);
}

TEST(Trap_Chain, FliesHomeOnlyWhileTimePasses)
{
    BattleFixture battle(LongCorridor);
    battle.Build(TrapType::Chain, {4, 1});
    Unit& unit = Stand(battle, {6, 1}, UnitType::Warrior, 1e5f);
    // Counts whatever is flying in the battle; only this trap throws anything here.
    const auto chains = [&] {
        return battle.TheWorld.Battle().GetAllInChildren<Projectile>().size();
    };
    battle.Wait(2);
    unit.Dead(UnitDeathReason::Damage);
    // Two steps are enough for the chain to turn back but not to arrive, so one is still in the
    // air when time stops.
    battle.Wait(0.04f);
    ASSERT_EQ(chains(), 1u);
    battle.TheWorld.Speed = 0;
    battle.Wait(1);
    EXPECT_EQ(chains(), 1u);
    battle.TheWorld.Speed = 1;
    battle.Wait(1);
    EXPECT_EQ(chains(), 0u);
}

TEST(Trap_Chain, YanksWithoutTiringHimOfControl)
{
    BattleFixture battle(LongCorridor);
    Trap& trap = battle.Build(TrapType::Chain, {4, 1});
    EXPECT_FLOAT_EQ(trap.ModifiedForce(), 30);
    Unit& unit = battle.Spawn(UnitType::Peasant, {4, 1});
    unit.IncreaseMaxHP(1000);
    battle.Rule().StartBattle();
    battle.Wait(7); // he has strained at it for a while
    // Gives the share of control that he would still feel. A full 1 means that seven seconds of
    // yanking haven't used up any of it.
    const float share = unit.AddCrowdControl();
    EXPECT_EQ(share, 1);
}
