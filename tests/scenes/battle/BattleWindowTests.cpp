/*
 * Plays whole battle scenes without a window or sound at three screen sizes and checks how
 * interface, camera and field share the screen. The fixture owns the program and the sample
 * player. Open loads a stage and hands back its camera manager once the view rests, and Frames
 * steps input, pointer and world together. The tests reach field, battle and lair through
 * Instance(), so Open has to come before that. Positions are asked from the camera in pixels, and
 * input is fed in as events or clicked straight on an item.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/effects/texts/TextEffect.h"
#include "battle/expansion/LairGrowth.h"
#include "battle/grid/Field.h"
#include "battle/lighting/FieldLightController.h"
#include "battle/traps/Traps.h"
#include "battle/units/heroes/Familiar.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "data/traps/TrapData.h"
#include "engine/input/Input.h"
#include "engine/program/Program.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPointer.h"
#include "meta/encyclopedia/NewNoticeContainer.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/tooltips/StageBriefing.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <set>

namespace
{
// Of a window; the interface stands at its edges.
struct BattleWindow : testing::TestWithParam<std::pair<int, int>>
{
    // The program takes its options when it is built, so they are put together within the
    // initializer list. The lambda needs no capture because GetParam is static; first is the width
    // and second the height.
    BattleWindow()
        : TheProgram([] {
              Options options;
              options.HasWindow = false;
              options.IsSilent = true;
              options.Width = GetParam().first;
              options.Height = GetParam().second;
              return options;
          }())
    {
        World().Drawing = {};
        SamplePlayer::OpenCampaign();
        UserProfile::IsShow = true; // the scene leaves him in his place
        UserProfile::Instance()->Game.HasSeenTraitLesson = true;
    }
    // This body runs before TheProgram is destroyed, so the profile and the input are reset while
    // the program still lives. Both are static and would otherwise carry over into the next test.
    ~BattleWindow() override
    {
        UserProfile::IsShow = false;
        UserProfile::InitForTitle();
        Input::Reset();
    }
    ::World& World() { return TheProgram.GetWorld(); }
    void Frames(int count)
    {
        while (count-- > 0)
        {
            // A test feeds its events first and calls Frames afterwards. Input therefore begins
            // the frame, then the pointer takes it up, and the world moves last.
            Input::BeginFrame();
            UIPointer::Update(World());
            // Each step is a thirtieth of a second, so Frames(30) gives the world one second and
            // Frames(3) a tenth.
            World().Frame(1 / 30.0);
        }
    }
    CameraManager& Open(const StageData& stage)
    {
        // The scene is loaded by its name alone, so the stage has to be chosen before the change.
        BattleRoad::Choose(stage);
        World().ChangeScene("GamePlay");
        Frames(2);
        // Without a field this is passed over, so that a test can report the missing field with
        // the name of the stage instead of crashing here.
        if (Field* field = Field::Instance())
            field->GetObject().GetComponent<FieldLightController>()->SetEnabled(false);
        Frames(14); // until the view rests
        // It belongs to the scene just loaded. Whoever opens several stages must take the new
        // reference each time, as the loop over all stages does.
        return *World().Find("Interface")->GetComponent<CameraManager>();
    }
    // What takes a click there; none: the field.
    const HitArea* Over(const CameraManager& view, const Tile& tile)
    {
        const Vec2 pixel = view.FieldToScreen(tile.Position());
        // A tile outside the screen also gives null, the same as one that lies free. Whoever wants
        // to know that a tile can be seen must check the screen as well, as the count of building
        // places does.
        const bool isSeen = Rect{{}, Screen::Size}.Contains(pixel);
        return isSeen ? UIPointer::TopmostAt(World(), pixel) : nullptr;
    }

    Program TheProgram;
};
} // namespace

TEST_P(BattleWindow, ShowsNobodyWhoComesOrGoesUnderAPanel)
{
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        CameraManager& view = Open(stage);
        ASSERT_TRUE(Field::Instance()) << stage.UniqueID;
        // Collects the parents of all covering areas, so that a failure names every panel in the
        // way and not just the first.
        std::string hidden;
        for (const Tile* tile : Field::Instance()->Tiles())
            if (tile->IsStartingPoint || tile->IsPortal())
                if (const HitArea* panel = Over(view, *tile))
                    hidden += panel->GetObject().Parent()->Name() + " ";
        EXPECT_EQ(hidden, "") << stage.UniqueID;

        // One sees where to build, and not only a lake.
        const TrapData *onFloor = DataManager::GetTrapData(TrapType::Spike),
                       *inWall = DataManager::GetTrapData(TrapType::Dart);
        // A place counts if either the floor trap or the wall trap fits. Seen means both on the
        // screen and under no panel, since Over alone doesn't tell these apart.
        int places = 0, seen = 0;
        for (const Tile* tile : Field::Instance()->Tiles())
            if (tile->IsTrapBuildAvailable(*onFloor) || tile->IsTrapBuildAvailable(*inWall))
            {
                ++places;
                seen += Rect{{}, Screen::Size}.Contains(view.FieldToScreen(tile->Position())) &&
                        !Over(view, *tile);
            }
        // At least a quarter must be seen, reckoned in whole numbers: of 40 places 10 are enough
        // (40 >= 40), 9 are not (36 < 40). A stage without places passes with 0 >= 0.
        EXPECT_GE(4 * seen, places) << stage.UniqueID;

        // And whoever wants to build somewhere can move that out from below them, also from afar.
        for (const float scale : {view.CurrentScale(), view.ZoomMin()})
        {
            // Both scales were read before the loop began, so the first is still the one the stage
            // opened with. The frame lets the new scale settle before the tiles are tried one by
            // one.
            view.LookFrom(scale);
            Frames(1);
            for (const Tile* tile : Field::Instance()->Tiles())
                if (tile->IsTrapBuildAvailable(*onFloor) || tile->IsTrapBuildAvailable(*inWall))
                {
                    view.MoveTo(tile->Position());
                    EXPECT_FALSE(Over(view, *tile))
                        << stage.UniqueID << " " << tile->GetCell().Column << " "
                        << tile->GetCell().Row << " " << scale;
                }
        }
    }
}

TEST_P(BattleWindow, CoversNothingWithTheButtonOfAnOwnStage)
{
    // A copy, so that the mark below doesn't reach the stage data that DataManager hands to other
    // tests.
    StageData stage = *DataManager::GetStageData("MillCrossing");
    stage.IsCreatedMap = true;
    Open(stage);
    // Carries two opposite corners through the object's transform and then through the camera that
    // shows it. This describes the area only as long as it isn't turned, and some camera must show
    // the object.
    const auto pixelsOf = [](const HitArea& area) { // also of what comes later
        const Camera& camera = *Camera::Showing(area.GetObject());
        const auto pixel = [&](Vec2 place) {
            return camera.WorldToScreen(area.GetTransform().ToWorld(place));
        };
        return Rect{pixel(area.Area().Min), pixel(area.Area().Max)};
    };
    auto& news = *World().Find("BattleNews/Notices")->GetComponent<NewNoticeContainer>();
    for (const UnitType unit : {UnitType::Knight, UnitType::Priest, UnitType::Warrior})
        news.NewNotify(StandaloneTutorialType::Count, unit, 0, 10);
    Frames(30);
    // The three notices must have filled the list. Otherwise the button would be measured against
    // a shorter list than the player can get to see.
    EXPECT_FALSE(news.HasRoom());
    const Object* button = World().Find("MapEditorMenuButton/Button");
    ASSERT_TRUE(button);
    const Rect taken = pixelsOf(*button->GetInChildren<HitArea>());
    for (const char* name :
         {"Purse", "Panels/Streak", "Panels/Hero", "TrapSlotPanel", "BattleNews/Notices"})
    {
        const Object& panel = *World().Find(name);
        // Each area is measured by itself instead of the panel's outline, so the button may stand
        // in a gap between two of them.
        for (const HitArea* area : panel.GetAllInChildren<HitArea>(Object::Whose::All))
            EXPECT_FALSE(taken.Meets(pixelsOf(*area))) << area->GetObject().Path();
    }
}

TEST_P(BattleWindow, OpensWithTheGoldThatTheMapHasTold)
{
    UserProfile::Instance()->Game.AccumulatedBonusGold = 300; // a card that waits for it
    for (const char* stage : {"OriginDepths", "Respite", "LanternMarsh", "LastLantern"})
    {
        const StageData& data = *DataManager::GetStageData(stage);
        // Asked before Open, in the order in which a player meets the two: first the sum in the
        // briefing, then the battle that has to begin with it.
        const int told = StageBriefing(data).StartGold().Total();
        Open(data);
        EXPECT_EQ(GameManager::Instance()->WholeGold(), told) << stage;
    }
}

// Every way to dig is in sight, one click digs the room that is pointed at, and then the player is
// back where he was, unless he builds there at once.
TEST_P(BattleWindow, GrowsByAClickAndComesBack)
{
    CameraManager& view = Open(*DataManager::GetStageData("DimensionalDepths"));
    LairGrowth& lair = *LairGrowth::Instance();
    const Object& panel = *GameUIManager::Instance()->GetObject().FindChild("Expansion");
    // Every event gets a frame of its own, so moving, pressing and releasing are never squeezed
    // into one step.
    const auto feed = [this](InputEvent::Kind kind, Vec2 pixel) {
        Input::Feed(InputEvent{kind, pixel});
        Frames(1);
    };
    for (int growth = 0; growth < 4; ++growth)
    {
        // Where the player was before he dug. The end of each round compares the view with this
        // place.
        const Vec2 before = view.RealPosition();
        ASSERT_TRUE(lair.Open());
        // The lair opens first and the interface is told afterwards. The twenty frames then give
        // the arrows time to appear and the view time to move.
        Battle::Tell(&BattleScreen::OnLairOpened);
        Frames(20);
        UIItem* arrow = nullptr;
        for (UIItem* item : panel.FindChild("Arrows")->GetAllInChildren<UIItem>())
        {
            // The last arrow is kept for the click further down. If there is none, the pointer
            // stays null and the assertion after the loop stops the test.
            arrow = item;
            const Vec2 pixel = *item->GetObject().GetComponent<HitArea>()->Pixel();
            EXPECT_TRUE(Rect({}, Screen::Size).Grown(-10).Contains(pixel)) << growth;
        }
        ASSERT_TRUE(arrow);
        const Vec2 middle = view.RealPosition();
        view.MoveTo(Field::Instance()->Tiles().front()->Position()); // away from all of them
        Frames(2);
        const auto arrows = panel.FindChild("Arrows")->GetAllInChildren<HitArea>();
        // With the view far off, the arrows must still stand more than 60 pixels apart. An arrow
        // compared with itself has distance 0 and is let through by the first condition.
        for (const HitArea* one : arrows)
            for (const HitArea* other : arrows)
                EXPECT_TRUE(one == other || Distance(*one->Pixel(), *other->Pixel()) > 60)
                    << growth;
        view.MoveTo(middle);
        const float zoom = view.CurrentScale();
        feed(InputEvent::Kind::PointerMoved, Screen::Size * 0.5f);
        // The wheel turns one way above a scale of 0.8 and the other way below it, so that a view
        // near one end of its range still has room to change. Only the size of the change is
        // checked, not its direction.
        Input::Feed({.What = InputEvent::Kind::WheelTurned, .Wheel = zoom > 0.8f ? -3.f : 3.f});
        Frames(20);
        EXPECT_GT(std::abs(view.CurrentScale() - zoom), 0.05f) << "he may look round before";
        arrow->Click();
        Frames(20);
        const auto rooms = panel.FindChild("Panel/Rooms")->GetAllInChildren<UIItem>();
        // Measured only now, after the click on the arrow and twenty frames, because the rooms
        // depend on the direction chosen. The pointer then goes the whole way through the input,
        // unlike the click on the arrow.
        const Vec2 last = *rooms.back()->GetObject().GetComponent<HitArea>()->Pixel();
        for (const auto kind : {InputEvent::Kind::PointerMoved, InputEvent::Kind::PointerPressed,
                                InputEvent::Kind::PointerReleased})
            feed(kind, last);
        EXPECT_FALSE(lair.IsOpen());
        const bool isBuilding = growth == 3;
        if (isBuilding)
            GameUIManager::Instance()->Tap(view.RealPosition());
        Frames(60);
        // In rounds 0 to 2 the view must be back within 0.3 of its old place after two seconds. In
        // round 3 the tap builds at the new place, and the view must not have gone back.
        EXPECT_EQ(Distance(view.RealPosition(), before) < 0.3f, !isBuilding);
    }
}

TEST_P(BattleWindow, TakesBackADirectionBeforeItOpensTheMenu)
{
    Open(*DataManager::GetStageData("DimensionalDepths"));
    GameManager::Instance()->StartBattle();
    ASSERT_TRUE(LairGrowth::Instance()->Open());
    Battle::Tell(&BattleScreen::OnLairOpened);
    Frames(20);
    const Object& panel = *GameUIManager::Instance()->GetObject().FindChild("Expansion");
    // This chooses a direction, which is what the first Escape then has to take back.
    panel.FindChild("Arrows")->GetInChildren<UIItem>()->Click();
    Frames(20);
    const auto pressEscape = [this] {
        for (const auto kind : {InputEvent::Kind::KeyPressed, InputEvent::Kind::KeyReleased})
        {
            Input::Feed({.What = kind, .Key = KeyCode::Escape});
            Frames(1);
        }
        Frames(60);
    };
    // The first Escape takes back the direction and opens no window, the second opens the menu and
    // the third closes it. The lair stays open through all three.
    for (const bool isMenuOpen : {false, true, false})
    {
        pressEscape();
        EXPECT_EQ(ControllerManager::TopWindow() != nullptr, isMenuOpen);
        EXPECT_TRUE(LairGrowth::Instance()->IsOpen());
    }
}

TEST_P(BattleWindow, SpendsNothingWhileARoomIsChosen)
{
    constexpr int Long = 90; // frames
    CameraManager& view = Open(*DataManager::GetStageData("DimensionalDepths"));
    GameManager& battle = *GameManager::Instance();
    battle.SetConsumableSkill(0, ConsumableTrapType::Snare);
    // Brings the tile into view, holds the pointer down on it for 90 frames, which is three
    // seconds, and tells whether a consumable trap lies there afterwards.
    const auto hold = [&](const Tile& tile) {
        view.MoveTo(tile.Position());
        Frames(2);
        const Vec2 pixel = view.FieldToScreen(tile.Position());
        for (const auto kind : {InputEvent::Kind::PointerMoved, InputEvent::Kind::PointerPressed})
        {
            Input::Feed(InputEvent{kind, pixel});
            Frames(1);
        }
        Frames(Long);
        Input::Feed(InputEvent{InputEvent::Kind::PointerReleased, pixel});
        Frames(2);
        return tile.InstalledConsumableTrap() != nullptr;
    };
    const auto& tiles = Field::Instance()->Tiles();
    // The first plain floor tile will do. The stage must have one, since the result is used
    // without asking.
    const Tile& floor = **std::ranges::find_if(tiles, [](const Tile* tile) {
        return tile->GetType() == TileType::Floor && !tile->IsStartingPoint && !tile->IsPortal();
    });
    battle.StartBattle();
    ASSERT_TRUE(LairGrowth::Instance()->Open());
    Battle::Tell(&BattleScreen::OnLairOpened);
    Frames(20);
    EXPECT_FALSE(hold(floor));
    LairGrowth::Instance()->Choose(LairGrowth::Instance()->Options()[0].Candidates[0]);
}

// What the battle says in large letters, what its people say, what is counted and what is to be
// achieved.
TEST_P(BattleWindow, KeepsWordsApart)
{
    constexpr float Long = 150, Frame = 0.1f, Call = 12; // seconds
    const CameraManager& view = Open(*DataManager::GetStageData("LanternMarsh"));
    GameManager& battle = *GameManager::Instance();
    // The count rises only for tiles where a spike trap fits, because the second condition is
    // reached only then. So the 4th, 8th, 12th such tile and so on get one.
    int places = 0;
    for (Tile* tile : Field::Instance()->Tiles())
        if (tile->IsTrapBuildAvailable(*DataManager::GetTrapData(TrapType::Spike)) &&
            ++places % 4 == 0)
            Traps::Install(*tile, TrapType::Spike, Facing::Down, {});
    battle.StartBattle();

    const auto wordsBelow = [](const Object& place) {
        std::vector<Rect> words;
        for (const TextMesh* text : place.GetAllInChildren<TextMesh>())
            if (text->GetObject().IsActive() && !text->Text().empty())
                words.push_back(text->Bounds());
        return words;
    };
    // True as soon as one rectangle of the first group touches one of the second. An empty group
    // meets nothing.
    const auto isMeeting = [](const std::vector<Rect>& some, const std::vector<Rect>& others) {
        return std::ranges::any_of(some, [&](const Rect& one) {
            return std::ranges::any_of(others, [&](const Rect& two) { return one.Meets(two); });
        });
    };
    float overlapping = 0;
    for (float time = 0; time < Long; time += Frame)
    {
        battle.SetLife(99); // whatever happens
        // True about once in twelve seconds, beginning at 0, so the next wave is called early
        // again and again and there is much to announce.
        if (std::fmod(time, Call) < Frame)
            battle.RushToWave();
        // Three frames of a thirtieth make up the 0.1 seconds of Frame. If one is changed, the
        // other must follow, or the sum below no longer counts seconds.
        Frames(3);
        // One entry for each panel and one for each speech still living. Words of the same speaker
        // may touch, because only different entries are compared.
        std::vector<std::vector<Rect>> speakers;
        for (const char* panel : {"Messages", "Objective", "Streak", "Boss"})
            speakers.push_back(wordsBelow(
                *GameUIManager::Instance()->GetObject().FindChild("Panels")->FindChild(panel)));
        const Object& texts = view.ParentOfTexts();
        for (std::size_t i = 0; i < texts.ChildCount(); ++i)
            if (texts.Child(i).IsLiving() && texts.Child(i).Name().starts_with("Effect_Speech"))
                speakers.push_back(wordsBelow(texts.Child(i)));
        bool isAnyMeeting = false;
        for (std::size_t i = 0; i < speakers.size(); ++i)
            for (std::size_t j = 0; j < i; ++j)
                isAnyMeeting |= isMeeting(speakers[i], speakers[j]);
        // Adds a tenth of a second however many pairs meet. Two such steps make 0.2 and pass, a
        // third reaches the limit and fails.
        overlapping += isAnyMeeting * Frame;
    }
    EXPECT_LT(overlapping, 0.3f) << "seconds";
}

// Wherever he stands who speaks.
TEST_P(BattleWindow, HidesNoWordsBehindAPanel)
{
    constexpr int UntilAllAreSilent = 400; // frames
    constexpr float Step = 45;             // pixels
    CameraManager& view = Open(*DataManager::GetStageData("LanternMarsh"));
    GameManager::Instance()->SetLife(99);
    GameManager::Instance()->AddGold(90000, GoldChangeReason::Cheat); // which he may give away
    GameManager::Instance()->StartBattle();
    Frames(UntilAllAreSilent);
    Battle::Tell(&BattleScreen::OnKillStreakChanged, 5, 1);
    SpawnManager::Instance()->SetWrathLevel(3);
    Familiar& speaker = *Familiar::Instance();
    EffectManager::SpawnFamiliarDialogueText(
        "Somebody has to say something long. It may as well be me, since I am here.", speaker, 99);
    // The last effect is taken for the one just spawned. That is why the test first waits until
    // the others are silent and looks it up right after spawning.
    const Object& spoken = view.ParentOfTexts().GetAllInChildren<TextEffect>().back()->GetObject();
    const auto* words = spoken.GetComponent<TextMesh>();
    std::set<std::string> hiding;
    // Y starts at zero by default and X anew in each row. At 1280 x 720 this makes 29 columns and
    // 16 rows, so 464 frames or about 15 seconds, during which the words must stay.
    for (Vec2 pixel; pixel.Y < Screen::Size.Y; pixel.Y += Step)
        for (pixel.X = 0; pixel.X < Screen::Size.X; pixel.X += Step)
        {
            // Puts the speaker on the field under this pixel. The frame lets the words follow him
            // before they are measured.
            speaker.SetPosition(view.ScreenToField(pixel));
            Frames(1);
            for (const char* name :
                 {"SacrificeButton", "CallWaveButton", "Panels/Streak", "Panels/Hero"})
            {
                const Object& panel = *GameUIManager::Instance()->GetObject().FindChild(name);
                if (BoundsBelow(panel, World().Screen()).Meets(words->Bounds()))
                    hiding.insert(name);
            }
        }
    EXPECT_EQ(hiding, std::set<std::string>());
}

// Each test above runs once per size: one common wide shape (16:9), one narrower (4:3) and one
// much wider (about 2.4:1).
INSTANTIATE_TEST_SUITE_P(Sizes, BattleWindow,
                         testing::Values(std::pair(1280, 720), std::pair(1024, 768),
                                         std::pair(1720, 720)));
