#include "engine/audio/Voices.h"

#include "engine/audio/SoundLibrary.h"
#include "engine/core/Log.h"
#include "engine/core/Missing.h"
#include "engine/storage/Resources.h"

#include <AL/al.h>

#include <cstring>
#include <list>

namespace
{
constexpr std::size_t MostVoices = 96; // what the device can mix without effort

std::list<Voice> Playing;
OrderedMap<std::string, unsigned> Buffers; // of the device, by the name of the sound
std::vector<unsigned> FreeSources;
bool IsOpen = false;
bool IsGameHeld = false;
long Frames = 0;

template <class T> T Number(const std::string& file, std::size_t at)
{
    T value{};
    if (at + sizeof(T) <= file.size())
        std::memcpy(&value, file.data() + at, sizeof(T));
    return value;
}

// Plain samples of 16 bits, which is what our workshop writes.
unsigned BufferOf(const std::string& name)
{
    if (unsigned* known = Buffers.Find(name))
        return *known;

    const std::string file = Resources::Read("sounds/" + name + ".wav").value_or("");
    constexpr std::size_t Header = 44;
    const auto channels = Number<std::uint16_t>(file, 22);
    const auto size = std::min<std::size_t>(Number<std::uint32_t>(file, 40),
                                            file.size() - std::min(file.size(), Header));
    unsigned buffer = 0;
    if (file.compare(0, 4, "RIFF") != 0 || file.size() <= Header || channels < 1 || channels > 2 ||
        Number<std::uint16_t>(file, 34) != 16 || size < 2u * channels)
        LogError("[Audio] sounds/{}.wav is broken", name);
    else
    {
        alGenBuffers(1, &buffer);
        alBufferData(buffer, channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16,
                     file.data() + Header, static_cast<int>(size / (2 * channels) * 2 * channels),
                     Number<std::int32_t>(file, 24));
    }
    return Buffers[name] = buffer;
}

void TakeSource(Voice& voice)
{
    if (!voice.Source)
        return;
    alSourceStop(voice.Source);
    alSourcei(voice.Source, AL_BUFFER, 0);
    FreeSources.push_back(voice.Source);
    voice.Source = 0;
}

void Release(Voice& voice)
{
    voice.Heard.End();
    TakeSource(voice);
}

bool IsHeldNow(const Voice& voice) { return voice.PausesWithGame && IsGameHeld; }

float PitchOf(const Voice& voice)
{
    return std::clamp(voice.Pitch * Audio::EffectPitch(), 0.05f, 8.f);
}

// Where it is heard between the two speakers: never farther to the side than half.
void SetSide(const Voice& voice)
{
    constexpr float ScreenHalf = 3.2f; // world units
    const float side =
        voice.Place ? std::clamp((voice.Place->X - Audio::EarPlace().X) / ScreenHalf, -1.f, 1.f) / 2
                    : 0;
    alSource3f(voice.Source, AL_POSITION, side, 0, -std::sqrt(1 - side * side));
}

// From where it is. Without a device it is silent.
void GiveSource(Voice& voice)
{
    const unsigned buffer = IsOpen ? BufferOf(voice.Name) : 0;
    if (!buffer || FreeSources.empty())
        return;
    voice.Source = FreeSources.back();
    FreeSources.pop_back();
    const double from = voice.IsLooping ? std::fmod(voice.Position, voice.Seconds) : voice.Position;
    alSourcei(voice.Source, AL_BUFFER, static_cast<int>(buffer));
    alSourcei(voice.Source, AL_LOOPING, voice.IsLooping);
    alSourcef(voice.Source, AL_SEC_OFFSET, static_cast<float>(from));
    SetSide(voice);
    Voices::Change(voice);
    if (!(voice.IsHeld = IsHeldNow(voice)))
        alSourcePlay(voice.Source);
}

// In a throng of effects each of them steps back, and once more for a signal, so that nothing clips
// and signals are heard: these are the ones that lower the music.
constexpr int FewEffects = 12;
constexpr float ShareInThrong = 0.708f; // 3 dB less
float ShareOfEffects = 1;

bool StepsBack(const Voice& voice) { return voice.LowersMusic >= 1; }

void FollowThrong(double seconds)
{
    constexpr float Pace = 6; // a second
    const auto heard = std::ranges::count_if(Playing, [](const Voice& voice) {
        return StepsBack(voice) && !voice.IsHeld && voice.Loudness() > 0;
    });
    const float wanted =
        (heard > FewEffects ? ShareInThrong : 1) * (Voices::MusicShare() < 1 ? ShareInThrong : 1);
    const float step = Pace * static_cast<float>(seconds);
    const float next = std::clamp(wanted, ShareOfEffects - step, ShareOfEffects + step);
    if (next != std::exchange(ShareOfEffects, next))
        Voices::ChangeAll();
}

// Of all that are heard once, the quietest gives way to a new one.
bool MakeRoomFor(const Voice& newcomer)
{
    if (Playing.size() < MostVoices)
        return true;
    auto quietest = Playing.end();
    for (auto voice = Playing.begin(); voice != Playing.end(); ++voice)
        if (!voice->IsLooping &&
            (quietest == Playing.end() || voice->Loudness() < quietest->Loudness()))
            quietest = voice;
    if (quietest == Playing.end() || quietest->Loudness() > newcomer.Loudness())
        return false;
    Release(*quietest);
    Playing.erase(quietest);
    return true;
}
} // namespace

float Voice::Loudness() const
{
    if (IsMuted || (Audio::IsMuted(SoundChannel::Effects) && !IgnoresMute))
        return 0;
    return Volume * Audio::Volume(SoundChannel::Effects);
}

void Voices::Open()
{
    IsOpen = true;
    alDistanceModel(AL_NONE); // how loud a place is heard is ours to say
    for (std::size_t i = 0; i < MostVoices; ++i)
    {
        unsigned source = 0;
        alGenSources(1, &source);
        if (alGetError() != AL_NO_ERROR)
            break;
        alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
        alSourcef(source, AL_MAX_GAIN, 4); // some are meant to be louder than they were made
        FreeSources.push_back(source);
    }
    for (Voice& voice : Playing)
        if (voice.Heard.Lasts())
            GiveSource(voice);
}

void Voices::Close()
{
    if (!IsOpen)
        return;
    for (Voice& voice : Playing)
        TakeSource(voice);
    alDeleteSources(static_cast<int>(FreeSources.size()), FreeSources.data());
    FreeSources.clear();
    for (const auto& [name, buffer] : Buffers)
        if (buffer)
            alDeleteBuffers(1, &buffer);
    Buffers.Clear();
    IsOpen = false;
}

Life Voices::Start(Voice voice)
{
    const SoundRecord* record = SoundLibrary::Index().Sounds.Find(voice.Name);
    if (!record)
    {
        Missing::Note("sound", voice.Name);
        return {};
    }

    int alike = 0;
    for (Voice& other : Playing)
    {
        if (voice.AtOnce == 0 || other.CapKey != voice.CapKey || !other.Heard.Lasts())
            continue;
        ++alike;
        // Two that begin together are one: the same wave twice would only be louder.
        if (other.StartedInFrame == Frames && other.Name == voice.Name)
        {
            other.Volume = std::max(other.Volume, voice.Volume);
            Change(other);
            return other.Heard;
        }
    }
    if ((voice.AtOnce > 0 && alike >= voice.AtOnce) || !MakeRoomFor(voice))
        return {};

    voice.Seconds = record->Seconds;
    voice.LowersMusic = record->LowersMusic;
    voice.StartedInFrame = Frames;
    voice.Heard = Life::Begin();
    Voice& added = Playing.emplace_back(std::move(voice));
    GiveSource(added);
    return added.Heard;
}

Voice* Voices::Find(Life life)
{
    for (Voice& voice : Playing)
        if (voice.Heard == life && life.Lasts())
            return &voice;
    return nullptr;
}

float Voices::HeardLoudness(const Voice& voice)
{
    return voice.Loudness() * (StepsBack(voice) ? ShareOfEffects : 1);
}

void Voices::Change(Voice& voice)
{
    if (!voice.Source)
        return;
    alSourcef(voice.Source, AL_GAIN, HeardLoudness(voice));
    alSourcef(voice.Source, AL_PITCH, PitchOf(voice));
}

void Voices::ChangeAll()
{
    for (Voice& voice : Playing)
        Change(voice);
}

void Voices::Stop(Life life)
{
    for (auto voice = Playing.begin(); voice != Playing.end(); ++voice)
        if (voice->Heard == life)
        {
            Release(*voice);
            Playing.erase(voice);
            return;
        }
}

void Voices::StopAll()
{
    for (Voice& voice : Playing)
        Release(voice);
    Playing.clear();
    IsGameHeld = false;
}

float Voices::MusicShare()
{
    float share = 1;
    for (const Voice& voice : Playing)
        if (voice.Heard.Lasts() && !voice.IsLooping && voice.Loudness() > 0)
            share = std::min(share, voice.LowersMusic);
    return share;
}

// How long a sound lasts is counted here and not asked of the device, so that the game goes the
// same way with any device, and with none.
void Voices::Frame(double realSeconds, bool isGamePaused)
{
    ++Frames;
    IsGameHeld = isGamePaused;
    FollowThrong(realSeconds);
    for (auto next = Playing.begin(); next != Playing.end();)
    {
        Voice& voice = *next;
        const auto present = next++;
        const bool isHeld = IsHeldNow(voice);
        if (voice.Source && voice.IsHeld != isHeld)
            isHeld ? alSourcePause(voice.Source) : alSourcePlay(voice.Source);
        voice.IsHeld = isHeld;
        if (isHeld)
            continue;

        voice.Position += realSeconds * PitchOf(voice);
        if (voice.IsLooping || voice.Position < voice.Seconds)
            continue;
        voice.Heard.End();
        int state = AL_STOPPED;
        if (voice.Source) // the device may be a little late
            alGetSourcei(voice.Source, AL_SOURCE_STATE, &state);
        if (state != AL_PLAYING)
        {
            Release(voice);
            Playing.erase(present);
        }
    }
}
