// Repeats its picture over a size: ropes, beams, chains, fluids.
#pragma once

#include "engine/sprites/shapes/SizedSprite.h"

class TiledSprite : public SizedSprite
{
public:
    static void Describe(Fields& field);

protected:
    void Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix) override;

private:
    int _quarterTurns = 0; // of each picture, to the left
};
