/*
 * Moves the colour of the FieldLight on its own object along _color in game time, over and over or
 * once, and then switches itself off.
 */
#include "battle/lighting/FieldLightColorAnimator.h"

#include "battle/lighting/FieldLight.h"
#include "engine/scene/Template.h"

COMPONENT(FieldLightColorAnimator);

void FieldLightColorAnimator::Describe(Fields& field)
{
    field("color", &FieldLightColorAnimator::_color);
    field("duration", &FieldLightColorAnimator::_duration);
    field("loop", &FieldLightColorAnimator::_loop);
}

void FieldLightColorAnimator::Update()
{
    auto* light = GetObject().GetComponent<FieldLight>();
    _time += Time::Game.Delta;
    if (_time > _duration)
        _time = _loop ? std::fmod(_time, _duration) : _duration;
    // The time was held at _duration, so a single run shows its last colour before it stops; a
    // duration of 0 goes straight there.
    if (light)
        light->SetColor(_color.At(_duration > 0 ? _time / _duration : 1));
    if (!light || (!_loop && _time >= _duration))
        SetEnabled(false);
}
