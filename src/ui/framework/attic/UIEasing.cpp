/*
 * Turns elapsed time into a share of the way, bends it by the chosen curve and lays it between
 * start and target.
 */
#include "ui/framework/attic/UIEasing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
// Rings around the target and comes to rest there.
float Elastic(float share)
{
    constexpr float Period = 0.3f;
    // The shift by a quarter period makes the sine -1 at a share of 0, so the curve begins at 0.
    return 1 + std::exp2(-10 * share) *
                   std::sin((share - Period / 4) * 2 * std::numbers::pi_v<float> / Period);
}
} // namespace

float UIEasing::Easing(UIEasingType type, float time, float duration, float startValue,
                       float targetValue, float overshoot)
{
    // These two returns also keep a duration of 0 from being divided by.
    if (time <= 0)
        return startValue;
    if (time >= duration)
        return targetValue;
    const float u = time / duration, back = u - 1;
    const auto eased = [&](float share) { return startValue + (targetValue - startValue) * share; };
    switch (type)
    {
    case UIEasingType::EaseOutElastic:
        return eased(Elastic(u));
    case UIEasingType::EaseInBack:
        // Half way, the usual overshoot gives about -0.088: it draws back before it sets out.
        // EaseOutBack mirrors this with 1.088.
        return eased(u * u * ((overshoot + 1) * u - overshoot));
    case UIEasingType::EaseOutBack:
        return eased(back * back * ((overshoot + 1) * back + overshoot) + 1);
    case UIEasingType::EaseInCubic:
        return eased(u * u * u);
    case UIEasingType::EaseOutCubic:
        return eased(back * back * back + 1);
    default:
        return eased(u);
    }
}
