/*
 * Tests the manager that works on whole routes, and the crowd that keeps units apart. Managed
 * draws a field, adds its route and computes the flow fields, after which tests ask which
 * barricades are wanted, where building would close the last way, and how single paths run. The
 * crowd tests need a World, because unit positions added in one frame are read after the next.
 * Expected pushes are worked out by comparing every pair of bodies.
 */
#include "DrawnField.h"

#include "battle/pathfinding/DynamicObstacleManager.h"
#include "battle/pathfinding/PathfindingManager.h"
#include "engine/math/Random.h"
#include "engine/scene/World.h"

#include <gtest/gtest.h>

using namespace PathfindingLibrary;

namespace
{
struct Managed
{
    // The route has to exist before InitFlowFields. Field is declared before Paths, which is built
    // from it.
    explicit Managed(const std::vector<std::string>& rows) : Field(rows), Paths(Field)
    {
        Field.AddRoute();
        Paths.InitFlowFields();
        Paths.UpdateFlowField(true);
    }
    // The barricades that enemies want to break.
    std::string Wanted() const
    {
        // Lists cells in grid order, row by row from the bottom, and the expected strings below
        // depend on that order.
        std::string wanted;
        for (const DrawnTile& tile : Field.Tiles.Cells())
            if (tile.Sign == 'B' && !tile.IsTargetingImmune())
                wanted += std::to_string(tile.At.Column) + "," + std::to_string(tile.At.Row) + " ";
        return wanted;
    }
    DrawnField Field;
    PathfindingManager Paths;
};

std::string CellsOf(const std::vector<Cell>& path)
{
    std::string drawn;
    for (Cell cell : path)
        drawn += std::to_string(cell.Column) + "," + std::to_string(cell.Row) + " ";
    return drawn;
}
} // namespace

TEST(Barricades, AreWorthBreakingOnlyWhereTheyPartTheGround)
{
    Managed open({"E..B..B..P", //
                  "...B..B...", //
                  ".........."});
    EXPECT_EQ(open.Wanted(), "");
    EXPECT_FALSE(open.Paths.IsRouteBlocked(0));

    Managed closed({"E..B..B..P", //
                    "...B..B.B.", //
                    "...B..B..."});
    // Columns 3 and 6 each close the field from top to bottom, so all six barricades are wanted.
    // The one at 8,1 has floor all round and parts nothing.
    EXPECT_EQ(closed.Wanted(), "3,0 6,0 3,1 6,1 3,2 6,2 ");
    EXPECT_TRUE(closed.Paths.IsRouteBlocked(0));
    EXPECT_FALSE(closed.Paths.IsAllRoutesBlocked()); // they may break through
    // Leads right, towards the first line of barricades.
    EXPECT_EQ(closed.Paths.GetFlowField(PathfindingManager::SPECIAL_BARRICADE)
                  ->GetRecentFlowVector(false, Cell{0, 1}),
              0);
}

TEST(Barricades, WarnExactlyWhereNoWayWouldStayOpen)
{
    Managed gap({"E..#..P", //
                 ".......", //
                 "...#...."});
    // Column 3 is the only gap between the two walls, and columns 2 and 4 are its only approaches.
    // Blocking column 1 still leaves a way through row 2 or row 0.
    for (int column = 0; column < 7; ++column)
        EXPECT_EQ(gap.Paths.IsBlockable({column, 1}), column < 2 || column > 4) << column;
    EXPECT_FALSE(gap.Paths.IsBlockable({0, 2})); // the entrance itself
    // Opens a second gap in the bottom row, so that the first may now be closed.
    gap.Field.Set({3, 0}, '.');
    gap.Paths.UpdateFlowField(false);
    EXPECT_TRUE(gap.Paths.IsBlockable({3, 1}));
}

TEST(Paths, KeepOnlyTheCornersWhenSmooth)
{
    Managed bend({"E....", //
                  "####.", //
                  "####P"});
    EXPECT_EQ(CellsOf(bend.Paths.Pathfind({0, 2}, {4, 0}, true)), "0,2 4,2 4,0 ");
    // Without smoothing each cell is listed, the start included: five along the top and two down.
    EXPECT_EQ(bend.Paths.Pathfind({0, 2}, {4, 0}, false).size(), 7u);
    // Unlike PathGenerator, which gives an empty path here, the manager returns the one cell when
    // start and goal are the same.
    EXPECT_EQ(CellsOf(bend.Paths.Pathfind({2, 2}, {2, 2}, true)), "2,2 ");
    EXPECT_TRUE(bend.Paths.Pathfind({0, 2}, {0, 0}, true).empty());
    // The map is a single corridor, so one blocked cell, or one closed door as below, leaves no
    // path.
    EXPECT_TRUE(bend.Paths.PathfindWithBlock({0, 2}, {4, 0}, {3, 2}, true).empty());
    bend.Field.Doors = {{4, 1}};
    EXPECT_TRUE(
        bend.Paths.Pathfind({0, 2}, {4, 0}, true, PathfindingManager::Doors::Closed).empty());
    // Fear leads back along the route, away from the portal: up from the last stretch, left from
    // the first.
    EXPECT_EQ(bend.Paths.GetFearMoveDirection(0, {4, 1}), (Vec2{0, 1}));
    EXPECT_EQ(bend.Paths.GetFearMoveDirection(0, {3, 2}), (Vec2{-1, 0}));
}

// One long wall with a single gap far from the goal.
TEST(Paths, AreFoundWheneverThereIsAWay)
{
    std::vector<std::string> rows(11, std::string(20, '.'));
    for (auto& row : rows)
        row[10] = '#';
    // The gap is in row 10, while start and goal are in row 0. The search has to climb ten rows
    // away from the goal and come down again.
    rows[0][10] = '.';
    rows[5][0] = 'E';
    rows[10][19] = 'P';
    Managed wall(rows);
    EXPECT_FALSE(wall.Paths.Pathfind({0, 0}, {19, 0}, false).empty());
    EXPECT_TRUE(wall.Paths.IsTileAccessibleFromEntrance({19, 0}));
    EXPECT_FALSE(wall.Paths.IsTileAccessibleFromEntrance({10, 0}));
}

TEST(Crowd, PushesEveryoneAwayFromAllOthersNearby)
{
    World world;
    auto& crowd = world.Battle().AddChild("Crowd").Add<DynamicObstacleManager>();
    world.Frame(0.02);
    Random random(1);
    struct Body
    {
        Vec2 Position;
        float Radius;
        int Slot;
    };
    std::vector<Body> bodies;
    // Seven more than there is room for: slots run from 0 to 1022, and later bodies get -1. The
    // range starts below zero so that negative positions are tried too.
    for (int i = 0; i < 1030; ++i)
    {
        bodies.push_back({{random.Range(-0.3f, 4), random.Range(0, 3)}, i % 7 ? 0.06f : 0.12f, 0});
        bodies.back().Slot = crowd.AddUnitPosition(bodies.back().Radius, bodies.back().Position);
    }
    EXPECT_EQ(bodies[1022].Slot, 1022);
    EXPECT_EQ(bodies[1023].Slot, -1);
    // Bodies without a slot are dropped, since they must neither be asked for nor push the others.
    bodies.resize(1023);
    world.Frame(0.02);
    crowd.AddUnitPosition(0.06f, {1, 1}); // doesn't disturb what is still to be read
    for (const Body& body : bodies)
    {
        Vec2 separation, penetration;
        for (const Body& other : bodies)
        {
            const Vec2 way = other.Position - body.Position;
            const float distance = way.Length();
            // Leaves out the body itself, and with it any other at exactly the same spot, where no
            // direction could be worked out.
            if (distance <= 0 || distance >= 0.2f)
                continue;
            // Points towards the neighbour and grows as it comes closer: 2 at a distance of 0.1.
            // The fixed 4 below 0.05 joins on without a jump, as 0.2 / 0.05 is 4.
            separation += way.Normalized() * (distance < 0.05f ? 4 : 0.2f / distance);
            // Points away from the neighbour, by the depth of the overlap. Radii 0.06 and 0.12
            // touch at 0.108, so a distance of 0.1 gives 0.008.
            penetration -=
                way.Normalized() * std::max((body.Radius + other.Radius) * 0.6f - distance, 0.f);
        }
        // The sums are limited only after all neighbours are added: separation to length 1,
        // penetration to the body's own radius.
        if (separation.Length() > 1)
            separation = separation.Normalized();
        if (penetration.Length() > body.Radius)
            penetration = penetration.Normalized() * body.Radius;
        ASSERT_NEAR(Distance(crowd.GetSeparation(body.Slot), separation), 0, 1e-3f);
        ASSERT_NEAR(Distance(crowd.GetPenetration(body.Slot), penetration), 0, 1e-4f);
    }
}

TEST(Crowd, PassesFightersWhereThereIsRoom)
{
    World world;
    auto& crowd = world.Battle().AddChild("Crowd").Add<DynamicObstacleManager>();
    const int first = crowd.AddObstacle({1, 0.5f});
    crowd.AddObstacle({1.15f, 0.5f});
    const int third = crowd.AddObstacle({1.4f, 0.5f});
    const auto* group = crowd.CheckCollide({1.1f, 0.6f});
    ASSERT_TRUE(group);
    // The box reaches 0.35 beyond the outer members: 1 - 0.35 and 1.15 + 0.35. The third obstacle,
    // at 1.4, is not in this group.
    EXPECT_NEAR(group->Box().Min.X, 0.65f, 1e-5f);
    EXPECT_NEAR(group->Box().Max.X, 1.5f, 1e-5f);
    EXPECT_NE(group, crowd.CheckCollide({1.7f, 0.5f}));

    using Side = DynamicObstacleManager::Group::Side;
    DrawnField field({"######", //
                      "......", //
                      "......"});
    EXPECT_TRUE(group->IsSpaceAvailable(field, Side::Up, 1, 0)); // 0.14 are left below the wall
    EXPECT_TRUE(group->IsSpaceAvailable(field, Side::Down, 1, 0));
    EXPECT_FALSE(group->IsSpaceAvailable(field, Side::Down, -3, 0));
    crowd.AddObstacle({0.2f, 0.6f});
    EXPECT_FALSE(crowd.CheckCollide({0.1f, 0.6f})->IsSpaceAvailable(field, Side::Up, 0.2f, 0));
    crowd.RemoveObstacle(third);
    // 1.7 lay only in the reach of the third obstacle, up to 1.75; the other group ends at 1.5.
    EXPECT_FALSE(crowd.CheckCollide({1.7f, 0.5f}));
    crowd.RemoveObstacle(first);
    // Removing the same obstacle twice must do no harm. The one left at 1.15 reaches down to 0.8,
    // so 0.7 is free.
    crowd.RemoveObstacle(first);
    EXPECT_FALSE(crowd.CheckCollide({0.7f, 0.5f}));
}
