#include "engine/ui/UIScrollArea.h"

#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIAnchor.h"
#include "engine/ui/UIPointer.h"
#include "engine/ui/UIScrollBar.h"

#include <cmath>

COMPONENT(UIScrollArea);

namespace
{
constexpr float DragBegins = 4;      // base pixels from where the pointer went down
constexpr float SpeedLeft = 0.04f;   // of a flung content, after a second
constexpr float SlowestSpeed = 6;    // base pixels a second; below, it stands
constexpr float SpeedMemory = 0.05f; // seconds over which a drag's speed is taken
} // namespace

void UIScrollArea::Describe(Fields& field)
{
    field("content", &UIScrollArea::_content);
    field("scrollBar", &UIScrollArea::_scrollBar);
    field("axis", &UIScrollArea::_axis);
    field("contentLength", &UIScrollArea::_contentLength);
    field("visibleLength", &UIScrollArea::_visibleLength);
    field("wheelStep", &UIScrollArea::_wheelStep);
    field("drag", &UIScrollArea::_canDrag);
    field("wheel", &UIScrollArea::_canWheel);
}

void UIScrollArea::Awake()
{
    if (_content)
        _start = _content->GetTransform().LocalPosition();
    if (_scrollBar)
        _scrollBar->Changed.Add(this, [this](float value) { SetValue(value); });
}

void UIScrollArea::SetContentLength(float length)
{
    _contentLength = length;
    SetOffset(Offset(), Notify::No);
}

void UIScrollArea::SetVisibleLength(float length)
{
    _visibleLength = length;
    SetOffset(Offset(), Notify::No);
}

float UIScrollArea::Room() const { return std::max(_contentLength - _visibleLength, 0.f); }

// Vertical content moves up when it is scrolled, horizontal content to the left.
float UIScrollArea::Offset() const
{
    if (!_content)
        return 0;
    const Vec2 moved = (_content->GetTransform().LocalPosition() - _start) * PixelsPerUnit;
    return _axis == Axis::Vertical ? moved.Y : -moved.X;
}

void UIScrollArea::SetOffset(float offset, Notify notify)
{
    if (!_content)
        return;
    const float before = Offset();
    offset = std::clamp(offset, 0.f, Room());
    Transform& place = _content->GetTransform();
    const float units = offset / PixelsPerUnit;
    Vec2 position = place.LocalPosition();
    (_axis == Axis::Vertical ? position.Y : position.X) =
        _axis == Axis::Vertical ? _start.Y + units : _start.X - units;
    place.SetLocalPosition(position);
    if (_scrollBar)
        _scrollBar->SetValue(Value(), Notify::No);
    if (notify == Notify::Yes && std::abs(offset - before) > 1e-3f)
        Scrolled.Raise();
}

float UIScrollArea::Value() const
{
    return Room() > 0 ? std::clamp(Offset() / Room(), 0.f, 1.f) : 0;
}
void UIScrollArea::SetValue(float value, Notify notify)
{
    _speed = 0;
    SetOffset(value * Room(), notify);
}

void UIScrollArea::Show(const Object& row, float height)
{
    const Vec2 place = GetTransform().ToLocal(row.GetTransform().Position()) * PixelsPerUnit;
    const Vec2 start = _start * PixelsPerUnit;
    const float middle = _axis == Axis::Vertical ? start.Y - place.Y : place.X - start.X;
    const float before = height / 2 - middle, behind = middle + height / 2 - _visibleLength;
    if (before > 0)
        SetOffset(Offset() - before, Notify::Yes);
    else if (behind > 0)
        SetOffset(Offset() + behind, Notify::Yes);
}

float UIScrollArea::Along(Vec2 pixel) const
{
    const Camera* camera = Camera::Showing(GetObject());
    if (!camera)
        return 0;
    const Vec2 local = GetTransform().ToLocal(camera->ScreenToWorld(pixel));
    return (_axis == Axis::Vertical ? local.Y : -local.X) * PixelsPerUnit;
}

bool UIScrollArea::IsDrag(Vec2 way) const
{
    const float along = _axis == Axis::Vertical ? way.Y : way.X;
    return _canDrag && Room() > 0 && std::abs(along) > DragBegins * UIAnchor::PixelsPerBasePixel();
}

void UIScrollArea::Hold(Vec2 pixel)
{
    _isHeld = true;
    _speed = 0;
    _heldAt = Along(pixel);
}

void UIScrollArea::DragTo(Vec2 pixel)
{
    const float at = Along(pixel), way = at - _heldAt;
    _heldAt = at;
    SetOffset(Offset() + way, Notify::Yes);
    if (const float seconds = Time::Real.Delta; seconds > 0)
        _speed = Lerp(_speed, way / seconds, std::min(seconds / SpeedMemory, 1.f));
}

void UIScrollArea::Update()
{
    const float seconds = Time::Real.Delta;
    if (_canWheel && Input::Wheel() != 0 && Room() > 0 && UIPointer::IsOver(GetObject()))
    {
        _speed = 0;
        SetOffset(Offset() - Input::Wheel() * _wheelStep, Notify::Yes);
    }
    if (_isHeld || _speed == 0)
        return;
    const float before = Offset();
    SetOffset(before + _speed * seconds, Notify::Yes);
    _speed *= std::pow(SpeedLeft, seconds);
    if (std::abs(_speed) < SlowestSpeed || (seconds > 0 && Offset() == before))
        _speed = 0;
}
