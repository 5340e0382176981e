// A single picture with a little physics of its own: debris that is thrown up, falls, slides and
// lies there, or a flash that only stands for a moment.
#pragma once

#include "engine/core/Ref.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"

#include <array>

class Collection;
class Component;
struct AnimationClip;
struct SpriteFrame;

struct SpriteParticle
{
    static constexpr int OrderOnFloor = 9, OrderInAir = 11;

    const SpriteFrame* Frame = nullptr;
    Vec2 Position;
    float Rotation = 0; // degrees
    float Scale = 1;
    Vec2 Stretch = {1, 1}; // on top of its scale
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

    Vec2 Force; // pulls it in every second

    float FadeTime = 0, FadeDuration = 0; // since it was made; 0: it doesn't fade
    float AppearTime = 0;

    // Changes of its scale, one after the other, in seconds since it was made.
    struct Growth
    {
        float Time = 0, Duration = 0, Scale = 1;
    };
    std::array<Growth, 3> Growths;

    // A clip in place of a picture; it ends with it, unless that repeats.
    void Play(const AnimationClip& clip, Collection& collection, float rate = 0);
    float Rate = 0; // frames a second

    bool IsRealTime = false;      // goes on in a pause
    Ref<const Component> Carrier; // with whom it moves
    Vec2 Seat;                    // where, seen from him
    bool EndsWithCarrier = false;

    // False when its time is over.
    bool Advance(float seconds);
    float ShownScale() const;

private:
    bool ShowFrame(float seconds);
    void Grow(float seconds);
    void Fade();
    void Move(float seconds);
    void Fall(float seconds);

    const AnimationClip* _clip = nullptr;
    Collection* _collection = nullptr;
    float _playedFrames = 0;
    float _aliveTime = 0, _fullAlpha = -1;
    bool _isOnHoleTile = false, _isCarried = false;
};

// Where a wall stands, what flies is put back before its face and loses half of its speed. Whatever
// is no field has no walls.
void BounceOffWalls(Vec2& place, Vec2& velocity);
