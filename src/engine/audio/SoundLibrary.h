// Which sounds and pieces of music are packed with the game, and their data.
#pragma once

#include "engine/audio/SoundIndex.h"

class SoundLibrary
{
public:
    static constexpr int SampleRate = 44100;

    static void Open(); // a missing or faulty index is logged, and empty
    static const SoundIndex& Index();
};
