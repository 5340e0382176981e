// Rockets that rise, burst into a star of one colour, and rain down. In places of the interface.
#pragma once

#include "engine/math/Color.h"
#include "engine/scene/Component.h"

class ParticleSystem;

class Fireworks : public Component
{
public:
    void Launch(Vec2 from, Vec2 to); // in a colour of its own
    void Burst(Vec2 place, Color color);

    static void Describe(Fields& field);

private:
    Routine Coroutine_Rise(Vec2 from, Vec2 to);

    // Given by the template
    Ref<ParticleSystem> _trail, _rays, _heads, _sparks, _light;
};
