/*
 * Lays out a rectangle of the sprite's own size, turned from sprite pixels into units, with the
 * anchor at the origin.
 */
#include "engine/sprites/shapes/SizedSprite.h"

#include "engine/core/Fields.h"

void SizedSprite::Describe(Fields& field)
{
    Sprite::Describe(field);
    field("size", &SizedSprite::_size);
    field("anchor", &SizedSprite::_anchor);
}

Rect SizedSprite::Shape(const SpriteFrame&) const
{
    const Vec2 size = _size / PixelsPerUnit;
    return Rect{{}, size}.Moved(-(size * _anchor));
}
