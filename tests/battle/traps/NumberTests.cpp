// What machines come to: shares that add up, and factors of all of it.
#include "../Halls.h"
#include "TrapScene.h"
#include "battle/control/stats/Outlook.h"
#include "data/options/OptionManager.h"
#include "data/traps/UpgradeGroupData.h"
#include "engine/scene/Template.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

namespace
{
// With a charm, and with the traits in their order.
Trap& Build(BattleFixture& battle, TrapType type, int charm, std::vector<int> traits = {},
            Cell cell = {5, 1}, Facing facing = Facing::Down)
{
    // The charm comes with the installation itself, so it doesn't depend on which one the profile
    // has active. Callers pass -1 for a plain machine to compare with.
    Trap& trap = *Traps::Install(battle.At(cell), type, facing,
                                 {.IsPrebuilt = true, .PrebuiltCharm = charm});
    // Tiers count from 1 but the list from 0: {0, 0, 1} takes choice 0 on tiers 1 and 2 and choice
    // 1 on tier 3. An empty list teaches nothing.
    for (int tier = 1; tier <= std::ssize(traits); ++tier)
        EXPECT_TRUE(trap.AddTrait(tier, traits[static_cast<std::size_t>(tier - 1)], 0));
    return trap;
}

// As it is when all machines do half as much again.
float Strengthened(Trap& trap)
{
    // The boost stays on the trap after the call, so a caller who wants the figure without it has
    // to read that first.
    trap.AddBoost("Test", {.Damage = 0.5f}, 10);
    return trap.ModifiedDamage();
}
} // namespace

TEST(Trap, TakesLongerByAsMuchHoweverFastItIs)
{
    for (auto [type, charm, factor] :
         {std::tuple{TrapType::Spring, 2, 1.75f}, {TrapType::Spin, 1, 2.0f}})
    {
        BattleFixture battle(Corridor);
        Trap& plain = Build(battle, type, -1, {}, {3, 1});
        Trap& slow = Build(battle, type, charm, {}, {7, 1});
        // Both machines get the same boost, and the charm's factor has to hold with none and with
        // a full one. A delay that was merely added to the same sum as the boost would pass at 0
        // and miss at 1. Each boost has a name of its own, made from its number.
        for (float reload : {0.0f, 1.0f})
        {
            for (Trap* trap : {&plain, &slow})
                trap->AddBoost(std::to_string(reload), {.Reload = reload}, 10);
            EXPECT_NEAR(slow.ReloadTime(), plain.ReloadTime() * factor, 1e-3f) << NameOf(type);
        }
    }
}

TEST(Trap, IsStrongerByMasteryTimesItsTraits)
{
    UserProfile::InitForTitle();
    // Mastery goes into the profile before anything is built, so every figure below contains it.
    for (TrapType type : {TrapType::Grind, TrapType::Spin, TrapType::Spawner_Demon})
        UserProfile::UpgradeProfile()->SetUpgradeLevel(type, 50);
    BattleFixture battle(Corridor);
    EXPECT_NEAR(Build(battle, TrapType::Grind, -1, {0, 0, 0}, {3, 1}).ModifiedDamage(), 352, 1);
    // Silk is sharpened with the rest of her.
    const float plain = Build(battle, TrapType::Spin, -1, {}, {5, 1}).ModifiedDamage();
    // Worked out from left to right in floats: 17 / 15 by itself would be a whole 1. Both dancers
    // have the same mastery, so the ratio holds only if mastery raises the charm's share as well.
    EXPECT_NEAR(Build(battle, TrapType::Spin, 0, {}, {7, 1}).ModifiedDamage(), plain * 17 / 15,
                0.01f);
    Trap& gate = Build(battle, TrapType::Spawner_Demon, -1, {0, 0}, {6, 2});
    // Read before the boost goes on. Half as much again must then apply to the whole of it,
    // mastery and traits included, not just to the bare value.
    const float taught = gate.ModifiedDamage();
    EXPECT_NEAR(Strengthened(gate), taught * 1.5f, 1e-3f);
    UserProfile::InitForTitle(); // as others found it
}

// Windows between battles ask its template.
TEST(Trap, DoesWhatIsToldOfItBefore)
{
    constexpr int Level = 50;
    for (auto [type, charm] : {std::pair{TrapType::Bolt, 1},
                               {TrapType::Inferno, 0},
                               {TrapType::Axe, 0},
                               {TrapType::Poison, 0},
                               {TrapType::Push, 0},
                               {TrapType::Spring, 2}})
    {
        // Each type starts from a fresh profile, so that the charm and ascension of the one before
        // don't count for it.
        UserProfile::InitForTitle();
        UserProfile::UpgradeProfile()->SetUpgradeLevel(type, Level);
        UserProfile::UpgradeProfile()->SetActiveCharm(type, charm);
        UserProfile::GameProfile()->AscensionUpgradeLevel[type] = 1;
        Belongings& owned = UserProfile::Instance()->Belongings();
        owned.EquippedSigils = {"Rage", "Brute", "Surge", "Spark"}; // damage, force, speed, fire
        // The column is the number of tiles owned so far, which gives each building a place of its
        // own in row 9.
        for (const auto building : {WorldMapBuildingType::Armory, WorldMapBuildingType::Forge})
            owned.TileInfos.push_back(
                {.Row = 9, .Col = static_cast<int>(owned.TileInfos.size()), .Building = building});
        // Made when the profile is complete and before the template is asked. Nothing names it
        // again, but it lives until the end of the round, through the battle too.
        const Outlook outlook;
        const Trap& known = *Template::Get<Trap>(fmt::format("Trap_{}", NameOf(type)));
        const auto mastery =
            [&values = DataManager::GetUpgradeGroupData(type)->Values](const std::string& key) {
                // The first level brings nothing, so level 50 counts 49 steps: 0.01 a level would
                // come to 0.49. A kind without such a key gains 0.
                const float* perLevel = values.Find(key);
                return perLevel ? *perLevel * (Level - 1) : 0;
            };
        // All three forecasts are made before there is a battle, from the template alone; the trap
        // built below has to come out the same.
        const float damage = known.DamageWhenBuilt(mastery("damageBonusPerLevel")),
                    force = known.ForceWhenBuilt(mastery("forceBonusPerLevel")),
                    time = known.ReloadTimeWhenBuilt(mastery("cooldownBonusPerLevel"));
        BattleFixture battle(Corridor);
        battle.Rule();
        // Built by the fixture and not by the helper above, so the charm has to come from the
        // profile, as it does for the forecast.
        const Trap& trap = battle.Build(type, {5, 1});
        EXPECT_NEAR(trap.ModifiedDamage(), damage, 0.01f) << NameOf(type);
        EXPECT_NEAR(trap.ModifiedForce(), force, 0.1f) << NameOf(type);
        EXPECT_NEAR(trap.ReloadTime(), time, 0.001f) << NameOf(type);
    }
    UserProfile::InitForTitle(); // as others found it
}

TEST(Trap, GainsByGoldWhatItsKindGains)
{
    BattleFixture battle(Corridor);
    // What gold adds goes into the same sum as the trait. The spikes go from 1 + 0.2 to 1 + 0.2 +
    // 0.1, which is only 1.083 times as much, not 1.1. Grinders gain neither damage nor force.
    for (auto [type, damage, force] :
         {std::tuple{TrapType::Spike, 1.3f / 1.2f, 1.0f}, // beside a trait that adds 20 %
          {TrapType::Axe, 1.05f, 1.0f},
          {TrapType::Push, 1.0f, 1.1f},
          {TrapType::Grind, 1.0f, 1.0f}})
    {
        Trap& trap = Build(battle, type, -1, {0});
        // Both are read with the trait already learnt, so the factors measure the gold alone.
        const float before = trap.ModifiedDamage(), push = trap.ModifiedForce();
        EXPECT_TRUE(trap.Empower(1));
        EXPECT_NEAR(trap.ModifiedDamage(), before * damage, 1e-3f) << NameOf(type);
        EXPECT_NEAR(trap.ModifiedForce(), push * force, 1e-2f) << NameOf(type);
        // The next kind is built on the same tile, so this one has to go first, and a step passes
        // in between.
        Traps::Remove(trap);
        battle.Wait(0.02f);
    }
}

TEST(Trap_Blackhole, AddsItsLeadToWhatItHasLearnt)
{
    BattleFixture battle(Corridor);
    // Charm and trait together add 40 %: 800 becomes 1120. If they multiplied each other, it would
    // be more.
    EXPECT_NEAR(Build(battle, TrapType::Blackhole, 2, {0}).ModifiedForce(), 800 * 1.4f, 0.1f);
}

TEST(Trap, GrowsWithEachOfItsTiers)
{
    BattleFixture battle(Corridor);
    Trap& blade = battle.Build(TrapType::Blade, {5, 1});
    // One blade goes through all the tiers: 21, 22, 23. A tier replaces the one before; if they
    // piled up, the third would show 26.
    for (int tier = 1; tier <= 3; ++tier)
    {
        blade.SetTier(tier);
        EXPECT_FLOAT_EQ(blade.ModifiedDamage(), 20 + static_cast<float>(tier));
    }
    // Still on tier 3 from the loop, which also takes 0.2 off its cooldown.
    EXPECT_NEAR(blade.AdjustedCooldown(), blade.Cooldown() - 0.2f, 1e-4f);
}

TEST(Trap_Blade, LosesATenthHoweverStrongItIs)
{
    BattleFixture battle(Corridor);
    Trap& blade = battle.Build(TrapType::Blade, {5, 1});
    // The loss has to come off the boosted value. Of 30, made from 20, it leaves 27; taken from
    // the same sum as the boost it would leave 28.
    const float whole = Strengthened(blade);
    blade.OnClickAction({});
    battle.Wait(0.9f);
    EXPECT_NEAR(blade.ModifiedDamage(), whole * 0.9f, 1e-3f);
    // The loss wears off again. How far it has done so by now is left open.
    battle.Wait(4);
    EXPECT_GT(blade.ModifiedDamage(), whole * 0.9f);
}

TEST(Trap_Dart, ShowsThatItHasWaited)
{
    BattleFixture battle(Chamber);
    battle.Rule().StartBattle();
    Trap& dart = Build(battle, TrapType::Dart, 1, {}, {3, 4});
    battle.Wait(1.2f);
    // Nobody is there to shoot at, so the charm goes on gathering. Taking the difference of two
    // readings cancels what the first 1.2 seconds brought; two more seconds add 0.4 of the base
    // damage.
    const float before = dart.ModifiedDamage();
    battle.Wait(2);
    EXPECT_NEAR(dart.ModifiedDamage() - before, 2 * 0.2f * dart.BaseDamage(), 0.1f);
}

TEST(Trap_Inferno, ShowsWhatAFlameDoesAndBurnsOnAfterItsQuest)
{
    BattleFixture battle(Chamber);
    Trap& vent = Build(battle, TrapType::Inferno, -1, {1}, {3, 4});
    const float plain = vent.ModifiedDamage();
    // Changed after the plain value is read, and for the whole battle, so the vent's display has
    // to follow at once.
    Battle::ChangeStat(StatType::FlameDamage, {0.5f, 0});
    EXPECT_NEAR(vent.ModifiedDamage(), plain * 1.5f, 1e-3f);

    Unit& victim = Stand(battle, {3, 3}, UnitType::Peasant, 1e5f);
    // Gives the value of the flame on the victim after a further 1.6 seconds, or 0 if he isn't
    // burning.
    const auto strength = [&] {
        battle.Wait(1.6f);
        const UnitBuffs::Buff* fire = victim.Buffs().Find(BuffType::Flame);
        return fire ? fire->Value : 0;
    };
    const float before = strength();
    EXPECT_GT(before, 0);
    // Reports a hit by hand to finish the quest of its trait. The display then doubles from 1.5 to
    // 3 times the plain value, but because the flame lasts twice as long, its value on the victim
    // stays as it was.
    vent.NoteHit(200, false, AttackType::Fire);
    EXPECT_NEAR(vent.ModifiedDamage(), plain * 3, 1e-3f) << "in twice the time";
    // Gives flames lit before the quest time to be replaced.
    battle.Wait(4);
    EXPECT_NEAR(strength(), before, 1e-3f);
}

TEST(Trap_Spin, ComesDownAfterTenSecondsWhateverSheKills)
{
    BattleFixture battle(Corridor);
    Trap& dancer = Build(battle, TrapType::Spin, -1, {0, 0, 1});
    int seconds = 0;
    // Activations are counted in tenths, so 20 is her second dance. Ten victims a second keep her
    // killing; if each kill made the dance longer without limit, the loop would run on to its 30
    // seconds.
    for (; seconds < 30 && dancer.GetStat(TrapCommonStatKey::Activation) < 20; ++seconds)
        for (int i = 0; i < 10; ++i)
        {
            battle.Spawn(UnitType::Peasant, {5, 1}).SetState(Unit::UnitState::Idle);
            battle.Wait(0.1f);
        }
    // In tenths too: more than ten kills.
    EXPECT_GT(dancer.GetStat(TrapCommonStatKey::Kill), 100);
    EXPECT_NEAR(static_cast<float>(seconds), 10.7f + dancer.ReloadTime(), 2);
}

TEST(Trap_Spin, IsReadyAgainWhenHerPanelSaysSo)
{
    BattleFixture battle(Corridor);
    Trap& dancer = battle.Build(TrapType::Spin, {5, 1});
    battle.Wait(1);
    Stand(battle, {5, 1}, UnitType::Peasant, 1e6f);
    std::vector<double> uses;
    // Looks every 0.02 seconds whether the count has risen. From the first use on, the victim is
    // put back under her at each step, so she can start again as soon as she is ready and no
    // walking gets into the measured time.
    for (std::int64_t count = 0; uses.size() < 3; battle.Wait(0.02f))
        if (dancer.GetStat(TrapCommonStatKey::Activation) > count)
        {
            count = dancer.GetStat(TrapCommonStatKey::Activation);
            uses.push_back(Time::Game.Now);
            for (const Ref<Unit>& unit : Units::All(SideType::Enemy)) // she has thrown him off
                unit->SetPlace(dancer.Position());
        }
        else if (!uses.empty())
            for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
                unit->SetPlace(dancer.Position());
    constexpr float Dance = 0.2f + 3 + 0.5f; // seconds
    // The first gap is left out; the second runs from one start to the next and holds one whole
    // dance and one reload.
    EXPECT_NEAR(uses[2] - uses[1], Dance + dancer.ReloadTime(), 0.35);
}

TEST(Trap, ReachesPastObstaclesOnlyIfItMayBreakThem)
{
    // Rows count from the bottom, so the dart hangs in row 4 and the obstacle stands in row 2.
    // Half a tile of wall and three of floor make 3.5; stopping at the obstacle's near edge leaves
    // 1.5.
    BattleFixture battle({"1111111", "A000009", "1005001", "1000001", "1111111"});
    const Trap& dart = battle.Build(TrapType::Dart, {3, 4});
    EXPECT_NEAR(dart.Range().Hit.Min.Y, -3.5f * TileSize, 1e-4f);
    // The range is asked again on the same trap, so it has to follow the option without being
    // rebuilt. The option outlives the battle and is therefore put back.
    OptionManager::SetStopAttackingObstacle(true);
    EXPECT_NEAR(dart.Range().Hit.Min.Y, -1.5f * TileSize, 1e-4f);
    OptionManager::SetStopAttackingObstacle(false);
}
