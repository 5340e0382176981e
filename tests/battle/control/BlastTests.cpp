/*
 * Sets off blasts and frost at chosen cells and checks whom they reach. Everything is compared
 * straight after the call, without a Wait, since both act at once.
 */
#include "../BattleFixture.h"
#include "battle/control/GameUtilities.h"
#include "battle/control/hits/Blast.h"
#include "data/Creatures.h"

#include <gtest/gtest.h>

static const std::vector<std::string> BlastSite = {"111111111", "A00000009", "100000001",
                                                   "111111111"};

// One neighbour and one unit three cells away show the range, and the bomb itself stands in the
// centre but is left out.
TEST(Blast, HurtsAndThrowsAllAroundButWhoBursts)
{
    BattleFixture battle(BlastSite);
    Unit& bomb = battle.Spawn(UnitType::Peasant, {4, 1});
    Unit& near = battle.Spawn(UnitType::Peasant, {5, 1});
    Unit& far = battle.Spawn(UnitType::Peasant, {7, 1});
    // Burst removes whom it kills, so near can't be asked afterwards; this Ref turns empty
    // instead.
    const Ref<Unit> victim = &near;
    EXPECT_EQ((Blast{.Range = 0.5f, .Damage = 1000, .Ignored = &bomb}.Burst(bomb.Position())), 1);
    EXPECT_FALSE(victim);
    EXPECT_EQ(bomb.HP(), bomb.MaxHP());
    EXPECT_EQ(far.HP(), far.MaxHP());
}

TEST(Blast, GrowsWithThePlayersRange)
{
    BattleFixture battle(BlastSite);
    Unit& peasant = battle.Spawn(UnitType::Peasant, {6, 1});
    const Blast blast = {.Range = 0.36f, .Damage = 1};
    blast.Burst(battle.At({4, 1}).Position());
    EXPECT_EQ(peasant.HP(), peasant.MaxHP());
    // The blast itself stays the same object, so Burst must look up the stat each time.
    Battle::ChangeStat(StatType::ExplosionRange, {2, 0});
    blast.Burst(battle.At({4, 1}).Position());
    EXPECT_LT(peasant.HP(), peasant.MaxHP());
}

TEST(GameUtilities, FrostStopsEnemiesOnly)
{
    BattleFixture battle(BlastSite);
    Unit& enemy = battle.Spawn(UnitType::Peasant, {4, 1});
    // On the same cell as the enemy, so that only its side can spare it.
    Unit& minion = battle.Spawn(UnitType::Peasant, {4, 1});
    minion.SetSide(SideType::Player);
    GameUtilities::Frost(enemy.Position(), 0.5f, 2, {});
    EXPECT_TRUE(enemy.HasBuff(BuffType::Ice));
    EXPECT_TRUE(enemy.IsStun());
    EXPECT_FALSE(minion.IsStun());
}
