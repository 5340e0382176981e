/*
 * Splits a gain among at most 20 sprites, each of which flies a curve of its own and reports its
 * worth through Arrived. The count in _flying ties them together: Fly is over when it is back at
 * 0.
 */
#include "worldmap/cards/SoulFragmentFlight.h"

#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(SoulFragmentFlight, Component, _fragment);

Running SoulFragmentFlight::Fly(Vec2 from, Vec2 to, int gained)
{
    return StartRoutine(Coroutine_Fly(from, to, gained));
}

Routine SoulFragmentFlight::Coroutine_Fly(Vec2 from, Vec2 to, int gained)
{
    constexpr int Most = 20;
    constexpr float Seconds = 0.9f, Height = 0.9f, Scatter = 0.5f; // units
    Random& random = Looks::Random();
    // With nothing gained no sprite starts, and the division by count below isn't reached.
    const int count = std::min(gained, Most);
    for (int i = 0; i < count; ++i)
    {
        const Vec2 aside = {random.Range(-Scatter, Scatter), random.Range(-Scatter, Scatter)};
        const Vec2 over =
            Lerp(from, to, 0.5f) + aside + Vec2{0, Height * random.Range(0.85f, 1.15f)};
        // Counted here, before its delay, so the wait below can't end too early.
        ++_flying;
        // Of 47, twenty sprites carry 2 each, and the first seven 1 more: 7 × 3 + 13 × 2 = 47.
        StartRoutine(Coroutine_FlyOne({from, over, to, random.Range(0.f, 0.25f),
                                       Seconds + random.Range(-0.08f, 0.08f),
                                       gained / count + (i < gained % count)}));
    }
    co_await Until([this] { return _flying == 0; });
}

Routine SoulFragmentFlight::Coroutine_FlyOne(Way way)
{
    co_await RealSeconds(way.Delay);
    Sprite& fragment = *Template::Copy(*_fragment, GetObject());
    fragment.GetObject().SetActive(true);
    for (Passage passed(Time::Real, way.Seconds); passed.GoesOn(); co_await NextFrame())
    {
        const float share = EaseInOut(passed);
        fragment.GetTransform().SetPosition(
            Lerp(Lerp(way.From, way.Over, share), Lerp(way.Over, way.To, share), share));
        fragment.SetScale(0.7f + 0.3f * share);
    }
    fragment.GetObject().Destroy();
    --_flying;
    Arrived.Raise(way.Worth);
}
