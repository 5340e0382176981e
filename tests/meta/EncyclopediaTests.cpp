/*
 * Checks the creature book against the battle: its numbers must be those of the units that really
 * come, and creatures met for the first time must be announced. Spawning a unit marks its type as
 * known and puts it into Encyclopedia::News, from which the BattleNews screen part makes notices.
 * A notice leaves the screen after some seconds, while the entry in the news stays until its page
 * has been shown and closed. These tests share static data and the profile, so each sets them up
 * anew before it starts.
 */
#include "../battle/BattleFixture.h"

#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/units/EnemyData.h"
#include "engine/core/Format.h"
#include "engine/physics/Body.h"
#include "meta/encyclopedia/CreatureNumbers.h"
#include "meta/encyclopedia/Encyclopedia.h"
#include "meta/encyclopedia/NewNoticeButton.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/lessons/HelpPages.h"
#include "ui/tutorial/TutorialManager.h"
#include "ui/tutorial/TutorialMenu.h"

#include <gtest/gtest.h>

TEST(Encyclopedia, TellsWhatThoseHaveWhoCome)
{
    DataManager::Init();
    UserProfile::InitForTitle();
    for (const int level : {1, 4, 10})
    {
        FieldData field = LevelOf({"1111111", "A000009"}, {{"A", "9"}});
        // The units take their level from the field, so a new battle is needed for each level.
        field.EnemyBaseLevel = level;
        BattleFixture battle(std::move(field));
        // Walks the whole enum, so a new creature is tested without being listed here.
        for (int i = 0; i < static_cast<int>(UnitType::Count); ++i)
        {
            const auto type = static_cast<UnitType>(i);
            if (!Encyclopedia::IsEnemyUnit(type))
                continue;
            SCOPED_TRACE(Format("{0} {1}", type, level));
            const Unit& unit = battle.Spawn(type, {2, 1});
            const CreatureNumbers told = CreatureNumbers::Of(type, level);
            ASSERT_EQ(unit.Level(), level);
            EXPECT_EQ(told.Health, unit.MaxHP());
            EXPECT_FLOAT_EQ(told.Armor, unit.ModifiedArmor());
            EXPECT_FLOAT_EQ(told.Weight, unit.GetBody().Mass());
            EXPECT_EQ(EnemyData::Of(type).ExpAt(level), unit.XPValue());
            // The book has one number for damage: the greater of the two kinds, with magic counted
            // for shooters only. Where it tells none, the unit's own damage isn't compared.
            const float magic = unit.Skills().IsShooter() ? unit.GetDamage(AttackType::Magic) : 0;
            const float strikes = std::max(unit.GetDamage(AttackType::Physical), magic);
            EXPECT_FLOAT_EQ(told.Damage, told.Damage > 0 ? strikes : 0);
        }
    }
}

TEST(Encyclopedia, AnnouncesWhomThePlayerMeetsForTheFirstTime)
{
    DataManager::Init();
    UserProfile::InitForTitle();
    Encyclopedia::News().clear();
    BattleFixture battle({"1111111", "A000009"});
    battle.Rule();
    Spawn<Component>("BattleNews", battle.TheWorld.Screen());
    const auto notices = [&] {
        return battle.TheWorld.Screen().GetAllInChildren<NewNoticeButton>().size();
    };
    battle.Wait(0.04f);
    EXPECT_FALSE(Encyclopedia::IsKnown(UnitType::Golem));
    // Two wizards make one entry, and the slime makes none.
    battle.Spawn(UnitType::Wizard, {2, 1});
    battle.Spawn(UnitType::Wizard, {2, 1});
    battle.Spawn(UnitType::Slime, {2, 1}); // stands in no book
    // No golem has been spawned; meeting the others is enough to make it known.
    EXPECT_TRUE(Encyclopedia::IsKnown(UnitType::Golem));
    EXPECT_EQ(Encyclopedia::News(), std::vector{UnitType::Wizard});
    battle.Wait(6);
    EXPECT_EQ(notices(), 1u);
    // After 17 seconds in all the notice is gone, but not the entry in the news.
    battle.Wait(11);
    EXPECT_EQ(notices(), 0u);

    // They stay marked until he has read the page and closes its window.
    auto& page = *Spawn<Encyclopedia>("CreaturePage", battle.TheWorld.Screen());
    // Closing a page that was never shown must not count as reading it.
    page.OnWindowClosed();
    page.Show();
    EXPECT_EQ(Encyclopedia::News().size(), 1u);
    page.OnWindowClosed();
    EXPECT_TRUE(Encyclopedia::News().empty());
}

// Three notices fill their place.
TEST(Encyclopedia, CountsATipAsToldOnceItIsSeen)
{
    DataManager::Init();
    UserProfile::InitForTitle();
    // Refers into the present profile, so the profile is set up anew only at the very end.
    const UserGameProfile& player = UserProfile::Instance()->Game;
    const auto isNew = [&] {
        return player.IsStandaloneTutorialAvailable(StandaloneTutorialType::Armor);
    };
    BattleFixture battle({"00000000", "A000000 ", "00000000"}, {});
    battle.Rule();
    Object& screen = battle.TheWorld.Screen();
    auto& hub = screen.AddChild("Hub").Add<GameUIManager>();
    screen.AddChild("Tutorial").Add<TutorialManager>();
    hub.GetObject().AddChild("Help").Add<HelpPages>();
    Spawn<Component>("BattleNews", screen);
    battle.Wait(0.04f);
    for (const UnitType type : {UnitType::Wizard, UnitType::Peasant, UnitType::Thief})
        battle.Spawn(type, {2, 1});
    battle.Wait(6);
    // The knight brings up the tip about armor while the three notices still take up the room. The
    // tip has to wait, and stays new until it is really shown.
    battle.Spawn(UnitType::Knight, {2, 1});
    battle.Wait(1);
    EXPECT_TRUE(isNew()) << "there is no room for it yet";
    battle.Wait(11);
    EXPECT_FALSE(isNew());
    UserProfile::InitForTitle();
}

TEST(Encyclopedia, MayBeOpenWhenTheProgramEnds)
{
    SamplePlayer::OpenCampaign();
    {
        World world;
        auto& menu = *Spawn<TutorialMenu>("TutorialMenu", world.Screen());
        menu.Open(*menu.Find<Encyclopedia>());
        menu.ShowWithoutTransition();
        // The profile is closed while the menu is still open. The world goes only at the end of
        // this block, so its windows have to come down without a profile.
        UserProfile::Close();
    }
    // Leaves a profile for whichever test runs next.
    UserProfile::InitForTitle();
}
