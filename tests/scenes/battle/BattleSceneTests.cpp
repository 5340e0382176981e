/*
 * Opens the battle scene in a program without a window or sound, and checks the view, the effects,
 * the settings and the pauses. The fixture owns the program and Open hands out the camera of a
 * chosen level. Input is fed as events that take effect in the frames run after it, so a test
 * feeds, lets frames pass and then measures. Time passes only through these frames, which makes
 * every wait exact. Input and options are shared by all tests, so what is changed there is put
 * back.
 */
#include "../../engine/storage/OwnFolder.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/effects/particles/ParticleManager.h"
#include "battle/grid/Field.h"
#include "battle/lighting/FieldLightController.h"
#include "battle/scenery/PitFluidBackground.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "data/options/OptionManager.h"
#include "engine/input/Input.h"
#include "engine/program/Program.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/gpu/Bloom.h"
#include "engine/sprites/shapes/StretchedSprite.h"
#include "engine/ui/UIPointer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "scenes/battle/BattleScene.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/PauseMenu.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/GameInputManager.h"
#include "ui/framework/transitions/BattleRoad.h"

#include <gtest/gtest.h>

namespace
{
using Kind = InputEvent::Kind;

struct OpenBattle : testing::Test
{
    OpenBattle()
        : TheProgram([] {
              Options options;
              options.HasWindow = false;
              options.IsSilent = true;
              // The places of mouse and fingers in the tests are pixels of this size; {640, 360}
              // is its middle.
              options.Width = 1280;
              options.Height = 720;
              return options;
          }())
    {
        World().Drawing = {}; // that takes most of the time, and so do the lights
    }
    // Keys, buttons and fingers still held would otherwise be held in the next test as well.
    ~OpenBattle() override { Input::Reset(); }

    CameraManager& Open(const std::string& level = "L1_OriginDepths")
    {
        StageData stage;
        stage.Level = level;
        // Chosen before the scene is opened, because the battle takes its stage from there.
        BattleRoad::Choose(stage);
        World().ChangeScene("GamePlay");
        Frames(2);
        // There is no field if the level can't be played, and one test opens such a level on
        // purpose.
        if (Field* field = Field::Instance())
            field->GetObject().GetComponent<FieldLightController>()->SetEnabled(false);
        Frames(8); // until the view rests
        return *World().Find("Interface")->GetComponent<CameraManager>();
    }
    // Sixty frames of the default length make one second. Input comes first, then the pointer,
    // then the world, so that what was fed before is seen in the very next frame.
    void Frames(int count, double seconds = 1 / 60.0)
    {
        while (count-- > 0)
        {
            Input::BeginFrame();
            UIPointer::Update(World());
            World().Frame(seconds);
        }
    }
    void Mouse(Kind what, Vec2 place)
    {
        Input::Feed({.What = what, .Position = place});
        Frames(1);
    }
    // Unlike the mouse it runs no frame, so that two fingers can move within the same one.
    void Finger(Kind what, int finger, Vec2 place)
    {
        Input::Feed({.What = what, .Position = place, .Finger = finger});
    }
    ::World& World() { return TheProgram.GetWorld(); }
    // Where the picture is taken from, shaking included; the camera manager's own position knows
    // nothing of that.
    Vec2 ShownPlace() { return World().Find("BattleCamera")->GetTransform().Position(); }
    bool IsCovered() { return World().Find("Flash"); }

    Program TheProgram;
};
} // namespace

TEST_F(OpenBattle, KeepsTheViewWithinTheMargins)
{
    CameraManager& camera = Open();
    camera.SetScreenSize(20, 11);
    // The middle of the field, at 0.16 for each of its 20 by 11 tiles: 20 * 0.16 = 3.2 and 11 *
    // 0.16 = 1.76.
    EXPECT_NEAR(Distance(camera.RealPosition(), {3.2f, 1.76f}), 0, 1e-5f);
    camera.MoveTo({99, 99});
    EXPECT_NEAR(Distance(camera.RealPosition(), {7.36f, 4.6f}), 0, 1e-4f);
    camera.SetZoom(0.75f);
    // The view reaches 3.2 by 1.8 from its middle at scale 1, and 4.2667 by 2.4 at 0.75. The limit
    // draws in by the difference: 7.36 - 1.0667 = 6.2933, and 4.6 - 0.6 = 4.
    EXPECT_NEAR(Distance(camera.RealPosition(), {6.2933f, 4.0f}), 0, 1e-3f);
    camera.SetScreenSize(1, 1); // fits in with all its margins
    camera.SetZoom(0.3f);
    camera.MoveTo({99, -99});
    // What is smaller than the view stays in its middle, wherever the view is sent.
    EXPECT_NEAR(Distance(camera.RealPosition(), {0.16f, 0.16f}), 0, 1e-5f);
}

TEST_F(OpenBattle, ZoomsAroundThePointer)
{
    CameraManager& camera = Open();
    const Vec2 pointer = {900, 300}, before = camera.ScreenToField(pointer);
    Mouse(Kind::PointerMoved, pointer);
    Input::Feed({.What = Kind::WheelTurned, .Wheel = -2});
    for (int i = 0; i < 40; ++i)
    {
        Frames(1);
        // Checked in every frame and not just at the end, since the place under the pointer must
        // hold still while the zoom is on its way.
        EXPECT_NEAR(Distance(camera.ScreenToField(pointer), before), 0, 1e-3f);
    }
    // Each notch is a factor of 1.1, so two of them back give 1 / 1.21, about 0.83.
    EXPECT_NEAR(camera.CurrentScale(), 1 / 1.21f, 1e-3f);
    EXPECT_NEAR(Distance(camera.FieldToScreen(before), pointer), 0, 0.5f);

    // Beyond the limit it springs back, also when the mouse has left the window.
    Input::Feed({.What = Kind::WheelTurned, .Wheel = 9});
    // Nine notches lead well past 1.5. The scale may go beyond this limit while the wheel's turn
    // is fresh, and must then come to rest exactly on it.
    Frames(20);
    EXPECT_GT(camera.CurrentScale(), 1.51f);
    Input::Feed({.What = Kind::PointerLeft});
    Frames(60);
    EXPECT_EQ(camera.CurrentScale(), 1.5f);
}

TEST_F(OpenBattle, FollowsTwoFingersAndThenTheOneThatStays)
{
    CameraManager& camera = Open();
    Finger(Kind::FingerPressed, 1, {500, 300});
    Finger(Kind::FingerPressed, 2, {700, 400});
    Frames(1);
    const Vec2 held = camera.ScreenToField({600, 350});
    Finger(Kind::FingerMoved, 1, {540, 340});
    Finger(Kind::FingerMoved, 2, {700, 420});
    Frames(1);
    // The fingers were 200 by 100 pixels apart and are now 160 by 80, which is a scale of 0.8.
    // Their middle went from {600, 350} to {620, 380} and must have taken the same place of the
    // field along.
    EXPECT_LT(camera.CurrentScale(), 0.85f);
    EXPECT_NEAR(Distance(camera.ScreenToField({620, 380}), held), 0, 1e-3f);

    Finger(Kind::FingerReleased, 1, {540, 340});
    Frames(1);
    // Taken one frame after the first finger left. The other one doesn't move, so from here on the
    // view mustn't either.
    const Vec2 place = camera.RealPosition();
    Frames(2);
    EXPECT_EQ(camera.RealPosition(), place) << "it jumped to the other finger";
}

TEST_F(OpenBattle, GlidesOnAfterAThrowButNotAfterARest)
{
    CameraManager& camera = Open();
    // Pulls 100 pixels to the left in steps of 20, one step a frame, and leaves the button down.
    // Each caller decides how long to hold it before letting go.
    const auto drag = [&] {
        Mouse(Kind::PointerPressed, {640, 360});
        for (float x = 640; x >= 540; x -= 20)
            Mouse(Kind::PointerMoved, {x, 360});
    };
    const Vec2 grabbed = camera.ScreenToField({640, 360});
    drag();
    // But for the way that tells a drag from a tap.
    EXPECT_NEAR(Distance(camera.ScreenToField({540, 360}), grabbed), 0, 0.11f);
    const float atRelease = camera.RealPosition().X;
    Mouse(Kind::PointerReleased, {540, 360});
    Frames(90);
    const float atRest = camera.RealPosition().X;
    EXPECT_GT(atRest, atRelease + 0.2f);
    Frames(10);
    // Compared without tolerance: the glide must really end, not just become slow.
    EXPECT_EQ(camera.RealPosition().X, atRest);

    camera.MoveToCenter();
    drag();
    // The pointer rests for a third of a second, so the speed of the pull must be forgotten when
    // the button is released.
    Frames(20);
    const float held = camera.RealPosition().X;
    Mouse(Kind::PointerReleased, {540, 360});
    Frames(30);
    EXPECT_NEAR(camera.RealPosition().X, held, 0.001f);
}

TEST_F(OpenBattle, GlidesAsFarInLongFramesAsInShortOnes)
{
    CameraManager& camera = Open();
    const auto glide = [&](int frames, double seconds) {
        camera.MoveToCenter();
        camera.ScrollWithMomentum({-0.1f, 0});
        Frames(frames, seconds);
        return camera.RealPosition().X;
    };
    // Both last two seconds, 120 frames of 1/60 and 20 of 0.1. A slowdown counted by frames
    // instead of time would part them.
    EXPECT_NEAR(glide(120, 1 / 60.0), glide(20, 0.1), 0.03f);
}

TEST_F(OpenBattle, MakesThePlayerWaitWhileAScriptMovesTheView)
{
    CameraManager& camera = Open();
    const Vec2 start = camera.RealPosition();
    camera.FocusPoint(start + Vec2{0.15f, 1});
    EXPECT_TRUE(camera.IsForceMoving());
    camera.MoveByPlayer({1, 1});
    Frames(30);
    EXPECT_FALSE(camera.IsForceMoving());
    // Neither the player's step nor the small 0.15 across has moved the view; only the 1 along Y
    // was followed.
    EXPECT_NEAR(Distance(camera.RealPosition(), start + Vec2{0, 1}), 0, 1e-4f);

    camera.ToggleZoom(false);
    Frames(15);
    EXPECT_EQ(camera.CurrentScale(), 0.75f);
    // Both at a time, as when a vault opens.
    camera.FocusPoint(start);
    camera.ZoomIn();
    EXPECT_TRUE(camera.IsForceMoving());
    Frames(30);
    EXPECT_EQ(camera.CurrentScale(), 1);
    EXPECT_NEAR(Distance(camera.RealPosition(), start), 0, 1e-4f);
    // Both movements have to report their end, or the player would be kept waiting after the view
    // has arrived.
    EXPECT_FALSE(camera.IsForceMoving());
    EXPECT_FALSE(camera.IsForceZoom());
}

TEST_F(OpenBattle, ShowsABossComingInAndThenWhatWasSeenBefore)
{
    CameraManager& camera = Open();
    camera.SetZoom(1.5f);
    camera.MoveTo({1.5f, 1});
    const Vec2 start = camera.RealPosition();
    const Vec2 entrance = start + Vec2{1, 0.6f};
    Units::Spawn(UnitType::Boss_Frog, entrance, 0, 1);
    Frames(45);
    // After 45 frames the view stands on the boss, and 120 frames later it is back where the
    // player had left it.
    EXPECT_NEAR(Distance(camera.RealPosition(), entrance), 0, 0.01f);
    Frames(120);
    EXPECT_NEAR(Distance(camera.RealPosition(), start), 0, 0.01f);
}

TEST_F(OpenBattle, GlidesFromTheMarginWithoutAJump)
{
    CameraManager& camera = Open();
    camera.SetScreenSize(20, 11);
    camera.MoveTo({-0.9f, -1});
    const Vec2 start = camera.RealPosition();
    // The start has to lie out in the margin, or the glide below would show nothing.
    ASSERT_LT(start.X, -0.5f);
    camera.FocusPoint({3, 2});
    // A single step of a millisecond, to catch the view right after it has set out.
    Frames(1, 0.001);
    const Vec2 place = camera.RealPosition(), end = {3, 2};
    // The way over this place is as long as the straight one only if the place lies on it. A first
    // jump to the field's edge would make a detour.
    EXPECT_NEAR(Distance(start, place) + Distance(place, end), Distance(start, end), 0.01f);
    Frames(40);
    EXPECT_NEAR(Distance(camera.RealPosition(), {3, 2}), 0, 1e-4f);
    camera.FocusPoint({-0.5f, 2});
    Frames(40);
    EXPECT_EQ(camera.RealPosition().X, 0) << "to the field's edge, not beyond";
}

TEST_F(OpenBattle, HasAPixelForEachPixelOrForEachBasePixel)
{
    CameraManager& camera = Open();
    const auto& picture = World().Find("BattleCamera")->GetComponent<Camera>()->Target();
    camera.SetZoom(0.8f);
    Frames(1);
    EXPECT_EQ(picture->Width(), 1280);
    EXPECT_EQ(picture->Height(), 720);
    OptionManager::SetPixelPerfectMode(true);
    Frames(1);
    // A view of 640 base pixels at scale 1 takes in 640 / 0.8 = 800 of them at this zoom.
    EXPECT_EQ(picture->Width(), 800);
    OptionManager::SetPixelPerfectMode(false);
}

TEST_F(OpenBattle, ShakesTheViewWithoutMovingIt)
{
    CameraManager& camera = Open();
    const Vec2 place = camera.RealPosition(), shown = ShownPlace();
    EffectManager::ShakeCamera(0.3f, 0.01f);
    float farthest = 0;
    for (int i = 0; i < 40; ++i)
    {
        if (i == 5)
            EffectManager::ShakeCamera(0.01f, 0.01f); // a weaker one doesn't end it
        Frames(1);
        // Only frames after the weaker shake count, so the distance below belongs to the first
        // one, still going on.
        if (i > 5)
            farthest = std::max(farthest, Distance(ShownPlace(), shown));
    }
    EXPECT_GT(farthest, 0.05f);
    EXPECT_EQ(camera.RealPosition(), place);
    // Exactly the old place: the shake is added to what is shown and leaves no trace when it ends.
    EXPECT_EQ(ShownPlace(), shown);

    OptionManager::SetUseScreenshake(false);
    EffectManager::ShakeCamera(0.3f, 0.01f);
    Frames(2);
    EXPECT_EQ(ShownPlace(), shown);
    OptionManager::SetUseScreenshake(true);
}

TEST_F(OpenBattle, StaysCoveredThroughFlashes)
{
    CameraManager& camera = Open();
    Units::SpawnAtEntrance(UnitType::Peasant, 0, -1)->Dead(UnitDeathReason::EnterPortal);
    Frames(3);
    EXPECT_TRUE(IsCovered());
    camera.StartRoutine(camera.FadeScreen({0, 0, 0, 1}, 0, 1, 0.1f));
    Frames(10);
    // Comes when the screen is already black. The flash may colour the cover for a while, but has
    // to give the black back instead of clearing it away.
    camera.RedFlash();
    Frames(60);
    ASSERT_TRUE(IsCovered());
    EXPECT_EQ(World().Find("Flash")->GetComponent<StretchedSprite>()->GetColor(),
              (Color{0, 0, 0, 1}));
    // With no duration it is done at once; the check below runs no frame in between.
    camera.StartRoutine(camera.FadeScreen({0, 0, 0, 1}, 1, 0, 0));
    EXPECT_FALSE(IsCovered());
}

TEST(BattleScene, IsTheSameHoweverItIsLookedAt)
{
    // The fixture as a plain object, so that one test can go through two programs, one after the
    // other. The framework demands a TestBody before such an object can be made.
    struct Run : OpenBattle // of the program
    {
        void TestBody() override {}
    };
    const auto play = [](bool isPlayerBusy) {
        Run run;
        run.World().ChangeScene("GamePlay");
        run.Frames(3);
        Field& field = *Field::Instance();
        for (int i = 0; i < 30; ++i)
            Units::SpawnAtEntrance(i % 2 ? UnitType::Peasant : UnitType::Warrior, 0, -1);
        auto& camera = *run.World().Find("Interface")->GetComponent<CameraManager>();
        OptionManager::SetParticleLevel(isPlayerBusy ? 2 : 0);
        for (int i = 0; i < 100; ++i)
        {
            // Ten times in the hundred frames he zooms, scrolls and sets off effects. None of it
            // may take from the battle's random numbers or alter its steps, or the enemies would
            // end up elsewhere.
            if (isPlayerBusy && i % 10 == 0)
            {
                camera.ToggleZoom(false);
                camera.ScrollWithMomentum({0.1f, 0.05f});
                EffectManager::SpawnTextEffect("9", {1, 1}, {}, 0.5f);
                EffectManager::SpawnDistortionRing({1, 1}, {0.2f, 1, 0.4f, 5, 2});
            }
            // Happens in both plays: with the walls of a row gone halfway through, the enemies'
            // ways are also compared after a change of the field.
            if (i == 50)
                for (Tile* tile : field.Tiles())
                    if (tile->IsStaticWall() && tile->Row() == 5)
                        field.FlattenTile(*tile);
            run.Frames(1);
        }
        std::vector<Vec2> places;
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
            places.push_back(unit->Position());
        return places;
    };
    const auto places = play(true);
    // Guards the comparison below, which two empty battles would pass as well.
    EXPECT_GT(places.size(), 20u);
    EXPECT_EQ(play(false), places);
    OptionManager::SetParticleLevel(2);
}

TEST_F(OpenBattle, IsNotNeededForEffects)
{
    World().ChangeScene("GalleryText");
    Frames(2);
    EffectManager::SpawnStoneFragments({1, 1}, 5);
    EffectManager::SpawnRadialSmoke({1, 1}, 5, 0.1f);
    EffectManager::SpawnDistortionRing({1, 1}, {0.2f, 1, 0.2f, 5, 2});
    Frames(20);
    ASSERT_TRUE(ParticleManager::Instance());
    // Of all that was set off, just the five fragments are still counted after 20 frames.
    EXPECT_EQ(ParticleManager::Instance()->AliveParticleCount(), 5u);
    World().ChangeScene("GalleryKeys");
    Frames(2);
    // The manager belongs to its scene and mustn't be left behind when another one opens.
    EXPECT_FALSE(ParticleManager::Instance());
}

TEST_F(OpenBattle, LeadsBackFromAStageThatCannotBePlayed)
{
    Open("NoSuchLevel");
    EXPECT_EQ(Field::Instance(), nullptr);
    EXPECT_TRUE(World().Find("Refusal"));
    Frames(70); // nobody reads faster
    Mouse(Kind::PointerPressed, {640, 360});
    Frames(40);
    EXPECT_EQ(World().SceneName(), "WorldMap");
}

TEST_F(OpenBattle, TakesItsBonusesFromTheProfileWhenItEnds)
{
    Open();
    UserProfile::InitForTitle();
    // Asked for after the profile is set up, and held over the change of scene, so that both looks
    // go to the same one.
    UserProfile& profile = *UserProfile::Instance();
    profile.Bonuses.SlotSize = 3;
    profile.Stage.Run.RelicItems.emplace_back("Common_SecondChance", 0).IsDisabledInBattle = true;
    World().ChangeScene("GalleryText");
    Frames(2);
    // The end of the battle must take back what was lent for its duration: the bonuses, and the
    // mark on a relic already used up.
    EXPECT_EQ(profile.Bonuses.SlotSize, 0);
    EXPECT_FALSE(profile.Stage.Run.RelicItems.front().IsDisabledInBattle);
}

TEST_F(OpenBattle, GivesEveryAttemptAChanceOfItsOwn)
{
    const auto play = [&] {
        Open();
        return Battle::Random().Next(1000000);
    };
    const int first = play();
    // The first number after opening, out of a million. The same one twice would mean that both
    // attempts began from the same seed.
    EXPECT_NE(play(), first);
}

TEST_F(OpenBattle, FollowsTheSettingsWhileItRuns)
{
    Open();
    // Set up before the first option is changed, and there until the test ends.
    const OwnFolder options;
    const Object& field = Field::Instance()->GetObject();
    const Bloom& glow = *World().Find("BattleCamera")->GetComponent<Bloom>();
    const Object& pits = field.GetInChildren<PitFluidBackground>()->GetObject();
    EXPECT_TRUE(glow.IsOn());
    OptionManager::SetUseBloomFilter(false);
    OptionManager::SetShowLiquid(false);
    // No frame lies between the setting and this look, so it has to take effect at once.
    EXPECT_FALSE(glow.IsOn());
    EXPECT_FALSE(pits.IsActive());
    OptionManager::SetUseBloomFilter(true);
    OptionManager::SetShowLiquid(true);
    EXPECT_TRUE(glow.IsOn());
    EXPECT_TRUE(pits.IsActive());
}

TEST_F(OpenBattle, StopsWhereABarricadeFellIfThePlayerWantsIt)
{
    Open();
    const OwnFolder options;
    GameManager::Instance()->StartBattle();
    Frames(5);
    Tile& tile = *Field::Instance()->GetTile(Cell{3, 3});
    OptionManager::SetPauseOnBarricadeDestruction(false);
    // Only the news is spread, no barricade has to fall. The answer hangs on the option as it is
    // at that moment.
    Battle::Tell(&BattleScreen::OnBarricadeDestroyed, tile);
    EXPECT_FALSE(TimeManager::Instance()->IsTacticalPauseOn());
    OptionManager::SetPauseOnBarricadeDestruction(true);
    Battle::Tell(&BattleScreen::OnBarricadeDestroyed, tile);
    EXPECT_TRUE(TimeManager::Instance()->IsTacticalPauseOn());
}

// Who turns away in the middle of it finds it halted; what he had halted himself goes on as he
// says.
TEST_F(OpenBattle, StopsForWhoTurnsAwayUnlessItStandsStillAnyway)
{
    Open();
    GameManager::Instance()->StartBattle();
    Frames(5);
    const TimeManager& time = *TimeManager::Instance();
    auto* menu = GameUIManager::Panel<PauseMenu>();
    menu->TogglePauseMenu();
    // The menu has already halted the time, so turning away adds no second pause, and closing the
    // menu is enough to go on. The second time nothing else holds the battle, and it must stop.
    TheProgram.FocusLost.Raise();
    menu->TogglePauseMenu();
    EXPECT_FALSE(time.IsPaused());
    TheProgram.FocusLost.Raise();
    EXPECT_TRUE(time.IsTacticalPauseOn());
}

TEST_F(OpenBattle, DoesNotGoOnByItselfWhileThePlayerIsAway)
{
    Open();
    GameManager::Instance()->StartBattle();
    Frames(5);
    const TimeManager& time = *TimeManager::Instance();
    // The time stands for as long as this request is kept; giving it an empty one lets go. Such a
    // halt ends by itself, so turning away during it must still leave the battle paused
    // afterwards.
    TimeManager::Request breath = TimeManager::Hold(0); // as a vault's, when it opens
    TheProgram.FocusLost.Raise();
    Frames(5);
    breath = {};
    Frames(2);
    EXPECT_TRUE(time.IsTacticalPauseOn());

    // Lifts the pause, so that the second half starts from a running battle.
    Input::Feed({.What = Kind::KeyPressed, .Key = KeyCode::Space});
    Frames(2);
    ASSERT_FALSE(time.IsPaused());
    breath = TimeManager::Hold(0);
    TheProgram.FocusLost.Raise();
    Frames(5);
    // Pressed while the time is still held. It shows that he has returned, so the pause meant for
    // his absence must not follow when the hold ends.
    Input::Feed({.What = Kind::KeyPressed, .Key = KeyCode::A}); // he is back
    Frames(1);
    breath = {};
    Frames(2);
    EXPECT_FALSE(time.IsPaused());
}
