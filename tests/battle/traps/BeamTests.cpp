// What shines, burns, blows and sweeps.
#include "../Halls.h"
#include "TraitTable.h"
#include "TrapScene.h"

#include "data/Creatures.h"
#include "profile/UserProfile.h"

namespace
{
// Counts units that have lost health, not blows, so one that is struck twice still adds one. The
// pointers are followed without a check, so the units must still exist when this is called.
int Hurt(const std::vector<Unit*>& units)
{
    return static_cast<int>(std::count_if(
        units.begin(), units.end(), [](const Unit* unit) { return unit->HP() < unit->MaxHP(); }));
}
} // namespace

// Five peasants stand in a row beside the tower, at columns 6 to 10. Exactly three may be hurt,
// and the first and the third must be among them, which a chain along the row gives and two chains
// to different ends would not.
TEST(Trap_Lightning, JumpsFromTheNearestToTheNextTwo)
{
    BattleFixture battle(LongCorridor);
    battle.Build(TrapType::Lightning, {5, 1});
    std::vector<Unit*> units;
    for (int column = 6; column < 11; ++column) // in reach of each other, not all of the tower
        units.push_back(&Stand(battle, {column, 1}, UnitType::Peasant));
    // If the tower strikes the same three again within this time, the result holds, since Hurt
    // counts units and not blows.
    battle.Wait(7);
    EXPECT_EQ(Hurt(units), 3);
    EXPECT_LT(units[0]->HP(), units[0]->MaxHP());
    EXPECT_LT(units[2]->HP(), units[2]->MaxHP());
}

TEST(Trap_Lightning, SeesNobodyBehindAWallButJumpsThere)
{
    // Row 2 is solid wall, so the corridor in row 1 and the closed room in row 3 share no opening.
    // The hidden unit and the tower are two cells apart in the same column.
    const std::vector<std::string> rows = {"11111111", "A0000009", "11111111", "10000001",
                                           "11111111"};
    BattleFixture battle(rows);
    battle.Build(TrapType::Lightning, {3, 3});
    Unit& hidden = Stand(battle, {3, 1}, UnitType::Peasant);
    battle.Wait(7);
    // This has to be asked before anybody enters the tower's room. From then on a jump can reach
    // the hidden unit, and its health would tell nothing about what the tower sees.
    EXPECT_EQ(hidden.HP(), hidden.MaxHP());
    Stand(battle, {3, 3}, UnitType::Peasant);
    battle.Wait(1);
    EXPECT_LT(hidden.HP(), hidden.MaxHP());
}

TEST(Trap_Inferno, LaysOneFireWithEachBlast)
{
    BattleFixture battle(LargeChamber);
    Trap& vent = battle.Build(TrapType::Inferno, {4, 5});
    Unit& unit = Stand(battle, {4, 4});
    battle.Wait(1.5f);
    // An assertion and not an expectation, because the next line follows the pointer that Find
    // returns for this buff.
    ASSERT_TRUE(unit.HasBuff(BuffType::Flame));
    EXPECT_EQ(unit.Buffs().Find(BuffType::Flame)->Stack, 1);
    battle.Wait(5);
    // The upper bound is what matters. If ModifiedDamage were 40, a loss above 80 would fail, so
    // blasts and fires may not pile up beyond twice that figure.
    EXPECT_NEAR(unit.MaxHP() - unit.HP(), vent.ModifiedDamage(), vent.ModifiedDamage());
}

// Compares the health lost in three seconds with ModifiedDamage, once with charm -1 and once with
// charm 0, both times with the same two traits. A longer fire must spread its damage thinner, so
// the sum stays within 1 of the stated figure.
TEST(Trap_Inferno, DoesTheSameDamageHoweverLongItBurns)
{
    constexpr int QuickFuse = 0;
    const std::vector<int> slowRoast = {0, 1};
    for (int charm : {-1, QuickFuse})
    {
        BattleFixture battle(LargeChamber);
        // Installed directly and not through Build, because the charm is handed over with the
        // build options.
        Trap& vent = *Traps::Install(battle.At({4, 5}), TrapType::Inferno, Facing::Down,
                                     {.IsPrebuilt = true, .PrebuiltCharm = charm});
        // The tier is asked anew on each pass, so the two choices land in successive tiers: option
        // 0 in the first, option 1 in the one above it.
        for (int trait : slowRoast)
            vent.AddTrait(vent.TraitTier() + 1, trait, 0);
        Unit& unit = Stand(battle, {4, 4});
        battle.Wait(3);
        EXPECT_NEAR(unit.MaxHP() - unit.HP(), vent.ModifiedDamage(), 1) << "charm " << charm;
    }
}

// Runs the same crowd twice, against a trap that has loaded briefly and one that has loaded long,
// and counts poisoned units. One globe may reach up to three of them, so three saved globes may
// reach up to nine.
TEST(Trap_Poison, SavesThreeGlobesForACrowd)
{
    int bolts[2];
    for (bool hasWaited : {false, true})
    {
        BattleFixture battle(LongCorridor);
        battle.Build(TrapType::Poison, {5, 1});
        // A globe takes about four seconds to load, so 4.2 leaves one ready and 15 leaves time for
        // three. The crowd comes only afterwards, or globes would be thrown while the trap should
        // be saving them.
        battle.Wait(hasWaited ? 15 : 4.2f);
        std::vector<Unit*> units;
        for (int i = 0; i < 30; ++i)
        {
            units.push_back(&Stand(battle, {5, 1}, UnitType::Peasant));
            // Spreads the thirty over ten columns and three rows, 0.09 apart, measured from where
            // Stand put them. The first is moved by -0.45 and -0.09, the last by 0.36 and 0.09, so
            // globes don't find the whole crowd on one point.
            units.back()->SetPlace(units.back()->Position() +
                                   Vec2{0.09f * static_cast<float>(i % 10 - 5),
                                        0.09f * static_cast<float>(i / 10 - 1)});
        }
        battle.Wait(3);
        // The flag serves as index: false fills place 0 with the short wait, true fills place 1
        // with the long one.
        bolts[hasWaited] =
            static_cast<int>(std::count_if(units.begin(), units.end(), [](const Unit* unit) {
                return unit->HasBuff(BuffType::Poison);
            }));
    }
    EXPECT_GT(bolts[0], 0);
    EXPECT_LE(bolts[0], 3);
    // At three units to a globe, five or more poisoned need at least two globes.
    EXPECT_GT(bolts[1], 4);
    EXPECT_LE(bolts[1], 9);
}

TEST(Trap_Poison, FillsTheNextGlobeAtOnceWhenItsLoadingIsSkipped)
{
    BattleFixture battle(LongCorridor);
    Trap& trap = battle.Build(TrapType::Poison, {5, 1});
    battle.Wait(8); // two of three
    EXPECT_LT(trap.GetTopPanelCooldownProgress(), 0.5f);
    // The reset comes while the third globe is less than half loaded. The wait after it is far too
    // short for ordinary loading to finish, so a full panel can only come from the skip.
    trap.ResetCooldown();
    battle.Wait(0.02f);
    EXPECT_EQ(trap.GetTopPanelCooldownProgress(), 1);
}

// Whatever makes the poison last longer leaves it as strong in each second.
TEST(Trap_Poison, IsNeverWeakerForLastingLonger)
{
    constexpr int SecondDose = 0;
    struct Potion
    {
        float Damage, Seconds;
        // Damage for each second of its duration: 60 over 6 seconds gives 10, and 90 over 9 gives
        // 10 as well, so lasting longer at the same strength leaves it unchanged.
        float Rate() const { return Damage / Seconds; }
    };
    const auto brew = [](int charm, const std::vector<int>& traits, int phials) {
        // Declared before the battle and so destroyed after it: the relics are in force while the
        // trap is built, given its traits and read.
        const RelicKit relics("Common_ViperPhial", phials);
        BattleFixture battle(LongCorridor);
        Trap& trap = *Traps::Install(battle.At({5, 1}), TrapType::Poison, Facing::Down,
                                     {.IsPrebuilt = true, .PrebuiltCharm = charm});
        for (int trait : traits)
            trap.AddTrait(trap.TraitTier() + 1, trait, 0);
        // The duration is taken from the panel text, from its last space on. stof skips that space
        // and stops at the first sign that is no number, so a tail like " 8s" gives 8. A text
        // without a space would make substr throw.
        const std::string told = trap.GetTopPanelStat1String(); // damage, then duration
        return Potion{trap.ModifiedDamage(), std::stof(told.substr(told.rfind(' ')))};
    };
    // Goes through 2 charms and 3 by 3 traits, 18 pairs in all. Each pair brews five times,
    // before, then, two last traits and the phial, which makes 90 separate battles.
    for (int charm : {-1, SecondDose})
        for (int first : {0, 1, 2})
            for (int second : {0, 1, 2})
            {
                const Potion before = brew(charm, {first}, 0),
                             then = brew(charm, {first, second}, 0);
                // One hundredth of slack is allowed. From a rate of 10, anything down to 9.9
                // passes, while a trait that stretched 60 damage from 6 to 9 seconds would give
                // 6.7 and fail.
                EXPECT_GE(then.Rate(), before.Rate() * 0.99f) << first << second;
                for (int last : {0, 1})
                    EXPECT_GE(brew(charm, {first, second, last}, 0).Rate(), then.Rate() * 0.99f)
                        << charm << first << second << last;
                // The same charm and traits as before, with one phial added, so the factor of 1.5
                // belongs to the phial alone.
                const Potion stronger = brew(charm, {first, second}, 1);
                EXPECT_NEAR(stronger.Rate(), then.Rate() * 1.5f, 0.1f) << "with snake milk";
            }
}

TEST(Trap_Poison, TurnsNobodyToStoneTwice)
{
    BattleFixture battle(LongCorridor);
    Trap& trap = battle.Build(TrapType::Poison, {5, 1});
    for (int petrifyingTaste : {0, 1})
        trap.AddTrait(trap.TraitTier() + 1, petrifyingTaste, 0);
    Stand(battle, {5, 1}, UnitType::Peasant, 1);
    bool wasStone = false;
    // Looks once a second and remembers what it saw, because the statue is to be killed too and
    // may be gone by the end.
    for (int second = 0; second < 30; ++second)
    {
        battle.Wait(1);
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
            wasStone |= unit->GetType() == UnitType::PetrifiedUnit;
    }
    EXPECT_TRUE(wasStone);
    // The statistic is kept in tenths, so two kills read 20. Were the statue turned to stone
    // again, its copy would die as well and push the figure higher.
    EXPECT_EQ(trap.GetStat(TrapCommonStatKey::Kill), 2 * 10) << "him and his statue";
}

TEST(Trap_Axe, HitsEverybodyAroundItOnceASwing)
{
    for (Facing side : {Facing::Left, Facing::Right})
    {
        // The axe sits in the pillar in the middle of this ring, at column 3 of row 2, so all four
        // neighbouring cells are free for its victims.
        BattleFixture battle({"1111111", "A000009", "1001001", "1000001", "1111111"});
        Trap& axe = *Traps::Install(battle.At({3, 2}), TrapType::Axe, Facing::Down,
                                    {.RotateDirection = side});
        std::vector<Unit*> units;
        for (Cell cell : {Cell{2, 2}, {4, 2}, {3, 1}, {3, 3}})
            units.push_back(&Stand(battle, cell, UnitType::Peasant));
        battle.Wait(1.3f);
        EXPECT_EQ(Hurt(units), 4);
        // Each must have lost one ModifiedDamage, neither more nor less. A second cut in the same
        // turn would double the loss, and both directions of turning must agree on this.
        for (const Unit* unit : units)
            EXPECT_NEAR(unit->MaxHP() - unit->HP(), axe.ModifiedDamage(), 0.01f);
    }
}

TEST(Trap_Wind, HalvesTheSpeedOfWhoeverStandsInItsCone)
{
    BattleFixture battle(LargeChamber);
    battle.Build(TrapType::Wind, {4, 5});
    // The fan loads before anybody comes, so that it can blow within the 0.6 seconds that follow.
    battle.Wait(8);
    Unit& unit = battle.Spawn(UnitType::Peasant, {4, 3});
    Unit& aside = battle.Spawn(UnitType::Peasant, {7, 3});
    // Read before the wind can touch either of them. Both are peasants, so this one speed serves
    // as measure for the one in front of the fan and the one three columns aside.
    const float speed = unit.MoveSpeed();
    battle.Wait(0.6f);
    EXPECT_NEAR(unit.MoveSpeed(), speed * 0.5f, speed * 0.05f);
    EXPECT_NEAR(aside.MoveSpeed(), speed, speed * 0.05f);
}

TEST(Trap_Wind, BlowsAtOnceWhenItsLoadingIsSkipped)
{
    BattleFixture battle(LargeChamber);
    Trap& fan = battle.Build(TrapType::Wind, {4, 5});
    Unit& unit = Stand(battle, {4, 4}, UnitType::Peasant);
    battle.Wait(2);
    // Frost is the sign that the wind has blown. Unless it is missing here, finding it after the
    // reset would prove nothing.
    EXPECT_FALSE(unit.HasBuff(BuffType::Frost));
    fan.ResetCooldown();
    battle.Wait(0.4f);
    EXPECT_TRUE(unit.HasBuff(BuffType::Frost));
}

// Measures three windows of two seconds, at 0.2, 3.2 and 6.2 seconds, with a second between them
// in which the beam may change its step. Had the first cost 40 health, the second should cost
// about 100 and the third about 220. At 10.2 seconds the turret must be silent.
TEST(Trap_Beam, GrowsStrongerUntilItOverheats)
{
    BattleFixture battle(LargeChamber);
    Trap& turret = battle.Build(TrapType::Beam, {4, 5});
    Unit& unit = Stand(battle, {4, 3}, UnitType::Warrior, 100000);
    // Each call moves the battle on, so the order of the calls is the timetable, and another call
    // or wait put between them shifts the later windows.
    const auto hurtWithin = [&](float seconds) {
        const float before = unit.HP();
        battle.Wait(seconds);
        return before - unit.HP();
    };
    battle.Wait(0.2f);
    const float first = hurtWithin(2);
    battle.Wait(1);
    const float second = hurtWithin(2);
    battle.Wait(1);
    const float third = hurtWithin(2);
    EXPECT_NEAR(second / first, 2.5f, 0.4f);
    EXPECT_NEAR(third / first, 5.5f, 0.8f);
    battle.Wait(2);
    EXPECT_LT(turret.GetTopPanelCooldownProgress(), 0.1f);
    EXPECT_EQ(hurtWithin(0.5f), 0) << "it has overheated";
}

TEST(Trap_Beam, NeverGlowsItsBrightestForEver)
{
    BattleFixture battle(LargeChamber);
    Trap& turret = battle.Build(TrapType::Beam, {4, 5});
    Unit& unit = Stand(battle, {4, 3}, UnitType::Warrior, 100000);
    battle.Wait(8);
    // The traits come after eight seconds of firing, when the beam is already strong, and go into
    // three successive tiers.
    for (int eternalFlame : {0, 0, 1})
        turret.AddTrait(turret.TraitTier() + 1, eternalFlame, 0);
    battle.Wait(5);
    const float before = unit.HP();
    battle.Wait(10);
    constexpr float SecondStep = 2.5f;
    // ModifiedDamage counts for one second at the first step. At 20 the ten seconds should cost
    // 500, give or take 50, while the third step would cost about 1100.
    EXPECT_NEAR(before - unit.HP(), 10 * SecondStep * turret.ModifiedDamage(), 50);
}

TEST(Trap_Beam, EndsAtTheNearestEnemy)
{
    BattleFixture battle(LargeChamber);
    battle.Build(TrapType::Beam, {4, 5});
    Unit& near = Stand(battle, {4, 3});
    Unit& far = Stand(battle, {4, 2});
    battle.Wait(1);
    EXPECT_LT(near.HP(), near.MaxHP());
    EXPECT_EQ(far.HP(), far.MaxHP());
}

// Each use takes a tenth of what it still does; every second gives a little back.
TEST(Trap_Blade, GetsBluntWhereThePlayerHurries)
{
    BattleFixture battle(LongCorridor);
    Trap& blade = battle.Build(TrapType::Blade, {5, 1});
    EXPECT_FLOAT_EQ(blade.ModifiedDamage(), 20);
    blade.OnClickAction({});
    // This second click costs nothing: one use takes 20 down to 18, and a counted second one would
    // have left 16.2.
    blade.OnClickAction({}); // it still turns
    battle.Wait(0.9f);
    EXPECT_FLOAT_EQ(blade.ModifiedDamage(), 18);
    blade.OnClickAction({});
    battle.Wait(0.5f);
    // A tenth of the present 18 is lost, not of the first 20, which gives 16.2 and not 16. The
    // tolerance leaves room for what has grown back; ten more seconds bring about half a point.
    EXPECT_NEAR(blade.ModifiedDamage(), 16.2f, 0.11f);
    battle.Wait(10);
    EXPECT_NEAR(blade.ModifiedDamage(), 16.7f, 0.11f);
}

TEST(Trap_Impale, ThrowsUpWhoeverStandsOnItOnce)
{
    BattleFixture battle(LongCorridor);
    Trap& row = battle.Build(TrapType::Impale, {5, 1});
    Unit& unit = Stand(battle, {5, 1}, UnitType::Peasant);
    float highest = 0;
    // Sixty short steps make 1.2 seconds. The height is sampled at each, since one look at the end
    // would miss the peak once the unit has landed.
    for (int i = 0; i < 60; ++i)
    {
        battle.Wait(0.02f);
        highest = std::max(highest, unit.Height());
    }
    EXPECT_GT(highest, 0.1f);
    EXPECT_FLOAT_EQ(unit.MaxHP() - unit.HP(), row.ModifiedDamage());
}

TEST(Trap_Crusher, ComesDownWithItsLastRope)
{
    BattleFixture battle(LongCorridor);
    // Held by Ref, because the trap destroys itself in this test and the Ref then turns false,
    // which is what the end asks for.
    const Ref<Trap> crusher = &battle.Build(TrapType::Crusher, {5, 1});
    Unit& unit = Stand(battle, {5, 1}, UnitType::Peasant);
    battle.Wait(3);
    EXPECT_EQ(unit.HP(), unit.MaxHP()) << "nobody has asked for it";
    crusher->OnClickAction({});
    crusher->Stun(0.1f); // its stone stays up, and all ropes are whole
    battle.Wait(1);
    // Three full uses must still be possible after the stunned one, which shows that a drop that
    // never came costs no rope. A fresh peasant stands there each time, so its loss belongs to
    // this use.
    for (int use = 1; use <= 3; ++use)
    {
        Unit& next = Stand(battle, {5, 1}, UnitType::Peasant);
        crusher->OnClickAction({});
        battle.Wait(1);
        EXPECT_LT(next.HP(), next.MaxHP());
    }
    EXPECT_FALSE(crusher->IsManualSkillUsable());
    battle.Wait(3);
    EXPECT_FALSE(crusher);
    EXPECT_EQ(battle.At({5, 1}).InstalledTrap(), nullptr);
}

TEST(Trap_Custom, ShootsByTheOneModuleThatAttacks)
{
    BattleFixture battle(LargeChamber);
    Unit& unit = Stand(battle, {4, 3}, UnitType::Peasant);
    battle.Build(TrapType::Custom, {4, 5});
    battle.Wait(2);
    EXPECT_LT(unit.HP(), unit.MaxHP());
}

// ------------------------------------------------------------------------------ traits and charms

TEST(Trap_Lightning, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Lightning,
               .Duration = 30,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       // Five knights arrive at seconds 0, 6, 12 and so on. Column 5 stays empty
                       // between the first and the rest.
                       for (int column : {4, 6, 7, 8, 9})
                           if (second % 6 == 0)
                               Stand(battle, {column, 1}, UnitType::Knight, 400);
                   }}
        .Try();
}

TEST(Trap_Axe, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Axe,
               .Rows = Chamber,
               .At = {3, 4},
               .Duration = 24,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       for (int column : {2, 3, 4})
                           if (second % 4 == 3)
                           {
                               Unit& unit = Stand(battle, {column, 3}, UnitType::Knight, 1000);
                               // The middle knight is brought down to a quarter of his health, so
                               // the axe meets both the wounded and the unhurt in the same swing.
                               unit.SetHP(column == 3 ? 250 : 1000);
                               if (column == 4) // the longest handle just reaches
                                   unit.SetPlace(unit.Position() + Vec2{-0.32f, -0.1f});
                           }
                   }}
        .Try();
}

TEST(Trap_Wind, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Wind,
               .Rows = {"11111111111111111", "A0000000000000009", "10000000000000001",
                        "10000000000000001", "11111111111111111"},
               .At = {3, 4},
               .Duration = 30,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       for (int row : {2, 3})
                           battle.Spawn(UnitType::Knight, {3, row});
                       if (second % 10 == 0)
                           Stand(battle, {3, 2}, UnitType::Knight, 10000);
                       // Only second 0 goes past this line, so the two dart traps and the second
                       // fan are built once. The knights above it keep coming.
                       if (second > 0)
                           return;
                       battle.Build(TrapType::Dart, {2, 4});
                       battle.Build(TrapType::Dart, {3, 0}, Facing::Up);
                       battle.Build(TrapType::Wind, {4, 4});
                   }}
        .Try();
}

TEST(Trap_Beam, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Beam,
               .Rows = {"1111111", "1000001", "1000001", "1000001", "1000001", "A000009", "1000001",
                        "1000001", "1111111"},
               .At = {3, 8},
               .Duration = 40,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       // A cycle of 20 seconds, run twice in 40: a strong knight at 0, another
                       // slightly aside and nearer to the turret at 12, then a peasant with 5
                       // health in each second from 13 to 19. The beam so has to change its target
                       // and also meets some who die at once.
                       if (second % 20 == 0)
                           Stand(battle, {3, 4}, UnitType::Knight, 5000);
                       if (second % 20 > 12)
                           Stand(battle, {3, 5}, UnitType::Peasant, 5);
                       if (second % 20 == 12)
                       {
                           Unit& aside = Stand(battle, {3, 5}, UnitType::Knight, 5000);
                           aside.SetPlace(aside.Position() + Vec2{0.15f, 0});
                       }
                   }}
        .Try();
}
