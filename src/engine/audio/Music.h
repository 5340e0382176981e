// The music: one connection at a time, which is a named list of tracks.
#pragma once

#include <string>
#include <string_view>

class Music
{
public:
    // Fades over from what is playing. A connection that plays already goes on, unless another
    // track is asked for.
    static void Play(std::string_view connection, int track = 0, double from = 0);
    static void Stop();

    static const std::string& Connection(); // empty: none
    static int Track();
    static int TrackCount(std::string_view connection);
    static double PlaybackTime(); // seconds since the track began, all its rounds together
    static float Share();         // of the chosen volume: 1 unless something lowers it
};

// Lowers the music as long as it lives, best as a local of the routine that wants it so. Of several
// the lowest holds.
class LoweredMusic
{
public:
    explicit LoweredMusic(float volume); // 0 to 1, of what the player chose
    LoweredMusic(const LoweredMusic&) = delete;
    LoweredMusic& operator=(const LoweredMusic&) = delete;
    ~LoweredMusic();

private:
    float _volume;
};
