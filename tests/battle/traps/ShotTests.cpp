// What flies, and what becomes of it when its machine is sold.
#include "../Halls.h"
#include "TrapScene.h"
#include "profile/parts/UserUpgradeProfile.h"

#include "battle/control/GameUtilities.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/throwers/Projectile_Grenade.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

namespace
{
// Stand puts up an enemy, so one of the player's own is made by changing his side once he stands
// there.
Unit& Own(BattleFixture& battle, Cell cell)
{
    Unit& unit = Stand(battle, cell);
    unit.SetSide(SideType::Player);
    return unit;
}
} // namespace

// The sale falls between the launch and the hit. He has lost nothing when the machine goes, so
// whatever he loses later was done by what outlived it.
TEST(Shots, DoAllTheyWouldHaveDoneWhenTheirMachineIsSold)
{
    for (TrapType type : {TrapType::Arcane, TrapType::Poison, TrapType::Inferno})
    {
        BattleFixture battle(Chamber);
        battle.Rule().StartBattle();
        const bool isOnWall = type == TrapType::Inferno;
        const Cell place = isOnWall ? Cell{3, 4} : Cell{3, 2};
        Trap& trap = battle.Build(type, place);
        Unit& victim = Stand(battle, {3, isOnWall ? 2 : 3}, UnitType::Peasant, 1000);
        while (trap.GetStat(TrapCommonStatKey::Activation) == 0)
            battle.Wait(0.02f);
        // Long enough for the shot to leave, too short for it to harm him. The assertion below
        // guards this, since a loss from before the sale would let the last check pass for
        // nothing.
        battle.Wait(type == TrapType::Poison ? 1 : 0.4f);
        ASSERT_EQ(victim.HP(), victim.MaxHP()) << NameOf(type) << " was too quick";
        Traps::Sell(battle.At(place));
        battle.Wait(3);
        EXPECT_LT(victim.HP(), victim.MaxHP()) << NameOf(type);
    }
}

TEST(Shots, HangAsTheyAreInAPause)
{
    BattleFixture battle(LargeChamber);
    battle.Rule().StartBattle();
    battle.Build(TrapType::Barrage, {4, 1});
    battle.Wait(8); // until it is ready
    Stand(battle, {4, 2}, UnitType::Peasant, 1000);
    const Projectile* lid = nullptr;
    while (!(lid = Battle::Instance()->ParentOfShots().GetInChildren<Projectile>()))
        battle.Wait(0.02f);
    battle.Wait(0.3f);
    const float turn = lid->GetTransform().LocalRotation();
    // The request is kept in a variable so that it is still there when the rotation is compared. A
    // lid that doesn't turn at all needs no tolerance.
    const TimeManager::Request pause = TimeManager::Hold(0);
    battle.Wait(0.04f);
    EXPECT_EQ(lid->GetTransform().LocalRotation(), turn);
}

TEST(Shots, KnowWhatTheirMachineHadLearnt)
{
    for (auto [type, traits] :
         {std::pair{TrapType::Barrage, std::vector{0, 0, 1}}, {TrapType::Bola, std::vector{0}}})
    {
        BattleFixture battle(LargeChamber);
        battle.Rule().StartBattle();
        const Cell place = type == TrapType::Bola ? Cell{4, 5} : Cell{4, 1};
        Trap& trap = battle.Build(type, place);
        // The place in the list is the tier less one, the value is the trait taken there: {0, 0,
        // 1} means trait 0 in tiers 1 and 2 and trait 1 in tier 3.
        for (int tier = 1; tier <= std::ssize(traits); ++tier)
            trap.AddTrait(tier, traits[static_cast<std::size_t>(tier - 1)], 0);
        battle.Wait(type == TrapType::Barrage ? 8 : 4); // until it is ready
        Unit& victim = Stand(battle, {4, 2}, UnitType::Knight, 1e5f);
        Stand(battle, {4, 2}, UnitType::Knight, 1e5f);
        const float armour = victim.ModifiedArmor();
        const Object& air = Battle::Instance()->ParentOfShots();
        // At most 500 steps of 0.02 s, or ten seconds: a machine that throws nothing fails the
        // checks below and doesn't hang the test.
        for (int step = 0; step < 500 && !air.GetInChildren<Projectile>(); ++step)
            battle.Wait(0.02f);
        Traps::Sell(battle.At(place));
        battle.Wait(3);
        if (type == TrapType::Barrage)
            EXPECT_LT(victim.ModifiedArmor(), armour);
        else
            EXPECT_TRUE(victim.HasBuff(BuffType::Bola));
    }
}

// One that only carries a buff.
TEST(Shots, BreakNoShieldUnlessTheyHurt)
{
    BattleFixture battle(Corridor);
    Unit& knight = Stand(battle, {5, 1}, UnitType::Knight);
    knight.SetShield(5);
    GameUtilities::SpawnPoisonCloud(knight.Position(), GameUtilities::PoisonBoltBuff(), {}, 4, 15);
    battle.Wait(1);
    // The buff shows that the cloud has reached the knight. Without this check, a shield still at
    // 5 could just as well mean that it missed him.
    EXPECT_TRUE(knight.HasBuff(BuffType::Poison));
    EXPECT_EQ(knight.Shield(), 5);
}

// He has run on since it was thrown: it doesn't leap back to where he would have been.
TEST(Projectile_PoisonBolt, FallsWhereItsVictimWasLast)
{
    BattleFixture battle(LargeChamber);
    const Ref<Unit> victim = &Stand(battle, {4, 2});
    const Ref<Projectile> bolt = SpawnAt<Projectile>(
        "Projectile_PoisonBolt", battle.At({3, 2}).Position(), Battle::Instance()->ParentOfShots(),
        Projectile::Flight{.Direction = {1, 0}});
    // The bolt sets off for row 2 while he stands there, and he is moved to row 4 straight after.
    // Its first aim and his last place are thus two tiles apart, enough to tell which one it
    // follows when he is dead.
    bolt->FlyTo(victim->Position(), victim.Get());
    victim->SetPlace(battle.At({4, 4}).Position());
    battle.Wait(0.7f);
    // Taken just before he dies, so that a single step of 0.02 s lies between the two places. A
    // bolt that flies on stays within 0.03, a leap would not.
    const Vec2 before = bolt->Position();
    victim->Dead(UnitDeathReason::Damage);
    battle.Wait(0.02f);
    EXPECT_LT(Distance(before, bolt->Position()), 0.03f);
}

TEST(Projectile_Poison, DwindlesAway)
{
    BattleFixture battle(Chamber);
    auto* puff = SpawnAt<Projectile>("Projectile_Poison", battle.At({3, 2}).Position(),
                                     Battle::Instance()->ParentOfShots(),
                                     Projectile::Flight{.Direction = {1, 0}});
    battle.Wait(0.6f); // half of its time
    EXPECT_NEAR(puff->MainSprite()->Scale().X, 0.5f, 0.03f);
}

TEST(Shots, SpringOffThingsAndWearOut)
{
    for (const char* shot : {"Projectile_KineticBall", "Projectile_Chakram"})
    {
        BattleFixture battle(Corridor);
        Trap& trap = battle.Build(TrapType::Barricade, {8, 1});
        auto& barricade = *trap.GetTrapObject().GetInChildren<HittableObject>();
        barricade.SetSide(SideType::Enemy);
        // Both values are the same because the loop below takes HP() == MaxHP() to mean that
        // nothing has struck it yet. A float still tells 999999 from 1000000, so a single point of
        // damage shows.
        barricade.SetMaxHP(1e6f);
        barricade.SetHP(1e6f);
        const Ref<Projectile> ball = SpawnAt<Projectile>(
            shot, battle.At({2, 1}).Position(), Battle::Instance()->ParentOfShots(),
            Projectile::Flight{.Direction = {1, 0}, .Damage = 1});
        // Ends at the first hit, when the ball is gone, or after 100 steps, which are two seconds.
        // The ball must outlive that hit, or it didn't spring off but broke.
        for (int step = 0; step < 100 && ball && barricade.HP() == barricade.MaxHP(); ++step)
            battle.Wait(0.02f);
        EXPECT_LT(barricade.HP(), barricade.MaxHP()) << shot;
        ASSERT_TRUE(ball) << shot;
        battle.Wait(20);
        EXPECT_FALSE(ball) << shot;
    }
}

TEST(Shots, SpringOutOfCorners)
{
    for (const char* shot : {"Projectile_KineticBall", "Projectile_Chakram"})
    {
        BattleFixture battle({"111111", "1A0091", "100001", "100001", "111111"});
        // From {2, 2} the way down and left leads to {1, 1}, where the left wall and the bottom
        // one meet. The shot must neither break there nor end up inside the rock.
        const Ref<Projectile> ball = SpawnAt<Projectile>(
            shot, battle.At({2, 2}).Position(), Battle::Instance()->ParentOfShots(),
            Projectile::Flight{.Direction = {-1, -1}, .Damage = 1});
        battle.Wait(0.5f);
        ASSERT_TRUE(ball) << shot;
        EXPECT_FALSE(Field::Instance()->GetTile(ball->Position())->IsWall()) << shot;
    }
}

// The thrower of the bomb is thanked; where nobody threw it, it was the thing.
TEST(Projectile_Grenade, KillsForTheThingsWhereNoMachineThrewIt)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    Trap& trap = battle.Build(TrapType::Spring, {9, 1});
    // The order matters, as the count isn't reset in between: the bomb without a source raises
    // KillsByObjects to 1, and the one thrown in the trap's name must leave it there. The other
    // way round, the first pass would find 0.
    for (const EffectSourceContext& source :
         {EffectSourceContext{}, EffectSourceContext::FromTrap(&trap)})
    {
        const Ref<Unit> victim = &Stand(battle, {5, 1}, UnitType::Peasant, 5);
        SpawnAt<Projectile_Grenade>(
            "Projectile_Grenade", battle.At({5, 1}).Position(), Battle::Instance()->ParentOfShots(),
            Projectile_Grenade::Throw{
                .Direction = {}, .Damage = 1000, .ForceH = 0, .Source = source});
        battle.Wait(3);
        EXPECT_FALSE(victim);
        EXPECT_EQ(manager.Record.KillsByObjects, 1);
    }
}

// It stays in a corridor, where somebody is.
TEST(Projectile_Grenade, BouncesOffWalls)
{
    // The walls above and below are two tiles thick, so a bomb that flew through the first would
    // still be found over rock.
    BattleFixture battle({"1111111", "1111111", "A000009", "1111111", "1111111"});
    battle.Rule().StartBattle();
    const Ref<Projectile_Grenade> bomb = SpawnAt<Projectile_Grenade>(
        "Projectile_Grenade", battle.At({3, 2}).Position(), Battle::Instance()->ParentOfShots(),
        Projectile_Grenade::Throw{.Direction = {0.5f, 1}, .ForceH = 200, .ForceV = 6});
    ASSERT_TRUE(bomb);
    for (; bomb; battle.Wait(0.02f))
        ASSERT_FALSE(Field::Instance()->GetTile(bomb->Position())->IsWall());
}

// A spring that has waited long throws as hard as six.
TEST(Projectile_Grenade, IsBackSoonHoweverHardItIsThrown)
{
    BattleFixture battle(LargeChamber);
    battle.Rule().StartBattle();
    const Ref<Projectile_Grenade> bomb = SpawnAt<Projectile_Grenade>(
        "Projectile_Grenade", battle.At({4, 2}).Position(), Battle::Instance()->ParentOfShots(),
        Projectile_Grenade::Throw{.Direction = {}, .ForceH = 0, .ForceV = 60});
    battle.Wait(3);
    EXPECT_FALSE(bomb);
}

TEST(Projectile_Grenade, DrownsInAPitButNotOnAFerry)
{
    for (bool hasFerry : {false, true})
    {
        // The first string is the top row: the corridor is row 3, the pit, marked by 2, is row 2,
        // and the last string is row 0.
        FieldData level = LevelOf({"11111", "A0009", "12221", "10001", "11111"});
        if (hasFerry)
        {
            MovingPlatformData& ferry = level.MovingPlatformDatas.emplace_back();
            ferry.Terrain = {"000"};
            ferry.Col = 1;
            ferry.Row = 2;
            ferry.RouteH = ferry.RouteV = {0, 0};
        }
        BattleFixture battle(std::move(level));
        battle.Rule().StartBattle();
        const Ref<Unit> victim = &Stand(battle, {2, 3}, UnitType::Peasant, 5);
        victim->SetPlace(victim->Position() - Vec2{0, 0.13f}); // at the edge
        SpawnAt<Projectile_Grenade>(
            "Projectile_Grenade", battle.At({2, 2}).Position(), Battle::Instance()->ParentOfShots(),
            Projectile_Grenade::Throw{.Direction = {}, .Damage = 1000, .ForceH = 0});
        battle.Wait(3);
        // One line serves both runs. Over the open pit the bomb is lost and he lives, so both
        // sides are false; on the ferry it bursts and kills him, so both are true.
        EXPECT_EQ(!victim, hasFerry);
    }
}

// Somebody has pushed him before it could.
TEST(Projectile_Rope, LetsGoOfAClimberWhomItDidNotPull)
{
    BattleFixture battle(LargeChamber);
    battle.Rule().StartBattle();
    Unit& climber = Stand(battle, {4, 2});
    const Ref<Projectile> rope = SpawnAt<Projectile>(
        "Projectile_Rope", climber.Position(), Battle::Instance()->ParentOfShots(),
        Projectile::Flight{.Direction = {0, -1},
                           .Source = EffectSourceContext::FromUnit(&climber),
                           .Targets = SideType::Player});
    battle.Wait(0.2f);
    // The push to the side comes 0.2 s after the throw, so he leaves the line along which the rope
    // would have drawn him. It must be gone all the same.
    climber.Knockback({1, 0}, 100, 3);
    battle.Wait(3);
    EXPECT_FALSE(rope);
}

// The boulder counts as a thing although it belongs to a machine and is clicked loose: unlike a
// bomb with a trap as its source, its kill goes to KillsByObjects.
TEST(Trap_Boulder, KillsAsThingsDo)
{
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    Trap& trap = battle.Build(TrapType::Boulder, {3, 1}, Facing::Right);
    battle.Wait(3);
    const Ref<Unit> victim = &Stand(battle, {6, 1}, UnitType::Peasant, 2);
    trap.OnClickAction({});
    battle.Wait(3);
    EXPECT_FALSE(victim);
    EXPECT_EQ(manager.Record.KillsByObjects, 1);
}

// ----------------------------------------------------------------------------- whom machines move

TEST(Traps, MoveEverybodyAndHurtOnlyEnemies)
{
    for (TrapType type : {TrapType::Push, TrapType::Spring, TrapType::Teleporter,
                          TrapType::Blackhole, TrapType::Shockwave})
    {
        BattleFixture battle(LargeChamber);
        battle.Rule().StartBattle();
        const bool isOnWall = type == TrapType::Push,
                   isAside = type == TrapType::Blackhole || type == TrapType::Shockwave;
        // Blackhole and Shockwave stand diagonally beside the two units, as somebody in the very
        // middle of a hole would have nowhere to be dragged. Spring and Teleporter lie right under
        // them.
        const Cell place = isOnWall ? Cell{4, 5} : isAside ? Cell{3, 3} : Cell{4, 4};
        Trap& trap = *Traps::Install(battle.At(place), type, Facing::Down,
                                     {.IsPrebuilt = true, .PrebuiltCharm = isAside ? -1 : 1});
        Unit& enemy = Stand(battle, {4, 4});
        Unit& own = Own(battle, {4, 4});
        const Vec2 before = own.Position();
        while (trap.GetStat(TrapCommonStatKey::Activation) == 0)
            battle.Wait(0.02f);
        battle.Wait(1.5f);
        EXPECT_GT(Distance(own.Position(), before), 0.04f) << NameOf(type);
        EXPECT_EQ(own.HP(), own.MaxHP()) << NameOf(type);
        EXPECT_FALSE(enemy.IsDead());
    }
}

// ------------------------------------------------------------------------------- fire and poison

// Their layers don't pile up for ever on somebody who stays.
TEST(Buffs, HurtByTheMinuteAsTheMachinesDo)
{
    const auto perMinute = [](TrapType type, int count, int charm, std::vector<int> traits = {},
                              int mastery = 1) {
        UserProfile::InitForTitle();
        // The profile is shared by all battles, not owned by this one. Mastery is set before the
        // machines are installed, and the profile is put back after the count.
        UserProfile::UpgradeProfile()->SetUpgradeLevel(type, mastery);
        BattleFixture battle(Chamber);
        battle.Rule().StartBattle();
        const bool isOnWall = type == TrapType::Inferno;
        for (int i = 0; i < count; ++i)
        {
            // Infernos take turns between two walls: even ones at row 4 facing down, odd ones at
            // row 0 facing up. The wait after each keeps a pair from starting together.
            Trap* trap = Traps::Install(battle.At(isOnWall ? Cell{3, i % 2 ? 0 : 4} : Cell{3, 2}),
                                        type, i % 2 ? Facing::Up : Facing::Down,
                                        {.IsPrebuilt = true, .PrebuiltCharm = charm});
            for (int trait : traits)
                trap->AddTrait(trap->TraitTier() + 1, trait, 0);
            battle.Wait(0.9f);
        }
        const Cell place = {3, type == TrapType::Poison ? 3 : 2};
        Unit& victim = Stand(battle, place, UnitType::Peasant, 1e6f);
        // 600 steps of 0.1 s make the minute. He is put back on his tile after each, so that no
        // push carries him out of reach.
        for (int tenth = 0; tenth < 600; ++tenth)
        {
            battle.Wait(0.1f);
            victim.SetPlace(battle.At(place).Position());
        }
        const float sum = victim.MaxHP() - victim.HP();
        UserProfile::InitForTitle(); // as others found it
        return sum;
    };
    // Charms are numbered for each type by itself: 0 is SecondDose for Poison here and QuickFuse
    // for Inferno below.
    constexpr int SecondDose = 0, Magma = 1, None = -1; // charms
    const float fire = perMinute(TrapType::Inferno, 1, None);
    EXPECT_NEAR(fire, 460, 50);
    // With a single fire at about 460, two must stay below some 1150. Layers that piled up without
    // end would break such a bound.
    EXPECT_LT(perMinute(TrapType::Inferno, 2, None), 2.5f * fire);
    const std::vector<int> longest = {1, 1}, hottest = {0, 0};
    EXPECT_LT(perMinute(TrapType::Inferno, 1, None, longest, 50),
              2 * perMinute(TrapType::Inferno, 1, None, hottest, 50));
    constexpr int QuickFuse = 0; // one blast sets nobody on fire twice
    EXPECT_NEAR(perMinute(TrapType::Inferno, 1, QuickFuse), fire, 0.15f * fire);
    const float poison = perMinute(TrapType::Poison, 1, None);
    EXPECT_LT(poison, perMinute(TrapType::Poison, 1, SecondDose));
    EXPECT_NEAR(perMinute(TrapType::Poison, 1, SecondDose), 970, 100);
    EXPECT_LT(perMinute(TrapType::Axe, 1, Magma), 1.6f * perMinute(TrapType::Axe, 1, None));
}

TEST(Buffs, StackOnlyOnThoseOfTheirOwnRank)
{
    BattleFixture battle(Corridor);
    Unit& victim = Stand(battle, {5, 1});
    const auto poison = [&](int rank, bool stacks, int activation) {
        victim.AddBuff({.Type = BuffType::Poison,
                        .Tier = rank,
                        .Duration = 5,
                        .Effect = BuffEffectType::DamageOverTime,
                        .Value = 1,
                        .CanStack = stacks},
                       {}, activation);
    };
    poison(0, false, 0); // a neighbour's
    // Three bolts of rank 1, each with its own activation number, fall on a poison of rank 0. The
    // result has rank 1 and three layers, so the weaker one gave way and isn't counted as a layer.
    for (int bolt = 1; bolt <= 3; ++bolt)
        poison(1, true, bolt);
    ASSERT_TRUE(victim.Buffs().Find(BuffType::Poison));
    EXPECT_EQ(victim.Buffs().Find(BuffType::Poison)->Tier, 1);
    EXPECT_EQ(victim.Buffs().Find(BuffType::Poison)->Stack, 3);
    poison(0, true, 9);
    EXPECT_EQ(victim.Buffs().Find(BuffType::Poison)->Stack, 3);
}

// What was left of a blow kills one more, and no whole row.
TEST(Overkill, KillsNoWholeRow)
{
    const RelicKit relics("Rare_OverkillShard", 1);
    BattleFixture battle(Corridor);
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    Trap& trap = battle.Build(TrapType::Spike, {9, 1});
    // Ten to each of the columns 4, 5 and 6, with one point of health, so that nearly all of the
    // 1e5 is left over: enough for the whole crowd.
    for (int i = 0; i < 30; ++i)
        Stand(battle, {4 + i % 3, 1}, UnitType::Peasant, 1);
    const auto source = EffectSourceContext::FromTrap(&trap);
    Trap::Deal(
        *Units::All(SideType::Enemy).front(),
        {.Damage = 1e5f, .DamageSourceIndex = source.DamageSourceIndex(), .SourceContext = source});
    // Time for a chain to run on, if there were one. Exactly 2 means that the first death passed
    // something on and the second passed nothing.
    battle.Wait(8);
    EXPECT_EQ(manager.Record.Kills, 2);
}
