// Grows or shrinks something; a curve that swings too far shows.
#pragma once

#include "ui/framework/animators/SimpleAnimator.h"

class SimpleAnimator_Scale : public SimpleAnimator
{
public:
    static void Describe(Fields& field);

protected:
    void UpdateProgress() override;

private:
    Ref<Object> _targetTransform;
    float _startScale = 1, _endScale = 1;
};
