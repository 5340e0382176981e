// All sounds that are playing. Only for this folder; the game speaks to Sound and SoundLoop.
#pragma once

#include "engine/audio/Audio.h"
#include "engine/core/Ref.h"

#include <optional>
#include <string>

struct Voice
{
    // What its starter says.
    std::string Name = {}, CapKey = {};
    float Volume = 1, Pitch = 1;
    std::optional<Vec2> Place = {};
    int AtOnce = 0; // 0: no limit
    bool IsLooping = false;
    bool PausesWithGame = false;
    bool IgnoresMute = false;
    double Position = 0; // seconds into the sound

    // The state it is in.
    bool IsMuted = false;
    double Seconds = 0;    // how long the whole sound is
    float LowersMusic = 1; // to this share
    unsigned Source = 0;   // 0: nothing is heard of it
    Life Heard = {};       // names it to others
    long StartedInFrame = 0;
    bool IsHeld = false; // what the device was told last

    float Loudness() const;
};

class Voices
{
public:
    static void Open();  // what is playing is heard from now on
    static void Close(); // and goes on unheard
    static void Frame(double realSeconds, bool isGamePaused);

    static Life Start(Voice voice); // an ended life if it isn't heard
    static Voice* Find(Life life);
    static void Change(Voice& voice); // tells the device
    static float HeardLoudness(const Voice& voice);
    static void ChangeAll();
    static void Stop(Life life);
    static void StopAll();
    static float MusicShare(); // what the sounds that are heard leave of the music
};
