/*
 * Keeps one place and one scale for the view of the battle and turns them into a picture late in
 * each frame: shakes are advanced, the texture is sized to what is seen, and the battle camera is
 * set. Changes of place all end in Move, which applies the limits, so SetScreenSize has to come
 * first. Glides, zooms and flashes are routines kept in handles, by which a new one can stop the
 * old; two counters tell when a script has hold of the view. _home keeps the look that ComeBack
 * returns to, and clearing it calls the return off.
 */
#include "ui/framework/input/CameraManager.h"

#include "data/GameConstants.h"
#include "data/options/OptionManager.h"
#include "engine/math/Ease.h"
#include "engine/math/Noise.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/render/TextureRenderer.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/shapes/StretchedSprite.h"

COMPONENT(CameraManager, MovableView, _interfaceCamera, _screen, _fullscreenFlash);

using GameConstants::TileSize;

namespace
{
constexpr Vec2 BaseScreen = {GameConstants::BaseScreenWidth, GameConstants::BaseScreenHeight};
constexpr Cell UsualField = {40, 24};  // tiles; smaller fields have wider margins
constexpr float UsualWidest = 0.75f;   // on most fields
constexpr float FarthestScale = 0.55f; // on the largest ones
constexpr float FocusTime = 0.3f;      // seconds

// Counts as long as it lives, also when its routine is stopped.
struct Held
{
    explicit Held(int& count) : Count(count) { ++Count; }
    ~Held() { --Count; }
    int& Count;
};
} // namespace

void CameraManager::Awake()
{
    _battleCamera = Spawn<Camera>("BattleCamera", GetObject().GetWorld().Battle());
    // The size is a mere start; ShowPicture sets the real one.
    _picture = std::make_shared<RenderTexture>(1, 1);
    _battleCamera->SetTarget(_picture);
    _screen->SetTexture(_picture);
    _fullscreenFlash->GetObject().SetActive(false);
    Present = this;
}

// ----------------------------------------------------------------------------------- the picture

void CameraManager::LateUpdate()
{
    // Goes first, as ShowPicture adds the offset that is worked out here.
    AdvanceShakes();
    ShowPicture();
}

// Shows just what can be seen, with one texel for each pixel of the window, or for each base pixel
// if the player likes it coarse.
void CameraManager::ShowPicture()
{
    // At a scale of 0.5, a screen 6.4 units wide shows 12.8 units of the field; scaled by 0.5
    // again, the picture just fills the screen.
    const Vec2 screen = _interfaceCamera->VisibleArea().Size(), seen = screen / _currentScale;
    const bool isCoarse = OptionManager::PixelPerfectMode() != _isModeToggled;
    const float texels = isCoarse ? PixelsPerUnit : Screen::Size.X / seen.X;
    _picture->Resize(static_cast<int>(std::lround(seen.X * texels)),
                     static_cast<int>(std::lround(seen.Y * texels)));
    _screen->SetSize(seen);
    _screen->GetTransform().SetLocalScale(_currentScale);
    _fullscreenFlash->SetSize(screen);
    _battleCamera->SetBaseSize(seen);

    // Between texels everything would shimmer while it moves.
    const Vec2 place = (_realPosition + _shakeOffset) * texels;
    _battleCamera->GetTransform().SetPosition(Vec2{std::trunc(place.X), std::trunc(place.Y)} /
                                              texels);
}

// The reverse of FieldToInterface. Both leave out the shake, so what the pointer means doesn't
// tremble with the picture.
Vec2 CameraManager::ScreenToField(Vec2 pixel) const
{
    const Vec2 fromMiddle = _interfaceCamera->ScreenToWorld(pixel) - _interfaceCamera->Position();
    return fromMiddle / _currentScale + _realPosition;
}

Vec2 CameraManager::FieldToInterface(Vec2 place) const
{
    return (place - _realPosition) * _currentScale + _interfaceCamera->Position();
}

Vec2 CameraManager::WayIntoView(const Rect& area) const
{
    constexpr Vec2 LowerLeft = {0.08f, 0.55f}, UpperRight = {0.5f, 0.55f}; // units that are taken:
    const Rect screen = _interfaceCamera->VisibleArea(); // the belt, the waves, the purse
    return area.WayInto({screen.Min + LowerLeft, screen.Max - UpperRight});
}

Vec2 CameraManager::FieldToScreen(Vec2 place) const
{
    return _interfaceCamera->WorldToScreen(FieldToInterface(place));
}

// ------------------------------------------------------------------------------------- the place

void CameraManager::SetScreenSize(int fieldWidth, int fieldHeight)
{
    const Vec2 size =
        Vec2{static_cast<float>(fieldWidth), static_cast<float>(fieldHeight)} * TileSize;
    // Set before SetArea, which cuts its limits to this; the scale, too, must be set before the
    // view is centred, as Move reckons with it.
    _field = WithMargins({{}, size});
    SetArea({{}, size});
    _currentScale = 1;
    MoveToCenter();
}

void CameraManager::SetArea(const Rect& area)
{
    _map = area;
    _limits = WithMargins(area).Common(_field);

    // All but the outer walls can be seen at once, between the panels at the edges.
    constexpr Vec2 Free = {5.3f, 2.5f}; // units
    const Vec2 ground = area.Size() - Vec2{2, 2} * TileSize;
    // A ground of 8 by 5 units would need 0.5 and gets 0.55; one of 5 by 3 would do with 0.83 and
    // gets 0.75.
    _zoomMin =
        std::clamp(std::min(Free.X / ground.X, Free.Y / ground.Y), FarthestScale, UsualWidest);
}

Rect CameraManager::WithMargins(const Rect& area)
{
    const auto margin = [](float size, int usual) {
        const int tiles = static_cast<int>(std::lround(size / TileSize));
        // 30 tiles across get (40 - 30) / 2 + 3 = 8 on each side, 40 or more get 5. Halves are
        // dropped: 31 get 7.
        return static_cast<float>(tiles >= usual ? 5 : (usual - tiles) / 2 + 3) * TileSize;
    };
    const Vec2 margins = {margin(area.Size().X, UsualField.Column),
                          margin(area.Size().Y, UsualField.Row)};
    return {area.Min - margins, area.Max + margins};
}

void CameraManager::Move(Vec2 amount)
{
    // Where the field fits in with all its margins, it stays in the middle.
    const auto limited = [](float place, float seen, float first, float last) {
        // From 0 to 20 with 6 seen, the middle of the view stays within 3 and 17; with 24 seen it
        // is 10. The test also keeps the bounds of std::clamp in order.
        return last - first > seen ? std::clamp(place, first + seen / 2, last - seen / 2)
                                   : (first + last) / 2;
    };
    constexpr float Panels = 1.3f; // units that they reach into the screen: nothing need lie below
    // The panels keep their size on the screen, so at a scale of 0.5 they hide twice as much of
    // the field: 2.6 units.
    const Rect clear = _map.Grown(Panels / _currentScale);
    // The amount is taken away, as when the field itself is dragged; MoveTo therefore passes the
    // present place less the wanted one.
    const Vec2 seen = BaseScreen / _currentScale, place = _realPosition - amount;
    _realPosition = {limited(place.X, seen.X, std::min(_limits.Min.X, clear.Min.X),
                             std::max(_limits.Max.X, clear.Max.X)),
                     limited(place.Y, seen.Y, std::min(_limits.Min.Y, clear.Min.Y),
                             std::max(_limits.Max.Y, clear.Max.Y))};
}

void CameraManager::MoveByPlayer(Vec2 amount)
{
    // A move by nothing must not count as the player's, or it would clear the way home.
    if (IsForceMoving() || amount == Vec2{})
        return;
    _home.reset();
    Move(amount);
}

void CameraManager::MoveTo(Vec2 place) { Move(_realPosition - place); }
void CameraManager::MoveToCenter(Vec2 offset) { MoveTo(_map.Centre() + offset); }

// Nobody is led to the margins on the left and below.
Vec2 CameraManager::OnField(Vec2 place) const
{
    return {std::max(place.X, _map.Min.X), std::max(place.Y, _map.Min.Y)};
}
void CameraManager::FocusPointImmediately(Vec2 place) { MoveTo(OnField(place)); }

// -------------------------------------------------------------------------------------- the zoom

void CameraManager::SetZoom(float zoom)
{
    // Coroutine_Zoom comes through here in each frame; without this test, the zoom of LookAt would
    // wipe out the home it has just noted.
    if (!IsForceZoom())
        _home.reset();
    _currentScale = zoom;
    // Moves by nothing, to fit the place to the limits, which change with the scale.
    Move({});
}

void CameraManager::LookFrom(float zoom)
{
    // SetArea works this bound out anew, so a call before it is lost.
    _zoomMin = std::min(_zoomMin, zoom);
    SetZoom(zoom);
}

void CameraManager::ToggleZoom(bool forceReset)
{
    const bool isUsual = _currentScale > 0.9f && _currentScale < 1.1f;
    // From 1 it goes to 0.75 in 0.15 seconds, from 0.55 to 1 in 0.27: the time grows with the way.
    const float target = !forceReset && isUsual ? UsualWidest : 1;
    StopRoutine(_zooming);
    _zooming =
        StartRoutine(Coroutine_Zoom(target, std::abs(target - _currentScale) * 2 * FocusTime));
}

void CameraManager::ZoomIn()
{
    StopRoutine(_zooming);
    _zooming = StartRoutine(Coroutine_ZoomIn());
}

Routine CameraManager::Coroutine_ZoomIn()
{
    // Keeps the player from moving the view meanwhile; Coroutine_Zoom by itself only counts as a
    // zoom.
    Held moving(_forcedMoves);
    co_await Coroutine_Zoom(1, FocusTime);
}

Routine CameraManager::Coroutine_Zoom(float targetScale, float duration)
{
    Held zooming(_forcedZooms);
    const float start = _currentScale;
    for (Passage way(Time::Real, duration); way.GoesOn(); co_await NextFrame())
        SetZoom(Lerp(start, targetScale, EaseOutTwice(way)));
}

// --------------------------------------------------------------------------------------- scripts

void CameraManager::FocusPoint(Vec2 place)
{
    // A way that is short anyway is left out, up and down or to the side.
    constexpr float NearEnough = 0.2f; // units
    Vec2 target = OnField(place);
    // Each direction is judged alone: to a place 0.1 aside and 3 up, the view only rises.
    if (std::abs(place.X - _realPosition.X) < NearEnough)
        target.X = _realPosition.X;
    if (std::abs(place.Y - _realPosition.Y) < NearEnough)
        target.Y = _realPosition.Y;
    Glide(target);
}

void CameraManager::Glide(Vec2 place)
{
    _home.reset();
    StopRoutine(_returning);
    StopRoutine(_focusing);
    _focusing = StartRoutine(Coroutine_Focus(place, 0, FocusTime));
}

void CameraManager::Shift(Vec2 way)
{
    StopRoutine(_returning);
    if (way == Vec2{})
        return;
    // Glide clears _home, so the look is taken before and stored after. Home() prefers one that is
    // already stored: after two shifts in a row the view still returns to where the first began.
    const Look home = Home();
    Glide(OnField(_realPosition + way));
    _home = home;
}

void CameraManager::LookAt(Vec2 place)
{
    // Noted first for the same reason as in Shift. The glide leaves the scale alone, so the zoom
    // can run beside it.
    const Look home = Home();
    FocusPoint(place);
    ZoomIn();
    _home = home;
}

void CameraManager::ComeBack()
{
    StopRoutine(_returning);
    _left.reset();
    _returning = StartRoutine(Coroutine_ComeBack());
}

void CameraManager::StayForPress()
{
    constexpr double Reaction = 0.1; // seconds, before which nobody sees that it has set out
    if (!_returning)
        return;
    // Still in the pause, _left is empty and only the waiting starts anew. Pressed 0.05 seconds
    // after setting out, the view jumps back to where it was; later it stops where it has got to.
    if (_left && Time::Real.Now - _left->Time < Reaction)
    {
        // The scale goes first, since MoveTo limits the place by it.
        _currentScale = _left->From.Scale;
        MoveTo(_left->From.Place);
    }
    ComeBack();
}

// Not at once: who clicks again means what he sees.
Routine CameraManager::Coroutine_ComeBack()
{
    constexpr float Pause = 0.7f; // seconds
    co_await RealSeconds(Pause);
    // The player may have moved the view during the pause and so given up the return.
    if (!_home)
        co_return;
    // A glide or zoom that still runs would pull against the way home.
    StopRoutine(_focusing);
    StopRoutine(_zooming);
    _left = {{_realPosition, _currentScale}, Time::Real.Now};
    co_await Coroutine_Focus(_home->Place, _home->Scale, FocusTime);
    _home.reset();
}

void CameraManager::FocusPointWithZoom(Vec2 place, float targetScale, float duration)
{
    _home.reset();
    StopRoutine(_returning);
    StopRoutine(_focusing);
    StopRoutine(_zooming);
    // The floor of 0.01 matters: a scale of 0 would tell the routine to leave the zoom alone.
    _focusing =
        StartRoutine(Coroutine_Focus(OnField(place), std::max(targetScale, 0.01f), duration));
}

// A scale of 0 leaves the zoom to others.
Routine CameraManager::Coroutine_Focus(Vec2 place, float targetScale, float duration)
{
    Held moving(_forcedMoves), zooming(_forcedZooms);
    StopScrollMomentum();
    const Vec2 start = _realPosition;
    const float startScale = _currentScale;
    for (Passage way(Time::Real, duration); way.GoesOn(); co_await NextFrame())
    {
        const float share = EaseOutTwice(way);
        // Set before the move, so that the limits fit the new scale.
        if (targetScale > 0)
            _currentScale = Lerp(startScale, targetScale, share);
        MoveTo(Lerp(start, place, share));
    }
}

// --------------------------------------------------------------------------------------- effects

void CameraManager::ShakeCamera(float magnitude, float decay)
{
    ShakeCameraGradual(magnitude, 0, decay);
}

void CameraManager::ShakeCameraGradual(float targetMagnitude, float rampUpDuration, float decay)
{
    // Decay comes by the sixtieth of a second and is kept by the second: 0.006 becomes 0.36. The
    // floor sees to it that each shake ends.
    if (OptionManager::UseScreenshake())
        _shakes.push_back({targetMagnitude, rampUpDuration, std::max(decay, 1e-4f) * 60});
}

float CameraManager::Shake::Strength() const
{
    // Without a rise the first branch is never taken, so nothing is divided by 0.
    return Time < RampUpDuration ? Magnitude * Time / RampUpDuration
                                 : Magnitude - Decay * (Time - RampUpDuration);
}

// In game time: a pause holds the view still. What shakes goes beyond the limits.
void CameraManager::AdvanceShakes()
{
    constexpr float Speed = 8;
    float strength = 0, time = 0;
    for (Shake& shake : _shakes)
    {
        if (shake.Strength() > strength)
        {
            strength = shake.Strength();
            time = static_cast<float>(Time::Game.Now) + shake.Time * Speed;
        }
        shake.Time += Time::Game.Delta;
    }
    // The two samples swap their coordinates, so that the view doesn't just swing along one
    // slanting line.
    _shakeOffset = Vec2{Noise({time, 0.5f}), Noise({0.5f, time})} * strength;
    // A shake that rises begins with no strength at all; the test of its time keeps it from being
    // dropped at once.
    std::erase_if(_shakes, [](const Shake& shake) {
        return shake.Time >= shake.RampUpDuration && shake.Strength() <= 0;
    });
}

void CameraManager::RedFlash()
{
    StopRoutine(_flashing);
    _flashing = StartRoutine(Coroutine_ScreenFlash({1, 0, 0, 1}, 0.05f));
}

void CameraManager::WhiteFlash()
{
    StopRoutine(_flashing);
    _flashing = StartRoutine(Coroutine_ScreenFlash({1, 1, 1, 1}, 0.01f));
}

Routine CameraManager::Coroutine_ScreenFlash(Color color, float targetAlpha)
{
    constexpr float Rise = 0.05f, Hold = 0.05f, Fall = 0.3f; // seconds
    if (_isCovered)
        co_return;
    _fullscreenFlash->GetObject().SetActive(true);
    for (Passage way(Time::Real, Rise); way.GoesOn(); co_await NextFrame())
        _fullscreenFlash->SetColor(color.WithAlpha(way * way * targetAlpha));
    co_await GameSeconds(Hold);
    for (Passage way(Time::Real, Fall); way.GoesOn(); co_await NextFrame())
        _fullscreenFlash->SetColor(color.WithAlpha((1 - EaseOut(way)) * targetAlpha));
    _fullscreenFlash->GetObject().SetActive(false);
}

Routine CameraManager::FadeScreen(Color color, float fromAlpha, float toAlpha, float duration)
{
    // Flash and fade colour the same sprite. The flash is stopped and new ones are turned away
    // from here on, until a fade ends clear.
    StopRoutine(_flashing);
    _isCovered = true;
    _fullscreenFlash->GetObject().SetActive(true);
    // Without a duration, it has happened before anybody looks.
    for (float time = Time::Real.Delta; time < duration; time += Time::Real.Delta)
    {
        // A duration of 0 never gets here, so the division holds.
        _fullscreenFlash->SetColor(color.WithAlpha(Lerp(fromAlpha, toAlpha, time / duration)));
        co_await NextFrame();
    }
    _fullscreenFlash->SetColor(color.WithAlpha(toAlpha));
    _isCovered = toAlpha > 0.001f;
    _fullscreenFlash->GetObject().SetActive(_isCovered);
}

void CameraManager::Rumble(float seconds)
{
    // It swells for the given seconds, then sinks by 0.36 a second and is gone about 0.83 seconds
    // later.
    constexpr float Magnitude = 0.3f, Decay = 0.006f;
    ShakeCameraGradual(Magnitude, seconds, Decay);
}

void CameraManager::Darken(bool isDark, float seconds)
{
    StopRoutine(_darkening);
    _darkening =
        StartRoutine(FadeScreen({0, 0, 0, 1}, isDark ? 0.f : 1.f, isDark ? 1.f : 0.f, seconds));
}
