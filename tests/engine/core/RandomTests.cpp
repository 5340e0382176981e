#include "engine/math/Random.h"

#include <gtest/gtest.h>

// These numbers never change: saved runs replay on them.
TEST(Random, DrawsTheSameNumbersForever)
{
    Random random(0);
    EXPECT_EQ(random.Next(), 1559595546);
    EXPECT_EQ(random.Next(), 1755192844);
    EXPECT_EQ(random.Next(), 1649316166);
    EXPECT_EQ(Random(42).Next(), 1434747710);
    EXPECT_EQ(Random(42).Next(100), 66);
    EXPECT_EQ(Random(INT32_MIN).Next(), Random(INT32_MAX).Next());
}

TEST(Random, StaysWithinItsBounds)
{
    Random random(7);
    for (int i = 0; i < 10000; ++i)
    {
        EXPECT_LT(random.NextDouble(), 1);
        int wide = random.Next(INT32_MIN, INT32_MAX);
        EXPECT_LT(wide, INT32_MAX);
        int die = random.Within(1, 6);
        EXPECT_TRUE(die >= 1 && die <= 6);
    }
    EXPECT_EQ(random.Within(INT32_MAX, INT32_MAX), INT32_MAX);
    EXPECT_EQ(random.Next(5, 5), 5);
}

TEST(StableStringHash, NeverChanges)
{
    EXPECT_EQ(StableStringHash(""), 371857150);
    EXPECT_EQ(StableStringHash("a"), 372029373);
    EXPECT_NE(StableStringHash("ä🐸"), StableStringHash("ä"));
}
