#include "ui/battle/panels/WaveColumn.h"

#include "../../battle/BattleFixture.h"
#include "battle/control/SpawnManager.h"
#include "profile/UserProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/WaveBar.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UITooltipPanel.h"

#include <gtest/gtest.h>

TEST(ComingWaves, AreCalledByTheirPicturesButSeveralOnlyAfterAQuestion)
{
    UserProfile::InitForTitle();
    UserProfile::Instance()->Stat.AddStageCommonStat("L1", StageCommonStatKey::ClearGem1, 2);
    BattleFixture battle({"1111111", "A000009", "1111111"});
    const std::vector peasant = {SpawnData(-1, UnitType::Peasant, 0)};
    GameManager& manager = battle.RuleWaves(std::vector(5, peasant), 20);
    const SpawnManager& spawner = *SpawnManager::Instance();
    ::Spawn<GameUIManager>("HUD", battle.TheWorld.Screen());
    manager.StartBattle();
    battle.Wait(0.1f);
    const auto click = [](int wave) {
        for (WaveBar* bar :
             GameUIManager::Panel<WaveColumn>()->GetObject().GetAllInChildren<WaveBar>())
            if (bar->Index() == wave)
                return bar->Called.Raise(wave);
        FAIL() << "wave " << wave << " is not shown";
    };
    click(1);
    EXPECT_FALSE(MessageBox::CurrentMessageBox());
    battle.Wait(4);
    EXPECT_EQ(spawner.CurrentWave(), 1);
    click(4);
    ASSERT_TRUE(MessageBox::CurrentMessageBox());
    MessageBox::CurrentMessageBox()->OnClickRightButton();
    battle.Wait(4);
    EXPECT_EQ(spawner.CurrentWave(), 1);
    click(4);
    MessageBox::CurrentMessageBox()->OnClickLeftButton();
    battle.Wait(4);
    EXPECT_GT(spawner.CurrentWave(), 1);
}
