// The eye on a battlefield. The battle is drawn into a picture as fine as the window; the picture's
// scale is the zoom.
#pragma once

#include "engine/scene/Component.h"

#include <string>

class Camera;
class RenderTexture;
class TextureRenderer;
class StretchedSprite;
struct Color;

class CameraManager : public Component
{
public:
    static void Describe(Fields& field);

    // Tells how large the field is, in tiles, and puts the view on its middle.
    void SetScreenSize(int fieldWidth, int fieldHeight);

    float CurrentScale() const { return _currentScale; } // 1: as designed; below, more is seen
    void SetZoom(float zoom);
    void SetZoomAround(Vec2 point, float zoom); // this point of the field stays where it is seen
    bool IsForceMoving() const { return _forcedMoves > 0; } // by a script; the player must wait
    bool IsForceZoom() const { return _isForceZoom; }

    Vec2 RealPosition() const { return _realPosition; } // of the view's middle, without shaking
    void Move(Vec2 amount);                             // the field follows the hand
    void MoveByPlayer(Vec2 amount);
    void MoveTo(Vec2 place);
    void MoveToCenter(Vec2 offset = {});
    void FocusPointImmediately(Vec2 place);

    // Glide there.
    void FocusPoint(Vec2 place);
    void FocusPointWithZoom(Vec2 place, float targetScale, float duration);
    void ZoomIn();                    // to 1, on the spot
    void ToggleZoom(bool forceReset); // between 1 and the widest view

    void ShakeCamera(float magnitude, float decay); // decay: in a sixtieth of a second
    void ShakeCameraGradual(float targetMagnitude, float rampUpDuration, float decay);
    void RedFlash();
    void WhiteFlash();
    Routine FadeScreen(Color color, float fromAlpha, float toAlpha,
                       float duration); // to be awaited

    // Between the window and the field.
    Vec2 ScreenToField(Vec2 pixel) const;
    Vec2 FieldToScreen(Vec2 place) const;

protected:
    void Awake() override;
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Camera; }

private:
    Vec2 ScreenSize() const; // that the interface sees, in its units
    void ShowPicture();
    Routine Coroutine_Focus(Vec2 place, float targetScale, float duration, bool isNearKept);
    Routine Coroutine_ZoomReset(float targetScale);
    Routine Coroutine_Shake(float magnitude, float rampUpDuration, float decay);
    Routine Coroutine_Flash(Color color, float alpha);

    Ref<Camera> _interfaceCamera; // given by the scene, as the two below
    Ref<TextureRenderer> _screen; // shows the picture
    Ref<StretchedSprite> _flash;

    Ref<Camera> _battleCamera;
    std::shared_ptr<RenderTexture> _picture;
    Vec2 _mapSize, _mapMargin; // units
    Vec2 _realPosition, _shakeOffset;
    float _currentScale = 1;
    int _forcedMoves = 0;
    bool _isForceZoom = false;
    Running _focusing, _zooming, _shaking, _flashing;
};
