// Moves something. It stops at its ends, whatever the curve does.
#pragma once

#include "ui/framework/animators/SimpleAnimator.h"

class SimpleAnimator_Position : public SimpleAnimator
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void UpdateProgress() override;

private:
    Ref<Object> _targetTransform;
    ValueType _valueType = ValueType::Absolute;
    Vec2 _startPosition, _endPosition; // units
    Vec2 _positionOffset;              // from where it stands, if relative
};
