/*
 * Gives an item the looks of a button: face, label colour, ring and a sinking label follow from
 * whether it can be used, is pressed or is pointed at. Changes of state end in ShowState, which
 * derives the looks from the present state and may therefore run as often as needed; Update runs
 * it too. Update also moves the ring's fading, the running animation and the repeated clicks of a
 * held button on in real time.
 */
#include "engine/ui/UIButton.h"

#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIPointer.h"

COMPONENT(UIButton);

namespace
{
// Of a button that is held, in seconds of real time.
constexpr float FirstRepeat = 0.5f, RepeatInterval = 0.25f, ShortestInterval = 0.06f;
constexpr float QuickerEachTime = 0.01f;

constexpr float LabelMargin = 6; // base pixels at the left and right
} // namespace

void UIButton::Describe(Fields& field)
{
    UIItem::Describe(field);
    field("face", &UIButton::_face);
    field("up", &UIButton::_up);
    field("down", &UIButton::_down);
    field("hover", &UIButton::_hover);
    field("disabled", &UIButton::_disabled);
    field("label", &UIButton::_label);
    field("disabledLabel", &UIButton::_disabledLabel);
    field("text", &UIButton::_text);
    field("icon", &UIButton::_icon);
    field("size", &UIButton::_size);
    field("labelWidth", &UIButton::_labelWidth);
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
    ShowState();
}

void UIButton::Animate(float seconds, bool isForward, std::function<void(float)> show,
                       std::function<void()> done)
{
    // Replaces a running animation without calling its `done`. The first value is shown at once;
    // with no duration that is the last one too, and `done` runs before this returns.
    _animation = {seconds, 0, isForward, std::move(show), std::move(done)};
    StepAnimation();
}

void UIButton::SetSize(Vec2 size)
{
    _size = size;
    if (auto* face = dynamic_cast<SlicedSprite*>(_face.Get()))
        face->SetSize(size);
    if (auto* ring = dynamic_cast<SlicedSprite*>(_ring.Get()))
        ring->SetSize(size);
    FitLabel();
}

void UIButton::FitLabel()
{
    // A button 80 wide leaves 80 - 2 * 6 = 68 for the label, unless a width is given. Without a
    // size the label's own fit width stays. ChangeStyle marks the text to be laid out again.
    if (auto* text = dynamic_cast<TextMesh*>(_label.Get()); text && _size.X > 0)
        text->ChangeStyle().FitWidth = _labelWidth > 0 ? _labelWidth : _size.X - 2 * LabelMargin;
}

void UIButton::SetText(std::string text)
{
    _text = std::move(text);
    if (auto* label = dynamic_cast<TextMesh*>(_label.Get()))
        label->SetText(_text);
}

void UIButton::SetIcon(const SerializedSprite& icon)
{
    _icon = icon;
    if (auto* label = dynamic_cast<Sprite*>(_label.Get()))
        label->SetSprite(icon);
}

void UIButton::SetFace(const SerializedSprite& up)
{
    _up = up;
    ShowState();
}

void UIButton::LookLike(const UIButton& other)
{
    _up = other._up;
    _down = other._down;
    _hover = other._hover;
    // If the other one looks disabled, its label shows the wrong colour for this; the remembered
    // one is taken then.
    if (other._label)
        SetLabelColor(other._labelBefore.value_or(other._label->GetColor()));
    ShowState();
}

void UIButton::SetLabelColor(Color color)
{
    // While the button looks disabled the new colour is just remembered, and shows once it can be
    // used again.
    if (_labelBefore)
        _labelBefore = color;
    else if (_label)
        _label->SetColor(color);
}

void UIButton::OnEnable()
{
    // Whatever is left empty keeps what the label and face have from the template.
    if (_size != Vec2{})
        SetSize(_size);
    if (!_text.empty())
        SetText(_text);
    if (_icon.IsNonEmpty())
        SetIcon(_icon);
    ShowState();
}

void UIButton::OnDisable()
{
    // Press and hovering end first, so that ShowState already finds the button at rest. The ring
    // goes out at once, without fading.
    UIItem::OnDisable();
    _hoverShare = 0;
    ShowState();
}

void UIButton::Update()
{
    const float target = IsOver() ? 1.f : 0.f;
    const float step = _hoverTime > 0 ? Time::Real.Delta / _hoverTime : 1;
    // With 0.08 seconds and a frame of 0.016 the step is 0.2, so the ring takes five frames. The
    // clamp keeps it from overshooting.
    _hoverShare += std::clamp(target - _hoverShare, -step, step);
    ShowState();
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
    // After this, wasPressed is the state of the last update and _wasPressed that of now. A fresh
    // press restarts the wait; its first click comes from UIItem::Press, since a repeating button
    // doesn't click on release.
    const bool wasPressed = std::exchange(_wasPressed, IsPressed());
    if (!wasPressed)
    {
        _nextRepeat = Time::Real.Now + FirstRepeat;
        _repeatInterval = RepeatInterval;
    }
    if (!_wasPressed || Time::Real.Now < _nextRepeat)
        return;
    // Clicks follow after 0.5, 0.75, 0.99 and 1.22 seconds, and so on down to an interval of 0.06.
    // After a long frame the next is due at once, but those missed are not made up for one by one.
    _nextRepeat = std::max(_nextRepeat + _repeatInterval, Time::Real.Now);
    _repeatInterval = std::max(_repeatInterval - QuickerEachTime, ShortestInterval);
    Clicked.Raise();
}

void UIButton::StepAnimation()
{
    const float share =
        _animation.Seconds > 0 ? std::min(_animation.Passed / _animation.Seconds, 1.f) : 1;
    // Copies are called, because either function may call Animate and so replace the one that is
    // running. For the same reason _animation is cleared before the calls: afterwards it would
    // wipe out the new animation.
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

void UIButton::ShowState()
{
    const SerializedSprite* face = &UpFace();
    // A look that is missing falls back to the usual face. Being disabled goes before being
    // pressed, and that before being pointed at.
    const auto prefer = [&](const SerializedSprite& other) {
        if (other.IsNonEmpty())
            face = &other;
    };
    if (!_isInteractable)
        prefer(_disabled);
    else if (IsPressed())
        prefer(_down);
    else if (IsOver())
        prefer(_hover);
    if (_face && face->IsNonEmpty())
        _face->SetSprite(*face);

    // True in two cases: a colour is remembered and the button can be used again, or none is and
    // it can't. So the colours are swapped once per change, and the disabled colour is not
    // remembered as the real one in the next frame.
    if (_label && _disabledLabel && _labelBefore.has_value() == _isInteractable)
    {
        if (_isInteractable)
            _label->SetColor(*std::exchange(_labelBefore, std::nullopt));
        else
        {
            _labelBefore = _label->GetColor();
            _label->SetColor(*_disabledLabel);
        }
    }
    // Who goes by keys sees where he is, also on what can't be pressed.
    ShowRing(_isInteractable || UIPointer::IsResting() ? _hoverShare : 0);
    Sink(IsPressed());
}

void UIButton::Sink(bool isDown)
{
    // The label is moved by a step and not to a place, so it must happen once per change; going up
    // adds just what going down took.
    if (!_label || isDown == _isSunk)
        return;
    _isSunk = isDown;
    Transform& label = _label->GetTransform();
    const float way = (isDown ? -_sink : _sink) / PixelsPerUnit;
    label.SetLocalPosition(label.LocalPosition() + Vec2{0, way});
}
