/*
 * Moves and zooms the eye over the board, by hand, by keys or in a glide. Update handles the
 * player's input, which may end a glide, and remembers the look for the next visit. Glides run
 * from GoTo through Coroutine_Go to LookAt, and both they and the keys end in Move, which keeps
 * the eye within the land. SetLand therefore has to come before any movement.
 */
#include "worldmap/board/WorldMapCamera.h"

#include "data/options/OptionManager.h"
#include "engine/input/Input.h"
#include "engine/math/Ease.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIPanel.h"
#include "ui/framework/input/ControllerManager.h"

COMPONENT(WorldMapCamera);

void WorldMapCamera::Awake() { _eye = GetObject().GetComponent<Camera>(); }

void WorldMapCamera::Open()
{
    constexpr float FartherAway = 0.5f, Seconds = 2;
    const Look last = _last;
    // From a last zoom of 0.85 it starts at 0.35. The lower bound keeps the zoom above zero when
    // the last one was small, as SetZoom divides by it.
    LookAt(last.Place, std::max(last.Zoom - FartherAway, _zoomMin / 2));
    GoTo(last.Place, last.Zoom, Seconds);
}

void WorldMapCamera::Update()
{
    const Press press = FollowHands();
    // A zoom that differs from the present scale counts like a drag: it too ends the glide, which
    // would otherwise pull the eye back in its next step.
    if (press == Press::Dragged || ZoomCurrent() != CurrentScale())
    {
        StopRoutine(_going);
        Moved.Raise();
    }
    if (press == Press::Tapped)
        Tapped.Raise(Hand());
    if (!ControllerManager::TopWindow())
        ScrollByKeys();
    // Not stored during a glide, so that leaving in the middle of Open does not make its distant
    // start the next visit's goal.
    if (!_going)
        _last = {Position(), std::clamp(CurrentScale(), _zoomMin, _zoomMax)};
}

void WorldMapCamera::ScrollByKeys()
{
    constexpr float Speed = 2.5f; // units a second
    const UIPanel* panel = UIPanel::Current();
    const bool areArrowsTaken = panel && panel->HearsArrows; // a card is aimed with them
    const auto isHeld = [=](KeyCode key) {
        // Relies on the arrow keys lying together in KeyCode, from UpArrow to LeftArrow.
        const bool isArrow = key >= KeyCode::UpArrow && key <= KeyCode::LeftArrow;
        return Input::IsHeld(key) && !(isArrow && areArrowsTaken);
    };
    const auto held = [=](GameKeyType key) {
        return float(isHeld(OptionManager::GetKeyCode(key, 0)) ||
                     isHeld(OptionManager::GetKeyCode(key, 1)));
    };
    // This is the way the land shifts, not the eye: ScrollRight gives -1, and Move subtracts it,
    // so the eye goes right. Opposite keys cancel out.
    const Vec2 way = {held(GameKeyType::ScrollLeft) - held(GameKeyType::ScrollRight),
                      held(GameKeyType::ScrollDown) - held(GameKeyType::ScrollUp)};
    if (way == Vec2{})
        return;
    // Divided by the scale, the speed looks the same at every zoom: at 0.5 it is 5 units a second
    // on the board.
    Move(way * (Speed * Time::Real.Delta / CurrentScale()));
    Moved.Raise();
}

std::optional<Vec2> WorldMapCamera::Pointer() const
{
    const auto pixel = Input::PointerPosition();
    return pixel ? std::optional(PlaceAt(*pixel)) : std::nullopt;
}

Vec2 WorldMapCamera::PlaceAt(Vec2 pixel) const { return _eye->ScreenToWorld(pixel); }

void WorldMapCamera::SetZoom(float zoom) { GetTransform().SetLocalScale(1 / zoom); }

void WorldMapCamera::SetLand(const Rect& area)
{
    constexpr float Farthest = 0.5f, Nearest = 0.85f; // the least zoom: towers are still readable
    constexpr Vec2 Margin = {1, 1.6f};                // units, for bars and cards
    const Vec2 seen = _eye->BaseSize(), wanted = area.Size() + Margin;
    _land = area;
    // The zoom at which land and margin just fit, within the limits: if 12 by 9 units are seen and
    // 20 by 12 wanted, the smaller of 0.6 and 0.75 is taken.
    _zoomMin = std::clamp(std::min(seen.X / wanted.X, seen.Y / wanted.Y), Farthest, Nearest);
}

// Land that fits into the view several times is not pushed to its edge.
void WorldMapCamera::Move(Vec2 way)
{
    const auto limited = [](float place, float least, float most, float seen) {
        const float middle = (least + most) / 2, width = most - least;
        // Land 10 wide in a view of 20 lets the eye go 2.5 from the middle instead of 5; land
        // wider than the view lets it go right to the edge.
        const float farthest = width / 2 * std::min(1.f, width / seen);
        return std::clamp(place, middle - farthest, middle + farthest);
    };
    const Vec2 place = Position() - way, seen = _eye->VisibleArea().Size();
    GetTransform().SetPosition({limited(place.X, _land.Min.X, _land.Max.X, seen.X),
                                limited(place.Y, _land.Min.Y, _land.Max.Y, seen.Y)});
}

void WorldMapCamera::LookAt(Vec2 place, float zoom)
{
    // The zoom comes first, because Move limits the place by the area visible at that zoom.
    SetZoom(zoom);
    Move(Position() - place);
}

void WorldMapCamera::BringIntoView(Vec2 place)
{
    // Taken by bars, buttons and cards; and what stands on the place itself. All of it in units.
    constexpr Vec2 LowerLeft = {0.5f, 1.25f}, UpperRight = {0.5f, 0.75f};
    constexpr Rect Tower = {{-0.32f, -0.2f}, {0.32f, 0.6f}};
    constexpr float Seconds = 0.35f;
    const float zoom = CurrentScale();
    const Rect seen = _eye->VisibleArea();
    // Bars keep their size on the screen, so at zoom 0.5 the lower 1.25 units cover 2.5 on the
    // board.
    const Rect free = {seen.Min + LowerLeft / zoom, seen.Max - UpperRight / zoom};
    const auto missing = [](float least, float most, float low, float high) {
        // Signed: negative towards the lower side, positive towards the upper, 0 if it fits. If
        // both sides stick out, the lower one wins.
        return low < least ? low - least : std::max(high - most, 0.0f);
    };
    const Rect wanted = Tower.Moved(place);
    const Vec2 way = {missing(free.Min.X, free.Max.X, wanted.Min.X, wanted.Max.X),
                      missing(free.Min.Y, free.Max.Y, wanted.Min.Y, wanted.Max.Y)};
    if (way != Vec2{})
        GoTo(Position() + way, zoom, Seconds);
}

Running WorldMapCamera::GoTo(Vec2 place, float zoom, float seconds)
{
    ForgetHands();
    // Two glides at once would both set the place in every frame. The new one starts from wherever
    // the old one had got to.
    StopRoutine(_going);
    return _going =
               StartRoutine(Coroutine_Go({Position(), CurrentScale()}, {place, zoom}, seconds));
}

Routine WorldMapCamera::Coroutine_Go(Look from, Look to, float seconds)
{
    for (Passage way(Time::Real, seconds); way.GoesOn(); co_await NextFrame())
        LookAt(Lerp(from.Place, to.Place, EaseOut(way)), Lerp(from.Zoom, to.Zoom, EaseOut(way)));
}
