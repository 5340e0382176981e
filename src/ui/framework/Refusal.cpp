/*
 * Swings an object sideways around where it rests, two full waves in a fifth of a second of real
 * time.
 */
#include "ui/framework/Refusal.h"

#include "engine/scene/Object.h"
#include "engine/scene/Time.h"

#include <cmath>
#include <numbers>

Routine Coroutine_Refuse(Component&, Ref<Object> what, float widest)
{
    constexpr float Seconds = 0.2f, Swings = 2;
    const Vec2 rest = what->GetTransform().LocalPosition();
    // The swings die down: at 1/8 of the way the sine is 1 and the shift 7/8 of `widest`. The
    // object is checked each frame, as it may be gone.
    for (Passage way(Time::Real, Seconds); what && way.GoesOn(); co_await NextFrame())
        what->GetTransform().SetLocalPosition(
            rest +
            Vec2{std::sin(way * Swings * 2 * std::numbers::pi_v<float>) * widest * (1 - way), 0});
}
