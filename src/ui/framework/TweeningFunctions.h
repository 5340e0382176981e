// Curves by progress, from 0 to 1, each with a partner that runs the other way.
#pragma once

#include "engine/core/Enum.h"

namespace TweeningFunctions
{
ENUM(TweenType, Linear, EaseInQuad, EaseOutQuad, EaseInOutQuad, EaseInCubic, EaseOutCubic,
     EaseInOutCubic, EaseInBack, EaseOutBack, EaseInOutBack, EaseInBounce, EaseOutBounce,
     EaseInOutBounce);

// Progress may go beyond its ends, except for the straight line.
float Tween(TweenType type, float start, float end, float value, bool reverse = false);
TweenType GetReverseType(TweenType type);
} // namespace TweeningFunctions
