// The eye on the world map. The board stands still, and this moves over it. Stands on the object of
// the camera that shows the board.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Object.h"
#include "ui/framework/input/MovableView.h"

#include <optional>

class WorldMapCamera : public MovableView
{
    struct Look
    {
        Vec2 Place;
        float Zoom;
    };

public:
    // A visit begins where the last one has ended, and comes closer.
    void Open();
    static void ForgetPlace() { _last = {{}, 1}; } // the next one begins in the middle

    void SetLand(const Rect& area); // how far it may go, and how much it may show

    // Glides, only as far as it takes to see the place clear of bars and cards. Whatever was on its
    // way before ends, and so does this when the player drags.
    void BringIntoView(Vec2 place);
    Running GoTo(Vec2 place, float zoom, float seconds);

    // From the board to the interface, and back.
    Vec2 ToInterface(Vec2 place) const { return (place - Position()) * CurrentScale(); }
    Vec2 FromInterface(Vec2 place) const { return place / CurrentScale() + Position(); }
    std::optional<Vec2> Pointer() const; // on the board, whatever lies above it

    Vec2 PlaceAt(Vec2 pixel) const override;
    float CurrentScale() const override { return 1 / GetTransform().LocalScale().X; }
    void SetZoom(float zoom) override;
    void Move(Vec2 way) override;

    Event<Vec2> Tapped; // on the board, whatever stands there
    Event<> Moved;      // by the player

protected:
    void Awake() override;
    void Update() override;

private:
    void ScrollByKeys();
    void LookAt(Vec2 place, float zoom);
    Routine Coroutine_Go(Look from, Look to, float seconds);

    static inline Look _last = {{}, 1};

    Ref<Camera> _eye;
    Rect _land;
    Running _going;
};
