/*
 * Plays one clip at a time by moving a fractional frame position forward. The play methods look a
 * name up and begin a clip through Start; LateStep feeds game time to Advance, which shows frames,
 * raises their events and at last Completed. _told and _playNumber let Advance go through the
 * frames without repeating one, and notice when a listener has started something else.
 */
#include "engine/sprites/Animator.h"

#include "engine/core/Missing.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Animator);

void Animator::Describe(Fields& field)
{
    field("library", &Animator::_libraryPath);
    field("defaultClip", &Animator::_defaultClip);
    field("playsAtOnce", &Animator::_playsAtOnce);
}

void Animator::Awake()
{
    if (!_libraryPath.empty())
        SetLibrary(_libraryPath);
    if (_library && _playsAtOnce)
        PlayDefault();
}

Sprite* Animator::GetSprite() const
{
    // Looked up at first need, and again as long as the reference is empty.
    if (!_sprite)
        _sprite = GetObject().GetComponent<Sprite>();
    return _sprite.Get();
}

void Animator::SetLibrary(const AnimationLibrary* library)
{
    if (_library == library)
        return;
    _library = library;
    _libraryPath = library ? library->Path() : std::string(); // for copies
    // The old clip belongs to the old library, and its sprite ids count in that library's
    // collection.
    _clip = nullptr;
    _isPlaying = false;
}

const AnimationLibrary* Animator::Library() const
{
    // Before Awake only the path is set, so the library is found by it here, without being stored.
    return _library || _libraryPath.empty() ? _library : AnimationLibrary::Find(_libraryPath);
}

const AnimationClip* Animator::Seek(std::string_view name) const
{
    if (!_library)
        return nullptr;
    const AnimationClip* found = _library->Closest(name);
    if (!found)
        Missing::Note("clip", (_library->Path() + ": ") += name);
    return found;
}

void Animator::Play(std::string_view name, float rate)
{
    const AnimationClip* clip = Seek(name);
    // Clips are compared after the lookup, so two names that lead to the same clip count as the
    // same. Position and time then stay; a clip that has ended starts anew.
    if (clip && clip == _clip && _isPlaying)
        _rate = rate > 0 ? rate : clip->Rate;
    else if (clip)
        Start(*clip, rate);
}

void Animator::PlayFromStart(std::string_view name, float rate)
{
    if (const AnimationClip* clip = Seek(name))
        Start(*clip, rate);
}

void Animator::PlayDefault()
{
    if (!_defaultClip.empty())
        Play(_defaultClip);
    else if (_library && _library->First())
        Start(*_library->First(), 0);
}

void Animator::Start(const AnimationClip& clip, float rate)
{
    _clip = &clip;
    _rate = rate > 0 ? rate : clip.Rate;
    _time = 0;
    _position = 0;
    // Start shows the first frame but doesn't raise its event. With -1, the next Advance tells
    // frame 0 too.
    _told = -1;
    // Tells an Advance that is still in its loop that its clip was replaced, even if by the same
    // one.
    ++_playNumber;
    _isPlaying = true;
    ShowFrame();
}

void Animator::ShowFrame()
{
    if (Sprite* sprite = GetSprite(); sprite && _clip)
        sprite->SetSprite({_library->GetCollection(),
                           _clip->Frames[static_cast<std::size_t>(CurrentFrame())].SpriteId});
}

int Animator::CurrentFrame() const
{
    return _clip ? _clip->FrameAfter(static_cast<int>(_position)) : 0;
}

bool Animator::Has(std::string_view clip) const { return _library && _library->Get(clip); }

bool Animator::IsPlaying(std::string_view clip) const
{
    // Closest is asked directly, as Seek would note a missing clip. While something plays,
    // _library is set.
    return _isPlaying && _clip == _library->Closest(clip);
}

std::string_view Animator::CurrentClip() const
{
    return _clip ? std::string_view(_clip->Name) : std::string_view();
}

float Animator::RateOf(std::string_view name) const
{
    const AnimationClip* clip = _library ? _library->Closest(name) : nullptr;
    return clip ? clip->Rate : 0;
}

void Animator::LateStep()
{
    if (!_isPaused)
        Advance(Time::Game.Delta);
}

void Animator::Advance(float seconds)
{
    if (!_isPlaying)
        return;
    const unsigned played = _playNumber;
    // A listener may have ended the object, stopped the clip or started one; the rest of the step
    // then no longer counts.
    const auto goesOn = [&] { return IsLiving() && _isPlaying && played == _playNumber; };
    _time += seconds;
    const double end = _position + static_cast<double>(seconds) * _rate;

    // Frames that are skipped in a long step tell their events as well, each while it shows.
    const AnimationClip& clip = *_clip;
    const bool repeats = clip.Repeats != ClipData::Repeat::Once;
    // At 10 frames a second, 0.25 seconds from the start give an end of 2.5, so frames 0, 1 and 2
    // are told. A clip that plays once stops at its last frame, or that frame's event would come
    // again for steps past the end.
    const int last =
        repeats ? static_cast<int>(end)
                : std::min(static_cast<int>(end), static_cast<int>(clip.Frames.size()) - 1);
    while (_told < last)
    {
        const auto& frame = clip.Frames[static_cast<std::size_t>(clip.FrameAfter(++_told))];
        if (!frame.HasEvent())
            continue;
        // A listener that asks for CurrentFrame gets the frame whose event it hears, not the one
        // where the step will end.
        _position = _told;
        ShowFrame();
        FrameEvent.Raise(frame);
        if (!goesOn())
            return;
    }
    _position = end;
    ShowFrame();
    // The last frame has its full time: 4 frames end at position 4, not at 3. _isPlaying is
    // cleared before the event, so a listener can play the same clip again and it starts from the
    // beginning.
    if (!repeats && end >= static_cast<double>(clip.Frames.size()))
    {
        _isPlaying = false;
        Completed.Raise();
    }
}
