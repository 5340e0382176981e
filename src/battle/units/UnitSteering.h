// How a creature comes from here to there: it turns by and by, keeps apart from others, and goes
// along walls.
#pragma once

#include "engine/core/Vector.h"

class Unit;

class UnitSteering
{
public:
    float Steering = 2.5f, LongestSteering = 4; // as authored

    // Where a step in this direction ends.
    Vec2 Step(const Unit& walker, Vec2 from, Vec2 direction, float seconds);
    void Stop() { _velocity = {}; }
    Vec2 Velocity() const { return _velocity; } // units a second

    void JoinCrowd(const Unit& walker, Vec2 place); // in every step in which it can be pushed
    void LeaveCrowd() { _slot = -1; }

private:
    Vec2 _velocity;
    int _slot = -1;
};
