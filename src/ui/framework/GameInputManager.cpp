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
constexpr float KeptMomentum = 0.9f;   // in a sixtieth of a second
constexpr float KeptOvershoot = 0.9f;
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
    _momentum = {};
    _isMouseDown = _isDragging = false;
    ResetZoom();
}

void GameInputManager::Update()
{
    if (_cameraManager->IsForceMoving())
    {
        ResetMouseAction();
        return;
    }
    Zoom();
    Drag();
}

// What lies under the pointer, or between two fingers, stays there.
void GameInputManager::Zoom()
{
    if (_cameraManager->IsForceZoom())
    {
        ResetZoom();
        return;
    }
    const auto& touches = Input::Touches();
    const auto pointer = touches.size() > 1
                             ? std::optional((touches[0].Position + touches[1].Position) * 0.5f)
                             : Input::PointerPosition();
    const float pinch = Input::Pinch();
    if (!pointer || (pinch == 1 && _zoomCurrent <= _zoomMax))
        return;
    if (pinch != 1 && !UIPointer::IsOverInterface())
        _zoomCurrent = std::clamp(_zoomCurrent * pinch, _zoomMin, _zoomMax + ZoomOvershoot);
    else if (_zoomCurrent > _zoomMax)
    {
        const float kept = std::pow(KeptOvershoot, Time::Real.Delta * 60);
        _zoomCurrent = _zoomMax + (_zoomCurrent - _zoomMax) * kept;
        if (_zoomCurrent < _zoomMax + 0.001f)
            _zoomCurrent = _zoomMax;
    }
    _cameraManager->SetZoomAround(_cameraManager->ScreenToField(*pointer), _zoomCurrent);
}

void GameInputManager::Drag()
{
    const auto& touches = Input::Touches();
    if (touches.size() == 1)
    {
        const auto& touch = touches.front();
        if (touch.State == Input::Touch::Phase::Began && !UIPointer::IsOverInterface())
        {
            _isMouseDown = true;
            _momentum = {};
            _startPosition = _lastPosition = touch.Position;
        }
        if (touch.State == Input::Touch::Phase::Ended)
            _isMouseDown = false;
        const auto onField = [this](Vec2 pixel) { return _cameraManager->ScreenToField(pixel); };
        if (_isMouseDown && !_isDragging &&
            Distance(onField(touch.Position), onField(_startPosition)) > DragThreshold)
        {
            _isDragging = true;
            _lastPosition = touch.Position; // no jump by the threshold
        }
        if (_isMouseDown && _isDragging)
        {
            const Vec2 way = onField(touch.Position) - onField(_lastPosition);
            _lastPosition = touch.Position;
            _cameraManager->MoveByPlayer(way);
            // Measured over a while, so that a hand at rest stops the view.
            const float frame = std::max(Time::Real.Delta, 1e-3f) * 60;
            _momentum = Lerp(_momentum, way / frame, std::min(0.5f * frame, 1.f));
            return;
        }
    }
    else if (touches.size() > 1)
        _momentum = {};
    else
        _isMouseDown = false;
    if (!_isMouseDown)
        _isDragging = false;

    if (_momentum == Vec2{} || _isMouseDown)
        return;
    const float frames = Time::Real.Delta * 60;
    _cameraManager->MoveByPlayer(_momentum * frames);
    _momentum *= std::pow(KeptMomentum, frames);
    if (_momentum.Length() < 1e-4f)
        _momentum = {};
}
