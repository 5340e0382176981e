// What a particle system is told by its template: how many particles come, and how they live.
#pragma once

#include "engine/core/Enum.h"
#include "engine/sprites/SerializedSprite.h"
#include "engine/sprites/particles/Curve.h"

// Each particle draws a value between the two. In files a number, or [least, most].
struct Spread
{
    float Least = 0, Most = 0;
    Spread() = default;
    Spread(float value) : Least(value), Most(value) {}
    Spread(float least, float most) : Least(least), Most(most) {}
};
inline void Rescale(Spread& spread, float factor)
{
    spread = {spread.Least * factor, spread.Most * factor};
}
void Read(const Json& json, Spread& spread, Reading& reading);
void Write(const Spread& spread, JsonWriter& json);

struct Emitter
{
    MEMBER_ENUM(Area, Point, Disc, Box);

    struct Burst
    {
        float Time = 0; // seconds since the start
        Spread Count = 10;
        static void Describe(Fields& field);
    };

    // When
    float Duration = 1; // seconds
    bool Loops = false;
    float Rate = 0; // particles a second
    std::vector<Burst> Bursts;
    int Most = 1000; // living at once; more are not made

    // Where, and which way
    Area Shape = Area::Point;
    Vec2 ShapeSize = {1, 1};      // units; a disc's width and height
    float Direction = 90;         // degrees from the right
    float SpreadAngle = 360;      // degrees, evenly about the direction
    bool MovesWithObject = false; // else they stay in the world where they were made
    bool IsInRealTime = false;

    // What each begins with
    Spread Lifetime = 1;                   // seconds
    Spread Speed = 1;                      // units a second
    Spread Size = 1;                       // a factor on the picture's own
    Spread Rotation = 0;                   // degrees
    Spread Spin = 0;                       // degrees a second
    Gradient Colors = Color{};             // one of them by chance
    std::vector<SerializedSprite> Sprites; // one of them by its seed; none: a white pixel

    // What becomes of it
    Vec2 Gravity;           // units / second²
    float Drag = 0;         // share of the speed lost in a second
    Curve SizeOverLife = 1; // factors, from 0 to 1 of its life
    Gradient ColorOverLife = Color{};
    bool PointsAhead = false; // turned to where it flies
    float Stretch = 0;        // with PointsAhead: longer by so much for each unit a second

    static void Describe(Fields& field);
};
