// Repeats its picture over a size: ropes, beams, chains, fluids.
#pragma once

#include "engine/sprites/shapes/SizedSprite.h"

class TiledSprite : public SizedSprite
{
public:
    void SetQuarterTurns(int turns) { _quarterTurns = turns; } // of each picture, to the left

    static void Describe(Fields& field);

protected:
    void Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix) override;

private:
    int _quarterTurns = 0;
};
