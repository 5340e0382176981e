// Which sounds and pieces of music are packed with the game, and their data.
#pragma once

#include "engine/audio/SoundIndex.h"

class SoundLibrary
{
public:
    static constexpr int SampleRate = 44100;

    static void Open(const std::string& folder); // a missing or faulty index is logged, and empty
    static const SoundIndex& Index();
    static std::string Load(const std::string& path); // empty if it can't be read

    static void NoteMissing(std::string_view kind, std::string_view name);
    static const std::vector<std::string>& MissingNames();
};
