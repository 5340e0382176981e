/*
 * Rolls the size and alpha of a sprite anew every 0.08 seconds, both led by the charge last set.
 */
#include "battle/traps/beams/MachineGlow.h"

#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(MachineGlow, Component, _sprite, _charge, _scale);

Routine MachineGlow::Coroutine_Flicker()
{
    constexpr float Interval = 0.08f, Least = 0.3f; // seconds; the size of an empty one
    for (;; co_await GameSeconds(Interval))
    {
        Random& random = Looks::Random();
        // An empty one keeps 0.3 of its size, but its alpha is 0.
        _sprite->SetScale(_scale * Lerp(Least, random.Range(0.9f, 1), _charge));
        _sprite->SetAlpha(_charge * random.Range(0.8f, 1));
    }
}
