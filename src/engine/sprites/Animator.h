// Lets the sprite beside it play clips, and tells when a frame with an event comes and when a clip
// has ended. Steps in the animators' phase of each step.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/sprites/AnimationLibrary.h"

class Sprite;

class Animator : public Component
{
public:
    // Another clip starts at its first frame; the running one goes on, at its own rate again. A
    // missing variant plays what it is a variant of, a missing clip changes nothing.
    void Play(std::string_view clip, float rate = 0); // frames a second; 0: the clip's own
    void PlayFromStart(std::string_view clip, float rate = 0);
    void PlayDefault();
    void Stop() { _isPlaying = false; }

    bool Has(std::string_view clip) const; // exactly this one
    bool IsPlaying() const { return _isPlaying; }
    bool IsPlaying(std::string_view clip) const; // or what stands in for it
    std::string_view CurrentClip() const;        // also when it has ended; empty: none was played
    int CurrentFrame() const;
    float PlayedTime() const { return _time; } // seconds
    float RateOf(std::string_view clip) const; // 0: there is none
    float Rate() const { return _rate; }
    void SetRate(float framesPerSecond) { _rate = framesPerSecond; } // until another clip is played

    const AnimationLibrary* Library() const;          // of templates too
    void SetLibrary(const AnimationLibrary* library); // shows nothing new until something is played
    void SetLibrary(std::string_view path) { SetLibrary(AnimationLibrary::Find(path)); }

    // A paused one only moves by Advance, which tells events and ends as always.
    bool IsPaused() const { return _isPaused; }
    void SetPaused(bool isPaused) { _isPaused = isPaused; }
    void Advance(float seconds);

    // Listeners may play another clip, or end the object.
    Event<const AnimationClip::Frame&> FrameEvent;
    // A clip that doesn't repeat has reached its end; never when it was replaced before.
    Event<> Completed;

    Sprite* GetSprite() const;
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void LateStep() override;

private:
    void Start(const AnimationClip& clip, float rate);
    void ShowFrame();
    const AnimationClip* Seek(std::string_view name) const;

    std::string _libraryPath, _defaultClip;
    bool _playsAtOnce = true;

    const AnimationLibrary* _library = nullptr;
    const AnimationClip* _clip = nullptr;
    mutable Ref<Sprite> _sprite;
    float _rate = 0, _time = 0;
    double _position = 0; // frames since the start
    int _told = -1;       // of them, those that were shown and told
    unsigned _playNumber = 0;
    bool _isPlaying = false, _isPaused = false;
};
