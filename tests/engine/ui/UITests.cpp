/*
 * Drives the interface by pointer, wheel and keys, and checks what items, lists, tabs, panels and
 * anchors make of it. A test places items in a world, feeds events in frames, and compares the
 * focus, the values or the line of text into which the items write what they hear. A frame runs in
 * one order: events are fed, input turns to the new frame, the pointer is updated, and only then
 * the world goes on. Places are in units of the world, one of which is 100 in templates.
 */
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/ClipArea.h"
#include "engine/render/Screen.h"
#include "engine/render/SortingGroup.h"
#include "engine/render/TextureRenderer.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIAnchor.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIPointer.h"
#include "engine/ui/UIScrollArea.h"
#include "engine/ui/UIScrollBar.h"
#include "engine/ui/UITabs.h"

#include <gtest/gtest.h>

#include <array>

using Kind = InputEvent::Kind;

class Interface : public testing::Test
{
protected:
    // Screen size and input state are static and outlive a test, so they are set anew for each
    // one.
    Interface() : Eye(TheWorld.Lasting().AddChild("camera").Add<Camera>())
    {
        Input::Reset();
        Screen::Size = {640, 360};
    }

    Object& AddSquare(Vec2 place, float size, Object* parent = nullptr)
    {
        Object& object = (parent ? *parent : TheWorld.Screen()).AddChild("");
        object.GetTransform().SetLocalPosition(place);
        auto& square = object.Add<TextureRenderer>();
        square.SetTexture(std::make_shared<Texture>(Pixels(1, 1)));
        square.SetSize({size, size});
        return object;
    }

    // A square that can be pointed at; what it hears is written into Heard.
    template <class Item = UIItem>
    Item& AddItem(std::string name, Vec2 place, float size = 0.4f, Object* parent = nullptr)
    {
        Object& object = AddSquare(place, size, parent);
        object.SetName(name);
        object.Add<HitArea>();
        Item& item = object.Add<Item>();
        const auto tell = [&](Event<>& event, std::string what) {
            event.Add(&item, [this, name, what] { Heard += name + what + " "; });
        };
        tell(item.Pressed, "-press");
        tell(item.ReleasedOver, "-up");
        tell(item.Clicked, "-click");
        tell(item.Released, "-release");
        tell(item.HoverBegan, "-in");
        tell(item.HoverEnded, "-out");
        return item;
    }

    // Feeds all events before the frame begins, so that several can fall into one frame; at 0.02 s
    // a frame, 50 of them are a second.
    void Frame(std::initializer_list<InputEvent> events = {}, double seconds = 0.02)
    {
        for (const InputEvent& event : events)
            Input::Feed(event);
        Input::BeginFrame();
        UIPointer::Update(TheWorld);
        TheWorld.Frame(seconds);
    }
    InputEvent At(Kind kind, Vec2 place) { return {kind, Eye.WorldToScreen(place)}; }
    void Click(Vec2 place)
    {
        Frame({At(Kind::PointerPressed, place)});
        Frame({At(Kind::PointerReleased, place)});
    }
    std::string TakeHeard() { return std::exchange(Heard, {}); }

    std::string Heard; // also while the world ends
    // Has to stand before Eye, whose initialiser adds a camera to it: members are built in the
    // order they are declared.
    World TheWorld;
    Camera& Eye;
};

TEST_F(Interface, AClickIsAPressAndAReleaseOverTheSameItem)
{
    AddItem("a", {});
    AddItem("b", {1, 0});
    Click({});
    EXPECT_EQ(TakeHeard(), "a-in a-press a-up a-click a-release ");
    Frame({At(Kind::PointerPressed, {})});
    Frame({At(Kind::PointerMoved, {1, 0})});
    Frame({At(Kind::PointerReleased, {1, 0})});
    // The release is over b, yet a hears it, without -up and -click as the pointer has left a. b
    // is hovered only once a is let go.
    EXPECT_EQ(TakeHeard(), "a-press a-out a-release b-in ");
    Frame({At(Kind::PointerPressed, {1, 0}), At(Kind::PointerReleased, {1, 0})}); // at once
    Frame();
    EXPECT_EQ(TakeHeard(), "b-press b-up b-click b-release ");
}

TEST_F(Interface, ADoubleClickMeansOnlyWhatItsFirstHalfHasMet)
{
    UIItem& a = AddItem("a", {});
    Click({});
    Click({});
    EXPECT_EQ(TakeHeard(), "a-in a-press a-up a-click a-release a-press a-up a-click a-release ");
    // From now on a click on a lays b over it, with order 3 so that b is on top. The second half
    // of the double click then falls on b, which hasn't met the first half and must not be
    // pressed.
    a.Clicked.Add(&a,
                  [this] { AddItem("b", {}).GetObject().GetComponent<Renderer>()->SetOrder(3); });
    Click({});
    Click({});
    EXPECT_EQ(Heard.find("b-press"), Heard.npos) << "it opened under the hand";
    // 20 frames are 0.4 s, after which a click on b counts as one of its own; b-in has been heard
    // by then and is thrown away.
    for (int i = 0; i < 20; ++i)
        Frame();
    TakeHeard();
    Click({});
    EXPECT_EQ(TakeHeard(), "b-press b-up b-click b-release ");
}

TEST_F(Interface, WhatIsSeenOnTopTakesThePointer)
{
    auto& a = AddItem("a", {});
    auto& b = AddItem("b", {0.1f, 0});
    const auto top = [&](Vec2 place) {
        const HitArea* area = UIPointer::TopmostAt(TheWorld, Eye.WorldToScreen(place));
        return area ? area->GetObject().Name() : "";
    };
    // The origin is in both squares, as b reaches from -0.1 to 0.3. At equal order and depth the
    // later one lies on top. The steps below then beat one another in turn: a smaller depth, a
    // higher order on the renderer, a higher order on a group.
    EXPECT_EQ(top({}), "b");
    a.GetTransform().SetLocalDepth(-0.1f);
    EXPECT_EQ(top({}), "a");
    b.GetObject().GetComponent<Renderer>()->SetOrder(3);
    EXPECT_EQ(top({}), "b");
    a.GetObject().Add<SortingGroup>().SetOrder(5);
    EXPECT_EQ(top({}), "a");
    a.GetObject().GetComponent<Renderer>()->SetEnabled(false); // its area blocks all the same
    EXPECT_EQ(top({}), "a");
    a.GetObject().GetComponent<HitArea>()->SetEnabled(false);
    EXPECT_EQ(top({}), "b");
    EXPECT_EQ(top({2, 1}), "");
}

TEST_F(Interface, AreasWithoutItemsHideWhatLiesBehindButForTheirHoles)
{
    AddItem("a", {});
    Object& cover = AddSquare({}, 3);
    cover.Add<HitArea>();
    Click({});
    EXPECT_EQ(TakeHeard(), "");
    EXPECT_TRUE(UIPointer::IsOverInterface());
    // The hole reaches 0.25 to each side, so the click in the middle goes through to a.
    cover.GetComponent<HitArea>()->SetHoles({Rect::Around({}, {0.5f, 0.5f})});
    Click({});
    EXPECT_NE(TakeHeard().find("a-click"), std::string::npos);
}

TEST_F(Interface, WhatIsCutOffCantBePointedAt)
{
    Object& list = TheWorld.Screen().AddChild("list");
    // The clip area ends at 0.5 and the item spans 0.3 to 0.7. So 0.6 is on the item but cut off,
    // while 0.4 is on both.
    list.Add<ClipArea>().SetArea(Rect::Around({}, {1, 1}));
    AddItem("a", {0.5f, 0}, 0.4f, &list);
    Click({0.6f, 0});
    EXPECT_EQ(TakeHeard(), "");
    Click({0.4f, 0});
    EXPECT_NE(TakeHeard(), "");
}

TEST_F(Interface, AnItemMayEndItselfWhenItIsClicked)
{
    auto& a = AddItem("a", {});
    // Destroying the object in the midst of its click cuts the row of events short: -release no
    // longer comes, but -out does, so the -in still gets its counterpart.
    a.Clicked.Add(&a, [&] { a.GetObject().Destroy(); });
    AddItem("b", {}).GetTransform().SetLocalDepth(1);
    Click({});
    EXPECT_EQ(TakeHeard(), "a-in a-press a-up a-click a-out ");
    Frame();
    EXPECT_EQ(TakeHeard(), "b-in ");
}

TEST_F(Interface, HeldButtonsRepeatFasterAndFaster)
{
    Template::Add("Plus", R"({"components": {"UIButton": {"repeats": true},
                                             "HitArea": {"size": [40, 40]}}})");
    auto& plus = *Spawn<UIButton>("Plus", TheWorld.Screen());
    int clicks = 0;
    plus.Clicked.Add(&plus, [&] { ++clicks; });
    Frame({At(Kind::PointerPressed, {})});
    EXPECT_EQ(clicks, 1);
    // A repeating button clicks on the press itself. With that frame, 24 more make 0.5 s at 0.02 s
    // each, which isn't yet enough for the second click; two more frames go past it.
    for (int frame = 0; frame < 24; ++frame)
        Frame();
    EXPECT_EQ(clicks, 1);
    for (int frame = 0; frame < 2; ++frame)
        Frame();
    EXPECT_EQ(clicks, 2); // after half a second
    // In 5 s a steady beat of half a second would give about 10 clicks; more than 30 show that the
    // pauses grow shorter.
    for (int frame = 0; frame < 50 * 5; ++frame)
        Frame();
    EXPECT_GT(clicks, 30);
    const int before = clicks;
    Frame({At(Kind::PointerReleased, {})});
    for (int frame = 0; frame < 50; ++frame)
        Frame();
    EXPECT_EQ(clicks, before);

    Frame({At(Kind::PointerPressed, {}), At(Kind::PointerReleased, {})}); // a quick tap
    EXPECT_EQ(clicks, before + 1);
    plus.Click(); // by a key
    Frame();
    EXPECT_EQ(clicks, before + 2);
}

TEST_F(Interface, AnItemThatIsOffHidesWhatLiesBehindAndHearsNothing)
{
    AddItem("a", {});
    // b lies on top. Switched off, it still takes the pointer from a but hears nothing, not even
    // -in; a button that just isn't interactable, in contrast, does hear the hover.
    AddItem("b", {}).SetEnabled(false);
    Click({});
    EXPECT_EQ(TakeHeard(), "");
}

TEST_F(Interface, TurningToAnotherWindowIsNoClick)
{
    AddItem("a", {});
    Frame({At(Kind::PointerPressed, {})});
    // Losing the focus lets a go with -release alone. The hover stays, as the next click begins
    // with -press and not with -in.
    Frame({{Kind::FocusLost}});
    EXPECT_EQ(TakeHeard(), "a-in a-press a-release ");
    Click({});
    EXPECT_EQ(TakeHeard(), "a-press a-up a-click a-release ");
}

TEST_F(Interface, WhatIsSwitchedOffAndOnAgainIsHoveredAnew)
{
    auto& a = AddItem("a", {});
    Frame({At(Kind::PointerMoved, {})});
    // Both switches fall between two frames. The item is under the pointer before and after, yet
    // it must hear -out and then a new -in.
    a.GetObject().SetActive(false);
    a.GetObject().SetActive(true);
    Frame();
    EXPECT_EQ(TakeHeard(), "a-in a-out a-in ");
}

TEST_F(Interface, AnErrorEndsTheClickAlone)
{
    // What the listener throws is caught and reported on the error stream, so that is captured
    // before the click; the item must not stay pressed after it.
    testing::internal::CaptureStderr();
    auto& a = AddItem("a", {});
    a.Clicked.Add(&a, [] { throw std::runtime_error("stuck"); });
    Click({});
    EXPECT_FALSE(a.IsPressed());
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "error: [UIPointer] what was pointed at ended by an error: stuck\n");
}

TEST_F(Interface, DisabledButtonsHearNoClicks)
{
    auto& a = AddItem<UIButton>("a", {});
    a.SetInteractable(false);
    Click({});
    a.Click();
    EXPECT_EQ(TakeHeard(), "a-in ");
    a.SetInteractable(true);
    a.Click();
    EXPECT_EQ(TakeHeard(), "a-press a-up a-click a-release ");
}

class Scrolling : public Interface
{
protected:
    // Content of 300 seen through 100 leaves a way of 200, or 2 units; Value() is the share of it
    // that has been scrolled. The rows begin at 0.5 and the row lies 0.5 below that, so it stands
    // at the origin. The bar's track of 80 runs from 0.4 down to -0.4, at 0.6 to the right.
    void SetUp() override
    {
        Template::Add("List", R"({
            "components": {"UIScrollArea": {"content": "Rows", "contentLength": 300,
                                            "visibleLength": 100, "scrollBar": "Bar"},
                           "HitArea": {"size": [100, 100]}},
            "children": {"Rows": {"at": [0, 50]},
                         "Bar": {"at": [60, 0], "components": {
                                    "UIScrollBar": {"vertical": true, "length": 80, "knob": "Knob"},
                                    "HitArea": {"size": [10, 100]}},
                                 "children": {"Knob": {}}}}})");
        List = Spawn<UIScrollArea>("List", TheWorld.Screen());
        Row = &AddItem("row", {0, -0.5f}, 0.4f, List->Content());
    }
    UIScrollArea* List = nullptr;
    UIItem* Row = nullptr;
};

TEST_F(Scrolling, DragsAreNoClicks)
{
    Frame({At(Kind::PointerPressed, {})});
    // After a move of just 0.01 the row stays pressed; 0.2 makes it a drag, which takes the press
    // from the row and scrolls by 0.2 of 2 units: 0.1.
    Frame({At(Kind::PointerMoved, {0, 0.01f})});
    EXPECT_TRUE(Row->IsPressed());
    Frame({At(Kind::PointerMoved, {0, 0.2f})});
    EXPECT_FALSE(Row->IsPressed());
    EXPECT_NEAR(List->Value(), 0.1f, 0.001f);
    EXPECT_EQ(TakeHeard().find("click"), std::string::npos);
    Frame({At(Kind::PointerReleased, {0, 0.2f})});
    const float thrown = List->Value();
    Frame();
    EXPECT_GT(List->Value(), thrown); // it glides on
    for (int frame = 0; frame < 500; ++frame)
        Frame();
    const float rest = List->Value();
    Frame();
    EXPECT_EQ(List->Value(), rest);
}

TEST_F(Scrolling, WheelBarAndContentAgree)
{
    int told = 0;
    List->Scrolled.Add(List, [&] { ++told; });
    auto& bar = *List->GetObject().GetInChildren<UIScrollBar>();
    InputEvent wheel{Kind::WheelTurned};
    wheel.Wheel = -1;
    Frame({At(Kind::PointerMoved, {}), wheel});
    EXPECT_NEAR(List->Value(), 0.13f, 0.001f);
    EXPECT_NEAR(bar.Value(), 0.13f, 0.001f);
    EXPECT_EQ(told, 1);
    Click({0.6f, -0.4f}); // the lower end of the track
    EXPECT_NEAR(List->Value(), 1, 0.001f);
    EXPECT_EQ(told, 2);
    List->SetValue(0.5f, Notify::No);
    EXPECT_EQ(told, 2);
    List->Content()->GetTransform().SetLocalPosition({0, 0.5f + 0.4f}); // moved by others
    EXPECT_NEAR(List->Value(), 0.2f, 0.001f);
    // 80 is less than the 100 that are seen, so nothing is left to scroll: the value is 0 and the
    // content goes back to its start.
    List->SetContentLength(80);
    EXPECT_EQ(List->Value(), 0);
    EXPECT_NEAR(List->Content()->GetTransform().LocalPosition().Y, 0.5f, 1e-5f);
}

// A list as the widget has it: a size, and rows that tell how long it is.
TEST_F(Interface, KeysShowWholeRowsOfAList)
{
    Template::Add("Rows", R"({
        "components": {"UIPanel": {}, "HitArea": {"size": [200, 110]},
                       "UIScrollArea": {"content": "View/Rows", "scrollBar": "Bar", "size": [200, 110]}},
        "children": {
            "Bar": {"components": {"UIScrollBar": {"vertical": true, "reachedByKeys": false},
                                   "HitArea": {"size": [10, 100]}}},
            "View": {"components": {"ClipArea": {}}, "children": {"Rows": {
                "components": {"UILayoutGroup": {"layout": "Vertical", "itemSize": [100, -40],
                                                 "itemSpacing": [0, -10]}},
                "children": {"Row": {"active": false, "components": {"UILayoutGroup": {}},
                    "children": {"Button": {"components": {
                        "UIButton": {}, "HitArea": {"size": [20, 10]}}}}}}}}}}})");
    auto& list = *Spawn<UIScrollArea>("Rows", TheWorld.Screen());
    auto& rows = *list.Content()->GetComponent<UILayoutGroup>();
    auto& bar = *list.GetObject().GetInChildren<UIScrollBar>(Object::Whose::All);
    // Two rows of 40 and a gap of 10 make 90, which fits. Five make 5 * 40 + 4 * 10 = 240, which
    // doesn't, so the bar comes back.
    rows.SetRowCount(2);
    EXPECT_FALSE(bar.GetObject().IsActive()); // all of it is seen
    rows.SetRowCount(5);
    EXPECT_TRUE(bar.GetObject().IsActive());
    EXPECT_EQ(TheWorld.Find("Rows/View/Rows/Row3"), &rows.Row(2));

    // The square makes the row 40 high to the eye, whereas its button is 10; the list must show
    // the whole row and not just the button with the focus.
    for (int i = 0; i < 5; ++i)
        AddSquare({}, 0.4f, &rows.Row(i));
    auto& panel = *list.GetObject().GetComponent<UIPanel>();
    for (int i = 0; i < 3; ++i)
        panel.MoveFocus({0, -1});
    EXPECT_EQ(panel.Focused(), rows.Row(2).GetInChildren<UIButton>());
    EXPECT_NEAR(list.Value() * 140, 40, 0.1f); // the third row ends at 140, of which 100 are seen
}

// The knob goes with the hand; the content goes the other way, and the list takes no drag.
TEST_F(Scrolling, TheBarKeepsItsDrag)
{
    Frame({At(Kind::PointerPressed, {0.6f, 0.4f})});
    Frame({At(Kind::PointerMoved, {0.6f, 0})});
    // The knob has gone 0.4 of its track of 0.8, hence 0.5; at -0.2 it is 0.6 / 0.8 = 0.75.
    EXPECT_NEAR(List->Value(), 0.5f, 0.001f);
    Frame({At(Kind::PointerMoved, {0.6f, -0.2f})});
    EXPECT_NEAR(List->Value(), 0.75f, 0.001f);
}

TEST_F(Interface, TabsShowOnePageAndAlwaysHaveOneOn)
{
    Template::Add("Book", R"({"components": {"UIPanel": {}}, "children": {
        "Tabs": {"components": {"UILayoutGroup": {"itemSize": [40, 20], "itemSpacing": [0, 0]},
                                "UITabs": {"texts": ["a", "b"], "pages": ["A", "B"], "width": 100}},
                 "children": {"Tab": {"active": false, "components": {
                     "UIToggle": {}, "HitArea": {"size": [40, 20]}}}}},
        "A": {}, "B": {}}})");
    const Object& book = Spawn<UIPanel>("Book", TheWorld.Screen())->GetObject();
    auto& tabs = *book.GetInChildren<UITabs>();
    int chosen = -1;
    tabs.Chosen.Add(&tabs, [&](int tab) { chosen = tab; });
    const auto state = [&] {
        return std::array{tabs.Tab(0).IsToggledOn(), tabs.Tab(1).IsToggledOn(),
                          book.FindChild("A")->IsActive(), book.FindChild("B")->IsActive()};
    };
    EXPECT_EQ(state(), (std::array{true, false, true, false}));
    tabs.Tab(1).Click();
    EXPECT_EQ(chosen, 1);
    EXPECT_EQ(state(), (std::array{false, true, false, true}));
    // A second click would switch a lone toggle off; here it leaves the tab on, so a page is still
    // shown.
    tabs.Tab(1).Click();
    EXPECT_EQ(state(), (std::array{false, true, false, true}));
    EXPECT_NEAR(tabs.Tab(1).GetTransform().LocalPosition().X, 0.5f, 1e-5f); // 100 wide together
}

TEST_F(Interface, LayoutGroupsPlaceTheActiveChildren)
{
    Object& group = TheWorld.Screen().AddChild("group");
    auto& layout = group.Add<UILayoutGroup>();
    for (int i = 0; i < 7; ++i)
        group.AddChild("").SetActive(i < 5);
    const auto place = [&](std::size_t i) { return group.Child(i).GetTransform().LocalPosition(); };
    layout.HorizontalAlignment = UILayoutGroup::HorizontalAlignmentType::Center;
    layout.Refresh();
    // Five active children at a step of 0.36 centre on zero: from -0.72 to 0.72. The two inactive
    // ones take no room.
    for (std::size_t i = 0; i < 5; ++i)
        EXPECT_NEAR(place(i).X, -0.72f + 0.36f * static_cast<float>(i), 1e-5f);
    layout.Layout = UILayoutGroup::LayoutType::Grid;
    layout.VerticalAlignment = UILayoutGroup::VerticalAlignmentType::Bottom;
    group.Child(5).SetActive(true);
    group.Child(6).SetActive(true);
    layout.Refresh();
    // Seven children make a grid of three columns at -0.36, 0 and 0.36. The last stands alone in
    // the third row and yet in the first column; that row is at 0, and the first lies two steps
    // below at -0.72.
    EXPECT_NEAR(place(6).X, -0.36f, 1e-5f);
    EXPECT_NEAR(place(6).Y, 0, 1e-5f);
    EXPECT_NEAR(place(0).Y, -0.72f, 1e-5f);
}

TEST_F(Interface, RowsAreKeptAndUsedAgain)
{
    Template::Add("Table", R"({"components": {"UILayoutGroup": {"layout": "Vertical"}}, "children":
        {"Row": {"active": false, "components": {"UIItem": {}}}}})");
    auto& table = *Spawn<UILayoutGroup>("Table", TheWorld.Screen());
    table.SetRowCount(3);
    // The number tells later whether it is the same object: rows that are taken away are switched
    // off and kept, and come back when the count grows.
    const auto third = table.Row(2).Number();
    EXPECT_TRUE(table.Row(2).IsActive());
    table.SetRowCount(1);
    EXPECT_FALSE(table.Row(2).IsActive());
    table.SetRowCount(4);
    EXPECT_EQ(table.Row(2).Number(), third);
    EXPECT_NEAR(table.Row(3).GetTransform().LocalPosition().Y, 3 * 0.36f, 1e-5f);
    EXPECT_FALSE(table.GetObject().Child(0).IsActive());
}

TEST(Anchors, FollowTheShapeOfTheScreen)
{
    // Anchors reckon anew when Resized is raised, so size and safe area must be set before.
    const auto resize = [](float width, float height, float notch = 0) {
        Screen::Size = {width, height};
        Screen::SafeArea = {{notch, 0}, {width, height}};
        Screen::Resized.Raise();
    };
    const auto before = Screen::Size;
    resize(1280, 720);
    World world;
    Template::Add("Corner", R"({"at": [300, 0], "components":
        {"UIAnchor": {"horizontalAlign": "Right"}}})");
    Template::Add("Board", R"({"components": {"UIAnchor": {"horizontalAlign": "UpScale"}}})");
    Template::Add("Purse", R"({"components":
        {"UIAnchor": {"horizontalAlign": "Left", "applySafeZone": true}}})");
    const Transform& corner = Spawn<UIAnchor>("Corner", world.Screen())->GetTransform();
    const Transform& board = Spawn<UIAnchor>("Board", world.Screen())->GetTransform();
    const Transform& purse = Spawn<UIAnchor>("Purse", world.Screen())->GetTransform();
    EXPECT_NEAR(corner.LocalPosition().X, 3, 1e-5f);
    // 2400 by 1080 at a height of 3.6 units is 8 wide instead of 6.4. So the right edge moves out
    // by 0.8, the board grows by 8 / 6.4 = 1.25, and the purse goes 0.8 left but 0.3 back for the
    // notch: 90 / 1080 * 3.6.
    resize(2400, 1080, 90);
    EXPECT_NEAR(corner.LocalPosition().X, 3.8f, 1e-5f);
    EXPECT_NEAR(board.LocalScale().Y, 1.25f, 1e-5f);
    EXPECT_NEAR(purse.LocalPosition().X, -0.8f + 0.3f, 1e-5f);
    // Child 1 is the board, already scaled. Its copy must not be scaled a second time, which would
    // give 1.25 * 1.25.
    const auto& original = *world.Screen().Child(1).GetComponent<UIAnchor>();
    const Transform& copy = Template::Copy(original, world.Screen())->GetTransform();
    EXPECT_NEAR(copy.LocalScale().Y, 1.25f, 1e-5f);
    // The half width is 360.5 against 320, so the left edge moves by 40.5; the offset comes out
    // whole, as -41.
    resize(721, 360);
    EXPECT_EQ(UIAnchor::CalcOffset(UIHorizontalAnchorType::Left, UIVerticalAnchorType::Top).X, -41);
    // A screen less wide than 16:9 keeps the width of 6.4 and grows in height: 6.4 * 480 / 640 =
    // 4.8. So what hangs on the width goes back to its start.
    resize(640, 480);
    EXPECT_NEAR(UIAnchor::CalcScreenHeight(), 4.8f, 1e-5f);
    EXPECT_NEAR(corner.LocalPosition().X, 3, 1e-5f);
    EXPECT_NEAR(board.LocalScale().Y, 1, 1e-5f);
    resize(before.X, before.Y);
}

TEST_F(Interface, KeysReachTheItemsOfTheTopmostPanel)
{
    Object& board = TheWorld.Screen().AddChild("board");
    auto& panel = board.Add<UIPanel>();
    auto& a = AddItem<UIButton>("a", {-1, 0}, 0.4f, &board);
    auto& b = AddItem<UIButton>("b", {0, 0}, 0.4f, &board);
    auto& c = AddItem<UIButton>("c", {1, 0}, 0.4f, &board);
    // The release has a frame of its own; without it the key would still be held at the next
    // press.
    const auto press = [&](KeyCode key) {
        InputEvent event{Kind::KeyPressed};
        event.Key = key;
        Frame({event});
        event.What = Kind::KeyReleased;
        Frame({event});
        return panel.Focused();
    };
    // The first arrow only brings the focus in, at a; the second moves it on. Nothing lies above
    // b, so UpArrow leaves it there.
    EXPECT_EQ(press(KeyCode::RightArrow), &a);
    EXPECT_EQ(press(KeyCode::RightArrow), &b);
    EXPECT_EQ(press(KeyCode::UpArrow), &b);
    TakeHeard();
    press(KeyCode::Return);
    EXPECT_EQ(TakeHeard(), "b-press b-up b-click b-release ");
    b.SetInteractable(false); // it can't be pressed, but be asked why
    a.GetObject().SetActive(false);
    // Tab goes from b to c and round to b again: a is skipped as it is inactive, b isn't though it
    // can't be pressed.
    EXPECT_EQ(press(KeyCode::Tab), &c);
    EXPECT_EQ(press(KeyCode::Tab), &b);
    press(KeyCode::Return);
    EXPECT_EQ(TakeHeard().find("click"), std::string::npos);
    press(KeyCode::Tab);

    Object& box = TheWorld.Screen().AddChild("box");
    // A panel without items still takes the keys from the board below, until it is switched off.
    // The focus on c, set by the last Tab, has outlasted it.
    box.Add<UIPanel>();
    TakeHeard();
    press(KeyCode::Return);
    EXPECT_EQ(TakeHeard(), "");
    box.SetActive(false);
    press(KeyCode::Return);
    EXPECT_NE(TakeHeard(), "");
}

// Whose bar no other key than Tab finds.
TEST_F(Interface, TabGoesRoundFromAListsBar)
{
    // first and last outweigh the order of the children, and Bar is reached here although it has
    // reachedByKeys off.
    Template::Add("Statistics",
                  R"({"components": {"UIPanel": {"first": "Bar", "last": "Close"}}, "children": {
        "Close": {"components": {"UIItem": {}, "HitArea": {"size": [20, 20]}}},
        "Bar": {"components": {"UIItem": {"reachedByKeys": false}, "HitArea": {"size": [20, 20]}}}}})");
    auto& panel = *Spawn<UIPanel>("Statistics", TheWorld.Screen());
    for (const char* name : {"Bar", "Close", "Bar"})
    {
        panel.FocusNext(1);
        EXPECT_EQ(panel.Focused()->GetObject().Name(), name);
    }
}

TEST_F(Interface, ReturnPressesTheOneMainItemWhileNothingHasTheFocus)
{
    Template::Add("Question", R"({"components": {"UIPanel": {"first": "No"}}, "children": {
        "Yes": {"components": {"UIItem": {"isMain": true}, "HitArea": {"size": [20, 20]}}},
        "No": {"components": {"UIItem": {}, "HitArea": {"size": [20, 20]}}}}})");
    Object& board = TheWorld.Screen().AddChild("board");
    board.Add<UIPanel>();
    AddItem("other", {-1, 0}, 0.4f, &board);
    AddItem("go", {0, 0}, 0.4f, &board).IsMain = true;
    auto& second = AddItem("second", {1, 0}, 0.4f, &board);
    const auto pressReturn = [&] {
        TakeHeard();
        InputEvent event{Kind::KeyPressed};
        event.Key = KeyCode::Return;
        Frame({event});
        event.What = Kind::KeyReleased;
        Frame({event});
        return TakeHeard();
    };
    EXPECT_NE(pressReturn().find("go-click"), std::string::npos);
    second.IsMain = true;
    EXPECT_EQ(pressReturn(), "") << "which of them?";

    auto& question = *Spawn<UIPanel>("Question", TheWorld.Screen());
    // This panel names a first item, so Return gives No the focus though Yes is the main one.
    // These items don't write into Heard, hence the look at the focus.
    pressReturn();
    ASSERT_TRUE(question.Focused());
    EXPECT_EQ(question.Focused()->GetObject().Name(), "No");
}

// Or Return would drop what one has chosen there.
TEST_F(Interface, ArrowsGoAlongTheRowAndNotToTheButtonThatIsNearer)
{
    Object& board = TheWorld.Screen().AddChild("board");
    auto& panel = board.Add<UIPanel>();
    Object& keys = board.AddChild("keys");
    auto& left = AddItem("left", {-1, 0}, 0.4f, &keys);
    auto& right = AddItem("right", {1, 0}, 0.4f, &keys);
    auto& cancel = AddItem("cancel", {-0.4f, -0.5f}, 0.4f, &board);
    auto& card = AddItem("card", {1.6f, -1}, 0.4f, &board);
    AddItem("close", {1.6f, 0.6f}, 0.4f, &board);
    const auto after = [&](UIItem& from, Vec2 direction) {
        panel.Focus(&from);
        panel.MoveFocus(direction);
        return panel.Focused();
    };
    // cancel is 0.78 away and right is 2, but right stands in the same row. Going on from there,
    // card wins over close although it is farther: 1.17 against 0.85.
    EXPECT_EQ(after(left, {1, 0}), &right);
    EXPECT_EQ(after(left, {0, -1}), &cancel);
    EXPECT_EQ(after(right, {1, 0}), &card) << "it lies beside all of them";
    EXPECT_EQ(after(cancel, {0, 1}), &left);
}

TEST_F(Interface, WhoGoesByKeysSeesWhereHeIsAlsoOnWhatCantBePressed)
{
    Template::Add("Kit", R"({"components": {"UIPanel": {}}, "children": {"Locked": {
        "components": {"UIButton": {"ring": "Ring", "interactable": false},
                       "HitArea": {"size": [40, 40]}},
        "children": {"Ring": {"components": {"TextureRenderer": {}}}}}}})");
    auto& kit = *Spawn<UIPanel>("Kit", TheWorld.Screen());
    const auto& ring = *kit.GetObject().FindChild("Locked/Ring")->GetComponent<Renderer>();
    const auto shown = [&] {
        for (int i = 0; i < 10; ++i)
            Frame();
        return ring.Alpha();
    };
    // The pointer on the button brings up no ring; the focus by key does, even on a button that
    // isn't interactable.
    Frame({At(Kind::PointerMoved, {})});
    EXPECT_EQ(shown(), 0);
    kit.FocusNext(1);
    EXPECT_EQ(shown(), 1);
}

TEST_F(Interface, UpLeadsToTheButtonThatClosesItAllWhereNothingElseLiesAbove)
{
    Template::Add("Window", R"({"components": {"UIPanel": {"last": "Close"}}, "children": {
        "Close": {"at": [200, 100], "components": {"UIItem": {}, "HitArea": {"size": [30, 30]}}},
        "Tab": {"at": [-100, 70], "components": {"UIItem": {}, "HitArea": {"size": [90, 28]}}},
        "Row": {"at": [-100, 0], "components": {"UIItem": {}, "HitArea": {"size": [90, 28]}}},
        "Side": {"at": [130, 100], "components": {"UIItem": {}, "HitArea": {"size": [30, 30]}}}}})");
    auto& window = *Spawn<UIPanel>("Window", TheWorld.Screen());
    const auto afterUp = [&](const char* from) {
        window.Focus(window.GetObject().FindChild(from)->GetComponent<UIItem>());
        window.MoveFocus({0, 1});
        return window.Focused()->GetObject().Name();
    };
    EXPECT_EQ(afterUp("Row"), "Tab");
    // Tab ends at 70 + 14 = 84 and both upper items begin at 100 - 15 = 85, so both lie above it.
    // Side is nearer, but the panel's last item is taken. From Side, Close is at the same height
    // and so not above.
    EXPECT_EQ(afterUp("Tab"), "Close");
    EXPECT_EQ(afterUp("Side"), "Side") << "it lies beside that";
}

// Towers on a map overlap; a button on a row lies within it.
TEST_F(Interface, ArrowsGoToWhatStandsHalfBehindButNotToWhatLiesWithin)
{
    Object& board = TheWorld.Screen().AddChild("board");
    auto& panel = board.Add<UIPanel>();
    // front ends at 0.2. within reaches from -0.05 to 0.15 and is passed over though its middle is
    // nearest; behind reaches from 0.1 to 0.5, sticks out above, and so is taken.
    auto& front = AddItem("front", {0, 0}, 0.4f, &board);
    AddItem("within", {0, 0.05f}, 0.2f, &board);
    auto& behind = AddItem("behind", {0, 0.3f}, 0.4f, &board);
    AddItem("far", {0, 1}, 0.4f, &board);
    panel.Focus(&front);
    panel.MoveFocus({0, 1});
    EXPECT_EQ(panel.Focused(), &behind);
}

TEST_F(Interface, AKeyIsHeardByOnePanelAlone)
{
    Frame({}); // whatever pointed here before has left
    Object &above = TheWorld.Screen().AddChild("above"),
           &below = TheWorld.Screen().AddChild("below");
    above.Add<UIPanel>().SetEnabled(false); // so that it is asked first
    auto& panel = below.Add<UIPanel>();
    auto& no = AddItem("no", {}, 0.4f, &above);
    // The click switches the upper panel off while the key is still being handled, which leaves
    // the panel below as the topmost. Its focus is on sell, which the same Return must not press,
    // now or in the next frame.
    no.Clicked.Add(&no, [&] { above.SetActive(false); });
    panel.Focus(&AddItem("sell", {1, 0}, 0.4f, &below));
    above.GetComponent<UIPanel>()->SetEnabled(true);
    above.GetComponent<UIPanel>()->Focus(&no);
    TakeHeard();
    InputEvent key{Kind::KeyPressed};
    key.Key = KeyCode::Return;
    Frame({key});
    EXPECT_NE(TakeHeard().find("no-click"), std::string::npos);
    EXPECT_FALSE(above.IsActive());
    Frame({});
    EXPECT_EQ(TakeHeard().find("sell-click"), std::string::npos);
}

// One that listens for the wheel takes it from the list around it.
TEST_F(Scrolling, ItemsHearTheSecondButtonAndTheWheel)
{
    UIItem& item = *Row;
    const Vec2 place = item.Position();
    Frame({At(Kind::PointerMoved, place)});
    InputEvent wheel = At(Kind::WheelTurned, place);
    wheel.Wheel = -1;
    // Nobody listens to Wheeled yet, so the notch goes through the row to the list. The list is
    // then put back to 0, which brings the row under the pointer again.
    Frame({wheel});
    EXPECT_GT(List->Value(), 0);
    List->SetValue(0);
    float heard = 0;
    item.Wheeled.Add(&item, [&](float notches) { heard += notches; });
    item.SecondClicked.Add(&item, [&] { heard += 10; });
    Frame({wheel});
    EXPECT_EQ(heard, -1);
    EXPECT_EQ(List->Value(), 0);
    InputEvent press = At(Kind::PointerPressed, place);
    press.Button = PointerButton::Right;
    Frame({press});
    EXPECT_EQ(heard, 9);
}
