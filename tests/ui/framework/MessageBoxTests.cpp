/*
 * Checks how message boxes queue up, how they are answered and when they vanish. The queue belongs
 * to MessageBox as a whole and not to a parent, so boxes on different objects wait for each other.
 * Ask makes a box whose answers are written into Heard, and Wait lets one finish popping in.
 */
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"

#include <gtest/gtest.h>

class MessageBoxes : public testing::Test
{
protected:
    // The real templates are needed, and their folders are set for all tests, so the destructor
    // takes them away again.
    MessageBoxes() { Template::SetFolders({Resources::Root() / "templates"}); }
    ~MessageBoxes() override { Template::SetFolders({}); }

    MessageBox& Ask(const std::string& question)
    {
        // The lambdas copy the question, as the answer comes after Ask has returned.
        return MessageBox::CreateMessageBox(
            question, TheWorld.Screen(), "yes", [=, this] { Heard += question + "-yes "; }, "no",
            [=, this] { Heard += question + "-no "; });
    }
    // 30 frames of 0.02 seconds, 0.6 in all, are enough for a box to pop in.
    void Wait(int frames = 30)
    {
        while (frames-- > 0)
            TheWorld.Frame(0.02);
    }

    std::string Heard;
    World TheWorld;
};

TEST_F(MessageBoxes, ComeOneAfterTheOther)
{
    MessageBox &first = Ask("first"), &second = Ask("second"), &third = Ask("third");
    EXPECT_FALSE(second.GetObject().IsActive());
    EXPECT_FALSE(second.TryHandleBack()); // it isn't there yet
    // The key is used up, so that nothing behind the box gets it, but no answer is chosen yet.
    EXPECT_TRUE(ControllerManager::TryHandleBack());
    EXPECT_EQ(Heard, ""); // while it pops in
    Wait();
    EXPECT_TRUE(ControllerManager::TryHandleBack()); // chooses the right button
    EXPECT_EQ(MessageBox::CurrentMessageBox(), &second);
    EXPECT_TRUE(second.IsAnimating());
    EXPECT_FALSE(third.GetObject().IsActive());
    // Answering by the buttons' methods works even while the box is still popping in, unlike the
    // back key.
    second.OnClickLeftButton();
    third.OnClickRightButton();
    EXPECT_EQ(Heard, "first-no second-yes third-no ");
    EXPECT_FALSE(MessageBox::CurrentMessageBox());
    (void)first;
}

// The box that an answer leads to goes before those that wait, and is alone.
TEST_F(MessageBoxes, AnAnswerMayAskAgain)
{
    MessageBox* again = nullptr;
    MessageBox& first = MessageBox::CreateMessageBox("first", TheWorld.Screen(), "OK",
                                                     [&] { again = &Ask("again"); });
    MessageBox& waiting = Ask("waiting");
    first.OnClickCenterButton();
    EXPECT_EQ(MessageBox::CurrentMessageBox(), again);
    EXPECT_FALSE(waiting.GetObject().IsActive());
    again->OnClickLeftButton();
    EXPECT_EQ(MessageBox::CurrentMessageBox(), &waiting);
    Ask("last");
    // With the queue cleared, answering "waiting" brings up nothing, though "last" was asked after
    // it.
    MessageBox::Clear();
    waiting.OnClickLeftButton();
    EXPECT_FALSE(MessageBox::CurrentMessageBox());
}

// Nobody could answer them any more, and no later one would ever be seen.
TEST_F(MessageBoxes, GoWithTheWindowTheyStandOn)
{
    Object &window = TheWorld.Screen().AddChild("window"), &hidden = window.AddChild("page");
    const auto askOn = [](Object& parent) {
        // A Ref turns empty when its box is gone, which a plain reference couldn't tell.
        return Ref<MessageBox>(&MessageBox::CreateMessageBox("?", parent, "OK", {}));
    };
    const Ref<MessageBox> first = askOn(window), second = askOn(window);
    MessageBox& other = Ask("other");
    // Takes away the box that shows and the one that waits, so the next on another parent comes
    // up.
    window.SetActive(false);
    EXPECT_FALSE(first);
    EXPECT_FALSE(second);
    EXPECT_EQ(MessageBox::CurrentMessageBox(), &other);
    other.OnClickLeftButton();
    // The page is still active itself, but its window is off, so the box could never be seen.
    askOn(hidden); // too late
    EXPECT_FALSE(MessageBox::CurrentMessageBox());

    const Ref<MessageBox> last = askOn(TheWorld.Screen());
    // Destroying the object without an answer must also free the place for the next box.
    last->GetObject().Destroy();
    MessageBox& again = Ask("again");
    EXPECT_EQ(MessageBox::CurrentMessageBox(), &again);
    again.OnClickLeftButton();
}
