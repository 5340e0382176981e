// How values of the interface move from one to the other in time.
#pragma once

#include "engine/core/Enum.h"

ENUM(UIEasingType, Linear, EaseOutElastic, EaseInBack, EaseOutBack, EaseInCubic, EaseOutCubic);

namespace UIEasing
{
constexpr float Overshoot = 1.70158f; // of the curves that swing too far; a tenth of the way

// Before its time the start, afterwards the target.
float Easing(UIEasingType type, float time, float duration, float startValue, float targetValue,
             float overshoot = Overshoot);
} // namespace UIEasing
