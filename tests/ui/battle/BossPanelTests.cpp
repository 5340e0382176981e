/*
 * Kills, hurts and heals bosses in a small battle and watches what the boss panel makes of it. The
 * panel is put on the world's screen before the boss arrives, and the tests then read its child
 * "Panel", its frog counter and its health bar.
 */
#include "../../battle/BattleFixture.h"

#include "data/Creatures.h"
#include "engine/ui/UIProgressBar.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/waves/BossInfoPanel.h"

#include <gtest/gtest.h>

TEST(BossPanel, StaysUntilTheLastOneIsGoneAndCountsTheSlainFrogs)
{
    BattleFixture battle({"1111111", "A000009"});
    battle.Rule();
    battle.Place->AddChild("HUD").Add<GameUIManager>();
    auto& panel = *Spawn<BossInfoPanel>("BossInfoPanel", battle.TheWorld.Screen());
    const Object& shown = *panel.GetObject().FindChild("Panel");
    const auto frog = [&] { return &battle.Spawn(UnitType::Boss_Frog, {3, 0}); };
    Unit *first = frog(), *second = frog(), *third = frog();
    EXPECT_TRUE(shown.IsActive());
    // Going through the portal is no slaying: of the first two deaths the fall alone counts, which
    // gives 1, and the skill later makes it 2.
    first->Dead(UnitDeathReason::EnterPortal, {});
    second->Dead(UnitDeathReason::Fall, {});
    EXPECT_EQ(panel.BossFrogDeathCount(), 1);
    EXPECT_TRUE(shown.IsActive());
    third->Dead(UnitDeathReason::Skill, {});
    EXPECT_EQ(panel.BossFrogDeathCount(), 2);
    while (Unit* small = Units::CurrentBoss()) // each one splits into smaller ones
        small->Dead(UnitDeathReason::Skill, {});
    EXPECT_FALSE(shown.IsActive());
}

TEST(BossPanel, FollowsWhateverHurtsAndHealsHim)
{
    BattleFixture battle({"1111111", "A000009"});
    battle.Rule();
    battle.Place->AddChild("HUD").Add<GameUIManager>();
    auto& panel = *Spawn<BossInfoPanel>("BossInfoPanel", battle.TheWorld.Screen());
    Unit& boss = battle.Spawn(UnitType::Boss_Knight, {3, 0});
    // Game time has to pass before the bar is read. A quarter of his health plus a healed half
    // then gives 0.75.
    const auto shown = [&] {
        battle.Wait(0.05f);
        return panel.GetObject().GetInChildren<UIProgressBar>(Object::Whose::All)->Value();
    };
    boss.SetHP(boss.MaxHP() / 4);
    EXPECT_NEAR(shown(), 0.25f, 0.01f);
    boss.Heal(boss.MaxHP() / 2, true);
    EXPECT_NEAR(shown(), 0.75f, 0.01f);
}
