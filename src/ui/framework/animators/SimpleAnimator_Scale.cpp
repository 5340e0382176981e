#include "ui/framework/animators/SimpleAnimator_Scale.h"

#include "engine/scene/Template.h"

COMPONENT(SimpleAnimator_Scale);

void SimpleAnimator_Scale::Describe(Fields& field)
{
    SimpleAnimator::Describe(field);
    field("targetTransform", &SimpleAnimator_Scale::_targetTransform);
    field("startScale", &SimpleAnimator_Scale::_startScale);
    field("endScale", &SimpleAnimator_Scale::_endScale);
}

void SimpleAnimator_Scale::UpdateProgress()
{
    const float scale = Lerp(_startScale, _endScale, TweenProgress());
    if (_targetTransform)
        _targetTransform->GetTransform().SetLocalScale({scale, scale});
}
