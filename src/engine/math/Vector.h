// Points, sizes and rectangles in the plane.
#pragma once

#include <algorithm>
#include <cmath>

// Supplies the small values that geometry is reckoned with: Vec2 for points and ways, Rect made of
// two of them, and Cell for whole-numbered places. Operations answer new values, and just the
// compound assignments of Vec2 change their object. Angles are in degrees, counter-clockwise from
// the right. Comparisons are exact, without tolerance for rounding. Rect doesn't put its corners
// in order, so whoever builds one keeps Min below Max or gets an empty one.
struct Vec2
{
    float X = 0, Y = 0;

    constexpr Vec2 operator+(Vec2 other) const { return {X + other.X, Y + other.Y}; }
    constexpr Vec2 operator-(Vec2 other) const { return {X - other.X, Y - other.Y}; }
    constexpr Vec2 operator-() const { return {-X, -Y}; }
    constexpr Vec2 operator*(float factor) const { return {X * factor, Y * factor}; }
    constexpr Vec2 operator*(Vec2 factor) const { return {X * factor.X, Y * factor.Y}; }
    constexpr Vec2 operator/(float divisor) const { return {X / divisor, Y / divisor}; }
    constexpr Vec2& operator+=(Vec2 other) { return *this = *this + other; }
    constexpr Vec2& operator-=(Vec2 other) { return *this = *this - other; }
    constexpr Vec2& operator*=(float factor) { return *this = *this * factor; }
    constexpr bool operator==(const Vec2&) const = default;

    float Length() const { return std::sqrt(X * X + Y * Y); }
    constexpr float SquaredLength() const { return X * X + Y * Y; }
    Vec2 Normalized() const // of length 1; zero stays zero
    {
        float length = Length();
        // Dividing by a length near zero would blow rounding errors up into a direction.
        return length > 1e-5f ? *this / length : Vec2{};
    }
    // Compares squares, so a root is taken just when something must be shortened: {3, 4} limited
    // to 2.5 has 25 > 6.25 and becomes {1.5, 2}.
    Vec2 Limited(float longest) const
    {
        float squared = SquaredLength();
        return squared > longest * longest ? *this * (longest / std::sqrt(squared)) : *this;
    }
    Vec2 Turned(float degrees) const // counter-clockwise
    {
        float angle = degrees * 0.017453292f, sine = std::sin(angle), cosine = std::cos(angle);
        return {X * cosine - Y * sine, X * sine + Y * cosine};
    }
    // Between -180 and 180; a zero vector answers 0.
    float Angle() const { return std::atan2(Y, X) * 57.29578f; } // degrees from the right
};

constexpr Vec2 operator*(float factor, Vec2 vector) { return vector * factor; }
constexpr float Dot(Vec2 one, Vec2 other) { return one.X * other.X + one.Y * other.Y; }
// Positive where `other` lies counter-clockwise of `one`: {1, 0} and {0, 1} give 1. Parallel
// vectors give 0.
constexpr float Cross(Vec2 one, Vec2 other) { return one.X * other.Y - one.Y * other.X; }
inline float Distance(Vec2 one, Vec2 other) { return (one - other).Length(); }
constexpr Vec2 Lerp(Vec2 from, Vec2 to, float share) { return from + (to - from) * share; }
// The share isn't clamped: 1.5 goes half the way again beyond `to`.
constexpr float Lerp(float from, float to, float share) { return from + (to - from) * share; }

// An upright rectangle; empty where Min is not below Max.
struct Rect
{
    Vec2 Min, Max;

    static constexpr Rect Around(Vec2 centre, Vec2 size)
    {
        return {centre - size * 0.5f, centre + size * 0.5f};
    }
    constexpr Vec2 Size() const { return Max - Min; }
    constexpr Vec2 Centre() const { return (Min + Max) * 0.5f; }
    // Asked in the negative, so that a rectangle with NaN in it counts as empty too.
    constexpr bool IsEmpty() const { return !(Min.X < Max.X && Min.Y < Max.Y); }
    constexpr bool Contains(Vec2 point) const
    {
        // All edges belong to it, so a point on the border of two neighbours lies in both.
        return point.X >= Min.X && point.X <= Max.X && point.Y >= Min.Y && point.Y <= Max.Y;
    }
    constexpr bool Meets(const Rect& other) const
    {
        // Touching edges are enough, even where the common part is empty.
        return Min.X <= other.Max.X && other.Min.X <= Max.X && Min.Y <= other.Max.Y &&
               other.Min.Y <= Max.Y;
    }
    constexpr Rect Common(const Rect& other) const
    {
        // Where the two lie apart, Min ends up above Max, which IsEmpty tells.
        return {{std::max(Min.X, other.Min.X), std::max(Min.Y, other.Min.Y)},
                {std::min(Max.X, other.Max.X), std::min(Max.Y, other.Max.Y)}};
    }
    constexpr Rect Joined(const Rect& other) const
    {
        // Empty rectangles aren't skipped: joining with a default one pulls in the origin.
        return {{std::min(Min.X, other.Min.X), std::min(Min.Y, other.Min.Y)},
                {std::max(Max.X, other.Max.X), std::max(Max.Y, other.Max.Y)}};
    }
    constexpr Rect Moved(Vec2 way) const { return {Min + way, Max + way}; }
    constexpr Vec2 WayInto(const Rect& room) const // the shortest one; none: it lies there
    {
        const auto way = [](float low, float high, float least, float most) {
            // Each axis for itself. In a room from 0 to 10, a span from 8 to 12 moves by -2, one
            // from -1 to 3 by 1, and one from 2 to 6 stays. A span wider than the room can't be
            // brought in whole.
            return low < least ? least - low : std::min(most - high, 0.0f);
        };
        return {way(Min.X, Max.X, room.Min.X, room.Max.X),
                way(Min.Y, Max.Y, room.Min.Y, room.Max.Y)};
    }
    // A negative margin shrinks it, down to an empty one if it is large enough.
    constexpr Rect Grown(float margin) const
    {
        return {Min - Vec2{margin, margin}, Max + Vec2{margin, margin}};
    }
    constexpr bool operator==(const Rect&) const = default;
};

// A place in a grid. Columns count to the right, rows upwards.
struct Cell
{
    int Column = 0, Row = 0;

    constexpr Cell operator+(Cell other) const { return {Column + other.Column, Row + other.Row}; }
    constexpr Cell operator-(Cell other) const { return {Column - other.Column, Row - other.Row}; }
    // Orders by column first, then by row.
    constexpr auto operator<=>(const Cell&) const = default;
};
