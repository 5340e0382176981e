// All that the player hears, as a whole: the device, how loud what is, and who listens where.
#pragma once

#include "engine/core/Enum.h"
#include "engine/math/Vector.h"

#include <string>
#include <string_view>
#include <vector>

ENUM(SoundChannel, Music, Effects);

class Audio
{
public:
    // Reads which sounds and pieces of music there are, and opens the device. Without a device the
    // game goes on in silence: sounds last as long as they would, and music goes its way. One that
    // is lost later is replaced as soon as there is another, and all that sounds goes on there.
    static void Open(bool isHeard = true);
    static void Close();

    // Once a frame, after the world's: `realSeconds` passed since the last. Fades go on, loops stop
    // and go on with the game.
    static void Frame(double realSeconds);

    // While the player is busy with another window, the game is silent and goes on.
    static void SetHeard(bool isHeard);

    // From 0 to 1; the player's choice, which is answered as it was set.
    static void SetVolume(SoundChannel channel, float volume);
    static float Volume(SoundChannel channel);
    static void SetMuted(SoundChannel channel, bool isMuted);
    static bool IsMuted(SoundChannel channel);

    static void SetEar(Vec2 place); // in the world; see Ear
    static Vec2 EarPlace();

    // One pitch for all effects, on top of their own: below 1 in slow motion.
    static void SetEffectPitch(float pitch);
    static float EffectPitch();
};
