/*
 * Plays whole battles with random input and checks after each act that nothing went wrong. Enter
 * loads a stage and seeds the dice, Act does one random thing, and a Deeds component writes what
 * came of it on the field into Done, while Story collects the input for the message of a failure.
 * One test puts everything away from time to time by Rest and looks for remains; the other asks
 * FindsAWayOn whether simple actions lead out of any muddle. Both take their seed from the command
 * line, so a play can be repeated.
 */
#include "../title/PlayedGame.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/grid/Field.h"
#include "battle/lighting/FieldLightController.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/traps/TrapData.h"
#include "engine/core/Format.h"
#include "engine/core/Log.h"
#include "engine/math/Random.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIItem.h"
#include "profile/SamplePlayer.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/field/TrapPreview.h"
#include "ui/battle/field/TrapPreviewRange.h"
#include "ui/battle/menus/TrapOffers.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/GameInputManager.h"
#include "ui/framework/input/IControllerWindow.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/tutorial/TutorialManager.h"

using enum TutorialType;

namespace
{
using Kind = InputEvent::Kind;

// Somebody who always has something half done: he presses, holds, drags and types whatever comes to
// him, and begins the next thing before the last one is over.
struct RestlessHands : PlayedGame
{
    // What was done on the field.
    struct Deeds : Component, BattleScreen
    {
        // Leads to the Done of the fixture. Watch sets it before the component hears of anything,
        // for the methods below use it unchecked.
        std::string* Told = nullptr;
        void OnTrapBuilt(Trap&) override { *Told += "built "; }
        void OnTrapSold(Trap&, int) override { *Told += "sold "; }
        void OnConsumableUsed(int, TileBase&) override { *Told += "used "; }
    };

    RestlessHands()
    {
        // Whatever is logged above or beside Info fails the test, together with the story that led
        // to it.
        ListenToLog([this](LogLevel level, std::string_view line) {
            if (level != LogLevel::Info)
                ADD_FAILURE() << line << "\n" << Story;
        });
    }
    ~RestlessHands() override
    {
        // The listener holds a pointer to this fixture, so it goes first.
        ListenToLog({});
        UserProfile::IsShow = false;
        UserProfile::InitForTitle();
    }

    void Begin(const std::string& stage, int seed)
    {
        SamplePlayer::OpenCampaign();
        // One of each way to be placed: at once, turned, with a place to gather, on the ground.
        UserProfile::StageProfile()->SetDeck({TrapType::Dart, TrapType::Axe,
                                              TrapType::Spawner_Demon, TrapType::Barricade,
                                              TrapType::Spike, TrapType::Arcane, TrapType::Spring});
        Enter(stage, seed);
        // So much life and gold that the battle lasts and building seldom fails for want of money.
        GameManager::Instance()->SetLife(100000);
        GameManager::Instance()->AddGold(40000, GoldChangeReason::Cheat);
    }
    void Enter(const std::string& stage, int seed)
    {
        UserProfile::IsShow = true; // the scene leaves the player in his place
        BattleRoad::Choose(*DataManager::GetStageData(stage));
        // Keys and buttons still held from the last stage would otherwise reach into this one.
        Input::Reset();
        World().ChangeScene("GamePlay");
        Frames(3);
        Field::Instance()->GetObject().GetComponent<FieldLightController>()->SetEnabled(false);
        // Seeded anew for each stage, so that the stage and seed at the head of the story are
        // enough to play it again.
        Dice = Random(seed);
        Story = Format("{0}, {1}: ", stage, seed);
    }
    // Anew in each battle: he may begin it once more.
    void Watch()
    {
        // One Deeds for each interface; a second would write every deed twice.
        Object* view = IsFighting() ? World().Find("Interface") : nullptr;
        if (!view || view->GetInChildren<Deeds>())
            return;
        auto& deeds = view->AddChild("Deeds").Add<Deeds>();
        deeds.Told = &Done;
        Battle::Instance()->AddScreen(deeds);
    }
    // Without a GameUIManager there is no battle, and the GameManager is not even asked.
    bool IsFighting() const
    {
        return GameUIManager::Instance() && !GameManager::Instance()->IsOver();
    }
    // Empty also when the window on top lets the keys through, since the field can still be
    // reached then.
    static std::string TopWindow() // none: one can get at the field
    {
        const IControllerWindow* window = ControllerManager::TopWindow();
        return window && !window->LetsKeysThrough()
                   ? dynamic_cast<const Component*>(window)->GetObject().Name()
                   : std::string();
    }

    void Frames(int count)
    {
        while (count-- > 0)
            Frame();
    }
    // The release is only fed here and takes effect in the next frame. With 0 frames, press and
    // release fall into the same one.
    void Press(KeyCode key, int frames = 1)
    {
        Input::Feed({.What = Kind::KeyPressed, .Key = key});
        Frames(frames);
        Input::Feed({.What = Kind::KeyReleased, .Key = key});
    }

    // Mostly where it leads to something: ground for what is in the hand, or a button.
    Vec2 SomePlace()
    {
        // Of ten throws, 0 to 5 choose a tile, 6 to 8 a button and 9 any pixel. Outside a battle
        // it is always 9, as there is no field to ask.
        const int kind = IsFighting() ? Dice.Next(10) : 9;
        std::vector<Vec2> places;
        const auto add = [&](std::optional<Vec2> pixel) {
            if (pixel && pixel->X > 0 && pixel->Y > 0 && pixel->X < 640 && pixel->Y < 360)
                places.push_back(*pixel);
        };
        if (kind < 6)
        {
            const auto* view = World().Find("Interface")->GetComponent<CameraManager>();
            const TrapData* held =
                DataManager::GetTrapData(GameUIManager::Panel<TrapPreview>()->Held());
            // With a trap in the hand, the tiles where it fits. With an empty hand, throws 0 to 2
            // take only tiles that have a trap, and 3 to 5 take any.
            for (const Tile* tile : Field::Instance()->Tiles())
                if (held ? TrapOffers::Fits(*held, *tile) : kind > 2 || tile->InstalledTrap())
                    add(view->FieldToScreen(tile->Position()));
        }
        else if (kind < 9)
            for (const HitArea* area : HitArea::All())
                if (area->Item())
                    add(area->Pixel());
        // Nothing suitable may be on the screen, and then any pixel will do.
        return places.empty() ? SomePixel() : Dice.Item(places);
    }
    Vec2 SomePixel() { return {float(Dice.Next(640)), float(Dice.Next(360))}; }

    void Act()
    {
        // Must come before the act, or the first deeds of a new battle would go unnoticed.
        Watch();
        constexpr KeyCode Keys[] = {
            KeyCode::Alpha1, KeyCode::Alpha2,    KeyCode::Alpha3,      KeyCode::Alpha4,
            KeyCode::Alpha5, KeyCode::Alpha6,    KeyCode::Alpha7,      KeyCode::BackQuote,
            KeyCode::Q,      KeyCode::W,         KeyCode::E,           KeyCode::R,
            KeyCode::A,      KeyCode::Z,         KeyCode::X,           KeyCode::P,
            KeyCode::Tab,    KeyCode::Escape,    KeyCode::F10,         KeyCode::F1,
            KeyCode::Return, KeyCode::LeftShift, KeyCode::LeftControl, KeyCode::Insert};
        // The story is written first, because the event is moved away in the next step.
        const auto happens = [this](InputEvent event, std::string_view name) {
            Story += Format("{0} {1} {2}, ", name, int(event.Position.X), int(event.Position.Y));
            Input::Feed(std::move(event));
        };
        const auto press = [this](KeyCode key) {
            Story += Format("{0}, ", NameOf(key));
            Press(key, Dice.Next(8));
        };
        const Vec2 hand = Input::PointerPosition().value_or(Vec2{320, 180});
        const bool isCovered = !TopWindow().empty() && Dice.Next(3); // out of it leads one key
        // Under a window the range is doubled in two of three cases. Everything from 80 up is then
        // Escape, 120 of 200 throws, so he doesn't stay in there for most of the play.
        const int what = Dice.Next(isCovered ? 200 : 100);
        if (what < 20)
            happens({Kind::PointerMoved, SomePlace()}, "to");
        else if (what < 45) // a click, perhaps with a trap; unless something comes before its end
        {
            // A button still held from an earlier act is released first, so that the press below
            // is a real one.
            if (Input::IsHeld(PointerButton::Left))
                happens({Kind::PointerReleased, hand}, "release");
            // The first seven keys are the digits, one for each trap in the deck that Begin lays
            // out.
            if (Dice.Next(2))
                press(Keys[Dice.Next(7)]);
            const Vec2 place = SomePlace();
            happens({Kind::PointerMoved, place}, "at");
            Frames(Dice.Next(3));
            happens({Kind::PointerPressed, place}, "press");
            Frames(Dice.Next(8));
            if (Dice.OneIn(4))
                press(Dice.Item(std::array{KeyCode::F10, KeyCode::F1, KeyCode::A, Keys[0]}));
            // In one of four cases the button stays down, and a later act has to cope with it.
            if (Dice.Next(4))
                happens({Kind::PointerReleased, place}, "release");
        }
        else if (what < 65)
            happens(
                {Input::IsHeld(PointerButton::Left) ? Kind::PointerReleased : Kind::PointerPressed,
                 hand},
                "press or release");
        else if (what < 68)
            happens({.What = Input::IsHeld(PointerButton::Right) ? Kind::PointerReleased
                                                                 : Kind::PointerPressed,
                     .Position = hand,
                     .Button = PointerButton::Right},
                    "right");
        else if (what < 70)
            happens({.What = Kind::WheelTurned, .Wheel = float(Dice.Within(-3, 3))}, "wheel");
        else if (what < 71)
            happens({Kind::FocusLost}, "focus lost");
        else if (what < 72)
            for (Kind kind : {Kind::FingerPressed, Kind::FingerMoved, Kind::FingerReleased})
                for (int finger : {1, 2})
                {
                    // Both fingers are down before either moves, and both have moved before either
                    // is lifted. Each event has a place of its own, so the fingers jump about.
                    happens({.What = kind, .Position = SomePlace(), .Finger = finger}, "finger");
                    Frames(Dice.Next(4));
                }
        else if (what < 80)
            Frames(Dice.Next(40));
        else
        {
            press(isCovered ? KeyCode::Escape : Dice.Item(std::span(Keys)));
        }
        Frames(Dice.Next(5));
    }

    // Everything is let go and put away: then nothing may be left of it.
    void Rest()
    {
        // Losing the focus releases whatever is held; Escape then closes one window per turn, up
        // to 30, with 60 frames for each to vanish.
        Input::Feed({Kind::FocusLost});
        for (int window = 0; window < 30; ++window)
        {
            Frames(60);
            // Escape can also lead out of the battle, and then there is nothing left to look at.
            if (!IsFighting())
                return;
            GameUIManager::Instance()->CloseTools();
            if (!ControllerManager::TopWindow())
                break;
            Press(KeyCode::Escape);
        }
        const TimeManager& time = *TimeManager::Instance();
        // The game runs at full speed when its time passes more than 0.99 times as fast as the
        // real one.
        const auto goesOn = [&] { return Time::Game.Delta > 0.99f * Time::Real.Delta; };
        for (int i = 0; i < 200 && !goesOn() && !time.IsTacticalPauseOn(); ++i)
            Frame(); // slowness ends gently, and somebody may have to be looked at
        if (ControllerManager::TopWindow()) // a page of help, which came just now
            return;
        // Exactly one must hold: time runs on, or the player has paused it himself. Time that
        // stands without his pause is a leftover, and so is a pause in which it runs.
        EXPECT_NE(goesOn(), time.IsTacticalPauseOn()) << Story;
        EXPECT_TRUE(GameUIManager::Instance()->IsPlayerIdle()) << Story;
        EXPECT_FALSE(GameUIManager::Panel<TrapPreviewRange>()->GetObject().IsSelfActive()) << Story;
    }

    // What somebody does who doesn't know what he has begun: he closes what lies on top, clicks on
    // what is lit, and else tries the other button and the largest key.
    void TryPlainWay()
    {
        // Move, press and release have a frame each, like the click of somebody in no hurry.
        const auto click = [this](PointerButton button, Vec2 pixel) {
            for (const Kind kind :
                 {Kind::PointerMoved, Kind::PointerPressed, Kind::PointerReleased})
            {
                Input::Feed({.What = kind, .Position = pixel, .Button = button});
                Frame();
            }
        };
        // With no window on top and something lit, it is clicked in three of four cases, and the
        // right button and Space share the rest, an eighth each. With nothing lit they have half
        // each.
        const auto lit = Lit();
        if (!TopWindow().empty())
            Press(KeyCode::Escape);
        else if (lit && Dice.Next(4))
            click(PointerButton::Left, *lit);
        else if (Dice.Next(2))
            click(PointerButton::Right, Input::PointerPosition().value_or(Vec2{320, 180}));
        else
            Press(KeyCode::Space);
        Frames(20);
    }
    // Where a lesson points, or a golden button.
    std::optional<Vec2> Lit()
    {
        // A mark counts only while no window covers it. A main button must itself be the topmost
        // thing at its pixel, so one that is hidden behind something is not offered.
        for (const HitArea* area : HitArea::All())
            if (const auto pixel = area->IsOn() ? area->Pixel() : std::nullopt;
                pixel && ((area->GetObject().Name() == "Mark" && TopWindow().empty()) ||
                          (area->Item() && area->Item()->IsMain &&
                           UIPointer::TopmostAt(World(), *pixel) == area)))
                return pixel;
        return {};
    }
    // Without having tidied up before. Whoever has lifted his hands finds it within 20 seconds.
    bool FindsAWayOn()
    {
        constexpr float Patience = 20; // seconds
        // Hands are lifted and a frame has passed before anything is measured, so that the release
        // itself doesn't count as a way on.
        Input::Feed({Kind::FocusLost});
        Frame();
        const double begin = Time::Real.Now, before = Time::Battle.Now;
        const TutorialType step = TutorialManager::TutorialCursor();
        Done.clear();
        while (Time::Real.Now - begin < Patience)
        {
            // A battle that waits for its bell, with no lesson and no window in the way, is no
            // dead end, though its time stands still.
            const bool canBegin = IsFighting() && !GameManager::Instance()->IsStarted() &&
                                  !TutorialManager::IsWatchingTutorial() && TopWindow().empty();
            // Any of these is progress: the battle is over or can begin, something was built, sold
            // or used, half a second of battle time has passed, or the lesson has moved.
            if (!IsFighting() || canBegin || !Done.empty() || Time::Battle.Now > before + 0.5 ||
                TutorialManager::TutorialCursor() != step)
                return true;
            // While the battle runs he only watches; he tries something only when its time stands
            // still.
            if (Time::Battle.Delta > 0)
                Frame();
            else
                TryPlainWay();
        }
        return false;
    }

    Random Dice{0};
    std::string Story, Done;
};
} // namespace

// Another play for each --gtest_random_seed.
TEST_F(RestlessHands, LeaveNothingHalfDoneAndDoNothingBehindAWindow)
{
    // 400 acts with a rest after every 50, so up to 8 rests for each stage.
    constexpr int Rounds = 400, UntilRest = 50;
    DataManager::Init();
    int deeds = 0;
    // The first one; with a portal to place; with hidden walls and pits; without end; with a boss.
    for (const char* stage :
         {"OriginDepths", "MillCrossing", "Octarium", "GlassDunes", "CryptOfTheNecromancer"})
    {
        Begin(stage, GTEST_FLAG_GET(random_seed));
        for (int round = 1; round <= Rounds && IsFighting(); ++round)
        {
            // A deed is wrong only if a window was on top both before and after the act. If it
            // opened or closed in between, the deed may have been done while the field was free.
            const std::string before = TopWindow();
            Done.clear();
            Act();
            deeds += !Done.empty();
            EXPECT_FALSE(!before.empty() && !TopWindow().empty() && !Done.empty())
                << Done << "behind " << before << "; " << Story;
            // While portals are still to be placed, nothing else may be done on the field.
            EXPECT_TRUE(Done.empty() || !IsFighting() ||
                        Field::Instance()->InstallablePortalDatas().empty())
                << Done << "before the portal; " << Story;
            if (round % UntilRest == 0 && IsFighting())
                Rest();
        }
    }
    // Guards the checks above, which would all pass if no act ever reached the field.
    EXPECT_GT(deeds, 0) << "whatever he does, he does behind windows";
}

TEST_F(RestlessHands, AlwaysFindAPlainWayOn)
{
    DataManager::Init();
    // ASSERT_TRUE leaves only this lambda, so a play that got stuck ends there and the next one
    // still begins.
    const auto play = [this] {
        constexpr int Rounds = 200, UntilLost = 10;
        for (int round = 1; round <= Rounds && IsFighting(); ++round)
        {
            Act();
            if (round % UntilLost == 0)
            {
                ASSERT_TRUE(FindsAWayOn()) << "step " << NameOf(TutorialManager::TutorialCursor())
                                           << ", window " << TopWindow() << "; " << Story;
            }
        }
    };
    for (const char* stage : {"OriginDepths", "GroveVault", "GlassDunes"})
    {
        Begin(stage, GTEST_FLAG_GET(random_seed));
        // Begun at once, since a battle that waits for its bell would count as a way on and prove
        // nothing.
        GameManager::Instance()->StartBattle();
        play();
    }
    // And new players, whose lessons go on by themselves meanwhile.
    constexpr int Lessons = 8;
    // Even numbers play the first stage from FocusWall, odd ones the second from RouteQuestion,
    // four times each. The number is added to the seed, so that no two of them play alike.
    for (int seed = 0; seed < Lessons; ++seed)
    {
        const bool isFirst = seed % 2 == 0;
        UserProfile::InitForTitle();
        // Fetched after InitForTitle and filled in before Enter, so that the scene starts with
        // this progress.
        UserGameProfile& player = UserProfile::Instance()->Game;
        player.TutorialProgress = static_cast<int>(isFirst ? None : TutorialType::Start);
        player.TutorialStep = static_cast<int>(isFirst ? FocusWall : RouteQuestion);
        Enter(std::string(isFirst ? GameConstants::Stage_L1 : GameConstants::Stage_L2),
              GTEST_FLAG_GET(random_seed) + seed);
        if (!isFirst)
            TutorialManager::Instance()->ForceShowTutorial(RouteExplain);
        play();
    }
}
