/*
 * Checks how a UIWindow opens, closes and shares the back key and the pointer with others.
 * HearingWindow notes each stage it passes in Heard, so a test can compare the whole course as one
 * string. The fixture makes such windows from one template, with contents that scale and a cover
 * as large as the screen. Its Frame moves Input and the world but leaves out UIPointer, so most
 * tests click an item directly, and only one lets the pointer find its target.
 */
#include "engine/core/Missing.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/render/SortingGroup.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/ControllerManager.h"

#include <gtest/gtest.h>

// Writes down what it hears.
class HearingWindow : public UIWindow
{
public:
    // Passes on to the base, so that the template can set the contents, the cover and the
    // transition.
    static void Describe(Fields& field) { UIWindow::Describe(field); }
    std::string Heard;

protected:
    void OnInitialize(bool isFirstTime) override { Heard += isFirstTime ? "first " : "again "; }
    void OnShowStarted() override { Heard += "shows "; }
    // Tells a window that has swung open from one that was shown without a transition.
    void OnShowFinished() override { Heard += IsAnimating() ? "shown " : "shown at once "; }
    void OnHideStarted() override { Heard += "hides "; }
    // A window that finishes hiding must already count as invisible; "early" in the string would
    // show that it didn't.
    void OnHideFinished() override { Heard += IsWindowVisible() ? "early " : "hidden "; }
};
COMPONENT(HearingWindow);

class Windows : public testing::Test
{
protected:
    Windows()
    {
        Input::Reset();
        Screen::Size = {640, 360};
        Screen::SafeArea = {{0, 0}, {640, 360}};
        Template::Add("Small", R"({"active": false,
            "components": {"SortingGroup": {}, "UIPanel": {}, "HearingWindow": {
                "contents": "Contents", "blackCover": "Cover", "transition": "Scale"}},
            "children": {"Contents": {"at": [0, 20]},
                         "Cover": {"components": {"StretchedSprite": {"color": "#00000000"},
                                                  "UIItem": {}, "HitArea": {"size": [640, 360]}}}}})");
    }
    HearingWindow& Make() { return *Spawn<HearingWindow>("Small", TheWorld.Screen()); }
    // Without an argument the pointer leaves the window, so waiting never points at or presses
    // anything.
    void Frame(InputEvent event = {InputEvent::Kind::PointerLeft})
    {
        Input::Feed(event);
        Input::BeginFrame();
        TheWorld.Frame(0.02);
    }
    void Wait(int frames)
    {
        while (frames-- > 0)
            Frame();
    }
    static float Scale(const UIWindow& window)
    {
        return window.ContentsWindow()->GetTransform().LocalScale().X;
    }

    World TheWorld;
};

TEST_F(Windows, SwingATenthTooFarAndComeBackAlsoInAPause)
{
    // The world stands still, yet the window has to open and close, as menus are used in a pause.
    TheWorld.Speed = 0;
    HearingWindow& window = Make();
    window.ShowWindow();
    EXPECT_EQ(window.Heard, "first shows ");
    EXPECT_TRUE(window.IsAnimating());
    // Has no effect while the window is coming: the string below holds a single "hides", from the
    // later call.
    window.HideWindow(); // too early
    float widest = 0;
    // The limit of 30 frames keeps the loop from running for ever if the movement never ends.
    for (int i = 0; i < 30 && window.IsAnimating(); ++i)
    {
        widest = std::max(widest, Scale(window));
        Frame();
    }
    EXPECT_NEAR(widest, 1.1f, 1e-4f);
    EXPECT_NEAR(Scale(window), 1, 1e-4f);
    // The only renderer of the template is that of the cover, which starts out clear and darkens
    // to 0.6.
    const auto& cover = *window.GetObject().GetInChildren<Renderer>();
    EXPECT_NEAR(cover.Alpha(), 0.6f, 1e-4f);

    window.HideWindow();
    Wait(30);
    EXPECT_FALSE(window.IsWindowVisible());
    EXPECT_NEAR(cover.Alpha(), 0, 1e-4f);
    EXPECT_EQ(window.Heard, "first shows shown hides hidden ");
    window.Heard.clear();
    window.ShowWithoutTransition(true);
    EXPECT_EQ(window.Heard, "again shows shown at once ");
}

TEST_F(Windows, AWindowSwitchedOffByOthersCanBeShownAgain)
{
    HearingWindow& window = Make();
    window.ShowWindow();
    Frame();
    // Switches the object off without HideWindow, in the midst of opening. The window must not go
    // on believing that it is shown, or ShowWindow would do nothing.
    window.GetObject().SetActive(false);
    window.ShowWindow();
    EXPECT_TRUE(window.IsWindowVisible());
}

TEST_F(Windows, OneBackKeyClosesWhatIsOnTop)
{
    HearingWindow &below = Make(), &above = Make();
    above.ShowWithoutTransition();
    below.ShowWithoutTransition(); // made earlier, opened later
    const auto order = [](UIWindow& window) {
        return window.GetObject().GetComponent<SortingGroup>()->Order();
    };
    // The order follows the time of opening, not that of creation.
    EXPECT_GT(order(below), order(above));
    EXPECT_EQ(ControllerManager::TopWindow(), &below);

    InputEvent escape{InputEvent::Kind::KeyPressed};
    escape.Key = KeyCode::Escape;
    Frame(escape);
    EXPECT_TRUE(BackNavigationInput::TryConsumePressedThisFrame());
    // One press can be taken once only, so two listeners in the same frame don't both act on it.
    EXPECT_FALSE(BackNavigationInput::TryConsumePressedThisFrame());
    EXPECT_TRUE(ControllerManager::TryHandleBack());
    EXPECT_FALSE(below.IsWindowVisible());
    EXPECT_EQ(ControllerManager::TopWindow(), &above);
    EXPECT_TRUE(ControllerManager::TryHandleBack());
    // With both windows closed nobody takes the key, and the caller may use it otherwise.
    EXPECT_FALSE(ControllerManager::TryHandleBack());
}

TEST_F(Windows, HearNoBackKeyWhileTheyMove)
{
    HearingWindow &below = Make(), &above = Make();
    below.ShowWithoutTransition();
    above.ShowWindow();
    // The moving window uses the key up without obeying it, so it doesn't fall through to the one
    // below.
    EXPECT_TRUE(ControllerManager::TryHandleBack());
    Wait(30);
    EXPECT_TRUE(ControllerManager::TryHandleBack());
    Wait(1);
    // By now the upper window is on its way out. Were the key passed on here, a double press would
    // close both.
    EXPECT_TRUE(ControllerManager::TryHandleBack());
    Wait(30);
    EXPECT_FALSE(above.IsWindowVisible());
    EXPECT_TRUE(below.IsWindowVisible());
}

TEST_F(Windows, NothingOnThemIsPressedWhileTheyMove)
{
    HearingWindow& window = Make();
    window.ShowWindow();
    int clicks = 0;
    auto& item = *window.GetObject().GetInChildren<UIItem>();
    item.Clicked.Add(&window, [&] { ++clicks; });
    // Gives the clicks since the last time and sets the count back to zero.
    const auto click = [&] { return item.Click(), std::exchange(clicks, 0); };
    EXPECT_EQ(click(), 0);
    Wait(30);
    EXPECT_EQ(click(), 1);
    window.HideWindow();
    Frame();
    EXPECT_EQ(click(), 0);
    // The hiding never gets to its end here, and still the items must listen again once the window
    // is shown.
    window.GetObject().SetActive(false); // by others, in the midst of it
    window.ShowWithoutTransition();
    EXPECT_EQ(click(), 1);
}

TEST_F(Windows, MakeWayForWhatIsPressedBesideThemWhileTheyLeave)
{
    // Here the pointer itself has to find what lies under it, so there is a camera, and opensAt
    // calls UIPointer::Update.
    TheWorld.Lasting().AddChild("camera").Add<Camera>();
    Template::Add("Door", R"({"components": {"UIItem": {}, "HitArea": {"size": [640, 360]}}})");
    // Fills the screen behind the window, so whatever the window lets through lands on it.
    UIItem& door = *Spawn<UIItem>("Door", TheWorld.Screen());
    HearingWindow& window = Make();
    const auto opensAt = [&](float x) {
        Input::Feed({InputEvent::Kind::PointerPressed, {x, 100}});
        Input::BeginFrame();
        UIPointer::Update(TheWorld);
        // Read before the release, which would end the press.
        const bool isPressed = door.IsPressed();
        Frame({InputEvent::Kind::PointerReleased, {x, 100}});
        UIPointer::Update(TheWorld);
        return isPressed;
    };
    window.ShowWindow();
    EXPECT_FALSE(opensAt(100)) << "while it comes";
    Wait(30);
    EXPECT_FALSE(opensAt(100)) << "while it is open";
    window.HideWindow();
    Wait(5);
    EXPECT_FALSE(opensAt(100)) << "a second click where the first one was";
    EXPECT_TRUE(window.IsWindowVisible());
    // 100 pixels from the earlier clicks, this press is meant for the door. It gets through and
    // ends the hiding at once, with "hidden" still being heard.
    EXPECT_TRUE(opensAt(200));
    EXPECT_FALSE(window.IsWindowVisible());
    EXPECT_EQ(window.Heard, "first shows shown hides hidden ");
    window.ShowWindow();
    EXPECT_FALSE(opensAt(300)) << "it comes again";
    EXPECT_TRUE(window.IsWindowVisible());
}

TEST_F(Windows, AClickBesideThemClosesUnlessItIsAtTheScreensEdge)
{
    HearingWindow& window = Make();
    window.ShowWithoutTransition();
    UIItem& cover = *window.GetObject().GetInChildren<UIItem>();
    const auto releaseAt = [&](float x) {
        Frame({InputEvent::Kind::PointerPressed, {x, 100}});
        Frame({InputEvent::Kind::PointerReleased, {x, 100}});
        // The click itself carries no place, so where the pointer was has to come from Input.
        cover.Click();
        return window.IsWindowVisible();
    };
    // The edge is 40 pixels wide: 39 lies within it on the left, and 600 = 640 - 40 on the right.
    // 40 is the first place that closes, so it is tried last.
    EXPECT_TRUE(releaseAt(39));
    EXPECT_TRUE(releaseAt(600));
    EXPECT_FALSE(releaseAt(40));
}

// Where frames take long, a click is over within one.
TEST_F(Windows, AQuickClickBesideThemClosesAsWell)
{
    UIWindow& window = Make();
    window.ShowWithoutTransition();
    // Both events are fed before the same BeginFrame, so the button is already up again when the
    // cover is clicked.
    Input::Feed({InputEvent::Kind::PointerPressed, {100, 100}});
    Frame({InputEvent::Kind::PointerReleased, {100, 100}});
    window.GetObject().GetInChildren<UIItem>()->Click();
    EXPECT_FALSE(window.IsWindowVisible());
}
