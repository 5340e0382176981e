// What a hand with a mouse finds, where the place on the screen matters.
#include "../../battle/BattleFixture.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPointer.h"
#include "profile/UserProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/ConsumableSlots.h"
#include "ui/battle/field/TrapPreview.h"
#include "ui/battle/panels/news/BattleMessages.h"
#include "ui/battle/panels/waves/WaveBar.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/TooltipController.h"

#include <gtest/gtest.h>

using Kind = InputEvent::Kind;

namespace
{
// A battle that is seen, in a window of 640 x 360 pixels, and played with the mouse.
struct Mouse : BattleFixture, testing::Test
{
    Mouse()
        : BattleFixture({"1111111111111111111111", "1000000000000000000001",
                         "A000000000000000000009", "1000000000000000000001",
                         "1111111111111111111111"})
    {
        Input::Reset();
        Screen::Size = {640, 360};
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
        View->SetScreenSize(22, 5);
        Hub = ::Spawn<GameUIManager>("HUD", View->GetObject());
        Frames(10);
    }
    ~Mouse() override { Input::Reset(); }

    void Frames(int count)
    {
        while (count-- > 0)
        {
            Input::BeginFrame();
            UIPointer::Update(TheWorld);
            TheWorld.Frame(0.02);
        }
    }
    void Click(Vec2 pixel, PointerButton button = PointerButton::Left)
    {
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

constexpr Cell FarLeft = {3, 4}; // in the rock above
} // namespace

TEST_F(Mouse, HitsTheButtonsOfARingWhereTheyWereAMomentAgo)
{
    const Vec2 start = View->FieldToScreen(At(FarLeft).Position());
    Click(start);
    ASSERT_FALSE(Hub->IsPlayerIdle());
    const Vec2 button = start + Choice(1).GetTransform().LocalPosition() * PixelsPerUnit;
    Frames(5);
    EXPECT_GT(Distance(View->FieldToScreen(At(FarLeft).Position()), start), 5) << "it flies";
    Click(button);
    EXPECT_TRUE(At(FarLeft).InstalledTrap());
}

TEST_F(Mouse, ClosesNoRingThatFlies)
{
    const Vec2 start = View->FieldToScreen(At(FarLeft).Position());
    Click(start);
    for (int i = 0; i < 4; ++i)
    {
        Click(start);
        EXPECT_FALSE(Hub->IsPlayerIdle()) << "after " << i * 3 << " frames";
    }
    Frames(20);
    Click({600, 100});
    EXPECT_TRUE(Hub->IsPlayerIdle()) << "once it rests, a click beside it closes it";
}

TEST_F(Mouse, PutsARingAwayWithTheRightButtonAnywhere)
{
    for (bool isOverIt : {false, true})
    {
        Click(View->FieldToScreen(At(FarLeft).Position()));
        Frames(40);
        ASSERT_FALSE(Hub->IsPlayerIdle());
        Click(isOverIt ? View->FieldToScreen(At(FarLeft).Position()) : Vec2{600, 100},
              PointerButton::Right);
        EXPECT_TRUE(Hub->IsPlayerIdle());
    }
}

// What one sees when a ring closes is what the next click finds; if none comes, the view is given
// back.
TEST_F(Mouse, FindsTheViewWhereTheRingHasLeftItForAMoment)
{
    const Vec2 home = View->FieldToScreen(At(FarLeft).Position());
    const auto moved = [&](Vec2 from) {
        return Distance(View->FieldToScreen(At(FarLeft).Position()), from);
    };
    Click(home);
    Frames(40);
    const Vec2 seen = View->FieldToScreen(At(FarLeft).Position());
    ASSERT_GT(moved(home), 10);
    Click({600, 100});
    Frames(20);
    Click(seen); // where the ring fits, nothing moves at all
    Frames(100);
    EXPECT_LT(moved(seen), 0.1f);
    Click({600, 100});
    Frames(100);
    EXPECT_LT(moved(home), 0.1f);
}

TEST_F(Mouse, LeavesTheViewWhereThePlayerHasMovedItBesideARing)
{
    Click(View->FieldToScreen(At(FarLeft).Position()));
    Frames(40);
    View->MoveByPlayer({-0.5f, 0});
    const Vec2 place = View->RealPosition();
    Click({600, 100}, PointerButton::Right);
    Frames(20);
    EXPECT_EQ(View->RealPosition(), place);
}

TEST_F(Mouse, HoldsABarricadeThatWouldBreakOnABoss)
{
    const Cell place = {10, 2};
    const Object& warning =
        *GameUIManager::Panel<BattleMessages>()->GetObject().FindChild("Warning");
    const auto pointAt = [&](Cell cell) {
        Input::Feed(
            {.What = Kind::PointerMoved, .Position = View->FieldToScreen(At(cell).Position())});
        Frames(3);
    };
    GameManager::Instance()->SetFreeTrapCount(TrapType::Barricade, 1);
    GameUIManager::Panel<TrapPreview>()->Hold(TrapType::Barricade);
    Units::Spawn(UnitType::Boss_Knight, At(place).Position());
    pointAt(place);
    EXPECT_TRUE(warning.IsActive());
    pointAt({14, 1});
    EXPECT_FALSE(warning.IsActive());
    pointAt(place);
    Hub->PutAway();
    Frames(2);
    EXPECT_FALSE(warning.IsActive());
}

// While one reads, numbers may change; and what is explained may be gone without a move.
TEST_F(Mouse, ReadsWhatIsTrueNowUntilItVanishes)
{
    Template::Add("Thing", R"({"components": {"SortingGroup": {"order": 9000}, "UIItem": {},
        "HitArea": {"size": [20, 20]}, "UITooltipObject": {"title": "Thing"}}})");
    Object& thing = ::Spawn<UIItem>("Thing", Hub->GetObject())->GetObject();
    int count = 1;
    thing.GetComponent<UITooltipObject>()->DescriptionProvider = [&] {
        return Format("{0} of them", count);
    };
    const Object& panel = TooltipController::Instance()
                              ->GetObject()
                              .GetInChildren<UITooltipPanel>(Object::Whose::All)
                              ->GetObject();
    const auto text = [&] { return panel.FindChild("Text")->GetComponent<TextMesh>()->Text(); };
    Input::Feed(InputEvent{Kind::PointerMoved, {320, 180}});
    Frames(2);
    ASSERT_TRUE(panel.IsActive());
    EXPECT_EQ(text(), "1 of them");
    count = 2;
    Frames(2);
    EXPECT_EQ(text(), "2 of them");
    count = 3;
    Click({320, 180});
    EXPECT_EQ(text(), "3 of them");
    thing.Destroy();
    Frames(2);
    EXPECT_FALSE(panel.IsActive());
}

TEST_F(Mouse, NamesAButtonOnlyUntilItIsPressed)
{
    Template::Add("Named", R"({"components": {"SortingGroup": {"order": 9000}, "UIItem": {},
        "HitArea": {"size": [20, 20]}, "UITooltipObject": {"title": "Bell"}}})");
    ::Spawn<UIItem>("Named", Hub->GetObject());
    const Object& panel = TooltipController::Instance()
                              ->GetObject()
                              .GetInChildren<UITooltipPanel>(Object::Whose::All)
                              ->GetObject();
    const auto isNamedAt = [&](Vec2 pixel) {
        Input::Feed(InputEvent{Kind::PointerMoved, pixel});
        Frames(2);
        return panel.IsActive();
    };
    EXPECT_TRUE(isNamedAt({320, 180}));
    Click({320, 180});
    EXPECT_FALSE(isNamedAt({321, 180}));
    EXPECT_FALSE(isNamedAt({320, 250}));
    EXPECT_TRUE(isNamedAt({320, 180}));
}

// Wrath renews what it tells; it is still his who points at it.
TEST_F(Mouse, TakesTheWordsOfAWaveAlongWhenItLeaves)
{
    auto& wave = *Hub->GetObject().GetInChildren<WaveBar>();
    const Object& words = GameUIManager::Panel<UITooltipPanel>()->GetObject();
    const Camera& eye = *Camera::Showing(wave.GetObject());
    Input::Feed(InputEvent{Kind::PointerMoved, eye.WorldToScreen(wave.Position())});
    Frames(2);
    EXPECT_TRUE(words.IsActive());
    wave.SetWrathLevel(2);
    EXPECT_TRUE(words.IsActive());
    Input::Feed(InputEvent{Kind::PointerMoved, {320, 180}});
    Frames(2);
    EXPECT_FALSE(words.IsActive());
}

TEST_F(Mouse, IsLedToWhereTheSecondConsumableWasEarned)
{
    UserProfile::InitForTitle();
    for (ConsumableTrapType type : {ConsumableTrapType::Bomb, ConsumableTrapType::Frost})
        UserProfile::GameProfile()->UnlockConsumableTrap(type);
    UserProfile::GameProfile()->DefeatBossFrog = true;
    GameManager& rules = *GameManager::Instance();
    rules.StartBattle();
    const Vec2 place = At({18, 2}).Position();
    const auto hasSecond = [&] {
        const auto& slots = rules.Consumables();
        return slots.size() > 1 && slots[1];
    };
    GameUIManager::Panel<ConsumableSlots>()->OpenSecond(place);
    Frames(5);
    EXPECT_FALSE(hasSecond()) << "first the view flies there";
    Frames(40);
    EXPECT_NEAR(View->RealPosition().X, place.X, 0.25f);
    EXPECT_TRUE(hasSecond());
    UserProfile::InitForTitle();
}
