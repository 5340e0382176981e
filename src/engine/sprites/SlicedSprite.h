// A frame, a button or a bar: its borders keep their size, whatever its own size is.
#pragma once

#include "engine/sprites/Sprite.h"

class SlicedSprite : public Sprite
{
public:
    Vec2 Size() const { return _size; } // sprite pixels
    void SetSize(Vec2 pixels) { _size = pixels; }
    Vec2 Anchor() const { return _anchor; } // the share of its size, from the lower left corner
    void SetAnchor(Vec2 share) { _anchor = share; }

    Rect UntrimmedBounds() const override { return LocalBounds(); }
    static void Describe(Fields& field);

protected:
    Rect Shape(const SpriteFrame& frame) const override;
    void Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix) override;

private:
    Vec2 _size = {32, 32}, _anchor = {0.5f, 0.5f};
};
