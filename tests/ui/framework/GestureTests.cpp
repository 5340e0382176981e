/*
 * Feeds raw pointer, finger and key events into Input and checks what GameInputManager,
 * CameraManager and the items of the interface make of them. The fixture builds the hands and
 * their camera from small templates and lets their signals append a word to one string, Heard. A
 * test plays some frames, then compares that string and empties it with TakeHeard, so the order of
 * words is the order in which things happened. Events that are fed without a frame between them
 * arrive together in the next one, and several tests depend on that.
 */
#include "data/options/OptionManager.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/particles/Line.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/GameInputManager.h"

#include <gtest/gtest.h>

using Kind = InputEvent::Kind;

// The battlefield fills a window of 640 x 360 pixels: 100 to a unit, with its middle at 0, 0. Each
// frame takes 0.02 seconds.
class Gestures : public testing::Test
{
protected:
    Gestures()
    {
        // Input keeps its state outside the fixture, so it is reset here and again in the
        // destructor; otherwise a key or button still down would reach into the next test.
        Input::Reset();
        Screen::Size = {640, 360};
        Template::Add("BattleCamera", R"({"components": {"Camera": {}}})");
        Template::Add("Hands", R"({
            "components": {"CameraManager": {"interfaceCamera": "Camera", "screen": "Picture",
                                             "fullscreenFlash": "Flash"},
                           "GameInputManager": {"cameraManager": ".", "holdRing": "Ring"}},
            "children": {"Ring": {"components": {"Line": {}}}, "Camera": {"components": {"Camera": {}}},
                         "Picture": {"components": {"TextureRenderer": {}}},
                         "Flash": {"components": {"StretchedSprite": {}}}}})");
        Hands = Spawn<GameInputManager>("Hands", TheWorld.Screen());
        View = Hands->GetObject().GetComponent<CameraManager>();
        View->SetScreenSize(40, 40);
        View->MoveTo({0, 0});
        // The inner lambda copies the word, because the signal calls it long after tell has
        // returned.
        const auto tell = [this](std::string what) { return [=, this](Vec2) { Heard += what; }; };
        Hands->Tapped.Add(Hands, tell("tap "));
        Hands->LetGo.Add(Hands, tell("let go "));
        Hands->SecondClicked.Add(Hands, [this] { Heard += "second "; });
        Hands->HoldFinished.Add(Hands, tell("filled "));
        // The hold comes by reference: the listener answers by writing into it. Use is read at
        // that moment, so a test can change the answer before each press.
        Hands->Held.Add(Hands, [this](GameInputManager::Hold& hold) {
            Heard += "hold ";
            hold.Use = Use;
        });
        Hands->Commanded.Add(Hands, [this](GameInputManager::Command command) {
            Heard += std::string(NameOf(command.What)) + std::to_string(command.Index) + " ";
        });
        Hands->BackPressed.Add(Hands, [this] { Heard += "back "; });
        // Puts the pointer in the middle of the window and runs one frame, so that a test starts
        // with a known place.
        Frame({Kind::PointerMoved, {320, 180}});
    }
    ~Gestures() override { Input::Reset(); }

    void Frame(InputEvent event)
    {
        Input::Feed(std::move(event));
        Frames(1);
    }
    // The order matters: BeginFrame takes in what was fed, UIPointer then finds the item under the
    // pointer, and only after that does the world move and the hands act on it.
    void Frames(int count)
    {
        while (count-- > 0)
        {
            Input::BeginFrame();
            UIPointer::Update(TheWorld);
            TheWorld.Frame(0.02);
        }
    }
    // Takes two frames, one with the key down and one in which it comes up.
    void Press(KeyCode key)
    {
        InputEvent event{Kind::KeyPressed};
        event.Key = key;
        Frame(event);
        event.What = Kind::KeyReleased;
        Frame(event);
    }
    std::string TakeHeard() { return std::exchange(Heard, {}); }

    World TheWorld;
    GameInputManager* Hands;
    CameraManager* View;
    GameInputManager::Hold::Answer Use = GameInputManager::Hold::Answer::NoUse;
    std::string Heard;
};

TEST_F(Gestures, APressIsATapADragOrAHold)
{
    // At 100 pixels to a unit, 7 pixels are 0.07 units, which a trembling hand may make within a
    // tap.
    Frame({Kind::PointerPressed, {320, 180}});
    Frame({Kind::PointerMoved, {327, 180}}); // less than a quarter of a tile
    Frame({Kind::PointerReleased, {327, 180}});
    EXPECT_EQ(TakeHeard(), "tap ");

    Frame({Kind::PointerPressed, {320, 180}});
    // 20 pixels are enough for a drag, and going back to the start doesn't turn it into a tap
    // again.
    Frame({Kind::PointerMoved, {340, 180}});
    Frame({Kind::PointerMoved, {320, 180}});
    Frame({Kind::PointerReleased, {320, 180}});
    EXPECT_EQ(TakeHeard(), "let go "); // also where it began

    using Answer = GameInputManager::Hold::Answer;
    // Between press and release lie the given frames of 0.02 seconds: 40 are 0.8 seconds, 20 are
    // 0.4 and 5 are 0.1.
    const auto hold = [this](Answer use, int frames) {
        Use = use;
        Frame({Kind::PointerPressed, {320, 180}});
        Frames(frames);
        Frame({Kind::PointerReleased, {320, 180}});
        return TakeHeard();
    };
    // Where holding has no use, the release still counts as a tap, however late it comes.
    EXPECT_EQ(hold(Answer::NoUse, 40), "hold tap ");
    EXPECT_EQ(hold(Answer::TooEarly, 40), "hold filled ");
    // Too early to use, the hold takes nothing from the player: let go before it is filled, it is
    // a tap. After Begun the same release gives nothing at all.
    EXPECT_EQ(hold(Answer::TooEarly, 20), "hold tap ");
    EXPECT_EQ(hold(Answer::Begun, 40), "hold filled ");
    EXPECT_EQ(hold(Answer::Begun, 20), "hold "); // let go while the ring fills
    // A press this short isn't yet told as a hold.
    EXPECT_EQ(hold(Answer::Begun, 5), "tap ");
}

// What is pressed still stands where the player sees it.
TEST_F(Gestures, AreReadBeforeTheBattleMoves)
{
    // Serves only as the owner under which the listener is added.
    const Living battle;
    TheWorld.BodiesMoving.Add(&battle, [this] { Heard += "step "; });
    Frame({Kind::PointerPressed, {320, 180}});
    // Drops what the frame of the press has said, so that the comparison sees the frame of the
    // release alone. In it the tap has to come before the step.
    TakeHeard();
    Frame({Kind::PointerReleased, {320, 180}});
    EXPECT_EQ(TakeHeard(), "tap step ");
    Frame({.What = Kind::KeyPressed, .Key = KeyCode::Escape});
    EXPECT_EQ(TakeHeard(), "back step ");
}

TEST_F(Gestures, ARingFillsWhereTheHandRests)
{
    const auto& ring = *Hands->GetObject().FindChild("Ring")->GetComponent<Line>();
    Use = GameInputManager::Hold::Answer::Begun;
    Frame({Kind::PointerPressed, {320, 180}});
    EXPECT_FALSE(ring.IsOn());
    // With the frame of the press these are 12 frames, 0.24 seconds, by which time the hold has
    // begun.
    Frames(11);
    EXPECT_TRUE(ring.IsOn());
    const auto before = ring.Points().size();
    Frames(5);
    // The ring gains more than one point in a frame, so it grows visibly while the hand rests.
    EXPECT_GT(ring.Points().size(), before + 5);
    Frame({Kind::PointerReleased, {320, 180}});
    EXPECT_FALSE(ring.IsOn());
}

// Which gives it back after a while. However short the click is, it is meant for what the player
// has seen, and he takes a moment to see that the view has set out.
TEST_F(Gestures, AClickMeetsWhatWasSeenAlsoWhileTheViewSlidesBack)
{
    // In seconds: 0.7 of rest before the view sets out, 0.12 in which the player hasn't noticed
    // it, and 0.3 for the way.
    constexpr int Pause = 35, Unseen = 6, Way = 15; // frames
    View->MoveToCenter();
    const Vec2 home = View->RealPosition();
    std::optional<Vec2> tapped;
    // The pointer is in the middle of the window, so the place that is tapped is the place the
    // view was taken to be at. That is why it can be compared with the view's position.
    Hands->Tapped.Add(&TheWorld.Screen(), [&](Vec2 place) { tapped = place; });
    // Goes from 32 frames to 52 in steps of two: before the view sets out, in the unnoticed
    // moment, on the way, and after it has arrived.
    for (int wait = Pause - 3; wait < Pause + Way + 3; wait += 2)
    {
        View->Shift({0, 1});
        Frames(30);
        View->ComeBack();
        // Taken before any waiting, as the place the player has been looking at.
        const Vec2 away = View->RealPosition();
        Frames(wait);
        // Up to 40 frames the click belongs to the old place, from 42 on to where the view is by
        // then.
        const Vec2 seen = wait < Pause + Unseen ? away : View->RealPosition();
        tapped.reset();
        // Both events go into one frame, which makes the click as short as it can be.
        Input::Feed({Kind::PointerPressed, {320, 180}});
        Input::Feed({Kind::PointerReleased, {320, 180}});
        Frames(2);
        ASSERT_TRUE(tapped) << "after " << wait << " frames";
        EXPECT_LT(Distance(*tapped, seen), 0.01f) << "after " << wait << " frames";
        // Long enough for a full rest and the whole way, even if the click should have started
        // them anew.
        Frames(Pause + Way + 3);
        EXPECT_LT(Distance(View->RealPosition(), home), 0.01f) << "it comes back all the same";
    }
}

// A finger can't point at things: it taps once to be told, and once more to act.
TEST_F(Gestures, SomeButtonsExplainThemselvesFirst)
{
    Template::Add("Perk", R"({"components": {"UIItem": {"explainsFirst": true},
                                             "HitArea": {"size": [100, 100]}}})");
    UIItem& perk = *Spawn<UIItem>("Perk", TheWorld.Screen());
    perk.Clicked.Add(&perk, [this] { Heard += "perk "; });
    // The last frame lets the item settle after the release, before the test looks at it.
    const auto tap = [this](Vec2 place, bool isFinger = true) {
        for (Kind kind : {Kind::PointerPressed, Kind::PointerReleased})
        {
            InputEvent event{kind, place};
            event.IsFromFinger = isFinger;
            Frame(event);
        }
        Frames(1);
    };
    // The first tap only leaves the item pointed at. Neither the item nor the field behind it
    // hears a click.
    tap({320, 180});
    EXPECT_TRUE(perk.IsOver());
    EXPECT_EQ(TakeHeard(), "");
    tap({320, 180});
    EXPECT_EQ(TakeHeard(), "perk ");
    tap({600, 20}); // elsewhere
    EXPECT_FALSE(perk.IsOver());
    // The tap beside the item may reach the field, which is of no interest here.
    TakeHeard();
    tap({320, 180}, false);
    EXPECT_EQ(TakeHeard(), "perk "); // the mouse has pointed at it already
}

TEST_F(Gestures, APressOnTheInterfaceNeverReachesTheField)
{
    Template::Add("Panel", R"({"components": {"UIItem": {}, "HitArea": {"size": [100, 100]}}})");
    Spawn<UIItem>("Panel", TheWorld.Screen());
    const float before = View->RealPosition().X;
    // The panel reaches 50 pixels to each side of the middle, so the pointer leaves it at 370 and
    // ends far outside. The press still belongs to the panel: no tap, no drag, and the view stays.
    Frame({Kind::PointerPressed, {320, 180}});
    Frame({Kind::PointerMoved, {500, 180}});
    Frame({Kind::PointerReleased, {500, 180}});
    EXPECT_EQ(TakeHeard(), "");
    EXPECT_EQ(View->RealPosition().X, before);
}

TEST_F(Gestures, AButtonBelowTheViewIsClickedByATremblingHand)
{
    Template::Add("Bell", R"({"components": {"UIItem": {}, "HitArea": {"size": [100, 100]}}})");
    // Hangs under the object of the hands, not directly under the screen as the panel does.
    UIItem& bell = *Spawn<UIItem>("Bell", Hands->GetObject());
    bell.Clicked.Add(&bell, [this] { Heard += "bell "; });
    Frame({Kind::PointerPressed, {320, 180}});
    // 30 pixels would be a drag on the field, but the pointer is still on the bell, whose edge is
    // at 370, so it is a click.
    Frame({Kind::PointerMoved, {350, 180}});
    Frame({Kind::PointerReleased, {350, 180}});
    EXPECT_EQ(TakeHeard(), "bell ");
}

// What it uncovers was not meant: neither by a quick tap, nor by the second click of a double one.
TEST_F(Gestures, AClickEndsWithTheDialogThatItCloses)
{
    Template::Add("No", R"({"components": {"UIItem": {}, "HitArea": {"size": [100, 100]}}})");
    // The dialog may be switched off or destroyed by its own click, and the field has to stay
    // quiet in both cases.
    for (const bool isEnded : {false, true})
    {
        UIItem& no = *Spawn<UIItem>("No", TheWorld.Screen());
        no.Clicked.Add(&no, [&no, isEnded] {
            isEnded ? no.GetObject().Destroy() : no.GetObject().SetActive(false);
        });
        // Press and release share one frame; the given frames then pass before the next click.
        const auto click = [this](int frames) {
            Input::Feed({Kind::PointerPressed, {320, 180}});
            Frame({Kind::PointerReleased, {320, 180}});
            Frames(frames);
            return TakeHeard();
        };
        EXPECT_EQ(click(3), "");
        // This second click comes only four frames after the first and is swallowed although
        // nothing lies in its way any more. After another 30 frames the third one reaches the
        // field.
        EXPECT_EQ(click(30), "");
        EXPECT_EQ(click(3), "tap ");
    }
}

TEST_F(Gestures, TwoFingersAreNeverATap)
{
    const auto finger = [](Kind kind, int number, Vec2 place) {
        InputEvent event{kind, place};
        event.Finger = number;
        return event;
    };
    Frame(finger(Kind::FingerPressed, 1, {300, 180}));
    Frame(finger(Kind::FingerPressed, 2, {340, 180}));
    // The fingers come from 40 to 36 pixels apart, which makes the view smaller than 1.
    Frame(finger(Kind::FingerMoved, 2, {300 + 36, 180}));
    EXPECT_LT(View->ZoomCurrent(), 1);
    Frame(finger(Kind::FingerReleased, 2, {336, 180}));
    Frame(finger(Kind::FingerReleased, 1, {300, 180}));
    // Only the tap is looked for, since other words may rightly be heard.
    EXPECT_EQ(TakeHeard().find("tap"), std::string::npos);
}

TEST_F(Gestures, WhoBlocksThemKeepsThePlayersHandsOff)
{
    {
        // Each block lasts as long as the object that is returned, so both end with the braces.
        // Dropping the result would lift the block at once.
        const auto all = GameInputManager::Block();
        const auto scrolling = GameInputManager::Block(GameInputManager::Part::Scrolling);
        Frame({Kind::PointerPressed, {320, 180}});
        Frame({Kind::PointerReleased, {320, 180}});
        Press(KeyCode::E);
        EXPECT_EQ(TakeHeard(), "");
        // The back key is still heard while everything is blocked, so a player can always get out.
        Press(KeyCode::Escape);
        EXPECT_EQ(TakeHeard(), "back ");
    }
    Press(KeyCode::E);
    EXPECT_EQ(TakeHeard(), "CallNextWave0 ");
}

TEST_F(Gestures, KeysScrollAsLongAsTheyAreHeld)
{
    const Vec2 before = View->RealPosition();
    InputEvent key{Kind::KeyPressed};
    key.Key = KeyCode::RightArrow;
    Frame(key);
    Frames(9);
    const Vec2 way = View->RealPosition() - before;
    // The frame of the press and nine more, at 4 units in a second: 10 * 0.02 * 4 = 0.8.
    EXPECT_NEAR(way.X, 10 * 0.02f * 4, 0.01f);
    EXPECT_EQ(way.Y, 0);
    key.What = Kind::KeyReleased;
    Frame(key);
    const Vec2 after = View->RealPosition();
    Frames(5);
    // Compared exactly: after the key is up the view must not glide on.
    EXPECT_EQ(View->RealPosition(), after);
}

TEST_F(Gestures, KeysGoToWhatIsOpen)
{
    // Indices count from zero, so the key 3 means trap 2.
    Press(KeyCode::Alpha3);
    Press(KeyCode::Q);
    EXPECT_EQ(TakeHeard(), "Trap2 Consumable1 ");

    for (Kind kind : {Kind::KeyPressed, Kind::KeyReleased})
        for (KeyCode key : {KeyCode::Alpha3, KeyCode::E, KeyCode::Escape}) // all at once
            Input::Feed({.What = kind, .Key = key});
    Frames(2);
    EXPECT_EQ(TakeHeard(), "back ") << "it goes before all others";
    // Both keys go down in one frame. The call of the wave is heard first although the trap's key
    // was fed first, so the order is that of the manager, not of the events.
    Input::Feed({.What = Kind::KeyPressed, .Key = KeyCode::Alpha3});
    Frame({.What = Kind::KeyPressed, .Key = KeyCode::E});
    Input::Feed({.What = Kind::KeyReleased, .Key = KeyCode::Alpha3});
    Frame({.What = Kind::KeyReleased, .Key = KeyCode::E});
    EXPECT_EQ(TakeHeard(), "CallNextWave0 Trap2 ");

    GameInputManager::KeyRules rules;
    // The rules are captured by reference, so each later assignment counts from the next key on.
    Hands->AskKeyRules = [&] { return rules; };
    rules.IsTrapMenuOpen = true;
    Press(KeyCode::Alpha3);
    Press(KeyCode::E);
    Press(KeyCode::Z);
    Press(KeyCode::R);
    EXPECT_EQ(TakeHeard(), "TrapUpgrade2 FocusToFamiliar0 ToggleZoom0 ");

    // Fields that aren't named go back to their defaults, so the trap menu counts as closed again.
    rules = {.AllowsCompany = false}; // while one learns to build
    Press(KeyCode::Z);
    Press(KeyCode::X);
    EXPECT_EQ(TakeHeard(), "");

    // During a tutorial only the key for building passes; the consumable and the call of a wave
    // are silent.
    rules = {.IsTutorialRunning = true, .AllowsBuilding = true};
    Press(KeyCode::Alpha3);
    Press(KeyCode::Q);
    Press(KeyCode::E);
    EXPECT_EQ(TakeHeard(), "Trap2 ");

    rules = {};
    Template::Add("Book", R"({"active": false, "components": {"UIPanel": {}, "SortingGroup": {},
        "UIWindow": {"contents": "Contents"}}, "children": {"Contents": {}}})");
    auto& book = *Spawn<UIWindow>("Book", TheWorld.Screen());
    auto& other = *Spawn<UIWindow>("Book", TheWorld.Screen());
    book.ShowWindow();
    other.ShowWindow(); // in the same frame
    // The window that was shown last is on top, even within one frame, and one key press closes
    // only that one.
    Press(KeyCode::Escape);
    EXPECT_TRUE(book.IsWindowVisible());
    EXPECT_FALSE(other.IsWindowVisible());
    // The open window keeps the trap's key from the field, while F1 still gets through.
    Press(KeyCode::Alpha3);
    Press(KeyCode::F1);
    EXPECT_EQ(TakeHeard(), "ToggleTutorialMenu0 ");
    Press(KeyCode::Escape); // closes the window
    Press(KeyCode::Alpha3);
    EXPECT_EQ(TakeHeard(), "Trap2 ");
}
