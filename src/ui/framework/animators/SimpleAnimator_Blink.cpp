#include "ui/framework/animators/SimpleAnimator_Blink.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(SimpleAnimator_Blink);

void SimpleAnimator_Blink::Describe(Fields& field)
{
    SimpleAnimator::Describe(field);
    field("targetSprite", &SimpleAnimator_Blink::_targetSprite);
    field("startColor", &SimpleAnimator_Blink::_startColor);
    field("endColor", &SimpleAnimator_Blink::_endColor);
}

void SimpleAnimator_Blink::UpdateProgress()
{
    if (_targetSprite)
        _targetSprite->SetColor(TweenProgress() < 0.5f ? _startColor : _endColor);
}
