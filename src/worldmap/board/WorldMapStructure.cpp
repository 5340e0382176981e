/*
 * Makes a structure on the map answer the pointer. Awake ties both hover events to OnToggleHover,
 * which sets the outline and starts a routine that scales the body.
 */
#include "worldmap/board/WorldMapStructure.h"

#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(WorldMapStructure, UIItem, _body);

void WorldMapStructure::Awake()
{
    HoverBegan.Add(this, [this] { OnToggleHover(true); });
    HoverEnded.Add(this, [this] { OnToggleHover(false); });
}

Rect WorldMapStructure::Signs() const
{
    constexpr Rect Plate = {{-0.09f, 0.1f}, {0.09f, 0.3f}}; // units from its foot
    return Plate.Moved(Position());
}

void WorldMapStructure::OnToggleHover(bool isOver)
{
    constexpr float HoveredSize = 1.1f, Volume = 0.3f;
    if (isOver)
        Sound::Play("rune_putdown", Volume);
    _body->GetLook().Set("_OutlineThickness", isOver ? 1.f : 0.f);
    // Two routines would both set the scale in one frame, so the old one ends first. The new one
    // starts from the size reached by then.
    StopRoutine(_growing);
    _growing = StartRoutine(Coroutine_Grow(isOver ? HoveredSize : 1));
}

// A little too far, and back. The foot stays where it is.
Routine WorldMapStructure::Coroutine_Grow(float size)
{
    constexpr float Seconds = 0.14f, TooFar = 0.5f; // as a share of the way
    Transform& body = _body->GetTransform();
    const float before = body.LocalScale().Y;
    // From 1 to 1.1 it reaches 1.1 at half time, about 1.11 at three quarters, then comes back.
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        body.SetLocalScale(Lerp(before, size, way + TooFar * std::sin(way * 3.14159f)));
}
