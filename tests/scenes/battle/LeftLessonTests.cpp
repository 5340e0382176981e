/*
 * Writes a saved game that stopped at some step of the lessons, comes back to it through the title
 * by scripted clicks, and checks which step is shown and whether the battle can still be played.
 * Leave prepares the save, ComeBack loads it and enters the battle, and ForceShowTutorial then
 * jumps to the step a test is about. The order of the TutorialType values matters, since the steps
 * after Start belong to the second stage.
 */
#include "../title/PlayedGame.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/grid/Field.h"
#include "data/GameConstants.h"
#include "engine/storage/SaveFile.h"
#include "engine/ui/HitArea.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/TrapPreview.h"
#include "ui/battle/menus/BuildMenu.h"
#include "ui/battle/panels/BattleExit.h"
#include "ui/battle/panels/lessons/BattleAdvice.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/tutorial/TutorialManager.h"
#include "ui/tutorial/TutorialWindow.h"

using enum TutorialType;

namespace
{
// Players who leave in the middle of a lesson, and come back by the title.
struct LeftLesson : PlayedGame
{
    static constexpr int Slot = 1;

    LeftLesson() { UserProfile::SetRecentSlotIndex(Slot); }
    // The profile and the recent slot outlive a test, so both are put back for the next one.
    ~LeftLesson() override
    {
        UserProfile::InitForTitle();
        UserProfile::SetRecentSlotIndex(0);
    }

    // Who has won the first stage is taught on the map to lay the second one.
    void ComeBack(bool isSecondStage = false)
    {
        Play("go to Title\n"
             "wait 0.5\n"
             "click Menu/Continue\n");
        if (isSecondStage)
            Play("wait for scene WorldMap\n"
                 "wait until gone SceneTransition\n"
                 "wait for Lesson/TutorialHighlight/Mark\n"
                 "wait 0.3\n"
                 "click Lesson/TutorialHighlight/Mark\n"
                 "wait 0.3\n"
                 "click Lesson/TutorialHighlight/Mark\n"
                 "wait for Tower_RuinedPassages\n"
                 "wait 0.5\n"
                 "click Lesson/TutorialHighlight/Mark\n");
        // The scene may still be fading in when this returns, so the tests wait for
        // SceneTransition to go before they click.
        Play("wait for scene GamePlay\n"
             "wait 0.1\n");
    }
    // Who has lost the first battle has had its lesson.
    void ComeBackDefeated()
    {
        // Loses the battle for real: the lesson is moved on to Start, the bell is rung, and a life
        // of 0 brings the defeat. ExitGame then leads into the battle where the tests go on.
        Leave(FocusWall);
        ComeBack();
        TutorialManager::Instance()->ForceShowTutorial(TutorialType::Start);
        Play("wait until gone SceneTransition\n"
             "click CallWaveButton/Bell\n"
             "wait 0.5\n");
        GameManager::Instance()->SetLife(0);
        Play("wait for Defeat\n");
        BattleExit::ExitGame(World(), true);
        Play("wait until gone SceneTransition\n");
    }
    // A player who was shown this step last, when he was seen last.
    void Leave(TutorialType step)
    {
        // Only the save is written here, by a profile of its own; the running game learns of it in
        // ComeBack. Flush comes last so that the file is there before it is read.
        UserProfile player(Slot);
        player.Reset();
        player.Game.TutorialStep = static_cast<int>(step);
        // A step of the second stage makes sense only for a player who has won the first one, so
        // that victory is written too. Without it the map would not lead him to the second stage.
        if (step > TutorialType::Start)
        {
            player.Game.TutorialProgress = static_cast<int>(TutorialType::Start);
            StageClearInfo& won = player.Game.StageClearInfo[std::string(GameConstants::Stage_L1)];
            won.FirstCleared = true;
            won.Gem = 1;
        }
        player.Save();
        SaveFile::Flush();
    }
};
} // namespace

// Where he left, and where he comes back.
class EachStep : public LeftLesson,
                 public testing::WithParamInterface<std::pair<TutorialType, TutorialType>>
{};

// Comes back from each step, then gets rid of the lesson the way a player would, and rings the
// bell to see that the battle starts.
TEST_P(EachStep, GoesOnWhereItWas)
{
    const auto [left, back] = GetParam();
    Leave(left);
    ComeBack(left > TutorialType::Start);
    EXPECT_EQ(TutorialManager::Instance()->ShownStep(), back);
    if (back < LoadOutQuestion)
        return; // he can't do without the familiar
    Play("wait until gone SceneTransition\n");
    // Three ways to freedom: at RouteQuestion nothing is pressed, at LoadOutQuestion Escape is
    // enough, and at a later step such as LoadOutOpen Escape brings a question that must be
    // answered as well.
    if (back != RouteQuestion) // which leaves him a free hand
        Play("wait 0.5\n"
             "press Escape\n"
             "wait 0.7\n");
    if (back > LoadOutQuestion && back != RouteQuestion)
        Play("click Left\n"); // yes, skip it
    Play("wait 1\n"
         "click CallWaveButton/Bell\n"
         "wait 0.1\n");
    EXPECT_FALSE(TutorialManager::IsWatchingTutorial());
    EXPECT_TRUE(GameManager::Instance()->IsStarted()) << "nothing is locked";
}

// Left first, back second: who leaves at BuildTrapFloor begins again at FocusWall. The tests are
// named after the first of the pair, so each step may stand there only once.
INSTANTIATE_TEST_SUITE_P(
    Lessons, EachStep,
    testing::Values(
        std::pair{None, Hello}, std::pair{Hello, Hello},
        std::pair{TutorialType::Cage, TutorialType::Cage}, std::pair{ThankYou, LoadOutQuestion},
        std::pair{LoadOutQuestion, LoadOutQuestion}, std::pair{LoadOutOpen, LoadOutOpen},
        std::pair{LoadOutCover, LoadOutOpen}, std::pair{SelectTraps, LoadOutOpen},
        std::pair{LoadOutClose, LoadOutOpen}, std::pair{FocusWall, FocusWall}, // his traps are gone
        std::pair{BuildTrapWall, FocusWall}, std::pair{FocusFloor, FocusWall},
        std::pair{BuildTrapFloor, FocusWall}, std::pair{TutorialType::Start, FocusWall},
        std::pair{RouteQuestion, RouteQuestion}, // this lesson is short
        std::pair{RouteExplain, RouteQuestion}, std::pair{HighlightBarricade, RouteQuestion},
        std::pair{BuildBarricade, RouteQuestion}, std::pair{MoveToEmptyArea, RouteQuestion},
        std::pair{RouteChanged, RouteQuestion}),
    [](const auto& step) { return std::string(NameOf(step.param.first)); });

TEST_F(LeftLesson, BringsBackWhatWasPulledUnderAPanel)
{
    Leave(FocusWall);
    ComeBack();
    Play("wait until gone SceneTransition\n");
    TutorialManager::Instance()->ForceShowTutorial(BuildTrapWall);
    Play("wait 1\n");
    // The references stay while the view moves, but Pixel has to be asked again each time, as the
    // mark wanders with the ground.
    const HitArea& mark = *World().Find("TutorialHighlight/Mark")->GetComponent<HitArea>();
    auto& view = *World().Find("Interface")->GetComponent<CameraManager>();
    const HitArea& belt = *World().Find("TrapSlotPanel/Traps/Trap5")->GetComponent<HitArea>();
    // Shifts the view by the distance between both points on the field, which carries the marked
    // place to where the belt's slot is. The lesson then has a second to bring it out again.
    view.Move(view.ScreenToField(*belt.Pixel()) - view.ScreenToField(*mark.Pixel()));
    Play("wait 1\n");
    EXPECT_FALSE(UIPointer::TopmostAt(World(), *mark.Pixel())) << "a click finds the ground";
    Play("click TutorialHighlight/Mark\n"
         "wait 0.5\n");
    EXPECT_TRUE(GameUIManager::Panel<BuildMenu>()->IsOpen());
}

// They are all he has of them, and the lesson marks one place.
TEST_F(LeftLesson, GoesOnWhenItsBarricadesStandElsewhere)
{
    Leave(RouteQuestion);
    ComeBack(true);
    Play("wait until gone SceneTransition\n");
    TutorialManager& lesson = *TutorialManager::Instance();
    lesson.ForceShowTutorial(RouteExplain); // he gets them
    lesson.ForceShowTutorial(BuildBarricade);
    GameManager& battle = *GameManager::Instance();
    // Builds along row 9 from column 8 until none is left. The step has to stay as long as one is
    // free, and to pass once the last is placed.
    for (int column = 8; battle.FreeTrapCount(TrapType::Barricade) > 0; ++column)
    {
        EXPECT_EQ(lesson.ShownStep(), BuildBarricade);
        battle.InstallTrap(*Field::Instance()->GetTile(Cell{column, 9}), TrapType::Barricade);
        Play("wait 0.1\n");
    }
    EXPECT_NE(lesson.ShownStep(), BuildBarricade);
}

// One that ends by itself, but not while the player is asked whether to skip the lesson.
class PassingStep : public LeftLesson, public testing::WithParamInterface<TutorialType>
{};

// First the question is left open for 5 seconds, in which the step may not end; then it is
// declined, and the step has to end after all.
TEST_P(PassingStep, WaitsForTheAnswer)
{
    const TutorialType step = GetParam();
    Leave(step);
    ComeBack(step > TutorialType::Start);
    Play("wait until gone SceneTransition\n");
    TutorialManager& lesson = *TutorialManager::Instance();
    lesson.ForceShowTutorial(step);
    Play("press Escape\n"
         "wait 5\n");
    EXPECT_EQ(lesson.ShownStep(), step);
    Play("click Right\n"); // no, go on
    EXPECT_FALSE(MessageBox::CurrentMessageBox());
    // Some steps pass by themselves and others wait for a key, so Space is pressed up to 30 times,
    // half a second apart, and no more once the step has changed.
    for (int press = 0; press < 30 && lesson.ShownStep() == step; ++press)
        Play("press Space\n" // whoever speaks is heard to the end
             "wait 0.5\n");
    EXPECT_NE(lesson.ShownStep(), step) << "it goes on";
}

INSTANTIATE_TEST_SUITE_P(Lessons, PassingStep,
                         testing::Values(FocusWall, FocusFloor, RouteExplain, HighlightBarricade,
                                         MoveToEmptyArea, RouteChanged),
                         [](const auto& step) { return std::string(NameOf(step.param)); });

TEST_F(LeftLesson, StaysWithItsPlayer)
{
    constexpr int Other = 3;
    // Asks for the manager anew each time, because the scenes change between the calls.
    const auto shown = [] { return TutorialManager::Instance()->ShownStep(); };
    Leave(FocusWall);
    ComeBack();
    TutorialManager::Instance()->ForceShowTutorial(BuildTrapWall);
    // This chord leaves the battle for the map in the middle of a step, and no lesson may follow
    // him there.
    Play("wait until gone SceneTransition\n"
         "hold LeftAlt\n"
         "press F12\n"
         "release LeftAlt\n"
         "wait for scene WorldMap\n"
         "wait until gone SceneTransition\n");
    EXPECT_FALSE(TutorialManager::IsWatchingTutorial());

    // A new game in another slot must begin with Hello, whatever the first player was shown. Back
    // in his own slot, that one finds FocusWall, where BuildTrapWall resumes.
    UserProfile::SetRecentSlotIndex(Other);
    Play("go to Title\n"
         "wait 0.5\n"
         "click Menu/NewGame\n"
         "wait for scene GamePlay\n"
         "wait 0.1\n");
    EXPECT_EQ(shown(), Hello) << "a new player";

    // Continue on the title takes the recent slot, so it has to be set before ComeBack.
    UserProfile::SetRecentSlotIndex(Slot);
    ComeBack();
    EXPECT_EQ(shown(), FocusWall);
}

TEST_F(LeftLesson, IsNotRepeatedAfterADefeat)
{
    ComeBackDefeated();
    // The bell is rung only after this, so a lesson that came back would be noticed here and not
    // just by a locked button.
    EXPECT_EQ(TutorialManager::Instance()->ShownStep(), None);
    Play("click CallWaveButton/Bell\n"
         "wait 0.1\n");
    EXPECT_TRUE(GameManager::Instance()->IsStarted());
}

// An advice where to build stands there until gold comes, which a battle that waits never brings.
TEST_F(LeftLesson, LetsTheFirstConsumableBeExplained)
{
    ComeBackDefeated();
    GameManager::Instance()->AddGold(5000, GoldChangeReason::Cheat);
    Play("click CallWaveButton/Bell\n"
         "wait for Lesson/TutorialHighlight\n");
    const auto* advice = GameUIManager::Panel<BattleAdvice>();
    ASSERT_TRUE(advice && advice->IsTellingWhereToBuild());
    // With a trap in the hand and the advice on the screen, something is unlocked. Its window has
    // to come nevertheless, the advice may stay, and the hand must be emptied.
    auto& hand = *GameUIManager::Panel<TrapPreview>();
    hand.Hold(TrapType::Dart);
    Battle::Tell(&BattleScreen::OnUnlocked, std::string("Snare"));
    Play("wait 1\n"
         "press Escape\n" // it is celebrated first
         "wait 1.5\n");
    EXPECT_TRUE(advice->IsTellingWhereToBuild());
    EXPECT_TRUE(World().Screen().GetInChildren<TutorialWindow>());
    EXPECT_FALSE(hand.IsOpen()) << "nothing on the screen says that it must be put away";
}
