/*
 * Measures upright boxes with rounded edges: an inner box of half size Half, widened all around by
 * Radius. Without a half size it is a circle, without a radius a plain box. Points are first
 * brought to the inner box, and the radius is reckoned from there.
 */
#include "engine/physics/Shape.h"

Vec2 Shape::ClosestPoint(Vec2 point) const
{
    const Vec2 nearest = NearestInBox(point);
    const Vec2 away = point - nearest;
    const float distance = away.Length();
    // At a distance of 0 the first branch is taken, so nothing is divided by zero.
    return distance <= Radius ? point : nearest + away * (Radius / distance);
}

Vec2 Shape::NormalAt(Vec2 point) const
{
    const Vec2 away = point - NearestInBox(point);
    if (away != Vec2{})
        return away / away.Length();
    const Vec2 inside = point - Centre;
    // Inside the inner box, the nearest side counts: with a half size of 3 by 1, the point 2.5
    // right of the centre lies 0.5 from the right side and gets the normal 1, 0.
    return Half.X - std::abs(inside.X) < Half.Y - std::abs(inside.Y)
               ? Vec2{inside.X < 0 ? -1.f : 1.f, 0}
               : Vec2{0, inside.Y < 0 ? -1.f : 1.f};
}

std::optional<Shape::Entry> Shape::FindEntry(Vec2 from, Vec2 way) const
{
    if (Contains(from))
        return Entry{0, NormalAt(from)};

    // Into the box around it: the last of the two sides that must be crossed counts.
    const Vec2 start = from - Centre;
    const Vec2 reach = Half + Vec2{Radius, Radius};
    float enters = 0, leaves = 1;
    Vec2 normal;
    const auto cross = [&](float start, float way, float reach, Vec2 axis) {
        if (way == 0)
            return std::abs(start) <= reach;
        const float side = way > 0 ? -1.f : 1.f; // the one that it comes from
        // From -5 with a way of 10 and a reach of 2, it enters at 0.3 and leaves at 0.7.
        const float in = (side * reach - start) / way, out = (-side * reach - start) / way;
        if (in >= enters)
            enters = in, normal = axis * side;
        leaves = std::min(leaves, out);
        return enters <= leaves;
    };
    if (!cross(start.X, way.X, reach.X, {1, 0}) || !cross(start.Y, way.Y, reach.Y, {0, 1}))
        return {};

    // Beside a corner, the rounding counts. Who misses it there misses everything.
    const Vec2 place = start + way * enters;
    if (Radius == 0 || std::abs(place.X) <= Half.X || std::abs(place.Y) <= Half.Y)
        return Entry{enters, normal != Vec2{} ? normal : NormalAt(from)};
    const Vec2 corner{std::copysign(Half.X, place.X), std::copysign(Half.Y, place.Y)};
    const Vec2 toStart = start - corner;
    const float squaredWay = way.SquaredLength();
    const float nearest = -Dot(toStart, way) / squaredWay;
    const float room = Radius * Radius - (toStart + way * nearest).SquaredLength();
    if (room < 0)
        return {};
    const float share = nearest - std::sqrt(room / squaredWay);
    // Written as a negation so that a way of no length, which makes the share not a number, is
    // turned away too.
    if (!(share >= 0 && share <= 1))
        return {};
    return Entry{share, (toStart + way * share) / Radius};
}
