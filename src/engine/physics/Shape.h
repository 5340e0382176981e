// The room that a collider or a query takes: an upright box with rounded corners. A circle is
// nothing but rounding, a box has none, a point neither.
#pragma once

#include "engine/math/Vector.h"

#include <optional>

struct Shape
{
    Vec2 Centre, Half; // of the box, before it is rounded by
    float Radius = 0;

    static constexpr Shape Circle(Vec2 centre, float radius) { return {centre, {}, radius}; }
    static constexpr Shape Box(const Rect& rect) { return {rect.Centre(), rect.Size() * 0.5f, 0}; }

    Rect Bounds() const
    {
        const Vec2 reach = Half + Vec2{Radius, Radius};
        return {Centre - reach, Centre + reach};
    }
    constexpr Shape Moved(Vec2 way) const { return {Centre + way, Half, Radius}; }

    // Two shapes touch where the centre of one lies in the other, grown by the one. So whatever
    // holds for a point holds for every shape.
    constexpr Shape GrownBy(const Shape& other) const
    {
        return {Centre, Half + other.Half, Radius + other.Radius};
    }
    bool Contains(Vec2 point) const
    {
        return (point - NearestInBox(point)).SquaredLength() <= Radius * Radius;
    }
    bool Touches(const Shape& other) const { return GrownBy(other).Contains(other.Centre); }

    // Whether the box around it comes so near. Decided at one blow, as this is asked most.
    bool IsNear(Vec2 point, Vec2 reach) const
    {
        const Vec2 apart = point - Centre;
        return std::max(std::abs(apart.X) - Half.X - reach.X,
                        std::abs(apart.Y) - Half.Y - reach.Y) <= Radius;
    }

    Vec2 ClosestPoint(Vec2 point) const; // the point itself, if it lies inside
    Vec2 NormalAt(Vec2 point) const;     // the shortest way out

    // Where a point that goes this way enters. One that starts inside has entered at once.
    struct Entry
    {
        float Share; // of the way
        Vec2 Normal; // points outwards
    };
    std::optional<Entry> FirstTouch(Vec2 from, Vec2 way) const
    {
        if (!IsNear(from, {std::abs(way.X), std::abs(way.Y)}))
            return {}; // most are far away
        return FindEntry(from, way);
    }

private:
    std::optional<Entry> FindEntry(Vec2 from, Vec2 way) const;
    Vec2 NearestInBox(Vec2 point) const
    {
        return {std::clamp(point.X, Centre.X - Half.X, Centre.X + Half.X),
                std::clamp(point.Y, Centre.Y - Half.Y, Centre.Y + Half.Y)};
    }
};
