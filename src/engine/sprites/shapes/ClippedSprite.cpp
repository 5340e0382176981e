/*
 * Cuts the shown shares out of the untrimmed picture, keeps what the trimmed frame has of them,
 * and draws that with the matching piece of the texture.
 */
#include "engine/sprites/shapes/ClippedSprite.h"

#include "engine/scene/Template.h"

COMPONENT(ClippedSprite, Sprite, _shownFrom, _shownTo);

Rect ClippedSprite::Shape(const SpriteFrame& frame) const
{
    const Rect& full = frame.FullPlace;
    return frame.Place.Common(
        {full.Min + full.Size() * _shownFrom, full.Min + full.Size() * _shownTo});
}

void ClippedSprite::Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix)
{
    const Rect shape = Shape(frame), &place = frame.Place, &uv = frame.Uv;
    // Guards the division below as well: an empty Place leaves an empty shape.
    if (shape.IsEmpty())
        return;
    const Vec2 uvPerUnit = {uv.Size().X / place.Size().X, uv.Size().Y / place.Size().Y};
    const Rect part = {uv.Min + (shape.Min - place.Min) * uvPerUnit,
                       uv.Min + (shape.Max - place.Min) * uvPerUnit};
    canvas.AddQuad(matrix, shape, part, uv, GetColor());
}
