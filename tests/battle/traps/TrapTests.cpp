/*
 * Tries traps, their shots and the consumables in small battles, one or more for each test. A test
 * sets up a hall, installs something through the fixture or through Traps, lets time pass, and
 * then reads ranges, statistics, gold or health. Where no time passes before the reading, the
 * effect has to show at once. Statistics of a trap are tenths, so one activation reads 10. The
 * player's profile outlives a battle, so the test that changes it resets it at the end.
 */
#include "../BattleFixture.h"
#include "../Halls.h"

#include "battle/traps/Projectile.h"
#include "battle/traps/consumables/ConsumableSkill.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "data/Creatures.h"
#include "data/traps/TrapData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <gtest/gtest.h>

namespace
{

// The range is relative to the trap and lies towards negative y here, so the minus turns its edge
// into a length.
float Reach(const Trap& trap) { return -trap.Range().Hit.Min.Y; }
} // namespace

TEST(Trap, ReachesUpToTheFirstWallAndFartherWhenThatFalls)
{
    BattleFixture battle(Chamber);
    Trap& dart = battle.Build(TrapType::Dart, {3, 4});
    // Half of its own tile and the open rows 3, 2 and 1 make 3.5 tiles. A wall in row 2 leaves row
    // 3 alone, which makes 1.5.
    EXPECT_NEAR(Reach(dart), 3.5f * TileSize, 1e-4f);
    Field::Instance()->ChangeTile(battle.At({3, 2}), TileType::Wall);
    battle.Wait(0.04f);
    EXPECT_NEAR(Reach(dart), 1.5f * TileSize, 1e-4f);
    Field::Instance()->RemoveWall(battle.At({3, 2}));
    battle.Wait(0.04f);
    EXPECT_NEAR(Reach(dart), 3.5f * TileSize, 1e-4f);
}

// The player is shown the range before he builds, by the template's trap.
TEST(Trap, HasTheRangeThatWasPromised)
{
    BattleFixture battle(Chamber);
    const Trap& promised = *Template::Get<Trap>("Trap_Dart");
    for (auto [cell, facing] : {std::pair{Cell{3, 4}, Facing::Down},
                                {Cell{0, 2}, Facing::Right},
                                {Cell{6, 2}, Facing::Left},
                                {Cell{2, 0}, Facing::Up}})
    {
        const TrapRange range = promised.RangeAt(battle.At(cell), facing);
        Trap& built = battle.Build(TrapType::Dart, cell, facing);
        EXPECT_EQ(built.Range().Sight, range.Sight);
        EXPECT_EQ(built.Range().Hit, range.Hit);
        // A range is relative, so it is moved to the trap before asking whether it covers the
        // middle cell {3, 2}. The trap in column 2 looks along its own column and is excused.
        EXPECT_TRUE(range.Hit.Moved(built.Position()).Contains(battle.At({3, 2}).Position()) ||
                    cell.Column == 2);
    }
}

TEST(Trap, GrowsByStatsAndTellsSoAtOnce)
{
    // The hall is long so that the far wall does not cut the reach short when it grows by a fifth.
    BattleFixture battle({"1111", "A009", "1001", "1001", "1001", "1001", "1001", "1001", "1111"});
    Trap& dart = battle.Build(TrapType::Dart, {1, 8});
    const float reach = Reach(dart), damage = dart.ModifiedDamage();
    Battle::ChangeStat(StatType::ProjectileTrapRange, {0.2f, 0});
    Battle::ChangeStat(StatType::ProjectileTrapDamage, {0.5f, 0});
    EXPECT_NEAR(Reach(dart), reach * 1.2f, 1e-4f);
    EXPECT_NEAR(dart.ModifiedDamage(), damage * 1.5f, 1e-4f);
}

TEST(Trap, StrikesAsSoonAsSomebodyStepsIn)
{
    BattleFixture battle(Corridor);
    Trap& spike = battle.Build(TrapType::Spike, {5, 1});
    battle.Wait(5);
    EXPECT_EQ(spike.GetStat(TrapCommonStatKey::Activation), 0);
    battle.Spawn(UnitType::Peasant, {5, 1});
    battle.Wait(0.12f);
    EXPECT_EQ(spike.GetStat(TrapCommonStatKey::Activation), 10); // statistics are tenths
}

TEST(Trap, ReloadsFasterWhileItIsBoosted)
{
    BattleFixture battle(Corridor);
    Trap& spike = battle.Build(TrapType::Spike, {5, 1});
    const float plain = spike.AdjustedCooldown();
    // Reload adds to the rate, so 1 + 0.5 divides the cooldown by 1.5. A second boost of the same
    // name prolongs the first and does not add to it, or the divisor would be 2.
    spike.AddBoost("Test", {.Reload = 0.5f}, 1);
    EXPECT_NEAR(spike.AdjustedCooldown(), plain / 1.5f, 1e-4f);
    spike.AddBoost("Test", {.Reload = 0.5f}, 2); // lasts longer, and is no stronger
    EXPECT_NEAR(spike.AdjustedCooldown(), plain / 1.5f, 1e-4f);
    // The first boost alone would have ended at 1; prolonged, it runs until 2. The true in the
    // next call makes the boosts add up: 1 + 0.5 + 0.5 = 2. At 2.5 both are over.
    battle.Wait(1.5f);
    spike.AddBoost("Test", {.Reload = 0.5f}, 0.1f, true);
    EXPECT_NEAR(spike.AdjustedCooldown(), plain / 2, 1e-4f);
    battle.Wait(1);
    EXPECT_NEAR(spike.AdjustedCooldown(), plain, 1e-4f);
}

// The clip that a stun replaces never tells its end.
TEST(Trap, FiresAgainAfterAStunInTheMidstOfItsAttack)
{
    BattleFixture battle(Corridor);
    Trap& spike = battle.Build(TrapType::Spike, {5, 1});
    // He has health enough to outlive the blows, so that his death does not end the attack before
    // the stun does.
    battle.Spawn(UnitType::Warrior, {5, 1}).SetMaxHP(1e6f);
    battle.Wait(0.14f);
    ASSERT_EQ(spike.GetStat(TrapCommonStatKey::Activation), 10);
    // The stun lasts from 0.14 to 1.14. At 1.04 it still holds, so the count stays at 10. At 1.34
    // it is over, and with a new peasant on its tile the trap must have struck again.
    spike.Stun(1);
    battle.Wait(0.9f);
    EXPECT_EQ(spike.GetStat(TrapCommonStatKey::Activation), 10);
    Unit& next = battle.Spawn(UnitType::Peasant, {5, 1});
    battle.Wait(0.3f);
    EXPECT_EQ(spike.GetStat(TrapCommonStatKey::Activation), 20);
    static_cast<void>(next);
}

TEST(Trap, LearnsOneTraitOfEachTierInTheirOrder)
{
    BattleFixture battle(Corridor);
    Trap& spike = battle.Build(TrapType::Spike, {5, 1});
    // Refused are tier 2 before tier 1, an index that the data do not have, and further down a
    // second trait of tier 1. None of them costs anything, as the 100 spent at the end show.
    EXPECT_FALSE(spike.AddTrait(2, 0, 100));
    EXPECT_FALSE(spike.AddTrait(1, 99, 100));
    EXPECT_FALSE(spike.AddFreeTrait()); // there is no player who has chosen one
    EXPECT_TRUE(spike.AddTrait(1, 1, 100));
    EXPECT_FALSE(spike.AddTrait(1, 0, 100));
    EXPECT_TRUE(spike.HasTrait({1, 1}));
    EXPECT_FALSE(spike.HasTrait({1, 0}));
    EXPECT_EQ(spike.SpentGold(), 100);
}

TEST(Traps, AreSoldForAllBeforeTheBattleAndForLessInIt)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    Trap& first = *Traps::Install(battle.At({4, 1}), TrapType::Spike, Facing::Down, {.Price = 300});
    first.AddTrait(1, 0, 200);
    const float gold = manager.Gold();
    // The 300 for the trap and the 200 for its trait come back in full.
    EXPECT_EQ(Traps::Sell(battle.At({4, 1})), 500);
    EXPECT_EQ(manager.Gold(), gold + 500);
    EXPECT_EQ(Traps::Count(TrapType::Spike), 0);
    Traps::Install(battle.At({4, 1}), TrapType::Spike, Facing::Down, {.Price = 300});
    // Ground that falls before the battle pays back the whole 300, which makes 800 with the 500
    // from the sale.
    Field::Instance()->ClearTile(battle.At({4, 1}), Field::Leaving::Fallen);
    EXPECT_EQ(manager.Gold(), gold + 800) << "its ground has gone";

    for (int column : {4, 5, 6})
        Traps::Install(battle.At({column, 1}), TrapType::Spike, Facing::Down,
                       {.Price = column == 6 ? 50 : 300});
    manager.StartBattle();
    // In the battle 300 brings 200, unless the second argument asks for the whole price. The same
    // loss of 100 would take the price of 50 below zero, so that one brings 0.
    EXPECT_EQ(Traps::Sell(battle.At({4, 1})), 200);
    EXPECT_EQ(Traps::Sell(battle.At({5, 1}), true), 300);
    EXPECT_EQ(Traps::Sell(battle.At({6, 1})), 0); // never less
    EXPECT_EQ(Traps::Sell(battle.At({6, 1})), 0); // there is none any more
}

TEST(Traps, ArePaidForWhenALairGrowsOverThemAlsoIfNobodyMaySellThem)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    Tile& tile = battle.At({4, 1});
    Traps::Install(tile, TrapType::Spike, Facing::Down, {.Price = 300})->IsSellable = false;
    manager.StartBattle();
    const float gold = manager.Gold();
    // The refused sale brings nothing and leaves the trap standing. The tile can therefore still
    // be cleared with a refund, which pays the full 300 although the battle is on.
    EXPECT_EQ(Traps::Sell(tile), 0);
    Field::Instance()->ClearTile(tile, Field::Leaving::Refunded);
    EXPECT_EQ(manager.Gold(), gold + 300);
}

// Else a mission that forbids a kind would be lost where one stands from the start.
TEST(Traps, CountAsBuiltOnlyIfThePlayerBuiltThem)
{
    BattleFixture battle(LevelOf({"11111", "A0009", "11111"}));
    GameManager& manager = battle.Rule();
    Tile* tile = Field::Instance()->GetTile(Cell{2, 1});
    Trap* ofLevel = Traps::Install(*tile, TrapType::Spike, Facing::Down,
                                   {.IsPrebuilt = true, .PrebuiltCharm = 1});
    EXPECT_EQ(ofLevel->Charm(), 1) << "whatever the player wears";
    ASSERT_TRUE(ofLevel);
    EXPECT_EQ(Traps::BuiltCount(TrapType::Spike), 0);
    Traps::Remove(*ofLevel);
    battle.Wait(0.1f);
    const auto buildAndSell = [tile] {
        Traps::Install(*tile, TrapType::Spike, Facing::Down, {});
        Traps::Sell(*tile);
    };
    // Built and sold before the battle counts as not built; the same done during the battle counts
    // as one, although the trap is gone again.
    buildAndSell();
    EXPECT_EQ(Traps::BuiltCount(TrapType::Spike), 0) << "he changed his mind";
    manager.StartBattle();
    buildAndSell();
    EXPECT_EQ(Traps::BuiltCount(TrapType::Spike), 1);
}

TEST(Traps, LeaveOnceWhenTheirGroundGoes)
{
    // Counts what the battle tells its screens, for which it has to be added as one below.
    struct Counter : Component, BattleScreen
    {
        void OnTrapRemoved(Trap&) override { ++Removed; }
        void OnTrapSold(Trap&, int) override { ++Sold; }
        int Removed = 0, Sold = 0;
    };
    BattleFixture battle(Corridor);
    auto& counter = battle.TheWorld.Battle().AddChild("Counter").Add<Counter>();
    Battle::Instance()->AddScreen(counter);
    for (int column : {3, 4})
    {
        battle.Build(TrapType::Spike, {column, 1});
        Field::Instance()->FlattenTile(battle.At({column, 1}));
        // Flattening the bare ground again must not announce a second removal: the count is 1
        // after column 3 and 2 after column 4.
        Field::Instance()->FlattenTile(battle.At({column, 1}));
        battle.Wait(0.1f);
        EXPECT_EQ(counter.Removed, column - 2);
        EXPECT_FALSE(battle.At({column, 1}).InstalledTrap());
    }
    EXPECT_EQ(counter.Sold, 0);
}

// ---------------------------------------------------------------------------------------- shots

TEST(Projectile, PassesThroughAsManyAsItPierces)
{
    for (int more : {0, 2})
    {
        BattleFixture battle(Corridor);
        Trap& dart = battle.Build(TrapType::Dart, {3, 2});
        std::vector<Ref<Unit>> row;
        for (int column = 4; column < 9; ++column)
        {
            Unit& unit = battle.Spawn(UnitType::Peasant, {column, 1});
            unit.SetState(Unit::UnitState::Idle);
            row.emplace_back(&unit);
        }
        // The shot is made directly, one tile left of the row, and names the dart as its source so
        // that the damage is credited there. With MorePierce 2, three are hurt by 1 each, which
        // reads 30 in tenths.
        SpawnAt<Projectile>("Projectile_Dart", battle.At({3, 1}).Position(),
                            Battle::Instance()->ParentOfShots(),
                            Projectile::Flight{.Direction = {1, 0},
                                               .Source = EffectSourceContext::FromTrap(&dart),
                                               .Damage = 1,
                                               .MorePierce = more});
        battle.Wait(1);
        const auto hurt = std::count_if(row.begin(), row.end(), [](const auto& unit) {
            return unit && unit->HP() < unit->MaxHP();
        });
        EXPECT_EQ(hurt, more + 1);
        EXPECT_EQ(dart.GetStat(TrapCommonStatKey::Damage), 10 * (more + 1));
    }
}

TEST(Projectile, EndsAtAWall)
{
    BattleFixture battle({"111111111111", "A00010000009", "100000000001", "111111111111"});
    Unit& behind = battle.Spawn(UnitType::Peasant, {6, 2});
    behind.SetState(Unit::UnitState::Idle);
    const Ref<Projectile> shot = SpawnAt<Projectile>(
        "Projectile_Dart", battle.At({2, 2}).Position(), Battle::Instance()->ParentOfShots(),
        Projectile::Flight{.Direction = {1, 0}, .Damage = 1});
    battle.Wait(0.5f);
    EXPECT_FALSE(shot);
    EXPECT_EQ(behind.HP(), behind.MaxHP());
}

// ----------------------------------------------------------------------------------- consumables

TEST(ConsumableTrap, StrikesOnceAndIsGone)
{
    BattleFixture battle(Corridor);
    // A consumable for this test alone. Its hit and sight areas are equal, so whoever is seen is
    // also within its blow.
    Template::Add("Consumable_Snare", R"({ "extends": "Trap", "components": {
        "ConsumableTrap": { "consumableType": "Snare", "animator": ".", "sprite": ".",
                            "range": { "hit": [-0.16, -0.16, 0.16, 0.16],
                                       "sight": [-0.16, -0.16, 0.16, 0.16] } },
        "Animator": { "library": "InGame/Trap_Spike" } } })");
    Tile& tile = battle.At({5, 1});
    const auto& asked = *Template::Get<ConsumableTrap>("Consumable_Snare");
    EXPECT_TRUE(asked.IsUsableOn(tile));
    EXPECT_FALSE(asked.IsUsableOn(battle.At({5, 2})));
    EXPECT_TRUE(asked.UseOn(tile));
    EXPECT_FALSE(asked.UseOn(tile)); // one lies there
    // A new wave and a refresh must neither remove it nor set it off while nobody is there.
    Traps::OnWaveStarted(1);
    Traps::Refresh();
    battle.Wait(1);
    EXPECT_TRUE(tile.InstalledConsumableTrap());
    battle.Spawn(UnitType::Peasant, {5, 1});
    battle.Wait(2);
    EXPECT_FALSE(tile.InstalledConsumableTrap());
    EXPECT_TRUE(asked.IsUsableOn(tile));
}

TEST(ConsumableSkill, BringsBackOneUseAtATime)
{
    BattleFixture battle(Corridor);
    ConsumableSkill skill(ConsumableTrapType::Bomb, 0);
    ASSERT_TRUE(skill.IsUsable());
    skill.Use();
    EXPECT_FALSE(skill.IsUsable());
    // After this small step the remaining time is 0.01 short of the whole, which the last line of
    // the test adds back.
    skill.Update(0.01f);
    const float full = skill.RemainingTime();
    skill.Update(full / 2);
    EXPECT_NEAR(skill.Progress(), 0.5f, 0.01f);
    // However much time passes, one use comes back and not several.
    skill.Update(1000);
    EXPECT_EQ(skill.Stack(), 1);

    Battle::ChangeStat(StatType::ConsumableCooldown, {0.6f, 0});
    skill.Refresh();
    skill.Use();
    skill.Update(0);
    // The stat lengthens the wait to 1 + 0.6 = 1.6 times the whole. The Update(0) before it lets
    // no time pass, so nothing is missing on this side.
    EXPECT_NEAR(skill.RemainingTime(), (full + 0.01f) * 1.6f, 0.01f);
}

TEST(Trap, LetsLightningJumpToOthersOnceEach)
{
    BattleFixture battle(Corridor);
    Trap& spike = battle.Build(TrapType::Spike, {1, 1});
    std::vector<Unit*> row;
    for (int column : {4, 5, 6, 7, 8})
    {
        row.push_back(&battle.Spawn(UnitType::Peasant, {column, 1}));
        row.back()->SetState(Unit::UnitState::Idle);
    }
    spike.StartChainLightning(*row[0], 5, 2);
    battle.Wait(1);
    // The first one and two jumps: indices 0 to 2 are hurt, 3 and 4 are not. All are peasants, so
    // one MaxHP serves for the whole row.
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(row[static_cast<std::size_t>(i)]->HP() < row[0]->MaxHP(), i < 3) << i;
    const float lost = row[0]->MaxHP() - row[0]->HP();
    // Three hits with the same loss, in tenths, give 3 * 10 * lost. Somebody struck twice would
    // break the sum.
    EXPECT_EQ(spike.GetStat(TrapCommonStatKey::Damage), std::lround(30 * lost));
}

// What a player has mastered counts, whatever an old save says of it.
TEST(Trap, FollowsThePlayersMasteryAndKeepsItsRecord)
{
    UserProfile::InitForTitle();
    UserUpgradeProfile& upgrade = *UserProfile::UpgradeProfile();
    BattleFixture battle(Corridor);
    const float plain = battle.Build(TrapType::Spike, {3, 1}).ModifiedDamage();
    upgrade.SetUpgradeLevel(TrapType::Spike, 11);
    // One index for each tier. As 99 is in no data, nothing is learnt from it. With {2, 1, 0} the
    // trap learns trait 2 of tier 1 and then one of tier 2, while the third entry stays unused.
    upgrade.TraitSelections[TrapType::Spike] = {99, 1, 0};
    Trap& spike = battle.Build(TrapType::Spike, {5, 1});
    EXPECT_NEAR(spike.ModifiedDamage(), plain * 1.5f, 1e-3f);
    EXPECT_FALSE(spike.AddFreeTrait()); // the data know no such trait
    upgrade.TraitSelections[TrapType::Spike] = {2, 1, 0};
    EXPECT_TRUE(spike.AddFreeTrait());
    EXPECT_TRUE(spike.HasTrait({1, 2}));
    EXPECT_TRUE(spike.AddFreeTrait());
    EXPECT_FALSE(spike.AddFreeTrait()); // never beyond the second tier

    GameManager& manager = battle.Rule();
    manager.StartBattle();
    spike.NoteHit(2.34f, false, AttackType::SpikeTrap);
    // The statistics are handed over here and the trap is sold later, yet the first hit must count
    // once: 2.34 + 10 = 12.34 gives 123 tenths. The maximum is 123 as well, so the trap's own
    // record has to run on through this call.
    Traps::ApplyStats(); // the player may go on after winning
    spike.NoteHit(10, true, AttackType::SpikeTrap);
    Traps::Sell(battle.At({5, 1}));
    const auto stat = [&](TrapCommonStatKey key) {
        return UserProfile::StatProfile()->GetTrapCommonStat(TrapType::Spike, key);
    };
    EXPECT_EQ(stat(TrapCommonStatKey::Damage), 123);
    EXPECT_EQ(stat(TrapCommonStatKey::MaxDamage), 123);
    EXPECT_EQ(stat(TrapCommonStatKey::Kill), 10);
    // The two free traits count as upgrades, in tenths like the rest.
    EXPECT_EQ(stat(TrapCommonStatKey::Upgrade), 20);
    UserProfile::InitForTitle(); // as others found it
}
