/*
 * Renders the battle into a texture of its own and shows that on a sprite before the interface
 * camera, scaled by the zoom. Position and scale are plain numbers that moves, zooms and routines
 * change during the frame; LateUpdate turns them into picture size and camera place once they are
 * settled. Every change of place goes through Move, which keeps the view within the margins, while
 * shaking is added only when drawing. The same sprite serves flashes and fades, so a fade stops a
 * running flash first.
 */
#include "ui/framework/CameraManager.h"

#include "data/GameConstants.h"
#include "data/options/OptionManager.h"
#include "engine/core/Noise.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/TextureRenderer.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/StretchedSprite.h"

COMPONENT(CameraManager);

using GameConstants::TileSize;

namespace
{
constexpr Vec2 BaseScreen = {GameConstants::BaseScreenWidth, GameConstants::BaseScreenHeight};
// Shows a third more in each direction than a scale of 1.
constexpr float WidestScale = 0.75f;
constexpr float NearEnough = 0.2f; // units that a focus doesn't move for
constexpr float FocusTime = 0.3f;  // seconds
constexpr float ShakeSpeed = 8;
constexpr Cell UsualField = {40, 24}; // tiles; smaller fields have wider margins

// Starts and ends softly.
float Ease(float share) { return std::sin(std::sin(share * 1.57f) * 1.57f); }

// Counts as long as it lives, also when its routine is stopped.
struct Held
{
    // A count and not a flag, since FocusPoint doesn't stop an earlier focus: while two overlap it
    // is 2, and the end of one still leaves 1.
    explicit Held(int& count) : Count(count) { ++Count; }
    ~Held() { --Count; }
    int& Count;
};
} // namespace

void CameraManager::Describe(Fields& field)
{
    field("interfaceCamera", &CameraManager::_interfaceCamera);
    field("screen", &CameraManager::_screen);
    field("flash", &CameraManager::_flash);
}

void CameraManager::Awake()
{
    _battleCamera = Spawn<Camera>("BattleCamera", GetObject().GetWorld().Battle());
    // The size doesn't matter yet, as ShowPicture fits it to the screen before the first drawing.
    _picture = std::make_shared<RenderTexture>(1, 1);
    _battleCamera->SetTarget(_picture);
    _screen->SetTexture(_picture);
    _flash->GetObject().SetActive(false);
}

Vec2 CameraManager::ScreenSize() const { return _interfaceCamera->VisibleArea().Size(); }

// ----------------------------------------------------------------------------------- the picture

void CameraManager::LateUpdate() { ShowPicture(); }

// Shows just what can be seen, with one texel for each pixel, or for each base pixel if the player
// likes it coarse.
void CameraManager::ShowPicture()
{
    // A smaller scale sees more: a screen 16 units wide shows 20 units of the field at 0.8.
    const Vec2 seen = ScreenSize() / _currentScale;
    // In the example above 1920 pixels give 96 texels a unit, so the picture is 1920 wide again.
    // In the coarse mode the number is fixed, and zooming changes the size of the picture instead.
    const float texels =
        OptionManager::PixelPerfectMode() ? PixelsPerUnit : Screen::Size.X / seen.X;
    const Cell size = {static_cast<int>(std::lround(seen.X * texels)),
                       static_cast<int>(std::lround(seen.Y * texels))};
    // Resized only when the size really differs, as this runs every frame.
    if (_picture->Width() != size.Column || _picture->Height() != size.Row)
        _picture->Resize(size.Column, size.Row);
    _screen->SetSize(seen);
    // Size times scale fills the screen again: 20 units at 0.8 are 16.
    _screen->GetTransform().SetLocalScale(_currentScale);
    _battleCamera->SetBaseSize(seen);

    // Between texels everything would shimmer while it moves.
    const Vec2 place = (_realPosition + _shakeOffset) * texels;
    // Cuts the place down to whole texels: at 100 a unit, 1.267 becomes 1.26. The stored position
    // keeps its fraction, so slow moves still add up.
    _battleCamera->GetTransform().SetPosition(Vec2{std::trunc(place.X), std::trunc(place.Y)} /
                                              texels);
}

Vec2 CameraManager::ScreenToField(Vec2 pixel) const
{
    // Leaves out the shaking, so what the pointer means doesn't jump about with the picture.
    const Vec2 fromMiddle = _interfaceCamera->ScreenToWorld(pixel) - _interfaceCamera->Position();
    return fromMiddle / _currentScale + _realPosition;
}

Vec2 CameraManager::FieldToScreen(Vec2 place) const
{
    // The exact reverse of ScreenToField; a change to one needs the same in the other.
    return _interfaceCamera->WorldToScreen((place - _realPosition) * _currentScale +
                                           _interfaceCamera->Position());
}

// ------------------------------------------------------------------------------------- the place

void CameraManager::SetScreenSize(int fieldWidth, int fieldHeight)
{
    // In tiles: a field 30 wide lacks 10 of the usual 40, which makes 10 / 2 + 3 = 8 on each side,
    // and one of 40 or more gets 5.
    const auto margin = [](int tiles, int usual) {
        return static_cast<float>(tiles >= usual ? 5 : (usual - tiles) / 2 + 3) * TileSize;
    };
    _mapSize = Vec2{static_cast<float>(fieldWidth), static_cast<float>(fieldHeight)} * TileSize;
    _mapMargin = {margin(fieldWidth, UsualField.Column), margin(fieldHeight, UsualField.Row)};
    // Map, margins and scale have to be set before centring, which reads all of them.
    _currentScale = 1;
    MoveToCenter();
}

void CameraManager::Move(Vec2 amount)
{
    // Up to the margins; where all of them fit in, the field stays in the middle.
    const auto limited = [](float place, float seen, float map, float margin) {
        // A map of 40 with margins of 5, of which 30 are seen, lets the middle go from 10 to 30.
        // If 60 are seen, everything fits and the middle stays at 20. The test also keeps the
        // lower limit of the clamp below the upper one.
        const float least = seen / 2 - margin;
        return map + 2 * margin > seen ? std::clamp(place, least, map - least) : map / 2;
    };
    // The amount is that by which the field is dragged, so the camera goes the opposite way.
    const Vec2 seen = BaseScreen / _currentScale, place = _realPosition - amount;
    _realPosition = {limited(place.X, seen.X, _mapSize.X, _mapMargin.X),
                     limited(place.Y, seen.Y, _mapSize.Y, _mapMargin.Y)};
}

void CameraManager::MoveByPlayer(Vec2 amount)
{
    // Dragging is dropped during a forced move, or it would pull against the script. Scripts call
    // Move or MoveTo directly and don't ask.
    if (!IsForceMoving())
        Move(amount);
}

// The difference is turned round because Move subtracts it; the result is the wanted place, within
// the limits.
void CameraManager::MoveTo(Vec2 place) { Move(_realPosition - place); }
void CameraManager::MoveToCenter(Vec2 offset) { MoveTo(_mapSize * 0.5f + offset); }
void CameraManager::FocusPointImmediately(Vec2 place) { MoveTo(place); }

void CameraManager::SetZoom(float zoom)
{
    _currentScale = zoom;
    // Moves by nothing, only to apply the limits again, as another scale sees another part of the
    // field.
    Move({});
}

void CameraManager::SetZoomAround(Vec2 point, float zoom)
{
    const Vec2 fromPoint = _realPosition - point;
    // Keeps the point where it is on the screen: with the camera 4 units beside it, going from
    // scale 1 to 2 leaves 2 units, which look as wide as before. Near the edge the limits win.
    const float factor = _currentScale / zoom;
    _currentScale = zoom;
    MoveTo(point + fromPoint * factor);
}

// --------------------------------------------------------------------------------------- scripts

void CameraManager::FocusPoint(Vec2 place)
{
    StartRoutine(Coroutine_Focus(place, 0, FocusTime, true));
}

void CameraManager::FocusPointWithZoom(Vec2 place, float targetScale, float duration)
{
    // Both routines write the scale, so an old zoom would fight with the new one.
    StopRoutine(_focusing);
    StopRoutine(_zooming);
    // The lower bounds matter: a scale of 0 would mean keeping the present one, and a duration of
    // 0 would skip the loop and never arrive.
    _focusing = StartRoutine(
        Coroutine_Focus(place, std::max(targetScale, 0.01f), std::max(duration, 0.001f), false));
}

void CameraManager::ZoomIn() { FocusPointWithZoom(_realPosition, 1, FocusTime); }

// A scale of 0 keeps the present one.
Routine CameraManager::Coroutine_Focus(Vec2 place, float targetScale, float duration,
                                       bool isNearKept)
{
    Held moving(_forcedMoves);
    const Vec2 start = _realPosition;
    const float startScale = _currentScale;
    // Each axis is judged alone, so a place far to the side but hardly higher moves the view only
    // sideways.
    if (isNearKept && std::abs(place.X - start.X) < NearEnough)
        place.X = start.X;
    if (isNearKept && std::abs(place.Y - start.Y) < NearEnough)
        place.Y = start.Y;
    for (float time = 0; time < duration;)
    {
        // The last step is cut to the exact end, and its share is a full 1, which the rounded
        // numbers in Ease just miss.
        time = std::min(time + Time::Real.Delta, duration);
        const float share = time < duration ? Ease(time / duration) : 1;
        // The scale comes before the move, so that the limits fit what is seen now.
        if (targetScale > 0)
            _currentScale = Lerp(startScale, targetScale, share);
        MoveTo(Lerp(start, place, share));
        co_await NextFrame();
    }
}

void CameraManager::ToggleZoom(bool forceReset)
{
    // Anything near 1 counts as usual and goes wide; from any other scale, or if forced, it goes
    // back to 1.
    const bool isUsual = _currentScale > 0.9f && _currentScale < 1.1f;
    StopRoutine(_zooming);
    _zooming = StartRoutine(Coroutine_ZoomReset(!forceReset && isUsual ? WidestScale : 1));
}

Routine CameraManager::Coroutine_ZoomReset(float targetScale)
{
    struct Zooming
    {
        // The destructor takes the flag back also when the routine is stopped halfway.
        explicit Zooming(bool& flag) : Flag(flag) { Flag = true; }
        ~Zooming() { Flag = false; }
        bool& Flag;
    } zooming(_isForceZoom);
    // The time grows with the way: from 1 to 0.75 it takes 0.25 × 2 × 0.3 = 0.15 seconds, and none
    // if the scale is already right.
    const float start = _currentScale, duration = std::abs(targetScale - start) * 2 * FocusTime;
    for (float time = 0; time < duration; time += Time::Real.Delta)
    {
        SetZoom(Lerp(start, targetScale, Ease(time / duration)));
        co_await NextFrame();
    }
    // The loop ends before its share reaches 1, so the exact scale is set here.
    SetZoom(targetScale);
    co_await NextFrame();
}

void CameraManager::ShakeCamera(float magnitude, float decay)
{
    ShakeCameraGradual(magnitude, 0, decay);
}

void CameraManager::ShakeCameraGradual(float targetMagnitude, float rampUpDuration, float decay)
{
    // Asked only at the beginning: a shake that already runs goes on when the option is switched
    // off.
    if (!OptionManager::UseScreenshake())
        return;
    StopRoutine(_shaking); // the latest one counts
    _shaking = StartRoutine(Coroutine_Shake(targetMagnitude, rampUpDuration, decay));
}

// In game time: a pause holds it still. The offset is added beyond the limits.
Routine CameraManager::Coroutine_Shake(float magnitude, float rampUpDuration, float decay)
{
    struct Rest
    {
        // Puts the picture back in its place however the routine ends, also when a newer shake
        // stops it.
        ~Rest() { Offset = {}; }
        Vec2& Offset;
    } rest{_shakeOffset};
    for (float time = 0; magnitude > 0; time += Time::Game.Delta)
    {
        const float now = static_cast<float>(Time::Game.Now) + time * ShakeSpeed;
        // Without a ramp the first branch is never taken, so nothing is divided by zero. Fading
        // begins only after the ramp.
        const float strength =
            time < rampUpDuration ? magnitude * time / rampUpDuration : magnitude;
        _shakeOffset = Vec2{Noise({now, 0.5f}), Noise({0.5f, now})} * strength;
        // Decay is meant for each sixtieth of a second: a magnitude of 0.3 with 0.01 loses 0.6 a
        // second and is gone after half a second. With a decay of 0 the shake lasts until another
        // replaces it.
        if (time >= rampUpDuration)
            magnitude -= decay * 60 * Time::Game.Delta;
        co_await NextFrame();
    }
}

void CameraManager::RedFlash()
{
    // Both flashes use the same sprite, so the latest one replaces the one before.
    StopRoutine(_flashing);
    _flashing = StartRoutine(Coroutine_Flash({1, 0, 0, 1}, 0.05f));
}

void CameraManager::WhiteFlash()
{
    StopRoutine(_flashing);
    _flashing = StartRoutine(Coroutine_Flash({1, 1, 1, 1}, 0.01f));
}

Routine CameraManager::Coroutine_Flash(Color color, float alpha)
{
    constexpr float Rise = 0.05f, Hold = 0.05f, Fall = 0.3f; // seconds
    _flash->GetObject().SetActive(true);
    for (float time = 0; time <= Rise; time += Time::Real.Delta)
    {
        // Rises with the square of the time: halfway there it has a quarter of its strength.
        _flash->SetColor(color.WithAlpha(time / Rise * time / Rise * alpha));
        co_await NextFrame();
    }
    co_await GameSeconds(Hold);
    for (float time = 0; time <= Fall; time += Time::Real.Delta)
    {
        // Falls quickly at first and then ever more slowly; after half the time 0.29 of the
        // strength is left.
        _flash->SetColor(color.WithAlpha((1 - std::sin(1.5707963f * time / Fall)) * alpha));
        co_await NextFrame();
    }
    _flash->GetObject().SetActive(false);
}

Routine CameraManager::FadeScreen(Color color, float fromAlpha, float toAlpha, float duration)
{
    // A flash that went on would overwrite the colour and switch the sprite off at its end.
    StopRoutine(_flashing);
    _flash->GetObject().SetActive(true);
    for (float time = 0; time < duration; time += Time::Real.Delta)
    {
        _flash->SetColor(color.WithAlpha(Lerp(fromAlpha, toAlpha, time / duration)));
        co_await NextFrame();
    }
    // Sets the exact end, which the loop doesn't reach; with a duration of 0 this is all that
    // happens.
    _flash->SetColor(color.WithAlpha(toAlpha));
    // A fade to something visible leaves the sprite on, so the screen stays covered after the
    // routine has ended.
    _flash->GetObject().SetActive(toAlpha > 0.001f);
}
