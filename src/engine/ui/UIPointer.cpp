/*
 * Each frame, Update looks for the topmost hit area under the pointer and turns the state of the
 * buttons into presses, drags, releases and hovering. Drag and Release come before Press, because
 * they deal with what an earlier press took hold of and Press replaces that. The state is static
 * and shared by all steps; the items and areas in it are kept as Ref and tested before use, as
 * listeners may end them.
 */
#include "engine/ui/UIPointer.h"

#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/World.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIScrollArea.h"

constexpr float SamePlace = 8; // pixels

HitArea* UIPointer::TopmostAt(const World& world, Vec2 pixel)
{
    return TopmostAt(world, pixel, HitArea::All());
}

HitArea* UIPointer::TopmostAt(const World& world, Vec2 pixel, std::span<HitArea* const> among)
{
    const auto cameras = Camera::InOrder(world);
    // The camera drawn last is asked first. A hit there wins over all that earlier cameras show,
    // whatever their sort keys, which are compared only within one camera.
    for (auto camera = cameras.rbegin(); camera != cameras.rend(); ++camera)
    {
        if ((*camera)->Target())
            continue; // seen only in a picture
        const Vec2 point = (*camera)->ScreenToWorld(pixel);
        HitArea* top = nullptr;
        SortKey topKey;
        for (HitArea* area : among)
        {
            if (!area->IsOn() || &area->GetObject().GetWorld() != &world ||
                !(*camera)->Sees(area->GetObject().Layer()) || !area->Contains(point))
                continue;
            const SortKey key = area->GetSortKey();
            if (!top || topKey < key)
            {
                top = area;
                topKey = key;
            }
        }
        if (top)
            return top;
    }
    return nullptr;
}

bool UIPointer::IsOver(const Object& object) { return _top && _top->GetObject().IsBelow(object); }

void UIPointer::Update(World& world)
try
{
    const auto pixel = Input::PointerPosition();
    // Without a pointer position the last area stays on top, so Release and TellOfOthers still go
    // by it.
    if (pixel)
        _top = TopmostAt(world, *pixel);
    // What leaves may make way, but who presses the same place again means what was there.
    if (pixel && _top && Input::IsPressed(PointerButton::Left) &&
        Distance(*pixel, _pressedAt) >= SamePlace)
        if (auto* panel = _top->GetObject().GetInParents<UIPanel>(); panel && !panel->HearsClicks)
        {
            // Listeners may have taken the panel away, so the same press looks again for what lies
            // there now.
            panel->PressedInVain.Raise();
            _top = TopmostAt(world, *pixel);
        }
    _hasMoved = std::exchange(_lastPixel, pixel) != pixel;
    if (_hasMoved || Input::IsPressed(PointerButton::Left))
        _isResting = false;

    // Before the release, so that the movement of the last frame still counts, and can still turn
    // a click into a drag.
    if (pixel && _dragged)
        Drag(*pixel);
    if (Input::IsReleased(PointerButton::Left))
        Release();
    if (pixel && Input::IsPressed(PointerButton::Left))
    {
        // The item is hovered before it is pressed, also by a finger, which may not have pointed
        // at it before.
        Hover(_top ? _top->Item() : nullptr);
        Press(*pixel);
    }
    TellOfOthers();
    if (!pixel || _isResting)
        return; // what is hovered stays so

    // While the button is down, only what it went down on can be hovered.
    UIItem* under = _top ? _top->Item() : nullptr;
    const bool isHeld = Input::IsHeld(PointerButton::Left);
    // A lifted finger points at nothing. Only the item it has tapped once stays hovered, so that
    // its explanation can be read.
    const bool hasLeft = Input::IsPointerFinger() && !isHeld;
    if (hasLeft)
        Hover(_explained.Get());
    else
        Hover(isHeld && under != _held.Get() ? nullptr : under);
}
catch (const std::exception& error)
{
    LogError("[UIPointer] what was pointed at ended by an error: {}", error.what());
}

void UIPointer::Rest()
{
    Hover(nullptr);
    _isResting = true;
}

void UIPointer::Hover(UIItem* item)
{
    if (item && (!item->IsOn() || item->HoverDisabled ||
                 (item->MobileHoverDisabled && Input::IsPointerFinger())))
        item = nullptr;
    // One that was switched off and on again has forgotten the pointer.
    if (_hovered.Get() == item && (!item || item->IsOver()))
        return;
    // SetOver may set off listeners that end the next item, so it is held by a Ref and tested
    // again before it is told.
    const Ref<UIItem> next = item;
    if (UIItem* last = _hovered.Get())
        last->SetOver(false);
    _hovered = next;
    if (next)
        next->SetOver(true);
}

// The second click of a double one is meant for what the first one has met, and not for what came
// to light behind that, or has opened over it.
bool UIPointer::IsLateClick(Vec2 pixel)
{
    constexpr double DoubleClick = 0.3; // seconds
    const UIItem* last = _lastClick.On.Get();
    const bool isStillThere = last && last->IsOn() && _top && _top->Item() == last;
    // If the first click closed a window, a press 0.2 seconds later and 3 pixels away is dropped.
    // After 0.3 seconds, or from 8 pixels on, it counts as a new one.
    return _lastClick.In && !isStillThere && Time::Real.Now - _lastClick.Time < DoubleClick &&
           Distance(pixel, _pressedAt) < SamePlace;
}

void UIPointer::Press(Vec2 pixel)
{
    // Cleared before the test for a late click: a dropped press then leaves nothing held, and its
    // release clicks nothing.
    _held = nullptr;
    _dragged = nullptr;
    _isDragging = false;
    if (IsLateClick(pixel))
        return;
    _lastClick = {};
    _pressedAt = pixel;
    const Camera* through = _top ? Camera::Showing(_top->GetObject()) : nullptr;
    _pressedThrough = through;
    _held = _top ? _top->Item() : nullptr;
    _dragged = _top ? _top->GetObject().GetInParents<UIScrollArea>() : nullptr;
    // Outside any scroll area, the object of the camera itself may be what is dragged.
    if (!_dragged && through)
        _dragged = through->GetObject().GetComponent<UIDraggable>();
    if (_held != _explained)
        _explained = nullptr;
    // An item that is dragged itself, so no list around it may move or call off its press.
    if (_held && _held->IsDragged())
        _dragged = nullptr;
    if (_held)
        _held->Press();
    if (_dragged)
        _dragged->Hold(pixel);
}

const Camera* UIPointer::PressedThrough()
{
    return Input::IsPressed(PointerButton::Left) ? _pressedThrough.Get() : nullptr;
}

// Of the second button and the wheel.
void UIPointer::TellOfOthers()
{
    const Ref<UIItem> under = _top ? _top->Item() : nullptr;
    // Asked anew for each event, as a listener of the first may have ended the item or switched it
    // off.
    const auto hears = [&] { return under && under->IsOn() && under->HearsClicks(); };
    if (Input::IsPressed(PointerButton::Right) && hears())
        under->SecondClicked.Raise();
    if (Input::Wheel() != 0 && hears())
        under->Wheeled.Raise(Input::Wheel());
}

void UIPointer::Release()
{
    // Emptied before anybody is told, so that listeners already find nothing held.
    const Ref<UIItem> held = std::exchange(_held, nullptr);
    if (UIDraggable* dragged = std::exchange(_dragged, nullptr).Get())
        dragged->LetGo();
    if (!held)
        return;
    // A release that comes from the window losing the focus counts as one beside the item, and so
    // is no click.
    const bool isOver = !Input::HasLostFocus() && _top && _top->Item() == held.Get();
    const bool isFirstTap =
        isOver && held->ExplainsFirst && Input::IsPointerFinger() && _explained != held;
    if (isFirstTap)
        _explained = held;
    else if (isOver)
        _lastClick = {&held->GetObject().GetWorld().Lasting(), held, Time::Real.Now};
    // The first tap is passed on as if it had ended elsewhere. At the second one _explained is
    // already this item, so it goes through.
    held->Release(isOver && !isFirstTap);
}

void UIPointer::CallOff()
{
    if (UIItem* held = std::exchange(_held, nullptr).Get())
        held->CallOff();
}

// A drag moves the list or the map; then what was pressed is no longer meant.
void UIPointer::Drag(Vec2 pixel)
{
    if (!_isDragging && _dragged->IsDrag(pixel - _pressedAt))
    {
        _isDragging = true;
        CallOff();
    }
    // Calling off the press may have ended what is dragged, so it is tested once more.
    if (_isDragging && _dragged)
        _dragged->DragTo(pixel);
}
