// Plays a score with the instruments of a free sound font, and mixes it.
#pragma once

#include "Score.h"
#include "Wave.h"

struct Performance
{
    StereoWave Sound;
    long LoopFrom = 0, LoopTo = 0; // samples; equal: it is played once

    static Performance Of(const Score& score, double loudness);
};
