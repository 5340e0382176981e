/*
 * Plays on the board of the world map as a hand would, with pointer and keys, and checks what
 * stands on it, where the view goes and which events come. A test first writes land and stages
 * into the profile, then calls Build, which turns them into tiles; cards played later reach the
 * board through Follow. PointAt and ClickAt turn a cell into a pixel through the board's camera,
 * so they find it wherever the view has gone. A cell is written column first, a land record row
 * first: {Forest, 0, 1} lies at {1, 0}.
 */
#include "../MapFixture.h"

#include "engine/audio/Audio.h"
#include "engine/core/Contains.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "engine/storage/Resources.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIPointer.h"
#include "profile/Belongings.h"
#include "profile/parts/UserGameProfile.h"
#include "worldmap/board/HexGrid.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapBuilding.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/board/WorldMapCamera.h"
#include "worldmap/panels/StageListWindow.h"

class Boards : public MapFixture
{
protected:
    void Build()
    {
        Board = Spawn<WorldMapBoard>("WorldMapBoard", TheWorld->Screen());
        // Sessions are made where they are needed and thrown away, here as elsewhere: what one
        // gains another can play, since the profile keeps it.
        Board->Build(WorldMapSession());
        Frames(1);
    }
    void PointAt(Cell cell)
    {
        // From units of the map to those of the interface and on to pixels, 100 to a unit from the
        // middle: 1.5 to the right is pixel 470.
        const Vec2 place = Board->Eye().ToInterface(HexGrid::PlaceOf(cell));
        Input::Feed({Kind::PointerMoved, place * 100 + Vec2{320, 180}});
        Frames(1);
    }
    void ClickAt(Cell cell)
    {
        PointAt(cell);
        // Press and release share this pixel, as with a hand at rest while the view glides below
        // it.
        const Vec2 pixel = *Input::PointerPosition();
        Input::Feed({Kind::PointerPressed, pixel});
        Frames(2);
        Input::Feed({Kind::PointerReleased, pixel});
        Frames(1);
    }
    static std::vector<WorldMapTileInfo>& Land()
    {
        return UserProfile::Instance()->Belongings().TileInfos;
    }
    static WorldMapCard Gain(const WorldMapTileItem& item)
    {
        // Gives back the very pointer that went into the hand, so that a test can play or offer
        // this card and no copy.
        const auto card = std::make_shared<WorldMapTileItem>(item);
        WorldMapSession().Gain({card});
        return card;
    }

    WorldMapBoard* Board = nullptr;
};

TEST_F(Boards, ShowWhatTheProfileHolds)
{
    Land() = {{WorldMapTileType::Plains, 0, 0},
              {WorldMapTileType::Forest, 0, 1, 0, WorldMapBuildingType::Farm},
              {WorldMapTileType::Desert, 0, 1}, // a second one there: a broken record
              {WorldMapTileType::River, 900, 5}};
    Build();
    // Of four records two remain: the first on a cell counts, and row 900 lies beyond the map.
    EXPECT_EQ(Board->Land().size(), 2u);
    EXPECT_EQ(Board->At({1, 0})->Land().TileType, WorldMapTileType::Forest);
    EXPECT_EQ(Board->At({1, 0})->Building()->BuildingData().BuildingType,
              WorldMapBuildingType::Farm);
    EXPECT_EQ(Board->At({0, 0})->Button(), Board->ButtonOf("OriginDepths"));
    EXPECT_TRUE(Board->At({2, 0})->IsEmpty()) << "the rim";
    EXPECT_FALSE(Board->At({3, 0}));
}

TEST_F(Boards, FollowEveryPlay)
{
    Land() = {{WorldMapTileType::Plains, 0, 0}};
    Build();
    const auto play = [&](const WorldMapCard& card, Cell place) {
        const auto played = WorldMapSession().Play(card, place);
        // A failed ASSERT leaves just this lambda, but Follow isn't reached with an empty play.
        ASSERT_TRUE(played);
        Board->Follow(*played);
        Frames(2); // the next one may follow while this one still falls
    };
    play(Gain({.TileType = WorldMapTileType::Forest}), {1, 0});
    play(Gain({.StageUniqueID = "RuinedPassages"}), {1, 0});
    EXPECT_TRUE(Board->ButtonOf("RuinedPassages"));
    EXPECT_TRUE(Board->At({2, 0})) << "new land has a rim of its own";

    Gain({.SpellType = WorldMapSpellType::ReturnToHand});
    // One reclaim takes the tower and the land below it. The cell stays as rim of {0, 0}, while
    // {2, 0} touched no other land and goes.
    play(WorldMapSession().DrawReclaimCard(), {1, 0});
    Frames(100);
    EXPECT_FALSE(Board->ButtonOf("RuinedPassages"));
    EXPECT_TRUE(Board->At({1, 0})->IsEmpty());
    EXPECT_FALSE(Board->At({2, 0})) << "nothing lies beside it any more";
    EXPECT_TRUE(Board->At({0, 1}));
}

// The last battle was heard from somewhere else.
TEST_F(Boards, AreHeardFromWhereOneLooks)
{
    // The ear is global, so it is put somewhere wrong first and set back at the end.
    Audio::SetEar({9, 9});
    Build();
    EXPECT_EQ(Audio::EarPlace(), Board->Eye().Position());
    Audio::SetEar({});
}

TEST_F(Boards, TakeALiftedCardWhereItMayGo)
{
    Land() = {{WorldMapTileType::Plains, 0, 0}, {WorldMapTileType::River, 0, 1}};
    Build();
    PointAt({0, 0});
    EXPECT_EQ(Board->UnderPointer(), (Cell{0, 0}));
    PointAt({3, 0});
    EXPECT_FALSE(Board->UnderPointer()) << "there is no land";

    Board->Offer(Gain({.TileType = WorldMapTileType::Forest}));
    EXPECT_FALSE(Board->UnderPointer());
    PointAt({-1, 0});
    EXPECT_EQ(Board->UnderPointer(), (Cell{-1, 0}));
    // Plains between a river and a forest show as meadow. This is a preview on the board, which
    // EndOffer takes back.
    PointAt({0, 1});
    EXPECT_EQ(Board->At({0, 0})->DisplayTileType(), WorldMapTileType::Meadow)
        << "what would become of its neighbour shows before it is laid";
    PointAt({1, 0});
    EXPECT_NE(Board->UnderPointer(), (Cell{1, 0})) << "land lies there already";

    Board->EndOffer();
    EXPECT_EQ(Board->At({0, 0})->DisplayTileType(), WorldMapTileType::Plains);
    EXPECT_TRUE(Board->At({0, 1})->IsEmpty());
}

TEST_F(Boards, BringATowerIntoViewAndThenOpenIt)
{
    for (int column = -8; column <= 8; ++column)
        Land().push_back({WorldMapTileType::Plains, 0, column});
    UserProfile::Instance()->Game.SetStageInstallInfo("RuinedPassages", 0, 5);
    Build();
    // The events in their order: a first click adds f, a second one on the same tower c.
    std::string heard;
    Board->Focused.Add(Board, [&](WorldMapButton&) { heard += 'f'; });
    Board->Chosen.Add(Board, [&](WorldMapButton&) { heard += 'c'; });

    ClickAt({0, 0});
    Frames(60);
    EXPECT_EQ(Board->Eye().Position(), Vec2{}) << "it was in view already";
    ClickAt({5, 0}); // at the right edge of the window
    EXPECT_EQ(heard, "ff") << "another tower begins anew";
    Frames(60);
    const float way = Board->Eye().Position().X;
    EXPECT_GT(way, 0.1f);
    EXPECT_LT(way, 1) << "only as far as it takes";
    // PointAt works through the moved camera, so this click meets the tower at its new pixel.
    ClickAt({5, 0});
    EXPECT_EQ(heard, "ffc");

    ClickAt({0, 0});
    // Empty land ends the focus, so the next click on {0, 0} is a first one again.
    ClickAt({3, 0}); // empty land: the player has thought better of it
    ClickAt({0, 0});
    EXPECT_EQ(heard, "ffcff");
    ClickAt({0, 0});
    EXPECT_EQ(heard, "ffcffc");
}

// At the edge of the window the view glides away below the second click. Towers, buildings and bare
// land come to lie there, however long the hand takes, and it may tremble.
TEST_F(Boards, TakeTwoClicksForOneTowerHoweverFarTheViewGlides)
{
    const auto& stages = DataManager::GetStageDatas();
    for (int place = 0; place < 63; ++place)
    {
        const Cell cell = {place % 9 - 4, place / 9 - 3};
        // Of three places in a row two are towers and the third isn't: places 0, 1, 3 and 4 get
        // stages 0, 1, 2 and 3, without gaps, as long as there are stages. An odd place without a
        // tower, such as 5, gets a farm; an even one, such as 2, stays bare.
        const bool isTower = place % 3 != 2 && place / 3 * 2 + place % 3 < int(stages.size());
        const auto building =
            place % 2 && !isTower ? WorldMapBuildingType::Farm : WorldMapBuildingType::Empty;
        Land().push_back({WorldMapTileType::Plains, cell.Row, cell.Column, 0, building});
        if (isTower)
            UserProfile::Instance()->Game.SetStageInstallInfo(
                stages[std::size_t(place / 3 * 2 + place % 3)].UniqueID, cell.Row, cell.Column);
    }
    Build();
    const WorldMapButton* chosen = nullptr;
    int times = 0, tried = 0;
    Board->Chosen.Add(Board, [&](WorldMapButton& tower) {
        chosen = &tower;
        ++times;
    });
    const auto click = [this](Vec2 pixel, int frames) { // none: it comes and goes in one
        Input::Feed({Kind::PointerPressed, pixel});
        if (frames > 0)
            Frames(frames);
        Input::Feed({Kind::PointerReleased, pixel});
        Frames(1);
    };
    // Thirty-six pixels, each tried by four hands: how many frames a press lasts, how many pass
    // between the clicks, and how far the second one misses the first. 60 frames are 1.2 seconds.
    for (const float x : {4.f, 40.f, 200.f, 330.f, 600.f, 636.f})
        for (const float y : {4.f, 50.f, 120.f, 200.f, 330.f, 356.f})
            for (const auto& [frames, pause, tremble] :
                 {std::tuple{0, 5, Vec2{}}, {4, 5, {}}, {0, 10, {7, -8}}, {4, 60, {-8, 7}}})
            {
                // Each try starts from the same view with nothing focused; otherwise its first
                // click could be taken for a second one.
                Board->Unfocus();
                Board->Eye().GoTo({}, 1, 0);
                Input::Feed({Kind::PointerMoved, {x, y}});
                Frames(3);
                const HitArea* top = UIPointer::Top();
                // The tower is looked up as the interface sees it, by what lies on top. Pixels
                // without one are passed over, and tried makes sure that enough remain.
                const auto* tower = top ? top->GetObject().GetInParents<WorldMapButton>() : nullptr;
                if (!tower)
                    continue;
                ++tried;
                times = 0;
                click({x, y}, frames);
                Frames(pause);
                EXPECT_EQ(times, 0) << x << " " << y;
                const Vec2 second = Vec2{x, y} + tremble;
                Input::Feed({Kind::PointerMoved, second});
                Frames(1);
                // The view may have moved by now, and the tower must still count as below the
                // pointer, or the second click would go to something else.
                EXPECT_TRUE(tower->IsOver()) << x << " " << y;
                click(second, frames);
                Frames(30);
                EXPECT_EQ(times, 1) << x << " " << y;
                EXPECT_EQ(chosen, tower) << x << " " << y;
            }
    EXPECT_GT(tried, 10);
}

TEST_F(Boards, MeanWhatIsPointedAtAndNotTheLandBehindItsRoof)
{
    Land() = {{WorldMapTileType::Plains, 0, 0, 0, WorldMapBuildingType::Farm},
              {WorldMapTileType::Forest, 1, 0},
              {WorldMapTileType::Forest, 1, -1}};
    Build();
    constexpr Vec2 Roof = {0.1f, 0.27f}; // units
    // The place is pixel (330, 207), inside the hexagon of {0, 1}, where the farm of {0, 0} is
    // drawn as well. If cells changed their size, this would stop the test before it could
    // mislead.
    ASSERT_EQ(HexGrid::CellAt(Roof), (Cell{0, 1}));
    Input::Feed({Kind::PointerMoved, Roof * 100 + Vec2{320, 180}});
    Frames(1);
    EXPECT_EQ(Board->UnderPointer(), (Cell{0, 0}));
    Board->Offer(Gain({.StageUniqueID = "RuinedPassages"}));
    EXPECT_EQ(Board->UnderPointer(), (Cell{0, 1})) << "where a card goes, no roof is in the way";
}

TEST_F(Boards, ShowWhatKeysChoose)
{
    for (int column = -8; column <= 8; ++column)
        Land().push_back({WorldMapTileType::Plains, 0, column});
    Build();
    Board->Eye().GoTo({6, 0}, 1.5f, 0);
    Frames(3);
    auto& keys = TheWorld->Screen().Add<UIPanel>();
    keys.Focus(Board->ButtonOf("OriginDepths"));
    Frames(40);
    // The window reaches 3.2 units to either side, so within 3 the tower is in view; the eye came
    // from 6 and must stay beyond 1.
    EXPECT_LT(std::abs(Board->Eye().ToInterface({}).X), 3);
    EXPECT_GT(Board->Eye().Position().X, 1) << "only as far as it takes";
}

TEST_F(Boards, TakeOneClickForTwoWhileALessonAsksForIt)
{
    Build();
    int chosen = 0;
    Board->Chosen.Add(Board, [&](WorldMapButton&) { ++chosen; });
    Board->IsOneClickEnough = true;
    ClickAt({0, 0});
    EXPECT_EQ(chosen, 1);
}

TEST_F(Boards, StandAgainWhereTheyStoodBeforeTheListOfStages)
{
    for (int column = -8; column <= 8; ++column)
        Land().push_back({WorldMapTileType::Plains, 0, column});
    Build();
    Board->Eye().GoTo({4, 0}, 1, 0);
    Frames(3);
    const Vec2 before = Board->Eye().Position();
    // Set before the list opens, which then takes the view to that stage, at {0, 0} and so about 4
    // units away. Hiding the list must bring back the exact place.
    UserProfile::Instance()->Game.LastPlayedStageID = "OriginDepths";
    auto& list = *Spawn<StageListWindow>("StageListWindow", TheWorld->Screen());
    list.ShowWindow();
    Frames(60);
    EXPECT_GT(Distance(Board->Eye().Position(), before), 1) << "it shows the stage played last";
    list.HideWindow();
    Frames(60);
    EXPECT_EQ(Board->Eye().Position(), before);
}

// Who can't go in yet is told so at once, and needn't guess that a second click would tell him.
TEST_F(Boards, AnswerTheFirstClickWhereAStageIsStillInTheHand)
{
    Build();
    int chosen = 0;
    Board->Chosen.Add(Board, [&](WorldMapButton&) { ++chosen; });
    // The board is built already and isn't told of the card, so it has to look into the hand when
    // the click comes.
    Gain({.StageUniqueID = "RuinedPassages"});
    ClickAt({0, 0});
    EXPECT_EQ(chosen, 1);
}

TEST_F(Boards, TakeNoDragForAClick)
{
    for (int column = -8; column <= 8; ++column)
        Land().push_back({WorldMapTileType::Plains, 0, column});
    Build();
    bool isFocused = false;
    Board->Focused.Add(Board, [&](WorldMapButton&) { isFocused = true; });
    PointAt({0, 0});
    Input::Feed({Kind::PointerPressed, {320, 180}});
    Frames(1);
    // Six moves of 20 pixels make 120, or 1.2 units; more than 0.8 of them must have reached the
    // view at release.
    for (int x = 300; x >= 200; x -= 20)
    {
        Input::Feed({Kind::PointerMoved, {static_cast<float>(x), 180}});
        Frames(1);
    }
    Input::Feed({Kind::PointerReleased, {200, 180}});
    Frames(1);
    EXPECT_FALSE(isFocused);
    const float atRelease = Board->Eye().Position().X;
    EXPECT_GT(atRelease, 0.8f);
    Frames(100);
    EXPECT_GT(Board->Eye().Position().X, atRelease + 0.1f) << "it glides on";
}

// Four towers side by side, so that whatever comes below the pointer is one.
TEST_F(Boards, OpenNoStageThatNobodyMeans)
{
    const char* stages[] = {"OriginDepths", "RuinedPassages", "GroveVault", "Respite"};
    for (int column = -8; column <= 8; ++column)
        Land().push_back({WorldMapTileType::Plains, 0, column});
    Land().push_back({WorldMapTileType::Plains, 1, -3, 0, WorldMapBuildingType::Shop});
    for (int i = 0; i < 4; ++i)
        UserProfile::Instance()->Game.SetStageInstallInfo(stages[i], 0, i);
    Build();
    std::string heard;
    Board->Focused.Add(Board, [&](WorldMapButton&) { heard += 'f'; });
    Board->Chosen.Add(Board, [&](WorldMapButton&) { heard += 'c'; });
    Board->BuildingClicked.Add(Board, [&](WorldMapBuilding&) { heard += 'b'; });

    ClickAt({0, 0});
    const Vec2 hand = *Input::PointerPosition();
    Input::Feed(
        {.What = Kind::KeyPressed, .Key = KeyCode::D}); // the map moves below the resting pointer
    Frames(30);
    Input::Feed({.What = Kind::KeyReleased, .Key = KeyCode::D});
    Frames(1);
    // The click below tests something only if another tower has come under the resting pointer: on
    // the same one it would rightly open the stage.
    ASSERT_NE(Board->UnderPointer(), (Cell{0, 0}));
    Input::Feed({Kind::PointerPressed, hand});
    Frames(1);
    Input::Feed({Kind::PointerReleased, hand});
    Frames(1);
    EXPECT_EQ(heard, "ff") << "another tower was chosen, and none opened";

    Board->Offer(Gain({.TileType = WorldMapTileType::Forest}));
    ClickAt({-3, 1});
    ClickAt({0, 0});
    EXPECT_EQ(heard, "ff") << "those clicks lay a card";
    Board->EndOffer();
    ClickAt({-3, 1});
    EXPECT_EQ(heard, "ffb");
}

TEST_F(Boards, TakeTheWholeHexagonForWhatStandsThere)
{
    Land() = {{WorldMapTileType::Plains, 0, 0}};
    Build();
    int focused = 0;
    Board->Focused.Add(Board, [&](WorldMapButton&) { ++focused; });
    for (const Vec2 way :
         {Vec2{0.3f, 0}, {-0.3f, 0.1f}, {0.3f, -0.1f}, {0.15f, -0.17f}, {0, -0.21f}})
    {
        // Without this the next click would be a second one and bring Chosen instead of Focused.
        // The exchange below starts the count over at 0.
        Board->Unfocus();
        const Vec2 pixel = Board->Eye().ToInterface(way) * 100 + Vec2{320, 180};
        for (const Kind what : {Kind::PointerMoved, Kind::PointerPressed, Kind::PointerReleased})
        {
            Input::Feed({what, pixel});
            Frames(1);
        }
        EXPECT_EQ(std::exchange(focused, 0), 1) << way.X << " " << way.Y;
    }
}

TEST_F(Boards, KeepTitlesApartAndOffWhatWasWon)
{
    constexpr int Count = 24;
    for (int place = 0; place < Count; ++place)
    {
        const Cell cell = {place % 6 - 2, place / 6 - 2};
        Land().push_back({WorldMapTileType::Plains, cell.Row, cell.Column});
        UserProfile::Instance()->Game.SetStageInstallInfo(
            DataManager::GetStageDatas()[std::size_t(place)].UniqueID, cell.Row, cell.Column);
    }
    Build();
    const auto& first = *Board->GetObject().GetAllInChildren<WorldMapButton>()[0];
    float width = first.BoundsOf(WorldMapButton::Title::Number).Size().X;
    for (const float zoom : {0.6f, 1.f, 1.15f, 1.5f})
    {
        Board->Eye().SetZoom(zoom);
        Frames(30);
        std::vector<Rect> titles, signs;
        const auto towers = Board->GetObject().GetAllInChildren<WorldMapButton>();
        for (const WorldMapButton* tower : towers)
        {
            signs.push_back(tower->Signs());
            if (tower->ShownTitle() != WorldMapButton::Title::None)
                titles.push_back(tower->BoundsOf(tower->ShownTitle()));
        }
        // Zoomed out to 0.6, titles may be left out to keep the others apart; from 1 on none is.
        // Whole titles begin above 1.1, so here at 1.15 and 1.5.
        if (zoom >= 1)
        {
            EXPECT_EQ(titles.size(), Count) << "each has its number when the map opens";
        }
        EXPECT_EQ(zoom > 1.1f, std::ranges::any_of(towers, [](const WorldMapButton* tower) {
                      return tower->ShownTitle() == WorldMapButton::Title::Whole;
                  }));
        // Bounds are in units of the map, so a title has to shrink there as the view comes closer:
        // 0.3 wide at zoom 1 is 0.2 at 1.5.
        const float seen = towers[0]->BoundsOf(WorldMapButton::Title::Number).Size().X * zoom;
        EXPECT_NEAR(std::exchange(width, seen), seen, 0.01f) << "as large on the screen as before";
        for (std::size_t i = 0; i < titles.size(); ++i)
        {
            for (std::size_t j = 0; j < i; ++j)
                EXPECT_FALSE(titles[i].Meets(titles[j])) << zoom;
            for (const Rect& sign : signs)
                EXPECT_FALSE(titles[i].Meets(sign)) << zoom;
        }
    }
}

TEST_F(Boards, ShowHowAStageWasWon)
{
    struct Case
    {
        const char* Stage;
        StageRecords::Result Result;
        std::string_view Picture;
    };
    // The number in the picture isn't the gems alone: one gem with a ClearRuneCount of 4 gives 3,
    // with 5 it gives 4, and three gems with 10 give 5. From 4 on no tileset follows, and the
    // labyrinth has a picture of another kind.
    const Case cases[] = {
        {"RuinedPassages", {.Gem = 2}, "building_tower_red_2_dungeon"},
        {"GroveVault", {.Gem = 1, .ClearRuneCount = 4}, "building_tower_red_3_forest"},
        {"Respite", {.Gem = 1, .ClearRuneCount = 5}, "building_tower_red_4"},
        {"FoundryRow", {.Gem = 3, .ClearRuneCount = 10}, "building_tower_red_5"},
        {"Labyrinth_Lesser", {.Gem = 3}, "stage_enemy_maze"}};
    int column = 0;
    Land() = {{WorldMapTileType::Plains, 0, 0}};
    for (const Case& one : cases)
    {
        // The column is raised here and used again for the stage, so this line has to come first
        // for both to share a cell.
        Land().push_back({WorldMapTileType::Plains, 0, ++column});
        UserProfile::Instance()->Game.SetStageClearInfo(one.Stage, one.Result);
        UserProfile::Instance()->Game.SetStageInstallInfo(one.Stage, 0, column);
    }
    Build();
    for (const Case& one : cases)
        EXPECT_EQ(Board->ButtonOf(one.Stage)
                      ->GetObject()
                      .FindChild("Body")
                      ->GetComponent<Sprite>()
                      ->GetSprite()
                      .Name(),
                  one.Picture);
}

TEST(Towers, HaveTheStoneOfEachTileset)
{
    const Collection& pictures = Collection::Get("WorldMap");
    // Stops at 3 stars, as the towers of 4 and 5 have pictures without a tileset. IdOf is negative
    // for a picture that isn't there.
    for (const std::string& tileset : DataManager::GetTilesetNames())
        for (const char* stars : {"1", "2", "3"})
            EXPECT_GE(pictures.IdOf("building_tower_red_" + (stars + ("_" + tileset))), 0)
                << stars << " " << tileset;
}
