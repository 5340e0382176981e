// One track that is playing. It is decoded beside the game, a second ahead.
#pragma once

#include "engine/audio/SoundLibrary.h"

#include <memory>

class MusicStream
{
public:
    MusicStream(const std::string& name, const TrackRecord& track, double from);
    ~MusicStream();

    void SetVolume(float volume);

    static void Open(); // without it, streams are silent
    static void Close();

private:
    struct Decoder;
    std::unique_ptr<Decoder> _decoder;
};
