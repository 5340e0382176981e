// Walks its route and does nothing else: what is left of a creature when one only looks at how a
// crowd moves.
#pragma once

#include "battle/grid/VisualObject.h"

class CrowdWalker : public VisualObject
{
public:
    static void Describe(Fields& field);
    void Init(int routeIndex, bool isFlying, float speed);

    int RouteIndex() const { return _routeIndex; }
    bool IsFlying() const { return _isFlying; }
    Vec2 Velocity() const { return _velocity; }

protected:
    void Update() override;

private:
    Vec2 TargetPoint() const;
    void Face();

    float _steering = 2.5f, _longestSteering = 4; // as creatures steer
    float _noticeTime = 0.3f; // seconds until it believes that its way has changed

    int _routeIndex = 0;
    bool _isFlying = false;
    float _speed = 0.5f; // units a second
    Vec2 _velocity;
    int _crowdSlot = -1;
};
