/*
 * Plays a trap's clips on the Animator of the same object, by real time instead of the battle's.
 * Show starts a routine that picks the clips, Update moves the frames on while that routine is
 * held, and Hide ends both.
 */
#include "ui/tooltips/TrapPortrait.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

COMPONENT(TrapPortrait);

void TrapPortrait::Show(TrapType type)
{
    Hide();
    _animator = GetObject().GetComponent<Animator>();
    _animator->SetLibrary("InGame/Trap_" + std::string(NameOf(type)));
    _animator->SetPaused(true); // no battle moves it
    _work = StartRoutine(Coroutine_Work());
}

void TrapPortrait::Hide()
{
    StopRoutine(_work);
    if (_animator)
        _animator->Stop();
}

void TrapPortrait::Update()
{
    if (_work)
        _animator->Advance(Time::Real.Delta);
}

Routine TrapPortrait::Coroutine_Work()
{
    constexpr double Rest = 1.2, MostWork = 2; // seconds
    if (_animator->Has("Preview"))
    {
        _animator->PlayFromStart("Preview");
        co_return;
    }
    // Without a preview: Idle for 1.2 seconds, then Attack and Load where they exist. With
    // neither, Idle restarts every 1.2 seconds.
    for (;;)
    {
        _animator->PlayFromStart("Idle");
        co_await RealSeconds(Rest);
        for (const std::string_view clip : {"Attack", "Load"})
            if (_animator->Has(clip))
            {
                _animator->PlayFromStart(clip);
                co_await Until([this, end = Time::Real.Now + MostWork] {
                    return !_animator->IsPlaying() || Time::Real.Now >= end; // some never end
                });
            }
    }
}
