// A pattern from which the waves of a run are drawn.
#pragma once

#include "engine/core/Enum.h"

#include <string>

class Fields;

ENUM(RoguelikeWaveCategory, Normal);

struct RoguelikeWaveData
{
    std::string Name;
    int Tier = 0;
    RoguelikeWaveCategory Category = RoguelikeWaveCategory::Normal;

    static void Describe(Fields& field);
};
