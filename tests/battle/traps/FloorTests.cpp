/*
 * Builds floor traps, mostly in the long corridor, lets units stand on them or walk over them, and
 * reads the result from health, speed, height, gold or the trap's own statistics. Those for kills,
 * activations and gold are kept in tenths, so one kill reads 10. The profile and the relics are
 * shared by whatever runs in the process: cases that write an ascension or a charm do so before
 * their battle is built and reset the profile afterwards.
 */
#include "../Halls.h"
#include "TrapScene.h"

#include "battle/units/UnitBuffs.h"
#include "data/Creatures.h"
#include "engine/sprites/Animator.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

// Three looks at one figure show the jam: it has grown after 15 seconds, stands still from 15 to
// 17, and has grown again by 32. The victim has 10000 health so that the grinder never runs out of
// something to bite.
TEST(Trap_Grind, JamsWhenItsMouthIsFullAndClearsAgain)
{
    BattleFixture battle(LongCorridor);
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

TEST(Trap_Grind, EatsWhoeverIsShielded)
{
    BattleFixture battle(LongCorridor);
    const Trap& trap = battle.Build(TrapType::Grind, {5, 1});
    Stand(battle, {5, 1}, UnitType::Peasant, 30).SetShield(100);
    battle.Wait(10);
    // One kill, in tenths. The shield of 100 and the 30 health beneath it must both be gone within
    // the ten seconds.
    EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Kill), 10);
}

TEST(Trap_Grind, StandsStillWhileItIsStunned)
{
    BattleFixture battle(LongCorridor);
    Trap& trap = battle.Build(TrapType::Grind, {5, 1});
    Stand(battle, {5, 1}, UnitType::Peasant, 10000);
    const auto* jaw = trap.GetObject().FindChild("Jaw")->GetComponent<Animator>();
    battle.Wait(1);
    EXPECT_FALSE(jaw->IsPaused());
    trap.Stun(2);
    // One second into a stun of two, so the jaw must rest. The next look comes half a second after
    // its end.
    battle.Wait(1);
    EXPECT_TRUE(jaw->IsPaused());
    battle.Wait(1.5f);
    EXPECT_FALSE(jaw->IsPaused());
}

TEST(Trap_Tar, SlowsWhoeverIsInIt)
{
    BattleFixture battle(LongCorridor);
    battle.Build(TrapType::Tar, {5, 1});
    Unit& unit = battle.Spawn(UnitType::Peasant, {5, 1});
    const float speed = unit.MoveSpeed();
    battle.Wait(0.3f);
    EXPECT_NEAR(unit.MoveSpeed(), speed * 0.65f, speed * 0.05f);
    // The peasant was spawned to walk, so by now he has left the tar and must have his speed back.
    battle.Wait(5);
    EXPECT_NEAR(unit.MoveSpeed(), speed, speed * 0.05f);
}

// What makes it throw farther makes it throw higher, but less so. Height goes by the square.
TEST(Trap_Spring, ThrowsHigherByAscensionAndWaiting)
{
    // Returns the root of the greatest height. With the height going by the square of the throw,
    // this makes the ratios below those of the throw itself: 1.35 there means a peak about 1.82
    // times as high.
    const auto height = [](bool isAscended, int trait, float wait) {
        UserProfile::InitForTitle();
        UserProfile::GameProfile()->AscensionUpgradeLevel[TrapType::Spring] = isAscended;
        BattleFixture battle(LongCorridor);
        Trap& trap = battle.Build(TrapType::Spring, {5, 1}, Facing::Right);
        if (trait >= 0)
            trap.AddTrait(1, trait, 0);
        // Waits until the spring is loaded, so that the extra wait counts from that moment and not
        // from the building.
        while (trap.GetTopPanelCooldownProgress() < 1)
            battle.Wait(0.02f);
        battle.Wait(wait);
        const Unit& unit = Stand(battle, {5, 1}, UnitType::Knight);
        float highest = 0;
        // A hundred steps of 0.02 cover two seconds. The battle moves on after each sample, so the
        // first one is taken before the throw.
        for (int step = 0; step < 100; ++step, battle.Wait(0.02f))
            highest = std::max(highest, unit.Height());
        UserProfile::InitForTitle(); // as others found it
        return std::sqrt(highest);
    };
    const float plain = height(false, -1, 0);
    EXPECT_NEAR(height(true, -1, 0) / plain, 1.35f, 0.05f);
    constexpr int Anticipation = 2;
    EXPECT_NEAR(height(false, Anticipation, 3) / plain, 1.3f, 0.05f);
}

TEST(Trap_Spring, LetsNobodyLooseFromItsGlue)
{
    struct Watch : Component // when he has moved, and the spring has not
    {
        // Keeps the greatest speed ever seen, so a single frame without glue is enough to be
        // noticed.
        void Update() override { Fastest = std::max(Fastest, Who->MoveSpeed()); }
        Ref<Unit> Who;
        float Fastest = 0;
    };
    constexpr int FiveGuests = 0; // so that it throws nobody here
    UserProfile::InitForTitle();
    UserProfile::UpgradeProfile()->SetActiveCharm(TrapType::Spring, FiveGuests);
    BattleFixture battle(LongCorridor);
    Unit& unit = Stand(battle, {5, 1});
    const float speed = unit.MoveSpeed();
    auto& watch = battle.Place->AddChild("Watch").Add<Watch>();
    watch.Who = &unit;
    battle.Wait(0.1f);
    Trap& trap = battle.Build(TrapType::Spring, {5, 1});
    for (int tier : {1, 2, 3})
        trap.AddTrait(tier, 0, 0);
    battle.Wait(0.1f);
    // Forgets the time before the glue took hold, when he still had his full speed.
    watch.Fastest = 0;
    battle.Wait(2);
    EXPECT_NEAR(watch.Fastest, speed * 0.65f, speed * 0.05f);
    UserProfile::InitForTitle();
}

// Seconds in one pit count in the next.
TEST(Common_GraspingMire, HoldsWhoHasStoodInTarForLong)
{
    const RelicKit relics("Common_GraspingMire", 1);
    // Two stays of 4 seconds make 8 and must not hold him; two of 5.5 make 11 and must. Neither
    // stay is long enough alone, so the second case passes only if the seconds are added up across
    // both pits.
    for (float seconds : {4.0f, 5.5f})
    {
        BattleFixture battle(LongCorridor);
        battle.Build(TrapType::Tar, {4, 1});
        battle.Build(TrapType::Tar, {5, 1});
        Unit& unit = Stand(battle, {4, 1});
        battle.Wait(seconds);
        unit.SetPlace(battle.At({5, 1}).Position());
        battle.Wait(seconds);
        unit.SetPlace(battle.At({8, 1}).Position());
        // A second outside, so that ordinary tar has worn off and only the relic can still hold
        // him.
        battle.Wait(1);
        EXPECT_EQ(unit.HasBuff(BuffType::Tar), seconds > 5) << seconds;
    }
}

TEST(Common_GraspingMire, CountsNoSecondsOutsideThoughHeIsTarred)
{
    const RelicKit relics("Common_GraspingMire", 1);
    BattleFixture battle(LongCorridor);
    battle.Build(TrapType::Tar, {4, 1});
    Unit& unit = Stand(battle, {4, 1});
    // Eleven seconds inside are enough to be held, then 15 outside, one inside and 16 outside. If
    // the tarred seconds outside counted too, the short second visit would find him past the mark
    // again and he would be held at the end.
    for (const auto& [column, seconds] : {std::pair{4, 11}, {8, 15}, {4, 1}, {8, 16}})
        for (int second = 0; second < seconds; ++second) // he would walk back to his post
        {
            unit.SetPlace(battle.At({column, 1}).Position());
            battle.Wait(1);
        }
    EXPECT_FALSE(unit.HasBuff(BuffType::Tar));
}

TEST(Trap_Spring, ThrowsFourFartherThanEight)
{
    float ways[2];
    for (int crowd : {4, 8})
    {
        BattleFixture battle(LongCorridor);
        battle.Build(TrapType::Spring, {3, 1}, Facing::Right);
        std::vector<Unit*> units;
        for (int i = 0; i < crowd; ++i)
            units.push_back(&Stand(battle, {3, 1}, UnitType::Peasant));
        float sum = 0;
        battle.Wait(1.2f);
        for (const Unit* unit : units)
            sum += unit->Position().X - battle.At({3, 1}).Position().X;
        // The mean way along the corridor, with four guests in place 0 and eight in place 1. If
        // four flew 2.0 on average, eight must stay below 1.6.
        ways[crowd == 8] = sum / static_cast<float>(crowd);
    }
    EXPECT_GT(ways[0], TileSize);
    EXPECT_LT(ways[1], ways[0] * 0.8f);
}

TEST(Trap_Spin, CutsForAsLongAsSheIsOut)
{
    BattleFixture battle(LongCorridor);
    Trap& trap = battle.Build(TrapType::Spin, {5, 1});
    for (int second = 0; second < 4; ++second)
    {
        for (int i = 0; i < 5; ++i)
            battle.Spawn(UnitType::Peasant, {4, 1});
        battle.Wait(1);
    }
    // One activation, in tenths, although five more peasants come in each of the four seconds:
    // newcomers don't call her out anew while she is at work.
    EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Activation), 10);
    EXPECT_GT(trap.GetStat(TrapCommonStatKey::Damage), 0);
}

// However near another one is.
TEST(Trap_Harvester, GetsTheSoulsIfItPaysBest)
{
    BattleFixture battle(LongCorridor);
    battle.Rule().StartBattle();
    Trap& near = battle.Build(TrapType::Harvester, {6, 1});
    Trap& generous = battle.Build(TrapType::Harvester, {4, 1});
    generous.AddTrait(1, 0, 0);
    Unit& unit = Stand(battle, {5, 1});
    // Moved towards the plain harvester, so that distance alone would give it the soul.
    unit.SetPlace(unit.Position() + Vec2{0.1f, 0});
    battle.Wait(2);
    unit.Dead(UnitDeathReason::Damage);
    battle.Wait(2);
    EXPECT_EQ(near.GetStat(TrapCommonStatKey::Gold), 0);
    // Eight gold in tenths, against the five that one without the trait pays.
    EXPECT_EQ(generous.GetStat(TrapCommonStatKey::Gold), 80);
}

// By a share of all that it reaches, with what it has learnt.
TEST(Trap_Harvester, ReachesFartherForGold)
{
    for (bool isLearned : {false, true})
    {
        BattleFixture battle(LongCorridor);
        Trap& trap = battle.Build(TrapType::Harvester, {5, 1});
        if (isLearned)
            trap.AddTrait(1, 1, 0);
        // Read after the trait, so the 8 percent must apply to the widened reach as well: 2.5
        // would become 2.7.
        const float before = trap.Range().Hit.Max.X;
        trap.Empower(0);
        EXPECT_NEAR(trap.Range().Hit.Max.X, before * 1.08f, 0.0001f);
    }
}

TEST(Trap_Harvester, IsPaidWhenASoulArrives)
{
    BattleFixture battle(LongCorridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    Trap& trap = battle.Build(TrapType::Harvester, {5, 1});
    Unit& unit = Stand(battle, {6, 1});
    // Stands seven cells away, out of reach, so its death must add nothing to the five gold below.
    Unit& other = Stand(battle, {12, 1});
    battle.Wait(1);
    ASSERT_TRUE(unit.HasBuff(BuffType::SoulHarvest));
    unit.Dead(UnitDeathReason::Damage);
    other.Dead(UnitDeathReason::Damage);
    // Read after both deaths, so money paid at the moment of dying is already in it and what comes
    // later is the soul's.
    const float gold = manager.Gold();
    battle.Wait(0.5f);
    EXPECT_EQ(manager.Gold(), gold) << "it is still on its way";
    battle.Wait(1.5f);
    EXPECT_EQ(manager.Gold(), gold + 5);
    EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Gold), 50);
}

TEST(Trap_Harvester, PaysInterestOnWhatThereIs)
{
    for (const float purse : {2000.0f, -2000.0f})
    {
        BattleFixture battle(LongCorridor);
        GameManager& manager = battle.Rule();
        manager.StartBattle();
        Trap& trap = battle.Build(TrapType::Harvester, {5, 1});
        for (int account : {0, 0, 0})
            trap.AddTrait(trap.TraitTier() + 1, account, 0);
        // Adds the difference, which brings the purse to exactly 2000 or -2000, whatever it held
        // at the start.
        manager.AddGold(purse - manager.Gold(), GoldChangeReason::Cheat);
        const float before = manager.Gold();
        Traps::OnWaveStarted(1);
        // 2000 gold bring 100. A debt brings 0 and not -100, so interest never makes it deeper.
        EXPECT_EQ(manager.Gold() - before, purse > 0 ? before * 0.05f : 0);
    }
}

TEST(Trap_Bolt, ShootsFourAtOnce)
{
    BattleFixture battle({"1111111", "A000009", "1000001", "1000001", "1111111"});
    Trap& trap = battle.Build(TrapType::Bolt, {3, 4});
    Unit& unit = Stand(battle, {3, 3}, UnitType::Peasant);
    battle.Wait(1.5f);
    // Turns the lost health into a number of bolts. At least two must hit, and more than four
    // would mean a second volley; the tenth on either side is for rounding.
    const float hits = (unit.MaxHP() - unit.HP()) / trap.ModifiedDamage();
    EXPECT_GE(hits, 1.9f); // those in the middle
    EXPECT_LE(hits, 4.1f);
}
