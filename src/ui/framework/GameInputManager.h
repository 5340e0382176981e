// What the player's hands do to the battlefield. A press that begins on the interface never comes
// here. All of it goes on in a pause.
#pragma once

#include "engine/scene/Component.h"

class CameraManager;

class GameInputManager : public Component
{
public:
    static void Describe(Fields& field);

    // What the player has asked for; the view glides there.
    float ZoomCurrent() const { return _zoomCurrent; }
    float ZoomMin() const { return _zoomMin; }
    float ZoomMax() const { return _zoomMax; }
    void ResetZoom();        // to where the camera is
    void ResetMouseAction(); // whatever was begun is forgotten

    bool IsDragging() const { return _isDragging; }

protected:
    void Update() override;

private:
    void ReadPress();
    void Pinch();
    void ZoomCamera();
    void Drag();
    bool IsOverInterface(Vec2 pixel) const;

    Ref<CameraManager> _cameraManager;
    float _zoomMin = 0.75f, _zoomMax = 1; // beyond the latter it springs back

    // Places are pixels of the window.
    float _zoomCurrent = 1;
    Vec2 _zoomPlace;           // what is seen there stays there
    bool _isPinching = false;  // in this frame
    bool _isZooming = false;   // the view is on its way
    bool _isMouseDown = false; // since a press that began on the field
    bool _isDragging = false;
    Vec2 _mousePosition, _startMousePosition, _prevMousePosition;
    Vec2 _mouseDelta; // units in a sixtieth of a second
    std::size_t _lastTouchCount = 0;
};
