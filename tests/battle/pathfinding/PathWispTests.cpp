/*
 * Checks the wisps that fly along a way and the path generator, on maps built by FieldFixture.
 * Wisps are spawned at a cell and then watched through their Path, their Position and a Ref that
 * turns false once they are gone. The generator is asked for cells directly, without a wisp.
 */
#include "../grid/FieldFixture.h"

#include "battle/attic/PathGenerator.h"
#include "battle/pathfinding/PathWisp.h"

#include <gtest/gtest.h>

namespace
{
void Block(FieldFixture& drawn, Cell cell)
{
    // The tile is used without a check, so the cell must lie on the field.
    Tile& tile = *drawn.TheField->GetTile(cell);
    drawn.TheField->CloseTile(tile,
                              drawn.TheWorld.Battle().AddChild("Barricade").Add<PlainBarricade>());
    drawn.Step();
}
} // namespace

TEST(PathWisp, FliesFromCornerToCornerAlsoInAPause)
{
    FieldFixture drawn({"1111111", //
                        "1A00001", //
                        "1111101", //
                        "1393001", //
                        "1111111"});
    Object& parent = drawn.TheWorld.Battle();
    Ref<PathWisp> wisp = PathWisp::Spawn(PathWisp::Type::Highlight, parent, {1, 3}, 0);
    ASSERT_TRUE(wisp);
    // Ten cells lead from A to 9 with two bends. At most five points means that straight stretches
    // are not listed cell by cell.
    EXPECT_GE(wisp->Path().size(), 3u);
    EXPECT_LE(wisp->Path().size(), 5u);
    // At speed 0 the world stands still, yet the wisp must move on and finish its flight.
    drawn.TheWorld.Speed = 0;
    Vec2 last = wisp->Position();
    drawn.Step(5);
    EXPECT_GT(Distance(wisp->Position(), last), 0.3f);
    drawn.Step(100);
    EXPECT_FALSE(wisp);
}

TEST(PathWisp, LeadsToTheBarricadeThatClosesTheWay)
{
    FieldFixture drawn({"11111111", //
                        "1A000391", //
                        "11111111"});
    Block(drawn, {4, 1});
    for (auto type : {PathWisp::Type::Normal, PathWisp::Type::Flying})
    {
        Ref<PathWisp> wisp = PathWisp::Spawn(type, drawn.TheWorld.Battle(), {1, 1}, 0);
        ASSERT_TRUE(wisp);
        // The path ends on the last cell before the barricade at column 4, for the flying type
        // too.
        EXPECT_EQ(wisp->Path().back(), PathfindingLibrary::CentreOf(Cell{3, 1}));
    }
    Ref<PathWisp> lost =
        PathWisp::Spawn(PathWisp::Type::Normal, drawn.TheWorld.Battle(), {0, 0}, 0);
    EXPECT_FALSE(lost);
}

TEST(PathGenerator, GoesDiagonallyAndRoundWalls)
{
    FieldFixture drawn({"A0009", //
                        "01110", //
                        "00000"});
    PathGenerator paths(*drawn.TheField);
    EXPECT_EQ(paths.FindPath({0, 0}, {4, 1}).back(), (Cell{4, 1}));
    EXPECT_EQ(paths.FindPath({0, 1}, {1, 0}).size(), 2u);
    // An empty path means either that start and goal are the same or that the goal, here a wall,
    // can't be reached.
    EXPECT_TRUE(paths.FindPath({0, 0}, {0, 0}).empty());
    EXPECT_TRUE(paths.FindPath({0, 0}, {2, 1}).empty());
}
