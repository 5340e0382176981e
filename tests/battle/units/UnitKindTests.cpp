// Each kind's trick, as the player meets it.
#include "../BattleFixture.h"
#include "../Halls.h"

#include "battle/control/GameUtilities.h"
#include "battle/control/stats/DifficultyCurve.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/kinds/called/Unit_Critter.h"
#include "data/Creatures.h"

#include <gtest/gtest.h>

// Both come from a unit and not from a trap, as the number of the source tells, and differ only in
// weight.
constexpr DamageInfo Scratch = {.Damage = 1, .DamageSourceIndex = 2000};
constexpr DamageInfo Deadly = {.Damage = 1000, .DamageSourceIndex = 2000};

TEST(Warrior, RunsWhenHisShieldIsBroken)
{
    BattleFixture battle(Hall);
    Unit& who = battle.Spawn(UnitType::Warrior, {3, 2});
    const float speed = who.MoveSpeed();
    ASSERT_GT(who.Shield(), 0);
    // A shield wears by the number of blows, so even this one takes a single charge and leaves his
    // hit points alone. The loop ends with the blow that breaks it.
    while (who.Shield() > 0)
        who.Damage(Deadly);
    EXPECT_EQ(who.HP(), who.MaxHP());
    EXPECT_EQ(who.Visual().Look(), 1);
    EXPECT_FLOAT_EQ(who.MoveSpeed(), speed * 1.5f);
}

TEST(Bandit, VanishesOnceAndFeelsOnlyWhatLasts)
{
    BattleFixture battle(Hall);
    Unit& who = battle.Spawn(UnitType::Bandit, {3, 2});
    who.Damage(Scratch);
    const float hp = who.HP();
    who.Damage(Scratch);
    EXPECT_EQ(who.HP(), hp);
    who.Damage({.Damage = 1, .Type = AttackType::Poison, .Kind = DamageType::Tick});
    EXPECT_LT(who.HP(), hp);
    battle.Wait(3.1f);
    const float later = who.HP();
    // He vanished at the first scratch and is back after three seconds. If he could vanish again,
    // the second of these two would miss and he would lose 1 instead of 2.
    who.Damage(Scratch);
    who.Damage(Scratch);
    EXPECT_FLOAT_EQ(who.HP(), later - 2);
}

TEST(Firebat, MayBeThrownOutOfTheField)
{
    BattleFixture battle(Hall);
    const Ref<Unit> who = &battle.Spawn(UnitType::Firebat, {5, 2});
    who->SetPosition({-1, -1});
    battle.Wait(0.1f);
    // Both ends are allowed: the unit is gone, or still there but dead. The Ref has to be asked
    // first.
    EXPECT_FALSE(who && !who->IsDead());
}

TEST(Kinds, AreHeldByNoDoor)
{
    for (UnitType type : {UnitType::Boss_Frog, UnitType::BlueKnight, UnitType::MrMoneybags})
    {
        // The door in column 6 shuts a passage one tile wide. An empty Ref after the wait tells
        // that he got through to the portal.
        BattleFixture battle({"111111111111", "A00000400009", "111111111111"});
        const Ref<Unit> who = &battle.Spawn(type, {2, 1});
        battle.Wait(90);
        EXPECT_FALSE(who) << NameOf(type);
    }
}

TEST(Horseman, LeavesAHorseThatBolts)
{
    BattleFixture battle(Hall);
    Unit& who = battle.Spawn(UnitType::Horseman, {5, 2});
    who.Damage(Deadly);
    ASSERT_FALSE(who.IsDead());
    // The blow of 1000 is spent on the rider, and nothing of it carries over: the horse begins
    // with its own 20 hit points.
    EXPECT_EQ(who.HP(), 20);
    EXPECT_EQ(who.Visual().Look(), 1);
    battle.Wait(2);
    who.Damage(Deadly);
    EXPECT_TRUE(who.IsDead());
}

TEST(Horseman, LeavesNoHorseBeyondTheGate)
{
    BattleFixture battle(Hall);
    // One tile to the left of the entrance, where the field has ended. A horse that bolts from
    // here must be back on some tile after five seconds, or gone.
    const Vec2 beyond = battle.At({0, 2}).Position() - Vec2{TileSize, 0};
    for (int i = 0; i < 10; ++i)
    {
        Ref<Unit> who = &battle.Spawn(UnitType::Horseman, {0, 2});
        who->GetTransform().SetPosition(beyond);
        who->Damage(Deadly);
        battle.Wait(5);
        EXPECT_TRUE(!who || Field::Instance()->GetTile(who->Position())) << i;
    }
}

TEST(Bobomb, BurstsInAChainAndHurtsEachNeighbourOnce)
{
    BattleFixture battle(Hall);
    std::vector<Ref<Unit>> bombs;
    for (int i = 0; i < 200; ++i)
    {
        // The two remainders run through all fifteen cells of columns 3 to 7 and rows 1 to 3, with
        // 13 or 14 bombs in each. One hit point apiece lets a neighbour's burst set them off.
        bombs.push_back(&battle.Spawn(UnitType::Bobomb, {3 + i % 5, 1 + i % 3}));
        bombs.back()->RestoreHP(1);
    }
    Unit& far = battle.Spawn(UnitType::Golem, {10, 1});
    // The whole chain runs within this one call. No time passes before the check, so all two
    // hundred must be gone when it returns.
    bombs.front()->Damage(Deadly);
    for (const Ref<Unit>& bomb : bombs)
        EXPECT_FALSE(bomb);
    EXPECT_EQ(far.HP(), far.MaxHP());
}

TEST(Ram, IsFullOfWarriors)
{
    BattleFixture battle(Hall);
    battle.Spawn(UnitType::Ram, {5, 2}).IncreaseDamage(1);
    Units::All(SideType::Enemy).front()->Dead(UnitDeathReason::Damage);
    battle.Wait(1);
    EXPECT_EQ(Units::EnemyCount(), 10);
}

// What bars the way of either.
static Ref<Decoration_Destroyable> DoorBefore(BattleFixture& battle, UnitType type)
{
    // The door is looked up as the first destroyable decoration, so the level should have just
    // one. It is handed back as a Ref, which is empty once the door is broken.
    auto* door = Field::Instance()->ParentOfDecorations().GetInChildren<Decoration_Destroyable>();
    battle.Spawn(type, {1, 1});
    return door;
}
// The passage is row 1, counted from the last string, and the door in column 5 leaves no way
// round. DoorBefore puts its unit four tiles in front of it.
static const std::vector<std::string> Gatehouse = {"1111111111", "1111111111", "A000040009",
                                                   "1111111111"};

TEST(Ram, OpensADoorFasterThanAWarrior)
{
    float left[2];
    for (int i = 0; i < 2; ++i)
    {
        BattleFixture battle(Gatehouse);
        const auto door = DoorBefore(battle, i == 0 ? UnitType::Ram : UnitType::Warrior);
        ASSERT_TRUE(door);
        battle.Wait(12);
        left[i] = door ? door->HP() : 0;
    }
    // A broken door counts as 0. The comparison is strict, so the warrior must still have some of
    // the door before him when the time is up.
    EXPECT_LT(left[0], left[1]);
}

TEST(Dwarf, BlowsUpWhatBarsHisWay)
{
    BattleFixture battle(Gatehouse);
    const auto door = DoorBefore(battle, UnitType::Dwarf);
    ASSERT_TRUE(door);
    const float whole = door->HP();
    battle.Wait(10);
    EXPECT_EQ(Units::EnemyCount(), 0) << "he burst";
    EXPECT_LT(door ? door->HP() : 0, whole);
}

TEST(Ballooneer, TakesTheShortWayOverAPit)
{
    // Straight over the pit it is 4 tiles from column 3 to column 7. On foot it is 3 down, 4
    // across and 3 up, 10 in all.
    BattleFixture battle({"111111111111", "A00022200009", "111022201111", "111022201111",
                          "111000001111", "111111111111"});
    for (int i = 0; i < 12; ++i) // each waits for as long as he likes
        battle.Spawn(UnitType::Ballooneer, {1, 4}).IncreaseMoveSpeed(0.3f);
    int fliers = 0;
    for (int i = 0; i < 200 && fliers == 0; ++i)
    {
        battle.Wait(0.2f);
        for (const Ref<Unit>& who : Units::All(SideType::Enemy))
            fliers += who->IsFlying() && battle.At(who->CurrentTile()->GetCell()).IsHole;
    }
    EXPECT_GT(fliers, 0);
}

TEST(Ballooneer, FightsForNobodyElseOnceHeHasTakenOff)
{
    BattleFixture battle(Hall);
    Unit& who = battle.Spawn(UnitType::Ballooneer, {5, 2});
    who.SetPuppetCount(1);
    ASSERT_TRUE(who.IsPuppet());
    // Form 1 is the one in the air. It suspends the puppetry without ending it: back in form 0 he
    // obeys again, until the count itself is set to 0.
    who.Metamorphosis(1);
    EXPECT_FALSE(who.IsPuppet());
    who.Metamorphosis(0);
    EXPECT_TRUE(who.IsPuppet());
    who.SetPuppetCount(0);
    EXPECT_FALSE(who.IsPuppet());
}

TEST(Ram, LetsItsWholeCrewOutInANarrowPassage)
{
    BattleFixture battle({"111111111111", "A00000000009", "111111111111"});
    battle.Rule().StartBattle();
    // Ten warriors have to find room in a passage one tile wide. One who was put into a wall and
    // lost would be missing from the count.
    battle.Spawn(UnitType::Ram, {5, 1}).Dead(UnitDeathReason::Damage);
    battle.Wait(1);
    EXPECT_EQ(Units::EnemyCount(), 10);
}

TEST(SlimeKing, PartsInTwo)
{
    BattleFixture battle(Hall);
    battle.Spawn(UnitType::SlimeKing, {5, 2}).Dead(UnitDeathReason::Damage);
    battle.Wait(0.1f);
    const auto left = Units::All(SideType::Player);
    ASSERT_EQ(left.size(), 2u);
    // A half is no king and doesn't part again, so its death leaves just the other one.
    left.front()->Dead(UnitDeathReason::Damage);
    EXPECT_EQ(Units::All(SideType::Player).size(), 1u);
}

TEST(Ninja, StepsThroughWhatHoldsHim)
{
    BattleFixture battle({"111111111111", "A00001000009", "111111111111"});
    Unit& who = battle.Spawn(UnitType::Ninja, {4, 1});
    // He can't walk, so a change of place could only come from his step.
    who.IncreaseMoveSpeed(0);
    const Vec2 from = who.Position();
    battle.Wait(7.5f);
    EXPECT_EQ(who.Position(), from);
    battle.Wait(1);
    EXPECT_EQ(who.Position(), from) << "there is no way, and so no step";
}

TEST(MrMoneybags, PaysForEveryBlow)
{
    BattleFixture battle(Hall);
    GameManager& manager = battle.Rule();
    Unit& who = battle.Spawn(UnitType::MrMoneybags, {5, 2});
    const float gold = manager.Gold();
    for (int i = 0; i < 5; ++i)
        who.Damage({.Damage = 3, .DamageSourceIndex = 2000});
    // One coin for each blow, whatever its weight: five blows of 3 bring 5. The heavy one that
    // follows, a quarter of his health, stuns him as well.
    EXPECT_FLOAT_EQ(manager.Gold(), gold + 5);
    who.Damage({.Damage = who.MaxHP() / 4, .DamageSourceIndex = 2000});
    EXPECT_TRUE(who.IsStun());
}

TEST(BridgeSquad, FillsTheFirstPit)
{
    BattleFixture battle({"11111111", "A0002009", "11111111"});
    battle.Spawn(UnitType::BridgeSquad, {2, 1});
    battle.Wait(5);
    // The squad is used up by its work: the pit has become floor, and no enemy is left.
    EXPECT_FALSE(battle.At({4, 1}).IsHole);
    EXPECT_EQ(Units::EnemyCount(), 0);
}

TEST(Critter, BurstsAfterAFewHops)
{
    BattleFixture battle(Hall);
    // This cast isn't checked at run time, so the type spawned here has to stay Critter.
    auto& who = static_cast<Unit_Critter&>(battle.Spawn(UnitType::Critter, {5, 2}));
    const Ref<Unit> living = &who;
    who.SetToExplode(5);
    battle.Wait(1);
    EXPECT_TRUE(living);
    battle.Wait(6);
    EXPECT_FALSE(living);
}

TEST(Priest, PraysTwentyTimesAtMost)
{
    BattleFixture battle(Hall);
    Unit& who = battle.Spawn(UnitType::Priest, {5, 2});
    who.IncreaseMoveSpeed(0);
    Unit& hurt = battle.Spawn(UnitType::Golem, {6, 2});
    hurt.IncreaseMoveSpeed(0);
    hurt.IncreaseMaxHP(100);
    hurt.Damage(Deadly);
    // Long enough for the twenty prayers. If his health then stays the same for ten more seconds,
    // the priest has stopped.
    battle.Wait(100);
    const float hp = hurt.HP();
    EXPECT_GT(hp, 0);
    battle.Wait(10);
    EXPECT_EQ(hurt.HP(), hp);
}

// However it is hurt and thrown, a creature always finds back to what it was about.
TEST(UnitKinds, NeverHangInAState)
{
    // Goes through the types by number, so a new one is tested without being added here. Types
    // that have no prefab are skipped.
    for (int type = 0; type < static_cast<int>(UnitType::Count); ++type)
        if (PrefabManager::GetUnitPrefab(static_cast<UnitType>(type)))
        {
            BattleFixture battle(Hall);
            Unit& who = battle.Spawn(static_cast<UnitType>(type), {5, 2});
            const Ref<Unit> living = &who;
            who.IncreaseMaxHP(100);
            battle.Wait(0.5f);
            for (int i = 0; i < 4 && living; ++i)
            {
                who.Damage(Scratch);
                // Each of these steps may be the end of the unit, and the plain reference wouldn't
                // notice. So the Ref is asked again before each further one.
                if (living)
                    who.Knockback({1, 0}, 60, 2);
                if (living)
                    who.ApplyStun(0.5f, {});
                battle.Wait(0.7f);
            }
            battle.Wait(3);
            if (living)
            {
                EXPECT_NE(who.State(), Unit::UnitState::Stun) << NameOf(who.GetType());
                EXPECT_NE(who.State(), Unit::UnitState::Knockback) << NameOf(who.GetType());
            }
        }
}

TEST(Digger, GoesThroughWallsThatBreak)
{
    // Column 4 is solid except for the breakable wall in the middle row, so he can't reach the
    // portal without going through it.
    BattleFixture battle({"1111111111", "1000100001", "A000@00009", "1000100001", "1111111111"});
    const Ref<Unit> who = &battle.Spawn(UnitType::Digger, {2, 2});
    battle.Wait(40);
    EXPECT_FALSE(who) << "he has come to the portal";
}

// Pressed against the next one, he has to look at it.
TEST(Digger, StopsAtNoSecondWall)
{
    for (const std::string row : {"A000@@00009", "A000@0@0009", "A000@00@009", "A00@@@@0009"})
    {
        // The walls above and below are made as long as the row, which differs from case to case,
        // so that there is no way round.
        BattleFixture battle({std::string(row.size(), '1'), row, std::string(row.size(), '1')});
        const Ref<Unit> who = &battle.Spawn(UnitType::Digger, {1, 1});
        battle.Wait(90);
        EXPECT_FALSE(who) << row;
    }
}

TEST(Charger, MayDieOfWhatHeBreaks)
{
    BattleFixture battle(Hall);
    const Ref<Unit> who = &battle.Spawn(UnitType::Charger, {3, 2});
    who->RestoreHP(1);
    // Follow is the state of his charge. The barrel is put in his way only after it has begun, and
    // the small steps catch him early in it.
    for (int i = 0; i < 200 && who->State() != Unit::UnitState::Follow; ++i)
        battle.Wait(0.02f);
    Decoration::Install("ExplosiveBarrel", battle.At({8, 2}), {});
    battle.Wait(1);
    EXPECT_FALSE(who);
}

TEST(SlimeKing, PartsInTwoUnlessHisTrapIsGone)
{
    for (const auto& [reason, heirs] :
         {std::pair{UnitDeathReason::Damage, 2u}, {UnitDeathReason::SpawnerRemoved, 0u}})
    {
        BattleFixture battle(Hall);
        battle.Spawn(UnitType::SlimeKing, {5, 2}).Dead(reason);
        // The heirs appear within the call to Dead, so no time has to pass. They come when he is
        // killed, and not when his trap is taken away.
        EXPECT_EQ(Units::All(SideType::Player).size(), heirs) << NameOf(reason);
    }
}

TEST(Dwarf, LeavesBarricadesAloneWhenHeComesByAPact)
{
    BattleFixture battle(Gatehouse);
    const auto door = DoorBefore(battle, UnitType::Dwarf);
    ASSERT_TRUE(door);
    for (const Ref<Unit>& dwarf : Units::All(SideType::Enemy))
        dwarf->SpecialTag = 1;
    battle.Wait(3);
    EXPECT_EQ(Units::EnemyCount(), 1);
}

TEST(Dwarf, WalksOnWhereAPitLiesBetweenHimAndABarricade)
{
    // The barricade stands in the lower hall, which only the pit joins to the passage above. It is
    // near him but out of reach, and he must go on to the portal.
    BattleFixture battle({"1111111111", "A000000009", "1122222111", "1100000111", "1111111111"});
    battle.Build(TrapType::Barricade, {4, 1});
    const Ref<Unit> dwarf = &battle.Spawn(UnitType::Dwarf, {1, 3});
    dwarf->SetPlace(dwarf->Position() - Vec2{0, 0.1f}); // near enough to see it
    battle.Wait(15);
    EXPECT_FALSE(dwarf);
}

TEST(Dwarf, IsNotFireproofBecauseHisFuseBurns)
{
    BattleFixture battle(Hall);
    battle.Build(TrapType::Barricade, {6, 2});
    Unit& dwarf = battle.Spawn(UnitType::Dwarf, {4, 2});
    for (int i = 0; i < 100 && !dwarf.HasBuff(BuffType::Flame); ++i)
        battle.Wait(0.02f);
    ASSERT_TRUE(dwarf.HasBuff(BuffType::Flame));
    // The stun holds him back while the second flame burns. His fuse is a flame too, and it
    // mustn't keep out the one laid by somebody else, which has its own activation.
    dwarf.ApplyStun(2, {});
    dwarf.AddBuff(GameUtilities::FlameBuffProfile(), {}, Battle::NextActivation());
    battle.Wait(0.5f);
    EXPECT_LT(dwarf.HP(), dwarf.MaxHP());
}

TEST(Charger, BreaksOutOfNoPress)
{
    BattleFixture battle(Hall);
    Unit& who = battle.Spawn(UnitType::Charger, {3, 2});
    who.RestoreHP(who.MaxHP() * 0.4f); // reason enough to charge
    who.SetImpale(true, 0.15f);
    battle.Wait(4);
    // A charge would have brought him into another state. In four seconds he had time enough to
    // begin one.
    EXPECT_EQ(who.State(), Unit::UnitState::Impaled);
}

TEST(Charger, PawsTheGroundAndHasNoOtherAttack)
{
    BattleFixture battle(Hall);
    const Ref<Unit> who = &battle.Spawn(UnitType::Charger, {3, 2});
    Unit& guard = battle.Spawn(UnitType::Demon, {6, 2});
    guard.IncreaseMaxHP(100);
    guard.IncreaseDamage(0);
    float fighting = 0, pawing = 0; // seconds
    for (int i = 0; i < 500 && who->State() != Unit::UnitState::Follow; ++i)
    {
        battle.Wait(0.02f);
        fighting += who->State() == Unit::UnitState::Battle ? 0.02f : 0;
        pawing += who->State() == Unit::UnitState::Casting ? 0.02f : 0;
        // Neither the fight nor the pawing may hurt the guard. He loses health only after the
        // loop, when the charge has begun.
        EXPECT_EQ(guard.HP(), guard.MaxHP());
    }
    EXPECT_GT(fighting, 0);
    EXPECT_GT(pawing, 0.3f);
    battle.Wait(0.3f);
    EXPECT_LT(guard.HP(), guard.MaxHP()) << "he has run over him";
}

TEST(Critter, StopsHoppingAtAWall)
{
    BattleFixture battle({"11111", "1A101", "10101", "10191", "11111"}); // no portal in its reach
    Unit& who = battle.Spawn(UnitType::Critter, {1, 2});
    float against = 0, longest = 0; // seconds
    for (int i = 0; i < 1000; ++i)
    {
        const Vec2 before = who.Position();
        battle.Wait(0.02f);
        // Held means that he is in the state of moving and yet hasn't moved in this step. The time
        // adds up over such steps and falls back to 0 with the first that moves him, so the limit
        // allows two of 0.02 in a row.
        const bool isHeld = who.State() == Unit::UnitState::Move && who.Position() == before;
        against = isHeld ? against + 0.02f : 0;
        longest = std::max(longest, against);
    }
    EXPECT_LT(longest, 0.05f);
}

// The harder the stage, the harder they hit, and themselves as much.
TEST(Bison, HurtsWhomItRunsOverAndItself)
{
    for (const float difficulty : {1.f, 5.f})
    {
        BattleFixture battle(Hall);
        battle.Difficulty = difficulty;
        GameManager& manager = battle.Rule();
        battle.Wait(0.1f);
        manager.StartBattle();
        Unit& victim = battle.Spawn(UnitType::Peasant, {5, 2});
        victim.IncreaseMaxHP(10);
        Unit& bison = battle.Spawn(UnitType::Bison, {4, 2});
        const float before = bison.HP();
        // Ends with the first step in which the victim is hurt, so that a single collision is
        // measured. Both must have lost the same, which grows with the difficulty.
        for (int i = 0; i < 100 && victim.HP() == victim.MaxHP(); ++i)
            battle.Wait(0.02f);
        const float harm = DifficultyCurve::Stat(2, difficulty, 0.8f);
        EXPECT_NEAR(before - bison.HP(), harm, 0.01f);
        EXPECT_NEAR(victim.MaxHP() - victim.HP(), harm, 0.01f);
    }
}

// They throw the player's creatures, and hurt only what he has built.
TEST(Bombers, HurtBarricadesAndNoneOfThePlayersCreatures)
{
    for (UnitType type : {UnitType::Bobomb, UnitType::Dwarf, UnitType::BridgeSquad})
    {
        BattleFixture battle(Hall);
        Trap& barricade = battle.Build(TrapType::Barricade, {5, 2});
        Unit& guard = battle.Spawn(UnitType::Demon, {4, 3});
        battle.Wait(0.1f);
        auto& wall = *barricade.GetObject().GetInChildren<HittableObject>();
        const float before = wall.HP();
        // Barricade and guard are one tile away from the burst, so distance can't be what spares
        // the guard.
        battle.Spawn(type, {4, 2}).Dead(UnitDeathReason::Damage);
        EXPECT_LT(wall.HP(), before) << NameOf(type);
        EXPECT_EQ(guard.HP(), guard.MaxHP()) << NameOf(type);
    }
}

TEST(Ram, CostsOneLifeAndItsCrewHasNothingOfItsWave)
{
    BattleFixture battle(Hall);
    WaveStats wave;
    wave.Add(StatType::HP, {1, 0}); // twice as healthy
    Unit& ram = *Units::Spawn(UnitType::Ram, battle.At({5, 2}).Position(), 0, wave);
    EXPECT_EQ(ram.LifeCost(), 1);
    // This warrior comes without the stats of the wave and is the measure. Had the crew inherited
    // them, each would have twice as much.
    const float plain = battle.Spawn(UnitType::Warrior, {2, 1}).MaxHP();
    ram.Dead(UnitDeathReason::Damage);
    battle.Wait(0.1f);
    for (const Ref<Unit>& passenger : Units::All(SideType::Enemy))
        EXPECT_EQ(passenger->MaxHP(), plain);
}

TEST(Shooters, AimAtCreaturesToo)
{
    for (UnitType type : {UnitType::Ballista, UnitType::Boss_Archmage})
    {
        BattleFixture battle(Hall);
        Unit& guard = battle.Spawn(UnitType::Demon, {6, 2});
        guard.IncreaseMaxHP(1000);
        // A guard who does no harm can't kill the shooter before it has fired.
        guard.IncreaseDamage(0);
        battle.Spawn(type, {3, 2});
        battle.Wait(8);
        EXPECT_LT(guard.HP(), guard.MaxHP()) << NameOf(type);
    }
}

// A crate in between stops its bolts; the building at which it aims doesn't hide itself.
TEST(ArsenalBow, ShootsWhereNothingIsInTheWay)
{
    const auto hurt = [](Cell crate) {
        BattleFixture battle(Hall);
        // An empty cell stands for no crate. The one in (4,2) lies exactly between the bow in
        // column 3 and the golem in column 5.
        if (crate != Cell{})
            Decoration::Install("Treasure", battle.At(crate), {});
        Unit& victim = battle.Spawn(UnitType::Golem, {5, 2});
        victim.IncreaseMoveSpeed(0);
        victim.SetPlace(victim.Position() - Vec2{0.1f, 0}); // its bolts don't fly far
        battle.Spawn(UnitType::ArsenalBow, {3, 2});
        battle.Wait(6);
        return victim.MaxHP() - victim.HP();
    };
    EXPECT_GT(hurt({}), 0);
    EXPECT_EQ(hurt({4, 2}), 0);

    BattleFixture battle({"1111111", "A00-009", "1000001", "1000001", "1111111"});
    Ref<Decoration_Destroyable> building =
        Field::Instance()->ParentOfDecorations().GetInChildren<Decoration_Destroyable>();
    ASSERT_TRUE(building);
    battle.Spawn(UnitType::ArsenalBow, {3, 2});
    battle.Wait(6);
    // The building may have been shot to pieces by now, which counts as hit. The Ref is asked
    // first for that reason.
    EXPECT_TRUE(!building || building->HP() < building->MaxHP());
}
