/*
 * Dims or shrinks a small light as it nears the rim of its parent field light or as its time runs
 * out. Taking a parent registers the particle there and starts its life anew; updates then lower
 * its alpha, its size or both.
 */
#include "battle/lighting/FieldLightParticle.h"

#include "battle/lighting/FieldLight.h"
#include "engine/scene/Template.h"

COMPONENT(FieldLightParticle, Component, _scale, _disappearEffect, _disappearStartTime,
          _disappearDuration);

static constexpr float FullRadius = 0.4f; // units
static constexpr float InnerShare = 0.8f; // of its parent's radius: farther out, it fades

float FieldLightParticle::LightRadius() const { return FullRadius * _scale * _size; }

void FieldLightParticle::SetParentFieldLight(FieldLight& parent)
{
    _parent = &parent;
    _isAttached = parent.AddLightParticle(*this);
    _lifeTime = 0;
    _alpha = _size = 1;
}

void FieldLightParticle::OnDisable()
{
    if (_parent)
        _parent->RemoveLightParticle(*this);
    _parent = nullptr;
    _isAttached = false;
}

void FieldLightParticle::Update()
{
    if (!_parent)
        return;
    const float radius = _parent->Radius(), inner = radius * InnerShare;
    const float distance = Distance(Position(), _parent->Position());
    DisappearEffectType effect = _disappearEffect;
    // With no effect set, the clock runs only beyond the inner share: a particle that turns back
    // stops aging but keeps what it has lost.
    if (effect == DisappearEffectType::None && distance <= inner)
        return;
    if (effect == DisappearEffectType::None)
        effect = DisappearEffectType::Fade;

    _lifeTime += Time::Game.Delta;
    if (_lifeTime < _disappearStartTime)
        return;
    // Place and time multiply: with a radius of 2, a distance of 1.8 leaves half, and half the
    // duration gone leaves 0.25.
    const float left =
        (1 - std::clamp((distance - inner) / (radius - inner), 0.f, 1.f)) *
        (1 - std::clamp((_lifeTime - _disappearStartTime) / _disappearDuration, 0.f, 1.f));
    if (effect != DisappearEffectType::Shrink)
        _alpha = left;
    if (effect != DisappearEffectType::Fade)
        _size = left;
}
