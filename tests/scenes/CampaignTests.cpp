/*
 * Plays the campaign as a player would, through scripted clicks and real scenes, and then asks the
 * profile, the save file and the windows what came of it. The fixture writes the first slot before
 * a scene opens; after that a stage is looked up in the map session, chosen on the board, entered
 * and won. The helpers for choosing a stage need the map as the current scene, so the tests go
 * there first. Stages come from what lies on the map, so new cards have to be laid between two
 * victories.
 */
#include "title/PlayedGame.h"

#include "battle/control/Battle.h"
#include "battle/control/results/BattleResults.h"
#include "battle/control/waves/SpawnManager.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "engine/core/Contains.h"
#include "engine/storage/Preferences.h"
#include "engine/storage/SaveFile.h"
#include "profile/SamplePlayer.h"
#include "profile/parts/ProfileParts.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/BattleExit.h"
#include "ui/battle/panels/results/GameOverMenu.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/tooltips/StageBriefing.h"
#include "ui/tutorial/TutorialManager.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapButton.h"

namespace
{
// Somebody who wins every battle, and needs no lessons.
struct Campaign : PlayedGame
{
    Campaign()
    {
        // A profile of this constructor's own, gone again before a test opens a scene. What the
        // tests find is therefore what reached the slot.
        UserProfile player(0);
        player.Game.TutorialProgress = static_cast<int>(TutorialType::Count);
        for (int i = 0; i < static_cast<int>(StandaloneTutorialType::Count); ++i)
            player.Game.SetStandaloneTutorialState(static_cast<StandaloneTutorialType>(i));
        player.Save();
        // Flushed at once, so that the slot is complete in its file before the first scene reads
        // it.
        SaveFile::Flush();
    }
    // The first stage on the map that isn't won yet, or null when none is left, which is how the
    // long test ends its loop. The session is made anew for each call, so a victory or a card laid
    // in between counts.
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
        // It takes two clicks to bring up StageWindow, and the frame after each lets the map take
        // in the first before the second comes.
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
        // Asked before the click on Start, so that it is the promise made on the map and not
        // something read from the running battle.
        const auto announced = StageBriefing(stage).Visitors();
        Play("click StageWindow/Contents/Start\n"
             "wait for scene GamePlay\n"
             "wait until gone SceneTransition\n");
        const auto coming = StageBriefing::VisitorsOf(SpawnManager::Instance()->Waves());
        // Compares names alone, but in their order and number: a visitor announced twice, left out
        // or moved to another place fails as well.
        EXPECT_TRUE(std::ranges::equal(announced, coming, {}, &ItemFace::Name, &ItemFace::Name));
    }
    // Skips the fighting: the battle runs for two seconds and is then settled as won, without
    // regard to the waves still to come.
    void Win()
    {
        GameManager::Instance()->StartBattle();
        Play("wait 2\n");
        BattleResults(*GameManager::Instance()).Win();
        BattleRoad::GoToMap(World());
    }

    // Won as soon as there is gold enough, it gives what another one gives.
    static constexpr ConsumableTrapType Prize = ConsumableTrapType::Snare;
    // A copy, so the catalog's own entry stays as it is. Everything but the level comes from
    // GroveVault, and the level of SunkenCourt makes gold the way to win.
    static StageData QuickStage()
    {
        StageData stage = *DataManager::GetStageData("GroveVault");
        stage.Level = DataManager::GetStageData("SunkenCourt")->Level;
        return stage;
    }
    void GatherGold()
    {
        Play("wait until gone SceneTransition\n");
        GameManager& battle = *GameManager::Instance();
        battle.StartBattle();
        // Adds exactly what the battle asks for, after its start; a single frame must then be
        // enough to win. The check below leaves only this helper if it fails, not the test that
        // called it.
        battle.AddGold(static_cast<float>(battle.GoldToCollect()), GoldChangeReason::Cheat);
        Frame();
        ASSERT_EQ(battle.State(), BattleState::Won);
    }
};
} // namespace

TEST_F(Campaign, LeadsOverTheMapToItsEnding)
{
    Play("go to WorldMap\n");
    HearAll();
    // Every round wins one stage and lays the cards it brought. Should a stage bring none to go on
    // with, the loop ends early, and the check for the last stage fails.
    while (const StageData* stage = NextStage())
    {
        SCOPED_TRACE(stage->UniqueID);
        Enter(*stage);
        // A failure within Enter doesn't end this test, so the battle is checked before Win
        // reaches for it.
        ASSERT_TRUE(GameManager::Instance());
        ASSERT_EQ(UserProfile::SelectedStageData->UniqueID, stage->UniqueID);
        Win();
        HearAll();
        SamplePlayer::LayCards(*UserProfile::Instance());
        // The cards were laid in the profile, behind the back of the open scene; opening the map
        // again puts them on the board.
        Play("go to WorldMap\n");
        HearAll();
    }
    EXPECT_TRUE(UserProfile::Instance()->Progress().HasClearedStage(GameConstants::Stage_Last));
    EXPECT_TRUE(Preferences::Has("DidWatchEndingMessage"));
}

// Whenever he closes the game, he finds it when he opens it again. Results only tell of it.
TEST_F(Campaign, HasAllThatAVictoryBringsFromItsFirstFrameOn)
{
    // Reads the slot into fresh parts instead of asking the live profile, so a reward that is only
    // in memory counts as not given.
    const auto kept = [] { // in the file
        SaveFile::Flush();
        ProfileParts file;
        file.Read(SaveFile(UserProfile::GetSavePath(0)).ReadAll());
        return std::tuple(file.Game.EXP(), file.Campaign.Gems, file.Campaign.ShopGold,
                          Contains(file.Game.UnlockedConsumableTrapTypes, Prize));
    };
    Play("go to WorldMap\n");
    HearAll();
    const auto before = kept();
    // Must be locked at first, or finding it unlocked after the victory would prove nothing. The
    // type is enough to pick it, since the tuple has one bool.
    EXPECT_FALSE(std::get<bool>(before));
    BattleRoad::Enter(World(), QuickStage());
    Play("wait for scene GamePlay\n");
    GatherGold();
    // Taken one frame after the victory, before any result is skipped or closed.
    const auto won = kept();
    EXPECT_GT(std::get<0>(won), std::get<0>(before));
    EXPECT_GT(std::get<1>(won), std::get<1>(before));
    EXPECT_GT(std::get<2>(won), std::get<2>(before));
    EXPECT_TRUE(std::get<bool>(won));

    auto* results = GameUIManager::Panel<GameOverMenu>();
    // At most a hundred rounds of 0.3 seconds, so a show that never ends fails below instead of
    // hanging. Each round tries the keys, hurries the show on and closes a box that lies over it.
    for (int i = 0; i < 100 && !results->IsShowFinished(); ++i)
    {
        Play("hold LeftAlt\n"
             "press F12\n"
             "release LeftAlt\n"
             "wait 0.3\n");
        ASSERT_EQ(World().SceneName(), "GamePlay") << "the battle's keys are over";
        results->SkipShow();
        if (MessageBox::CurrentMessageBox())
            ControllerManager::TryHandleBack();
        // Equal to the last gem: the show may neither pay a second time nor take anything back.
        EXPECT_EQ(kept(), won);
    }
    EXPECT_TRUE(results->IsShowFinished());
}

TEST_F(Campaign, HearsOfAllHisVictoriesWhenHeComesToTheMap)
{
    Play("go to WorldMap\n");
    HearAll();
    BattleRoad::Enter(World(), QuickStage());
    Play("wait for scene GamePlay\n");
    GatherGold();
    BattleExit::ExitGame(World(), true);
    // Leaving with true starts the stage anew. GatherGold waits only until a transition is gone,
    // so this one needs a moment to appear; otherwise the old battle, already won, would be taken
    // for the new.
    Play("wait 0.1\n");
    GatherGold();
    BattleExit::ExitGame(World(), false);
    Play("wait for scene WorldMap\n"
         "wait for LevelUpBox\n");
}

TEST_F(PlayedGame, KeepsTheCardInSightThatALessonAsksFor)
{
    // Not a Campaign, whose lessons are all behind him: here they are at their start, with one
    // stage cleared, which leads to the lesson of laying a stage card.
    UserProfile player(0);
    player.Game.TutorialProgress = static_cast<int>(TutorialType::Start);
    player.Game.SetStageClearInfo(GameConstants::Stage_L1, {.Gem = 1});
    player.Save();
    Play("go to WorldMap\n"
         "wait for TutorialHighlight\n"
         "wait 2\n"
         "click Buttons/Fold\n"
         "wait 2\n");
    // Makes sure that folding the hand hasn't ended the lesson, for only then does the mark have
    // to be there.
    ASSERT_EQ(TutorialManager::Instance()->ShownStep(), TutorialType::InstallStage);
    EXPECT_TRUE(World().Find("TutorialHighlight/Mark"));
}

TEST_F(Campaign, IsTaughtToLayLandWithOneCard)
{
    {
        UserProfile player(0);
        player.Game.TutorialProgress = static_cast<int>(TutorialType::TrapUpgradeOpened);
        player.Game.SetStageClearInfo(GameConstants::Stage_L1, {.Gem = 3});
        // Two cards, so that one is still in the hand after the other is laid. The lesson must end
        // all the same.
        for (int i = 0; i < 2; ++i)
            player.World.GiveCard({.TileType = WorldMapTileType::Forest});
        player.Save();
        SaveFile::Flush();
    }
    Play("go to WorldMap\n"
         "wait until gone SceneTransition\n"
         "wait 6\n");
    const auto isTaught = [] {
        return TutorialManager::Instance()->ShownStep() == TutorialType::InstallTile;
    };
    ASSERT_TRUE(isTaught());
    const auto cards = WorldMapSession().Cards();
    const WorldMapCard forest =
        *std::ranges::find_if(cards, [](const auto& card) { return card->IsTile(); });
    ASSERT_TRUE(WorldMapSession().Play(forest, *WorldMapSession().BestPlaceFor(forest)));
    // The card was laid through the session and not by the mouse; the lesson has this long to
    // notice it.
    Play("wait 0.2\n");
    EXPECT_FALSE(isTaught());
}

// Whoever leaves while the towers still salute finds all of it at his next visit.
TEST_F(PlayedGame, HasSeenTheEndingOnceItsWindowIsThere)
{
    Preferences::DeleteAll();
    SamplePlayer::OpenCampaign();
    SamplePlayer::LayWorld();
    UserProfile::IsShow = true;
    Play("go to WorldMap\n"
         "wait for WorldMapEnding\n"
         "wait 2\n");
    EXPECT_FALSE(Preferences::Has("DidWatchEndingMessage-1"));
    Play("wait 15\n");
    EXPECT_TRUE(Preferences::Has("DidWatchEndingMessage-1"));
    EXPECT_FALSE(Preferences::Has("DidWatchEndingMessage")) << "that of the first slot";

    // With the preferences gone, nothing says any more that the ending was seen. If it stays away
    // now, that is due to the new life alone.
    Preferences::DeleteAll();
    UserProfile::Instance()->Ascension(1);
    Play("go to WorldMap\n"
         "wait until gone SceneTransition\n"
         "wait 2\n");
    EXPECT_FALSE(World().Find("WorldMapEnding")) << "nothing is won in the new life";
    // Static, so it would last into the tests that follow. The checks above are all of the kind
    // that goes on after a failure, so this line is reached.
    UserProfile::IsShow = false;
}

// Counted as by somebody who presses only what waits for him.
TEST_F(Campaign, FreesTheMapSoonAfterTheLastKill)
{
    constexpr int Soon = 14;   // seconds, in which things may go by themselves
    constexpr int Reading = 3; // of what came of it
    // Looks once a second at the topmost window and counts in how many looks it stayed the same.
    // Finished results are left after 3 such looks, other windows after 14, and each Escape is one
    // click. A window that goes by itself in 10 seconds costs none.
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
            // Results that are still being shown are not yet waiting for him, so his reading time
            // starts when the show has finished.
            if (results && !results->IsShowFinished())
                calm = 0;
            if (!top || calm < (results ? Reading : Soon))
                continue;
            ++clicks;
            // Counted from zero again: a window that needs two presses costs two clicks and two
            // full waits.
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
        // Tells the battle's screens of the victory, which the fixture's Win leaves out, and
        // nobody leads to the map from here. The way there has to be clicked.
        Battle::Tell(&BattleScreen::OnPhaseChanged, BattleState::Won);
        BattleResults(*GameManager::Instance()).Win();
        const int clicks = clicksToTheMap();
        // The first two victories set the measure, and the other four may take half of the worse
        // one. Doubling the clicks avoids rounding: with 5 for the beginner, 2 are allowed (4
        // against 5) and 3 are too many (6).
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
    // Each Escape may close only what lies on top, so the window beneath the runes has outlived
    // both.
    EXPECT_TRUE(World().Find("StageWindow"));
}
