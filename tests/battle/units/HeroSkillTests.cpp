// Each skill that the player teaches his heroes, in a fight against the same fight without it.
#include "../BattleFixture.h"

#include "battle/traps/Projectile.h"
#include "data/Creatures.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <gtest/gtest.h>

namespace
{
// Sets up a running battle in a corridor with a pit, one hero and enemies that are stunned, so
// that what happens comes from the hero. A Lesson names a skill and a scene that plays in such a
// fight and gives one number. The test plays the scene twice, first with a fresh profile and then
// with the skill at level 3, and expects the second number to be greater. A scene therefore has to
// measure something that grows with its skill.
struct HeroFight : BattleFixture
{
    explicit HeroFight(UnitType hero)
        : BattleFixture({"1111111111", "A002000009", "1111111111"}), Rules(Rule()),
          Hero(&Spawn(hero, {5, 1}))
    {
        Rules.StartBattle();
    }
    Unit& Enemy(UnitType type, Cell cell) const
    {
        Unit& enemy = BattleFixture::Spawn(type, cell);
        // Longer than any scene lasts, so the enemy stays where it was put.
        enemy.ApplyStun(60, {});
        return enemy;
    }
    Unit& EnemyBesideHim(UnitType type, float distance = 0.2f) const
    {
        Unit& enemy = Enemy(type, {6, 1});
        enemy.SetPlace(Hero->Position() + Vec2{distance, 0});
        return enemy;
    }
    // The most that was seen while the time passed.
    template <class F> float Watch(float seconds, F measure)
    {
        // Keeps the highest value, not the last, because what a skill does may pass again before
        // the time is over: shots land and poison ends.
        float most = measure();
        for (; seconds > 0; seconds -= 0.1f)
        {
            Wait(0.1f);
            most = std::max(most, static_cast<float>(measure()));
        }
        return most;
    }

    GameManager& Rules;
    Ref<Unit> Hero;
};

// Builds a new fight for each call, so the run with the skill inherits nothing from the run
// without it.
float Fisherman(float (*scene)(HeroFight&))
{
    HeroFight fight(UnitType::Heroic_Fisherman);
    return scene(fight);
}
float Necromancer(float (*scene)(HeroFight&))
{
    HeroFight fight(UnitType::Heroic_Necromancer);
    return scene(fight);
}

struct Lesson
{
    const char* Skill;
    float (*With)(float (*scene)(HeroFight&));
    // A plain function pointer, so the scenes in the table can't capture anything; what they need
    // comes through the fight.
    float (*Scene)(HeroFight&);
};

// The hero is on the same side, so the type tells who was raised. Null until the first skeleton
// stands.
Unit* Raised()
{
    for (const Ref<Unit>& unit : Units::All(SideType::Player))
        if (unit->GetType() == UnitType::Skeleton || unit->GetType() == UnitType::SkeletonWarrior)
            return unit.Get();
    return nullptr;
}

const Lesson Lessons[] = {
    {"Heroic_Fisherman_Plunder", Fisherman,
     [](HeroFight& fight) {
         fight.EnemyBesideHim(UnitType::Knight);
         return fight.Watch(3, [&] { return fight.Rules.Gold(); });
     }},
    {"Heroic_Fisherman_Rustbite", Fisherman,
     [](HeroFight& fight) {
         const Ref<Unit> knight = &fight.EnemyBesideHim(UnitType::Knight);
         // Negated, because this skill lowers a value while the test looks for a greater one:
         // armor that falls from 20 to 15 gives -20, then -15. A dead knight gives -100, so his
         // death can't pass for rust.
         return fight.Watch(3, [&] { return knight ? -knight->ModifiedArmor() : -100; });
     }},
    {"Heroic_Fisherman_SweepingHook", Fisherman,
     [](HeroFight& fight) {
         fight.EnemyBesideHim(UnitType::Knight);
         // A little farther away than the first knight, 0.28 against 0.2, so he is hit only if the
         // hook reaches past the one in front.
         const Ref<Unit> behind = &fight.EnemyBesideHim(UnitType::Knight, 0.28f);
         return fight.Watch(2, [&] { return behind->MaxHP() - behind->HP(); });
     }},
    {"Heroic_Fisherman_TrophyHunter", Fisherman,
     [](HeroFight& fight) {
         fight.EnemyBesideHim(UnitType::Peasant);
         return fight.Watch(4, [&] { return fight.Hero->GetDamage(AttackType::Physical); });
     }},
    {"Heroic_Fisherman_FreshCatch", Fisherman,
     [](HeroFight& fight) {
         fight.EnemyBesideHim(UnitType::Peasant);
         fight.Hero->RestoreHP(20);
         return fight.Watch(4, [&] { return fight.Hero->HP(); });
     }},
    {"Heroic_Fisherman_HookBarrage", Fisherman,
     [](HeroFight& fight) {
         fight.Enemy(UnitType::Knight, {2, 1}); // beyond the pit
         return fight.Watch(3, [] {
             return static_cast<float>(
                 Battle::Instance()->ParentOfShots().GetAllInChildren<Projectile>().size());
         });
     }},
    {"Heroic_Necromancer_VenomBolt", Necromancer,
     [](HeroFight& fight) {
         const Ref<Unit> knight = &fight.Enemy(UnitType::Knight, {7, 1});
         return fight.Watch(2, [&] {
             const auto* poison = knight ? knight->Buffs().Find(BuffType::Poison) : nullptr;
             // Becomes 1 or 0. Poison that names nobody as its source counts as none.
             return poison && poison->Source.Instigator(); // whoever dies of it is his
         });
     }},
    {"Heroic_Necromancer_MassReanimation", Necromancer,
     [](HeroFight& fight) {
         // Three bodies near the hero; the more of them rise within the time, the greater the
         // number of units on his side.
         for (int column : {6, 7, 7})
             fight.Enemy(UnitType::Peasant, {column, 1}).Damage({.Damage = 1000});
         return fight.Watch(3,
                            [] { return static_cast<float>(Units::All(SideType::Player).size()); });
     }},
    {"Heroic_Necromancer_Plagueburst", Necromancer,
     [](HeroFight& fight) {
         const Unit& golem = fight.Enemy(UnitType::Golem, {7, 1});
         // They die on the golem's cell, and he is watched for the poison that their bodies may
         // spread.
         for (int i = 0; i < 3; ++i)
             fight.Enemy(UnitType::Peasant, {7, 1}).Damage({.Damage = 1000});
         return fight.Watch(7, [&] { return golem.HasBuff(BuffType::Poison); });
     }},
    {"Heroic_Necromancer_SkeletonMastery", Necromancer,
     [](HeroFight& fight) {
         fight.Enemy(UnitType::Peasant, {6, 1}).Damage({.Damage = 1000});
         // Asked anew each time, as the skeleton appears only some time after the death; until
         // then the value is 0.
         return fight.Watch(3, [] { return Raised() ? Raised()->MaxHP() : 0; });
     }},
    {"Heroic_Necromancer_UnholyPresence", Necromancer,
     [](HeroFight& fight) {
         const Unit& demon = fight.Spawn(UnitType::Demon, {6, 1});
         return fight.Watch(1, [&] { return demon.GetDamage(AttackType::Physical); });
     }},
};
} // namespace

TEST(HeroSkills, ChangeTheFight)
{
    for (const Lesson& lesson : Lessons)
    {
        // Forgets the skill of the lesson before, so that the plain fight really is one without
        // skills.
        UserProfile::InitForTitle();
        const float plain = lesson.With(lesson.Scene);
        UserProfile::Instance()->Upgrade.SetHeroSkillLevel(lesson.Skill, 3);
        EXPECT_GT(lesson.With(lesson.Scene), plain) << lesson.Skill;
    }
    UserProfile::InitForTitle(); // as others found it
}
