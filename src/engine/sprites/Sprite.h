// Shows one picture of a collection as it is. Other kinds size, tile, cut or bend it.
#pragma once

#include "engine/render/Renderer.h"
#include "engine/sprites/SerializedSprite.h"

class Sprite : public Renderer
{
public:
    const SerializedSprite& GetSprite() const { return _sprite; } // may be none
    void SetSprite(const SerializedSprite& sprite) { _sprite = sprite; }
    void SetSprite(std::string_view name); // of the same collection, or "UI/coin" of any
    bool Has(std::string_view name) const; // whether its collection does

    Vec2 Scale() const { return _scale; } // beside that of its transform
    void SetScale(Vec2 scale) { _scale = scale; }
    void SetScale(float scale) { _scale = {scale, scale}; }
    bool IsFlippedX() const { return _isFlippedX; }
    void SetFlippedX(bool isFlipped) { _isFlippedX = isFlipped; }

    Rect LocalBounds() const override;
    virtual Rect UntrimmedBounds() const; // with the transparent rims
    void Draw(Canvas& canvas) final;

    static void Describe(Fields& field);

protected:
    // In the object's own space, before scale and flip; kinds override these two.
    virtual Rect Shape(const SpriteFrame& frame) const { return frame.Place; }
    virtual void Draw(Canvas& canvas, const SpriteFrame& frame, const Affine& matrix);

    Vec2 FullScale() const { return {_isFlippedX ? -_scale.X : _scale.X, _scale.Y}; }

private:
    SerializedSprite _sprite;
    Vec2 _scale = {1, 1};
    bool _isFlippedX = false;
};
