// The view flies to the tile whose ring opens, while the player's hand is on its way already.
#include "../../battle/BattleFixture.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIPointer.h"
#include "ui/battle/GameUIManager.h"
#include "ui/framework/CameraManager.h"
#include "ui/framework/UISlot.h"

#include <gtest/gtest.h>

using Kind = InputEvent::Kind;

namespace
{
// A battle that is seen, in a window of 640 x 360 pixels, and played with the mouse.
struct RingInFlight : BattleFixture, testing::Test
{
    RingInFlight()
        : BattleFixture({"1111111111111111111111", "1000000000000000000001",
                         "A000000000000000000009", "1000000000000000000001",
                         "1111111111111111111111"})
    {
        // Input and Screen hold state for the whole program, so what an earlier test left there is
        // replaced before anything is spawned or run.
        Input::Reset();
        Screen::Size = {640, 360};
        // The template has to be known before Spawn asks for "Eye". Its fields name other objects
        // by path: "Camera" is the child of that name, and "." is the object itself.
        Template::Add("Eye", R"({
            "components": {"CameraManager": {"interfaceCamera": "Camera", "screen": "Picture",
                                             "fullscreenFlash": "Flash"},
                           "GameInputManager": {"cameraManager": ".", "holdRing": "Ring"}},
            "children": {"Ring": {"components": {"Line": {}}},
                         "Camera": {"components": {"Camera": {}}},
                         "Picture": {"components": {"TextureRenderer": {}}},
                         "Flash": {"components": {"StretchedSprite": {}}}}})");
        Rule().AddGold(10000, GoldChangeReason::Cheat);
        View = ::Spawn<CameraManager>("Eye", TheWorld.Screen());
        // The same 22 columns and 5 rows as the map above.
        View->SetScreenSize(22, 5);
        Hub = ::Spawn<GameUIManager>("HUD", View->GetObject());
        Frames(10);
    }
    ~RingInFlight() override { Input::Reset(); }

    void Frames(int count)
    {
        // Each round is 0.02 seconds of battle. The pointer is updated before the world's frame,
        // so the world meets the input that was fed before the call.
        while (count-- > 0)
        {
            Input::BeginFrame();
            UIPointer::Update(TheWorld);
            TheWorld.Frame(0.02);
        }
    }
    void Click(Vec2 pixel, PointerButton button = PointerButton::Left)
    {
        // Move, press and release each get a frame of their own, so a click takes three frames, or
        // 0.06 seconds, and the view may fly on meanwhile.
        for (Kind kind : {Kind::PointerMoved, Kind::PointerPressed, Kind::PointerReleased})
        {
            InputEvent event{kind, pixel};
            event.Button = button;
            Input::Feed(std::move(event));
            Frames(1);
        }
    }
    const Object& Choice(int number) const
    {
        return *Hub->GetObject().FindChild(Format("BuildMenu/Ring/Choice{0}", number));
    }

    CameraManager* View;
    GameUIManager* Hub;
};

// Rows count from the bottom, so y = 4 is the first string of the map and x = 3 its fourth
// character, a '1'.
constexpr Cell FarLeft = {3, 4}; // in the rock above
} // namespace

TEST_F(RingInFlight, IsHitWhereItsButtonsWereAMomentAgo)
{
    const Vec2 start = View->FieldToScreen(At(FarLeft).Position());
    Click(start);
    ASSERT_FALSE(Hub->IsPlayerIdle());
    // The button's place is reckoned from where the tile was before the flight, not from where the
    // view shows it now. That is where a hand already on its way will land.
    const Vec2 button = start + Choice(1).GetTransform().LocalPosition() * PixelsPerUnit;
    Frames(5);
    EXPECT_GT(Distance(View->FieldToScreen(At(FarLeft).Position()), start), 100) << "it flies";
    // By now the tile is over 100 pixels away, yet the old pixel has to count as the first choice
    // and build the trap.
    Click(button);
    EXPECT_TRUE(At(FarLeft).InstalledTrap());
}

TEST_F(RingInFlight, IsNotClosedByAPressThatMisses)
{
    const Vec2 start = View->FieldToScreen(At(FarLeft).Position());
    Click(start);
    // Seven clicks of three frames cover 21 frames, or 0.42 seconds, and the ring has to outlast
    // each of them.
    for (int i = 0; i < 7; ++i)
    {
        Click(start);
        EXPECT_FALSE(Hub->IsPlayerIdle()) << "after " << i * 3 << " frames";
    }
    // Another 0.4 seconds bring the view to rest, after which the same kind of miss does close the
    // ring.
    Frames(20);
    Click({600, 100});
    EXPECT_TRUE(Hub->IsPlayerIdle()) << "once it rests, a click beside it closes it";
}

TEST_F(RingInFlight, IsPutAwayByTheSecondButtonWhereverThatIsPressed)
{
    const Vec2 start = View->FieldToScreen(At(FarLeft).Position());
    // The first round presses far from the tile, the second on the tile itself, at the pixel where
    // it has come to lie after 40 frames.
    for (bool isOverIt : {false, true})
    {
        Click(start);
        Frames(40);
        ASSERT_FALSE(Hub->IsPlayerIdle());
        Click(isOverIt ? View->FieldToScreen(At(FarLeft).Position()) : Vec2{600, 100},
              PointerButton::Right);
        EXPECT_TRUE(Hub->IsPlayerIdle());
        // The next round clicks at start again, which was measured before the first flight and
        // fits the tile only if the view goes back.
        View->MoveToCenter();
    }
}
