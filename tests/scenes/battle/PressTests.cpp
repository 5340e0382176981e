/*
 * Sends single clicks and keys into a running battle with its windows, and checks that each has
 * one effect and no more. The constructor enters the battle with gems to spend, and the tests go
 * on from there. Much depends on the waits: some let a window finish opening or closing, while
 * others are so short that the next press falls into the middle of it.
 */
#include "../title/PlayedGame.h"

#include "battle/grid/Field.h"
#include "engine/ui/HitArea.h"
#include "profile/Belongings.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/menus/TrapOffers.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/ControllerManager.h"

// What one press does in a whole battle.
struct Presses : PlayedGame
{
    Presses()
    {
        UserProfile::Init();
        // Given before the scene is entered, for the tests that buy something in Mastery.
        UserProfile::Instance()->Campaign.Gems = 100;
        Play("go to GamePlay\n"
             "wait for LoadoutButton/Button\n"
             "wait until gone SceneTransition\n"
             "wait 1\n");
    }
    ~Presses() override { UserProfile::InitForTitle(); }

    void OpenMastery() // from the loadout, with its page of help for the first time
    {
        Play("click LoadoutButton/Button\n"
             "wait 0.7\n"
             "click Loadout/Contents/Mastery\n"
             "wait for TutorialWindow\n"
             "wait 1\n"
             "press Escape\n"
             "wait until gone TutorialWindow\n");
    }
    // Within one frame, as on a slow machine.
    void TapQuickly(Vec2 pixel)
    {
        // The move has a frame to itself, so that whatever lies under the pointer is known before
        // the press and the release arrive together.
        Input::Feed({InputEvent::Kind::PointerMoved, pixel});
        Frame();
        Input::Feed({InputEvent::Kind::PointerPressed, pixel});
        Input::Feed({InputEvent::Kind::PointerReleased, pixel});
        Frame();
    }
    // Some on which one can build.
    void PutGroundBelow(Vec2 pixel)
    {
        auto& view = *World().Find("Interface")->GetComponent<CameraManager>();
        const auto& deck = GameUIManager::Panel<UI_TrapSlot>()->Deck();
        for (const Tile* tile : Field::Instance()->Tiles())
            if (!TrapOffers::On(*tile, deck).empty())
            {
                // Moves the view by the distance from the tile to the pixel. The view may not get
                // that far, for instance at an edge, so the result is measured and the next tile
                // tried.
                view.Move(view.ScreenToField(pixel) - tile->Position());
                if (Distance(view.ScreenToField(pixel), tile->Position()) < 0.01f)
                    return;
            }
        // FAIL leaves only this method; the test that called it runs on.
        FAIL() << "there is none";
    }
};

// Three taps on one pixel: the first closes the box, the second comes while it vanishes and may
// not reach the ground, the third comes later and must. The last one proves that there was ground
// to hit all along.
TEST_F(Presses, GoThroughNothingThatTheyClose)
{
    MessageBox& question =
        MessageBox::CreateMessageBox("?", *World().Find("Interface"), "yes", {}, "no", {});
    Play("wait 0.5\n");
    // Kept as a value, since the button is gone when the later taps need its place.
    const Vec2 no = *question.GetObject().FindChild("Box/Right")->GetComponent<HitArea>()->Pixel();
    PutGroundBelow(no);
    TapQuickly(no);
    Play("wait 0.1\n");
    EXPECT_FALSE(ControllerManager::TopWindow());
    TapQuickly(no); // a double click
    Play("wait 0.5\n");
    EXPECT_TRUE(GameUIManager::Instance()->IsPlayerIdle());
    TapQuickly(no);
    Play("wait 0.5\n");
    EXPECT_FALSE(GameUIManager::Instance()->IsPlayerIdle()) << "there is something to hit";
}

// Mastery asks whether to keep what was bought; the last one comes while it closes.
TEST_F(Presses, OfTheBackKeyLeaveNoQuestionThatNobodySees)
{
    OpenMastery();
    Play("click MasterUpgradeWindow/Contents/Mastery/Traps/Trap1\n"
         "wait 0.5\n"
         "click MasterUpgradeWindow/Contents/Mastery/Traps/Trap1\n"
         "wait 0.5\n"
         "press Escape\n"
         "wait 0.5\n");
    ASSERT_TRUE(MessageBox::CurrentMessageBox());
    // The first Escape closes the question, and the second comes 0.05 seconds later, while Mastery
    // is still closing.
    Play("press Escape\n"
         "wait 0.05\n"
         "press Escape\n"
         "wait 1.5\n");
    EXPECT_FALSE(MessageBox::CurrentMessageBox());
    Play("click Loadout/Contents/Done\n"
         "wait 1\n"
         "press Escape\n"
         "wait 0.5\n"
         "click Pause/Contents/Quit\n"
         "wait 0.5\n");
    // Asking to quit needs a question of its own. One left over unseen would pass for the current
    // box, so IsOn is checked too.
    ASSERT_TRUE(MessageBox::CurrentMessageBox());
    EXPECT_TRUE(MessageBox::CurrentMessageBox()->IsOn());
}

// Who was beaten teaches his traps and tries again.
TEST_F(Presses, InMasteryLeaveTheLastSetup)
{
    // A reference, so that the last line sees the list as it is then. The level is copied as a
    // number, to be compared after the purchase.
    const auto& setup = UserProfile::StageProfile()->TrapInstallInfos;
    UserProfile::StageProfile()->TrapInstallInfos = {{.Type = TrapType::Dart, .Row = 1, .Col = 2}};
    const int level = UserProfile::UpgradeProfile()->GetUpgradeLevel(TrapType::Dart);
    OpenMastery();
    Play("click MasterUpgradeWindow/Contents/Mastery/Traps/Trap1\n"
         "wait 0.5\n"
         "click MasterUpgradeWindow/Contents/Mastery/Traps/Trap1\n"
         "wait 0.5\n"
         "click MasterUpgradeWindow/Contents/Mastery/Done\n"
         "wait 1.5\n");
    EXPECT_GT(UserProfile::UpgradeProfile()->GetUpgradeLevel(TrapType::Dart), level);
    EXPECT_FALSE(setup.empty());
}

// Mastery is clicked 0.1 seconds after the loadout began to open, where OpenMastery waits 0.7. If
// that click were kept for later, Mastery would be on top after Done.
TEST_F(Presses, WhileAWindowOpensAreForgottenWhenItCloses)
{
    Play("click LoadoutButton/Button\n"
         "wait 0.1\n"
         "click Loadout/Contents/Mastery\n"
         "wait 1\n"
         "click Loadout/Contents/Done\n"
         "wait 1\n");
    EXPECT_FALSE(ControllerManager::TopWindow());
}
