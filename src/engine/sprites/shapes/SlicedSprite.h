// A frame, a button or a bar: its borders keep their size, whatever its own size is.
#pragma once

#include "engine/sprites/shapes/SizedSprite.h"

class SlicedSprite : public SizedSprite
{
protected:
    void Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix) override;
};
