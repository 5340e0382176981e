/*
 * Fills a rectangle with copies of one picture, each turned by quarter turns. Shape gives the
 * rectangle in units around the anchor; Draw steps through it by the size of the turned tile and
 * shortens the last copies, cutting their uv by the same share.
 */
#include "engine/sprites/TiledSprite.h"

#include "engine/scene/Template.h"

COMPONENT(TiledSprite);

void TiledSprite::Describe(Fields& field)
{
    Sprite::Describe(field);
    field("size", &TiledSprite::_size);
    field("anchor", &TiledSprite::_anchor);
    field("quarterTurns", &TiledSprite::_quarterTurns);
}

Rect TiledSprite::Shape(const SpriteFrame&) const
{
    const Vec2 size = _size / Collection::PixelsPerUnit;
    return Rect{{}, size}.Moved(-(size * _anchor));
}

void TiledSprite::Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix)
{
    const Rect shape = Shape(frame), &uv = frame.Uv;
    // Brings negative turns into 0 to 3 as well: -1 becomes 3.
    const int turns = (_quarterTurns % 4 + 4) % 4;
    Vec2 tile = frame.Place.Size();
    if (turns % 2)
        std::swap(tile.X, tile.Y);
    // A tile without width or height would keep the loops below from ever advancing.
    if (shape.IsEmpty() || tile.X <= 0 || tile.Y <= 0)
        return;

    // Tiles begin at the lower left corner; the last ones are cut. Where a tile is turned, its
    // corner that is the picture's lower left one has moved on.
    const std::array<Vec2, 4> uvs = {uv.Min, {uv.Max.X, uv.Min.Y}, uv.Max, {uv.Min.X, uv.Max.Y}};
    // With one turn, number 0 yields the picture's upper left corner, and going right on the tile
    // goes down in the picture.
    const auto corner = [&](int number) {
        return uvs[static_cast<std::size_t>(number - turns + 4) % 4];
    };
    const Vec2 origin = corner(0), alongX = corner(1) - origin, alongY = corner(3) - origin;
    constexpr float Rounding = 1e-4f;
    // The margin keeps summed rounding errors from adding a sliver of a tile at the end.
    for (float y = shape.Min.Y; y < shape.Max.Y - Rounding; y += tile.Y)
        for (float x = shape.Min.X; x < shape.Max.X - Rounding; x += tile.X)
        {
            // At a width of 1 and tiles of 0.32, the fourth starts at 0.96 and shows 0.04 / 0.32,
            // an eighth of the picture.
            const Vec2 end = {std::min(x + tile.X, shape.Max.X), std::min(y + tile.Y, shape.Max.Y)};
            const Vec2 right = alongX * ((end.X - x) / tile.X),
                       up = alongY * ((end.Y - y) / tile.Y);
            const Color tint = GetColor();
            canvas.AddQuad(Canvas::Corners{matrix.Apply({x, y}), matrix.Apply({end.X, y}),
                                           matrix.Apply(end), matrix.Apply({x, end.Y})},
                           {origin, origin + right, origin + right + up, origin + up},
                           {tint, tint, tint, tint}, uv);
        }
}
