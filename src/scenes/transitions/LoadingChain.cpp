#include "scenes/transitions/LoadingChain.h"

#include "engine/audio/Sound.h"
#include "engine/core/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/TiledSprite.h"
#include "engine/sprites/particles/ParticleSystem.h"

COMPONENT(LoadingChain, Component, _chainHook, _chainTile, _dust);

void LoadingChain::Init(Vec2 start, Vec2 target)
{
    _start = start;
    _target = target;
    _travelTime = Looks::Random().Range(0.2f, 0.35f);
    Sound::PlayThroughMute("harpoon_fire", 0.1f, Looks::Random().Range(0.7f, 1.6f));
    Update();
}

void LoadingChain::Update()
{
    if (_hasLanded)
        return;
    // It reaches the target before its time is over, and recoils a little.
    constexpr float Swing = 0.7f * 3.1415927f, LinkWidth = 6.7f; // base pixels, of one
    _timer = std::min(_timer + Time::Real.Delta, _travelTime);
    const Vec2 hook = Lerp(_start, _target, std::sin(_timer / _travelTime * Swing));
    const Vec2 way = hook - _start;
    const float angle = std::atan2(_target.Y - _start.Y, _target.X - _start.X) * 57.29578f;
    _chainHook->GetTransform().SetPosition(hook);
    _chainHook->GetTransform().SetLocalRotation(angle + 90);
    _chainTile->GetTransform().SetPosition((_start + hook) * 0.5f);
    _chainTile->GetTransform().SetLocalRotation(angle - 90);
    _chainTile->SetSize(
        {LinkWidth, way.Length() * PixelsPerUnit / _chainTile->GetTransform().LocalScale().Y});
    if (_timer >= _travelTime)
        Land();
}

void LoadingChain::Land()
{
    constexpr int Dust = 12;
    _hasLanded = true;
    Sound::PlayThroughMute("hit9", 0.1f, Looks::Random().Range(0.7f, 1.6f));
    _dust->GetTransform().SetPosition(_chainHook->GetTransform().Position());
    _dust->Emit(Dust);
}
