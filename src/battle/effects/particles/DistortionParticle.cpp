#include "battle/effects/particles/DistortionParticle.h"

#include "engine/core/Ease.h"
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
    for (float time = 0; time < duration; time += Time::Game.Delta)
    {
        const float sine = EaseOut(time / duration);
        _shockwaveSprite->SetScale(Lerp(initialScale, finalScale, sine * sine));
        _shockwaveSprite->GetLook().Set("_BumpAmt", (1 - sine * sine) * initialDistortion);
        co_await NextFrame();
    }
    GetObject().Destroy();
}
