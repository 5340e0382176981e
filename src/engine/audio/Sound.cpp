/*
 * Turns a name into a Voice and hands it to Voices, which decides whether it sounds. What comes
 * back is a handle that holds only a Life, so each change looks the voice up again and does
 * nothing once it is gone.
 */
#include "engine/audio/Sound.h"

#include "engine/audio/SoundLibrary.h"
#include "engine/audio/Voices.h"
#include "engine/math/Looks.h"

// Voices::Change passes the new values to the device, which setting the fields alone wouldn't do.
template <class F> static void Tell(Life life, F change)
{
    if (Voice* voice = Voices::Find(life))
    {
        change(*voice);
        Voices::Change(*voice);
    }
}

void PlayingSound::Stop() const { Voices::Stop(_life); }
void PlayingSound::SetVolume(float volume) const
{
    Tell(_life, [=](Voice& voice) { voice.Volume = volume; });
}
void PlayingSound::SetPitch(float pitch) const
{
    Tell(_life, [=](Voice& voice) { voice.Pitch = pitch; });
}
void PlayingSound::SetMuted(bool isMuted) const
{
    Tell(_life, [=](Voice& voice) { voice.IsMuted = isMuted; });
}

static PlayingSound Start(std::string_view name, Voice voice)
{
    if (name.empty())
        return {};
    const SoundIndex& index = SoundLibrary::Index();
    // The limit counts by the name asked for, so members of a family share one.
    voice.CapKey = name;
    if (const SoundFamily* family = index.Families.Find(name))
    {
        // A fight needs hundreds of the same few, and no two of them are quite alike.
        constexpr float Lowest = 0.93f, Highest = 1.07f;
        voice.Name = Looks::Random().Item(family->Sounds);
        voice.AtOnce = family->AtOnce;
        if (voice.Pitch == 1) // else it is tuned
            voice.Pitch = Looks::Random().Range(Lowest, Highest);
    }
    else
    {
        voice.Name = name;
        const SoundRecord* record = index.Sounds.Find(name);
        voice.AtOnce = record ? record->AtOnce : 1;
    }
    return PlayingSound(Voices::Start(std::move(voice)));
}

PlayingSound Sound::Play(std::string_view name, float volume, float pitch)
{
    return Start(name, {.Volume = volume, .Pitch = pitch});
}

PlayingSound Sound::Play(std::string_view name, Vec2 place, float volume, float pitch)
{
    // The distance is measured once, at the start; later moves of the ear don't change this
    // volume.
    return Start(name, {.Volume = volume * VolumeAt(place), .Pitch = pitch, .Place = place});
}

PlayingSound Sound::PlayThroughMute(std::string_view name, float volume, float pitch)
{
    return Start(name, {.Volume = volume, .Pitch = pitch, .IgnoresMute = true});
}

// At a distance of 2 it is 1 / 1.55, about 0.65; the lowest, 0.1, is reached at 2.845.
float Sound::VolumeAt(Vec2 place)
{
    // World units: whole up to 1.45 from the ear, and never quite gone.
    return std::clamp((3 - Distance(place, Audio::EarPlace())) / 1.55f, 0.1f, 1.f);
}
