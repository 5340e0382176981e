#include "engine/sprites/shapes/TiledSprite.h"

#include "engine/scene/Template.h"

COMPONENT(TiledSprite, SizedSprite, _quarterTurns);

void TiledSprite::Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix)
{
    // A tile is the picture as it was painted. What was kept of it lies somewhere inside, and turns
    // with it.
    const Rect shape = Shape(frame), &uv = frame.Uv;
    const int turns = (_quarterTurns % 4 + 4) % 4;
    Vec2 tile = frame.FullPlace.Size();
    Rect kept = frame.Place.Moved(-frame.FullPlace.Min);
    for (int i = 0; i < turns; ++i)
    {
        kept = {{tile.Y - kept.Max.Y, kept.Min.X}, {tile.Y - kept.Min.Y, kept.Max.X}};
        tile = {tile.Y, tile.X};
    }
    if (shape.IsEmpty() || tile.X <= 0 || tile.Y <= 0)
        return;

    // Tiles begin at the lower left corner; the last ones are cut. Where a tile is turned, its
    // corner that is the picture's lower left one has moved on.
    const std::array<Vec2, 4> uvs = {uv.Min, {uv.Max.X, uv.Min.Y}, uv.Max, {uv.Min.X, uv.Max.Y}};
    const auto corner = [&](int number) {
        return uvs[static_cast<std::size_t>(number - turns + 4) % 4];
    };
    const Vec2 origin = corner(0), alongX = corner(1) - origin, alongY = corner(3) - origin;
    const Color tint = GetColor();
    constexpr float Rounding = 1e-4f;
    for (float y = shape.Min.Y; y < shape.Max.Y - Rounding; y += tile.Y)
        for (float x = shape.Min.X; x < shape.Max.X - Rounding; x += tile.X)
        {
            const Rect place = kept.Moved({x, y}).Common(shape);
            if (place.IsEmpty())
                continue;
            const Vec2 right = alongX * (place.Size().X / kept.Size().X),
                       up = alongY * (place.Size().Y / kept.Size().Y);
            canvas.AddQuad(
                Canvas::Corners{matrix.Apply(place.Min), matrix.Apply({place.Max.X, place.Min.Y}),
                                matrix.Apply(place.Max), matrix.Apply({place.Min.X, place.Max.Y})},
                {origin, origin + right, origin + right + up, origin + up},
                {tint, tint, tint, tint}, uv);
        }
}
