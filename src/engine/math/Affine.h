// Moves, turns, scales and skews points of the plane.
#pragma once

#include "engine/math/Vector.h"

struct Affine
{
    Vec2 X{1, 0}, Y{0, 1}; // where the two axes point
    Vec2 Origin;

    static Affine From(Vec2 position, float degrees, Vec2 scale)
    {
        return {Vec2{scale.X, 0}.Turned(degrees), Vec2{0, scale.Y}.Turned(degrees), position};
    }

    constexpr Vec2 Apply(Vec2 point) const { return X * point.X + Y * point.Y + Origin; }
    constexpr Vec2 ApplyDirection(Vec2 way) const { return X * way.X + Y * way.Y; }
    constexpr Affine operator*(const Affine& first) const // what `first` does, then this
    {
        return {ApplyDirection(first.X), ApplyDirection(first.Y), Apply(first.Origin)};
    }

    constexpr float Area() const { return Cross(X, Y); } // negative: mirrored; 0: flat
    // Degrees that it turns. What is mirrored counts as having changed its left and right.
    float Rotation() const { return (Area() < 0 ? -X : X).Angle(); }
    constexpr Affine Inverse() const // of something flat: its origin alone
    {
        float area = Area();
        if (area == 0)
            return {{}, {}, {}};
        Affine inverse{Vec2{Y.Y, -X.Y} / area, Vec2{-Y.X, X.X} / area, {}};
        inverse.Origin = -inverse.ApplyDirection(Origin);
        return inverse;
    }
    constexpr Rect BoundsOf(const Rect& rect) const
    {
        Vec2 a = Apply(rect.Min), b = Apply(rect.Max);
        Vec2 c = Apply({rect.Min.X, rect.Max.Y}), d = Apply({rect.Max.X, rect.Min.Y});
        return {{std::min({a.X, b.X, c.X, d.X}), std::min({a.Y, b.Y, c.Y, d.Y})},
                {std::max({a.X, b.X, c.X, d.X}), std::max({a.Y, b.Y, c.Y, d.Y})}};
    }
    constexpr bool operator==(const Affine&) const = default;
};
