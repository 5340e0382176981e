#include "engine/ui/UIButton.h"

#include "engine/scene/Template.h"

COMPONENT(UIButton);

namespace
{
// Of a button that is held, in seconds of real time.
constexpr float FirstRepeat = 0.5f, RepeatInterval = 0.25f, ShortestInterval = 0.06f;
constexpr float QuickerEachTime = 0.01f;
} // namespace

void UIButton::Describe(Fields& field)
{
    UIItem::Describe(field);
    field("up", &UIButton::_up);
    field("down", &UIButton::_down);
    field("hover", &UIButton::_hover);
    field("disabled", &UIButton::_disabled);
    field("label", &UIButton::_label);
    field("sink", &UIButton::_sink);
    field("hoverTime", &UIButton::_hoverTime);
    field("repeats", &UIButton::_repeats);
    field("interactable", &UIButton::_isInteractable);
}

void UIButton::SetInteractable(bool isInteractable)
{
    _isInteractable = isInteractable;
    if (!isInteractable)
        CallOff();
    ShowFace();
}

void UIButton::Animate(float seconds, bool isForward, std::function<void(float)> show,
                       std::function<void()> done)
{
    _animation = {seconds, 0, isForward, std::move(show), std::move(done)};
    StepAnimation();
}

void UIButton::OnEnable() { ShowFace(); }

void UIButton::OnDisable()
{
    UIItem::OnDisable();
    _hoverShare = 0;
    ShowFace();
}

void UIButton::Update()
{
    const float target = IsOver() ? 1.f : 0.f;
    const float step = _hoverTime > 0 ? Time::Real.Delta / _hoverTime : 1;
    _hoverShare += std::clamp(target - _hoverShare, -step, step);
    ShowFace();
    if (_animation.Show)
    {
        _animation.Passed += Time::Real.Delta;
        StepAnimation();
    }
    if (_repeats)
        Repeat();
}

void UIButton::Repeat()
{
    const bool isPressed = IsPressed();
    if (isPressed && !_wasPressed)
    {
        _nextRepeat = Time::Real.Now + FirstRepeat;
        _repeatInterval = RepeatInterval;
        _wasPressed = true;
        Clicked.Raise();
        return;
    }
    _wasPressed = isPressed;
    if (!isPressed || Time::Real.Now < _nextRepeat)
        return;
    _nextRepeat = std::max(_nextRepeat + _repeatInterval, Time::Real.Now);
    _repeatInterval = std::max(_repeatInterval - QuickerEachTime, ShortestInterval);
    Clicked.Raise();
}

void UIButton::StepAnimation()
{
    const float share =
        _animation.Seconds > 0 ? std::min(_animation.Passed / _animation.Seconds, 1.f) : 1;
    const auto show = _animation.Show; // it may begin another one
    const auto done = _animation.Done;
    const bool isOver = share >= 1;
    const bool isForward = _animation.IsForward;
    if (isOver)
        _animation = {};
    if (show)
        show(isForward ? share : 1 - share);
    if (isOver && done)
        done();
}

void UIButton::ShowFace()
{
    const bool isDown = IsPressed();
    Object* face = _up.Get();
    if (!_isInteractable)
        face = _disabled ? _disabled.Get() : face;
    else if (isDown && _down)
        face = _down.Get();
    else if (IsOver() && _hover)
        face = _hover.Get();
    for (const Ref<Object>& one : {_up, _down, _hover, _disabled})
        if (one && one->IsSelfActive() != (one.Get() == face))
            one->SetActive(one.Get() == face);
    Sink(isDown);
}

void UIButton::Sink(bool isDown)
{
    if (!_label || isDown == _isSunk)
        return;
    _isSunk = isDown;
    Transform& label = _label->GetTransform();
    const float way = (isDown ? -_sink : _sink) / Template::PixelsPerUnit;
    label.SetLocalPosition(label.LocalPosition() + Vec2{0, way});
}
