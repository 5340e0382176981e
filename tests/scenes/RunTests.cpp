/*
 * Plays whole runs from the title to the ending, and checks the run's log, its windows and the
 * campaign beside it. BeginRun chooses a kit and arrives at the run's map; for each stage the
 * questions are answered until none is left, then the stage is laid, entered and won, in this
 * order. All of them work on the run in the live profile, while logs and campaign are read back
 * from files. The helpers return nothing when they fail, so the tests look for fatal failures
 * between the steps.
 */
#include "data/Creatures.h"
#include "title/PlayedGame.h"

#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "engine/core/Format.h"
#include "engine/storage/SaveFile.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "profile/parts/ProfileParts.h"
#include "profile/world/WorldMapSession.h"
#include "roguelike/RoguelikeEnding.h"
#include "ui/tooltips/StageBriefing.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapButton.h"

namespace
{
// Somebody with a campaign of his own, who goes on runs.
struct Runner : PlayedGame
{
    Runner()
    {
        // Comes first, because the experience below is worked out by the DataManager.
        DataManager::Init();
        UserProfile player(0);
        player.Game.SetEXP(DataManager::CalcLevelRequiredEXP(12, 0));
        player.Game.TutorialProgress = static_cast<int>(TutorialType::Count);
        for (int i = 0; i < static_cast<int>(StandaloneTutorialType::Count); ++i)
            player.Game.SetStandaloneTutorialState(static_cast<StandaloneTutorialType>(i));
        // Leaves a campaign with something to lose, for the test that compares it before and after
        // a run.
        player.World.EarnShopGold(77);
        player.Save();
        SaveFile::Flush();
    }

    // Asked for anew at each use, so that nobody keeps a reference into a profile that a scene may
    // have replaced.
    static RoguelikeRun& Run() { return UserProfile::Instance()->Stage.Run; }

    void BeginRun()
    {
        Play("go to Title\n"
             "click Menu/NewGame\n"
             "wait 1\n"
             "click Run/Use\n"
             "wait for KitSelectionWindow\n"
             "wait 1\n"
             "click KitSelectionWindow/Contents/Kits/Kit1\n"
             "wait for scene WorldMapRoguelike\n");
        // Set while the transition still covers the map. With the same seed, the runs of these
        // tests don't depend on luck.
        Run().Seed = 1; // before anything is asked
        Play("wait until gone SceneTransition\n");
    }
    // Away in the middle of everything, and back from the title.
    void Leave()
    {
        Play("go to Title\n"
             "wait 0.5\n");
    }
    void ComeBack()
    {
        Play("click Menu/Continue\n"
             "wait 1\n"
             "click Run/Use\n"
             "wait for scene WorldMapRoguelike\n"
             "wait until gone SceneTransition\n");
    }

    bool IsShown(std::string_view name) { return World().Find(name); }
    std::string TextOf(std::string_view name)
    {
        const Object* shown = World().Find(name);
        // An absent object gives "nothing" and not an empty text, so a comparison with "" also
        // demands that the object is there.
        return shown ? shown->GetComponent<TextMesh>()->Text() : "nothing";
    }

    // Takes the first of what is offered. False: nothing is asked any more.
    bool AnswerNext()
    {
        // The cover tells that something is still to come. It waits up to 100 times 0.1 seconds
        // for one of the two kinds of question, and stops at once when the cover is gone.
        for (int i = 0; i < 100 && !IsShown("Rewards/Okay") && !IsShown("RoguelikeRewardBox") &&
                        IsShown("Map/Cover");
             ++i)
            Play("wait 0.1\n");
        if (IsShown("RoguelikeRewardBox"))
        {
            Play("wait 0.6\n");
            // One box may hold several offers, one after the other; the first option is taken
            // until no offer is left, and only then is Done pressed.
            while (IsShown("RoguelikeRewardBox/Contents/Offer"))
                Play("click RoguelikeRewardBox/Contents/Offer/List/View/Rows/Option1\n"
                     "wait 0.5\n");
            Play("click RoguelikeRewardBox/Contents/Done\n"
                 "wait until gone RoguelikeRewardBox\n");
            return true;
        }
        if (!IsShown("Rewards/Okay"))
            return false;
        // Okay can't be pressed before something is chosen. Where it already can, the choice is
        // left as it stands.
        if (!World().Find("Rewards/Okay")->GetComponent<UIButton>()->IsInteractable())
            Play("click 320 165\n"); // the card in the middle
        Play("click Rewards/Okay\n"
             "wait until gone Rewards/Okay\n"
             "wait 1\n");
        return true;
    }
    void LayStage()
    {
        // Kept in a list of its own, since laying a card may change the hand while the loop goes
        // over it.
        const std::vector<WorldMapCard> cards = WorldMapSession().Cards();
        for (const WorldMapCard& card : cards)
        {
            // Cards that carry no stage are left in the hand.
            if (card->StageUniqueID.empty())
                continue;
            const std::vector<Cell> places = WorldMapSession().PlacesFor(card);
            ASSERT_TRUE(WorldMapSession().Play(card, places.front()));
        }
        // The cards were laid through the session, so the scene is opened again to build its board
        // with them.
        Play("go to WorldMapRoguelike\n"
             "wait until gone SceneTransition\n"
             "wait 0.5\n");
    }
    void EnterStage()
    {
        const std::string stage = Run().CurrentStageInfo()->StageUniqueID;
        // The cursor goes into the briefing, since the same stage may be announced differently
        // later in a run. The waves of the battle must then bring the same names in the same
        // order.
        const auto announced =
            StageBriefing(*DataManager::GetStageData(stage), Run().StageCursor()).Visitors();
        const auto* board = World().Find("Map/Board")->GetComponent<WorldMapBoard>();
        for (int clicks = 0; clicks < 2; ++clicks)
        {
            board->ButtonOf(stage)->Click();
            Frame();
        }
        Play("wait for StageWindow\n"
             "wait 0.7\n"
             "click StageWindow/Contents/Start\n"
             "wait for scene GamePlay\n"
             "wait until gone SceneTransition\n");
        ASSERT_TRUE(GameManager::Instance());
        const auto coming = StageBriefing::VisitorsOf(SpawnManager::Instance()->Waves());
        EXPECT_TRUE(std::ranges::equal(announced, coming, {}, &ItemFace::Name, &ItemFace::Name))
            << stage;
    }
    // All waves at once, and nobody gets far.
    void Win()
    {
        GameManager& battle = *GameManager::Instance();
        battle.StartBattle();
        for (int frame = 0; frame < 20'000 && !battle.IsOver(); ++frame)
        {
            // Waves count from zero, so the last of ten is number 9. Repeated in each frame
            // together with the killing, because enemies may come over several frames; 20,000
            // frames are the limit for a battle that doesn't end.
            battle.RushToWave(SpawnManager::Instance()->WaveCount() - 1);
            for (const Ref<Unit>& enemy : Units::All(SideType::Enemy))
                if (enemy)
                    enemy->Dead(UnitDeathReason::Damage);
            Frame();
        }
        ASSERT_EQ(battle.State(), BattleState::Won) << UserProfile::SelectedStageData->UniqueID;
        Play("wait for Victory/Done\n"
             "wait 0.5\n");
        EXPECT_EQ(TextOf("Victory/Souls/Value"),
                  Format("{0:#,0}", Run().CurrentStageInfo()->RewardSoulFragments));
        // The label must exist and be empty; were it missing, the text would be "nothing".
        EXPECT_EQ(TextOf("Victory/Learnt/Level"), "") << "a run raises none";
        // Boxes may lie over the results, and they are clicked away first. It ends as soon as the
        // scene changes, or after 20 clicks.
        for (int i = 0; i < 20 && World().SceneName() == "GamePlay"; ++i)
            Play(IsShown("MessageBoxWithIcon") ? "click Center\nwait 1\n"
                                               : "click Victory/Done\nwait 1\n");
        Play("wait for scene WorldMapRoguelike\n"
             "wait until gone SceneTransition\n"
             "wait 0.5\n");
    }
};
} // namespace

TEST_F(Runner, PlaysFiveStagesAndFindsTheScoreInTheHistory)
{
    BeginRun();
    for (int stage = 0; stage < RoguelikeRun::StageCount; ++stage)
    {
        SCOPED_TRACE(stage);
        while (AnswerNext())
            ;
        ASSERT_EQ(Run().StageCursor(), stage);
        // The stages get harder by one rune each: none at the first, four at the fifth.
        EXPECT_EQ(Run().CurrentStageInfo()->DifficultyRunes.Size(), std::size_t(stage));
        LayStage();
        EnterStage();
        // An ASSERT in a helper leaves only that helper. Without this look, Win would go on with a
        // battle that may not be there.
        if (HasFatalFailure())
            return;
        Win();
        if (HasFatalFailure())
            return;
    }
    Play("wait for RoguelikeEndingWindow\n"
         "wait 4\n");
    EXPECT_FALSE(TextOf("RoguelikeEndingWindow/Contents/NewKits/Names").empty());
    Play("click RoguelikeEndingWindow/Contents/AnotherRun\n"
         "wait for scene Title\n");
    // Read from the file of the slot, so a log kept only in memory wouldn't be found.
    const auto logs = UserStageProfile::LoadRunLogsFromFileStatic(0);
    ASSERT_EQ(logs.size(), 1u);
    EXPECT_TRUE(logs.front().Victory);
    EXPECT_EQ(logs.front().ClearedStages, 5);
    EXPECT_GT(logs.front().TotalScore, 250);

    Play("wait for KitSelectionWindow\n"
         "wait 1\n"
         "point at KitSelectionWindow/Contents/Ascension/Back\n"
         "wait for Tooltips/Tooltip\n"
         "click KitSelectionWindow/Contents/History\n"
         "wait for RoguelikeRunHistoryWindow\n");
    EXPECT_EQ(TextOf("RoguelikeRunHistoryWindow/Contents/Score"),
              Format("{0:#,0}", logs.front().TotalScore));
}

// He closes the game at the results of the fifth stage, and has forgotten them when he comes back.
TEST_F(Runner, HasWonAlsoIfHeBeginsAnewBeforeHeIsTold)
{
    BeginRun();
    // A copy, for the run it comes from is replaced before the kit is asked for.
    const std::string kit = Run().SelectedKit;
    // Clears the stages by rule alone, with no battle, until the cursor stands on the last one,
    // number 4 of five. Each clear is given 1000, which makes the 5000 asked for below.
    while (Run().StageCursor() + 1 < RoguelikeRun::StageCount)
    {
        Run().SetNextStage({.StageUniqueID = "Respite"}, 1);
        Run().ProcessStageClear(1000, Run().Life, 0);
    }
    UserProfile::Instance()->Save();
    Leave();
    // Reserves a new run while the old one is won but not yet told of. Opening the map must settle
    // the old one, with its log, kit and experience, before the new one takes its place.
    RoguelikeRun::ReserveNew("trapper", 0);
    Play("go to WorldMapRoguelike\n"
         "wait 1\n");
    EXPECT_EQ(Run().SelectedKit, "trapper");
    EXPECT_TRUE(Run().StageInfos.empty());
    const UserGameProfile& game = UserProfile::Instance()->Game;
    EXPECT_EQ(game.RoguelikeConquerorEXP, 5000);
    EXPECT_TRUE(game.RoguelikeClearedKits.Contains(kit));
    const auto logs = UserStageProfile::LoadRunLogsFromFileStatic(0);
    ASSERT_EQ(logs.size(), 1u);
    EXPECT_TRUE(logs.front().Victory);
}

TEST_F(Runner, IsToldWhyHeLostAndFindsHisCampaignAsItWas)
{
    ProfileParts before;
    before.Read(SaveFile(UserProfile::GetSavePath(0)).ReadAll());
    BeginRun();
    while (AnswerNext())
        ;
    LayStage();
    EnterStage();
    GameManager& battle = *GameManager::Instance();
    battle.StartBattle();
    Play("wait 1\n");
    // With one life left, a single enemy in the portal decides the battle.
    battle.SetLife(1);
    // Doesn't walk there: dying with this reason counts as having entered, wherever the knight
    // stands.
    Units::Spawn(UnitType::Knight, Field::Instance()->Tiles().front()->Position(), 0)
        ->Dead(UnitDeathReason::EnterPortal);
    Play("wait for Defeat/Bottom/Done\n"
         "wait until gone Defeat/Bottom/Restart\n" // there is no second try
         "wait 3\n"
         "click Defeat/Bottom/Done\n"
         "wait for scene WorldMapRoguelike\n"
         "wait for RoguelikeEndingWindow\n"
         "wait 4\n");
    const std::string reason = TextOf("RoguelikeEndingWindow/Contents/Stages/Stage1/Reason");
    // An absent label fails here too, as "nothing" has no Knight in it.
    EXPECT_NE(reason.find("Knight"), reason.npos) << reason;
    // Kept before the window closes, to be compared with the score in the log, written in the same
    // format.
    const std::string score = TextOf("RoguelikeEndingWindow/Contents/Score/Text");
    Play("click RoguelikeEndingWindow/Contents/AnotherRun\n"
         "wait for scene Title\n"
         "wait for KitSelectionWindow\n");
    const auto logs = UserStageProfile::LoadRunLogsFromFileStatic(0);
    ASSERT_EQ(logs.size(), 1u);
    EXPECT_FALSE(logs.front().Victory);
    EXPECT_EQ(Format("{0:#,0}", logs.front().TotalScore), score);

    SaveFile::Flush();
    ProfileParts after;
    after.Read(SaveFile(UserProfile::GetSavePath(0)).ReadAll());
    // Both sides were read from the file and are written again in the same way, so only a real
    // difference in the data can show, down to parts that have no check of their own here.
    EXPECT_EQ(*after.Write().Find("worldProfile"), *before.Write().Find("worldProfile"));
    EXPECT_EQ(*after.Write().Find("upgradeProfile"), *before.Write().Find("upgradeProfile"));
    EXPECT_EQ(after.Game.StageDifficultyRunes.Size(), before.Game.StageDifficultyRunes.Size());
    EXPECT_EQ(after.Game.EXP(), before.Game.EXP());
    EXPECT_EQ(after.Campaign.Gems, before.Campaign.Gems);
}

// With three cards in front of him, and no stage behind him.
TEST_F(Runner, CanGiveUpWhileHeIsAsked)
{
    BeginRun();
    Play("wait for Rewards/Okay\n"
         "click Rewards/Menu/Button\n"
         "wait for WorldMapSystemMenu/Contents/Buttons/GiveUp\n"
         "wait 0.6\n"
         "click WorldMapSystemMenu/Contents/Buttons/GiveUp\n"
         "wait for MessageBox\n"
         "wait 0.6\n"
         "click MessageBox/Box/Left\n"
         "wait for RoguelikeEndingWindow\n"
         "wait 4\n"
         "click RoguelikeEndingWindow/Contents/BackToTitle\n"
         "wait for scene Title\n");
    // Even a run without a single stage behind it leaves its one entry in the history.
    EXPECT_EQ(UserStageProfile::LoadRunLogsFromFileStatic(0).size(), 1u);
}
