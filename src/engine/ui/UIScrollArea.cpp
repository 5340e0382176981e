/*
 * Scrolls a content object by moving it along one axis. The offset is not stored but read from how
 * far the content stands from _start; bar, wheel, drag, fling and Show all change it through
 * SetOffset, which keeps it within Room and moves the bar along. UIPointer passes on the drag,
 * Update handles the wheel and lets a flung content run out. A UILayoutGroup on the content
 * reports its length whenever it is refreshed.
 */
#include "engine/ui/UIScrollArea.h"

#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/ClipArea.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIAnchor.h"
#include "engine/ui/UILayoutGroup.h"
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

constexpr float Margin = 5, BarWidth = 14, BarGap = 4; // base pixels
} // namespace

void UIScrollArea::Describe(Fields& field)
{
    field("content", &UIScrollArea::_content);
    field("scrollBar", &UIScrollArea::_scrollBar);
    field("axis", &UIScrollArea::_axis);
    field("contentLength", &UIScrollArea::_contentLength);
    field("visibleLength", &UIScrollArea::_visibleLength);
    field("wheelStep", &UIScrollArea::_wheelStep);
    field("size", &UIScrollArea::_size);
}

// The visible part fills the size but for a margin, and for the bar at its right or lower edge.
void UIScrollArea::LayOut()
{
    const bool isVertical = _axis == Axis::Vertical;
    // A vertical area of 200 by 100 with a bar has 190 by 90 inside the margins. The bar and its
    // gap take 18, which leaves a view of 172 by 90, its middle moved 9 to the left.
    const Vec2 inner = _size - Vec2{2 * Margin, 2 * Margin};
    const float bar = _scrollBar ? BarWidth + BarGap : 0;
    const Vec2 view = inner - (isVertical ? Vec2{bar, 0} : Vec2{0, bar});
    const Vec2 middle = isVertical ? Vec2{-bar / 2, 0} : Vec2{0, bar / 2};
    _visibleLength = isVertical ? view.Y : view.X;
    if (auto* frame = GetObject().GetComponent<SizedSprite>())
        frame->SetSize(_size);
    if (auto* clip = GetObject().GetInChildren<ClipArea>(Object::Whose::All))
        clip->SetArea(Rect::Around(middle / PixelsPerUnit, view / PixelsPerUnit));
    if (_scrollBar)
        _scrollBar->GetTransform().SetLocalPosition(
            (isVertical ? Vec2{(inner.X - BarWidth) / 2, 0} : Vec2{0, (BarWidth - inner.Y) / 2}) /
            PixelsPerUnit);
    if (!_content)
        return;

    // The first row or column begins at the edge, in the middle across or as it is aligned.
    Vec2 start = isVertical ? Vec2{middle.X, view.Y / 2} : Vec2{-view.X / 2, middle.Y};
    if (const auto* rows = _content->GetComponent<UILayoutGroup>())
    {
        using Alignment = UILayoutGroup::HorizontalAlignmentType;
        // Cells are placed by their centres, so the first one stands half a cell inside the edge.
        // Lists that go down have a negative height; with -20 as with 20, the start moves down by
        // 10.
        const Vec2 half = rows->ItemSize / 2;
        if (isVertical)
            start += Vec2{rows->HorizontalAlignment == Alignment::Left ? half.X - view.X / 2 : 0,
                          half.Y < 0 ? half.Y : -half.Y};
        else
            start.X += half.X;
    }
    _content->GetTransform().SetLocalPosition(start / PixelsPerUnit);
}

void UIScrollArea::FitBar()
{
    // The handle takes the share that is visible: 90 of 360 gives a quarter. Content without a
    // length, or shorter than the view, fills the bar.
    if (_scrollBar && _size != Vec2{})
        _scrollBar->Fit(_visibleLength,
                        _contentLength > 0 ? std::min(_visibleLength / _contentLength, 1.f) : 1);
}

void UIScrollArea::Awake()
{
    // An area without a size is not laid out here and keeps the places and lengths it was
    // described with.
    if (_size != Vec2{})
        LayOut();
    // Taken after LayOut, which moves the content: this place is offset 0 for all that follows.
    if (_content)
        _start = _content->GetTransform().LocalPosition();
    if (_scrollBar)
        _scrollBar->Changed.Add(this, [this](float value) { SetValue(value); });
    FitBar();
}

void UIScrollArea::SetContentLength(float length)
{
    _contentLength = length;
    FitBar();
    // Sets the same offset again to clamp it. If 300 shrinks to 150 with 100 visible, an offset of
    // 200 becomes 50, and Scrolled is not raised.
    SetOffset(Offset(), Notify::No);
}

void UIScrollArea::TakeLengthOf(const UILayoutGroup& rows)
{
    if (_size != Vec2{})
        SetContentLength(_axis == Axis::Vertical ? rows.Extent().Y : rows.Extent().X);
}

// Zero when all of the content fits; then it can be neither dragged nor wheeled.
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
    // Without notifying, or the bar's Changed would lead back here through SetValue.
    if (_scrollBar)
        _scrollBar->SetValue(Value(), Notify::No);
    // The offset is worked out from a position in units, so tiny differences are rounding and not
    // a scroll.
    if (notify == Notify::Yes && std::abs(offset - before) > 1e-3f)
        Scrolled.Raise();
}

float UIScrollArea::Value() const
{
    return Room() > 0 ? std::clamp(Offset() / Room(), 0.f, 1.f) : 0;
}
void UIScrollArea::SetValue(float value, Notify notify)
{
    // Whoever sets a value, as the bar does, ends a fling, which would otherwise carry the content
    // on from there.
    _speed = 0;
    SetOffset(value * Room(), notify);
}

void UIScrollArea::Show(const Object& object)
{
    const Object* row = &object;
    // Climbs to the direct child of the content that holds the object, so that a whole row comes
    // into sight and not just a button on it. An object outside the content ends at none, and
    // nothing moves.
    while (row && row->Parent() != _content.Get())
        row = row->Parent();
    const auto* clip = _content ? ClipArea::Around(*_content) : nullptr;
    if (!row || !clip)
        return;
    const Rect seen = clip->Area();
    const bool isVertical = _axis == Axis::Vertical;
    Rect place = BoundsBelow(*row, clip->GetObject());
    if (const Vec2 more = place.Size() - seen.Size(); (isVertical ? more.Y : more.X) > 0)
        place = BoundsBelow(object, clip->GetObject()); // a whole block: never seen at once
    // Each is positive by as much as the place sticks out on that side. If it sticks out on both,
    // its beginning is shown.
    const float before = isVertical ? place.Max.Y - seen.Max.Y : seen.Min.X - place.Min.X;
    const float behind = isVertical ? seen.Min.Y - place.Min.Y : place.Max.X - seen.Max.X;
    if (before > 0)
        SetOffset(Offset() - before * PixelsPerUnit, Notify::Yes);
    else if (behind > 0)
        SetOffset(Offset() + behind * PixelsPerUnit, Notify::Yes);
}

float UIScrollArea::Along(Vec2 pixel) const
{
    const Camera* camera = Camera::Showing(GetObject());
    if (!camera)
        return 0;
    // Measured against the area, which stands still, and not against the content, which moves with
    // the drag. The sign is such that a larger result means a larger offset on either axis.
    const Vec2 local = GetTransform().ToLocal(camera->ScreenToWorld(pixel));
    return (_axis == Axis::Vertical ? local.Y : -local.X) * PixelsPerUnit;
}

bool UIScrollArea::IsDrag(Vec2 way) const
{
    const float along = _axis == Axis::Vertical ? way.Y : way.X;
    // The way is in pixels of the window, so the threshold is scaled: at 2 of them to a base
    // pixel, a drag begins beyond 8. Movement across the axis does not count.
    return Room() > 0 && std::abs(along) > DragBegins * UIAnchor::PixelsPerBasePixel();
}

void UIScrollArea::Hold(Vec2 pixel)
{
    _isHeld = true;
    _speed = 0;
    _heldAt = Along(pixel);
}

void UIScrollArea::DragTo(Vec2 pixel)
{
    // The first call after the threshold covers the whole way since Hold, so the content catches
    // up with the pointer.
    const float at = Along(pixel), way = at - _heldAt;
    _heldAt = at;
    SetOffset(Offset() + way, Notify::Yes);
    // Blended to even out jerks: a frame of 0.01 seconds counts for a fifth, one of 0.05 or more
    // replaces the old speed. A frame without time would divide by zero.
    if (const float seconds = Time::Real.Delta; seconds > 0)
        _speed = Lerp(_speed, way / seconds, std::min(seconds / SpeedMemory, 1.f));
}

bool UIScrollArea::IsUnderWheel() const
{
    if (!UIPointer::IsOver(GetObject()))
        return false;
    // Top is there, as IsOver has just found it below this object. An item with listeners for the
    // wheel keeps it to itself.
    const UIItem* item = UIPointer::Top()->Item();
    return !item || item->Wheeled.ListenerCount() == 0;
}

void UIScrollArea::Update()
{
    const float seconds = Time::Real.Delta;
    if (Input::Wheel() != 0 && Room() > 0 && IsUnderWheel())
    {
        _speed = 0;
        SetOffset(Offset() - Input::Wheel() * _wheelStep, Notify::Yes);
    }
    if (_isHeld || _speed == 0)
        return;
    const float before = Offset();
    SetOffset(before + _speed * seconds, Notify::Yes);
    // The power makes the slowing independent of the frame rate: 1000 falls to 200 after half a
    // second and to 40 after a whole one.
    _speed *= std::pow(SpeedLeft, seconds);
    // An offset that did not change means the content has met an end. A frame without time moves
    // nothing either, and must not stop the fling.
    if (std::abs(_speed) < SlowestSpeed || (seconds > 0 && Offset() == before))
        _speed = 0;
}
