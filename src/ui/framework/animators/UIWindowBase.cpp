/*
 * Shows and hides by routines that start all the animators together, wait until none plays and
 * then report the end. One flag spans each run and turns away calls that come in between,
 * whichever way they lead.
 */
#include "ui/framework/animators/UIWindowBase.h"

#include "engine/scene/Template.h"
#include "ui/framework/animators/SimpleAnimator.h"

COMPONENT(UIWindowBase, Component, _transitionAnimators);

void UIWindowBase::Show()
{
    if (_isAnimating)
        return;
    GetObject().SetActive(true);
    StartRoutine(Coroutine_Show());
}

void UIWindowBase::Hide()
{
    if (!_isAnimating)
        StartRoutine(Coroutine_Hide());
}

bool UIWindowBase::IsAnyPlaying() const
{
    return std::ranges::any_of(_transitionAnimators,
                               [](const auto& one) { return one && one->IsPlaying(); });
}

Routine UIWindowBase::Coroutine_Show()
{
    _isAnimating = true;
    OnShowStarted();
    for (const Ref<SimpleAnimator>& one : _transitionAnimators)
        one->Play();
    while (IsAnyPlaying())
        co_await NextFrame();
    OnShowFinished();
    _isAnimating = false;
}

Routine UIWindowBase::Coroutine_Hide()
{
    _isAnimating = true;
    OnHideStarted();
    for (const Ref<SimpleAnimator>& one : _transitionAnimators)
        one->PlayReverse();
    while (IsAnyPlaying())
        co_await NextFrame();
    OnHideFinished();
    // Turning the object off calls OnDisable, which clears the flag; that is why it isn't cleared
    // here, as it is after showing.
    GetObject().SetActive(false);
}
