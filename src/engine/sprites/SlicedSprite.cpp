/*
 * Draws a picture cut into nine parts, so that its corners keep their size while the edges and the
 * middle stretch. Shape gives the wanted rectangle around the anchor; Draw cuts both it and the
 * picture's uv at the borders and adds a quad for each pair of matching parts.
 */
#include "engine/sprites/SlicedSprite.h"

#include "engine/scene/Template.h"

COMPONENT(SlicedSprite);

namespace
{
// The four lines that cut the picture, along one axis. A size below both borders squeezes them.
std::array<float, 4> Cuts(float begin, float end, float firstBorder, float lastBorder)
{
    const float borders = firstBorder + lastBorder;
    // A width of 10 with borders of 8 and 12 gives a share of 0.5 and cuts at 0, 4, 4 and 10.
    const float share = borders > end - begin ? (end - begin) / borders : 1;
    return {begin, begin + firstBorder * share, end - lastBorder * share, end};
}
} // namespace

void SlicedSprite::Describe(Fields& field)
{
    Sprite::Describe(field);
    field("size", &SlicedSprite::_size);
    field("anchor", &SlicedSprite::_anchor);
}

Rect SlicedSprite::Shape(const SpriteFrame&) const
{
    // From sprite pixels to units, in which the frame's borders are counted too.
    const Vec2 size = _size * Collection::UnitsPerPixel;
    return Rect{{}, size}.Moved(-(size * _anchor));
}

void SlicedSprite::Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix)
{
    const Rect place = Shape(frame), &uv = frame.Uv;
    const Vec2 size = frame.Place.Size(), uvSize = uv.Size();
    const Rect& borders = frame.Borders;
    const auto xs = Cuts(place.Min.X, place.Max.X, borders.Min.X, borders.Max.X);
    const auto ys = Cuts(place.Min.Y, place.Max.Y, borders.Min.Y, borders.Max.Y);
    // These cuts ignore any squeezing: a border of 8 on a picture 32 wide takes a quarter of the
    // uv width, even where it is drawn smaller.
    const std::array<float, 4> us = {uv.Min.X, uv.Min.X + borders.Min.X / size.X * uvSize.X,
                                     uv.Max.X - borders.Max.X / size.X * uvSize.X, uv.Max.X};
    const std::array<float, 4> vs = {uv.Min.Y, uv.Min.Y + borders.Min.Y / size.Y * uvSize.Y,
                                     uv.Max.Y - borders.Max.Y / size.Y * uvSize.Y, uv.Max.Y};
    for (std::size_t x = 0; x < 3; ++x)
        for (std::size_t y = 0; y < 3; ++y)
            if (xs[x] < xs[x + 1] && ys[y] < ys[y + 1])
                canvas.AddQuad(matrix, {{xs[x], ys[y]}, {xs[x + 1], ys[y + 1]}},
                               {{us[x], vs[y]}, {us[x + 1], vs[y + 1]}}, uv, GetColor());
}
