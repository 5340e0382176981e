/*
 * Ties looping voices to the life of an object. SoundLoop remembers in _isWanted whether it should
 * sound, apart from whether it does, so that switching its object off and on again starts the loop
 * anew.
 */
#include "engine/audio/SoundLoop.h"

#include "engine/audio/Voices.h"
#include "engine/scene/Template.h"

LoopingSound::LoopingSound(std::string_view name, float volume, float pitch, Clock clock,
                           double from)
{
    if (!name.empty())
        _sound = PlayingSound(Voices::Start({.Name = std::string(name),
                                             .Volume = volume,
                                             .Pitch = pitch,
                                             .IsLooping = true,
                                             .PausesWithGame = clock == Clock::Game,
                                             .Position = from}));
}

COMPONENT(SoundLoop, Component, _sound, _goesOnInPause, _startsByItself);

void SoundLoop::Play()
{
    _isWanted = true;
    if (IsOn()) // else it sounds when it comes on
        _playing =
            LoopingSound(_sound, _volume, 1,
                         _goesOnInPause ? LoopingSound::Clock::Real : LoopingSound::Clock::Game);
}

void SoundLoop::Stop()
{
    _isWanted = false;
    // Swaps the sound into a temporary, whose destructor stops it.
    _playing = {};
}

// Kept in _volume too, for the next Play.
void SoundLoop::SetVolume(float volume) { _playing->SetVolume(_volume = volume); }

void SoundLoop::Awake() { _isWanted = _startsByItself; }

void SoundLoop::OnEnable()
{
    if (_isWanted)
        Play();
}

// _isWanted stays as it is, so OnEnable can play again.
void SoundLoop::OnDisable() { _playing = {}; }
