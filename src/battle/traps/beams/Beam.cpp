/*
 * Shows a ray from its warning to its end and hurts nobody itself. Init lays it along the
 * direction and starts a routine, which changes the width through SetWidth and destroys the object
 * after about 1.16 seconds.
 */
#include "battle/traps/beams/Beam.h"

#include "battle/effects/EffectManager.h"
#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/TiledSprite.h"

COMPONENT(Beam, Component, _core, _coil);

void Beam::Init(Vec2 direction)
{
    constexpr float PixelsPerUnit = 100, Width = 32;
    EffectManager::SpawnPortalVortex(Position());
    // The sprites are drawn upright: a direction of 90 degrees needs no turn, one of 0 needs -90.
    GetTransform().SetRotation(direction.Angle() - 90);
    for (TiledSprite* layer : {_core.Get(), _coil.Get()})
        layer->SetSize({Width, Length * PixelsPerUnit});
    StartRoutine(Coroutine_Strike());
}

void Beam::SetWidth(float share)
{
    constexpr float Thin = 0.1f, Full = 2;
    for (TiledSprite* layer : {_core.Get(), _coil.Get()})
        layer->SetScale({Lerp(Thin, Full, share), 1});
}

Routine Beam::Coroutine_Strike()
{
    constexpr float OpeningTime = 0.06f, FullTime = 0.2f, ClosingTime = 0.3f; // seconds
    SetWidth(0);
    // The opening is taken off the wait, 0.66 - 0.06 = 0.6 seconds, so the ray is at its full
    // width when the warning is over.
    co_await GameSeconds(Warning - OpeningTime);
    Sound::Play("zap", 1, 0.6f);
    EffectManager::ShakeCamera(0.05f, 0.1f);
    for (float time = 0; time < OpeningTime; co_await NextFrame())
        SetWidth(EaseOut((time += Time::Game.Delta) / OpeningTime));
    co_await GameSeconds(FullTime);
    for (float time = 0; time < ClosingTime; co_await NextFrame())
        SetWidth(1 - EaseOut((time += Time::Game.Delta) / ClosingTime));
    GetObject().Destroy();
}
