// What the player's hands do to the battlefield. A press that begins on the interface never comes
// here.
#pragma once

#include "engine/scene/Component.h"

class CameraManager;

class GameInputManager : public Component
{
public:
    static void Describe(Fields& field);

    float ZoomCurrent() const { return _zoomCurrent; }
    float ZoomMin() const { return _zoomMin; }
    float ZoomMax() const { return _zoomMax; }
    void ResetZoom();        // to where the camera is
    void ResetMouseAction(); // whatever was begun is forgotten

    bool IsDragging() const { return _isDragging; }

protected:
    void Update() override;

private:
    void Drag();
    void Zoom();

    Ref<CameraManager> _cameraManager;
    float _zoomMin = 0.75f, _zoomMax = 1; // beyond the latter it springs back

    float _zoomCurrent = 1;
    bool _isMouseDown = false; // since a press that began on the field
    bool _isDragging = false;
    Vec2 _startPosition, _lastPosition; // pixels
    Vec2 _momentum;                     // units in the last sixtieth of a second
};
