#include "engine/sprites/shapes/SlicedSprite.h"

#include "engine/scene/Template.h"

COMPONENT(SlicedSprite);

namespace
{
// One of the three parts of a picture along one axis: where it is shown, and what of the texture.
struct Part
{
    float From = 0, To = 0, UvFrom = 0, UvTo = 0;
};

struct Range
{
    float From, To;
};

// The borders are measured on the picture as it was painted, of which only a part was kept. A size
// below both of them squeezes them.
std::array<Part, 3> Cut(Range shown, Range painted, Range kept, Range uv, float first, float last)
{
    const float size = shown.To - shown.From;
    const float squeezed = first + last > size ? size / (first + last) : 1;
    const float to[] = {shown.From, shown.From + first * squeezed, shown.To - last * squeezed,
                        shown.To};
    const float from[] = {painted.From, painted.From + first, painted.To - last, painted.To};
    std::array<Part, 3> parts;
    for (std::size_t i = 0; i < parts.size(); ++i)
    {
        const float begin = std::max(from[i], kept.From), end = std::min(from[i + 1], kept.To);
        if (begin >= end)
            continue;
        const auto place = [&](float at) {
            return to[i] + (at - from[i]) / (from[i + 1] - from[i]) * (to[i + 1] - to[i]);
        };
        const auto texel = [&](float at) {
            return uv.From + (at - kept.From) / (kept.To - kept.From) * (uv.To - uv.From);
        };
        parts[i] = {place(begin), place(end), texel(begin), texel(end)};
    }
    return parts;
}
} // namespace

void SlicedSprite::Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix)
{
    const Rect shown = Shape(frame);
    const Rect &painted = frame.FullPlace, &kept = frame.Place, &uv = frame.Uv;
    const Rect& borders = frame.Borders;
    const auto columns =
        Cut({shown.Min.X, shown.Max.X}, {painted.Min.X, painted.Max.X}, {kept.Min.X, kept.Max.X},
            {uv.Min.X, uv.Max.X}, borders.Min.X, borders.Max.X);
    const auto rows =
        Cut({shown.Min.Y, shown.Max.Y}, {painted.Min.Y, painted.Max.Y}, {kept.Min.Y, kept.Max.Y},
            {uv.Min.Y, uv.Max.Y}, borders.Min.Y, borders.Max.Y);
    for (const Part& column : columns)
        for (const Part& row : rows)
            if (column.From < column.To && row.From < row.To)
                canvas.AddQuad(matrix, {{column.From, row.From}, {column.To, row.To}},
                               {{column.UvFrom, row.UvFrom}, {column.UvTo, row.UvTo}}, uv,
                               GetColor());
}
