/*
 * Gives a short-lived light its place, size and colour over time, by steering the FieldLight it
 * refers to. Flash starts the clock, Update moves it on and Show turns it into scale and colour;
 * without Flash, _duration stays 0 and Update leaves the light alone.
 */
#include "battle/lighting/DynamicFieldLight.h"

#include "engine/scene/Template.h"

COMPONENT(DynamicFieldLight, Component, _fieldLight);

void DynamicFieldLight::Init(Vec2 place, float radius)
{
    GetTransform().SetPosition(place);
    _fieldLight->SetRadius(radius);
}

void DynamicFieldLight::Init(Vec2 place, float radius, const Glow& glow)
{
    Init(place, radius);
    _fieldLight->SetAdditive(glow.Additive, glow.Intensity, glow.Layer);
    _fieldLight->SetVisibleOnAbyss(glow.VisibleOnAbyss);
}

void DynamicFieldLight::Flash(float duration, float appearDuration, float disappearDuration)
{
    _timer = 0;
    _duration = duration;
    _appearDuration = appearDuration;
    _disappearDuration = disappearDuration;
    Show();
}

void DynamicFieldLight::Update()
{
    if (_duration <= 0)
        return;
    _timer += Time::Game.Delta;
    if (_timer > _duration)
        GetObject().Destroy();
    else
        Show();
}

// From a faint orange to white, and away through red.
void DynamicFieldLight::Show()
{
    const auto cubed = [](float value) { return value * value * value; };
    // Neither time may divide by zero: without an appear time the rise is skipped, and without a
    // disappear time the fade begins only past the end, when Update has destroyed the object.
    const float fading = _duration - _disappearDuration;
    if (_timer >= _appearDuration && _timer > fading)
    {
        // With a duration of 1 and a disappear time of 0.5, at 0.75 half of the fade is left;
        // cubed that is 0.125, so the scale is about 0.87.
        const float left = cubed(std::min((_duration - _timer) / _disappearDuration, 1.f));
        _fieldLight->SetLightScale(0.85f + 0.15f * left);
        _fieldLight->SetLightColor({1, left, left, left});
        return;
    }
    const float risen = _timer < _appearDuration ? 1 - cubed(1 - _timer / _appearDuration) : 1;
    _fieldLight->SetLightScale(0.65f + 0.35f * risen);
    _fieldLight->SetLightColor({1, 0.7f + 0.3f * risen, risen, risen});
}
