/*
 * Walks crowds through small fields drawn as rows of characters and checks which tiles they come
 * to stand on. Each test builds a Crowd from its rows, sends walkers from the entrance of route 0
 * and steps the field, looking up the tile below each walker. A walker that is gone leaves an
 * empty Ref behind in Walkers, so the tests that run until the field is empty check a Ref before
 * they ask for its position.
 */
#include "../../battle/grid/FieldFixture.h"

#include "battle/pathfinding/DynamicObstacleManager.h"
#include "scenes/crowd/CrowdBuilder.h"
#include "scenes/crowd/CrowdWalker.h"

#include <gtest/gtest.h>

namespace
{
struct Crowd : FieldFixture
{
    explicit Crowd(std::vector<std::string> rows) : FieldFixture(std::move(rows))
    {
        TheWorld.Battle().AddChild("Crowd").Add<DynamicObstacleManager>();
    }
    void Send(int count, bool isFlying = false)
    {
        // Seeded anew on each call, so waves of the same size draw the same numbers and a failure
        // can be repeated.
        Random random(3);
        const Vec2 entrance = TheField->GetEntranceTileWithRouteIndex(0)->Position();
        for (int i = 0; i < count; ++i)
            Walkers.push_back(SpawnAt<CrowdWalker>("Walker", entrance + random.InUnitDisc() * 0.15f,
                                                   TheField->GetObject(), 0, isFlying,
                                                   random.Range(0.3f, 0.9f)));
    }
    int Left() const
    {
        // Walkers never shrinks; only the Refs that still hold a walker are counted.
        return static_cast<int>(
            std::count_if(Walkers.begin(), Walkers.end(),
                          [](const auto& walker) { return static_cast<bool>(walker); }));
    }
    std::vector<Ref<CrowdWalker>> Walkers;
};
} // namespace

TEST(Crowd, PassesAGapOfTwoTilesWithoutTouchingAWall)
{
    Crowd crowd({"11111111111", //
                 "10000100001", //
                 "10000100001", //
                 "1A000000091", //
                 "10000000001", //
                 "10000100001", //
                 "11111111111"});
    for (int wave = 0; wave < 10; ++wave)
    {
        // 20 more enter every 50 steps, 200 in all, so later waves push into earlier ones.
        crowd.Send(20);
        for (int step = 0; step < 50; ++step)
        {
            crowd.Step();
            for (const auto& walker : crowd.Walkers)
                ASSERT_TRUE(!walker || crowd.TheField->GetTile(walker->Position())->IsPassable());
        }
    }
    crowd.Step(800); // the slowest need ten seconds for the way
    EXPECT_EQ(crowd.Left(), 0);
}

TEST(Crowd, FliesOverPitsThatOthersWalkAround)
{
    Crowd crowd({"1111111", //
                 "1A222A1", //
                 "1022201", //
                 "1022291", //
                 "1000001", //
                 "1111111"});
    // The order matters: the flying one gets index 0, which the comparison below relies on.
    crowd.Send(1, true);
    crowd.Send(1, false);
    crowd.Step(60);
    for (int i : {0, 1})
    {
        const Tile* below = crowd.TheField->GetTile(crowd.Walkers[i]->Position());
        EXPECT_EQ(below->IsHole, i == 0);
    }
}

TEST(Crowd, TurnsBackBeforeABarricade)
{
    Crowd crowd({"1111111111", //
                 "1000000001", //
                 "1011111101", //
                 "1A00000091", //
                 "1111111111"});
    // Row 1 is the lane of the entrance, row 3 the detour above it.
    Tile& middle = crowd.At(5, 1);
    crowd.Send(10);
    crowd.Step(60);
    CrowdBuilder::Toggle(middle);
    EXPECT_TRUE(middle.HasBarricade());
    bool isAbove = false;
    for (int step = 0; step < 1000; ++step)
    {
        crowd.Step();
        for (const auto& walker : crowd.Walkers)
            if (const Tile* tile = walker ? crowd.TheField->GetTile(walker->Position()) : nullptr)
            {
                ASSERT_NE(tile, &middle);
                isAbove |= tile->Row() == 3;
            }
    }
    EXPECT_TRUE(isAbove);
    EXPECT_EQ(crowd.Left(), 0);

    CrowdBuilder::Toggle(middle);
    EXPECT_TRUE(middle.IsPassable());
}
