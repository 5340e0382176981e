/*
 * Drives the alpha of a sprite in real time: Fade sets up a timed change, LateUpdate carries it
 * out and afterwards lets a visible sprite pulse.
 */
#include "battle/effects/texts/UIEffect.h"

#include "engine/core/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(UIEffect);

void UIEffect::Describe(Fields& field) { field("sprite", &UIEffect::_sprite); }

void UIEffect::Fade(float targetAlpha, float duration)
{
    _from = targetAlpha == 1 ? 0 : _sprite->GetColor().A;
    _to = targetAlpha;
    _fadeTime = 0;
    // Never 0, since LateUpdate divides by it and takes 0 to mean that no fade is running.
    _fadeDuration = std::max(duration, 0.01f);
}

void UIEffect::LateUpdate()
{
    float alpha = _to;
    if (_fadeDuration > 0)
    {
        _fadeTime += Time::Real.Delta;
        const float share = std::min(_fadeTime / _fadeDuration, 1.f);
        alpha = Lerp(_from, _to, EaseOut(share));
        if (share >= 1)
            _fadeDuration = 0;
    }
    else if (_to > 0)
    {
        _glowTime += Time::Real.Delta;
        // Swings between 0.6 and 1.
        alpha = 0.8f + 0.2f * std::sin(4 * _glowTime);
    }
    _sprite->SetColor({1, 1, 1, alpha});
}
