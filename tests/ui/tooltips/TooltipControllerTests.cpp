/*
 * Puts a tower under a map camera that shows it twice as large and the tooltips under a plain one,
 * then moves the pointer and looks at the panel. PointAt carries a pointer move through one whole
 * frame, and Panel finds what the controller then shows. Places are compared in units of the
 * screen, so a length on the map counts twice.
 */
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/storage/Resources.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/tooltips/TooltipController.h"

#include <gtest/gtest.h>

// A map whose camera looks at its middle from close by, and moves; the tooltips have their own.
class TooltipsOnMaps : public testing::Test
{
protected:
    TooltipsOnMaps()
    {
        Input::Reset();
        Screen::Size = {640, 360};
        Template::SetFolders({Resources::Root() / "templates"});
        // The camera takes in 320 x 180 of a screen of 640 x 360, so a tower of 20 is seen 40
        // pixels wide, from 300 to 340 when it stands in the middle.
        Template::Add("MapEye",
                      R"({"components": {"Camera": {"sees": [6], "baseSize": [320, 180]}}})");
        Template::Add("ScreenEye", R"({"components": {"Camera": {"sees": [5], "order": 1}}})");
        Template::Add("ScreenTooltips", R"({"extends": "Tooltips", "layer": 5})");
        Template::Add("Tower", R"({"layer": 6, "components": {
            "StretchedSprite": {"size": [20, 20]}, "HitArea": {"size": [20, 20]},
            "UITooltipObject": {"title": "Tower", "description": "old"}}})");
        Map = Spawn<Camera>("MapEye", TheWorld.Screen());
        Spawn<Camera>("ScreenEye", TheWorld.Screen());
        Tooltips = Spawn<TooltipController>("ScreenTooltips", TheWorld.Screen());
        Tower = SpawnAt<UIBase>("Tower", {0, 0}, TheWorld.Screen());
        UIPointer::Update(TheWorld); // it is nowhere
    }
    ~TooltipsOnMaps() override
    {
        Input::Reset();
        Template::SetFolders({Resources::Root() / "templates"}); // without those above
    }

    // Feeds first, as BeginFrame takes up what was fed, and updates the pointer before the world,
    // so that the controller meets the new target in this very frame.
    void PointAt(Vec2 pixel)
    {
        Input::Feed({InputEvent::Kind::PointerMoved, pixel});
        Input::BeginFrame();
        UIPointer::Update(TheWorld);
        TheWorld.Frame(0.02);
    }
    // Finds the panel while it is hidden, too. There has to be one, since front() of an empty list
    // is undefined.
    UITooltipPanel& Panel()
    {
        return *Tooltips->GetObject().GetAllInChildren<UITooltipPanel>(Object::Whose::All).front();
    }

    World TheWorld;
    Camera* Map;
    TooltipController* Tooltips;
    UIBase* Tower;
};

TEST_F(TooltipsOnMaps, ExplainTowersWhereTheyAreSeen)
{
    PointAt({320, 180});
    ASSERT_TRUE(Panel().IsVisible());
    EXPECT_NEAR(Panel().Position().X, 0, 0.01f);
    Map->GetTransform().SetPosition({0.05f, 0}); // the map glides on, and is seen twice as large
    PointAt({320, 180});
    EXPECT_NEAR(Panel().Position().X, -0.1f, 0.01f);

    PointAt({100, 100});
    EXPECT_FALSE(Panel().IsVisible());
}

// As results do, which open by themselves.
TEST_F(TooltipsOnMaps, WaitForWhoHasNotPointedThere)
{
    // Seen at 2, the tower is far from the pointer; then it comes back below a pointer at rest.
    // The same pixel opens nothing, one pixel further does.
    Tower->GetTransform().SetPosition({1, 0});
    PointAt({320, 180});
    Tower->GetTransform().SetPosition({});
    PointAt({320, 180});
    EXPECT_FALSE(Panel().IsVisible());
    PointAt({321, 180});
    EXPECT_TRUE(Panel().IsVisible());

    Tower->GetObject().Destroy();
    SpawnAt<UIBase>("Tower", {0, 0}, TheWorld.Screen());
    PointAt({321, 180});
    EXPECT_TRUE(Panel().IsVisible()) << "he is reading, and it is shown anew";
}

TEST_F(TooltipsOnMaps, LeaveCaptionsReadable)
{
    PointAt({320, 180});
    const float before = Panel().Position().Y;
    PointAt({100, 100});

    Template::Add("Name", R"({"layer": 6, "components": {"TextMesh": {}}})");
    auto* name = SpawnAt<TextMesh>("Name", {0, 0.2f}, TheWorld.Screen());
    name->SetText("Tower");
    // The name is no child of the tower, which knows it by this pointer. The tower stands at
    // height 0, so a caption whose top is at 0.25 has to lift the panel by 0.5.
    Tower->Caption = &name->GetObject();
    PointAt({320, 180});
    const float top = BoundsBelow(name->GetObject(), TheWorld.Screen()).Max.Y;
    ASSERT_GT(top, 0.1f);
    EXPECT_NEAR(Panel().Position().Y, before + 2 * top, 0.01f) << "it is seen twice as large";
}

TEST_F(TooltipsOnMaps, MakeRoomForWhatIsStillGrowing)
{
    Template::Add("Sign", R"({"layer": 6, "components": {"TextMesh": {}}})");
    auto* sign = SpawnAt<TextMesh>("Sign", {0, 0.1f}, Tower->GetObject());
    sign->SetText("Tower");
    // Points before it measures, as the frame in PointAt is what moves the panel after the tower
    // has grown.
    const auto gap = [&] {
        PointAt({320, 180});
        return BoundsBelow(Panel().GetObject(), TheWorld.Screen()).Min.Y -
               2 * BoundsBelow(sign->GetObject(), TheWorld.Screen()).Max.Y; // seen twice as large
    };
    Tower->GetTransform().SetLocalScale(0.2f);
    const float before = gap();
    Tower->GetTransform().SetLocalScale(3);
    EXPECT_NEAR(gap(), before, 0.01f);
    EXPECT_GT(before, 0);
}

TEST_F(TooltipsOnMaps, StayOnTheScreenHoweverMuchTheyTell)
{
    std::string all;
    for (int i = 0; i < 90; ++i)
        all += "One line more of what this tower has seen. ";
    dynamic_cast<UITooltipObject&>(*Tower).Description = all;
    PointAt({320, 180});
    ASSERT_TRUE(Panel().IsVisible());
    const Rect panel = BoundsBelow(Panel().GetObject(), TheWorld.Screen());
    EXPECT_GT(panel.Min.Y, -1.8f);
    EXPECT_LT(panel.Max.Y, 1.8f);
}

TEST_F(TooltipsOnMaps, DrawALineBetweenPartsOfDifferentKind)
{
    // Blank lines at either end or in a row make no further part. Two parts of one line each get
    // no line between them, but the same break gets one where the first part has two lines.
    const std::pair<const char*, std::size_t> cases[] = {
        {"does this\nand that\n\n^CFFCF5CFFcosts a lot^R\n\nclick", 2},
        {"does this\nand that\n\n\ncosts a lot", 1},
        {"\n\ndoes this\nand that\nand costs a lot\n\n", 0},
        {"does this\n\ncosts a lot", 0},
        {"does this", 0}};
    for (const auto& [text, lines] : cases)
    {
        // The same panel is filled again and again, with no more lines to draw than before, so one
        // left over from an earlier case would be counted.
        Panel().Show("Title", text, {});
        const Object* words = Panel().GetObject().FindChild("Text");
        EXPECT_EQ(words->GetAllInChildren<SizedSprite>().size(), lines) << text;
    }
}
