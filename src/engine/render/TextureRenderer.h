// Shows a whole texture: a single picture, one made of pixels, or what a camera has drawn.
#pragma once

#include "engine/render/Renderer.h"

#include <memory>

class TextureRenderer : public Renderer
{
public:
    const std::shared_ptr<const Texture>& GetTexture() const { return _texture; }
    void SetTexture(std::shared_ptr<const Texture> texture) { _texture = std::move(texture); }
    void SetSize(Vec2 units) { _size = units; } // zero: as many texels as it has

    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;

    static void Describe(Fields& field);

private:
    std::shared_ptr<const Texture> _texture;
    Vec2 _anchor = {0.5f, 0.5f}; // from the lower left corner
    Vec2 _size;
};
