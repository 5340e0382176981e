/*
 * Shows the owner's share of hit points as the width of a bar. Update compares the share with the
 * last one; a change resizes the bar and restarts its time on show, and both parts then fade
 * towards being seen or hidden.
 */
#include "battle/scenery/ObjectHPBar.h"

#include "battle/grid/HittableObject.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SlicedSprite.h"

COMPONENT(ObjectHPBar, Component, _background, _bar, _showTime);

static constexpr float FadeTime = 0.1f; // seconds of real time

void ObjectHPBar::Start()
{
    _owner = GetObject().GetInParents<HittableObject>();
    // Taken before the first resize, as later widths are shares of it.
    _width = _bar->Size().X;
    for (SlicedSprite* part : {_background.Get(), _bar.Get()})
        part->SetEnabled(false);
}

void ObjectHPBar::Show() { _timeLeft = _showTime; }

void ObjectHPBar::Update()
{
    // Without an owner or a maximum the share is 0, which hides the bar.
    const float value =
        _owner && _owner->MaxHP() > 0 ? std::clamp(_owner->HP() / _owner->MaxHP(), 0.f, 1.f) : 0;
    if (value != _value)
    {
        _value = value;
        _bar->SetSize({_width * value, _bar->Size().Y});
        Show();
    }
    const bool isWanted =
        _value > 0 && (_alwaysShow || _timeLeft > 0 || Input::IsHeld(KeyCode::LeftAlt));
    _timeLeft -= Time::Game.Delta;
    // A frame of 0.02 seconds changes the alpha by 0.2.
    const float step = Time::Real.Delta / FadeTime;
    const float alpha = std::clamp(_alpha + (isWanted ? step : -step), 0.f, 1.f);
    if (alpha == _alpha)
        return;
    _alpha = alpha;
    for (SlicedSprite* part : {_background.Get(), _bar.Get()})
    {
        part->SetEnabled(alpha > 0);
        part->SetAlpha(alpha);
    }
}
