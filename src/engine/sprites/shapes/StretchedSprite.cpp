/*
 * Draws the whole frame over a rectangle of its own size in units, with the anchor at the origin.
 */
#include "engine/sprites/shapes/StretchedSprite.h"

#include "engine/scene/Template.h"

COMPONENT(StretchedSprite);

void StretchedSprite::Describe(Fields& field)
{
    Sprite::Describe(field);
    field.Length("size", &StretchedSprite::_size);
    field("anchor", &StretchedSprite::_anchor);
}

Rect StretchedSprite::Shape(const SpriteFrame&) const
{
    // A size of 4 by 2 and an anchor of (0.5, 0) give -2 to 2 across and 0 to 2 up.
    return Rect{{}, _size}.Moved(-(_size * _anchor));
}

void StretchedSprite::Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix)
{
    canvas.AddQuad(matrix, Shape(frame), frame.Uv, GetColor());
}
