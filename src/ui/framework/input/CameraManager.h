// The eye on a battlefield. The battle is drawn into a picture as fine as the window; the picture's
// scale is the zoom.
#pragma once

#include "engine/math/Color.h"
#include "ui/framework/input/IBattleView.h"
#include "ui/framework/input/MovableView.h"

#include <memory>
#include <optional>
#include <vector>

class Camera;
class RenderTexture;
class StretchedSprite;
class TextureRenderer;

class CameraManager : public MovableView, public IBattleView
{
public:
    static void Describe(Fields& field);

    // Tells how large the field is, in tiles, and puts the view on its middle.
    void SetScreenSize(int fieldWidth, int fieldHeight);
    void SetArea(const Rect& area) override; // or that only this part of it is to be seen

    // ---------------------------------------------------------------------------- the place

    Vec2 RealPosition() const override { return _realPosition; }
    void Move(Vec2 amount) override; // up to the margins around the field
    void MoveByPlayer(Vec2 amount) override;
    void MoveTo(Vec2 place);
    void MoveToCenter(Vec2 offset = {});
    void FocusPointImmediately(Vec2 place);

    // ----------------------------------------------------------------------------- the zoom

    float CurrentScale() const override { return _currentScale; }
    void SetZoom(float zoom) override;
    void LookFrom(float zoom);        // the player may come back there, however far it is
    void ToggleZoom(bool forceReset); // between 1 and the widest view
    void ZoomIn();                    // to 1, where it stands

    // Coarse where the option wants it fine, and the other way round, as long as this view lasts.
    void TogglePixelPerfectMode() { _isModeToggled = !_isModeToggled; }

    // -------------------------------------------------------------------------------- scripts

    void FocusPoint(Vec2 place); // glides there
    void Shift(Vec2 way);        // for a while; by nothing: the view waits, too
    void LookAt(Vec2 place) override;
    void ComeBack() override; // from both, unless the player has moved the view since
    void StayForPress();      // on its way back: what he presses lies where he sees it
    void FocusPointWithZoom(Vec2 place, float targetScale, float duration);
    bool IsForceMoving() const override { return _forcedMoves > 0; }
    bool IsForceZoom() const override { return _forcedZooms > 0; }

    // -------------------------------------------------------------------------------- effects

    // The decay is that in a sixtieth of a second. Of several shakes the strongest is seen.
    void ShakeCamera(float magnitude, float decay) override;
    void ShakeCameraGradual(float targetMagnitude, float rampUpDuration, float decay);

    void RedFlash();
    void WhiteFlash();
    // To be awaited. What is covered in the end stays so until it is faded back.
    Routine FadeScreen(Color color, float fromAlpha, float toAlpha, float duration);

    void Rumble(float seconds) override;
    void Darken(bool isDark, float seconds) override;

    // ------------------------------------------------------- between the field and the window

    Vec2 ScreenToField(Vec2 pixel) const;
    Vec2 PlaceAt(Vec2 pixel) const override { return ScreenToField(pixel); }
    Vec2 FieldToScreen(Vec2 place) const;
    Vec2 FieldToInterface(Vec2 place) const override;
    Vec2 WayIntoView(const Rect& area) const override;
    Object& ParentOfTexts() const override { return GetObject(); }

protected:
    void Awake() override;
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Camera; }

private:
    struct Shake
    {
        float Magnitude, RampUpDuration, Decay; // units, seconds, units a second
        float Time = 0;
        float Strength() const; // now
    };

    struct Look
    {
        Vec2 Place;
        float Scale = 1;
    };
    struct Departure
    {
        Look From;
        double Time; // seconds of real time
    };
    Look Home() const { return _home.value_or(Look{_realPosition, _currentScale}); }

    static Rect WithMargins(const Rect& area); // around a small field one sees more rock
    Vec2 OnField(Vec2 place) const;
    void AdvanceShakes();
    void ShowPicture();
    Routine Coroutine_Focus(Vec2 place, float targetScale, float duration);
    void Glide(Vec2 place);
    Routine Coroutine_ComeBack();
    Routine Coroutine_ZoomIn();
    Routine Coroutine_Zoom(float targetScale, float duration);
    Routine Coroutine_ScreenFlash(Color color, float targetAlpha);

    Ref<Camera> _interfaceCamera; // given by the scene, as the two below
    Ref<TextureRenderer> _screen; // shows the picture
    Ref<StretchedSprite> _fullscreenFlash;

    Ref<Camera> _battleCamera;
    std::shared_ptr<RenderTexture> _picture;
    Rect _map;            // that is to be seen, without what lies around it
    Rect _field, _limits; // with that: all there is, and what belongs to the map
    Vec2 _realPosition, _shakeOffset;
    std::optional<Look> _home;      // before it went away for a while
    std::optional<Departure> _left; // for home
    float _currentScale = 1;
    std::vector<Shake> _shakes;
    int _forcedMoves = 0, _forcedZooms = 0;
    bool _isModeToggled = false;
    bool _isCovered = false; // by a fade; flashes must not uncover it
    Running _focusing, _returning, _zooming, _flashing, _darkening;
};
