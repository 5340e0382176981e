/*
 * Steps a world by hand in frames of 0.05 seconds and compares scale, position, progress or
 * visibility with what a curve or a window should have reached by then. The fixture turns a few
 * JSON members into a template with one component and spawns it on the screen. Tests of a pause
 * set the world's speed to 0, which holds back what follows game time while some animations have
 * to go on regardless.
 */
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"
#include "ui/framework/animators/PopupDialog.h"
#include "ui/framework/animators/SimpleAnimator_Position.h"
#include "ui/framework/animators/SimpleAnimator_Scale.h"
#include "ui/framework/animators/SpriteAnimationUpdator.h"
#include "ui/framework/animators/UIWindowBase.h"
#include "ui/framework/input/ControllerConstants.h"

#include <gtest/gtest.h>

class Animators : public testing::Test
{
protected:
    template <class T = SimpleAnimator_Scale> T& Make(const std::string& members)
    {
        // The members are pasted behind targetTransform with a comma between, so they have to be
        // JSON members without outer braces, and at least one.
        Template::Add("Moved", R"({"components": {")" + std::string(NameOfClass<T>()) +
                                   R"(": {"targetTransform": ".", )" + members + "}}}");
        return *Spawn<T>("Moved", TheWorld.Screen());
    }
    void Wait(double seconds)
    {
        // Ten times 0.05 taken from 0.5 can leave a tiny rest by rounding; comparing with 1e-6
        // instead of 0 keeps that from costing an eleventh frame.
        for (; seconds > 1e-6; seconds -= 0.05)
            TheWorld.Frame(0.05);
    }
    World TheWorld;
};

TEST_F(Animators, PlayOnceInEitherDirectionAndTellItOnce)
{
    auto& grow = Make(R"("startScale": 0, "endScale": 2, "tweenType": "EaseOutQuad")");
    int told = 0;
    const auto scale = [&] { return grow.GetTransform().LocalScale().X; };
    grow.Play([&] { ++told; });
    Wait(0.5);
    // Halfway through, EaseOutQuad is at 1 − 0.5² = 0.75, and 0.75 × 2 = 1.5.
    EXPECT_NEAR(scale(), 1.5f, 1e-3f);
    Wait(1);
    EXPECT_FALSE(grow.IsPlaying());
    EXPECT_EQ(scale(), 2);
    EXPECT_EQ(told, 1);

    grow.HideWhenFinished = true;
    grow.PlayReverse([&] { ++told; });
    Wait(0.5);
    // Three quarters of the way are gone again after half the time, so 2 × 0.25 = 0.5 is left;
    // retracing the outward curve would give 1.5 here.
    EXPECT_NEAR(scale(), 0.5f, 1e-3f); // the curve runs backwards as well
    Wait(1);
    EXPECT_EQ(told, 2);
    EXPECT_FALSE(grow.GetObject().IsActive());
    grow.GetObject().SetActive(true);
    grow.Stop(true); // is no end: it tells and hides nothing
    EXPECT_EQ(told, 2);
    EXPECT_TRUE(grow.GetObject().IsActive());
}

TEST_F(Animators, GoRoundOrThereAndBack)
{
    auto& other = Make(R"("startScale": 0, "endScale": 1)");
    const auto after = [&](SimpleAnimator::PlayType mode, double seconds) {
        other.PlayMode = mode;
        other.GoAndBackRatio = 0.25f;
        other.Play();
        Wait(seconds);
        return other.Progress();
    };
    using Type = SimpleAnimator::PlayType;
    EXPECT_NEAR(after(Type::Loop, 1.25), 0.25f, 1e-3f);
    EXPECT_NEAR(after(Type::PingPong, 1.25), 0.75f, 1e-3f);
    // With a ratio of 0.25 the way out takes the first quarter and the way back the other three:
    // at 0.7 it is 1 − (0.7 − 0.25) / 0.75 = 0.4.
    EXPECT_NEAR(after(Type::GoAndBack, 0.25), 1, 1e-3f);
    EXPECT_NEAR(after(Type::GoAndBack, 0.7), 0.4f, 1e-3f);
}

TEST_F(Animators, MoveFromWhereTheirTargetStands)
{
    auto& move = Make<SimpleAnimator_Position>(
        R"("valueType": "Relative", "positionOffset": [100, 0], "tweenType": "EaseOutBack")");
    move.Play();
    float farthest = 0;
    for (int i = 0; i < 25; ++i)
    {
        Wait(0.05);
        // EaseOutBack overshoots its end by nature, which a look at the last frame alone would
        // miss. The offset of 100 arrives as a local position of 1.
        farthest = std::max(farthest, move.GetTransform().LocalPosition().X);
    }
    EXPECT_EQ(farthest, 1); // it doesn't swing beyond
}

TEST_F(Animators, ADialogPopsUpInAPauseAndGoesWithTheGame)
{
    Template::Add("Dialog", R"({"active": false, "components": {"PopupDialog": {"dialog": "Panel"}},
                                "children": {"Panel": {}}})");
    auto& dialog = *Spawn<PopupDialog>("Dialog", TheWorld.Screen());
    TheWorld.Speed = 0;
    EXPECT_TRUE(dialog.Show());
    EXPECT_FALSE(dialog.Hide()); // not while it comes
    Wait(0.6);
    EXPECT_EQ(dialog.GetObject().FindChild("Panel")->GetTransform().LocalScale().X, 1);
    EXPECT_TRUE(dialog.Hide());
    // Its going waits for the game, unlike its coming: half a second at speed 0 leaves it visible,
    // the same time at speed 1 closes it.
    Wait(0.5);
    EXPECT_TRUE(dialog.IsVisible());
    TheWorld.Speed = 1;
    Wait(0.5);
    EXPECT_FALSE(dialog.IsVisible());
}

TEST(GamepadTexts, CallButtonsByTheirLabels)
{
    using ControllerConstants::ReplaceButtonText;
    EXPECT_EQ(ReplaceButtonText("Common", "#A# or #Y#, #1 ##"), "A or Y, #1 ##");
    EXPECT_EQ(ReplaceButtonText("Switch", "#A##X#"), "BY");
}

TEST_F(Animators, PicturesGoOnInAPauseIfTheyAreToldTo)
{
    Object& portal = TheWorld.Screen().AddChild("portal");
    portal.Add<Sprite>();
    auto& pictures = portal.Add<Animator>();
    pictures.SetLibrary("InGame/portal_swirl_3");
    pictures.Play("Idle");
    TheWorld.Speed = 0;
    Wait(0.2);
    EXPECT_EQ(pictures.PlayedTime(), 0);
    // Added after the first wait, so the two waits differ in nothing else; the 0.2 seconds below
    // come from the second one alone.
    portal.Add<SpriteAnimationUpdator>();
    Wait(0.2);
    EXPECT_NEAR(pictures.PlayedTime(), 0.2f, 1e-3f);
}

TEST(Panels, ComeAndGoByTheirAnimations)
{
    World world;
    Template::Add("Drawer", R"({"active": false, "components": {
        "UIWindowBase": {"transitionAnimators": ["."]},
        "SimpleAnimator_Scale": {"targetTransform": ".", "startScale": 0, "duration": 0.2}}})");
    auto& drawer = *Spawn<UIWindowBase>("Drawer", world.Screen());
    const auto wait = [&] {
        for (int i = 0; i < 8; ++i)
            world.Frame(0.05);
    };
    drawer.Show();
    // Checked before a frame has passed, or the drawer could flash up at full size for one.
    EXPECT_EQ(drawer.GetTransform().LocalScale().X, 0);
    wait();
    EXPECT_EQ(drawer.GetTransform().LocalScale().X, 1);
    drawer.Hide();
    wait();
    EXPECT_FALSE(drawer.GetObject().IsActive());
}
