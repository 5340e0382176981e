// What a hand with a mouse finds, where the place on the screen matters.
#include "../../battle/BattleFixture.h"
#include "../../data/TablesInUse.h"
#include "battle/decorations/platforms/MovingPlatform.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "data/units/EnemyData.h"
#include "engine/core/Format.h"
#include "engine/core/Missing.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPointer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/ConsumableSlots.h"
#include "ui/battle/companions/MoveCommand.h"
#include "ui/battle/field/RangeHighlight.h"
#include "ui/battle/field/TrapPreview.h"
#include "ui/battle/field/TrapPreviewRange.h"
#include "ui/battle/menus/BuildMenu.h"
#include "ui/battle/menus/TileMessageBox.h"
#include "ui/battle/menus/TrapMenu.h"
#include "ui/battle/menus/TrapOffers.h"
#include "ui/battle/panels/PauseMenu.h"
#include "ui/battle/panels/news/BattleMessages.h"
#include "ui/battle/panels/tips/InGameTooltip.h"
#include "ui/battle/panels/tips/InfoCard.h"
#include "ui/battle/panels/waves/BossInfoPanel.h"
#include "ui/battle/panels/waves/WaveBar.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/ObjectTooltip.h"
#include "ui/tooltips/TooltipController.h"

#include <gtest/gtest.h>

using Kind = InputEvent::Kind;

namespace
{
// A battle that is seen, in a window of 640 x 360 pixels, and played with the mouse.
struct Mouse : BattleFixture, testing::Test
{
    // The hall is 22 tiles wide and 5 high, walls included, and SetScreenSize below is given the
    // same numbers. Rows 1 to 3 are open inside; rows 0 and 4 are rock.
    explicit Mouse(FieldData level = LevelOf({"1111111111111111111111", "1000000000000000000001",
                                              "A000000000000000000009", "1000000000000000000001",
                                              "1111111111111111111111"}))
        : BattleFixture(std::move(level))
    {
        // Input is static. Events or held keys left by an earlier test would otherwise be played
        // into this one, which is why the destructor resets it too.
        Input::Reset();
        Screen::Size = {640, 360};
        // The view is made from a small template of its own, with the children that its components
        // refer to by name. It is spawned before the hub, which hangs below it.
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
    ~Mouse() override
    {
        Input::Reset();
        UserProfile::InitForTitle();
    }

    // One frame is 0.02 s, so 50 make a second; the times in the tests are counted this way. The
    // pointer is updated after the input and before the world, so that the world's frame already
    // sees what it points at.
    void Frames(int count)
    {
        while (count-- > 0)
        {
            Input::BeginFrame();
            UIPointer::Update(TheWorld);
            TheWorld.Frame(0.02);
        }
    }
    // Move, press and release get a frame each, so a click takes 3 frames or 60 ms, and what lies
    // under the pointer is known before the press arrives.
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
    void Press(KeyCode key)
    {
        for (Kind kind : {Kind::KeyPressed, Kind::KeyReleased})
        {
            Input::Feed({.What = kind, .Key = key});
            Frames(1);
        }
    }
    // So that it lies at the upper edge of the window, between the panels. Returns where.
    Vec2 LookFromBelow(Cell cell)
    {
        // The view is aimed 1.2 to the left of the cell and 1.6 below it, so the cell appears to
        // the right of the middle and high up. Its pixel is worked out only after a frame with the
        // new view.
        View->MoveTo(At(cell).Position() - Vec2{1.2f, 1.6f});
        Frames(1);
        return View->FieldToScreen(At(cell).Position());
    }
    static void HoldSpring()
    {
        // This replaces the profile, so whatever a test has unlocked before is gone; unlock more
        // after the call, not before it.
        UserProfile::InitForTitle();
        UserProfile::GameProfile()->UnlockTrap(TrapType::Spring);
        GameUIManager::Panel<TrapPreview>()->Hold(TrapType::Spring);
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

TEST_F(Mouse, HitsTheButtonsOfARingWhereTheyWereFirstSeen)
{
    const Vec2 tile = LookFromBelow(FarLeft);
    Click(tile);
    ASSERT_FALSE(Hub->IsPlayerIdle());
    Frames(10); // it has its size
    // The pixel is noted when the ring has its size but the view may still be moving. From here on
    // the tile may travel over the screen, while the button must stay within a pixel.
    const Vec2 button = *Choice(1).GetComponent<HitArea>()->Pixel();
    Frames(10);
    EXPECT_GT(Distance(View->FieldToScreen(At(FarLeft).Position()), tile), 5) << "the view moves";
    EXPECT_LT(Distance(*Choice(1).GetComponent<HitArea>()->Pixel(), button), 1);
    Click(button);
    EXPECT_TRUE(At(FarLeft).InstalledTrap());
}

TEST_F(Mouse, ReachesWhatAPanelHides)
{
    // Brings the cell exactly below the panel's hit area, points there and reports whether a click
    // would reach the field instead of the panel.
    const auto isReached = [this](Cell cell, const char* panel) {
        Input::Feed({Kind::PointerMoved, Screen::Size / 2});
        Frames(2); // now it is there
        const Vec2 pixel = *Hub->GetObject().FindChild(panel)->GetInChildren<HitArea>()->Pixel();
        // Shifts the view by the gap between the cell and the spot now seen at the pixel: with the
        // spot at x = 5 and the cell at x = 11 it goes 6 to the right.
        View->MoveTo(View->RealPosition() + At(cell).Position() - View->ScreenToField(pixel));
        Frames(1);
        Input::Feed({Kind::PointerMoved, pixel});
        Frames(3);
        EXPECT_EQ(Field::Instance()->GetTile(View->ScreenToField(pixel)), &At(cell));
        return !UIPointer::IsOverInterface();
    };
    Build(TrapType::Spike, {11, 2});
    Battle::Tell(&BattleScreen::OnKillStreakChanged, 5, 0);
    EXPECT_TRUE(isReached({11, 2}, "Panels/Objective"));
    EXPECT_FALSE(isReached({12, 2}, "Panels/Objective")) << "there is nothing to be clicked";
    EXPECT_TRUE(isReached({0, 2}, "Panels/Streak")) << "an entrance";
    EXPECT_FALSE(isReached({2, 2}, "Panels/Streak"));
}

// Each arrow covers the next tile, and above there is no room for one.
TEST_F(Mouse, PlacesTrapsAtTheEdgeOfTheScreenAsFastAsItClicks)
{
    constexpr int TileWidth = 32, Count = 3;       // pixels
    constexpr Vec2 Right = {42, 0}, Off = {13, 9}; // pixels from the tile's middle
    const Vec2 first = LookFromBelow({6, 3});
    HoldSpring();
    for (int i = 0; i < Count; ++i)
        for (Vec2 way : {Off, Right})
        {
            // Off stays inside the tile, whose edge is 16 pixels from its middle, and Right ends
            // in the next one. The click on the second tile falls 32 + 13 = 45 pixels to the right
            // of the first tile's middle, close to the arrow that was clicked at 42 just before;
            // it must start a new trap and not go to the old ring.
            Click(first + Vec2{static_cast<float>(i * TileWidth), 0} + way);
            Frames(4); // 140 ms from click to click
        }
    for (int i = 0; i < Count; ++i)
    {
        const auto* trap = dynamic_cast<const Trap*>(At({6 + i, 3}).InstalledTrap());
        ASSERT_TRUE(trap) << i;
        EXPECT_EQ(trap->GetFacing(), Facing::Right) << i;
    }
}

TEST_F(Mouse, SeesEachArrowByItselfCloseToTheBelt)
{
    constexpr float Width = 39; // pixels
    const Cell place = {6, 3};
    View->MoveTo(At(place).Position() + Vec2{0, 1});
    Frames(1);
    HoldSpring();
    Click(View->FieldToScreen(At(place).Position()));
    Frames(20);
    ASSERT_TRUE(GameUIManager::Panel<BuildMenu>()->IsOpen());
    // Each of the six pairs is measured once. The distance is taken between the middles, so more
    // than 39 pixels keeps arrows of that width apart.
    for (int one = 1; one <= 4; ++one)
        for (int other = one + 1; other <= 4; ++other)
            EXPECT_GT(Distance(*Choice(one).GetComponent<HitArea>()->Pixel(),
                               *Choice(other).GetComponent<HitArea>()->Pixel()),
                      Width)
                << one << " and " << other;
}

TEST_F(Mouse, TakesADoubleClickForOne)
{
    const Cell place = {6, 3};
    const Vec2 tile = LookFromBelow(place), right = tile + Vec2{42, 0};
    const auto& ring = *GameUIManager::Panel<BuildMenu>();
    HoldSpring();
    // Two clicks on one pixel, 60 ms from press to press: the first opens the ring, and by the
    // second an arrow may already lie there. The second has to be swallowed.
    Click(tile);
    Click(tile);
    EXPECT_FALSE(At(place).InstalledTrap()) << "it chose the arrow that had come up there";
    EXPECT_TRUE(ring.IsOpen());
    // The pixel lies beyond the tile's edge, so once the arrow has built the trap, the second
    // click meets the neighbouring tile with the Spring still in the hand.
    Click(right);
    Click(right);
    EXPECT_TRUE(At(place).InstalledTrap());
    EXPECT_FALSE(ring.IsOpen()) << "it asked for the next trap";
}

// Whatever comes between the press and its end: nothing is built, and nothing asks for a direction.
TEST_F(Mouse, BuildsNothingWithAPressThatWasInterrupted)
{
    UserProfile::InitForTitle();
    UserProfile::GameProfile()->UnlockTrap(TrapType::Spring);
    GameManager::Instance()->SetConsumableSkill(0, ConsumableTrapType::Snare);
    auto& hand = *GameUIManager::Panel<TrapPreview>();
    const Cell place = {6, 3};
    const Vec2 tile = LookFromBelow(place), beside = tile + Vec2{20, 0};
    struct
    {
        const char* Name;
        std::function<void()> Happens;
    } const events[] = {
        {"a window", [] { GameUIManager::Panel<PauseMenu>()->TogglePauseMenu(); }},
        {"another program", [] { Input::Feed(InputEvent{Kind::FocusLost}); }},
        {"the next trap", [&] { hand.Hold(TrapType::Spike); }},
        {"a consumable", [&] { hand.HoldConsumable(0); }},
        {"a key that scrolls",
         [&] {
             for (Kind kind : {Kind::KeyPressed, Kind::KeyReleased})
             {
                 Input::Feed({.What = kind, .Key = KeyCode::D});
                 Frames(2);
             }
         }},
    };
    for (const TrapType type : {TrapType::Spike, TrapType::Spring}) // which is turned
        for (const auto& event : events)
        {
            // For Spike the hand holds a Barricade, because one of the events takes up a Spike and
            // must change what is held. Spring is the kind with a direction, so its press is also
            // dragged 20 pixels to the side, past the tile's edge at 16.
            hand.Hold(type == TrapType::Spike ? TrapType::Barricade : type);
            Input::Feed(InputEvent{Kind::PointerMoved, tile});
            Frames(1);
            Input::Feed(InputEvent{Kind::PointerPressed, tile});
            Frames(2);
            if (type == TrapType::Spring)
                Input::Feed(InputEvent{Kind::PointerMoved, beside});
            Frames(2);
            event.Happens();
            Frames(2);
            Input::Feed(InputEvent{Kind::PointerReleased, beside});
            Frames(5);
            EXPECT_FALSE(At(place).InstalledTrap()) << event.Name;
            EXPECT_FALSE(At(place).InstalledConsumableTrap()) << event.Name;
            EXPECT_FALSE(GameUIManager::Panel<BuildMenu>()->IsOpen()) << event.Name;
            // Each round must start with idle tools and no window, or the next press would be
            // disturbed by what this one has left.
            if (auto* menu = GameUIManager::Panel<PauseMenu>(); menu->IsWindowVisible())
                menu->TogglePauseMenu();
            Hub->CloseTools();
            Frames(30);
        }
}

TEST_F(Mouse, KeepsARingWhenTheViewMovesButNotBehindAWindow)
{
    Click(View->FieldToScreen(At(FarLeft).Position()));
    Frames(40);
    const auto& ring = *GameUIManager::Panel<BuildMenu>();
    ASSERT_TRUE(ring.IsOpen());
    View->FollowKeys(1);
    View->MoveByPlayer({0.2f, 0});
    Frames(5);
    EXPECT_TRUE(ring.IsOpen());
    GameUIManager::Panel<PauseMenu>()->TogglePauseMenu();
    Frames(2);
    EXPECT_FALSE(ring.IsOpen());
}

// From farther away one sees more than a ring shows; what is in the hand is wanted there as well.
TEST_F(Mouse, ClosesRingsByTheKeyForTheZoomButKeepsWhatItHolds)
{
    const KeyCode zoom = OptionManager::GetKeyCode(GameKeyType::Zoom, 0);
    Build(TrapType::Spike, {6, 2});
    // The rock gets the ring for building, the tile with the Spike the ring of a trap, so both
    // kinds are tried with the key.
    for (const Cell cell : {FarLeft, Cell{6, 2}})
    {
        Hub->Tap(At(cell).Position());
        Frames(20);
        EXPECT_FALSE(Hub->IsPlayerIdle());
        Press(zoom);
        EXPECT_TRUE(Hub->IsPlayerIdle()) << cell.Row;
        Frames(60);
    }
    HoldSpring();
    Press(zoom);
    EXPECT_EQ(GameUIManager::Panel<TrapPreview>()->Held(), TrapType::Spring);
}

TEST_F(Mouse, StaysInAPauseThatWasThereBeforeTheMenu)
{
    GameManager::Instance()->StartBattle();
    const auto press = [this](KeyCode key) {
        Press(key);
        Frames(40);
    };
    const KeyCode pause = OptionManager::GetKeyCode(GameKeyType::Pause, 0);
    press(pause);
    ASSERT_TRUE(TimeManager::Instance()->IsTacticalPauseOn());
    press(OptionManager::GetKeyCode(GameKeyType::Menu, 0));
    ASSERT_TRUE(GameUIManager::Panel<PauseMenu>()->IsWindowVisible());
    // The same key would switch the tactical pause by itself. With the menu open it must only
    // close the menu, and the pause set before it has to remain.
    press(pause);
    EXPECT_FALSE(GameUIManager::Panel<PauseMenu>()->IsWindowVisible());
    EXPECT_TRUE(TimeManager::Instance()->IsTacticalPauseOn());
}

TEST_F(Mouse, IsWarnedAsLongAsAnAttackGoesOnOutOfSight)
{
    const Object& warning =
        *GameUIManager::Panel<BattleMessages>()->GetObject().FindChild("News/Warning/Warning");
    const auto isWarnedWithin = [&](int frames) {
        bool isWarned = false;
        for (; frames > 0; --frames)
        {
            // Told anew in every frame, like an attack that goes on, at x = 100, far to the right
            // of a level of 22 tiles.
            Battle::Tell(&BattleScreen::ShowNotice, BattleScreen::Notice::Barricade, Vec2{100, 0},
                         3.f);
            Frames(1);
            isWarned |= warning.IsActive();
        }
        return isWarned;
    };
    EXPECT_FALSE(isWarnedWithin(5)) << "nobody attacks yet";
    GameManager::Instance()->StartBattle();
    // The second time shows that a warning put away by hand comes back within 3 s while the attack
    // lasts.
    for (int time = 0; time < 2; ++time)
    {
        EXPECT_TRUE(isWarnedWithin(150));
        GameUIManager::Panel<BattleMessages>()->HideMessage(MessageType::Warning);
        Frames(1);
        EXPECT_FALSE(warning.IsActive());
    }
}

// A ring fills; where all of them recharge, a press of half a second is told so.
TEST_F(Mouse, UsesWhatIsReadyByALongPress)
{
    GameManager& rules = *GameManager::Instance();
    rules.SetConsumableSkill(0, ConsumableTrapType::Snare);
    rules.StartBattle();
    const Object& warning =
        *GameUIManager::Panel<BattleMessages>()->GetObject().FindChild("News/Warning/Warning");
    const auto hold = [&](Cell cell, int frames) {
        const Vec2 pixel = View->FieldToScreen(At(cell).Position());
        Input::Feed(InputEvent{Kind::PointerMoved, pixel});
        Input::Feed(InputEvent{Kind::PointerPressed, pixel});
        // 35 frames are 0.7 s, more than the half second of a long press, and 15 are 0.3 s, which
        // is less.
        Frames(frames);
        Input::Feed(InputEvent{Kind::PointerReleased, pixel});
        Frames(2);
    };
    // The first long press uses the Snare and leaves it recharging. So the last one can only bring
    // the warning, while the short one in between opens something like any click.
    hold({10, 2}, 35);
    EXPECT_TRUE(At({10, 2}).InstalledConsumableTrap());
    EXPECT_FALSE(warning.IsActive());
    hold({12, 2}, 15);
    EXPECT_FALSE(warning.IsActive());
    EXPECT_FALSE(Hub->IsPlayerIdle()) << "a slow click is a click";
    Hub->PutAway();
    Frames(40);
    hold({12, 2}, 35);
    EXPECT_TRUE(warning.IsActive());
    EXPECT_TRUE(Hub->IsPlayerIdle());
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
    const Vec2 home = LookFromBelow(FarLeft);
    const auto moved = [&](Vec2 from) {
        return Distance(View->FieldToScreen(At(FarLeft).Position()), from);
    };
    Click(home);
    Frames(40);
    const Vec2 seen = View->FieldToScreen(At(FarLeft).Position());
    ASSERT_GT(moved(home), 10);
    // Closes the ring by a click elsewhere; 0.4 s later the view still has to be where the ring
    // left it, so that a click at the same pixel opens the ring again with no motion at all.
    Click({600, 100});
    Frames(20);
    Click(seen); // where the ring fits, nothing moves at all
    Frames(100);
    EXPECT_LT(moved(seen), 0.1f);
    Click({600, 100});
    // After 0.8 s without a click the view is already going home. The tile is now on its way
    // between two places, and a click has to find it where it is seen.
    Frames(40);
    const Vec2 passing = View->FieldToScreen(At(FarLeft).Position());
    ASSERT_GT(moved(home), 1) << "it is on its way";
    Click(passing);
    EXPECT_FALSE(Hub->IsPlayerIdle()) << "a click finds what it was aimed at";
    Frames(20);
    // Left alone for 2 s after the last ring, the view has to be back at its first place, not at
    // the one in between where that ring was opened.
    Click({600, 100});
    Frames(100);
    EXPECT_LT(moved(home), 0.1f);
}

TEST_F(Mouse, HasTheViewBackWhenItHasAnsweredAQuestion)
{
    UserProfile::InitForTitle();
    const Vec2 home = View->RealPosition();
    // The hall is three tiles high inside, so the third barricade would close column 3 and the
    // game asks first. The question moves the view, as a ring does.
    for (int row : {1, 2, 3})
        GameUIManager::Panel<BuildMenu>()->Install(At({3, row}), TrapType::Barricade, Facing::Down);
    Frames(40);
    ASSERT_TRUE(GameUIManager::Panel<TileMessageBox>()->IsOpen()) << "no way would be left";
    EXPECT_GT(Distance(View->RealPosition(), home), 0.5f);
    Hub->PutAway();
    Frames(100);
    EXPECT_LT(Distance(View->RealPosition(), home), 0.01f);
}

TEST_F(Mouse, LeavesTheViewWhereThePlayerHasMovedItBesideARing)
{
    Click(View->FieldToScreen(At(FarLeft).Position()));
    Frames(40);
    // A move by the player cancels the way back; closing the ring would otherwise return the view
    // to where it was before. The positions are compared exactly, as not even a small drift is
    // allowed.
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
        *GameUIManager::Panel<BattleMessages>()->GetObject().FindChild("News/Warning/Warning");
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
    // Back over the boss, the tool is put away without a move of the pointer; the warning has to
    // go with it.
    pointAt(place);
    Hub->PutAway();
    Frames(2);
    EXPECT_FALSE(warning.IsActive());
}

// A red frame alone doesn't tell that something can be done about it.
TEST_F(Mouse, IsToldAfterAMomentWhatHasThePlace)
{
    const Cell taken = {10, 2};
    const auto& messages = *GameUIManager::Panel<BattleMessages>();
    const auto rest = [&](Cell cell, int frames) {
        Input::Feed(
            {.What = Kind::PointerMoved, .Position = View->FieldToScreen(At(cell).Position())});
        Frames(frames);
    };
    Build(TrapType::Spike, taken);
    GameManager::Instance()->SetFreeTrapCount(TrapType::Barricade, 1);
    GameUIManager::Panel<TrapPreview>()->Hold(TrapType::Barricade);
    // 0.2 s over the taken tile, then 1.2 s elsewhere: the short stop must not leave a hint that
    // comes up later over a free place.
    rest(taken, 10);
    rest({12, 2}, 60);
    EXPECT_FALSE(messages.IsHinting()) << "he only passed it";
    rest(taken, 60);
    EXPECT_TRUE(messages.IsHinting());
}

// While one reads, numbers may change; and what is explained may be gone without a move.
TEST_F(Mouse, ReadsWhatIsTrueNowUntilItVanishes)
{
    Template::Add("Thing", R"({"components": {"SortingGroup": {"order": 9000}, "UIItem": {},
        "HitArea": {"size": [20, 20]}, "UITooltipObject": {"title": "Thing"}}})");
    // No position is given, so it lies in the middle of the window, at pixel 320, 180, where the
    // pointer is sent below.
    Object& thing = ::Spawn<UIItem>("Thing", Hub->GetObject())->GetObject();
    int count = 1;
    // Asked again while the words are shown, so the changed count appears without a move of the
    // pointer. A click leaves these words standing, unlike those of the plain button in the next
    // test.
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
    // One pixel farther is still the same button, so the press goes on silencing it. Only the way
    // out, 70 pixels off the middle, and back again makes it speak anew.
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
    // No frame passes before this check: the renewal itself must not take the words away, not even
    // for a moment.
    EXPECT_TRUE(words.IsActive());
    Input::Feed(InputEvent{Kind::PointerMoved, {320, 180}});
    Frames(2);
    EXPECT_FALSE(words.IsActive());
}

// The view goes to the entrance for a moment.
TEST_F(Mouse, SeesABossComeInButKeepsThePlaceThatItAimsAt)
{
    auto& panel = *GameUIManager::Panel<BossInfoPanel>();
    View->MoveTo(At({18, 2}).Position());
    Frames(20);
    for (const bool isBuilding : {true, false})
    {
        if (isBuilding)
            HoldSpring();
        else
            Hub->CloseTools();
        const Vec2 before = View->RealPosition();
        Unit& boss = Spawn(UnitType::Boss_Knight, {1, 2});
        boss.SpawnWave = 0;
        panel.OnUnitSpawned(boss);
        Frames(40);
        // Tests both ways in one line: with a trap in the hand the view must stay within 0.01,
        // without one it must have left.
        EXPECT_EQ(Distance(View->RealPosition(), before) < 0.01f, isBuilding);
    }
    const Vec2 entrance = View->RealPosition();
    HoldSpring(); // against him
    // Even after 3 s the view stays at the entrance, because a tool in the hand holds it there;
    // putting the tool away lets it go back.
    Frames(150);
    EXPECT_EQ(View->RealPosition(), entrance);
    Hub->CloseTools();
    Frames(100);
    EXPECT_GT(Distance(View->RealPosition(), entrance), 1);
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
    // Both keys come while the view is under way, within 0.2 s, and must not open the menu over
    // it. The second slot is filled only on arrival, for which the 40 frames below leave time.
    Press(KeyCode::Escape);
    Press(KeyCode::F10);
    EXPECT_FALSE(GameUIManager::Panel<PauseMenu>()->IsWindowVisible());
    EXPECT_FALSE(hasSecond()) << "first the view flies there";
    Frames(40);
    EXPECT_NEAR(View->RealPosition().X, place.X, 0.25f);
    EXPECT_TRUE(hasSecond());
}

// Whoever comes by in a throng would cover the fight with words.
TEST_F(Mouse, HasOnlyThoseExplainedInAFightWhomItStaysOn)
{
    const Object& words = *GameUIManager::Panel<InGameTooltip>()->GetObject().FindChild("Panel");
    const Unit& one = *Units::Spawn(UnitType::Peasant, At({8, 2}).Position());
    const Unit& other = *Units::Spawn(UnitType::Peasant, At({14, 2}).Position());
    const auto isTold = [&](const Unit& unit, int frames) {
        while (frames-- > 0)
        {
            Input::Feed(InputEvent{Kind::PointerMoved, View->FieldToScreen(unit.Position())});
            Frames(1);
        }
        return words.IsActive();
    };
    EXPECT_TRUE(isTold(one, 3)) << "nobody fights yet";
    GameManager::Instance()->StartBattle();
    // 0.3 s on each in turn: over three rounds the time on one unit adds up to 0.9 s, but a change
    // of unit must start the count again.
    for (int i = 0; i < 3; ++i)
    {
        EXPECT_FALSE(isTold(other, 15));
        EXPECT_FALSE(isTold(one, 15));
    }
    // The loop ended on the same unit, so by the end of this call the pointer has been on it for
    // 45 frames in a row.
    EXPECT_TRUE(isTold(one, 30));
}

// Late ones have long names and high levels.
TEST_F(Mouse, ReadsEveryNameInLettersOfOneSize)
{
    auto& card = *::Spawn<InfoCard>("InfoCard", TheWorld.Screen());
    // Clears the list first, so that the comparison at the end sees only what these cards have
    // added to it.
    Missing::Forget();
    for (const LanguageType language : TextManager::AvailableLanguageList())
    {
        TextManager::SetLanguage(language);
        for (const UnitType type : ValuesOf<UnitType>())
            if (const EnemyData* unit = DataManager::GetEnemyData(type))
                for (const std::string& name : unit->Name)
                {
                    ObjectInfo info;
                    info.Title =
                        TextManager::Format("@UI_OfLevel", TextManager::GetLocalizedText(name), 99);
                    card.Show(info);
                }
    }
    TextManager::SetLanguage(LanguageType::English);
    EXPECT_EQ(Missing::All(), std::vector<std::string>());
}

// Whose click teaches or sells compares the prices over all traps.
TEST_F(Mouse, HasNoTrapExplainedWhileShiftIsHeld)
{
    const Object& words = *GameUIManager::Panel<InGameTooltip>()->GetObject().FindChild("Panel");
    ASSERT_TRUE(Traps::Install(At({8, 2}), TrapType::Spike, Facing::Down, {}));
    Input::Feed(InputEvent{Kind::PointerMoved, View->FieldToScreen(At({8, 2}).Position())});
    Frames(3);
    EXPECT_TRUE(words.IsActive());
    // Pressed and not released, so the key counts as held until the destructor resets Input.
    Input::Feed({.What = Kind::KeyPressed, .Key = KeyCode::LeftShift});
    Frames(3);
    EXPECT_FALSE(words.IsActive());
}

// The words below familiar and hero are as long as the language makes them.
TEST_F(Mouse, SeesTheCardOfATrapBesideTheWordsOfCompanions)
{
    GameManager::Instance()->InitHeroicUnit(UnitType::Heroic_Fisherman, At({2, 2}).Position());
    const Trap* trap = Traps::Install(At({8, 2}), TrapType::Spike, Facing::Down, {});
    ASSERT_TRUE(trap);
    // Set before the click, so that the ring comes up with its words in this language. The choice
    // is static and has to be set back at the end.
    TextManager::Speak(LanguageType::Japanese);
    Click(View->FieldToScreen(trap->Position()));
    Frames(20);
    const Object* words = Hub->GetObject().FindChild("TrapMenu/Ring/Company/Hero/Label");
    ASSERT_TRUE(words && words->IsActive());
    EXPECT_FALSE(BoundsBelow(*words, TheWorld.Screen())
                     .Meets(GameUIManager::Panel<InGameTooltip>()->Area()));
    TextManager::Speak(LanguageType::English);
}

// A chamber behind a wall that opens only for a fortune.
static FieldData LevelWithHiddenWall(bool isHidden = true)
{
    // Rows count from below: the second and third strings are rows 3 and 2, and the chamber is
    // columns 4 to 6 of both. The wall, two rows of three tiles put at column 4 and row 2, covers
    // just these. Without it the same place is solid rock.
    FieldData level = LevelOf({"1111111111", isHidden ? "1111000111" : "1111111111",
                               isHidden ? "1111000111" : "1111111111", "A000000009", "1111111111"});
    if (!isHidden)
        return level;
    MovingPlatformData wall;
    wall.Terrain = {"111", "111"};
    wall.Col = 4;
    wall.Row = 2;
    wall.StopTime = 100;
    wall.CoverObjectsBelow = true;
    // The fixture gives 10000 gold, far from the 90000 needed, so the wall stays shut during these
    // tests.
    wall.UncoverConditions = {
        {.EventCondition = InGameEventData::EventConditionType::GoldGreaterOrEqual,
         .Value = 90000}};
    level.MovingPlatformDatas = {wall};
    return level;
}

// Whatever a tool asks about may have gone in the frame in which it is pointed at and clicked.
TEST(Tools, EndWithWhatTheyAskAbout)
{
    // The fixture is used as a plain object here, since the test chooses the level. testing::Test
    // can't be created without a TestBody, so an empty one is given; it is not run.
    struct Hand : Mouse
    {
        using Mouse::Mouse;
        void TestBody() override {}
    } hand(LevelWithHiddenWall());
    GameManager& rules = *GameManager::Instance();
    rules.InitHeroicUnit(UnitType::Heroic_Fisherman, hand.At({2, 1}).Position());
    auto& wall = dynamic_cast<MovingPlatform&>(*Field::Instance()->MovingPlatforms().front());
    hand.Build(TrapType::Spike, {7, 1});
    Trap& trap = hand.Build(TrapType::Spike, {3, 1});
    Trap& spawner = *Traps::Install(*wall.GetTile({0, 0}), TrapType::Spawner_Demon, {}, {});
    // The order counts, because each end destroys something for good. The spawner stands on the
    // wall, so its case has to come before the one that destroys the wall.
    const std::tuple<const char*, std::function<void()>, std::function<void()>> cases[] = {
        {"a ring", [&] { GameUIManager::Panel<TrapMenu>()->Show(trap); },
         [&] { Traps::Remove(trap); }},
        {"the way of a hero",
         [&] { GameUIManager::Panel<MoveCommand>()->Ask(MoveCommand::Who::Hero); },
         [&] { rules.Hero()->Dead(UnitDeathReason::Damage); }},
        {"the meeting point of a trap",
         [&] { GameUIManager::Panel<RangeHighlight>()->Show(spawner); },
         [&] { Traps::Remove(spawner); }},
        {"the meeting point on a wall that opens",
         [&] {
             GameUIManager::Panel<RangeHighlight>()->Show(*wall.GetTile({1, 0}),
                                                          TrapType::Spawner_Demon);
         },
         [&] { wall.GetObject().Destroy(); }}};
    const Vec2 other = hand.View->FieldToScreen(hand.At({7, 1}).Position());
    for (const auto& [name, open, end] : cases)
    {
        open();
        hand.Frames(20);
        Input::Feed({InputEvent::Kind::PointerMoved, other});
        // Move and press arrive in the same frame, and the object ends between press and release.
        // No frame passes between its end and the next check, so IsPlayerIdle has to notice by
        // itself that there is nothing left to ask about.
        Input::Feed({InputEvent::Kind::PointerPressed, other});
        hand.Frames(1);
        EXPECT_FALSE(hand.Hub->IsPlayerIdle()) << name;
        end();
        EXPECT_TRUE(hand.Hub->IsPlayerIdle()) << name;
        Input::Feed({InputEvent::Kind::PointerReleased, other});
        hand.Frames(20);
        hand.Hub->CloseTools(); // the click may have opened what it has met
    }
}

// What the hand finds where a wall hides a chamber with a vault, or where there is rock.
static std::vector<std::string> Finds(bool isHidden)
{
    FieldData level = LevelWithHiddenWall(isHidden);
    if (isHidden)
    {
        // The vault lies in the upper row of the chamber, below the wall: if the hand noticed
        // anything of it, the text for cell 5, 3 would differ from that of the rock.
        DecorationData vault;
        vault.Type = "Vault";
        vault.Col = 5;
        vault.Row = 3;
        vault.IntProperty = 100;
        level.Decorations = {vault};
    }
    struct Hand : Mouse
    {
        using Mouse::Mouse;
        void TestBody() override {}
    } hand(std::move(level));
    UserProfile::InitForTitle();
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        UserProfile::GameProfile()->UnlockTrap(type);
    const Object& words = *GameUIManager::Panel<InGameTooltip>()->GetObject().FindChild("Panel");
    auto& range = *GameUIManager::Panel<TrapPreviewRange>();
    std::vector<std::string> finds;
    // The six tiles of the wall, then the rock beside it and the floor in front of it.
    for (const Cell cell : {Cell{4, 2}, {5, 2}, {6, 2}, {4, 3}, {5, 3}, {6, 3}, {3, 2}, {5, 1}})
    {
        const Vec2 place = hand.At(cell).Position();
        TileBase& tile = *Field::Instance()->GetTopTile(place);
        // Each cell gives one string that begins like "4 2:" and collects what the hand finds and
        // may do there, so that two levels can be compared as text.
        std::string found = Format("{0} {1}:", cell.Column, cell.Row);
        Input::Feed(InputEvent{Kind::PointerMoved, hand.View->FieldToScreen(place)});
        hand.Frames(2);
        if (words.IsActive())
            found += " words";
        for (int type = 0; type < static_cast<int>(ConsumableTrapType::Count); ++type)
            if (ConsumableSlots::IsUsableOn(static_cast<ConsumableTrapType>(type), tile))
                found += Format(" consumable {0}", type);
        for (const auto& [type, trap] : DataManager::GetTrapDatas())
        {
            if (type == TrapType::DecorationBoulder || !TrapOffers::Fits(trap, tile))
                continue;
            const std::vector<Facing> turns = TrapOffers::Turns(trap, tile);
            range.Show(trap, tile, turns);
            found += Format(" {0}", type);
            for (Facing turn : turns)
                found += Format("-{0}", turn);
            // The drawn range is noted by the names and places of its parts. One decimal is enough
            // to tell tiles apart and hides tiny differences between a moving and a fixed tile.
            for (const Renderer* seen : range.GetObject().GetAllInChildren<Renderer>())
                found +=
                    Format("+{0},{1:F1},{2:F1}", seen->GetObject().Name(),
                           seen->GetTransform().Position().X, seen->GetTransform().Position().Y);
        }
        range.Hide();
        finds.push_back(found);
    }
    return finds;
}

TEST(HiddenPlaces, AreRockToTheHand)
{
    // Each call builds its own battle, which is gone before the next one starts, so the two never
    // share a field. Both go through the same cells, so the strings pair up by index.
    const std::vector<std::string> hidden = Finds(true), rock = Finds(false);
    for (std::size_t i = 0; i < rock.size(); ++i)
        EXPECT_EQ(hidden[i], rock[i]);
}
