#include "title/PlayedGame.h"

#include "battle/control/Battle.h"
#include "battle/control/results/BattleResults.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "engine/storage/Preferences.h"
#include "engine/storage/SaveFile.h"
#include "profile/SamplePlayer.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/panels/results/GameOverMenu.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapButton.h"

namespace
{
// Somebody who wins every battle, and needs no lessons.
struct Campaign : PlayedGame
{
    Campaign()
    {
        UserProfile player(0);
        player.Game.TutorialProgress = static_cast<int>(TutorialType::Count);
        for (int i = 0; i < static_cast<int>(StandaloneTutorialType::Count); ++i)
            player.Game.SetStandaloneTutorialState(static_cast<StandaloneTutorialType>(i));
        player.Save();
        SaveFile::Flush();
    }
    static const StageData* NextStage()
    {
        for (const WorldMapSession::PlacedStage& stage : WorldMapSession().Stages())
            if (!stage.IsWon)
                return stage.Stage;
        return nullptr;
    }
    void Choose(const StageData& stage)
    {
        const auto* board = World().Find("Map/Board")->GetComponent<WorldMapBoard>();
        for (int clicks = 0; clicks < 2; ++clicks)
        {
            board->ButtonOf(stage.UniqueID)->Click();
            Frame();
        }
        Play("wait for StageWindow\n"
             "wait 1.2\n");
    }
    void Enter(const StageData& stage)
    {
        Choose(stage);
        Play("click StageWindow/Contents/Start\n"
             "wait for scene GamePlay\n"
             "wait until gone SceneTransition\n");
    }
    void Win()
    {
        GameManager::Instance()->StartBattle();
        Play("wait 2\n");
        BattleResults(*GameManager::Instance()).Win();
        BattleRoad::GoToMap(World());
    }
};
} // namespace

TEST_F(Campaign, LeadsOverTheMapToItsEnding)
{
    Play("go to WorldMap\n");
    HearAll();
    while (const StageData* stage = NextStage())
    {
        SCOPED_TRACE(stage->UniqueID);
        Enter(*stage);
        ASSERT_TRUE(GameManager::Instance());
        ASSERT_EQ(UserProfile::SelectedStageData->UniqueID, stage->UniqueID);
        Win();
        HearAll();
        SamplePlayer::LayCards(*UserProfile::Instance());
        Play("go to WorldMap\n");
        HearAll();
    }
    EXPECT_TRUE(UserProfile::Instance()->Progress().HasClearedStage(GameConstants::Stage_Last));
    EXPECT_TRUE(Preferences::Has("DidWatchEndingMessage"));
}

// Counted as by somebody who presses only what waits for him.
TEST_F(Campaign, FreesTheMapSoonAfterTheLastKill)
{
    constexpr int Soon = 14;   // seconds, in which things may go by themselves
    constexpr int Reading = 3; // of what came of it
    const auto clicksToTheMap = [&] {
        int clicks = 0, calm = 0;
        const IControllerWindow* last = nullptr;
        while (true)
        {
            Play("wait 1\n");
            const IControllerWindow* top = ControllerManager::TopWindow();
            if (World().SceneName() == "WorldMap" && !top && !World().Find("Map/Cover") &&
                !World().Find("SceneTransition"))
                return clicks;
            const auto* results = dynamic_cast<const GameOverMenu*>(top);
            calm = top == last ? calm + 1 : 0;
            last = top;
            if (results && !results->IsShowFinished())
                calm = 0;
            if (!top || calm < (results ? Reading : Soon))
                continue;
            ++clicks;
            calm = 0;
            Play("press Escape\n");
        }
    };
    Play("go to WorldMap\n");
    HearAll();
    int beginner = 0;
    for (int victory = 1; victory <= 6; ++victory)
    {
        SCOPED_TRACE(victory);
        Enter(*NextStage());
        GameManager::Instance()->StartBattle();
        Play("wait 2\n");
        Battle::Tell(&BattleScreen::OnPhaseChanged, BattleState::Won);
        BattleResults(*GameManager::Instance()).Win();
        const int clicks = clicksToTheMap();
        if (victory < 3)
            beginner = std::max(beginner, clicks);
        else
            EXPECT_LE(2 * clicks, beginner) << "he knows what a victory brings";
        SamplePlayer::LayCards(*UserProfile::Instance());
        Play("go to WorldMap\n");
        HearAll();
    }
}

TEST_F(Campaign, ChoosesRunesOverTheStagesWindow)
{
    Play("go to WorldMap\n");
    HearAll();
    UserGameProfile& game = UserProfile::Instance()->Game;
    game.SetStageClearInfo(GameConstants::Stage_L2, {.Gem = 1});
    game.SetStageClearInfo("DustfallMines", {.Gem = 1}); // where the first rune is won
    Choose(*NextStage());
    Play("click StageWindow/Contents/ChooseRunes\n"
         "wait for RuneSelectionWindow\n"
         "wait 2\n"
         "press Escape\n" // past what is new
         "wait 1\n"
         "press Escape\n"
         "wait until gone RuneSelectionWindow\n");
    EXPECT_TRUE(World().Find("StageWindow"));
}
