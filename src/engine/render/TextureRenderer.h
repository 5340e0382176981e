// Shows a whole texture: a single picture, one made of pixels, or what a camera has drawn.
#pragma once

#include "engine/render/Renderer.h"

#include <memory>

class TextureRenderer : public Renderer
{
public:
    const std::shared_ptr<const Texture>& GetTexture() const { return _texture; }
    void SetTexture(std::shared_ptr<const Texture> texture) { _texture = std::move(texture); }
    void SetTexelsPerUnit(float texels) { _texelsPerUnit = texels; }
    void SetAnchor(Vec2 share) { _anchor = share; }  // from the lower left corner
    void SetSize(Vec2 units) { _size = units; }      // zero: as many texels as it has
    void SetPart(const Rect& part) { _part = part; } // of the texture, 0 ... 1

    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;

    static void Describe(Fields& field);

private:
    std::shared_ptr<const Texture> _texture;
    float _texelsPerUnit = 100;
    Vec2 _anchor = {0.5f, 0.5f}, _size;
    Rect _part = Canvas::WholeTexture;
};
