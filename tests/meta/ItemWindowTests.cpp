/*
 * Drives two windows through the calls their buttons would make: one moves rune items between
 * inventory and sockets, the other spends skill points in a tree. Both start from the sample
 * player's campaign, and each test sets the profile up anew at its end so that nothing leaks into
 * the next.
 */
#include "data/DataManager.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "meta/attic/ItemWindow.h"
#include "meta/attic/SkillTreeWindow.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <gtest/gtest.h>

using enum ItemWindow::SlotType;

TEST(ItemWindow, MovesByRarityAndKeepsUniqueThingsApart)
{
    SamplePlayer::OpenCampaign();
    World world;
    auto& window = *Spawn<ItemWindow>("ItemWindow", world.Screen());
    window.ShowWithoutTransition();
    // Places are numbered on through all the tabs. Emptying them leaves only the items put in
    // below.
    for (int i = 0; i < ItemWindow::TabCount * ItemWindow::TabSize; ++i)
        window.At({Inventory, i}).reset();
    const auto put = [&](int place, RuneRarityType rarity, const char* name) {
        RuneItem& item = window.At({Inventory, place}).emplace();
        item.RarityType = rarity;
        item.CustomName = name;
    };
    put(40, RuneRarityType::Unique, "Crown");
    put(41, RuneRarityType::Unique, "Crown");
    put(42, RuneRarityType::Rare, "Ring");
    put(50, RuneRarityType::Rare, "Ring");
    window.ShowTab(1);
    // With true, both rare rings move at once and fill sockets 0 and 1. The first crown then takes
    // socket 2, and the second is refused.
    window.OnClickButton({Inventory, 42}, true);
    EXPECT_FALSE(window.At({Inventory, 50}));
    EXPECT_TRUE(window.At({Socket, 1})->IsIdentified);
    window.OnClickButton({Inventory, 40}, false);
    window.OnClickButton({Inventory, 41}, false);
    EXPECT_TRUE(window.At({Inventory, 41})) << "one crown is worn already";
    EXPECT_FALSE(window.At({Socket, 3}));
    window.OnClickButton({Socket, 0}, false);
    // The ring lands at 36 although the places before it are empty too, because tab 1 is the one
    // shown.
    EXPECT_EQ(window.At({Inventory, 36})->CustomName, "Ring");
    UserProfile::InitForTitle();
}

TEST(SkillTrees, KeepWhatOthersStandOn)
{
    SamplePlayer::OpenCampaign();
    World world;
    auto& window = *Spawn<SkillTreeWindow>("SkillTreeWindow", world.Screen());
    window.ShowWithoutTransition();
    // Reads the profile and not the window, so a change has to have arrived there.
    const auto level = [](SkillType type) {
        return UserProfile::Instance()->Upgrade.GetRealSkillLevel(type);
    };
    window.AddSkillLevel(SkillType::Brute_4, 1);
    EXPECT_EQ(level(SkillType::Brute_4), 0) << "its tier is closed";
    window.AddSkillLevel(SkillType::Brute_1, 25);
    EXPECT_EQ(level(SkillType::Brute_1), 5) << "the last one";
    window.AddSkillLevel(SkillType::Brute_4, 1);
    EXPECT_EQ(level(SkillType::Brute_4), 1);
    // Brute_4 needs five points below it, and Brute_1 holds just five, so none can be taken.
    window.AddSkillLevel(SkillType::Brute_1, -25);
    EXPECT_EQ(level(SkillType::Brute_1), 5);
    window.AddSkillLevel(SkillType::Brute_2, 3);
    window.AddSkillLevel(SkillType::Brute_1, -25);
    // With three points in Brute_2, three of the five may go: 2 + 3 still makes five.
    EXPECT_EQ(level(SkillType::Brute_1), 2) << "five in all have to stay";
    window.ResetTree();
    EXPECT_EQ(UserProfile::Instance()->Upgrade.GetTotalSkillLevelInSkillTree(SkillTreeType::Brute),
              0);
    UserProfile::InitForTitle();
}
