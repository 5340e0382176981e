// Sounds that go on until somebody ends them.
#pragma once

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
                          Clock clock = Clock::Game, double from = 0); // seconds into the sound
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

// The loop that a template gives to an object. It ends with the object, and is silent while that is
// switched off.
class SoundLoop : public Component
{
public:
    void Play(); // from the start
    void Stop();
    bool IsPlaying() const { return bool(_playing); }
    void SetVolume(float volume);

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    static void Describe(Fields& field);

private:
    std::string _sound;
    bool _goesOnInPause = false, _startsByItself = true;

    LoopingSound _playing;
    float _volume = 1;
    bool _isWanted = true; // it was not stopped
};
