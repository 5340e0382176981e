// One picture drawn to a size in units: fluids, covers, flashes.
#pragma once

#include "engine/sprites/Sprite.h"

class StretchedSprite : public Sprite
{
public:
    Vec2 Size() const { return _size; } // units
    void SetSize(Vec2 units) { _size = units; }
    void SetAnchor(Vec2 share) { _anchor = share; } // from the lower left corner

    Rect UntrimmedBounds() const override { return LocalBounds(); }
    static void Describe(Fields& field);

protected:
    Rect Shape(const SpriteFrame& frame) const override;
    void Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix) override;

private:
    Vec2 _size = {1, 1}, _anchor = {0.5f, 0.5f};
};
