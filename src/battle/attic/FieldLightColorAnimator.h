// Lets the light beside it run through colours, once or again and again.
#pragma once

#include "engine/scene/Component.h"
#include "engine/sprites/particles/Curve.h"

class FieldLightColorAnimator : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Update() override;

private:
    Gradient _color = Color{}; // over its duration, 0 ... 1
    float _duration = 1;       // seconds
    bool _loop = false;
    float _time = 0;
};
