// Levels that are made by lot.
#pragma once

#include "data/UnitTypes.h"

#include <cstdint>
#include <vector>

class Map
{
public:
    // Who comes where a level names nobody: a few plain kinds, more and stronger ones on harder
    // stages, and one or more with a trick. The same for the same seed.
    static std::vector<UnitType> GenerateAllowedUnitTypes(float difficulty, std::int32_t seed);
};
