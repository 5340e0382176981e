/*
 * Blends two colours along the curve, for a sprite, a line or both.
 */
#include "ui/framework/animators/SimpleAnimator_Color.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Line.h"
#include "engine/sprites/Sprite.h"

COMPONENT(SimpleAnimator_Color, SimpleAnimator, _targetSprite, _targetLineRenderer, _startColor,
          _endColor);

void SimpleAnimator_Color::UpdateProgress()
{
    // Held to 0 and 1, since a curve that swings beyond them would leave the two colours.
    const Color color = Lerp(_startColor, _endColor, std::clamp(TweenProgress(), 0.f, 1.f));
    if (_targetSprite)
        _targetSprite->SetColor(color);
    if (_targetLineRenderer)
        _targetLineRenderer->SetColor(color);
}
