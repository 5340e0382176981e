/*
 * Lets an object shrink from eight times its size into its place, throws up smoke, flash and sound
 * there, and then shakes the window. Landing and shaking take a tenth of a second each, in real
 * time, so a halted battle doesn't stop them.
 */
#include "ui/battle/panels/news/UIImpact.h"

#include "battle/effects/EffectManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Object.h"
#include "ui/battle/panels/results/ResultsPace.h"

Routine UIImpact::Coroutine_Land(Component& owner, Ref<Object> what, Ref<Object> window, Vec2 rest,
                                 UIImpact how)
{
    constexpr float Duration = 0.1f, StartScale = 8;
    Transform& place = what->GetTransform();
    what->SetActive(true);
    for (float time = 0; time < Duration; co_await NextFrame())
    {
        time += Time::Real.Delta;
        place.SetLocalScale(Lerp(StartScale, 1, ResultsPace::Ease(time, Duration)));
    }
    // The last frame seldom falls exactly on the end, so the final size is set outright.
    place.SetLocalScale(1);
    EffectManager::SpawnUISmoke(place.Position(),
                                {.Count = how.Puffs, .Speed = 0.7f, .Spread = how.PuffSpread}, 231,
                                how.PuffSize);
    EffectManager::SpawnUIFlasher(place.Position(), "UI/hud_nextwavebutton_flash", how.FlashSize,
                                  0.2f);
    Sound::Play("boulder_smash");
    co_await Coroutine_Shake(owner, window, rest, how.Shaking);
}

Routine UIImpact::Coroutine_Shake(Component&, Ref<Object> window, Vec2 rest, float size)
{
    constexpr double Duration = 0.1;
    Transform& place = window->GetTransform();
    // Each offset starts from `rest`, not from the present position, so the window can't wander
    // off.
    for (const double end = Time::Real.Now + Duration; Time::Real.Now < end; co_await NextFrame())
        place.SetLocalPosition(
            rest + Vec2{Looks::Random().Range(-size, size), Looks::Random().Range(-size, size)});
    // Without this the window would stay at its last random offset.
    place.SetLocalPosition(rest);
}
