// A thin beam that wavers between two places. It swells, fades, and is gone.
#pragma once

#include "engine/scene/Component.h"

class Line;

class BezierBeam : public Component
{
public:
    static void Describe(Fields& field);
    void Init(Vec2 end); // it begins where it stands

protected:
    void Update() override;

private:
    Ref<Line> _line;
    float _appearTime = 0.1f, _disappearTime = 0.2f; // seconds
    float _initialWidth = 0.7f;                      // a share
    Vec2 _way;
    float _time = 0;
};
