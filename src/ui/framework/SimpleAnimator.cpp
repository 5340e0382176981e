/*
 * Plays a progress over time and lets subclasses show it as a colour, position, scale or picture.
 * Play and PlayReverse set the timer, Update moves it and passes its share of Duration to
 * SetProgress, and Apply folds that by play mode into _progress before calling UpdateProgress. The
 * subclasses there read TweenProgress, which puts _progress on the curve. _timer is also the
 * playing state: below zero, Update does nothing.
 */
#include "ui/framework/SimpleAnimator.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Line.h"
#include "engine/sprites/Sprite.h"

#include <cmath>

COMPONENT(SimpleAnimator);
COMPONENT(SimpleAnimator_Blink);
COMPONENT(SimpleAnimator_Color);
COMPONENT(SimpleAnimator_Position);
COMPONENT(SimpleAnimator_Scale);
COMPONENT(SimpleAnimator_Sprite);

void SimpleAnimator::Describe(Fields& field)
{
    field("playMode", &SimpleAnimator::PlayMode);
    field("duration", &SimpleAnimator::Duration);
    field("goAndBackRatio", &SimpleAnimator::GoAndBackRatio);
    field("tweenType", &SimpleAnimator::TweenType);
    field("useUnscaledTime", &SimpleAnimator::UseUnscaledTime);
    field("autoPlayWhenEnabled", &SimpleAnimator::AutoPlayWhenEnabled);
    field("resetWhenDisabled", &SimpleAnimator::ResetWhenDisabled);
    field("hideWhenFinished", &SimpleAnimator::HideWhenFinished);
}

// Shows the beginning at once instead of waiting for the next Update. It goes through Apply, not
// SetProgress, so the callback can't be called from within Play.
void SimpleAnimator::Play(Callback callback)
{
    _timer = 0;
    _isReverse = false;
    _callback = std::move(callback);
    Apply(0);
}

void SimpleAnimator::PlayReverse(Callback callback)
{
    _timer = Duration;
    _isReverse = true;
    _callback = std::move(callback);
    Apply(1);
}

// Doesn't go through Finish: the callback isn't told and the object isn't hidden.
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
    // Forwards the timer grows without end and Apply folds it. Backwards it would fall below zero,
    // which means stopped, so whole passes are added: with a Duration of 2, -0.5 becomes 1.5.
    _timer += _isReverse ? -delta : delta;
    // Backwards, one that goes round begins anew at its end.
    if (_isReverse && PlayMode != PlayType::Once && _timer < 0 && Duration > 0)
        _timer += Duration * std::ceil(-_timer / Duration);
    // Without a duration it is at its end at once, 1 forwards or 0 backwards, and nothing is
    // divided by zero.
    SetProgress(Duration > 0 ? _timer / Duration : _isReverse ? 0 : 1);
}

// Can end the animation: in Once mode, reaching the end of the current direction calls Finish. The
// timer isn't moved, so while it plays the next Update shows its own progress again.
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
        // Keeps the fraction: 2.25 becomes 0.25.
        _progress = std::fmod(progress, 1.f);
        break;
    case PlayType::PingPong:
        // There and back take two passes. 0.75 stays 0.75; 1.25 gives 1 - |1.25 - 0 - 1| = 0.75 on
        // the way back; 2.5 gives 1 - |2.5 - 2 - 1| = 0.5 on the way there again.
        _progress = 1 - std::abs(progress - std::floor(progress / 2) * 2 - 1);
        break;
    case PlayType::GoAndBack:
        // Both ways share one pass. With a ratio of 0.25, progress 0.125 gives 0.5 going, and
        // 0.625 gives 0.375 / 0.75 = 0.5 coming back. Past 1 the clamp holds it at 0, though the
        // timer runs on.
        _progress = progress < GoAndBackRatio ? progress / GoAndBackRatio
                                              : (1 - progress) / (1 - GoAndBackRatio);
        _progress = std::clamp(_progress, 0.f, 1.f);
    }
    UpdateProgress();
}

void SimpleAnimator::Finish()
{
    // Stopped before the callback, so that a Play in there lasts. The callback is copied because
    // Play replaces _callback while the old one is still running.
    _timer = -1;
    const Callback callback = _callback; // which may play it again
    if (callback)
        callback();
    // A timer that runs again means the callback has restarted it, and then it must stay visible.
    if (HideWhenFinished && _timer < 0)
        GetObject().SetActive(false);
}

// On the way back the curve runs backwards as well.
float SimpleAnimator::TweenProgress() const
{
    // For GoAndBack the timer tells the direction, since _progress has the same values both ways.
    // With a Duration of 1 and a ratio of 0.5, EaseInQuad is read as EaseOutQuad from 0.5 seconds
    // on, so the return begins slowly too.
    const bool isBack = PlayMode == PlayType::GoAndBack  ? _timer >= Duration * GoAndBackRatio
                        : PlayMode == PlayType::PingPong ? false
                                                         : _isReverse;
    return TweeningFunctions::Tween(TweenType, 0, 1, _progress, isBack);
}

// ---------------------------------------------------------------------------------------- kinds

void SimpleAnimator_Blink::Describe(Fields& field)
{
    SimpleAnimator::Describe(field);
    field("targetSprite", &SimpleAnimator_Blink::_targetSprite);
    field("startColor", &SimpleAnimator_Blink::_startColor);
    field("endColor", &SimpleAnimator_Blink::_endColor);
}

void SimpleAnimator_Blink::UpdateProgress()
{
    // A hard change at the middle of the curve, with no blending.
    if (_targetSprite)
        _targetSprite->SetColor(TweenProgress() < 0.5f ? _startColor : _endColor);
}

void SimpleAnimator_Color::Describe(Fields& field)
{
    SimpleAnimator::Describe(field);
    field("targetSprite", &SimpleAnimator_Color::_targetSprite);
    field("targetLineRenderer", &SimpleAnimator_Color::_targetLineRenderer);
    field("startColor", &SimpleAnimator_Color::_startColor);
    field("endColor", &SimpleAnimator_Color::_endColor);
}

void SimpleAnimator_Color::UpdateProgress()
{
    // Clamped because the Back curves leave 0 to 1, which would give colours outside the two.
    const Color color = Lerp(_startColor, _endColor, std::clamp(TweenProgress(), 0.f, 1.f));
    if (_targetSprite)
        _targetSprite->SetColor(color);
    if (_targetLineRenderer)
        _targetLineRenderer->SetColor(color);
}

void SimpleAnimator_Position::Describe(Fields& field)
{
    SimpleAnimator::Describe(field);
    field("targetTransform", &SimpleAnimator_Position::_targetTransform);
    field("valueType", &SimpleAnimator_Position::_valueType);
    field.Length("startPosition", &SimpleAnimator_Position::_startPosition);
    field.Length("endPosition", &SimpleAnimator_Position::_endPosition);
    field.Length("positionOffset", &SimpleAnimator_Position::_positionOffset);
}

void SimpleAnimator_Position::Awake()
{
    if (!_targetTransform || _valueType == ValueType::Absolute)
        return;
    // A relative movement replaces the template's start and end. The place is read once, so moving
    // the object later doesn't shift the path.
    _startPosition = _targetTransform->GetTransform().LocalPosition();
    _endPosition = _startPosition + _positionOffset;
}

void SimpleAnimator_Position::UpdateProgress()
{
    if (_targetTransform)
        _targetTransform->GetTransform().SetLocalPosition(
            Lerp(_startPosition, _endPosition, std::clamp(TweenProgress(), 0.f, 1.f)));
}

void SimpleAnimator_Scale::Describe(Fields& field)
{
    SimpleAnimator::Describe(field);
    field("targetTransform", &SimpleAnimator_Scale::_targetTransform);
    field("startScale", &SimpleAnimator_Scale::_startScale);
    field("endScale", &SimpleAnimator_Scale::_endScale);
}

void SimpleAnimator_Scale::UpdateProgress()
{
    // Not clamped, so a swinging curve shows: from 1 to 2, EaseOutBack passes about 2.1 before it
    // settles.
    const float scale = Lerp(_startScale, _endScale, TweenProgress());
    if (_targetTransform)
        _targetTransform->GetTransform().SetLocalScale({scale, scale});
}

void SimpleAnimator_Sprite::SpriteFrameInfo::Describe(Fields& field)
{
    field("sprite", &SpriteFrameInfo::Sprite);
    field("duration", &SpriteFrameInfo::Duration);
}

void SimpleAnimator_Sprite::Describe(Fields& field)
{
    SimpleAnimator::Describe(field);
    field("targetImage", &SimpleAnimator_Sprite::_targetImage);
    field("frameInfos", &SimpleAnimator_Sprite::_frameInfos);
}

void SimpleAnimator_Sprite::Awake()
{
    // The frames decide the length; a duration given by the template is overwritten.
    Duration = 0;
    for (const SpriteFrameInfo& frame : _frameInfos)
        Duration += frame.Duration;
}

void SimpleAnimator_Sprite::UpdateProgress()
{
    // Takes frame times off until the one that holds this moment. With frames of 0.1, 0.2 and 0.1
    // seconds, progress 0.5 leaves 0.2, then 0.1, then -0.1: the second frame.
    float left = Duration * TweenProgress();
    for (const SpriteFrameInfo& frame : _frameInfos)
        if (_targetImage && (left -= frame.Duration) < 0)
            return _targetImage->SetSprite(frame.Sprite);
}
