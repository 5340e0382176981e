// How far something has come that doesn't move evenly. Shares of its time go from 0 to 1; beyond
// that it has arrived.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

// Slows down towards its end.
inline float EaseOut(float share)
{
    return std::sin(std::min(share, 1.0f) * std::numbers::pi_v<float> / 2);
}

// Quicker at first, and slower at last.
inline float EaseOutTwice(float share) { return EaseOut(EaseOut(share)); }

// Starts as gently as it ends.
inline float EaseInOut(float share)
{
    share = std::min(share, 1.0f);
    return share * share * (3 - 2 * share);
}
