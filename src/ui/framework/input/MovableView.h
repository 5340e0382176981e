// A view that hands move: one finger drags it and lets it glide on, two of them or the wheel zoom
// it, and beyond its closest look it springs back. What is touched stays under the finger. Whoever
// shows a field or a map says how it moves, and calls FollowHands in each frame. On the object of a
// Camera, what that one shows can be pressed and dragged as well.
#pragma once

#include "engine/core/Enum.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "engine/ui/UIDraggable.h"

class Camera;

class MovableView : public Component, public UIDraggable
{
public:
    // What has become of the press of one finger, in this frame. It is told once that it has begun,
    // and once how it ends: as a tap or let go after a drag.
    MEMBER_ENUM(Press, None, Began, Rests, Dragged, LetGo, Tapped);
    Press FollowHands(bool canDrag = true, bool worksOverInterface = false);
    void FollowKeys(float speed); // those for scrolling; units of the screen in a second

    Vec2 Hand() const { return PlaceAt(_hand); } // the place it touches, or has touched last
    bool IsHeld() const { return _isHeld; }      // the press goes on
    bool IsDragging() const { return _isDragging; }
    void CallOffPress(); // it has been used, and becomes nothing
    void CallOffTap();   // it can still become a drag
    void ForgetHands();  // whatever was begun, and the view stands

    // A window has opened over it, or the player has turned to another one: the press is called
    // off, and whatever else hands have begun on what is seen is to end as well.
    Event<> HandsLeft;

    // Glides on after a throw, by so much in the first sixtieth of a second and less and less.
    void ScrollWithMomentum(Vec2 momentum);
    void StopScrollMomentum() { StopRoutine(_gliding); }

    // What the player has asked for; the view glides there.
    float ZoomCurrent() const { return _zoomCurrent; }
    float ZoomMin() const { return _zoomMin; }
    float ZoomMax() const { return _zoomMax; }
    void SetZoomAround(Vec2 pixel, float zoom); // what is seen there stays there

    virtual Vec2 PlaceAt(Vec2 pixel) const = 0; // what is seen there
    virtual float CurrentScale() const = 0;     // 1: as designed; below, more is seen
    virtual void SetZoom(float zoom) = 0;
    virtual void Move(Vec2 way) = 0; // what is seen goes that way, as far as there is something
    virtual void MoveByPlayer(Vec2 way) { Move(way); }
    virtual bool IsForceMoving() const { return false; } // the player must wait
    virtual bool IsForceZoom() const { return IsForceMoving(); }

    bool IsDrag(Vec2 way) const override;
    static void Describe(Fields& field);

protected:
    float _zoomMin = 0.75f, _zoomMax = 1; // beyond the latter it springs back
    float _dragThreshold = 0.08f;         // units; a shorter move is a tap

private:
    bool IsOwn(const Camera* camera) const; // or none: no interface is seen through it
    bool IsFree(Vec2 pixel) const;          // no interface lies there
    void HeedWindows();
    bool BeginPress(bool worksOverInterface);
    void Pinch(bool worksOverInterface);
    void Zoom();
    Press GoOn(bool canDrag);
    Routine Coroutine_Glide(Vec2 momentum);

    // Places are pixels of the window.
    Vec2 _hand, _lastHand, _pressedAt;
    Vec2 _speed; // of the hand: units in a sixtieth of a second
    std::size_t _lastTouchCount = 0;
    bool _isHeld = false; // since a press that began on what is seen
    bool _isDragging = false;
    bool _isTap = false;     // unless it becomes something else
    bool _isCovered = false; // by a window

    float _zoomCurrent = 1;
    Vec2 _zoomPlace;          // what is seen there stays there
    bool _isPinching = false; // in this frame
    bool _isZooming = false;  // the view is on its way
    Running _gliding;
};
