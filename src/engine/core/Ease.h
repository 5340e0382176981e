// How far something has come that slows down towards its end. Shares of its time go from 0 to 1;
// beyond that it has arrived.
#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

inline float EaseOut(float share)
{
    return std::sin(std::min(share, 1.0f) * std::numbers::pi_v<float> / 2);
}

// Quicker at first, and slower at last.
inline float EaseOutTwice(float share) { return EaseOut(EaseOut(share)); }
