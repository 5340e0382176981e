#include "ui/framework/animators/SimpleAnimator_Color.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Line.h"
#include "engine/sprites/Sprite.h"

COMPONENT(SimpleAnimator_Color);

void SimpleAnimator_Color::Describe(Fields& field)
{
    SimpleAnimator::Describe(field);
    field("targetSprite", &SimpleAnimator_Color::_targetSprite);
    field("targetLineRenderer", &SimpleAnimator_Color::_targetLineRenderer);
    field("startColor", &SimpleAnimator_Color::_startColor);
    field("endColor", &SimpleAnimator_Color::_endColor);
}

void SimpleAnimator_Color::UpdateProgress()
{
    const Color color = Lerp(_startColor, _endColor, std::clamp(TweenProgress(), 0.f, 1.f));
    if (_targetSprite)
        _targetSprite->SetColor(color);
    if (_targetLineRenderer)
        _targetLineRenderer->SetColor(color);
}
