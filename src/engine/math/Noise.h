// Smooth chance over the plane: for shakes, curved flight, floating things.
#pragma once

#include "engine/math/Vector.h"

// From 0 to 1, without jumps or bends; the same at the same place forever. It repeats after 256.
float Noise(Vec2 place);

// The same around 0, from -1 to 1.
inline float SignedNoise(Vec2 place) { return 2 * Noise(place) - 1; }
