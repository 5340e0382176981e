// A small round of light that something flying carries through the light of another: the flames of
// one machine share one light.
#pragma once

#include "engine/core/Enum.h"
#include "engine/scene/Component.h"

class FieldLight;

class FieldLightParticle : public Component
{
public:
    MEMBER_ENUM(DisappearEffectType, None, Shrink, Fade, ShrinkAndFade);

    void Init(FieldLight& parent) { SetParentFieldLight(parent); }
    void SetParentFieldLight(FieldLight& parent);

    float Alpha() const { return _isAttached ? _alpha : 0; }
    float LightRadius() const; // units

    static void Describe(Fields& field);

protected:
    void Update() override;
    void OnDisable() override;

private:
    float _scale = 1;
    DisappearEffectType _disappearEffect = DisappearEffectType::None;
    float _disappearStartTime = 0.4f, _disappearDuration = 0.1f; // seconds

    Ref<FieldLight> _parent;
    bool _isAttached = false;
    float _lifeTime = 0, _alpha = 1, _size = 1;
};
