/*
 * Scales an object alike in width and height; the curve isn't clamped here, so it may swing beyond
 * the ends.
 */
#include "ui/framework/animators/SimpleAnimator_Scale.h"

#include "engine/scene/Template.h"

COMPONENT(SimpleAnimator_Scale, SimpleAnimator, _targetTransform, _startScale, _endScale);

void SimpleAnimator_Scale::UpdateProgress()
{
    const float scale = Lerp(_startScale, _endScale, TweenProgress());
    if (_targetTransform)
        _targetTransform->GetTransform().SetLocalScale({scale, scale});
}
