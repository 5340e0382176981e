// Makes a sound from its recipe.
#pragma once

#include "Recipe.h"
#include "Wave.h"

// The same seed gives the same sound.
Wave Synthesize(const Recipe& recipe, std::int32_t seed);
