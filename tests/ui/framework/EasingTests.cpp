/*
 * Checks the two families of easing curves at their ends and at a few points worked out by hand.
 * UIEasing takes a time and a duration before its two values, Tween takes its values first and
 * then a share of the way.
 */
#include "ui/framework/TweeningFunctions.h"
#include "ui/framework/attic/UIEasing.h"

#include <gtest/gtest.h>

using namespace TweeningFunctions;

TEST(UIEasing, BeginsAndEndsExactly)
{
    for (auto type :
         {UIEasingType::Linear, UIEasingType::EaseOutElastic, UIEasingType::EaseInBack,
          UIEasingType::EaseOutBack, UIEasingType::EaseInCubic, UIEasingType::EaseOutCubic})
    {
        // A time before the start gives exactly the first value.
        EXPECT_EQ(UIEasing::Easing(type, -1, 2, 3, 7), 3) << NameOf(type);
        EXPECT_EQ(UIEasing::Easing(type, 2, 2, 3, 7), 7) << NameOf(type);
        EXPECT_NEAR(UIEasing::Easing(type, 1.999f, 2, 3, 7), 7, 0.02f) << NameOf(type);
    }
    EXPECT_GT(UIEasing::Easing(UIEasingType::EaseOutBack, 0.6f, 1, 0, 1), 1.05f);
    EXPECT_LT(UIEasing::Easing(UIEasingType::EaseInBack, 0.4f, 1, 0, 1), -0.05f);
}

TEST(TweeningFunctions, GoTheirWay)
{
    // Counts on EaseInOutBounce being the last of the enumeration.
    for (int i = 0; i <= static_cast<int>(TweenType::EaseInOutBounce); ++i)
    {
        const auto type = static_cast<TweenType>(i);
        EXPECT_NEAR(Tween(type, 2, 5, 0), 2, 1e-5f) << NameOf(type);
        EXPECT_NEAR(Tween(type, 2, 5, 1), 5, 1e-5f) << NameOf(type);
        EXPECT_EQ(GetReverseType(GetReverseType(type)), type);
    }
    // Reversed, the curve starts slowly: 0.25 * 0.25 = 0.0625.
    EXPECT_FLOAT_EQ(Tween(TweenType::EaseOutQuad, 0, 1, 0.25f, true), 0.0625f);
    EXPECT_FLOAT_EQ(Tween(TweenType::EaseInOutCubic, 0, 1, 0.25f, true), 0.0625f);
    // 1 - 0.75 * 0.75 = 0.4375.
    EXPECT_FLOAT_EQ(Tween(TweenType::EaseOutQuad, 0, 1, 0.25f), 0.4375f);
    // The first fall ends here: 7.5625 / (2.75 * 2.75) = 1.
    EXPECT_NEAR(Tween(TweenType::EaseOutBounce, 0, 1, 1 / 2.75f), 1, 1e-4f);
    EXPECT_EQ(Tween(TweenType::Linear, 0, 1, 3), 1);
}
