// A single picture with a little physics of its own: debris that is thrown up, falls, slides and
// lies there, or a flash that only stands for a moment.
#pragma once

#include "engine/core/Color.h"
#include "engine/core/Vector.h"

struct SpriteFrame;

struct SpriteParticle
{
    static constexpr int OrderOnFloor = 9, OrderInAir = 11;

    const SpriteFrame* Frame = nullptr;
    Vec2 Position;
    float Rotation = 0; // degrees
    float Scale = 1;
    Color Tint;
    int Order = OrderOnFloor;
    bool IsLit = false; // by the lights of the field; else as bright as it was painted
    float LifeTime = 1; // seconds

    // The field is seen from above. What is high up looks larger, what sinks into a hole smaller.
    float Height = 0;
    float VelocityV = 0, Gravity = 0; // of its height; without gravity it only moves on the ground
    Vec2 VelocityH;
    float Drag = 0;          // lost speed in a second
    float RotationSpeed = 0; // half of the degrees a second; pieces turn one way only
    bool ShouldSlideOnFloor = false, ShouldCollideWithWall = true;

    float FadeTime = 0, FadeDuration = 0; // since it was made; 0: it doesn't fade

    // False when its time is over.
    bool Advance(float seconds);
    float ShownScale() const;

private:
    void Move(float seconds);
    void Fall(float seconds);

    float _aliveTime = 0, _fullAlpha = -1;
    bool _isOnHoleTile = false;
};

// Where a wall stands, what flies is put back before its face and loses half of its speed. Whatever
// is no field has no walls.
void BounceOffWalls(Vec2& place, Vec2& velocity);
