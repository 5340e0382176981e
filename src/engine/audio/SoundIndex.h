// What the workshop packs with its sounds and music. Plain records, whole in this header, since the
// workshop writes them and the game reads them.
#pragma once

#include "engine/core/Fields.h"

struct SoundRecord
{
    double Seconds = 0;
    int AtOnce = 4;        // more of them would only be noise
    float LowersMusic = 1; // to this share while it is heard

    static void Describe(Fields& field)
    {
        field("seconds", &SoundRecord::Seconds);
        field("atOnce", &SoundRecord::AtOnce).LeftOutAtDefault();
        field("lowersMusic", &SoundRecord::LowersMusic).LeftOutAtDefault();
    }
};

struct SoundFamily
{
    std::vector<std::string> Sounds;
    int AtOnce = 4;

    static void Describe(Fields& field)
    {
        field("sounds", &SoundFamily::Sounds);
        field("atOnce", &SoundFamily::AtOnce).LeftOutAtDefault();
    }
};

// After LoopTo it goes on at LoopFrom. One that is played once has no loop.
struct TrackRecord
{
    double Seconds = 0;
    long LoopFrom = 0, LoopTo = 0; // samples

    static void Describe(Fields& field)
    {
        field("seconds", &TrackRecord::Seconds);
        field("loopFrom", &TrackRecord::LoopFrom).LeftOutAtDefault();
        field("loopTo", &TrackRecord::LoopTo).LeftOutAtDefault();
    }
};

struct SoundIndex
{
    OrderedMap<std::string, SoundRecord> Sounds;
    OrderedMap<std::string, SoundFamily> Families;
    OrderedMap<std::string, TrackRecord> Tracks;
    OrderedMap<std::string, std::vector<std::string>> Connections; // of tracks

    static void Describe(Fields& field)
    {
        field("sounds", &SoundIndex::Sounds);
        field("families", &SoundIndex::Families);
        field("tracks", &SoundIndex::Tracks);
        field("connections", &SoundIndex::Connections);
    }
};
