#include "../../battle/BattleFixture.h"

#include "data/Creatures.h"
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
