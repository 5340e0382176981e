/*
 * Turns touches, the wheel and keys into moves and zooms of a view, whose geometry the derived
 * class supplies by PlaceAt, CurrentScale, SetZoom and Move. FollowHands is to run once a frame:
 * it looks for windows, begins a press, pinches, zooms, and then goes on with the press. _isHeld,
 * _isDragging and _isTap together decide what the press becomes. Glides run beside that as a
 * routine, and a new press, a pinch or a scrolling key stops them.
 */
#include "ui/framework/input/MovableView.h"

#include "data/options/OptionManager.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/input/IControllerWindow.h"

DESCRIPTION(MovableView, Component, _zoomMin, _zoomMax, _dragThreshold)

namespace
{
constexpr float ZoomOvershoot = 0.3f; // that a pinch may reach beyond the limit
constexpr float Rest = 0.001f;        // of way or zoom; what is less is none

// What is left after a sixtieth of a second
constexpr float KeptOvershoot = 0.9f, KeptWayOfZoom = 0.7f, KeptSpeed = 0.6f, KeptMomentum = 0.9f;

// Makes the smoothing independent of the frame rate: 0.9 kept in a sixtieth becomes 0.9 * 0.9 =
// 0.81 in a thirtieth.
float AfterFrame(float keptInSixtieth) { return std::pow(keptInSixtieth, Time::Real.Delta * 60); }
} // namespace

MovableView::Press MovableView::FollowHands(bool canDrag, bool worksOverInterface)
{
    HeedWindows();
    if (IsForceMoving())
    {
        ForgetHands();
        return Press::None;
    }
    const bool hasBegun = BeginPress(worksOverInterface);
    Pinch(worksOverInterface);
    Zoom();
    // The frame in which a press begins doesn't go on with it, so Began is told alone and once.
    const Press press = hasBegun ? Press::Began : GoOn(canDrag);
    // Tells BeginPress in the next frame whether there was more than one finger before.
    _lastTouchCount = Input::Touches().size();
    return press;
}

// A lesson that points at something is none.
void MovableView::HeedWindows()
{
    const IControllerWindow* window = ControllerManager::TopWindow();
    const bool isCovered = window && !window->LetsKeysThrough();
    // Only the change counts, so an open window raises HandsLeft once and not in each frame.
    const bool hasOpened = isCovered && !_isCovered;
    _isCovered = isCovered;
    if (!hasOpened && !Input::HasLostFocus())
        return;
    CallOffPress();
    HandsLeft.Raise();
}

void MovableView::FollowKeys(float speed)
{
    const auto held = [](GameKeyType type) {
        const auto isHeld = [type](int slot) {
            return Input::IsHeld(OptionManager::GetKeyCode(type, slot));
        };
        return isHeld(0) || isHeld(1) ? 1.f : 0.f;
    };
    // Opposite keys held together cancel out.
    const Vec2 way = {held(GameKeyType::ScrollRight) - held(GameKeyType::ScrollLeft),
                      held(GameKeyType::ScrollUp) - held(GameKeyType::ScrollDown)};
    if (way == Vec2{})
        return;
    StopScrollMomentum();
    CallOffPress(); // something else lies under the hand now
    // What is seen goes against the key, hence the minus. Divided by the scale the speed on the
    // screen stays the same: at 0.5 a speed of 4 moves 8 units of the field a second.
    MoveByPlayer(way * (-speed * Time::Real.Delta / CurrentScale()));
}

void MovableView::ForgetHands()
{
    StopScrollMomentum();
    CallOffPress();
    _isZooming = false;
    // The next pinch then starts from what is seen and not from a target that was never reached.
    _zoomCurrent = CurrentScale();
}

void MovableView::CallOffPress()
{
    _speed = {};
    // Without _isHeld, GoOn returns None until a new touch begins, even if the finger stays down.
    _isHeld = _isDragging = _isTap = false;
}

void MovableView::CallOffTap() { _isTap = false; }

bool MovableView::IsOwn(const Camera* camera) const
{
    return !camera || &camera->GetObject() == &GetObject();
}

bool MovableView::IsFree(Vec2 pixel) const
{
    const HitArea* top = UIPointer::TopmostAt(GetObject().GetWorld(), pixel);
    return !top || IsOwn(Camera::Showing(top->GetObject()));
}

// ------------------------------------------------------------------------------------ the press

bool MovableView::BeginPress(bool worksOverInterface)
{
    const auto& touches = Input::Touches();
    if (touches.size() != 1)
    {
        // Further fingers leave the press held; it ends here only when no touch is left.
        _isHeld = _isHeld && !touches.empty();
        return false;
    }
    _hand = touches.front().Position;
    if (_lastTouchCount > 1)
        _lastHand = _hand; // the finger that stays doesn't pull the view along
    if (touches.front().State != Input::Touch::Phase::Began)
        return false;
    if (!worksOverInterface && !(IsFree(_hand) && IsOwn(UIPointer::PressedThrough())))
        return false;
    StopScrollMomentum();
    _speed = {};
    _pressedAt = _lastHand = _hand;
    _isHeld = _isTap = true;
    return true;
}

bool MovableView::IsDrag(Vec2 way) const
{
    // The way is in pixels and the threshold in units, so both ends are turned into places first.
    return Distance(PlaceAt(way), PlaceAt({})) > _dragThreshold;
}

MovableView::Press MovableView::GoOn(bool canDrag)
{
    if (!_isHeld || Input::Touches().size() != 1)
    {
        _isDragging = _isDragging && _isHeld;
        return Press::None;
    }
    const bool isReleased = Input::Touches().front().State == Input::Touch::Phase::Ended;
    _isHeld = !isReleased;
    if (!_isDragging && IsDrag(_hand - _pressedAt))
    {
        _isDragging = true;
        _isTap = false;
        _lastHand = _hand; // no jump by the threshold
    }
    // Still down it rests. Released it is a tap, unless CallOffTap or a second finger has taken
    // that away; then it ends as nothing.
    if (!_isDragging)
        return !isReleased ? Press::Rests : _isTap ? Press::Tapped : Press::None;

    // Both pixels are asked of the view as it stands now, so its own moves since the last frame
    // don't count as way of the hand.
    const Vec2 way = PlaceAt(_hand) - PlaceAt(_lastHand);
    _lastHand = _hand;
    if (canDrag)
        MoveByPlayer(way);
    _isDragging = !isReleased;
    // Measured over some frames, so that a hand that has come to rest throws nothing. How long the
    // longest ones took nobody knows.
    const float seconds = Time::Real.Delta;
    // In a frame of a sixtieth, 0.6 of the old speed stays and 0.4 of the new one comes in: a hand
    // that starts to move at 1 is taken for 0.4, then 0.64.
    if (!isReleased && seconds > 0 && seconds < static_cast<float>(World::LongestFrame))
        _speed = Lerp(way / (seconds * 60), _speed, AfterFrame(KeptSpeed));
    if (isReleased && canDrag) // let go while it moves, the view glides on
        ScrollWithMomentum(_speed);
    return isReleased ? Press::LetGo : Press::Dragged;
}

void MovableView::ScrollWithMomentum(Vec2 momentum)
{
    // Ends the glide before, or two of them would move the view at once.
    StopScrollMomentum();
    _gliding = StartRoutine(Coroutine_Glide(momentum));
}

// As far in a long frame as in the short ones that it takes the place of.
Routine MovableView::Coroutine_Glide(Vec2 momentum)
{
    while (momentum.Length() >= Rest)
    {
        const float kept = AfterFrame(KeptMomentum);
        // The sum of the short steps: in a thirtieth, kept is 0.81 and the factor 0.19 / 0.1 =
        // 1.9, just as 1 and then 0.9 in two sixtieths.
        MoveByPlayer(momentum * ((1 - kept) / (1 - KeptMomentum)));
        momentum *= kept;
        co_await NextFrame();
    }
}

// ------------------------------------------------------------------------------------- the zoom

// By two fingers, or by the wheel.
void MovableView::Pinch(bool worksOverInterface)
{
    const auto& touches = Input::Touches();
    const float pinch = Input::Pinch();
    const auto isFree = [&](Vec2 pixel) { return worksOverInterface || IsFree(pixel); };
    _isPinching = false;
    if (touches.size() == 2)
    {
        const auto &one = touches[0], &other = touches[1];
        _speed = {};
        // When one of the two fingers leaves, a held press goes on as a drag and can't end as a
        // tap.
        _isDragging = _isHeld;
        _isTap = false; // the finger that stays is none
        StopScrollMomentum();
        if (!isFree(one.Position) || !isFree(other.Position))
            return;
        UIPointer::CallOff();
        _zoomPlace = (one.Position + other.Position) * 0.5f;
        // The view follows the middle between the fingers: if one moves by 10 pixels and the other
        // rests, it goes by 5.
        MoveByPlayer(PlaceAt(_zoomPlace) -
                     PlaceAt(_zoomPlace - (one.Change + other.Change) * 0.5f));
    }
    else if (const auto pointer = Input::PointerPosition();
             pinch != 1 && pointer && isFree(*pointer))
        _zoomPlace = *pointer;
    else
        return;
    _isPinching = _isZooming = true;
    // Only the upper end may be overshot. With limits of 0.75 and 1, a target of 0.9 pinched by
    // 1.5 would be 1.35 and is cut to 1.3.
    _zoomCurrent = std::clamp(_zoomCurrent * pinch, _zoomMin, _zoomMax + ZoomOvershoot);
}

void MovableView::SetZoomAround(Vec2 pixel, float zoom)
{
    // Has to be read before the zoom changes. Afterwards the pixel shows another place, and the
    // move brings the held one back under it.
    const Vec2 held = PlaceAt(pixel);
    SetZoom(zoom);
    Move(PlaceAt(pixel) - held);
}

// Fingers hold what they have touched, a wheel's notches are smoothed.
void MovableView::Zoom()
{
    if (IsForceZoom())
        _isZooming = false;
    if (!_isZooming)
    {
        // At rest the target follows the real scale, so a zoom set from elsewhere isn't undone by
        // the next pinch.
        _zoomCurrent = CurrentScale();
        return;
    }
    if (!_isPinching && _zoomCurrent > _zoomMax)
    {
        // Springs back once the fingers no longer pinch: 1.3 above a limit of 1 becomes 1.27 after
        // a sixtieth. The last thousandth is cut off, since the shrinking alone would hardly ever
        // end.
        _zoomCurrent = _zoomMax + (_zoomCurrent - _zoomMax) * AfterFrame(KeptOvershoot);
        if (_zoomCurrent < _zoomMax + Rest)
            _zoomCurrent = _zoomMax;
    }
    const float way = _zoomCurrent - CurrentScale();
    const bool isThere = Input::Touches().size() > 1 || std::abs(way) < Rest;
    // By the wheel 0.7 of the way is left after a sixtieth: from 0.8 towards 1 the view comes to 1
    // - 0.2 * 0.7 = 0.86.
    SetZoomAround(_zoomPlace,
                  isThere ? _zoomCurrent : _zoomCurrent - way * AfterFrame(KeptWayOfZoom));
    _isZooming = _isPinching || !isThere || _zoomCurrent > _zoomMax;
}
