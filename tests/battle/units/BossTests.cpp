// The bosses, as the player meets them.
#include "../BattleFixture.h"
#include "../Halls.h"

#include "battle/units/UnitVisual.h"
#include "battle/units/bosses/Unit_BossCentipede.h"
#include "battle/units/bosses/Unit_BossCentipede_Segment.h"
#include "battle/units/bosses/Unit_BossShaper.h"
#include "battle/units/bosses/Unit_BossShaper_Leg.h"
#include "data/Creatures.h"
#include "engine/sprites/Sprite.h"

#include <gtest/gtest.h>

// Puts bosses into small simulated battles and checks what the player would notice: where they
// stand, how many hit points they have, how they look and whether they are still there. A test
// builds its map from rows of characters, spawns a boss on a cell, lets time pass with Wait and
// reads the unit again. The centipede and the Shaper have fixtures that build a cave and spawn the
// boss before the test body runs. Where a unit or trap may vanish during a wait, the test keeps a
// Ref, which turns false once its target is gone.
constexpr DamageInfo DeadlyToBosses = {.Damage = 100000, .DamageSourceIndex = 2000};

TEST(Bosses, LeapThoughTheyKnowNoWay)
{
    BattleFixture battle({"1111111", "A000009"});
    Unit& frog = battle.Spawn(UnitType::Boss_Frog, {2, 1});
    const Vec2 start = frog.Position();
    battle.Wait(8);
    EXPECT_NE(frog.Position(), start);
}

TEST(Bosses, ComeWithAWaveThatNamesThem)
{
    for (UnitType type :
         {UnitType::Boss_Robot, UnitType::Boss_Knight, UnitType::Boss_Frog, UnitType::Boss_Archmage,
          UnitType::Boss_ShieldMaster, UnitType::Boss_Centipede, UnitType::Boss_Shaper})
    {
        // A battle of its own for each type, so no boss of an earlier round can be the one that
        // CurrentBoss finds.
        BattleFixture battle(Hall);
        SpawnData group;
        group.Types = {type};
        battle.Rule({group}).StartBattle();
        battle.Wait(1);
        const Unit* boss = Units::CurrentBoss();
        ASSERT_TRUE(boss) << NameOf(type);
        EXPECT_EQ(boss->GetType(), type);
        EXPECT_TRUE(boss->IsBossUnit());
    }
}

TEST(Bosses, KeepTheirHeadsBeforeAWall)
{
    // Rows are written from the top, while cells count from the bottom. So {3, 2} lies on the row
    // with the A, right below a wall, and {3, 1} lies one row lower, with open floor above it.
    BattleFixture battle({"1111111", "1000001", "1111111", "A000009", "1000001", "1111111"});
    const auto isHeadAboveRims = [&battle](Cell cell) {
        const Unit& knight = battle.Spawn(UnitType::Boss_Knight, cell);
        battle.Wait(0.02f);
        const Object* head = knight.GetObject().FindChild("Head/Body");
        // A missing child gives false too. The first expectation needs true and so proves that the
        // path leads to a head.
        return head && head->GetComponent<Sprite>()->IsEnabled();
    };
    EXPECT_TRUE(isHeadAboveRims({3, 2}));
    EXPECT_FALSE(isHeadAboveRims({3, 1})) << "no wall is next to him";
}

// ------------------------------------------------------------------------------------- the frog

TEST(BossFrog, IsSeventeenInAll)
{
    BattleFixture battle(Hall);
    const float hp = battle.Spawn(UnitType::Boss_Frog, {5, 2}).MaxHP();
    std::vector<float> slain;
    // Each round kills the frogs that are there when it starts; what comes out of them is met in
    // the next round. The rounds go on after the smallest frogs, so a further brood would push the
    // count above 17.
    for (int round = 0; round < 4; ++round)
    {
        for (const Ref<Unit>& frog : Units::All(SideType::Enemy))
        {
            // Must be read before Dead, after which the Ref may no longer lead to a frog.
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
    // The reason of the death decides: one by Damage splits the frog, this one must leave nobody
    // behind.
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
    // Ten seconds in steps of 0.02, fine enough to see the state change between standing and
    // leaping.
    for (int i = 0; i < 500; ++i)
    {
        const bool wasLeaping = frog.State() == Unit::UnitState::Move;
        battle.Wait(0.02f);
        // Counts beginnings only: a step adds one when the frog wasn't in Move before it and is
        // after it. A leap that lasts for many steps still counts once.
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
    // Four cells ahead of the frog in a corridor one cell wide, so it can't go around.
    const Ref<Trap> barricade = &battle.Build(TrapType::Barricade, {6, 1});
    battle.Wait(25);
    EXPECT_FALSE(barricade);
}

// ------------------------------------------------------------------- those who stop for nobody

TEST(HeavyBosses, TrampleTheirOwnSideAndBurstThroughDoors)
{
    for (UnitType type : {UnitType::Boss_Knight, UnitType::Boss_ShieldMaster})
    {
        // The 4 in the middle row is the door, five cells ahead of the boss and across the whole
        // corridor.
        BattleFixture battle({"11111111111111", "A0000004000009", "11111111111111"});
        const Ref<Unit> boss = &battle.Spawn(type, {2, 1});
        Unit& peasant = battle.Spawn(UnitType::Golem, {3, 1});
        peasant.IncreaseMoveSpeed(0.1f);
        battle.Wait(2);
        EXPECT_LT(peasant.HP(), peasant.MaxHP()) << NameOf(type);
        // Takes the walker out of the way, so from here on the door is what could still stop the
        // boss.
        peasant.Dead(UnitDeathReason::Skill);
        battle.Wait(25);
        EXPECT_FALSE(boss) << "the door holds " << NameOf(type);
    }
}

TEST(HeavyBosses, DontHoldEachOther)
{
    BattleFixture battle({"11111111111111", "A0000000000009", "11111111111111"});
    const Ref<Unit> bosses[] = {&battle.Spawn(UnitType::Boss_ShieldMaster, {2, 1}),
                                &battle.Spawn(UnitType::Boss_ShieldMaster, {2, 1})};
    // Puts the second about 0.08 from the first, so that they overlap from the start and would
    // block each other if bosses held one another up.
    bosses[1]->SetPlace(bosses[0]->Position() + Vec2{0.08f, 0.02f});
    battle.Wait(30);
    // Both have to be gone; one that stayed behind makes the condition true and fails the test.
    EXPECT_FALSE(bosses[0] || bosses[1]);
}

TEST(HeavyBosses, LookWornWhenHalfOfThemIsGone)
{
    BattleFixture battle(Hall);
    Unit& boss = battle.Spawn(UnitType::Boss_Knight, {5, 2});
    // 0.51 and 0.49 lie close on both sides of the half. The look is read without a wait, so it
    // has to follow SetHP at once.
    boss.SetHP(boss.MaxHP() * 0.51f);
    EXPECT_EQ(boss.Visual().Look(), 0);
    boss.SetHP(boss.MaxHP() * 0.49f);
    EXPECT_EQ(boss.Visual().Look(), 1);
}

// ------------------------------------------------------------------------------ the contraption

TEST(BossRobot, SurvivesAWallThatClosesOnHim)
{
    BattleFixture battle(Hall);
    Unit& robot = battle.Spawn(UnitType::Boss_Robot, {5, 2});
    robot.Dead(UnitDeathReason::CrushedByMovingWall);
    // The first crushing only ends his first life. The wait below brings him to his second, where
    // the same death is final.
    ASSERT_FALSE(robot.IsDead());
    battle.Wait(6.3f);
    EXPECT_EQ(robot.Visual().Look(), 1);
    robot.Dead(UnitDeathReason::CrushedByMovingWall);
    EXPECT_TRUE(robot.IsDead());
    // A new robot, still in his first life: entering the portal has to end him at once, with no
    // second form.
    Unit& late = battle.Spawn(UnitType::Boss_Robot, {5, 2});
    late.Dead(UnitDeathReason::EnterPortal);
    EXPECT_TRUE(late.IsDead()) << "he is in";
}

TEST(BossRobot, HasToBeKilledTwice)
{
    BattleFixture battle(Hall);
    const Ref<Unit> robot = &battle.Spawn(UnitType::Boss_Robot, {2, 2});
    // Kept from the first form, because the second is compared with it below.
    const float speed = robot->MoveSpeed();
    robot->Damage(DeadlyToBosses);
    ASSERT_TRUE(robot);
    // The blow is far greater than his hit points, yet he is held at 10 and stunned until he
    // changes.
    EXPECT_EQ(robot->HP(), 10);
    EXPECT_TRUE(robot->IsStun());
    battle.Wait(3);
    robot->Damage(DeadlyToBosses); // it is bursting already
    ASSERT_TRUE(robot);
    // With the 3 seconds above this makes 6.3 since the first blow, the time the change gets in
    // the test before. The blow in between must neither kill him nor start it anew.
    battle.Wait(3.3f);
    ASSERT_TRUE(robot);
    EXPECT_EQ(robot->Visual().Look(), 1);
    EXPECT_FLOAT_EQ(robot->MoveSpeed(), speed * 12);
    EXPECT_FALSE(robot->Skills().HasBasic());
    robot->Damage(DeadlyToBosses);
    // Accepts both ways of being dead: the Ref is already empty, or the unit is still there but
    // marked as dead.
    EXPECT_FALSE(robot && !robot->IsDead());
}

TEST(BossArchmage, StopsBobbingWhileHeIsThrown)
{
    BattleFixture battle(Hall);
    Unit& mage = battle.Spawn(UnitType::Boss_Archmage, {5, 2});
    battle.Wait(0.2f);
    const float before = mage.Height();
    battle.Wait(0.2f);
    // Proves that he bobs at all. Without this, a height that stays the same after the throw would
    // say nothing.
    EXPECT_NE(mage.Height(), before);
    mage.Knockback({1, 0}, 400, 0, nullptr, true);
    const float thrown = mage.BaseHeight();
    battle.Wait(0.1f);
    EXPECT_EQ(mage.BaseHeight(), thrown);
}

// -------------------------------------------------------------------------------------- the worm

class BossCentipede : public testing::Test
{
protected:
    // Static, because the constructor calls it to build Field, before there is any member to use.
    // The cave is 25 wide and 14 high, open inside, with the entrance and the exit on one row.
    static std::vector<std::string> Cave()
    {
        std::vector<std::string> rows(14, "1000000000000000000000001");
        rows.front() = rows.back() = "1111111111111111111111111";
        rows[7] = "A000000000000000000000009";
        return rows;
    }

    BossCentipede() : Field(Cave()), Worm(SpawnWorm()) { Field.Wait(0.04f); }

    Unit_BossCentipede& SpawnWorm()
    {
        Field.Rule();
        return static_cast<Unit_BossCentipede&>(Field.Spawn(UnitType::Boss_Centipede, {3, 6}));
    }
    // The colons are needed: inside this class, Field names the member and hides the global type.
    // No tile under the head means that the worm is still outside.
    bool IsOnMap() const { return ::Field::Instance()->GetTile(Worm.Position()); }
    // Sends the message that a wave has begun, without running one. The worm listens to it: it
    // enters on wave 2 and turns to the barricades on wave 11.
    void StartWave(int wave) { Battle::Tell(&BattleScreen::OnWaveStarted, wave, false); }

    // Has to stay above Worm. Members are built in the order of their declaration, and SpawnWorm
    // already uses Field.
    BattleFixture Field;
    Unit_BossCentipede& Worm;
};

TEST_F(BossCentipede, TrailsItsSegmentsThroughCurves)
{
    ASSERT_EQ(Worm.Segments().size(), 12u);
    EXPECT_FALSE(IsOnMap());
    StartWave(2);
    EXPECT_TRUE(IsOnMap());
    bool hasBent = false;
    float longest = 0;
    for (int i = 0; i < 200; ++i)
    {
        Field.Wait(0.04f);
        // Walks down the chain from the head: each segment is measured against the one before it,
        // and after the loop this holds the place of the tail.
        Vec2 ahead = Worm.Position();
        for (const auto& segment : Worm.Segments())
        {
            EXPECT_LT(Distance(segment->Position(), ahead), 0.25f);
            ahead = segment->Position();
        }
        // In a curve the tail isn't straight behind the head.
        const Vec2 back = (ahead - Worm.Position()).Normalized();
        // The first two seconds are left out. Below 0.8 the tail is more than about 37 degrees
        // away from straight behind the head.
        hasBent |= i > 50 && Dot(back, -Worm.FrontVector()) < 0.8f;
        longest = std::max(longest, Distance(ahead, Worm.Position()));
    }
    EXPECT_TRUE(hasBent);
    // Twelve gaps below 0.25 allow a length of nearly 3. Half of that must be reached once, so the
    // segments can't just sit in a heap.
    EXPECT_GT(longest, 1.5f);
}

TEST_F(BossCentipede, IsHurtWhereverItIsHit)
{
    StartWave(2);
    Field.Wait(1);
    const float hp = Worm.HP();
    // Damage tells whether the blow killed. This one doesn't, but what it takes must show on the
    // head and on the other segments, as they share their hit points.
    EXPECT_FALSE(Worm.Segments()[7]->Damage({.Damage = 50}));
    EXPECT_LT(Worm.HP(), hp);
    EXPECT_EQ(Worm.Segments()[3]->HP(), Worm.HP());
    EXPECT_TRUE(Worm.Segments()[7]->Damage(DeadlyToBosses));
    EXPECT_FALSE(Worm.Segments()[3]->Damage(DeadlyToBosses)) << "it is dead already";
}

TEST_F(BossCentipede, IsStruckByABoltOnceForAllItsSegments)
{
    constexpr int NoCharm = -1, ShortCircuit = 0; // which lets bolts come back to somebody
    for (int charm : {NoCharm, ShortCircuit})
    {
        StartWave(2); // it comes once more
        Field.Wait(3);
        const float hp = Worm.HP();
        // Stands on the tile under the head, with several segments near, which is where a bolt
        // could jump from one to the next.
        Trap& tower =
            *Traps::Install(*::Field::Instance()->GetTile(Worm.Position()), TrapType::Lightning,
                            Facing::Down, {.IsPrebuilt = true, .PrebuiltCharm = charm});
        tower.ResetCooldown();
        Field.Wait(2); // it strikes, and would jump
        // The count goes up by 10 for one activation, so this means a single strike.
        EXPECT_EQ(tower.GetStat(TrapCommonStatKey::Activation), 10);
        EXPECT_LT(Worm.HP(), hp);
        // The upper bound is the point: had the bolt jumped to a second segment, the loss would
        // exceed the damage of one strike.
        EXPECT_GE(Worm.HP(), hp - tower.ModifiedDamage()) << "charm " << charm;
        // Otherwise this tower would go on striking in the round with the other charm.
        Traps::Remove(tower);
    }
}

TEST_F(BossCentipede, EatsOneBarricadeAfterTheOtherAndLeaves)
{
    const Ref<Trap> barricades[] = {&Field.Build(TrapType::Barricade, {8, 8}),
                                    &Field.Build(TrapType::Barricade, {16, 4})};
    // The worm is gone at the end, and the reference Worm must not be touched then; this Ref can
    // still be asked.
    const Ref<Unit> worm = &Worm;
    StartWave(2);
    Field.Wait(1);
    StartWave(11);
    EXPECT_EQ(Worm.Mode(), Unit_BossCentipede::SpecialMode::AttackBarricade);
    // Up to four minutes, but it stops as soon as both barricades are eaten, so the minute below
    // is for leaving alone.
    for (int seconds = 0; seconds < 240 && (barricades[0] || barricades[1]); ++seconds)
        Field.Wait(1);
    EXPECT_FALSE(barricades[0] || barricades[1]);
    for (int seconds = 0; seconds < 60 && worm; ++seconds)
        Field.Wait(1);
    EXPECT_FALSE(worm);
}

// A barricade that bursts when it breaks.
struct BurstingTraps : Component, BattleScreen
{
    void Awake() override { Battle::Instance()->AddScreen(*this); }
    void OnTrapRemoved(Trap&) override
    {
        // A death may take others along, so a Ref from the list can be empty by the time its turn
        // comes.
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
            if (unit)
                unit->Damage(DeadlyToBosses);
    }
};

TEST_F(BossCentipede, MayEndByWhatItBites)
{
    const Ref<Unit> worm = &Worm;
    Field.Build(TrapType::Barricade, {8, 8});
    // From now on the removal of a trap kills the worm, in the middle of its own bite.
    Battle::Instance()->GetObject().Add<BurstingTraps>();
    StartWave(2);
    Field.Wait(1);
    StartWave(11);
    for (int seconds = 0; seconds < 120 && worm; ++seconds)
        Field.Wait(1);
    EXPECT_FALSE(worm);
}

// ------------------------------------------------------------------------------------- the Shaper

class BossShaper : public testing::Test
{
protected:
    BossShaper() : Field(Cave()), Shaper(SpawnShaper()) {}

    static std::vector<std::string> Cave()
    {
        std::vector<std::string> rows(16, "1000000000000000000000001");
        rows.front() = rows.back() = "1111111111111111111111111";
        rows[7] = "A000000000000000000000009";
        return rows;
    }
    Unit_BossShaper& SpawnShaper()
    {
        return static_cast<Unit_BossShaper&>(Field.Spawn(UnitType::Boss_Shaper, {12, 7}));
    }
    // Brings him to his second form. The blow ends the human, then up to 5 seconds pass until he
    // is a pentapod, and half a second more lets the fingers settle. It may also be called when
    // the human is already dying.
    void Unfold()
    {
        Shaper.Damage(DeadlyToBosses);
        for (int i = 0; i < 50 && !Shaper.IsPentapod(); ++i)
            Field.Wait(0.1f);
        Field.Wait(0.5f);
    }

    BattleFixture Field;
    Unit_BossShaper& Shaper;
};

TEST_F(BossShaper, UnfoldsWhateverWouldHaveEndedHim)
{
    const float hp = Shaper.MaxHP();
    Shaper.Dead(UnitDeathReason::EnterPortal);
    ASSERT_FALSE(Shaper.IsDead());
    EXPECT_TRUE(Shaper.HumanDeathPlaying());
    // While the human's death plays he has to stay where he is, even when something throws him.
    Shaper.Knockback({1, 0}, 500, 1, nullptr, true);
    const Vec2 place = Shaper.Position();
    Field.Wait(1);
    EXPECT_EQ(Shaper.Position(), place);
    Unfold();
    ASSERT_TRUE(Shaper.IsPentapod());
    EXPECT_EQ(Shaper.Legs().size(), 5u);
    EXPECT_FLOAT_EQ(Shaper.MaxHP(), hp * 10);
    // A blow on the body itself must change nothing; the hit points go down through the legs.
    Shaper.Damage(DeadlyToBosses);
    EXPECT_FLOAT_EQ(Shaper.HP(), hp * 10) << "only its fingers can be hurt";
}

TEST_F(BossShaper, SuffersAStormOnceForAllItsFingers)
{
    constexpr float Share = 0.1f; // of the tower's damage, in each second
    Unfold();
    Trap& tower = Field.Build(TrapType::Lightning, {12, 8});
    for (int tier = 1; tier <= 3; ++tier)
        tower.AddTrait(tier, 0, 0);
    Field.Wait(0.5f);
    // The stat holds ten times the damage. With five fingers in the storm the sum still has to be
    // one share, not five.
    EXPECT_NEAR(static_cast<float>(tower.GetStat(0)) / 10, tower.ModifiedDamage() * Share, 0.1f);
}

TEST_F(BossShaper, KeepsItsFeetPlantedWhileItMoves)
{
    Unfold();
    struct Foot
    {
        Vec2 Place;
        // Starts as true, so the first round compares no foot with a place that was never set. It
        // also makes the first landing count as a step.
        bool IsInTheAir = true;
    } feet[5];
    const Vec2 from = Shaper.Position();
    float farthest = 0;
    int steps = 0;
    for (int i = 0; i < 2000; ++i)
    {
        int inTheAir = 0;
        for (std::size_t leg = 0; leg < 5; ++leg)
        {
            const Unit_BossShaper_Leg& one = *Shaper.Legs()[leg];
            const Foot now = {one.Position(), one.IsStepping()};
            if (!now.IsInTheAir && !feet[leg].IsInTheAir)
            {
                // Exactly equal, with no tolerance: a foot that was down in two rounds running
                // must not slide while the body moves.
                EXPECT_EQ(now.Place, feet[leg].Place);
            }
            steps += !now.IsInTheAir && feet[leg].IsInTheAir;
            inTheAir += now.IsInTheAir;
            feet[leg] = now;
        }
        // For about the first second all five may be in the air. After that at most two are, so
        // three fingers carry the hand.
        EXPECT_LE(inTheAir, i > 50 ? 2 : 5) << "they grow at once";
        farthest = std::max(farthest, Distance(Shaper.Position(), from));
        Field.Wait(0.02f);
    }
    EXPECT_GT(farthest, TileSize);
    EXPECT_GT(steps, 15);
}

TEST_F(BossShaper, TreadsOnHeroesToo)
{
    Unfold();
    const Ref<Unit> hero = &Field.Spawn(UnitType::Heroic_Necromancer, {12, 8});
    for (int i = 0; i < 1000 && hero; ++i)
    {
        // Puts the hero back under the same finger in each step, so he can't walk out from under
        // it.
        hero->SetPlace(Shaper.Legs().front()->Position());
        Field.Wait(0.02f);
    }
    EXPECT_FALSE(hero);
}

TEST_F(BossShaper, LosesTwoFingersAtMostAndDiesOnce)
{
    Unfold();
    int deaths = 0;
    Shaper.Died.Add(&Shaper, [&](Unit&, UnitDeathReason) { ++deaths; });
    // A copy, so the indexes below keep meaning the same fingers whatever the Shaper does with his
    // own list.
    const std::vector<Ref<Unit_BossShaper_Leg>> legs = Shaper.Legs();
    // With 1000 hit points a blow is 210. Three of them leave 370, so the hand lives on although
    // each blow is more than a finger has.
    const float hp = Shaper.HP(), blow = hp * 0.21f; // more than a finger has
    const auto broken = [&] {
        return std::count_if(legs.begin(), legs.end(),
                             [](const auto& leg) { return leg->IsDestroyed(); });
    };
    for (std::size_t i = 0; i < 3; ++i)
        legs[i]->Damage({.Damage = blow});
    // The third blow costs the hand as much as the others, but its finger has to stay.
    EXPECT_EQ(broken(), 2);
    EXPECT_FLOAT_EQ(Shaper.HP(), hp - 3 * blow);
    EXPECT_FALSE(legs[0]->Damage({.Damage = blow})) << "it is gone";

    // One burst hits all that are left.
    int kills = 0;
    for (const auto& leg : legs)
        kills += leg && leg->Damage(DeadlyToBosses);
    // Several fingers get a deadly blow, but they share one life: only the first hit may report a
    // kill, and Died may be told once.
    EXPECT_EQ(kills, 1);
    EXPECT_EQ(deaths, 1);
}

TEST(Shaper, HatchesItsBroodOnGroundWhereverItStands)
{
    std::vector<std::string> rows(12, "102222222222222222222222222201");
    rows.front() = rows.back() = std::string(30, '1');
    rows[1] = "A00000000000000000000000000009";
    BattleFixture battle(rows);
    // The row of cell {15, 1} is pit except for its two ends, so whatever hatches right where the
    // hand stands would fall.
    battle.Spawn(UnitType::Boss_Shaper, {15, 1}).Damage(DeadlyToBosses);
    std::size_t most = 0;
    for (int i = 0; i < 300; ++i)
    {
        battle.Wait(0.1f);
        const std::vector<Ref<Unit>> all = Units::All(SideType::Enemy);
        most = std::max(most, all.size());
        for (const Ref<Unit>& unit : all)
            ASSERT_FALSE(unit->IsFalling());
    }
    // Without a brood the check above would pass for nothing.
    EXPECT_GT(most, 10u);
}

// Who has nothing but fire and poison, or tar that scratches it, would fight its brood for ever.
TEST(Shaper, IsHeldOffByWhoHardlyHurtsItsHand)
{
    struct Case
    {
        float Harm; // share of its hit points, each second
        BattleState End;
    };
    // Over the 120 seconds the harm adds up to nothing, to 0.6 percent and to 24 percent of the
    // hit points. The first two are too little to go on for and the battle counts as won; the
    // third keeps it going.
    for (const auto& [harm, end] : {Case{0, BattleState::Won}, Case{0.00005f, BattleState::Won},
                                    Case{0.002f, BattleState::Playing}})
    {
        BattleFixture battle({"1111111111111111", "A000000000000009", "1000000000000001",
                              "1000000000000001", "1000000000000001", "1111111111111111"});
        GameManager& rules = battle.Rule({{0, UnitType::Peasant, 0}});
        rules.StartBattle();
        auto& hand = dynamic_cast<Unit_BossShaper&>(battle.Spawn(UnitType::Boss_Shaper, {8, 2}));
        hand.Damage(DeadlyToBosses);
        int killed = 0;
        for (int seconds = 0; seconds < 120 && !rules.IsOver(); ++seconds)
        {
            battle.Wait(1);
            const std::vector<Ref<Unit>> brood = Units::All(SideType::Enemy);
            // The brood is killed each second, so that it costs no lives. The hand itself is
            // spared, and a unit may be gone before its turn.
            for (const Ref<Unit>& unit : brood)
                killed += unit && unit.Get() != &hand && unit->Damage(DeadlyToBosses);
            // There are no legs until he has unfolded, so the first seconds do him no harm.
            if (!hand.Legs().empty())
                hand.Legs().front()->Damage({.Damage = harm * hand.MaxHP()});
        }
        EXPECT_GT(killed, 20);
        EXPECT_EQ(rules.State(), end) << "harm " << harm;
        // The win has to come with the hand still alive, not from killing it.
        EXPECT_FALSE(hand.IsDead());
    }
}

TEST(Shaper, IsNotHeldOffWhileItsBroodCostsLives)
{
    BattleFixture battle({"111111111111", "A00000000009", "111111111111"});
    GameManager& rules = battle.RuleWaves({{{0, UnitType::Peasant, 0}}, {}}, 200);
    rules.StartBattle();
    battle.Wait(130);
    // The ground for the rest: only a battle that is stuck already can show that a lost life ends
    // this.
    ASSERT_TRUE(Battle::IsStuck());
    const int lives = rules.Life();
    // Close to the exit, so that he gets through within the 5 seconds below and costs a life.
    battle.Spawn(UnitType::Warrior, {9, 1}).ComesForEver = true;
    battle.Wait(5);
    ASSERT_LT(rules.Life(), lives);
    EXPECT_FALSE(Battle::IsStuck());
}

TEST(Shaper, SpreadsItsFingersAnewWithTheLeastEffort)
{
    const auto five = Unit_BossShaper::GenerateAnchorOffsets(5, 1);
    const auto four = Unit_BossShaper::GenerateAnchorOffsets(4, 1);
    EXPECT_NEAR(four[0].Angle(), 45, 0.01);
    // One of five fingers is gone, the one at 0 degrees. The four that are left keep their old
    // angles and have to be matched to 45, 135, 225 and 315.
    const std::vector<Vec2> left = {five[4], five[1], five[2], five[3]}; // -72, 72, 144, 216
    const auto chosen = Unit_BossShaper::FindOptimalAnchorAssignment(left, four);
    // -72 goes to 315, which is -45, then 72 to 45, 144 to 135 and 216 to 225. The turns are 27,
    // 27, 9 and 9 degrees; any shift of the order would cost more.
    EXPECT_EQ(chosen, (std::vector{3, 0, 1, 2}));
}
