/*
 * Tries out what units do to one another through their skills: whom a target rule picks, what an
 * effect does, and whether the stored templates name rules, effects and clips that exist. Where a
 * test needs one effect alone, it builds the skill with Skill() and hands it to
 * ProcessSkillEffect, which acts at once; elsewhere units are left to fight by themselves during
 * Wait. After SetSide a short Wait comes before targets are searched. Map rows are counted from
 * the bottom.
 */
#include "../BattleFixture.h"
#include "../Halls.h"

#include "battle/units/PortalGuardian.h"
#include "battle/units/skills/SkillEffect.h"
#include "battle/units/skills/SkillTargets.h"
#include "data/Creatures.h"
#include "engine/sprites/AnimationLibrary.h"

#include <gtest/gtest.h>

// Both names are the keys that SkillTargets::Of and SkillEffect::Of look up. Whatever else an
// effect needs, such as ForceH, Summons or Count, the caller sets on the returned skill.
static UnitSkillInfo Skill(std::string targets, std::string effect, float range = 1)
{
    UnitSkillInfo skill;
    skill.Targets = std::move(targets);
    skill.Effect = std::move(effect);
    skill.MaximumRange = range;
    return skill;
}

// All that templates name is there, and each kind of creature can be made.
TEST(UnitSkills, AreKnownForEveryTemplate)
{
    BattleFixture battle(SmallHall);
    int count = 0;
    for (const std::string& name : Template::Names())
        if (const Unit* unit = name.starts_with("Unit_") ? Template::Get<Unit>(name) : nullptr)
        {
            ++count;
            for (const auto* skills : {&unit->Skills().Basic, &unit->Skills().Special})
                for (const UnitSkillInfo& skill : *skills)
                {
                    EXPECT_NO_THROW(SkillTargets::Of(skill.Targets)) << name;
                    EXPECT_NO_THROW(SkillEffect::Of(skill.Effect)) << name;
                }
            EXPECT_TRUE(Units::Spawn(unit->GetType(), battle.At({4, 2}).Position())) << name;
        }
    // Were no template found, the loop would check nothing and still pass.
    EXPECT_GT(count, 2);
    battle.Wait(1);
}

TEST(UnitSkills, FindWhoIsInPlainSight)
{
    BattleFixture battle({"1111111111", "A000100009", "1000100001", "1000000001", "1111111111"});
    Unit& who = battle.Spawn(UnitType::Peasant, {3, 3});
    const auto found = [&](const char* rule) {
        return SkillTargets::Of(rule).Check({who, 0, 1.2f, who.TargetLayers}).First;
    };
    // It stands two tiles from who, just as far as the unit put at {1, 3} below, so the wall at
    // {4, 3} makes the difference and not the range.
    Unit& behindWall = battle.Spawn(UnitType::Peasant, {5, 3});
    behindWall.SetSide(SideType::Player);
    battle.Wait(0.02f);
    EXPECT_EQ(found("NearestEnemyInRange"), nullptr);

    Unit& far = battle.Spawn(UnitType::Peasant, {1, 3});
    far.SetSide(SideType::Player);
    battle.Wait(0.02f);
    EXPECT_EQ(found("NearestEnemyInRange"), &far);
    who.SetFront({1, 0});
    EXPECT_EQ(found("NearestEnemyInForwardRange"), nullptr);
    who.SetFront({-1, 0});
    EXPECT_EQ(found("NearestEnemyInForwardRange"), &far);

    // The same ally on the same spot is passed over while whole and found once it has lost a
    // point.
    Unit& hurt = battle.Spawn(UnitType::Peasant, {2, 2});
    EXPECT_EQ(found("DamagedAllyInRange"), nullptr);
    hurt.Damage({.Damage = 1});
    EXPECT_EQ(found("DamagedAllyInRange"), &hurt);
}

TEST(UnitSkills, AreFoughtOutBetweenTwoSides)
{
    BattleFixture battle(SmallHall);
    Unit& enemy = battle.Spawn(UnitType::Warrior, {4, 2});
    Unit& minion = battle.Spawn(UnitType::Peasant, {5, 2});
    minion.SetPuppetCount(1);
    EXPECT_TRUE(minion.IsPuppet());
    // Without the shield, blows reach the hit points that are compared below. Both units get more
    // of those to outlast the six seconds, since they are read through plain references
    // afterwards.
    enemy.SetShield(0);
    minion.IncreaseMaxHP(10);
    enemy.IncreaseMaxHP(10);
    battle.Wait(6);
    EXPECT_LT(minion.HP(), minion.MaxHP());
    EXPECT_LT(enemy.HP(), enemy.MaxHP());
    minion.SetPuppetCount(0);
    EXPECT_EQ(minion.Side(), SideType::Enemy);
}

TEST(UnitSkills, KickOthersAway)
{
    BattleFixture battle(SmallHall);
    Unit& who = battle.Spawn(UnitType::Warrior, {4, 2});
    Unit& victim = battle.Spawn(UnitType::Peasant, {5, 2});
    victim.SetSide(SideType::Player);
    battle.Wait(0.02f);
    UnitSkillInfo kick = Skill("AllEnemiesInRange", "Kick");
    kick.ForceH = 150;
    who.ProcessSkillEffect(kick);
    EXPECT_EQ(victim.State(), Unit::UnitState::Knockback);
    EXPECT_LT(victim.HP(), victim.MaxHP());
}

TEST(UnitSkills, SummonNobodyIntoAPit)
{
    BattleFixture battle({"1111111111", "1000222001", "A000222009", "1000000001", "1111111111"});
    Unit& who = battle.Spawn(UnitType::Priest, {3, 2});
    who.SetFront({1, 0});
    UnitSkillInfo summon = Skill("NoTarget", "Summon");
    summon.Summons = UnitType::Peasant;
    summon.Count = 3;
    who.ProcessSkillEffect(summon);
    battle.Wait(1);
    // The priest and the three he called. He faces the pit in columns 4 to 6, and anyone set down
    // over it would have fallen within the second and be missing here.
    EXPECT_EQ(Units::EnemyCount(), 4);
}

TEST(UnitSkills, RaiseTheDead)
{
    BattleFixture battle(SmallHall);
    Unit& who = battle.Spawn(UnitType::Priest, {4, 2});
    for (int i = 0; i < 3; ++i)
        battle.Spawn(UnitType::Peasant, {5, 1 + i}).Damage({.Damage = 11});
    EXPECT_EQ(Units::EnemyCount(), 1);
    UnitSkillInfo raise = Skill("Corpse", "SummonWithCorpse");
    raise.Summons = UnitType::Warrior;
    // Fewer than the three corpses, so the total shows the limit: the priest and 2 raised make 3,
    // where one for each corpse would make 4.
    raise.Count = 2;
    who.ProcessSkillEffect(raise);
    EXPECT_EQ(Units::EnemyCount(), 3);
}

TEST(UnitSkills, HealAndHurryFriends)
{
    BattleFixture battle(SmallHall);
    Unit& who = battle.Spawn(UnitType::Priest, {4, 2});
    Unit& hurt = battle.Spawn(UnitType::Warrior, {5, 2});
    hurt.Damage({.Damage = 5, .Kind = DamageType::Tick});
    who.ProcessSkillEffect(Skill("DamagedAllyInRange", "Heal"));
    // Some of the 5 points must have come back; how many a heal gives is left open.
    EXPECT_GT(hurt.HP(), hurt.MaxHP() - 5);
    who.ProcessSkillEffect(Skill("AllAllyInRange", "Buff"));
    EXPECT_TRUE(hurt.HasBuff(BuffType::Haste));
    EXPECT_GT(hurt.MoveSpeed(), hurt.BaseMoveSpeed());
}

TEST(PortalGuardian, GrowsWithEveryKillOfAnyOfThem)
{
    BattleFixture battle(SmallHall);
    // The 2 given here is what a single kill must add to each of the three guardians, whichever of
    // them struck.
    Battle::ChangeStat(StatType::PortalGuardianDamageUpByKill, {0, 2});
    Battle::ChangeStat(StatType::PortalGuardianDamage, {0, 100});
    PortalGuardian::Add(3);
    const auto guardians = battle.Place->GetAllInChildren<PortalGuardian>();
    // Ends the test if the list is short, as guardians[0] is read next.
    ASSERT_EQ(guardians.size(), 3u);
    const float before = guardians[0]->Damage();
    battle.Spawn(UnitType::Peasant, {8, 2});
    battle.Wait(1);
    EXPECT_EQ(Units::EnemyCount(), 0);
    for (const PortalGuardian* guardian : guardians)
        EXPECT_EQ(guardian->Damage(), before + 2);
}

// A blow comes at its clip's event, and the creature goes on when the clip is over.
TEST(UnitSkills, HaveClipsThatStrikeAndEnd)
{
    BattleFixture battle(SmallHall);
    for (const std::string& name : Template::Names())
    {
        const Unit* unit = name.starts_with("Unit_") ? Template::Get<Unit>(name) : nullptr;
        // The one whirls until he is tired, the other pats until his target is gone.
        if (!unit || unit->GetType() == UnitType::Berserker ||
            unit->GetType() == UnitType::Boss_Shaper)
            continue;
        for (const auto* skills : {&unit->Skills().Basic, &unit->Skills().Special})
            for (const UnitSkillInfo& skill : *skills)
                if (skill.Animation != UnitAnimation::Count)
                {
                    // Skills whose animation is Count have no clip and were passed over. The
                    // others are looked up by the animation's name with _0 added, among the clips
                    // of the template.
                    const std::string clip = fmt::format("{}_0", NameOf(skill.Animation));
                    const AnimationClip* found =
                        AnimationLibrary::Find("InGame/" + name)->Get(clip);
                    ASSERT_TRUE(found) << name << " " << clip;
                    // A repeating clip would have no end for the creature to go on from, and one
                    // without an event would give no moment for the blow.
                    EXPECT_EQ(found->Repeats, ClipData::Repeat::Once) << name << " " << clip;
                    EXPECT_TRUE(std::any_of(found->Frames.begin(), found->Frames.end(),
                                            [](const auto& frame) { return frame.HasEvent(); }))
                        << name << " " << clip;
                }
    }
}

// He saw it when he came by; since then it has gone behind a wall.
TEST(UnitSkills, KeepNobodyWaitingForATargetThatAWallHides)
{
    BattleFixture battle(
        {"1111111111111", "1000000000001", "1111111111111", "A000000000009", "1111111111111"});
    battle.Rule();
    Unit& hidden = battle.Spawn(UnitType::Demon, {6, 3});
    const Ref<Unit> shooter = &battle.Spawn(UnitType::Sharpshooter, {6, 1});
    const Ref<Unit> knight = &battle.Spawn(UnitType::Knight, {3, 1});
    battle.Wait(0.1f);
    for (const auto& [unit, state] :
         {std::pair{shooter, Unit::UnitState::Battle}, {knight, Unit::UnitState::Chase}})
    {
        // The target is put in by hand, as neither could see it from here: row 2 is solid wall
        // from end to end, and {6, 3} lies in the closed corridor above it.
        unit->SetTarget(&hidden);
        unit->SetState(state);
    }
    battle.Wait(90);
    EXPECT_FALSE(shooter) << "he aims at the wall";
    EXPECT_FALSE(knight) << "he runs against the wall";
}
