#include "../MapFixture.h"

#include "engine/core/Contains.h"
#include "engine/input/Input.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"
#include "engine/ui/UIPointer.h"
#include "worldmap/board/HexGrid.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapBuilding.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/board/WorldMapCamera.h"

class Boards : public MapFixture
{
protected:
    void Build()
    {
        Board = Spawn<WorldMapBoard>("WorldMapBoard", TheWorld->Screen());
        Board->Build(WorldMapSession());
        Frames(1);
    }
    void PointAt(Cell cell)
    {
        const Vec2 place = Board->Eye().ToInterface(HexGrid::PlaceOf(cell));
        Input::Feed({Kind::PointerMoved, place * 100 + Vec2{320, 180}});
        Frames(1);
    }
    void ClickAt(Cell cell)
    {
        PointAt(cell);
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
        ASSERT_TRUE(played);
        Board->Follow(*played);
        Frames(2); // the next one may follow while this one still falls
    };
    play(Gain({.TileType = WorldMapTileType::Forest}), {1, 0});
    play(Gain({.StageUniqueID = "RuinedPassages"}), {1, 0});
    EXPECT_TRUE(Board->ButtonOf("RuinedPassages"));
    EXPECT_TRUE(Board->At({2, 0})) << "new land has a rim of its own";

    Gain({.SpellType = WorldMapSpellType::ReturnToHand});
    play(WorldMapSession().DrawReclaimCard(), {1, 0});
    Frames(100);
    EXPECT_FALSE(Board->ButtonOf("RuinedPassages"));
    EXPECT_TRUE(Board->At({1, 0})->IsEmpty());
    EXPECT_FALSE(Board->At({2, 0})) << "nothing lies beside it any more";
    EXPECT_TRUE(Board->At({0, 1}));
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
    ClickAt({5, 0});
    EXPECT_EQ(heard, "ffc");

    ClickAt({0, 0});
    ClickAt({3, 0}); // empty land: the player has thought better of it
    ClickAt({0, 0});
    EXPECT_EQ(heard, "ffcff");
    ClickAt({0, 0});
    EXPECT_EQ(heard, "ffcffc");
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
