/*
 * Plays small battles through and checks what is left of them: who won, who stands where, what a
 * stat or a death has set off. Each test draws a field with BattleFixture, places units and traps
 * on it and lets time pass with Wait. Tests that need waves, gold or stats of a stage call Rule
 * first, and only then ChangeStat and StartBattle. Some checks follow without any Wait, because
 * the effect has to be there when the call returns.
 */
#include "../BattleFixture.h"
#include "../Halls.h"

#include "battle/control/GameUtilities.h"
#include "battle/control/PrefabManager.h"
#include "battle/level/LevelSource.h"
#include "battle/traps/Projectile.h"
#include "data/Creatures.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "profile/UserProfile.h"

#include <gtest/gtest.h>

TEST(Battle, IsWonByTrapsThatStandInTheWay)
{
    BattleFixture battle(Corridor);
    // Columns 2 to 9 are spiked, which leaves only the cells next to the entrance and the exit
    // free. Full life at the end shows that nobody got through.
    for (int column = 2; column < 10; ++column)
        battle.Build(TrapType::Spike, {column, 1});
    battle.Build(TrapType::Dart, {6, 2}, Facing::Down);
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
    const int life = manager.Life();
    manager.StartBattle();
    battle.Wait(31);
    EXPECT_EQ(manager.State(), BattleState::Won);
    EXPECT_EQ(manager.Life(), life);
    EXPECT_GT(manager.Gold(), 0);
}

TEST(Battle, IsLostWhenNobodyStopsThem)
{
    BattleFixture battle(Corridor);
    SpawnData crowd(0, UnitType::Warrior, 0);
    // The crowd has to be large enough to use up all lives within the 40 seconds below.
    crowd.Count = 20;
    GameManager& manager = battle.Rule({crowd});
    manager.StartBattle();
    battle.Wait(40);
    EXPECT_EQ(manager.State(), BattleState::Lost);
}

// What is only seen draws from a stream of its own, which runs on from battle to battle.
TEST(Battle, IsTheSameWhateverItLooksLike)
{
    UserProfile::InitForTitle();
    // Plays the same minute under another seed for looks and notes where everybody stands after
    // each second. If anything visible drew from the battle's own random numbers, later places
    // would shift.
    const auto play = [](int looks) {
        Looks::Seed(looks);
        BattleFixture battle(LevelSource::GetFieldData("L9A_FoundryRow")); // has carts and clutter
        std::vector<Vec2> places;
        for (int second = 0; second < 60; ++second)
        {
            Units::SpawnAtEntrance(UnitType::Warrior, 0, -1);
            // Seconds 0, 10 and so on to 50 put six demons side by side, in columns 6 to 11.
            if (second % 10 == 0) // at their posts, they look about
                battle.Spawn(UnitType::Demon, {6 + second / 10, 8});
            battle.Wait(1);
            for (const Ref<Unit>& unit : Units::All(SideType::All))
                places.push_back(unit->Position());
        }
        return places;
    };
    // Compared exactly and in order, so the number of units and their sequence must agree as well
    // as their places.
    EXPECT_EQ(play(1), play(2));
}

// However much land and runes take, and on the easiest stage that somebody may draw.
TEST(Enemies, KeepAQuarterOfTheirWeight)
{
    for (const float difficulty : {1.0f, 0.1f})
    {
        BattleFixture battle(Corridor);
        // Before Rule, which hands it to the stage.
        battle.Difficulty = difficulty;
        battle.Rule();
        const float whole = battle.Spawn(UnitType::Thief, {3, 1}).GetBody().Mass();
        // Far more than there is to lose. Without a lower bound the mass would end at nothing or
        // below; a quarter of what the same stage gave before has to remain.
        Battle::ChangeStat(StatType::Mass, {-3, 0});
        EXPECT_NEAR(battle.Spawn(UnitType::Thief, {3, 1}).GetBody().Mass(), whole / 4, 1e-4f);
    }
}

// What the dead set off joins one queue.
TEST(Battle, WorksOffTwoHundredDeedsInALoop)
{
    BattleFixture battle(Corridor);
    Unit& peasant = battle.Spawn(UnitType::Peasant, {3, 1});
    int count = 0;
    // Refers to itself and to count by reference, so both must live until the last deed is done.
    // Each call but the last spawns and kills one peasant, whose death asks for the next call: 199
    // more deaths after the first one.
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
    // No frame has passed since the blow, so the whole chain must have run before Damage returned.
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
        // Too weak to break the wall. The first blow brings the count to 1, and the next two must
        // leave it there.
        wall.Damage({.Damage = 1});
        EXPECT_EQ(listener.Warnings, 1);
    }
    EXPECT_TRUE(wall.IsDestroyableWall());
}

TEST(Shots, HaveATemplateEach)
{
    // Goes through the enumeration up to Count, so a new type without a template fails here and
    // its number is printed.
    for (int type = 0; type < static_cast<int>(ProjectileType::Count); ++type)
        EXPECT_TRUE(PrefabManager::GetProjectilePrefab(ProjectileType(type))) << type;
}

// With the rune, the blood of many who died at once gathers, and somebody gets up.
TEST(BloodOrb, BecomesAGolemOutOfFive)
{
    BattleFixture battle({"11111111", "A0000009", "11111111"});
    GameManager& manager = battle.Rule();
    // One orb for every four deaths: 16 make four orbs, and the 20 further down make five.
    Battle::ChangeStat(StatType::BloodOrbSpawnUnitDeathCount, {0, 4});
    manager.StartBattle();
    for (int i = 0; i < 16; ++i)
        battle.Spawn(UnitType::Peasant, {3, 1}).Dead(UnitDeathReason::Damage);
    battle.Wait(8);
    EXPECT_EQ(Units::EnemyCount(), 0) << "four are too few";
    for (int i = 0; i < 20; ++i)
        battle.Spawn(UnitType::Peasant, {3, 1}).Dead(UnitDeathReason::Damage);
    battle.Wait(3);
    ASSERT_EQ(Units::EnemyCount(), 1);
    EXPECT_EQ(Units::All(SideType::Enemy).front()->GetType(), UnitType::BloodGolem);
}

TEST(BloodOrb, ComesOfNobodyWhoGotAway)
{
    BattleFixture battle({"11111111", "A0000009", "11111111"});
    GameManager& manager = battle.Rule();
    Battle::ChangeStat(StatType::BloodOrbSpawnUnitDeathCount, {0, 2});
    manager.StartBattle();
    // Two deaths are just enough for one orb. It is counted without any Wait, so it has to appear
    // with the second death. Those who left come first, while there is no orb yet that could be
    // mistaken for theirs.
    const auto orbsAfter = [&](UnitDeathReason reason) {
        for (int i = 0; i < 2; ++i)
            battle.Spawn(UnitType::Peasant, {3, 1}).Dead(reason);
        return Battle::Instance()->ParentOfShots().GetAllInChildren<Projectile>().size();
    };
    EXPECT_EQ(orbsAfter(UnitDeathReason::EnterPortal), 0u);
    EXPECT_EQ(orbsAfter(UnitDeathReason::Damage), 1u);
}

TEST(Overkill, GoesOnToSomebodyElse)
{
    BattleFixture battle({"11111111", "A0000009", "11111111"});
    Unit& killer = battle.Spawn(UnitType::Demon, {1, 1});
    Unit& dying = battle.Spawn(UnitType::Peasant, {3, 1});
    Unit& next = battle.Spawn(UnitType::Peasant, {4, 1});
    // Enough to outlive all shots, and standing idle keeps the target near. The HP are noted only
    // after this, or the increase would spoil the difference.
    next.IncreaseMaxHP(1000);
    next.SetState(Unit::UnitState::Idle);
    const float before = next.HP();
    constexpr int Shots = 20;
    for (int i = 0; i < Shots; ++i)
        GameUtilities::SpawnOverkillProjectile(dying, 1, EffectSourceContext::FromUnit(&killer));
    // The shots are already under way when their first victim dies, so they have to look for
    // another one.
    dying.Dead(UnitDeathReason::Damage);
    battle.Wait(3);
    // Some may miss: 16 of 20 points of damage are enough.
    EXPECT_GE(before - next.HP(), 0.8f * Shots);
}
