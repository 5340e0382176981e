#include "FieldFixture.h"

#include "battle/grid/Obstacle.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"

#include <gtest/gtest.h>

using PathfindingLibrary::CentreOf;

TEST(Field, IsBuiltFromItsDrawing)
{
    FieldFixture drawn({"1111111", //
                        "1A00391", //
                        "1022001", //
                        "1S@0051", //
                        "1111111"});
    Field& field = *drawn.TheField;
    EXPECT_EQ(Field::Instance(), &field);
    EXPECT_TRUE(drawn.At(1, 3).IsStartingPoint && drawn.At(2, 3).IsNearStartPoint);
    EXPECT_EQ(drawn.At(5, 3).FinishPointID(), 9);
    EXPECT_TRUE(drawn.At(4, 3).IsNearFinishPoint());
    EXPECT_TRUE(drawn.At(2, 2).IsHole && !drawn.At(2, 2).IsPassable);
    EXPECT_TRUE(drawn.At(5, 1).InstalledObstacle());
    EXPECT_EQ(drawn.At(1, 1).Direction, Facing::Up);
    EXPECT_EQ(field.RoutePointIndex(9), 1);
    EXPECT_EQ(field.GetEntranceTileWithRouteIndex(0), &drawn.At(1, 3));
    EXPECT_EQ(field.Paths().GetFlowField(0)->GetRecentFlowVector(false, Cell{1, 3}), 0);
    EXPECT_EQ(field.GetTile(Vec2{-0.1f, 0.2f}), &drawn.At(0, 0));
    EXPECT_EQ(field.GetTile(Vec2{-0.4f, 0.2f}), nullptr);
}

TEST(Field, FollowsAChangeInTheSameStep)
{
    FieldFixture drawn({"A01009", //
                        "001000", //
                        "111110"});
    Field& field = *drawn.TheField;
    const auto way = [&] {
        return field.Paths().GetFlowField(0)->GetRecentFlowVector(false, Cell{1, 2});
    };
    EXPECT_EQ(way(), PathfindingLibrary::Blocked);
    int told = 0;
    field.TilesDirty.Add(
        &field, [&](const std::vector<Tile*>& tiles) { told += static_cast<int>(tiles.size()); });
    field.RemoveWall(drawn.At(2, 2));
    field.RemoveWall(drawn.At(2, 2)); // is none any more
    EXPECT_EQ(drawn.At(2, 2).BuildType(), TileType::Floor);
    drawn.Step();
    EXPECT_EQ(way(), 0);
    EXPECT_EQ(told, 1);
    EXPECT_FALSE(Physics::At(CentreOf(Cell{2, 2}), MaskOf(Layer::Wall)).First());
    EXPECT_TRUE(Physics::At(CentreOf(Cell{2, 1}), MaskOf(Layer::Wall)).First());
    EXPECT_EQ(drawn.At(1, 0).WallCollider(), drawn.At(3, 0).WallCollider());
}

TEST(Field, OpensWhereAWallOrAnObstacleBreaks)
{
    FieldFixture drawn({"A0@09", //
                        "11511", //
                        "00#00"});
    Tile& wall = drawn.At(2, 2);
    EXPECT_FALSE(wall.Damage({.Damage = 10}));
    EXPECT_TRUE(wall.Damage({.Damage = 1000}));
    EXPECT_TRUE(wall.IsPassable && wall.IsDestroyed());
    EXPECT_TRUE(drawn.TheField->DestroyableWalls().empty());

    drawn.At(2, 1).InstalledObstacle()->Damage({.Damage = 10000});
    EXPECT_EQ(drawn.At(2, 1).GetType(), TileType::Floor);
    drawn.At(2, 0).Damage({.Damage = 1000});
    EXPECT_TRUE(drawn.At(2, 0).IsHole);
    drawn.Step();
    EXPECT_FALSE(drawn.At(2, 1).InstalledObstacle());
    EXPECT_EQ(drawn.TheField->Paths().GetFlowField(0)->GetRecentFlowVector(false, Cell{0, 2}), 0);
}

TEST(Field, TakesAPortalWhereThePlayerPutsIt)
{
    FieldFixture drawn({"11111111", //
                        "1A000001", //
                        "10000001", //
                        "10011001", //
                        "11111111"});
    ASSERT_EQ(drawn.TheField->InstallablePortalDatas().size(), 1u);
    drawn.TheField->InstallPortal(drawn.At(5, 1), 9);
    drawn.Step();
    EXPECT_EQ(drawn.At(4, 1).GetType(), TileType::Portal);
    EXPECT_TRUE(drawn.At(4, 2).IsNearFinishPoint());
    EXPECT_EQ(drawn.TheField->GetPortalState({5, 1}).Size, 3);
    EXPECT_NE(drawn.TheField->Paths().GetFlowField(0)->GetRecentFlowVector(false, Cell{1, 3}),
              PathfindingLibrary::Blocked);
}

TEST(FieldGrid, KnowsWhatSurroundsACell)
{
    FieldFixture drawn({"11111111", //
                        "0AAA0601", //
                        "00006661", //
                        "10100101", //
                        "11111111"});
    const Field& field = *drawn.TheField;
    EXPECT_EQ(field.GetWallSimpleState({0, 2}), 1 + 4);
    EXPECT_EQ(field.GetWallFullState({0, 0}) & (1 | 4 | 16 | 32 | 64), 1 | 4 | 16 | 32 | 64);
    EXPECT_EQ(field.IsGateTile({1, 3}).Length, 3);
    EXPECT_EQ(field.IsGateTile({2, 3}).Length, -1);
    EXPECT_EQ(field.IsGateTile({3, 3}).Length, -1);
    EXPECT_TRUE(field.GetRailState({5, 2}).IsCurve);
    EXPECT_FALSE(field.GetRailState({4, 2}).IsCurve);
    EXPECT_EQ(field.GetNearRailCount({5, 2}), 3);
    EXPECT_FALSE(field.IsRailExtendable({5, 1}));
    EXPECT_FALSE(field.IsBlocked({6, 1}).ByFour);
    EXPECT_TRUE(field.IsRallyPointAvailable({2, 1}));
    EXPECT_EQ(field.FindNearestSuitableUnitSummonTile({3, 1}), field.GetTile(Cell{3, 1}));
}

TEST(FieldGrid, PushesUnitsAwayFromWhatTheyCannotEnter)
{
    FieldFixture drawn({"A0009", //
                        "01020", //
                        "00000"});
    const Field& field = *drawn.TheField;
    const auto push = [&](Cell cell, Vec2 offset, bool isFlying = false) {
        return field.GetObstacleAvoidance(CentreOf(cell) + offset, isFlying);
    };
    EXPECT_EQ(push({2, 1}, {-0.02f, 0}), Vec2{});
    EXPECT_NEAR(push({2, 1}, {-0.12f, 0}).X, 1, 1e-4f);
    EXPECT_NEAR(push({2, 1}, {0.12f, 0}).X, -1, 1e-4f);
    EXPECT_EQ(push({2, 1}, {0.12f, 0}, true), Vec2{}); // over the pit
    const Vec2 corner = push({2, 2}, {-0.1f, -0.1f});
    EXPECT_TRUE(corner.X > 0 && corner.Y > 0);
    EXPECT_EQ(field.GetObstacleAvoidance({-3, 50}, false), Vec2{});
}

TEST(WallColliders, CoverAllWallsWithLargeBoxes)
{
    Grid<char> walls(5, 4);
    for (Cell cell : {Cell{0, 0}, {1, 0}, {0, 1}})
        walls[cell] = true;
    const auto first = WallColliders::FindLargest(walls);
    EXPECT_EQ(first.Min, (Cell{0, 0}));
    EXPECT_EQ(first.Max, (Cell{1, 0}));
    for (char& cell : walls.Cells())
        cell = true;
    EXPECT_EQ(WallColliders::FindLargest(walls).Max, (Cell{4, 3}));
    walls[{2, 2}] = false;
    EXPECT_EQ(WallColliders::FindLargest(walls).Max, (Cell{4, 1}));
}
