/*
 * Keeps a value from 0 to 1 and draws it as a fill with an optional head at its end. SetValue
 * stores the value and has Show adjust the sprites before it raises Changed, so listeners find the
 * bar up to date. Awake shows the described value without raising anything.
 */
#include "engine/ui/UIProgressBar.h"

#include "engine/scene/Template.h"
#include "engine/sprites/shapes/ClippedSprite.h"
#include "engine/sprites/shapes/SlicedSprite.h"

COMPONENT(UIProgressBar);

void UIProgressBar::Describe(Fields& field)
{
    field("fill", &UIProgressBar::_fill);
    field("head", &UIProgressBar::_head);
    field("length", &UIProgressBar::_length);
    field("headLength", &UIProgressBar::_headLength);
    field("vertical", &UIProgressBar::_isVertical);
    field("value", &UIProgressBar::_value);
}

void UIProgressBar::SetValue(float value, Notify notify)
{
    value = std::clamp(value, 0.f, 1.f);
    // Compared after clamping: 1.4 on a full bar neither redraws nor raises.
    if (value == _value)
        return;
    _value = value;
    Show();
    if (notify == Notify::Yes)
        Changed.Raise(value);
}

void UIProgressBar::Show()
{
    const float filled = _length * _value;
    if (auto* sliced = dynamic_cast<SlicedSprite*>(_fill.Get()))
        sliced->SetSize(_isVertical ? Vec2{sliced->Size().X, filled}
                                    : Vec2{filled, sliced->Size().Y});
    else if (auto* clipped = dynamic_cast<ClippedSprite*>(_fill.Get()))
        clipped->SetShown({{0, 0}, _isVertical ? Vec2{1, _value} : Vec2{_value, 1}});
    if (_fill && _fill->IsEnabled() != (_value > 0))
        _fill->SetEnabled(_value > 0);
    if (!_head || !_fill)
        return;

    // The head is placed from the fill's local position, so both need the same parent.
    const Vec2 start = _fill->GetTransform().LocalPosition();
    const float end = filled / PixelsPerUnit;
    // With a head of 20, a fill of 10 shows it at half its length, and from 20 on it is whole. A
    // length of 0 would divide by zero, so it counts as whole.
    const float share = _headLength > 0 ? std::min(filled / _headLength, 1.f) : 1;
    Transform& head = _head->GetTransform();
    head.SetLocalPosition(start + (_isVertical ? Vec2{0, end} : Vec2{end, 0}));
    head.SetLocalScale(_isVertical ? Vec2{1, share} : Vec2{share, 1});
}
