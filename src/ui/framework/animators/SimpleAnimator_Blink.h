// Shows one colour for half of the way, and the other one for the rest.
#pragma once

#include "engine/core/Color.h"
#include "ui/framework/animators/SimpleAnimator.h"

class Sprite;

class SimpleAnimator_Blink : public SimpleAnimator
{
public:
    static void Describe(Fields& field);

protected:
    void UpdateProgress() override;

private:
    Ref<Sprite> _targetSprite;
    Color _startColor, _endColor;
};
