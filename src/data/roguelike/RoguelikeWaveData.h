// A pattern from which a wave of a run is made.
#pragma once

#include "data/levels/WaveData.h"

ENUM(RoguelikeWaveCategory, Normal);

struct RoguelikeWaveData : WaveData // its name is the pattern's
{
    int Tier = 0; // the wave of a stage for which it is meant, from 1
    RoguelikeWaveCategory Category = RoguelikeWaveCategory::Normal;

    static void Describe(Fields& field);
};
