// Finds what lies on top under the pointer, and tells it what the pointer does. What is seen on top
// is what is meant: the order is that of drawing, the last camera first.
#pragma once

#include "engine/core/Ref.h"
#include "engine/math/Vector.h"

#include <optional>
#include <span>

class Camera;
class HitArea;
class Object;
class UIDraggable;
class UIItem;
class World;

class UIPointer
{
public:
    // Once a frame: after Input::BeginFrame, before the world's frame.
    static void Update(World& world);

    // Whatever lies there hides the battlefield and the map as well.
    static HitArea* Top() { return _top.Get(); }
    static bool IsOverInterface() { return Top(); }
    static bool IsOver(const Object& object); // it, or something below it, is on top
    static UIItem* Held() { return _held.Get(); }
    static void CallOff(); // somebody has taken the press over: it is no click

    // What went down in this frame belongs to what lay there then, though that may have ended
    // since: to what this camera shows. None: nothing lay there.
    static const Camera* PressedThrough();

    static bool HasMoved() { return _hasMoved; } // in this frame

    // It hovers nothing until it is moved or pressed: the player chooses with keys.
    static void Rest();
    static bool IsResting() { return _isResting; }

    // At a pixel of the window; of all areas, or of some.
    static HitArea* TopmostAt(const World& world, Vec2 pixel);
    static HitArea* TopmostAt(const World& world, Vec2 pixel, std::span<HitArea* const> among);

private:
    static void Hover(UIItem* item);
    static bool IsLateClick(Vec2 pixel);
    static void Press(Vec2 pixel);
    static void TellOfOthers();
    static void Release();
    static void Drag(Vec2 pixel);

    static inline Ref<HitArea> _top;
    static inline Ref<UIItem> _hovered, _held;
    static inline Ref<UIItem> _explained;            // a finger has tapped it once
    static inline Ref<UIDraggable> _dragged;         // in which the press began
    static inline Ref<const Camera> _pressedThrough; // that shows what was pressed last

    struct Click
    {
        Ref<const Object> In; // a part of its world that lasts as long
        Ref<UIItem> On;
        double Time; // seconds of real time
    };
    static inline Click _lastClick;
    static inline Vec2 _pressedAt;
    static inline bool _isDragging = false, _isResting = false, _hasMoved = false;
    static inline std::optional<Vec2> _lastPixel;
};
