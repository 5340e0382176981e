/*
 * Runs a timer forwards or backwards over Duration, and Apply turns it into a progress from 0 to 1
 * after the play mode. Each change calls UpdateProgress, where a derived class reads TweenProgress
 * and shows the value. A negative timer means that nothing plays, which Update, Stop and Finish
 * rely on.
 */
#include "ui/framework/animators/SimpleAnimator.h"

#include "engine/scene/Template.h"

#include <cmath>

COMPONENT(SimpleAnimator, Component, PlayMode, Duration, GoAndBackRatio, TweenType, UseUnscaledTime,
          AutoPlayWhenEnabled, ResetWhenDisabled, HideWhenFinished);

void SimpleAnimator::Play(Callback callback)
{
    _timer = 0;
    _isReverse = false;
    _callback = std::move(callback);
    // Shows the beginning now, not at the next Update.
    Apply(0);
}

void SimpleAnimator::PlayReverse(Callback callback)
{
    _timer = Duration;
    _isReverse = true;
    _callback = std::move(callback);
    Apply(1);
}

void SimpleAnimator::Stop(bool reset)
{
    _timer = -1;
    if (reset)
        Apply(0);
}

void SimpleAnimator::OnEnable()
{
    if (AutoPlayWhenEnabled)
        Play();
}

void SimpleAnimator::OnDisable() { Stop(ResetWhenDisabled); }

void SimpleAnimator::Update()
{
    if (_timer < 0)
        return;
    const float delta = UseUnscaledTime ? Time::Real.Delta : Time::Game.Delta;
    _timer += _isReverse ? -delta : delta;
    // Backwards, one that goes round begins anew at its end.
    if (_isReverse && PlayMode != PlayType::Once && _timer < 0 && Duration > 0)
        _timer += Duration * std::ceil(-_timer / Duration);
    // Without a duration, a single play is at its end with the first Update.
    SetProgress(Duration > 0 ? _timer / Duration : _isReverse ? 0 : 1);
}

void SimpleAnimator::SetProgress(float progress)
{
    Apply(progress);
    if (PlayMode == PlayType::Once && (_isReverse ? _progress <= 0 : _progress >= 1))
        Finish();
}

void SimpleAnimator::Apply(float progress)
{
    switch (PlayMode)
    {
    case PlayType::Once:
        _progress = std::clamp(progress, 0.f, 1.f);
        break;
    case PlayType::Loop:
        _progress = std::fmod(progress, 1.f);
        break;
    case PlayType::PingPong:
        // Up in one duration and down in the next: 0.5 and 1.5 both give 0.5, and 2 gives 0.
        _progress = 1 - std::abs(progress - std::floor(progress / 2) * 2 - 1);
        break;
    case PlayType::GoAndBack:
        // With a ratio of 0.25, 0.125 gives 0.5 on the way out and 0.625 gives 0.5 on the way
        // back.
        _progress = progress < GoAndBackRatio ? progress / GoAndBackRatio
                                              : (1 - progress) / (1 - GoAndBackRatio);
        _progress = std::clamp(_progress, 0.f, 1.f);
    }
    UpdateProgress();
}

void SimpleAnimator::Finish()
{
    // Set before the callback: if that plays it again, the timer is no longer negative and the
    // object stays on below.
    _timer = -1;
    const Callback callback = _callback; // which may play it again
    if (callback)
        callback();
    if (HideWhenFinished && _timer < 0)
        GetObject().SetActive(false);
}

// On the way back the curve runs backwards as well.
float SimpleAnimator::TweenProgress() const
{
    // GoAndBack asks the timer, as its progress passes the same values both ways.
    const bool isBack = PlayMode == PlayType::GoAndBack  ? _timer >= Duration * GoAndBackRatio
                        : PlayMode == PlayType::PingPong ? false
                                                         : _isReverse;
    return TweeningFunctions::Tween(TweenType, 0, 1, _progress, isBack);
}
