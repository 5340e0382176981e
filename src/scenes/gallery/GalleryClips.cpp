#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/text/TextMesh.h"

// Lets the animator beside it play one clip after the other, and writes down what the frames tell.
class GalleryClips : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override
    {
        GetObject().GetComponent<Animator>()->FrameEvent.Add(this,
                                                             [this](auto& frame) { Tell(frame); });
        StartRoutine(Coroutine_Show());
    }

private:
    Routine Coroutine_Show()
    {
        const Ref<Animator> animator = GetObject().GetComponent<Animator>();
        for (std::size_t next = 0;; next = (next + 1) % _clips.size())
        {
            animator->PlayFromStart(_clips[next]);
            if (_name)
                _name->SetText(_clips[next]);
            const double end = Time::Game.Now + static_cast<double>(_loopTime);
            co_await Until(
                [animator, end] { return !animator->IsPlaying() || Time::Game.Now >= end; });
        }
    }

    void Tell(const AnimationClip::Frame& frame)
    {
        if (_event)
            _event->SetText(frame.EventNumber ? Format("{0} {1}", frame.Event, frame.EventNumber)
                                              : frame.Event);
        if (!_sound.empty())
            Sound::Play(_sound, Position());
    }

    std::vector<std::string> _clips;
    float _loopTime = 2; // seconds that a clip without an end is played
    std::string _sound;  // of a frame that tells something
    Ref<TextMesh> _name, _event;
};
COMPONENT(GalleryClips, Component, _clips, _loopTime, _sound, _name, _event);
