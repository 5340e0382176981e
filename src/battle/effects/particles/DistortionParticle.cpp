/*
 * Runs one coroutine on game time that widens a sprite while its distortion fades to zero, then
 * destroys the object.
 */
#include "battle/effects/particles/DistortionParticle.h"

#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(DistortionParticle, Component, _shockwaveSprite);

void DistortionParticle::Init(float initialDistortion, float initialScale, float finalScale,
                              float duration, int order)
{
    _shockwaveSprite->SetOrder(order);
    StartRoutine(Coroutine_Shockwave(initialDistortion, initialScale, finalScale, duration));
}

Routine DistortionParticle::Coroutine_Shockwave(float initialDistortion, float initialScale,
                                                float finalScale, float duration)
{
    for (Passage way(Time::Game, duration); way.GoesOn(); co_await NextFrame())
    {
        // Scale and distortion share one squared curve and so stay in step: at sine 0.5 the ring
        // is a quarter of the way to its final scale and keeps three quarters of its distortion.
        const float sine = EaseOut(way);
        _shockwaveSprite->SetScale(Lerp(initialScale, finalScale, sine * sine));
        _shockwaveSprite->GetLook().Set("_BumpAmt", (1 - sine * sine) * initialDistortion);
    }
    GetObject().Destroy();
}
