/*
 * Checks the directions, costs and target points of flow fields on small drawn maps. FlowOnField
 * builds a map and a manager, adds one route from the entrances to the portals and computes it at
 * once, so a test can ask for ways immediately. Later changes go through Change, which starts a
 * wave of news at a given playing time, and Step moves that time on. Directions are numbers: 0
 * right, 2 up, 4 left, 6 down. One test compares thousands of random maps with a plain search
 * instead of fixed answers.
 */
#include "DrawnField.h"

#include "engine/math/Random.h"

#include <gtest/gtest.h>

using namespace PathfindingLibrary;

namespace
{
struct FlowOnField
{
    explicit FlowOnField(const std::vector<std::string>& rows) : Field(rows), Manager(Field)
    {
        // The field gets pointers to lists that live in Field, which is therefore declared before
        // Manager and outlives it.
        Route = &Manager.AddFlowField({.Index = 0,
                                       .FinishPointID = 0,
                                       .StartingPoints = &Field.Entrances,
                                       .FinishPoints = &Field.Portals},
                                      true);
        Manager.UpdateFlowField(true);
    }
    // The time is set first, so that the wave counts from the moment of the change. The update
    // comes before the distance field is added, and the closing Step applies the wave at age zero.
    void Change(Cell cell, char sign, float time)
    {
        Manager.SetPlayingTime(time);
        Field.Set(cell, sign);
        Manager.UpdateFlowField(false);
        Manager.AddTerrainChangeDistanceField();
        // Emptied only after both manager calls have had the changed cell to read; left in, it
        // would be reported again with the next change.
        Field.Dirty.clear();
        Step(time);
    }
    void Step(float time)
    {
        Manager.SetPlayingTime(time);
        Manager.UpdateTerrainChangeDistanceField();
    }
    FlowVector Way(Cell cell, bool isFlying = false)
    {
        return Route->GetFlowVector(isFlying, CentreOf(cell));
    }

    DrawnField Field;
    FlowFieldManager Manager;
    FlowField* Route;
};
} // namespace

TEST(FlowField, LeadsAroundWallsAndFliesOverPits)
{
    FlowOnField drawn({"E.....", //
                       "~~~##.", //
                       "P.....", //
                       "######"});
    EXPECT_EQ(drawn.Way({0, 3}), 0);
    EXPECT_EQ(drawn.Way({0, 3}, true), 6);
    EXPECT_EQ(drawn.Way({5, 2}), 6);
    EXPECT_EQ(drawn.Way({0, 1}), Blocked); // the portal itself
    EXPECT_EQ(drawn.Way({3, 2}), Blocked);
    // Five steps right, two down and five left make 12; in the air, two steps down over the pit
    // are enough.
    EXPECT_EQ(drawn.Route->GetIntegrationValue(false, {0, 3}), 12);
    EXPECT_EQ(drawn.Route->GetIntegrationValue(true, {0, 3}), 2);
    EXPECT_EQ(drawn.Route->GetIntegrationValue(false, {3, 2}), FlowField::Unreached);
    // A position outside the field gives Blocked instead of a failure.
    EXPECT_EQ(drawn.Route->GetFlowVector(false, {-5, 99}), Blocked);
    EXPECT_EQ(drawn.Route->GetTargetPoint(false, CentreOf(Cell{1, 1}), 0), CentreOf(Cell{0, 1}));
}

TEST(FlowField, AvoidsRailsOnlyOnFoot)
{
    FlowOnField drawn({"E.P", //
                       "=#=", //
                       "#=#"});
    EXPECT_EQ(drawn.Way({0, 1}), 2);
    FlowOnField shortcut({"....", //
                          "E==P", //
                          "...."});
    // Straight on costs 3 + 3 + 1 = 7, the detour over plain floor 5. Up and down are equally
    // good, so the test only rules out going straight.
    EXPECT_NE(shortcut.Way({0, 1}), 0);
    EXPECT_EQ(shortcut.Way({0, 1}, true), 0);
}

TEST(FlowField, HeadsForTheFarthestPlaceInPlainSight)
{
    FlowOnField drawn({"E......", //
                       "#####..", //
                       "####...", //
                       "####..P"});
    const Vec2 target = drawn.Route->GetTargetPoint(false, CentreOf(Cell{0, 3}), 0);
    EXPECT_EQ(CellOf(target).Row, 3); // round the corner nobody can see
    // The wall below reaches from column 0 to 4, so the first place from which one can turn down
    // is column 5.
    EXPECT_GE(CellOf(target).Column, 5);
}

// A barricade in the middle of the upper way; the lower way is a little longer.
TEST(FlowField, SpreadsTheNewsOfABarricadeLikeAWave)
{
    std::vector<std::string> rows(5, std::string(30, '.'));
    rows[1] = "." + std::string(28, '#') + ".";
    rows[2] = rows[1];
    rows[0][0] = 'E';
    rows[0][29] = 'P';
    FlowOnField drawn(rows);
    ASSERT_EQ(drawn.Way({10, 4}), 0);
    drawn.Change({25, 4}, 'B', 10);
    // From column 24 the way on is shut, so the walker turns back left towards the lower way, 37
    // steps from the entrance instead of 29.
    EXPECT_EQ(drawn.Way({24, 4}), 4); // at once beside it
    EXPECT_EQ(drawn.Way({22, 4}), 0);
    // Column 22 is three cells from the barricade and turns between 0.29 and 0.31 after the
    // change, which makes about 0.1 of playing time per cell.
    drawn.Step(10.29f);
    EXPECT_EQ(drawn.Way({22, 4}), 0);
    drawn.Step(10.31f);
    EXPECT_EQ(drawn.Way({22, 4}), 4);
    EXPECT_EQ(drawn.Way({2, 4}), 0);
    EXPECT_EQ(drawn.Way({2, 4}, true), 0);
    // Column 2 is 23 cells away; at that pace the news arrives near 12.3, well before this moment.
    drawn.Step(13.01f);
    EXPECT_EQ(drawn.Way({2, 4}), 4);
    EXPECT_EQ(drawn.Way({2, 4}, true), 0); // who flies doesn't care
    EXPECT_EQ(drawn.Route->GetRecentFlowVector(false, Cell{22, 4}), 4);
}

TEST(FlowField, LetsTheSlowGoOnToTheirOldTarget)
{
    FlowOnField drawn({"#......", //
                       "#E####.", //
                       "#.....P"});
    const Vec2 start = CentreOf(Cell{1, 1});
    // The lower way takes 6 steps and the upper one 8, so the first target lies in row 0.
    const Vec2 before = drawn.Route->GetTargetPoint(false, start, 0.5f);
    ASSERT_EQ(CellOf(before).Row, 0);
    drawn.Change({2, 0}, 'B', 20);
    drawn.Step(20.4f);
    // The last argument works as a delay. With 0.5 the old target still holds 0.4 after the change
    // and is gone after 0.6, while with 0 the new one counts already.
    EXPECT_EQ(drawn.Route->GetTargetPoint(false, start, 0.5f), before);
    EXPECT_EQ(CellOf(drawn.Route->GetTargetPoint(false, start, 0)).Row, 2);
    drawn.Step(20.6f);
    EXPECT_EQ(CellOf(drawn.Route->GetTargetPoint(false, start, 0.5f)).Row, 2);
}

// On any field, whoever follows the ways reaches a portal exactly when there is one to reach.
TEST(FlowField, LeadsToAPortalWheneverThereIsAWay)
{
    // The fixed seed makes each round repeatable, so the round named in a failure can be run
    // again.
    Random random(11);
    for (int round = 0; round < 10000; ++round)
    {
        const int width = random.Next(3, 12), height = random.Next(3, 12);
        std::vector<std::string> rows(static_cast<std::size_t>(height),
                                      std::string(static_cast<std::size_t>(width), '.'));
        for (auto& row : rows)
            for (char& sign : row)
                sign = "...#~.=.#."[random.Next(10)];
        // Set last, so that nothing overwrites it: each map has exactly one portal, and Portals[0]
        // exists.
        rows[random.Next(height)][random.Next(width)] = 'P';
        FlowOnField drawn(rows);
        for (bool isFlying : {false, true})
        {
            // A plain search from the portal.
            Grid<char> isReached(width, height);
            // The portal starts in the queue without being marked. It gets its mark only if a
            // passable neighbour leads back to it, so the check below also asks whether the start
            // is the portal itself.
            std::vector<Cell> queue{{drawn.Field.Portals[0]->Col(), drawn.Field.Portals[0]->Row()}};
            for (std::size_t i = 0; i < queue.size(); ++i)
                for (int direction : {0, 2, 4, 6})
                    if (Cell next = queue[i] + Steps[direction];
                        isReached.Contains(next) && !isReached[next] &&
                        drawn.Field.Tiles[next].IsUnitPassable(isFlying))
                    {
                        isReached[next] = true;
                        queue.push_back(next);
                    }
            for (std::size_t i = 0; i < isReached.Cells().size(); ++i)
            {
                const Cell start = isReached.CellAt(i);
                if (!drawn.Field.Tiles[start].IsUnitPassable(isFlying))
                    continue;
                Cell at = start;
                int steps = 0;
                // A way that visits no cell twice has fewer than width * height steps. The limit
                // ends a walk in circles, which then counts as not arriving.
                while (drawn.Way(at, isFlying) != Blocked && ++steps < width * height)
                    at = at + Steps[drawn.Way(at, isFlying)];
                const bool isThere = drawn.Field.Tiles[at].IsFinishPoint();
                ASSERT_EQ(isThere, isReached[start] || drawn.Field.Tiles[start].IsFinishPoint())
                    << "round " << round << ", from " << start.Column << ", " << start.Row;
            }
        }
    }
}

// Carts and bison have a route that sleeps until the first of them comes.
TEST(FlowField, LeadsFromTheMomentInWhichItIsFirstComputed)
{
    FlowOnField drawn({"E...P"});
    FlowField& sleeping = drawn.Manager.AddFlowField({.Index = 300,
                                                      .FinishPointID = -1,
                                                      .StartingPoints = &drawn.Field.Entrances,
                                                      .FinishPoints = &drawn.Field.Portals},
                                                     false);
    // Switched off while time passes, the field misses the Step below.
    sleeping.Enabled = false;
    drawn.Step(1);
    // Computes the field by its Index. The target must be right at once, without another Step to
    // spread it.
    drawn.Manager.UpdateFlowField(300);
    EXPECT_EQ(sleeping.GetTargetPoint(false, CentreOf(Cell{1, 0}), 0), CentreOf(Cell{4, 0}));
}
