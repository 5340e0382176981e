#include "scenes/gallery/GalleryClips.h"

#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"

COMPONENT(GalleryClips, Component, _clips, _loopTime, _sound, _name, _event);

void GalleryClips::Start()
{
    GetObject().GetComponent<Animator>()->FrameEvent.Add(this,
                                                         [this](auto& frame) { Tell(frame); });
    StartRoutine(Coroutine_Show());
}

Routine GalleryClips::Coroutine_Show()
{
    const Ref<Animator> animator = GetObject().GetComponent<Animator>();
    for (std::size_t next = 0;; next = (next + 1) % _clips.size())
    {
        animator->PlayFromStart(_clips[next]);
        if (_name)
            _name->SetText(_clips[next]);
        const double end = Time::Game.Now + static_cast<double>(_loopTime);
        co_await Until([animator, end] { return !animator->IsPlaying() || Time::Game.Now >= end; });
    }
}

void GalleryClips::Tell(const AnimationClip::Frame& frame)
{
    if (_event)
        _event->SetText(frame.EventNumber ? Format("{0} {1}", frame.Event, frame.EventNumber)
                                          : frame.Event);
    if (!_sound.empty())
        Sound::Play(_sound, Position());
}
