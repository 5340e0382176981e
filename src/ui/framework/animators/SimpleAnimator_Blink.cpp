/*
 * Gives a sprite the first colour while the curve is below one half and the second from there on,
 * without blending.
 */
#include "ui/framework/animators/SimpleAnimator_Blink.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(SimpleAnimator_Blink, SimpleAnimator, _targetSprite, _startColor, _endColor);

void SimpleAnimator_Blink::UpdateProgress()
{
    if (_targetSprite)
        _targetSprite->SetColor(TweenProgress() < 0.5f ? _startColor : _endColor);
}
