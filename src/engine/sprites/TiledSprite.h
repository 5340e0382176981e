// Repeats its picture over a size: ropes, beams, chains, fluids.
#pragma once

#include "engine/sprites/Sprite.h"

class TiledSprite : public Sprite
{
public:
    Vec2 Size() const { return _size; } // sprite pixels
    void SetSize(Vec2 pixels) { _size = pixels; }
    void SetAnchor(Vec2 share) { _anchor = share; }            // from the lower left corner
    void SetQuarterTurns(int turns) { _quarterTurns = turns; } // of each picture, to the left

    Rect UntrimmedBounds() const override { return LocalBounds(); }
    static void Describe(Fields& field);

protected:
    Rect Shape(const SpriteFrame& frame) const override;
    void Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix) override;

private:
    Vec2 _size = {32, 32}, _anchor = {0.5f, 0.5f};
    int _quarterTurns = 0;
};
