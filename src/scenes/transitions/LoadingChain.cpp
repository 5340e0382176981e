/*
 * Init sets the two ends and a random travel time, and Update then moves the hook along a sine
 * while the links stretch between start and hook. When the time is up, Land plays the impact once
 * and Update does nothing more.
 */
#include "scenes/transitions/LoadingChain.h"

#include "battle/effects/EffectManager.h"
#include "data/options/OptionManager.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/TiledSprite.h"

COMPONENT(LoadingChain, Component, _chainHook, _chainTile);

void LoadingChain::Init(Vec2 start, Vec2 target)
{
    _start = start;
    _target = target;
    _travelTime = Looks::Random().Range(0.2f, 0.35f);
    OptionManager::PlaySFXTitle("harpoon_fire", 0.1f, Looks::Random().Range(0.7f, 1.6f));
    // Places hook and links at once, so that they aren't seen where the template has them.
    Update();
}

void LoadingChain::Update()
{
    if (_hasLanded)
        return;
    // It reaches the target before its time is over, and recoils a little.
    constexpr float Swing = 0.7f * 3.1415927f, LinkWidth = 6.7f; // base pixels, of one
    // The cap lets the last step end exactly at the travel time, however long the frame was.
    _timer = std::min(_timer + Time::Real.Delta, _travelTime);
    // The sine is at its peak of 1 after 0.5 / 0.7, about 71 percent, of the time, and ends at
    // sin(126 degrees), about 0.81. On a way of 10 units the hook touches the target and comes to
    // rest at 8.1.
    const Vec2 hook = Lerp(_start, _target, std::sin(_timer / _travelTime * Swing));
    const Vec2 way = hook - _start;
    const float angle = std::atan2(_target.Y - _start.Y, _target.X - _start.X) * 57.29578f;
    _chainHook->GetTransform().SetPosition(hook);
    _chainHook->GetTransform().SetLocalRotation(angle + 90);
    // The links are centred halfway, so a length equal to the way reaches from start to hook. It
    // is divided by the tile's own scale, which would otherwise stretch it a second time.
    _chainTile->GetTransform().SetPosition((_start + hook) * 0.5f);
    _chainTile->GetTransform().SetLocalRotation(angle - 90);
    _chainTile->SetSize(
        {LinkWidth, way.Length() * PixelsPerUnit / _chainTile->GetTransform().LocalScale().Y});
    if (_timer >= _travelTime)
        Land();
}

void LoadingChain::Land()
{
    _hasLanded = true;
    OptionManager::PlaySFXTitle("hit9", 0.1f, Looks::Random().Range(0.7f, 1.6f));
    const Vec2 hook = _chainHook->GetTransform().Position();
    // The dust flies back the way the chain came, from where the hook rests after its recoil.
    EffectManager::SpawnUIImpactDust(hook,
                                     {.Count = 6, .Direction = _start - _target, .Angle = 90});
    EffectManager::SpawnUIWoodFragments(hook, {.Count = 2, .Speed = 4}, true);
}
