/*
 * Shows one picture with the scale and flip of the sprite on top of its transform. Draw handles
 * what all kinds share, the page and the matrix, and then hands over to the protected Draw, which
 * kinds replace. The bounds go through the same FullScale, so they follow what is drawn.
 */
#include "engine/sprites/Sprite.h"

#include "engine/scene/Template.h"

COMPONENT(Sprite);

void Sprite::Describe(Fields& field)
{
    Renderer::Describe(field);
    field("sprite", &Sprite::_sprite);
    field("scale", &Sprite::_scale);
    field("flippedX", &Sprite::_isFlippedX);
}

void Sprite::SetSprite(std::string_view name)
{
    // A bare name stays in the present collection; with a slash, or with no collection yet, the
    // text is read as a path.
    if (Collection* collection = _sprite.GetCollection(); collection && name.find('/') == name.npos)
        _sprite = {*collection, name};
    else
        _sprite = SerializedSprite(name);
}

bool Sprite::Has(std::string_view name) const
{
    return _sprite.GetCollection() && _sprite.GetCollection()->IdOf(name) >= 0;
}

Rect Sprite::LocalBounds() const
{
    if (!_sprite.IsNonEmpty())
        return {};
    return Affine::From({}, 0, FullScale()).BoundsOf(Shape(_sprite.Frame()));
}

Rect Sprite::UntrimmedBounds() const
{
    if (!_sprite.IsNonEmpty())
        return {};
    return Affine::From({}, 0, FullScale()).BoundsOf(_sprite.Frame().FullPlace);
}

void Sprite::Draw(Canvas& canvas)
{
    if (!_sprite.IsNonEmpty())
        return;
    const SpriteFrame& frame = _sprite.Frame();
    Affine matrix = GetTransform().Matrix();
    const Vec2 scale = FullScale();
    // Only the axes are scaled, not the position, so a flip mirrors the picture about the object's
    // own origin.
    matrix.X = matrix.X * scale.X;
    matrix.Y = matrix.Y * scale.Y;
    Use(canvas, *frame.Page);
    Draw(canvas, frame, matrix);
}

void Sprite::Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix)
{
    canvas.AddQuad(matrix, frame.Place, frame.Uv, GetColor());
}
