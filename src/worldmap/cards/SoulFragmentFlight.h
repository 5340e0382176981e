// Soul fragments, or whatever its template shows, fly from where they were won to where they are
// counted.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

#include <string>

class Sprite;

class SoulFragmentFlight : public Component
{
public:
    // Both places on the interface. Over when the last one has arrived.
    Running Fly(Vec2 from, Vec2 to, int gained);

    // As many as one of them stands for, each time one arrives; together all that was gained.
    Event<int> Arrived;

    static void Describe(Fields& field);

private:
    struct Way
    {
        Vec2 From, Over, To;
        float Delay, Seconds;
        int Worth;
    };
    Routine Coroutine_Fly(Vec2 from, Vec2 to, int gained);
    Routine Coroutine_FlyOne(Way way);

    Ref<Sprite> _fragment; // given by the template
    int _flying = 0;
};
