#include "engine/audio/SoundLoop.h"

#include "engine/audio/Voices.h"
#include "engine/scene/Template.h"

LoopingSound::LoopingSound(std::string_view name, float volume, float pitch, SoundChannel channel,
                           Clock clock, double from)
{
    if (!name.empty())
        _sound = PlayingSound(Voices::Start({.Name = std::string(name),
                                             .Volume = volume,
                                             .Pitch = pitch,
                                             .Channel = channel,
                                             .IsLooping = true,
                                             .PausesWithGame = clock == Clock::Game,
                                             .Position = from}));
}

COMPONENT(SoundLoop);
void SoundLoop::Describe(Fields& field)
{
    field("sound", &SoundLoop::_name);
    field("volume", &SoundLoop::_volume);
    field("pitch", &SoundLoop::_pitch);
    field("channel", &SoundLoop::_channel);
    field("goesOnInPause", &SoundLoop::_goesOnInPause);
    field("startsByItself", &SoundLoop::_startsByItself);
}

void SoundLoop::Play(std::string_view name, double from)
{
    _name = name;
    _isWanted = true;
    _isPaused = false;
    if (!IsOn())
        return; // sounds when it comes on
    _sound =
        LoopingSound(_name, _volume, _pitch, _channel,
                     _goesOnInPause ? LoopingSound::Clock::Real : LoopingSound::Clock::Game, from);
    _sound->SetMuted(_isMuted);
}

void SoundLoop::Stop()
{
    _isWanted = false;
    _sound = {};
}

void SoundLoop::Pause()
{
    _isPaused = true;
    _sound->Pause();
}

void SoundLoop::Resume()
{
    _isPaused = false;
    _sound->Resume();
}

void SoundLoop::SetVolume(float volume) { _sound->SetVolume(_volume = volume); }
void SoundLoop::SetMuted(bool isMuted) { _sound->SetMuted(_isMuted = isMuted); }

void SoundLoop::Awake() { _isWanted = _startsByItself; }

void SoundLoop::OnEnable()
{
    const bool wasPaused = _isPaused;
    if (_isWanted && !_name.empty())
        Play();
    if (wasPaused)
        Pause();
}

void SoundLoop::OnDisable() { _sound = {}; }
