// From one colour to the other, of a sprite or a line.
#pragma once

#include "engine/core/Color.h"
#include "ui/framework/animators/SimpleAnimator.h"

class Line;
class Sprite;

class SimpleAnimator_Color : public SimpleAnimator
{
public:
    static void Describe(Fields& field);

protected:
    void UpdateProgress() override;

private:
    Ref<Sprite> _targetSprite;
    Ref<Line> _targetLineRenderer;
    Color _startColor, _endColor;
};
