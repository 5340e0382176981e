/*
 * Scales experience by Growth, rounded and capped at the largest int.
 */
#include "battle/control/stats/DifficultyCurve.h"

#include <limits>

int DifficultyCurve::Experience(int value, float factor)
{
    // 100 at factor 2: Growth is 0.85, so 185.5 is cut to 185.
    const double grown = (1 + Growth(factor)) * static_cast<float>(value) + 0.5f;
    return static_cast<int>(std::min<double>(grown, std::numeric_limits<int>::max()));
}
