#include "DrawnWorld.h"

#include <gtest/gtest.h>

constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

TEST(Drawing, GoesByLayerThenOrderThenDepth)
{
    DrawnWorld world;
    auto& red = world.AddSquare({}, 0.5f, Red);
    auto& green = world.AddSquare({}, 0.5f, Green);
    const auto top = [&] {
        world.Draw();
        EXPECT_EQ(world.At({}) == 0xFF0000, green.GetSortKey() < red.GetSortKey());
        return world.At({});
    };
    EXPECT_EQ(top(), 0x00FF00u); // made later
    red.GetTransform().SetLocalDepth(-0.1f);
    EXPECT_EQ(top(), 0xFF0000u); // nearer
    green.SetOrder(1);
    EXPECT_EQ(top(), 0x00FF00u);
    red.SetSortingLayer(1);
    EXPECT_EQ(top(), 0xFF0000u);
}
