/*
 * Turns touches, pinches and the wheel into moves and zooms of the camera, once a frame. The press
 * is read first, because the later steps rely on its positions and flags. Pinching then sets the
 * wanted zoom and the place it is centred on, the zoom step brings the camera towards it, and
 * dragging comes last. While the camera is under a forced move, whatever the hands had begun is
 * dropped instead.
 */
#include "ui/framework/GameInputManager.h"

#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/CameraManager.h"

COMPONENT(GameInputManager);

namespace
{
constexpr float DragThreshold = 0.08f; // units; a shorter move is a tap
constexpr float ZoomOvershoot = 0.3f;  // that a pinch may reach beyond the limit

// What is left after a sixtieth of a second
constexpr float KeptOvershoot = 0.9f;
constexpr float KeptWayOfZoom = 0.7f;
constexpr float KeptDelta = 0.6f;

float AfterFrame(float keptInSixtieth) { return std::pow(keptInSixtieth, Time::Real.Delta * 60); }
} // namespace

void GameInputManager::Describe(Fields& field)
{
    field("cameraManager", &GameInputManager::_cameraManager);
    field("zoomMin", &GameInputManager::_zoomMin);
    field("zoomMax", &GameInputManager::_zoomMax);
}

void GameInputManager::ResetZoom() { _zoomCurrent = _cameraManager->CurrentScale(); }

void GameInputManager::ResetMouseAction()
{
    _cameraManager->StopScrollMomentum();
    _mouseDelta = {};
    _isMouseDown = _isDragging = _isZooming = false;
    ResetZoom();
}

void GameInputManager::Update()
{
    if (_cameraManager->IsForceMoving())
    {
        ResetMouseAction();
        return;
    }
    ReadPress();
    Pinch();
    ZoomCamera();
    Drag();
    // Set last, since ReadPress compares it with the next frame's touches to notice that one of
    // several fingers was lifted.
    _lastTouchCount = Input::Touches().size();
}

bool GameInputManager::IsOverInterface(Vec2 pixel) const
{
    return UIPointer::TopmostAt(GetObject().GetWorld(), pixel);
}

void GameInputManager::ReadPress()
{
    const auto& touches = Input::Touches();
    if (touches.size() != 1)
    {
        // A second finger doesn't end a press that has begun, but the lack of any finger does.
        _isMouseDown = _isMouseDown && !touches.empty();
        return;
    }
    const Input::Touch& touch = touches.front();
    _mousePosition = touch.Position;
    if (_lastTouchCount > 1)
        _prevMousePosition = touch.Position; // the finger that stays doesn't pull the view along
    if (touch.State == Input::Touch::Phase::Began && !IsOverInterface(touch.Position))
    {
        _cameraManager->StopScrollMomentum();
        _isMouseDown = true;
        _mouseDelta = {};
        _startMousePosition = _prevMousePosition = touch.Position;
    }
}

// By two fingers, or by the wheel.
void GameInputManager::Pinch()
{
    const auto& touches = Input::Touches();
    const float pinch = Input::Pinch();
    _isPinching = false;
    if (touches.size() == 2)
    {
        const auto &one = touches[0], &other = touches[1];
        _mouseDelta = {};
        _isDragging = _isMouseDown; // the finger that stays is no tap
        _cameraManager->StopScrollMomentum();
        if (IsOverInterface(one.Position) || IsOverInterface(other.Position))
            return;
        _zoomPlace = (one.Position + other.Position) * 0.5f;
        // The mean change of both fingers is the way of their middle, so two fingers can pull the
        // field while they pinch.
        const Vec2 before = _zoomPlace - (one.Change + other.Change) * 0.5f;
        _cameraManager->MoveByPlayer(_cameraManager->ScreenToField(_zoomPlace) -
                                     _cameraManager->ScreenToField(before));
    }
    else if (const auto pointer = Input::PointerPosition();
             pinch != 1 && pointer && !IsOverInterface(*pointer))
        _zoomPlace = *pointer;
    else
        return;
    _isPinching = _isZooming = true;
    // With the default limits, a zoom of 1 pinched by 1.5 stops at 1.3; ZoomCamera lets it sink
    // back to 1 once the pinch is over.
    _zoomCurrent = std::clamp(_zoomCurrent * pinch, _zoomMin, _zoomMax + ZoomOvershoot);
}

// Fingers hold what they have touched, a wheel's notches are smoothed.
void GameInputManager::ZoomCamera()
{
    if (_cameraManager->IsForceZoom())
        _isZooming = false;
    if (!_isZooming)
    {
        // The scale may have been changed elsewhere, and the next pinch must multiply the present
        // one instead of an old target.
        ResetZoom();
        return;
    }
    constexpr float Rest = 0.001f;
    if (!_isPinching && _zoomCurrent > _zoomMax)
    {
        _zoomCurrent = _zoomMax + (_zoomCurrent - _zoomMax) * AfterFrame(KeptOvershoot);
        if (_zoomCurrent < _zoomMax + Rest)
            _zoomCurrent = _zoomMax;
    }
    // From 0.8 towards 1 the way is 0.2; after a sixtieth 0.7 of it is left, which gives 0.86.
    // Under two fingers the target is taken at once.
    const float way = _zoomCurrent - _cameraManager->CurrentScale();
    const bool isThere = Input::Touches().size() > 1 || std::abs(way) < Rest;
    _cameraManager->SetZoomAround(
        _zoomPlace, isThere ? _zoomCurrent : _zoomCurrent - way * AfterFrame(KeptWayOfZoom));
    _isZooming = _isPinching || !isThere || _zoomCurrent > _zoomMax;
}

// The field follows the hand; let go while it moves, it glides on.
void GameInputManager::Drag()
{
    const auto field = [this](Vec2 pixel) { return _cameraManager->ScreenToField(pixel); };
    if (_isMouseDown && Input::Touches().size() == 1)
    {
        if (!_isDragging &&
            Distance(field(_mousePosition), field(_startMousePosition)) > DragThreshold)
        {
            _isDragging = true;
            _prevMousePosition = _mousePosition; // no jump by the threshold
        }
        const bool isReleased = Input::Touches().front().State == Input::Touch::Phase::Ended;
        if (_isDragging)
        {
            // Both pixels are converted by the same view, so the camera's own movement since the
            // last frame doesn't count. For the momentum, 0.1 units in a thirtieth of a second
            // count as 0.05 in a sixtieth.
            const Vec2 way = field(_mousePosition) - field(_prevMousePosition);
            _cameraManager->MoveByPlayer(way);
            _prevMousePosition = _mousePosition;
            // Measured over some frames, so that a hand that has come to rest throws nothing.
            if (!isReleased && Time::Real.Delta > 0)
                _mouseDelta =
                    Lerp(way / (Time::Real.Delta * 60), _mouseDelta, AfterFrame(KeptDelta));
        }
        if (isReleased)
        {
            _isMouseDown = false;
            if (_isDragging)
                _cameraManager->ScrollWithMomentum(_mouseDelta);
        }
    }
    if (!_isMouseDown)
        _isDragging = false;
}
