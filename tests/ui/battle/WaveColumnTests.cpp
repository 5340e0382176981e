/*
 * Plays short battles on a small three-row field and checks which waves the column at the side
 * shows and what calling one of them does. Each test first sets the waves through a BattleFixture,
 * then spawns the GameUIManager and finds the WaveColumn through its Panel. The pictures are
 * WaveBars that carry the index of their wave, and the tests raise their Called signal directly
 * instead of feeding a pointer. The column needs a moment after each change, so a tenth of a
 * second passes before it is looked at.
 */
#include "data/Creatures.h"
#include "ui/battle/panels/waves/WaveColumn.h"

#include "../../battle/BattleFixture.h"
#include "battle/control/waves/SpawnManager.h"
#include "data/levels/WaveData.h"
#include "data/texts/TextManager.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIItem.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/waves/WaveBar.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/tooltips/WaveTooltip.h"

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
    // The return leaves at the first bar with that index, so FAIL is reached only when no bar
    // carries it. It ends just the lambda, not the test.
    const auto click = [](int wave) {
        for (WaveBar* bar :
             GameUIManager::Panel<WaveColumn>()->GetObject().GetAllInChildren<WaveBar>())
            if (bar->Index() == wave)
                return bar->Called.Raise(wave);
        FAIL() << "wave " << wave << " is not shown";
    };
    // Wave 0 is running, so 1 is simply the next one and comes without a question.
    click(1);
    EXPECT_FALSE(MessageBox::CurrentMessageBox());
    battle.Wait(4);
    EXPECT_EQ(spawner.CurrentWave(), 1);
    // From wave 1 this would bring 2, 3 and 4 together, so a box has to ask first.
    click(4);
    ASSERT_TRUE(MessageBox::CurrentMessageBox());
    // The right button declines, and the wave stays at 1.
    MessageBox::CurrentMessageBox()->OnClickRightButton();
    battle.Wait(4);
    EXPECT_EQ(spawner.CurrentWave(), 1);
    click(4);
    MessageBox::CurrentMessageBox()->OnClickLeftButton();
    battle.Wait(4);
    EXPECT_GT(spawner.CurrentWave(), 1);
}

// While a boss fights, and while a lair that grows waits for the last of a wave.
TEST(ComingWaves, OfferNoCallWhileNoneIsPossible)
{
    // The test looks for the English word "call" in the tooltip.
    TextManager::SetLanguage(LanguageType::English);
    for (const bool isPossible : {true, false})
    {
        BattleFixture battle({"1111111", "A000009", "1111111"});
        GameManager& manager =
            battle.RuleWaves(std::vector(5, std::vector{SpawnData(-1, UnitType::Peasant, 0)}), 20);
        // The elements are pointers, so a boss set through this list reaches the spawner's own
        // wave. It has to be there before the battle starts with wave 0.
        const auto waves = SpawnManager::Instance()->Waves();
        if (!isPossible)
            waves[0]->Boss = UnitType::Boss_Robot;
        ::Spawn<GameUIManager>("HUD", battle.TheWorld.Screen());
        manager.StartBattle();
        battle.Wait(0.1f);
        const std::string words = WaveTooltip::Of(*waves[2], 3).Text;
        EXPECT_EQ(words.find("call") != std::string::npos, isPossible) << words;
        // Wave 2 lies beyond the next one, so a call that is possible shows itself by its
        // question.
        for (WaveBar* bar :
             GameUIManager::Panel<WaveColumn>()->GetObject().GetAllInChildren<WaveBar>())
            if (bar->Index() == 2)
                bar->Called.Raise(2);
        EXPECT_EQ(MessageBox::CurrentMessageBox() != nullptr, isPossible);
    }
}

TEST(ComingWaves, LeaveTheirPlaceToTheFieldWhenNoneIsLeft)
{
    BattleFixture battle({"1111111", "A000009", "1111111"});
    // A single wave: once the battle has begun with it, none is left to come and the column gives
    // up its area for the pointer.
    GameManager& manager = battle.Rule({SpawnData(-1, UnitType::Peasant, 0)});
    ::Spawn<GameUIManager>("HUD", battle.TheWorld.Screen());
    battle.Wait(0.1f);
    const Object& column = GameUIManager::Panel<WaveColumn>()->GetObject();
    EXPECT_TRUE(column.GetInChildren<HitArea>());
    manager.StartBattle();
    battle.Wait(0.1f);
    EXPECT_FALSE(column.GetInChildren<HitArea>());
}

TEST(ComingWaves, CanAllBeLookedUp)
{
    BattleFixture battle({"1111111", "A000009", "1111111"});
    const std::vector peasant = {SpawnData(-1, UnitType::Peasant, 0)};
    // With 13 waves and five to a page, the last full page begins at 13 - 5 = 8.
    GameManager& manager = battle.RuleWaves(std::vector(13, peasant), 20);
    ::Spawn<GameUIManager>("HUD", battle.TheWorld.Screen());
    battle.Wait(0.1f);
    const Object& column = GameUIManager::Panel<WaveColumn>()->GetObject();
    const auto shown = [&] {
        std::vector<int> waves;
        for (const WaveBar* bar : column.GetAllInChildren<WaveBar>())
            waves.push_back(bar->Index());
        return waves;
    };
    const auto press = [&](std::string_view arrow) {
        column.FindChild(arrow)->GetComponent<UIItem>()->Click();
        battle.Wait(0.1f);
    };
    EXPECT_EQ(shown(), (std::vector{0, 1, 2, 3, 4}));
    EXPECT_FALSE(column.FindChild("Earlier")->IsActive());
    press("Later");
    EXPECT_EQ(shown(), (std::vector{5, 6, 7, 8, 9}));
    press("Later");
    // A whole page further would begin at 10 and show only three, so the column stops at 8 and
    // repeats 8 and 9.
    EXPECT_EQ(shown(), (std::vector{8, 9, 10, 11, 12})) << "the last ones";
    EXPECT_FALSE(column.FindChild("Later")->IsActive());
    // One notch of the wheel moves by a single wave, from 8 to 7, where an arrow moves by a page.
    column.FindChild("Frame")->GetComponent<UIItem>()->Wheeled.Raise(1);
    EXPECT_EQ(shown().front(), 7);

    manager.StartBattle(); // then what comes next is news again
    battle.Wait(0.1f);
    // Wave 0 is running now, so the first one to come is 1, wherever the player had scrolled.
    EXPECT_EQ(shown().front(), 1);
}
