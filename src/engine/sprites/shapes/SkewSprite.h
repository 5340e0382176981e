// A picture whose corners can be moved, as a shadow's are by its light.
#pragma once

#include "engine/sprites/Sprite.h"

class SkewSprite : public Sprite
{
public:
    // Added to the corners after scaling, in units.
    Vec2 OffsetLeftTop, OffsetRightTop, OffsetLeftBottom, OffsetRightBottom;

    Rect LocalBounds() const override;
    static void Describe(Fields& field);

protected:
    void Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix) override;

private:
    Canvas::Corners Corners(const SpriteFrame& frame) const;
};
