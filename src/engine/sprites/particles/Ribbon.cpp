/*
 * Turns points into cross sections, each with a left and a right edge, and draws the band between
 * neighbouring ones. Build replaces all sections; without them Draw does nothing and Bounds is a
 * default rectangle. Matrix and tint come in only with Draw, so one build can be drawn many times.
 */
#include "engine/sprites/particles/Ribbon.h"

void Ribbon::Build(const std::vector<Point>& points, bool isClosed)
{
    _sections.clear();
    const std::size_t count = points.size();
    if (count < 2)
        return;
    const auto way = [&](std::size_t from) { // of the piece that begins at a point
        return (points[(from + 1) % count].Place - points[from % count].Place).Normalized();
    };
    for (std::size_t i = 0; i < count + isClosed; ++i)
    {
        const Point& point = points[i % count];
        // Adding count before taking 1 away keeps the unsigned index from wrapping at 0; for a
        // closed band this finds the piece from the last point to the first. The ends of an open
        // band take the one piece they have for both sides.
        Vec2 before = i > 0 || isClosed ? way(i + count - 1) : way(0);
        Vec2 after = i + 1 < count || isClosed ? way(i) : before;
        // Two equal points give a piece without direction, so the neighbouring piece stands in.
        if (before == Vec2{})
            before = after;
        if (after == Vec2{})
            after = before;

        // The sharper the corner, the longer the mitre; hairpins would stick out without end.
        constexpr float LongestMitre = 2;
        const Vec2 middle = (before + after).Normalized();
        const Vec2 along = middle == Vec2{} ? before : middle;
        // The divisor is the cosine of half the turn: a right angle gives 1 / 0.707, about 1.41,
        // and a turn of 120 degrees reaches the limit of 2.
        const float stretch = std::min(LongestMitre, 1 / std::max(0.1f, Dot(along, before)));
        const Vec2 side = Vec2{-along.Y, along.X} * (point.Width * 0.5f * stretch);
        // The repeated first point of a closed band gets 1 instead of its own share, or the last
        // piece would run the texture backwards.
        _sections.push_back(
            {point.Place + side, point.Place - side, point.Tint, i == count ? 1 : point.Along});
    }
}

// Its edges run out over a hair's breadth: slanting ones would show steps otherwise.
void Ribbon::Draw(Canvas& canvas, const Rect& uv, const Affine& matrix, Color tint) const
{
    constexpr float Feather = 0.005f; // units
    const Vec2 size = uv.Size();
    const auto edge = [](Vec2 at, Vec2 other) { return at + (at - other).Normalized() * Feather; };
    for (std::size_t i = 1; i < _sections.size(); ++i)
    {
        const Section &from = _sections[i - 1], &to = _sections[i];
        const float begin = uv.Min.X + from.Along * size.X, end = uv.Min.X + to.Along * size.X;
        const Color fromTint = from.Tint * tint, toTint = to.Tint * tint;
        const Color fromNone = fromTint.WithAlpha(0), toNone = toTint.WithAlpha(0);
        const auto add = [&](const Canvas::Corners& corners, float low, float high,
                             const std::array<Color, 4>& tints) {
            canvas.AddQuad({matrix.Apply(corners[0]), matrix.Apply(corners[1]),
                            matrix.Apply(corners[2]), matrix.Apply(corners[3])},
                           {Vec2{begin, low}, {end, low}, {end, high}, {begin, high}}, tints);
        };
        const float low = uv.Min.Y, high = uv.Max.Y;
        add({from.Right, to.Right, to.Left, from.Left}, low, high,
            {fromTint, toTint, toTint, fromTint});
        // Both rims hold the texture's outermost row and change only in alpha.
        add({edge(from.Right, from.Left), edge(to.Right, to.Left), to.Right, from.Right}, low, low,
            {fromNone, toNone, toTint, fromTint});
        add({from.Left, to.Left, edge(to.Left, to.Right), edge(from.Left, from.Right)}, high, high,
            {fromTint, toTint, toNone, fromNone});
    }
}

Rect Ribbon::Bounds() const
{
    if (_sections.empty())
        return {};
    Rect bounds{_sections[0].Left, _sections[0].Left};
    for (const Section& section : _sections)
        bounds = bounds.Joined({section.Left, section.Left}).Joined({section.Right, section.Right});
    return bounds;
}
