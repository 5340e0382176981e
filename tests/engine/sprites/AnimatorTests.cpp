#include "PaintedCollection.h"

#include "engine/core/Missing.h"
#include "engine/scene/World.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

#include <gtest/gtest.h>

class AnAnimator : public testing::Test
{
protected:
    AnAnimator()
    {
        Shown = &Unit.Add<Sprite>();
        Body = &Unit.Add<Animator>();
        Body->SetLibrary("Painted/Warrior");
        Body->FrameEvent.Add(Body, [this](const AnimationClip::Frame& frame) {
            Heard += frame.Event + std::to_string(frame.EventNumber) + ' ';
        });
        Body->Completed.Add(Body, [this] { Heard += "end "; });
    }
    void Wait(double seconds) { TheWorld.Frame(seconds); }

    Collection& Painted = PaintCollection();
    World TheWorld;
    Object& Unit = TheWorld.Battle().AddChild("unit");
    Sprite* Shown;
    Animator* Body;
    std::string Heard;
};

TEST_F(AnAnimator, TellsEachFrameOnceAndItsEnd)
{
    Body->Play("Attack"); // ten frames a second
    EXPECT_EQ(Shown->GetSprite().Name(), "red");
    Wait(0.05);
    EXPECT_EQ(Heard, "");
    Wait(0.07);
    EXPECT_EQ(Heard, "hit1 ");
    EXPECT_EQ(Shown->GetSprite().Name(), "green");
    Wait(0.09);
    EXPECT_EQ(Heard, "hit1 hit2 ");
    EXPECT_TRUE(Body->IsPlaying("Attack"));
    Wait(0.1);
    Wait(0.1);
    EXPECT_EQ(Heard, "hit1 hit2 end ");
    EXPECT_FALSE(Body->IsPlaying());
    EXPECT_EQ(Shown->GetSprite().Name(), "blue"); // the last one stays
    EXPECT_EQ(Body->CurrentClip(), "Attack");
}

TEST_F(AnAnimator, GoesRoundWithoutAnEnd)
{
    Body->Play("Walk_0"); // four frames a second
    for (int i = 0; i < 11; ++i)
        Wait(0.1);
    EXPECT_EQ(Heard, "step7 step7 ");
    EXPECT_NEAR(Body->PlayedTime(), 1.1f, 1e-4f);
}

TEST_F(AnAnimator, PlaysWhatStandsInForAMissingVariant)
{
    for (const char* variant : {"Walk_1", "Walk_2_Angry"})
    {
        Body->Play(variant);
        EXPECT_EQ(Body->CurrentClip(), "Walk_0") << variant;
        EXPECT_TRUE(Body->IsPlaying(variant));
    }
    EXPECT_FALSE(Body->IsPlaying("Attack"));
    for (const char* variant : {"Cast0_1", "Cast0_3_Slow"})
        EXPECT_EQ(Body->Library()->Closest(variant), Body->Library()->Get("Cast0_0")) << variant;
}

TEST_F(AnAnimator, GoesOnWhenToldTheSameAndStartsAnotherClipAnew)
{
    Body->Play("Attack", 5);
    EXPECT_EQ(Body->Rate(), 5);
    Wait(0.09);
    Wait(0.09);
    Body->Play("Attack");
    EXPECT_EQ(Body->Rate(), 10);
    Wait(0.02);
    EXPECT_EQ(Body->CurrentFrame(), 1);
    Body->Play("Walk_0");
    EXPECT_EQ(Body->CurrentFrame(), 0);
    Body->PlayFromStart("Attack");
    EXPECT_EQ(Heard, "hit1 "); // what was replaced has no end
}

TEST_F(AnAnimator, TakesTheBaseClipForAMissingVariant)
{
    Missing::Forget();
    for (const auto& [asked, played] : {std::pair{"Attack_2", "Attack"},
                                        {"Walk_1", "Walk_0"},
                                        {"Attack_2_Triple", "Attack"},
                                        {"Walk", "Walk"}})
    {
        Body->Play("Attack");
        Body->Play(asked);
        EXPECT_EQ(Body->CurrentClip(), played == std::string("Walk") ? "Attack" : played);
        EXPECT_EQ(Body->Has(asked), false);
    }
    EXPECT_EQ(Missing::All(), std::vector<std::string>{"clip Painted/Warrior: Walk"});
}

TEST_F(AnAnimator, BearsListenersThatPlayOrEnd)
{
    Body->FrameEvent.Add(Shown, [this](const AnimationClip::Frame&) { Body->Play("Walk_0"); });
    Body->Play("Attack");
    Body->Advance(0.3f); // long enough for all of it
    EXPECT_EQ(Heard, "hit1 ");
    EXPECT_EQ(Body->CurrentClip(), "Walk_0");

    Body->FrameEvent.Remove(Shown);
    Body->Completed.Set(Body, [this] {
        Heard += "gone ";
        Unit.Destroy();
    });
    Body->Play("Attack");
    Body->Advance(0.3f);
    EXPECT_EQ(Heard, "hit1 hit1 hit2 gone ");
    Wait(0.1);
}

TEST_F(AnAnimator, MovesByHandWhilePaused)
{
    Body->Play("Attack");
    Body->SetPaused(true);
    Wait(0.1);
    Wait(0.1);
    EXPECT_EQ(Heard, "");
    Body->Advance(0.1f);
    EXPECT_EQ(Heard, "hit1 ");
}
