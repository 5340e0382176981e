/*
 * Turns presses, drags, steps and arrows into a value from 0 to 1 and sets a knob where that value
 * lies. These inputs all end in SetValue, which clamps, moves the knob and tells the listeners.
 * PlaceKnob goes from the value to a place and ValueAtPointer from a place back to a value; both
 * count from the middle of the track and divide or multiply by _length, so they must be changed
 * together. Fit recomputes _length whenever the track or the seen share changes.
 */
#include "engine/ui/UIScrollBar.h"

#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIProgressBar.h"

COMPONENT(UIScrollBar);

void UIScrollBar::Describe(Fields& field)
{
    UIItem::Describe(field);
    field("knob", &UIScrollBar::_knob);
    field("back", &UIScrollBar::_back);
    field("forward", &UIScrollBar::_forward);
    field("fill", &UIScrollBar::_fill);
    field("length", &UIScrollBar::_length);
    field("vertical", &UIScrollBar::_isVertical);
    field("step", &UIScrollBar::_step);
    field("value", &UIScrollBar::_value);
}

void UIScrollBar::Awake()
{
    // Whoever takes hold of the knob keeps it where it was taken.
    Pressed.Add(this, [this] {
        const auto* area = _knob ? _knob->GetComponent<HitArea>() : nullptr;
        // Update adds this back, so a knob taken beside its middle doesn't jump: value 0.5 with
        // the pointer at 0.45 gives 0.05. On the bare track it is 0, and the knob's middle comes
        // to the pointer.
        _grip = area && area->IsUnderPointer() ? _value - ValueAtPointer() : 0;
    });
    if (_back)
        _back->Clicked.Add(this, [this] { ScrollByStep(-1); });
    if (_forward)
        _forward->Clicked.Add(this, [this] { ScrollByStep(1); });
}

void UIScrollBar::OnEnable()
{
    UIItem::OnEnable();
    PlaceKnob();
}

void UIScrollBar::SetValue(float value, Notify notify)
{
    value = std::clamp(value, 0.f, 1.f);
    // Compared after clamping, so that dragging on beyond an end raises nothing more.
    const bool isNew = value != _value;
    _value = value;
    PlaceKnob();
    if (isNew && notify == Notify::Yes)
        Changed.Raise(value);
}

bool UIScrollBar::Steer(Vec2 direction)
{
    // Y grows upwards but a vertical value grows downwards, hence the minus.
    const float along = _isVertical ? -direction.Y : direction.X;
    if (along == 0 || !IsOver()) // one of its buttons has the focus
        return false;
    ScrollByStep(along > 0 ? 1 : -1);
    // Also true at either end, where the value stays as it is.
    return true;
}

void UIScrollBar::Fit(float track, float seenShare)
{
    constexpr float ShortestKnob = 28; // base pixels
    GetObject().SetActive(seenShare < 1);
    if (auto* sprite = GetObject().GetComponent<SlicedSprite>())
        sprite->SetSize(_isVertical ? Vec2{sprite->Size().X, track}
                                    : Vec2{track, sprite->Size().Y});
    if (auto* knob = _knob ? _knob->GetComponent<SlicedSprite>() : nullptr)
    {
        // A track of 200 with a share of 0.25 gives a knob of 50 and leaves 150 to go; a share of
        // 0.1 would give 20 and is raised to 28. The track has the last word, so the knob never
        // sticks out of a very short one.
        const float length = std::min(std::max(track * seenShare, ShortestKnob), track);
        knob->SetSize(_isVertical ? Vec2{knob->Size().X, length} : Vec2{length, knob->Size().Y});
        _length = track - length;
    }
    // The value is the same, but with another _length it lies elsewhere.
    PlaceKnob();
}

void UIScrollBar::PlaceKnob()
{
    if (_fill)
        _fill->SetValue(_value);
    if (!_knob)
        return;
    // Value 0 with a length of 150 gives -75 base pixels, which the vertical case turns into 75
    // above the middle.
    const float along = (_value - 0.5f) * _length / PixelsPerUnit;
    Transform& knob = _knob->GetTransform();
    const Vec2 place = knob.LocalPosition();
    knob.SetLocalPosition(_isVertical ? Vec2{place.X, -along} : Vec2{along, place.Y});
}

float UIScrollBar::ValueAtPointer() const
{
    const Camera* camera = Camera::Showing(GetObject());
    const auto pixel = Input::PointerPosition();
    // A knob that fills its track has a length of 0, by which the last line would divide.
    if (!camera || !pixel || _length <= 0)
        return _value;
    const Vec2 local = GetTransform().ToLocal(camera->ScreenToWorld(*pixel));
    // May lie outside 0 to 1 when the pointer is beyond the track; SetValue clamps it.
    return (_isVertical ? -local.Y : local.X) * PixelsPerUnit / _length + 0.5f;
}

void UIScrollBar::Update()
{
    if (IsPressed())
        SetValue(ValueAtPointer() + _grip);
}
