#include "battle/grid/Field.h"
#include "engine/input/Input.h"
#include "engine/program/Program.h"
#include "engine/scene/Template.h"
#include "scenes/battle/BattleScene.h"
#include "ui/framework/CameraManager.h"

#include <gtest/gtest.h>

namespace
{
struct OpenBattle : testing::Test
{
    OpenBattle()
        : TheProgram([] {
              Options options;
              options.HasWindow = false;
              options.IsSilent = true;
              options.Width = 1280;
              options.Height = 720;
              return options;
          }())
    {}
    ~OpenBattle() override { Input::Reset(); }

    CameraManager& Open(const std::string& stage)
    {
        BattleScene::SelectedStage = stage;
        Template::Find("GamePlay");
        TheProgram.GetWorld().ChangeScene("GamePlay");
        Frames(3);
        return *TheProgram.GetWorld().Find("Interface")->GetComponent<CameraManager>();
    }
    void Frames(int count)
    {
        while (count-- > 0)
            TheProgram.Frame(1 / 60.0);
    }

    Program TheProgram;
};
} // namespace

TEST_F(OpenBattle, KeepsTheViewWithinTheMargins)
{
    CameraManager& camera = Open("OriginDepths");
    camera.SetScreenSize(20, 11);
    EXPECT_NEAR(Distance(camera.RealPosition(), {3.2f, 1.76f}), 0, 1e-5f);
    camera.MoveTo({99, 99});
    EXPECT_NEAR(Distance(camera.RealPosition(), {7.36f, 4.6f}), 0, 1e-4f);
    camera.SetZoom(0.75f);
    EXPECT_NEAR(Distance(camera.RealPosition(), {6.2933f, 4.0f}), 0, 1e-3f);
}

TEST_F(OpenBattle, ZoomsAroundThePointer)
{
    CameraManager& camera = Open("OriginDepths");
    const Vec2 pointer = {900, 300}, before = camera.ScreenToField(pointer);
    Input::Feed({.What = InputEvent::Kind::PointerMoved, .Position = pointer});
    Input::Feed({.What = InputEvent::Kind::WheelTurned, .Wheel = -1});
    Frames(3);
    EXPECT_LT(camera.CurrentScale(), 1);
    EXPECT_NEAR(Distance(camera.ScreenToField(pointer), before), 0, 1e-3f);
    EXPECT_NEAR(Distance(camera.FieldToScreen(before), pointer), 0, 0.5f);
}

TEST_F(OpenBattle, GlidesOnAfterADragAndComesToRest)
{
    CameraManager& camera = Open("OriginDepths");
    using Kind = InputEvent::Kind;
    const Vec2 grabbed = camera.ScreenToField({640, 360});
    Input::Feed({.What = Kind::PointerPressed, .Position = {640, 360}});
    Frames(1);
    for (float x = 640; x >= 540; x -= 20)
    {
        Input::Feed({.What = Kind::PointerMoved, .Position = {x, 360}});
        Frames(1);
    }
    EXPECT_NEAR(Distance(camera.ScreenToField({540, 360}), grabbed), 0,
                0.11f); // but for the threshold
    const float atRelease = camera.RealPosition().X;
    Input::Feed({.What = Kind::PointerReleased, .Position = {540, 360}});
    Frames(30);
    const float later = camera.RealPosition().X;
    EXPECT_GT(later, atRelease + 0.2f);
    Frames(90);
    const float atRest = camera.RealPosition().X;
    Frames(10);
    EXPECT_EQ(camera.RealPosition().X, atRest);
}

TEST_F(OpenBattle, RefusesAStageThatCannotBePlayed)
{
    Open("NoSuchStage");
    EXPECT_EQ(Field::Instance(), nullptr);
    EXPECT_TRUE(TheProgram.GetWorld().Find("Message"));
}
