/*
 * Turns a line of points into a textured band. Build makes a cross-section at each point, with a
 * left and a right edge, and Draw spans a quad between each two neighbours. Bounds reads the same
 * sections, so both show the line as it was at the last Build, and nothing if that had fewer than
 * two points.
 */
#include "engine/sprites/Ribbon.h"

void Ribbon::Build(const std::vector<Point>& points, bool isClosed)
{
    _sections.clear();
    const std::size_t count = points.size();
    if (count < 2)
        return;
    const auto way = [&](std::size_t from) { // of the piece that begins at a point
        return (points[(from + 1) % count].Place - points[from % count].Place).Normalized();
    };
    // A closed line gets its first point once more at the end, with Along 1, so that the last
    // piece meets the start.
    for (std::size_t i = 0; i < count + isClosed; ++i)
    {
        const Point& point = points[i % count];
        Vec2 before = i > 0 || isClosed ? way(i + count - 1) : way(0);
        Vec2 after = i + 1 < count || isClosed ? way(i) : before;
        // Neighbours at one place give no direction, so the other piece lends its own.
        if (before == Vec2{})
            before = after;
        if (after == Vec2{})
            after = before;

        // The sharper the corner, the longer the mitre; hairpins would stick out without end.
        constexpr float LongestMitre = 2;
        const Vec2 middle = (before + after).Normalized();
        const Vec2 along = middle == Vec2{} ? before : middle;
        // A right-angled corner has a dot product of 0.71 and is widened 1.41 times, which keeps
        // the band's width even. The 0.1 prevents a division by zero.
        const float stretch = std::min(LongestMitre, 1 / std::max(0.1f, Dot(along, before)));
        const Vec2 side = Vec2{-along.Y, along.X} * (point.Width * 0.5f * stretch);
        _sections.push_back(
            {point.Place + side, point.Place - side, point.Tint, i == count ? 1 : point.Along});
    }
}

void Ribbon::Draw(Canvas& canvas, const Rect& uv, const Affine& matrix, Color tint) const
{
    const Vec2 size = uv.Size();
    for (std::size_t i = 1; i < _sections.size(); ++i)
    {
        const Section &from = _sections[i - 1], &to = _sections[i];
        // Along is a share of the picture's width: 0.5 between 0.2 and 0.6 gives 0.4.
        const float begin = uv.Min.X + from.Along * size.X, end = uv.Min.X + to.Along * size.X;
        const Color fromTint = from.Tint * tint, toTint = to.Tint * tint;
        canvas.AddQuad({matrix.Apply(from.Right), matrix.Apply(to.Right), matrix.Apply(to.Left),
                        matrix.Apply(from.Left)},
                       {Vec2{begin, uv.Min.Y}, {end, uv.Min.Y}, {end, uv.Max.Y}, {begin, uv.Max.Y}},
                       {fromTint, toTint, toTint, fromTint});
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
