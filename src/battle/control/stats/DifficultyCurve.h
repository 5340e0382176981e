// How much stronger everything is on a harder stage. Factor 1 changes nothing.
#pragma once

#include <algorithm>

namespace DifficultyCurve
{
constexpr float Growth(float factor)
{
    return 5 * (0.05f * (factor - 1) + 0.04f * (factor * factor - 1));
}
// Of creatures' health, and of other values as far as the multiplier says.
constexpr float Stat(float value, float factor, float multiplier = 1)
{
    return value + (1 + 0.007f * factor * factor) * Growth(factor) * value * multiplier;
}
constexpr float Health(float value, float factor) { return Stat(value, factor); }

// What gold that the player has sacrificed gives enemies in addition, as shares: health, and as
// much experience for whoever defeats them.
constexpr float Sacrificed(float sacrifices) { return Health(1, 1 + sacrifices) - 1; }

constexpr float MorePerFactor = 0.15f; // of their weight
// Of a visitor who weighs so much on the easiest stage: the heavier, the less far he is thrown. A
// stage that somebody has drawn may be easier still, and makes nobody lighter.
constexpr float Mass(float mass, float factor, float multiplier = 1)
{
    constexpr float PerFactor = 0.6f;
    const float harder = std::max(factor - 1, 0.0f);
    return PerFactor * harder + (multiplier + MorePerFactor * harder) * mass;
}

int Experience(int value, float factor); // as a battle of that factor counts it
} // namespace DifficultyCurve
