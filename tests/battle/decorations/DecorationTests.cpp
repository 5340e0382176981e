#include "../BattleFixture.h"
#include "battle/decorations/Decoration_Destroyable.h"

#include <gtest/gtest.h>

static const std::vector<std::string> Yard = {"111111111111", "100000000001", "100000000001",
                                              "A00000000009", "100000000001", "111111111111"};

static Decoration_Destroyable& Put(const BattleFixture& battle, std::string type, Cell cell,
                                   DecorationData data = {})
{
    data.Type = type;
    auto* made =
        dynamic_cast<Decoration_Destroyable*>(Decoration::Install(type, battle.At(cell), data));
    EXPECT_TRUE(made) << type;
    return *made;
}

TEST(Barrel, HurtsAllAroundAndSetsOffTheNextOne)
{
    BattleFixture battle(Yard);
    auto& first = Put(battle, "ExplosiveBarrel", {4, 2});
    const Ref<Decoration_Destroyable> second = &Put(battle, "ExplosiveBarrel", {5, 2});
    const Ref<Unit> near = &battle.Spawn(UnitType::Peasant, {4, 3});
    const Ref<Unit> far = &battle.Spawn(UnitType::Peasant, {10, 2});
    battle.Wait(0.1f);
    first.Hittable().Damage({.Damage = 1000});
    EXPECT_FALSE(second);
    EXPECT_FALSE(near);
    EXPECT_TRUE(far);
    EXPECT_TRUE(battle.At({4, 2}).IsPassable());
}

TEST(Tomb, ReleasesItsTroopAndFreesItsGround)
{
    BattleFixture battle(Yard);
    DecorationData data;
    data.UnitType = UnitType::Warrior;
    data.SpawnerUnitCount = 4;
    data.SpawnerInterval = 0.3f;
    auto& tomb = Put(battle, "Tomb", {5, 4}, data);
    battle.Wait(0.1f);
    for (Cell cell : {Cell{5, 4}, Cell{6, 4}, Cell{5, 3}, Cell{6, 3}})
        EXPECT_FALSE(battle.At(cell).IsPassable());
    tomb.Hittable().Damage({.Damage = 10000});
    battle.Wait(2);
    EXPECT_EQ(Units::EnemyCount(), 4);
    for (Cell cell : {Cell{5, 4}, Cell{6, 4}, Cell{5, 3}, Cell{6, 3}})
        EXPECT_TRUE(battle.At(cell).IsPassable());
}

TEST(Totem, StrengthensWhoPassesUntilItBreaks)
{
    BattleFixture battle(Yard);
    DecorationData data;
    data.TotemType = TotemType::Emboldening;
    auto& totem = Put(battle, "Totem", {5, 3}, data);
    Unit& warrior = battle.Spawn(UnitType::Warrior, {5, 2});
    const float before = warrior.MaxHP();
    battle.Wait(0.8f);
    EXPECT_GT(warrior.MaxHP(), before);
    totem.Hittable().Damage({.Damage = 10000});
    EXPECT_FALSE(totem.IsActivated());
    EXPECT_TRUE(battle.At({5, 3}).IsPassable());
}
