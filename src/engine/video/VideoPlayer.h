// Plays a short film: pictures of a packed collection, one after the other. Whoever shows it draws
// the frame it names.
#pragma once

#include "engine/sprites/CollectionData.h"

#include <string_view>

class VideoPlayer
{
public:
    // The film "VideoPreview/Preview_Spike" is the collection pictures/Preview_Spike.json with one
    // clip. False: there is none, and nothing plays. It stays stopped until it is played.
    bool SetClip(std::string_view path);
    const std::string& Collection() const { return _collection; } // empty: no film is set

    void Play();
    void Stop();
    bool IsPlaying() const { return _isPlaying; }
    void Update(float seconds);

    std::string_view Frame() const; // empty: nothing is to be seen

    bool IsLooping = true;

private:
    std::string _collection;
    ClipData _clip;
    bool _isPlaying = false;
    float _time = 0; // seconds since its first frame
};
