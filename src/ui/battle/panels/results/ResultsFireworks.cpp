/*
 * Bursts of sparks go off one after another in real time, at random places around the object's
 * middle. Launch starts the routine and returns at once, so two calls would run side by side. A
 * count of zero or less gives no burst.
 */
#include "ui/battle/panels/results/ResultsFireworks.h"

#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"

COMPONENT(ResultsFireworks);

void ResultsFireworks::Launch(int count, float initialDelay, float interval)
{
    StartRoutine(Coroutine_Fireworks(count, initialDelay, interval));
}

Routine ResultsFireworks::Coroutine_Fireworks(int count, float initialDelay, float interval)
{
    constexpr Vec2 Reach = {3, 1.6f}; // units from the middle
    constexpr int Sparks = 100;
    co_await RealSeconds(initialDelay);
    for (; count > 0; --count)
    {
        Random& random = Looks::Random();
        const Vec2 place = {random.Range(-Reach.X, Reach.X), random.Range(-Reach.Y, Reach.Y)};
        // No part falls below 0.3, so a burst is never near black.
        const auto part = [&random] { return random.Range(0.3f, 1.f); };
        const Color color = {part(), part(), part(), 1};
        GetObject().GetComponent<ParticleSystem>()->Emit(Sparks, GetTransform().ToWorld(place),
                                                         color);
        co_await RealSeconds(interval);
    }
}
