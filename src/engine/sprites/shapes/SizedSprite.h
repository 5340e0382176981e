// A picture that takes a size of its own. Kinds say how they fill it.
#pragma once

#include "engine/sprites/Sprite.h"

class SizedSprite : public Sprite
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

private:
    Vec2 _size = {32, 32}, _anchor = {0.5f, 0.5f};
};
