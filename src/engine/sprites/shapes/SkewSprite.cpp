/*
 * Draws a sprite as a free quad: Corners scales the frame's corners and adds the offsets,
 * LocalBounds joins them and Draw takes them to the world.
 */
#include "engine/sprites/shapes/SkewSprite.h"

#include "engine/scene/Template.h"

COMPONENT(SkewSprite);

void SkewSprite::Describe(Fields& field)
{
    Sprite::Describe(field);
    field.Length("offsetLeftTop", &SkewSprite::OffsetLeftTop);
    field.Length("offsetRightTop", &SkewSprite::OffsetRightTop);
    field.Length("offsetLeftBottom", &SkewSprite::OffsetLeftBottom);
    field.Length("offsetRightBottom", &SkewSprite::OffsetRightBottom);
}

Canvas::Corners SkewSprite::Corners(const SpriteFrame& frame) const
{
    const Vec2 scale = FullScale(), min = frame.Place.Min * scale, max = frame.Place.Max * scale;
    return {min + OffsetLeftBottom, Vec2{max.X, min.Y} + OffsetRightBottom, max + OffsetRightTop,
            Vec2{min.X, max.Y} + OffsetLeftTop};
}

Rect SkewSprite::LocalBounds() const
{
    if (!GetSprite().IsNonEmpty())
        return {};
    const auto corners = Corners(GetSprite().Frame());
    // Starting at a corner keeps the origin out of the bounds unless the picture reaches it.
    Rect bounds{corners[0], corners[0]};
    for (const Vec2 corner : corners)
        bounds = bounds.Joined({corner, corner});
    return bounds;
}

// The matrix handed in is left unused, because the offsets have to go in between the scaling and
// the way to the world.
void SkewSprite::Draw(Canvas& canvas, const SpriteFrame& frame, const Affine&)
{
    auto corners = Corners(frame);
    for (Vec2& corner : corners)
        corner = GetTransform().ToWorld(corner);
    canvas.AddQuad(corners, frame.Uv, frame.Uv, GetColor());
}
