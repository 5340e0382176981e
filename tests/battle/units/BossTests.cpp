// The bosses, as the player meets them.
#include "../BattleFixture.h"

#include "battle/units/UnitVisual.h"

#include <gtest/gtest.h>

static const std::vector<std::string> Hall = {"111111111111", "100000000001", "A00000000009",
                                              "100000000001", "111111111111"};
constexpr DamageInfo Deadly = {.Damage = 100000, .DamageSourceIndex = 2000};

// ------------------------------------------------------------------------------------- the frog

TEST(BossFrog, IsSeventeenInAll)
{
    BattleFixture battle(Hall);
    const float hp = battle.Spawn(UnitType::Boss_Frog, {5, 2}).MaxHP();
    std::vector<float> slain;
    for (int round = 0; round < 4; ++round)
    {
        for (const Ref<Unit>& frog : Units::All(SideType::Enemy))
        {
            slain.push_back(frog->MaxHP());
            frog->Dead(UnitDeathReason::Damage);
        }
        battle.Wait(0.1f);
    }
    ASSERT_EQ(slain.size(), 17u);
    EXPECT_FLOAT_EQ(slain[1], hp / 2);
    EXPECT_FLOAT_EQ(slain.back(), hp / 4);
}

TEST(BossFrog, StaysWholeInAPortal)
{
    BattleFixture battle(Hall);
    battle.Spawn(UnitType::Boss_Frog, {5, 2}).Dead(UnitDeathReason::EnterPortal);
    battle.Wait(0.1f);
    EXPECT_TRUE(Units::All(SideType::Enemy).empty());
}

TEST(BossFrog, HopsToThePortalAndCantBeStunnedInTheAir)
{
    BattleFixture battle(Hall);
    Unit& frog = battle.Spawn(UnitType::Boss_Frog, {2, 2});
    const Vec2 from = frog.Position();
    int leaps = 0;
    for (int i = 0; i < 500; ++i)
    {
        const bool wasLeaping = frog.State() == Unit::UnitState::Move;
        battle.Wait(0.02f);
        leaps += !wasLeaping && frog.State() == Unit::UnitState::Move;
        EXPECT_EQ(frog.IsStunImmune, frog.State() == Unit::UnitState::Move);
    }
    EXPECT_GE(leaps, 4);
    EXPECT_GT(frog.Position().X, from.X + TileSize);
}

TEST(BossFrog, LandsOnBarricadesUntilTheyBreak)
{
    BattleFixture battle({"111111111111", "A00000000009", "111111111111"});
    battle.Spawn(UnitType::Boss_Frog, {2, 1});
    const Ref<Trap> barricade = &battle.Build(TrapType::Barricade, {6, 1});
    battle.Wait(25);
    EXPECT_FALSE(barricade);
}
