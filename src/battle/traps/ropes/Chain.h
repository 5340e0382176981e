// A chain between a fixed end and a head that moves: it hangs, is pulled taut, shakes, and comes
// back when it is called.
#pragma once

#include "engine/scene/Component.h"

class Line;

class Chain : public Component
{
public:
    static void Describe(Fields& field);

    void SetStartPosition(Vec2 place) { _start = place; } // of the fixed end
    void SetHead(Vec2 place) { _head = place; }
    void ApplyRandomForceToChains(float magnitude); // units
    void ReturnToOrigin();                          // it can't be stopped any more
    bool IsRetracted() const;
    void SetAlpha(float alpha);

protected:
    void Start() override;
    void Update() override;

private:
    void ApplyConstraint(float seconds);
    void Simulate(float seconds);
    std::vector<Vec2> Curve() const;

    int _linkCount = 8;
    float _linkLength = 0.06f; // units
    float _stiffness = 0.5f;   // share of a link's error that each end mends in a step
    Ref<Line> _line;

    Vec2 _start, _head;
    std::vector<Vec2> _points, _before; // the first is the head
    float _damping = 0.95f;
    bool _isReturning = false;
};
