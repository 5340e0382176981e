/*
 * Moves an object on a straight line between two local positions, at the pace of the curve.
 */
#include "ui/framework/animators/SimpleAnimator_Position.h"

#include "engine/scene/Template.h"

COMPONENT(SimpleAnimator_Position);

void SimpleAnimator_Position::Describe(Fields& field)
{
    // The base adds its own fields first, such as the duration and the play mode.
    SimpleAnimator::Describe(field);
    field("targetTransform", &SimpleAnimator_Position::_targetTransform);
    field("valueType", &SimpleAnimator_Position::_valueType);
    field.Length("startPosition", &SimpleAnimator_Position::_startPosition);
    field.Length("endPosition", &SimpleAnimator_Position::_endPosition);
    field.Length("positionOffset", &SimpleAnimator_Position::_positionOffset);
}

void SimpleAnimator_Position::Awake()
{
    if (!_targetTransform || _valueType == ValueType::Absolute)
        return;
    // Relative: these replace the template's two positions. Standing at (1, 2) with an offset of
    // (0, 3), it runs to (1, 5).
    _startPosition = _targetTransform->GetTransform().LocalPosition();
    _endPosition = _startPosition + _positionOffset;
}

void SimpleAnimator_Position::UpdateProgress()
{
    if (_targetTransform)
        _targetTransform->GetTransform().SetLocalPosition(
            Lerp(_startPosition, _endPosition, std::clamp(TweenProgress(), 0.f, 1.f)));
}
