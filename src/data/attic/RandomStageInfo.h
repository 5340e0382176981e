// A stage that was made from a map token, as the save keeps it.
#pragma once

#include "engine/core/OrderedMap.h"

class Fields;

struct RandomStageInfo
{
    int Row = 0, Col = 0;
    int RandomSeed = 0;
    int DifficultyFactor = 0;
    std::string CustomName;
    int CustomNameRarePrefixIndex = 0, CustomNameRareSuffixIndex = 0;
    OrderedMap<std::string, float> CustomValues;
    std::string CustomMapID; // of an authored map; empty: the seed makes one

    std::string UniqueID() const;
    static void Describe(Fields& field);
};
