/*
 * Plays the title and what it leads to: its menus by pointer and keys, the battles behind them,
 * the choice between run and campaign, and the erasing of a slot. The tests write slots to disk
 * first, let a script go to the title, which reads them from there, and then check the scene, the
 * objects found by their path or the files. Hammered counts scene changes under a storm of input,
 * TwoWaysToPlay prepares slot 0 with a level and a run, and Eraser adds a second slot to see that
 * the right one is touched.
 */
#include "PlayedGame.h"

#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/gpu/RenderTexture.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/SaveFile.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPanel.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/slots/SlotRecovery.h"
#include "scenes/title/SavedModes.h"
#include "ui/battle/panels/BattleExit.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"

#include <set>

namespace
{
// Counts the object itself and everything below it, so one without children gives 1.
std::size_t CountObjects(const Object& object)
{
    std::size_t count = 1;
    for (std::size_t i = 0; i < object.ChildCount(); ++i)
        count += CountObjects(object.Child(i));
    return count;
}

struct Hammered : PlayedGame
{
    Hammered()
    {
        // Counts each scene that ends, also the one left by a script's "go to".
        World().SceneEnding.Add(&Listener, [this] { ++SceneChanges; });
    }

    // Now here, now there, as fast as clicks are taken.
    void Hammer(int click)
    {
        constexpr Vec2 Places[] = {{107, 224}, {107, 188}, {68, 116}, {145, 116}, {320, 180}};
        using Kind = InputEvent::Kind;
        // Goes round the five places: click 7 gives 7 % 5 = 2, which is {68, 116}.
        const Vec2 place = Places[static_cast<std::size_t>(click) % std::size(Places)];
        Input::Feed({.What = Kind::PointerMoved, .Position = place});
        // Two frames for each call: pointer and Escape go down together in the first and up
        // together in the second, so both ask for something at the same moment.
        for (const bool isDown : {true, false})
        {
            Input::Feed(
                {.What = isDown ? Kind::PointerPressed : Kind::PointerReleased, .Position = place});
            Input::Feed(
                {.What = isDown ? Kind::KeyPressed : Kind::KeyReleased, .Key = KeyCode::Escape});
            Frame();
        }
    }

    int SceneChanges = 0;
};
} // namespace

TEST_F(Hammered, ChangesTheSceneOnce)
{
    // The second text starts leaving the scene before the hammering begins; where it is empty, the
    // hammering itself has to do it.
    const std::pair<const char*, const char*> Clicks[] = {{"Splash", ""},
                                                          {"Credits", ""},
                                                          {"Title", "click Menu/Credits\n"},
                                                          {"Title", "click Menu/NewGame\n"}};
    for (const auto& [scene, click] : Clicks)
    {
        SCOPED_TRACE(scene + std::string(click));
        Play(std::string("go to ") + scene + "\nwait 0.5\n" + click);
        // Going to the scene has ended another one, which must not count.
        SceneChanges = 0;
        for (int click = 0; click < 100 && SceneChanges == 0; ++click)
            Hammer(click);
        EXPECT_EQ(SceneChanges, 1);
        // Two quiet seconds, in which a second change that was only put off would still come.
        Play("wait 2\n");
        EXPECT_EQ(SceneChanges, 1);
    }
}

// Behind the menu one small level follows the other.
TEST_F(PlayedGame, FightsTheTitlesBattlesWithoutTouchingASlot)
{
    // Gives the slot a file, so that there is something to compare at the end.
    UserProfile(0).Save();
    SaveFile::Flush();
    const std::string before = Files::Read(UserProfile::GetSavePath(0));
    Play("go to Title\n"
         "wait 4.5\n"); // until it opens, at the latest
    World().IsSeen = false;
    std::set<std::string> levels;
    for (int i = 0; i < 22; ++i)
    {
        // A set, so the 22 expected below means that no level came twice in 22 presses.
        levels.insert(Field::Instance()->GetFieldData().Title);
        EXPECT_GT(Units::EnemyCount(), 0) << Field::Instance()->GetFieldData().Title;
        Play("press Space\n"
             "wait 1\n");
    }
    EXPECT_EQ(levels.size(), 22u);
    SaveFile::Flush();
    EXPECT_EQ(Files::Read(UserProfile::GetSavePath(0)), before);
}

TEST_F(PlayedGame, ReachesAllOfTheTitleWithKeys)
{
    // Presses the key so many times and gathers the names of what has the focus after each press.
    // Moments without focus are left out; order and repetitions are lost, so a single step is what
    // tells where a key leads.
    const auto walk = [this](const char* key, int steps) {
        std::set<std::string> reached;
        for (int i = 0; i < steps; ++i)
        {
            Play(std::string("press ") + key + "\nwait 0.05\n");
            if (const UIItem* item = UIPanel::Current()->Focused())
                reached.insert(item->GetObject().Name());
        }
        return reached;
    };
    Play("go to Title\nwait 1\n");
    EXPECT_EQ(walk("Tab", 1), std::set<std::string>{"NewGame"}) << "there is nothing to go on with";
    // Goes on from NewGame, where the first Tab has led, and needs enough steps to get around to
    // Continue as well.
    const std::set<std::string> all = walk("Tab", 12);
    for (const char* name : {"Continue", "NewGame", "Options", "Credits", "Quit", "Row1", "Row5"})
        EXPECT_TRUE(all.contains(name)) << name;

    // Arrows go straight on.
    const UIPanel& panel = *UIPanel::Current();
    // Brings the focus to a known place first. The walk before has left something focused, which
    // this loop counts on.
    while (panel.Focused()->GetObject().Name() != "Options")
        walk("Tab", 1);
    // Each arrow starts where the last one ended, so the order of the pairs is part of the test:
    // Options, Row3, Row4, Quit, Credits and back to Options.
    for (const auto& [key, name] : {std::pair("RightArrow", "Row3"),
                                    {"DownArrow", "Row4"},
                                    {"LeftArrow", "Quit"},
                                    {"LeftArrow", "Credits"},
                                    {"UpArrow", "Options"}})
        EXPECT_EQ(walk(key, 1), std::set<std::string>{name}) << key;
}

TEST_F(PlayedGame, GoesOneWayBehindTheClosedDoor)
{
    UserProfile::Init();
    Play("go to Credits\n");
    SceneTransition::Transition(World(), "Title", "LoadingDoor");
    SceneTransition::Transition(World(), "GamePlay"); // is passed over
    Play("wait for scene Title\n"
         "wait 1\n");
    const Object* splinters = World().Find("InterfaceParticles");
    ASSERT_TRUE(splinters);
    EXPECT_EQ(splinters->Layer(), World().Find("LoadingDoor")->Layer()) << "they are seen";
    // Long enough for the second transition to show itself if it had only been queued, and for the
    // door to go.
    Play("wait 4\n");
    EXPECT_EQ(World().SceneName(), "Title");
    EXPECT_FALSE(World().Find("LoadingDoor"));
}

TEST_F(PlayedGame, LeavesNothingBehindInAHundredSceneChanges)
{
    DataManager::Init();
    const StageData& stage = *DataManager::GetStageData(GameConstants::Stage_L2);
    // Plays whole rounds from the title over the map into a battle and back, then counts the
    // objects under all three roots. Every round ends on the map, so the counts can be compared.
    const auto countAfter = [&](int rounds) {
        for (int i = 0; i < rounds; ++i)
        {
            SceneTransition::Transition(World(), "Title");
            Play("wait for scene Title\n");
            BattleRoad::GoToMap(World());
            Play("wait for scene WorldMap\n");
            BattleRoad::Enter(World(), stage);
            Play("wait for scene GamePlay\n"
                 "wait 0.1\n");
            BattleExit::ExitGame(World(), true);
            Play("wait 0.8\n");
            BattleExit::ExitGame(World(), false);
            Play("wait for scene WorldMap\n");
        }
        // Lets the last transition finish, whose objects would otherwise be counted.
        Play("wait 1\n");
        return CountObjects(World().Battle()) + CountObjects(World().Screen()) +
               CountObjects(World().Lasting());
    };
    // One round comes first, because what is made once and kept should not look like a leak; the
    // 19 after it must add nothing.
    const std::size_t first = countAfter(1);
    EXPECT_EQ(countAfter(19), first);
}

// Runs are played on a map of their own; the menus ask as soon as there is one.
struct TwoWaysToPlay : PlayedGame
{
    // The data has to be there before Save asks how much EXP a level needs.
    TwoWaysToPlay() { DataManager::Init(); }

    // Writes slot 0 with just the EXP that the level requires, the tutorial finished and the given
    // stages as its run; an empty list means that no run was played. The title reads the file,
    // hence the flush.
    static void Save(int level, std::vector<RoguelikeStageInfo> stages)
    {
        UserProfile slot(0);
        slot.Game.SetEXP(DataManager::CalcLevelRequiredEXP(level, 0));
        slot.Game.TutorialProgress = static_cast<int>(TutorialType::Count);
        slot.Stage.Run.StageInfos = std::move(stages);
        slot.Save();
        SaveFile::Flush();
    }
    static RoguelikeStageInfo Stage(int gems, bool isDefeated = false)
    {
        RoguelikeStageInfo stage;
        stage.Gem = gems;
        stage.IsDefeated = isDefeated;
        return stage;
    }
};

TEST_F(TwoWaysToPlay, GoesOnWithTheRunOrWithTheCampaign)
{
    // The two stages with gems are the ones won, and the 5 is not the length of this list, which
    // has four.
    Save(3, {Stage(1), Stage(2), Stage(0), Stage(0)});
    const std::string run = SavedModes(UserProfile::GetSavePath(0)).DescribeRun();
    EXPECT_NE(run.find("Stages won: 2/5"), std::string::npos) << run;
    // A kit reserved earlier must not turn the saved run into a new one; going on has to clear it.
    RoguelikeRun::ReserveNew("old", 3);
    Play("go to Title\n"
         "click Menu/Continue\n"
         "wait 1\n"
         "click Run/Use\n"
         "wait for scene WorldMapRoguelike\n"
         "wait 2\n");
    EXPECT_EQ(RoguelikeRun::ReservedKit(), "");

    Save(3, {Stage(1)});
    Play("go to Title\n"
         "click Menu/Continue\n"
         "wait 1\n"
         "click Campaign/Use\n"
         "wait for scene WorldMap\n");
}

// From the title's options, with the second slot chosen after the first one was played.
struct Eraser : TwoWaysToPlay
{
    // Indices count from 0, while the title counts from 1: the erased slot is Row2 and "Slot 2" on
    // the screen.
    static constexpr int Kept = 0, Erased = 1;

    static void Fill(int index, int level, bool hasWon)
    {
        UserProfile slot(index);
        slot.Game.SetEXP(DataManager::CalcLevelRequiredEXP(level, 0));
        slot.Game.TutorialProgress = static_cast<int>(TutorialType::Count);
        // The bool becomes the number of gems: 1 for a won stage, 0 for none.
        slot.Game.StageClearInfo[GameConstants::Stage_L1].Gem = hasWon;
        slot.Save();
        SaveFile::Flush();
    }
    // Gives -1 for a file that holds no sound game, which no expected level equals.
    static int LevelIn(const Files::Path& file)
    {
        const auto game = SlotRecovery::CheckFile(file);
        return game ? game->Level() : -1;
    }
    // Waits until the box has come and reads it without answering, so it can be asked twice for
    // the same box.
    std::string Question()
    {
        Play("wait 0.7\n");
        return World().Find("Box/Message")->GetComponent<TextMesh>()->Text();
    }
};

TEST_F(Eraser, TakesTheSlotThatIsChosenAndKeepsItsBackup)
{
    // Different levels, so that a mix-up of the two slots shows in the numbers.
    Fill(Kept, 15, true);
    Fill(Erased, 4, true);
    const Files::Path runs = UserStageProfile::GetRunLogPath(Erased);
    Files::Write(runs, "{}\n");
    Play("go to Title\n"
         "click Slots/Rows/Row2\n"
         "click Menu/Options\n"
         "wait 1\n"
         "click OptionsMenu/Contents/Tabs/Tab3\n"
         "wait 0.2\n"
         "click Gameplay/Reset\n");
    EXPECT_EQ(Question(), "Slot 2, level 4: erase all progress?");
    Play("click Box/Left\n");
    EXPECT_TRUE(Question().starts_with("Slot 2, level 4.")) << Question();
    Play("click Box/Left\n"
         "wait for scene GamePlay\n");
    UserProfile::Close();
    EXPECT_EQ(LevelIn(UserProfile::GetSavePath(Kept)), 15);
    EXPECT_EQ(LevelIn(UserProfile::GetSavePath(Erased)), 1);
    EXPECT_FALSE(RoguelikeRunLog::Text(runs)) << "they belong to the game that was erased";

    const Files::Path backup = UserProfile::GetBackUpSavePath(Erased);
    const Files::Path runsOfBackup = RoguelikeRunLog::PathBeside(backup);
    // The erased game lives on in the backup, and its runs have moved there with it.
    EXPECT_EQ(LevelIn(backup), 4);
    EXPECT_TRUE(RoguelikeRunLog::Text(runsOfBackup));
    {
        // The new game is opened with nothing won yet, and that must not cost the old one its
        // backup.
        UserProfile begun(Erased); // the next day
        EXPECT_EQ(LevelIn(backup), 4);
        begun.Game.StageClearInfo[GameConstants::Stage_L1].Gem = 1;
        begun.Save();
        SaveFile::Flush();
    }
    // Opening the slot is what renews the backup. Now that the new game has won a stage, it takes
    // the place of the old one, and the old runs go too.
    UserProfile won(Erased);
    EXPECT_EQ(LevelIn(backup), 1);
    EXPECT_FALSE(RoguelikeRunLog::Text(runsOfBackup));
}

TEST_F(Eraser, OpensTheSlotThatWasChosenWhateverKeysArePressedMeanwhile)
{
    // Only slot 0 is filled. Tab and the first Return choose to go on with it; the keys after that
    // would move to the rows of other slots if the title still listened.
    Fill(Kept, 15, true);
    Play("go to Title\n"
         "wait 1\n"
         "press Tab\n"
         "press Return\n"
         "press RightArrow\n"
         "press DownArrow\n"
         "press Return\n"
         "wait for scene WorldMap\n");
    EXPECT_EQ(UserProfile::Instance()->SlotIndex(), Kept);
}

TEST_F(PlayedGame, HearsNoKeysOfTheTitleWhileOneIsBound)
{
    Play("go to Title\n"
         "click Menu/Options\n"
         "wait 1\n"
         "click OptionsMenu/Contents/Tabs/Tab4\n"
         "click OptionsMenu/Contents/Control/Keys\n"
         "wait 1\n"
         "click KeySettingWindow/Contents/List/View/Rows/Zoom/First\n");
    // Noted while the window waits for a key, so the first P has to be taken as the new binding
    // and change nothing else.
    const bool isCoarse = OptionManager::PixelPerfectMode();
    Play("press P\n"
         "wait 0.1\n");
    EXPECT_EQ(OptionManager::PixelPerfectMode(), isCoarse);
    // Twice the 640 x 360 of the test in each direction, so 2 x 2 = 4 pixels for one.
    Screen::Size = {1280, 720}; // in which a base pixel has four
    const auto& picture = World().Find("BattleCamera")->GetComponent<Camera>()->Target();
    // One frame at the new size before the width is measured; otherwise the resizing could pass
    // for the work of the key.
    Frame();
    const int width = picture->Width();
    // Nothing is being bound any more, so the same key now acts: the picture changes, the saved
    // option does not.
    Play("press P\n"
         "wait 0.1\n");
    EXPECT_NE(picture->Width(), width);
    EXPECT_EQ(OptionManager::PixelPerfectMode(), isCoarse) << "that is for the options to say";
}

TEST_F(PlayedGame, BeginsInAnEmptySlotByReturn)
{
    // No slot was written and nothing focused, so Return alone has to start the game.
    Play("go to Title\n"
         "wait 1\n"
         "press Return\n"
         "wait for scene GamePlay\n");
}

TEST_F(TwoWaysToPlay, ForgetsALostRun)
{
    // A defeat ends the run although its first stage was won. With nothing to choose between,
    // Continue leads straight to the campaign's map.
    Save(3, {Stage(1), Stage(0, true)});
    EXPECT_EQ(SavedModes(UserProfile::GetSavePath(0)).DescribeRun(), "Nothing saved");
    Play("go to Title\n"
         "click Menu/Continue\n"
         "wait for scene WorldMap\n");
}

TEST_F(TwoWaysToPlay, AsksBeforeARunIsGivenUp)
{
    // Level 10 is the lowest at which runs are open. The one begun here has to be given up first,
    // which the click on Left confirms, before the kits appear.
    Save(10, {Stage(1)});
    Play("go to Title\n"
         "click Menu/NewGame\n"
         "wait 1\n"
         "click Run/Use\n"
         "wait 1\n"
         "click Left\n"
         "wait for KitSelectionWindow\n");
}

TEST_F(TwoWaysToPlay, TellsBeforeTheFirstRunWhatOpensTheOtherKits)
{
    // The empty list stands for someone without any run, so no question comes before the kits and
    // there is no history to open.
    Save(10, {});
    Play("go to Title\n"
         "click Menu/NewGame\n"
         "wait 1\n"
         "click Run/Use\n"
         "wait for KitSelectionWindow\n");
    const std::string contents = "KitSelectionWindow/Contents/";
    const Object* condition = World().Find(contents + "Kits/Kit2/Locked/Condition");
    ASSERT_TRUE(condition);
    EXPECT_EQ(condition->GetComponent<TextMesh>()->Text(), "Win a run");
    const Object* history = World().Find(contents + "History");
    ASSERT_TRUE(history);
    EXPECT_FALSE(history->GetComponent<UIButton>()->IsInteractable());
}

TEST_F(TwoWaysToPlay, KeepsRunsOpenForWhoeverHasAscendedAndDescendedAgain)
{
    Save(50, {});
    // Save has only written the file; Init opens the slot as the instance that Ascension is called
    // on.
    ASSERT_TRUE(UserProfile::Init());
    UserProfile::Instance()->Ascension(1);
    UserProfile::Instance()->Ascension(0);
    SaveFile::Flush();
    Play("go to Title\n"
         "click Menu/NewGame\n"
         "wait 1\n");
    const Object* card = World().Find("TitleNewGameSubMenu/Contents/Run/Use");
    ASSERT_TRUE(card);
    EXPECT_TRUE(card->GetComponent<UIButton>()->IsInteractable());
}

TEST_F(TwoWaysToPlay, KeepsRunsFromBeginners)
{
    // The two sides of the limit: level 9 is still shut out, level 10 is let in.
    for (const auto& [level, isOpen] : {std::pair(9, false), std::pair(10, true)})
    {
        Save(level, {});
        Play("go to Title\n"
             "click Menu/NewGame\n"
             "wait 1\n");
        const Object* card = World().Find("TitleNewGameSubMenu/Contents/Run/Use");
        ASSERT_TRUE(card);
        EXPECT_EQ(card->GetComponent<UIButton>()->IsInteractable(), isOpen) << level;
        EXPECT_EQ(World().Find("Menu/NewGame/New") != nullptr, isOpen) << "it tells of them";
    }
    // A lost run counts as tried too, so the mark on the menu goes.
    Save(10, {Stage(0, true)});
    Play("go to Title\n");
    EXPECT_FALSE(World().Find("Menu/NewGame/New")) << "which he has tried";

    // Clears the lost run from the slot again, so that only the log started below can take the
    // mark away.
    Save(10, {});
    UserProfile begun(0);
    begun.Stage.StartNewRoguelikeRunLog(); // a kit was chosen, and no stage yet
    begun.Save();
    SaveFile::Flush();
    Play("go to Title\n");
    EXPECT_FALSE(World().Find("Menu/NewGame/New"));
}
