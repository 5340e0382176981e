// Shows a part of its picture, where that part lies: bars, cooldown covers.
#pragma once

#include "engine/sprites/Sprite.h"

class ClippedSprite : public Sprite
{
public:
    // The part that shows: shares of the untrimmed picture, from the lower left corner.
    Rect Shown() const { return {_shownFrom, _shownTo}; }
    void SetShown(const Rect& part)
    {
        _shownFrom = part.Min;
        _shownTo = part.Max;
    }

    static void Describe(Fields& field);

protected:
    Rect Shape(const SpriteFrame& frame) const override;
    void Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix) override;

private:
    Vec2 _shownFrom, _shownTo = {1, 1};
};
