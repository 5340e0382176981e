/*
 * Owns the OpenAL device and context and keeps the settings that apply to all sound: volume and
 * muting by channel, the ear's place, and the pitch of effects. Audio::Open and Close frame its
 * life, and Frame first follows the device, then advances voices and music. Channel settings, ear
 * and pitch outlive both Close and a lost device.
 */
#include "engine/audio/Audio.h"

#include "engine/audio/MusicPlayer.h"
#include "engine/audio/MusicStream.h"
#include "engine/audio/SoundLibrary.h"
#include "engine/audio/Voices.h"
#include "engine/core/Log.h"
#include "engine/scene/Time.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <array>

namespace
{
struct ChannelState
{
    float Volume = 1;
    bool IsMuted = false;
};
// Indexed by the channel's number without a check, so another channel needs a larger array.
std::array<ChannelState, 2> Channels;
Vec2 PlaceOfEar;
float PitchOfEffects = 1;
constexpr float Headroom = 0.84f; // what the fullest fight needs to stay whole
ALCdevice* Device = nullptr;
ALCcontext* Context = nullptr;
// HadDevice stays true when a device is lost, which is what keeps the search going. IsGameHeard is
// remembered for the next context.
bool HadDevice = false, IsGameHeard = true;
double UntilNextLook = 0; // seconds

ChannelState& StateOf(SoundChannel channel) { return Channels[static_cast<std::size_t>(channel)]; }

// Also cleans up after a half-failed OpenDevice, so both pointers may be null. Context goes before
// device, and must not be current when destroyed.
void CloseDevice()
{
    MusicStream::Close();
    MusicPlayer::ChangeDevice();
    Voices::Close();
    alcMakeContextCurrent(nullptr);
    if (Context)
        alcDestroyContext(Context);
    if (Device)
        alcCloseDevice(Device);
    Context = nullptr;
    Device = nullptr;
}

bool OpenDevice()
{
    Device = alcOpenDevice(nullptr);
    Context = Device ? alcCreateContext(Device, nullptr) : nullptr;
    if (!Context || !alcMakeContextCurrent(Context))
        return CloseDevice(), false;
    Audio::SetHeard(IsGameHeard);
    Voices::Open();
    MusicStream::Open();
    MusicPlayer::ChangeDevice();
    return true;
}

bool IsConnected()
{
    // Starts as true, so a driver that cannot answer the query counts as connected.
    int isConnected = ALC_TRUE;
    alcGetIntegerv(Device, ALC_CONNECTED, 1, &isConnected);
    return isConnected;
}

// A headset that is switched off takes its device along. What is there then takes its place, or
// what comes later.
void FollowDevice(double realSeconds)
{
    constexpr double TimeBetweenLooks = 10; // seconds
    // Runs down while all is well, too, so a loss after a long time is followed by a try at once;
    // further tries wait ten seconds.
    UntilNextLook -= realSeconds;
    if (!HadDevice || (Device && IsConnected()))
        return;
    if (Device)
    {
        LogInfo("[Audio] the sound device has gone");
        CloseDevice();
    }
    if (UntilNextLook > 0)
        return;
    UntilNextLook = TimeBetweenLooks;
    if (OpenDevice())
        LogInfo("[Audio] there is a sound device again");
}
} // namespace

void Audio::Open(bool isHeard)
{
    // Resets HadDevice, so a game opened unheard never looks for a device.
    Close();
    SoundLibrary::Open();
    if (!isHeard)
        return;
    HadDevice = OpenDevice();
    if (!HadDevice)
        LogInfo("[Audio] no sound device: the game is silent");
}

void Audio::Close()
{
    MusicPlayer::Close();
    Voices::StopAll();
    CloseDevice();
    HadDevice = false;
    IsGameHeard = true;
    UntilNextLook = 0;
}

void Audio::Frame(double realSeconds)
{
    FollowDevice(realSeconds);
    // True while the game stands still but real time moves on.
    Voices::Frame(realSeconds, Time::Game.Delta == 0 && Time::Real.Delta > 0);
    MusicPlayer::Frame(realSeconds);
}

void Audio::SetHeard(bool isHeard)
{
    IsGameHeard = isHeard;
    // Without a context the wish is only stored; OpenDevice applies it later.
    if (Context)
        alListenerf(AL_GAIN, isHeard ? Headroom : 0);
}

void Audio::SetVolume(SoundChannel channel, float volume)
{
    StateOf(channel).Volume = std::clamp(volume, 0.f, 1.f);
    Voices::ChangeAll();
}
float Audio::Volume(SoundChannel channel) { return StateOf(channel).Volume; }

void Audio::SetMuted(SoundChannel channel, bool isMuted)
{
    StateOf(channel).IsMuted = isMuted;
    Voices::ChangeAll();
}
bool Audio::IsMuted(SoundChannel channel) { return StateOf(channel).IsMuted; }

void Audio::SetEar(Vec2 place) { PlaceOfEar = place; }
Vec2 Audio::EarPlace() { return PlaceOfEar; }

void Audio::SetEffectPitch(float pitch)
{
    // Spares all voices an update when nothing changes.
    if (pitch == PitchOfEffects)
        return;
    PitchOfEffects = pitch;
    Voices::ChangeAll();
}
float Audio::EffectPitch() { return PitchOfEffects; }
