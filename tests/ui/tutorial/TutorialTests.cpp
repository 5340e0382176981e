/*
 * Runs lessons in a battle's world and checks which step is shown, what the profile keeps and what
 * the player may do meanwhile. A test opens a TutorialManager, forces a step and then hides, skips
 * or finishes it; the manager goes on to the next step and tells StepShown, whose listeners may
 * give the step its target and its end through SetUp. Progress lies in a global profile, so the
 * fixture sets that up anew before and after a test.
 */
#include "../../battle/BattleFixture.h"
#include "../../data/TablesInUse.h"

#include "data/texts/TextManager.h"
#include "engine/core/Missing.h"
#include "engine/render/Camera.h"
#include "engine/render/SortingGroup.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/tutorial/ProtipWindow.h"
#include "ui/tutorial/ScreenPlaces.h"
#include "ui/tutorial/TutorialManager.h"
#include "ui/tutorial/TutorialWindow.h"

#include <gtest/gtest.h>

using enum TutorialType;

namespace
{
// A scene that teaches, with a player of the first day.
struct Lessons : testing::Test
{
    Lessons() : Battle(std::vector<std::string>{"A000 9"}) { UserProfile::InitForTitle(); }
    ~Lessons() override { UserProfile::InitForTitle(); }

    TutorialManager& Open()
    {
        return Battle.TheWorld.Screen().AddChild("Tutorial").Add<TutorialManager>();
    }
    UserGameProfile& Player() { return UserProfile::Instance()->Game; }

    BattleFixture Battle;
};
} // namespace

TEST_F(Lessons, FollowEachOtherStepByStep)
{
    TutorialManager& lesson = Open();
    std::vector<TutorialType> shown;
    lesson.StepShown.Add(&lesson, [&](TutorialType step) { shown.push_back(step); });
    lesson.ShowTutorial(LoadOutOpen);
    EXPECT_TRUE(shown.empty()) << "it isn't its turn";
    lesson.ForceShowTutorial(BuildTrapWall);
    EXPECT_FALSE(lesson.HideTutorial(BuildTrapFloor)) << "it isn't on the screen";
    // Hiding the step on the screen shows the next one within this call; no frame has to pass.
    EXPECT_TRUE(lesson.HideTutorial(BuildTrapWall));
    EXPECT_EQ(shown, (std::vector{BuildTrapWall, FocusFloor}));
}

TEST_F(Lessons, KeepOnlyTheirEnds)
{
    TutorialManager& lesson = Open();
    lesson.ForceShowTutorial(BuildTrapFloor);
    lesson.HideTutorial(BuildTrapFloor);
    // BuildTrapFloor leads on to Start, the end of this affair. Progress is written at that end,
    // so a step in the middle leaves it at 0.
    EXPECT_EQ(Player().TutorialProgress, 0);
    lesson.HideTutorial(TutorialType::Start);
    EXPECT_EQ(Player().TutorialProgress, static_cast<int>(TutorialType::Start));
    EXPECT_EQ(lesson.ShownStep(), None) << "the next one is taught elsewhere";
}

TEST_F(Lessons, SkipToTheEndOfTheirOwnAffair)
{
    // From a step to the progress that skipping it leaves: the last step of its own affair, which
    // for TrapUpgrade is itself. One manager takes the three in turn, so a skip has to leave it
    // ready for the next.
    const std::pair<TutorialType, TutorialType> skips[] = {{LoadOutOpen, TutorialType::Start},
                                                           {RouteQuestion, RouteChanged},
                                                           {TrapUpgrade, TrapUpgrade}};
    TutorialManager& lesson = Open();
    for (const auto& [from, to] : skips)
    {
        lesson.ForceShowTutorial(from);
        lesson.SkipTutorial();
        EXPECT_EQ(Player().TutorialProgress, static_cast<int>(to));
        EXPECT_FALSE(TutorialManager::IsWatchingTutorial());
    }
}

TEST_F(Lessons, LeaveTheirQuestionOnTopUntilItIsAnswered)
{
    TutorialManager& lesson = Open();
    // The predicate says when a step is done: at once for FocusWall and BuildTrapWall, never for
    // another. It copies step, since it is called after this listener has returned.
    lesson.StepShown.Add(&lesson, [&](TutorialType step) {
        lesson.SetUp({{}, [=] { return step == FocusWall || step == BuildTrapWall; }});
    });
    lesson.ForceShowTutorial(FocusWall);
    lesson.CheckSkipTutorial();
    MessageBox& question = *MessageBox::CurrentMessageBox();
    Battle.Wait(0.5f);
    EXPECT_EQ(lesson.ShownStep(), FocusWall) << "though its time is over";

    const auto orderOf = [](const Component& one) {
        return one.GetObject().GetComponent<SortingGroup>()->Order();
    };
    lesson.ForceShowTutorial(BuildTrapWall);
    EXPECT_GT(orderOf(question),
              orderOf(*Battle.TheWorld.Screen().GetInChildren<TutorialHighlight>()));
    EXPECT_EQ(ControllerManager::TopWindow(), &question) << "it has the keys as well";
    // The right button goes on with the lesson: BuildTrapWall, done already, gives way to
    // FocusFloor, and nothing is skipped. The box may be gone afterwards, so question isn't used
    // again.
    question.OnClickRightButton();
    Battle.Wait(0.1f);
    EXPECT_EQ(lesson.ShownStep(), FocusFloor);
}

TEST_F(Lessons, LeaveNothingToTheNextScene)
{
    TutorialManager& lesson = Open();
    lesson.ForceShowTutorial(BuildTrapWall);
    EXPECT_TRUE(TutorialManager::IsWatchingTutorial());
    lesson.GetObject().Destroy();
    // These answers are static and outlive the manager, so its end has to take back the shown
    // step, the gates and the cursor. The reference lesson is dead from here on.
    EXPECT_FALSE(TutorialManager::IsWatchingTutorial());
    EXPECT_TRUE(TutorialManager::IsAllowed(TrapType::Spike));
    EXPECT_EQ(TutorialManager::TutorialCursor(), None);
}

TEST_F(Lessons, AreNotForRuns)
{
    // Set before the manager is opened. Even a forced step is then refused, and the cursor stands
    // at Count instead of None.
    UserProfile::Instance()->Stage.Run.IsOn = true;
    TutorialManager& lesson = Open();
    lesson.ForceShowTutorial(BuildTrapWall);
    EXPECT_EQ(TutorialManager::TutorialCursor(), Count);
    EXPECT_FALSE(TutorialManager::IsWatchingTutorial());
}

TEST_F(Lessons, GoOnWhenAPageIsRead)
{
    TutorialManager& lesson = Open();
    lesson.ForceShowTutorial(BuildBarricade);
    lesson.SetUp({.Gates = {.AllowedTrapType = TrapType::Barricade}});
    EXPECT_TRUE(lesson.ShowTutorial(StandaloneTutorialType::BarricadeBlocking));
    // While the page is open, even the trap that the step's gates allow is refused; closing it
    // brings the gates back, and the step goes on.
    EXPECT_FALSE(TutorialManager::IsAllowed(TrapType::Barricade)) << "one reads";
    Battle.Wait(1);
    Battle.TheWorld.Screen().GetInChildren<TutorialWindow>()->HideWindow();
    Battle.Wait(1);
    EXPECT_TRUE(TutorialManager::IsAllowed(TrapType::Barricade));
    EXPECT_EQ(lesson.ShownStep(), BuildBarricade);
    EXPECT_FALSE(lesson.ShowTutorial(StandaloneTutorialType::BarricadeBlocking))
        << "once is enough";
}

TEST_F(Lessons, EndAlsoWhileAPageIsRead)
{
    TutorialManager& lesson = Open();
    lesson.ForceShowTutorial(TrapUpgrade);
    EXPECT_TRUE(lesson.ShowTutorial(StandaloneTutorialType::TrapMastery));
    // The step ends below the open page, yet the lesson counts as watched until the page is closed
    // as well.
    lesson.HideTutorial(TrapUpgrade);
    Battle.Wait(1);
    EXPECT_TRUE(TutorialManager::IsWatchingTutorial()) << "one still reads";
    Battle.TheWorld.Screen().GetInChildren<TutorialWindow>()->HideWindow();
    Battle.Wait(1);
    EXPECT_FALSE(TutorialManager::IsWatchingTutorial());
    EXPECT_EQ(lesson.ShownStep(), None);
}

// A map shows its towers through a camera of its own.
TEST_F(Lessons, PointAtWhatAnyCameraShowsUntilItIsDone)
{
    Template::Add("MapEye", R"({"components": {"Camera": {"sees": [6], "baseSize": [320, 180]}}})");
    Template::Add("ScreenEye", R"({"components": {"Camera": {"hides": [6], "order": 1}}})");
    Template::Add("Tower", R"({"layer": 6, "components": {"HitArea": {"size": [20, 20]}}})");
    World& world = Battle.TheWorld;
    Spawn<Camera>("MapEye", world.Screen());
    Spawn<Camera>("ScreenEye", world.Screen());
    const Object& tower = SpawnAt<HitArea>("Tower", {0.5f, 0}, world.Screen())->GetObject();
    const auto places = ScreenPlaces::Of(&tower);
    // There are two cameras, but one hides layer 6, so a single place is left. The tower at 0.5 on
    // the map is seen at 1. The check also guards the [0] below.
    ASSERT_EQ(places.Lit.size(), 1u);
    EXPECT_NEAR(places.Lit[0].Centre().X, 1, 0.01f) << "it is seen twice as large";

    TutorialManager& lesson = Open();
    bool isClicked = false;
    lesson.StepShown.Add(&lesson, [&](TutorialType) {
        lesson.SetUp(
            {{.Find = [&] { return ScreenPlaces::Of(&tower); }}, [&] { return isClicked; }});
    });
    lesson.ForceShowTutorial(ClickStage);
    Battle.Wait(0.1f);
    EXPECT_TRUE(world.Screen().GetInChildren<TutorialHighlight>());
    EXPECT_EQ(lesson.ShownStep(), ClickStage);
    isClicked = true;
    Battle.Wait(0.1f);
    EXPECT_EQ(lesson.ShownStep(), None);
    EXPECT_FALSE(world.Screen().GetInChildren<TutorialHighlight>());
}

TEST(Tips, TurnThePageWhenItIsFull)
{
    const auto fits = [](const std::string& page) { return page.size() <= 8; };
    using Texts = std::vector<std::string>;
    // "one" and "two" with the blank line between them have 3 + 2 + 3 = 8 characters, just what
    // fits. A text that is too long by itself gets a page of its own, neither cut nor left out.
    EXPECT_EQ(ProtipWindow::Pages({"one", "two", "three"}, fits), (Texts{"one\n\ntwo", "three"}));
    EXPECT_EQ(ProtipWindow::Pages({"one", "much too long", "two"}, fits),
              (Texts{"one", "much too long", "two"}));
    EXPECT_TRUE(ProtipWindow::Pages({}, fits).empty());
}

// Of memoirs, too, whose titles are the longest.
TEST_F(Lessons, HavePagesWithRoomForTheirTitles)
{
    // The notes are shared by the whole program, so those of earlier tests have to go first.
    Missing::Forget();
    for (const LanguageType language : TextManager::AvailableLanguageList())
    {
        TextManager::SetLanguage(language);
        for (const StandaloneTutorialType type : ValuesOf<StandaloneTutorialType>())
        {
            auto& page = *Spawn<TutorialWindow>("TutorialWindow", Battle.TheWorld.Screen(), type);
            page.ShowWindow();
            // No frame runs here, so the texts are laid out by hand; a text that is cramped leaves
            // a note in Missing.
            for (TextMesh* text : page.GetObject().GetAllInChildren<TextMesh>())
                text->Layout();
            page.GetObject().Destroy();
        }
    }
    // The language is global as well and mustn't stay at the last one tried.
    TextManager::SetLanguage(LanguageType::English);
    std::vector<std::string> cramped = Missing::All();
    std::erase_if(cramped, [](const auto& thing) { return !thing.starts_with("room for"); });
    EXPECT_EQ(cramped, std::vector<std::string>());
}
