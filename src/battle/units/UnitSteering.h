// How a creature comes from here to there: it turns by and by, keeps apart from others and from
// walls, and goes round those who fight.
#pragma once

#include "engine/math/Vector.h"

class Fields;
class Unit;

class UnitSteering
{
public:
    static void Describe(Fields& field);

    // Where a step in this direction ends.
    Vec2 Step(const Unit& walker, Vec2 from, Vec2 direction, float seconds);
    void Sharpen(float factor) { _factor *= factor, _mostForce *= factor; } // it turns faster
    void Stop() { _velocity = {}; }
    void SetVelocity(Vec2 velocity) { _velocity = velocity; }
    Vec2 Velocity() const { return _velocity; } // at which it heads on, units a second
    Vec2 Progress() const { return _progress; } // what walls have left of that in the last step
    Vec2 SmoothFront();                         // to which it turns while it walks

    void JoinCrowd(Vec2 place); // in every step in which it can be pushed
    void LeaveCrowd() { _slot = -1; }

private:
    Vec2 PassFighters(Vec2 place) const;

    float _factor = 2.5f, _mostForce = 4; // as authored: how fast it turns

    Vec2 _velocity, _progress, _front, _wallForce;
    bool _isWallForceDue = true; // in every other step
    int _slot = -1;
};
