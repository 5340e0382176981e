/*
 * Each frame gives the neighbouring light the colour that its elapsed game time has reached.
 */
#include "battle/attic/FieldLightColorAnimator.h"

#include "battle/lighting/FieldLight.h"
#include "engine/scene/Template.h"

COMPONENT(FieldLightColorAnimator, Component, _color, _duration, _loop);

void FieldLightColorAnimator::Update()
{
    auto* light = GetObject().GetComponent<FieldLight>();
    _time += Time::Game.Delta;
    // At a duration of 2, 2.5 becomes 0.5 in a loop, otherwise 2.
    if (_time > _duration)
        _time = _loop ? std::fmod(_time, _duration) : _duration;
    if (light)
        light->SetColor(_color.At(_duration > 0 ? _time / _duration : 1));
    if (!light || (!_loop && _time >= _duration))
        SetEnabled(false);
}
