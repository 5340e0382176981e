/*
 * Measures what is left of a blow after buffs, armour, shields and the victim's side have had
 * their say, how buffs replace one another, stack and end, and what a death leaves behind or to
 * whom it is credited. Sufferer supplies a lone peasant who stands still: Lay puts buffs on him,
 * and Hit strikes and returns the hit points he lost. What has been laid stays for the blows that
 * follow, so the order of the steps within a test matters. Where a unit may vanish, a Ref is kept,
 * which is empty once it is gone.
 */
#include "../BattleFixture.h"
#include "../Halls.h"

#include "battle/units/UnitCorpse.h"
#include "data/Creatures.h"

#include <gtest/gtest.h>

// The number of the source tells what kind of thing struck. Small ones such as 1 to 3, and -1,
// count as traps, which can't hurt the player's creatures; these two can.
constexpr int FromUnit = 2000, FromBoulder = 5000;

struct Sufferer : BattleFixture
{
    Sufferer() : BattleFixture(Corridor), Who(Spawn(UnitType::Peasant, {3, 1}))
    {
        Who.IncreaseMaxHP(10); // 100 hit points
        // Without this he would walk off to the portal during the longer waits.
        Who.IncreaseMoveSpeed(0);
    }
    float Hit(float damage, AttackType type = AttackType::Physical,
              DamageType kind = DamageType::Once, int source = FromUnit)
    {
        const float before = Who.HP();
        Who.Damage({.Damage = damage, .Type = type, .Kind = kind, .DamageSourceIndex = source});
        return before - Who.HP();
    }
    // Of two buffs of one type the higher tier holds. The activation tells one laying from
    // another: flames with the same number count once, those with different numbers stack.
    void Lay(BuffType type, BuffEffectType effect, float value, float seconds = 10, int tier = 0,
             int activation = 0)
    {
        Who.AddBuff(
            {.Type = type, .Tier = tier, .Duration = seconds, .Effect = effect, .Value = value}, {},
            activation);
    }
    Unit& Who;
};

TEST(UnitBlows, GoThroughTheWholeChain)
{
    Sufferer battle;
    EXPECT_FLOAT_EQ(battle.Hit(8), 8);

    battle.Lay(BuffType::Curse, BuffEffectType::DamageMultiplier, 1.5f);
    EXPECT_FLOAT_EQ(battle.Hit(4), 6);
    // The curse counts twice for spikes: 4 * 1.5 * 1.5 = 9. The single weakness below multiplies
    // by a further 1.3, and 6 becomes 7.8.
    EXPECT_FLOAT_EQ(battle.Hit(4, AttackType::SpikeTrap), 9) << "for spikes it counts twice";
    battle.Who.WeaknessCount = 1;
    EXPECT_NEAR(battle.Hit(4), 7.8f, 0.001f);
    battle.Who.WeaknessCount = 0;

    battle.Lay(BuffType::Bola, BuffEffectType::Armor, 4);
    // The curse comes before the armour: 4 * 1.5 - 4 = 2. The other way round nothing would be
    // left. In the next blow 2 * 1.5 = 3 is less than the armour, and the result stops at 0.
    EXPECT_FLOAT_EQ(battle.Hit(4), 2);
    EXPECT_FLOAT_EQ(battle.Hit(2), 0) << "armour leaves nothing of it";
    EXPECT_FLOAT_EQ(battle.Hit(2, AttackType::Fire, DamageType::Tick), 3)
        << "what lasts minds no armour";
}

TEST(UnitBlows, CountMoreFromSeveralSources)
{
    Sufferer battle;
    battle.Rule();
    Battle::ChangeStat(StatType::ComboDamage, {0.1f, 0});
    // Each further source adds a tenth of the plain damage, so the third makes 12 and not 12.1.
    // After six seconds the earlier sources are forgotten, and a blow counts as the first again.
    EXPECT_FLOAT_EQ(battle.Hit(10, AttackType::Physical, DamageType::Once, 1), 10);
    EXPECT_FLOAT_EQ(battle.Hit(10, AttackType::Physical, DamageType::Once, 2), 11);
    EXPECT_FLOAT_EQ(battle.Hit(10, AttackType::Physical, DamageType::Once, 3), 12);
    battle.Wait(6);
    EXPECT_FLOAT_EQ(battle.Hit(10, AttackType::Physical, DamageType::Once, 2), 10);
}

TEST(UnitBlows, HurtNoMinionWhenTheyComeFromTraps)
{
    Sufferer battle;
    battle.Who.SetSide(SideType::Player);
    EXPECT_EQ(battle.Hit(10, AttackType::Physical, DamageType::Once, 3), 0);
    EXPECT_EQ(battle.Hit(10, AttackType::Physical, DamageType::Once, -1), 0);
    EXPECT_EQ(battle.Hit(10), 10);
    EXPECT_EQ(battle.Hit(10, AttackType::Physical, DamageType::Once, FromBoulder), 10);
}

TEST(UnitBlows, WearShieldsByNumberAndNotByWeight)
{
    Sufferer battle;
    battle.Who.SetShield(2);
    // A charge goes with each blow, whether it is of 90 or of 1. The tick of poison passes without
    // using one up, so the second charge is still there for the next blow, and the one after that
    // lands.
    EXPECT_EQ(battle.Hit(90), 0);
    EXPECT_EQ(battle.Hit(1, AttackType::Poison, DamageType::Tick), 1) << "venom passes it";
    EXPECT_EQ(battle.Hit(1), 0);
    EXPECT_EQ(battle.Hit(1), 1);

    battle.Lay(BuffType::Shield, BuffEffectType::Shield, 2);
    EXPECT_EQ(battle.Hit(50), 0);
    EXPECT_EQ(battle.Hit(1, AttackType::Poison, DamageType::Tick), 0) << "this one swallows all";
    battle.Wait(0.04f);
    EXPECT_FALSE(battle.Who.HasBuff(BuffType::Shield));
}

TEST(UnitBlows, LeaveTheImmortalALittleLife)
{
    Sufferer battle;
    battle.Lay(BuffType::Immortality, BuffEffectType::Immortality, 0);
    // Far more than his 100 hit points, and still he stops at a tenth of a point.
    battle.Hit(1e6f);
    EXPECT_NEAR(battle.Who.HP(), 0.1f, 0.001f);
    EXPECT_FALSE(battle.Who.IsDead());
}

TEST(UnitBlows, BreakTheFrozenOnce)
{
    Sufferer battle;
    battle.Who.AddBuff({.Type = BuffType::Ice,
                        .Duration = 5,
                        .Subeffects = {SubbuffType::FreezingDoubleDamageOnce}},
                       {});
    // The ice doubles the blow and is used up by it, which is why the same blow afterwards does
    // its plain 10.
    EXPECT_EQ(battle.Hit(10), 20);
    battle.Wait(0.04f);
    EXPECT_FALSE(battle.Who.HasBuff(BuffType::Ice));
    EXPECT_EQ(battle.Hit(10), 10);
}

// --------------------------------------------------------------------------------------- buffs

TEST(UnitBuffs, LetAWeakerOneTakeOverWhenTheStrongerEnds)
{
    Sufferer battle;
    const auto speed = [&] { return battle.Who.Buffs().Total().MoveSpeed; };
    battle.Lay(BuffType::Frost, BuffEffectType::MoveSpeed, 0.4f, 1, 2);
    battle.Lay(BuffType::Frost, BuffEffectType::MoveSpeed, 0.8f, 3, 1);
    // Two of one type aren't multiplied, which would give 0.32: the one of tier 2 holds alone. It
    // ends after one second, the weaker lasts until the third, and then his speed is whole again.
    EXPECT_FLOAT_EQ(speed(), 0.4f);
    battle.Wait(1.1f);
    EXPECT_FLOAT_EQ(speed(), 0.8f);
    battle.Wait(2);
    EXPECT_FLOAT_EQ(speed(), 1);
}

TEST(UnitBuffs, NeverSlowMoreThanTheLimit)
{
    Sufferer battle;
    battle.Lay(BuffType::Frost, BuffEffectType::MoveSpeed, 0.6f);
    battle.Lay(BuffType::Tar, BuffEffectType::MoveSpeed, 0.6f);
    EXPECT_FLOAT_EQ(battle.Who.Buffs().Total().MoveSpeed, 0.36f);
    battle.Lay(BuffType::Bola, BuffEffectType::MoveSpeed, 0.6f);
    // Slowing of different types is multiplied: 0.6 * 0.6 = 0.36. The third would make 0.216, but
    // the limit is 0.3.
    EXPECT_FLOAT_EQ(battle.Who.Buffs().Total().MoveSpeed, 0.3f);
}

TEST(UnitBuffs, BurnFiveTimesASecondAndStackByActivation)
{
    Sufferer battle;
    battle.Lay(BuffType::Flame, BuffEffectType::DamageOverTime, 1, 1, 0, 7);
    battle.Lay(BuffType::Flame, BuffEffectType::DamageOverTime, 1, 1, 0, 7);
    battle.Wait(1.1f);
    // Five ticks of 1 in a second take 5, although the flame was laid twice, for both had
    // activation 7. Numbers 8 and 9 burn side by side and take 10.
    EXPECT_FLOAT_EQ(battle.Who.HP(), 95);

    battle.Lay(BuffType::Flame, BuffEffectType::DamageOverTime, 1, 1, 0, 8);
    battle.Lay(BuffType::Flame, BuffEffectType::DamageOverTime, 1, 1, 0, 9);
    battle.Wait(1.1f);
    EXPECT_FLOAT_EQ(battle.Who.HP(), 85);
}

// Each fire does its own damage over its own time, whichever was first.
TEST(UnitBuffs, BurnForTheSumOfAllFires)
{
    struct Fire
    {
        float Damage, Seconds;
    };
    constexpr Fire Fierce = {48, 1.2f}, Weak = {4, 4};
    const auto burn = [](std::vector<Fire> fires, float pause) {
        Sufferer battle;
        battle.Who.IncreaseMaxHP(1000);
        int activation = 0;
        for (const auto& [damage, seconds] : fires)
        {
            // Turns the damage of a whole fire into that of one tick. With five ticks a second the
            // fierce one does 48 * 0.2 / 1.2 = 8 in each of six ticks, and the weak one 0.2 in
            // each of twenty.
            battle.Lay(BuffType::Flame, BuffEffectType::DamageOverTime,
                       damage * UnitBuffs::TickTime / seconds, seconds, 0, ++activation);
            battle.Wait(pause);
        }
        battle.Wait(6);
        return battle.Who.MaxHP() - battle.Who.HP();
    };
    EXPECT_NEAR(burn({Fierce, Weak}, 0.5f), 52, 5);
    EXPECT_NEAR(burn({Weak, Fierce}, 0.5f), 52, 5);
    // One is lit each second and burns for 1.2, so neighbours overlap. The sum must still be that
    // of sixty single fires.
    EXPECT_NEAR(burn(std::vector(60, Fierce), 1), 60 * 48, 100) << "nothing piles up";
    EXPECT_NEAR(burn(std::vector(60, Weak), 1), 60 * 4, 10);
}

TEST(UnitBuffs, CountEachFormOfControlLess)
{
    Sufferer battle;
    const auto stun = [&] {
        battle.Who.ApplyStun(1, {});
        return battle.Who.StunTime();
    };
    EXPECT_EQ(stun(), 1);
    EXPECT_EQ(battle.Who.State(), Unit::UnitState::Stun);
    // A shorter stun neither cuts the running one down nor is added to it.
    battle.Who.ApplyStun(0.2f, {});
    EXPECT_EQ(battle.Who.StunTime(), 1) << "the longer one stays";
    battle.Wait(1.1f);
    EXPECT_EQ(battle.Who.State(), Unit::UnitState::Move);
}

// --------------------------------------------------------------------------------------- the dead

TEST(UnitDeath, LeavesACorpseOnlyOfWhoIsWhole)
{
    const auto corpses = [](float first, float second) {
        Sufferer battle;
        battle.Hit(first);
        battle.Hit(second);
        EXPECT_TRUE(battle.Who.IsDead());
        return Hits<UnitCorpse>(Physics::InCircle({1, 0.5f}, 1, MaskOf(Layer::Corpse))).IsEmpty()
                   ? 0
                   : 1;
    };
    // He has 5 hit points left when the blow of 10 falls, and his body stays whole. In the other
    // case a blow of 90 meets the last 50, and no corpse is found.
    EXPECT_EQ(corpses(95, 10), 1);
    EXPECT_EQ(corpses(50, 90), 0) << "torn apart";
}

TEST(UnitDeath, ThanksTheTrapThatThrewHimIntoThePit)
{
    BattleFixture battle({"111111", "A00229", "100001", "111111"});
    Trap& trap = battle.Build(TrapType::Spike, {1, 1});
    Unit& who = battle.Spawn(UnitType::Peasant, {2, 2});
    UnitDeathReason reason = UnitDeathReason::Count;
    who.Died.Add(&battle.TheWorld.Battle(), [&](Unit&, UnitDeathReason why) { reason = why; });
    // The trap is named as the one who pushed. The pit does the killing, so the reason is Fall,
    // but the kill must still be booked to the trap.
    who.Knockback({1, 0}, 150, 3, &trap);
    EXPECT_EQ(who.State(), Unit::UnitState::Knockback);
    const Ref<Unit> living = &who;
    battle.Wait(3);
    EXPECT_FALSE(living);
    EXPECT_EQ(reason, UnitDeathReason::Fall);
    EXPECT_GT(trap.GetStat(TrapCommonStatKey::Kill), 0);
}

// What is weak but lasts doesn't keep out what is strong.
TEST(Buffs, LetAStrongPoisonThroughAWeakOne)
{
    BattleFixture battle({"11111111", "A0000009", "11111111"});
    const Ref<Unit> who = &battle.Spawn(UnitType::Brute, {4, 1});
    who->IncreaseMoveSpeed(0);
    who->AddBuff({.Type = BuffType::Poison,
                  .Duration = 30,
                  .Effect = BuffEffectType::DamageOverTime,
                  .Value = 0.01f},
                 {});
    const Trap& pot = battle.Build(TrapType::Poison, {4, 1});
    const auto isPotsWork = [&] {
        // He may have died of the poison by now, so the Ref is asked before it is followed.
        const auto* poison = who ? who->Buffs().Find(BuffType::Poison) : nullptr;
        return poison && poison->Source.RootTrap().Get() == &pot;
    };
    for (int i = 0; i < 100 && !isPotsWork(); ++i)
        battle.Wait(0.1f);
    EXPECT_TRUE(isPotsWork());
}

TEST(Buffs, LetSomebodyWhoCaughtFireBeLitAnew)
{
    BattleFixture battle({"11111111", "A0000009", "11111111"});
    Unit& who = battle.Spawn(UnitType::Golem, {3, 1});
    Unit& other = battle.Spawn(UnitType::Golem, {5, 1});
    const BuffProfile flame = {.Type = BuffType::Flame,
                               .Duration = 4,
                               .Effect = BuffEffectType::DamageOverTime,
                               .Value = 0.1f};
    who.AddBuff(flame, {}, Battle::NextActivation());
    other.Buffs().CatchFire(*who.Buffs().Find(BuffType::Flame));
    other.AddBuff(flame, {}, Battle::NextActivation());
    // The flame caught from the other golem and the one laid afterwards must count as two. Taken
    // for one and the same, they would leave the stack at 1.
    EXPECT_EQ(other.Buffs().Find(BuffType::Flame)->Stack, 2);
}

// One who stands for three dies as three would: not of a single blow.
TEST(UnitBlows, KillOneOfThoseWhoWereMerged)
{
    BattleFixture battle(Corridor);
    WaveStats wave;
    wave.Compression = 3;
    Unit& three = *Units::Spawn(UnitType::Warrior, battle.At({3, 1}).Position(), 0, wave);
    three.SetShield(0);
    const float all = three.MaxHP();
    for (int left = 2; left >= 0; --left)
    {
        // Each blow takes one third at most, however strong it is: three thirds before the first,
        // two before the second, one before the last. Damage returns true only for the one that
        // kills.
        EXPECT_NEAR(three.HP(), all * static_cast<float>(left + 1) / 3, 0.01f);
        EXPECT_EQ(three.Damage({.Damage = 1e6f, .DamageSourceIndex = FromUnit}), left == 0);
    }
}

TEST(UnitBlows, AreStoppedByNoArmourThatWasBroken)
{
    Sufferer battle;
    battle.Lay(BuffType::Bola, BuffEffectType::Armor, 4);
    battle.Who.DecreaseArmor(3);
    EXPECT_FLOAT_EQ(battle.Hit(5), 4);
    battle.Lay(BuffType::Frost, BuffEffectType::MoveSpeed, 0.5f);
    EXPECT_FLOAT_EQ(battle.Hit(5), 4) << "it stays broken, whatever else is laid upon him";
    // Tier 1 replaces the broken armour with an armour of 0. The curse then brings 4 fresh points,
    // of which nothing is broken: 5 - 4 = 1.
    battle.Lay(BuffType::Bola, BuffEffectType::Armor, 0, 20, 1);
    battle.Lay(BuffType::Curse, BuffEffectType::Armor, 4);
    EXPECT_FLOAT_EQ(battle.Hit(5), 1) << "new armour is whole";
}

// What spikes do to whom they meet depends on how fast he comes.
TEST(UnitDeath, AwaitsOnSpikesWhoeverFliesThereAndNobodyWhoIsPushed)
{
    for (const auto& [force, dies] : {std::pair{150.f, true}, {12.f, false}})
    {
        BattleFixture battle({"1111111", "A000009", "100}001", "1111111"});
        const Ref<Unit> who = &battle.Spawn(UnitType::Peasant, {4, 1});
        who->IncreaseMoveSpeed(0);
        // The spikes are in column 3, to his left. Moved a little towards them, he has a shorter
        // way to go when the push is weak.
        who->SetPlace(battle.At({4, 1}).Position() - Vec2{0.09f, 0});
        who->Knockback({-1, 0}, force, 0, nullptr, true);
        battle.Wait(1);
        EXPECT_EQ(!who, dies) << force;
    }
}

// The side counts on which the killer stood when he struck.
TEST(UnitDeath, ThanksWhoeverFoughtForThePlayer)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    // Returns by how much the count of kills by minions grew. The killing is handed in, since a
    // bomb kills by its own death and not by a strike.
    const auto killBy = [&](Unit& killer, auto how) {
        const int before = manager.Record.KillsByMinions;
        Unit& victim = battle.Spawn(UnitType::Peasant, {6, 1});
        how(killer, victim);
        EXPECT_TRUE(victim.IsDead());
        return manager.Record.KillsByMinions - before;
    };
    const auto strike = [](Unit& killer, Unit& victim) {
        killer.Strike(victim, 1000, AttackType::Physical);
    };
    Unit& knight = battle.Spawn(UnitType::Knight, {3, 1});
    EXPECT_EQ(killBy(battle.Spawn(UnitType::Demon, {3, 1}), strike), 1);
    EXPECT_EQ(killBy(knight, strike), 0);
    knight.SetPuppetCount(1);
    EXPECT_EQ(killBy(knight, strike), 1);
    EXPECT_EQ(killBy(battle.Spawn(UnitType::Bobomb, {6, 1}),
                     [](Unit& bomb, Unit& victim) {
                         // With a single hit point left, the burst is sure to kill him.
                         victim.RestoreHP(1);
                         bomb.Dead(UnitDeathReason::Damage);
                     }),
              0);
}

TEST(UnitDeath, CountsWhatWasHealedAndWhoGotThrough)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    Unit& who = battle.Spawn(UnitType::Golem, {3, 1});
    who.Damage({.Damage = 20, .DamageSourceIndex = FromUnit});
    const float hurt = who.MaxHP() - who.HP();
    who.Heal(1000);
    who.Damage({.Damage = 20, .DamageSourceIndex = FromUnit});
    who.Dead(UnitDeathReason::EnterPortal);
    // What was healed in between isn't taken off again, so both blows count in full. Leaving
    // through the portal adds nothing for the hit points he still had.
    EXPECT_NEAR(manager.Record.DamageDealt, 2 * hurt, 0.01f);
}
