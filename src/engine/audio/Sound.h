// Sounds by name.
#pragma once

#include "engine/core/Ref.h"
#include "engine/math/Vector.h"

#include <string_view>

// Names a sound that was started; reads as none once it is over. Telling it something then does
// no harm.
class PlayingSound
{
public:
    PlayingSound() = default;
    explicit PlayingSound(Life life) : _life(life) {}
    explicit operator bool() const { return _life.Lasts(); }

    void Stop() const;
    void SetVolume(float volume) const; // on top of its channel's
    void SetPitch(float pitch) const;
    void SetMuted(bool isMuted) const;

private:
    Life _life;
};

// A name is that of one sound, or of a family, one of which is then picked by chance. Of each name
// only so many sound at once; what comes on top of them isn't heard. An empty name is silence.
class Sound
{
public:
    static PlayingSound Play(std::string_view name, float volume = 1, float pitch = 1);
    // Quieter the farther it is from the ear.
    static PlayingSound Play(std::string_view name, Vec2 place, float volume = 1, float pitch = 1);
    // Also while effects are muted, as they are during the title's battle.
    static PlayingSound PlayThroughMute(std::string_view name, float volume = 1, float pitch = 1);

    static float VolumeAt(Vec2 place);
};
