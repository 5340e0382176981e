// Sounds that go on until somebody ends them.
#pragma once

#include "engine/audio/Audio.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Component.h"

#include <string>

// Sounds as long as it lives.
class LoopingSound
{
public:
    enum class Clock {
        Game, // holds its breath while the game is paused
        Real
    };

    LoopingSound() = default;
    explicit LoopingSound(std::string_view name, float volume = 1, float pitch = 1,
                          SoundChannel channel = SoundChannel::Effects, Clock clock = Clock::Game,
                          double from = 0); // seconds into the sound
    LoopingSound(LoopingSound&& other) noexcept { std::swap(_sound, other._sound); }
    LoopingSound& operator=(LoopingSound&& other) noexcept
    {
        return std::swap(_sound, other._sound), *this;
    }
    ~LoopingSound() { _sound.Stop(); }

    const PlayingSound* operator->() const { return &_sound; }
    explicit operator bool() const { return static_cast<bool>(_sound); }

private:
    PlayingSound _sound;
};

// A loop of an object: grinding blades, a fire, a horse. It ends with the object, is silent while
// that is switched off, and stands in a template or is added by code.
class SoundLoop : public Component
{
public:
    void Play(std::string_view name, double from = 0); // seconds into the sound
    void Play(double from = 0) { Play(std::string(_name), from); }
    void Stop();
    void Pause();
    void Resume();
    bool IsPlaying() const { return _sound && !_isPaused; }

    float Volume() const { return _volume; }
    void SetVolume(float volume);
    float Pitch() const { return _pitch; }
    void SetMuted(bool isMuted);

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    static void Describe(Fields& field);

private:
    std::string _name;
    float _volume = 1, _pitch = 1;
    SoundChannel _channel = SoundChannel::Effects;
    bool _goesOnInPause = false;
    bool _startsByItself = true;

    LoopingSound _sound;
    bool _isWanted = true; // it was not stopped
    bool _isPaused = false, _isMuted = false;
};
