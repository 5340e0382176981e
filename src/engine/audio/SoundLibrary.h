// Which sounds and pieces of music are packed with the game, and their data.
#pragma once

#include "engine/core/OrderedMap.h"

#include <string>
#include <vector>

class Fields;

struct SoundRecord
{
    double Seconds = 0;
    int AtOnce = 4;        // more of them would only be noise
    float LowersMusic = 1; // to this share while it is heard
    static void Describe(Fields& field);
};

struct SoundFamily
{
    std::vector<std::string> Sounds;
    int AtOnce = 4;
    static void Describe(Fields& field);
};

// After LoopTo it goes on at LoopFrom. One that is played once has no loop.
struct TrackRecord
{
    double Seconds = 0;
    long LoopFrom = 0, LoopTo = 0; // samples
    static void Describe(Fields& field);
};

struct SoundLibrary
{
    OrderedMap<std::string, SoundRecord> Sounds;
    OrderedMap<std::string, SoundFamily> Families;
    OrderedMap<std::string, TrackRecord> Tracks;
    OrderedMap<std::string, std::vector<std::string>> Connections;
    static void Describe(Fields& field);

    static constexpr int SampleRate = 44100;

    static void Open(const std::string& folder); // a missing or faulty list is logged, and empty
    static const SoundLibrary& Instance();
    static std::string Load(const std::string& path); // empty if it can't be read

    static void NoteMissing(std::string_view kind, std::string_view name);
    static const std::vector<std::string>& MissingNames();
};
