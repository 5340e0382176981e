/*
 * Draws a texture as one quad whose rectangle comes from LocalBounds, so the picture and its
 * reported bounds agree.
 */
#include "engine/render/TextureRenderer.h"

#include "engine/scene/Template.h"

COMPONENT(TextureRenderer);

void TextureRenderer::Describe(Fields& field)
{
    Renderer::Describe(field);
    field("anchor", &TextureRenderer::_anchor);
    field.Length("size", &TextureRenderer::_size);
}

Rect TextureRenderer::LocalBounds() const
{
    if (!_texture)
        return {};
    const Vec2 size = _size != Vec2{} ? _size : _texture->Size() / PixelsPerUnit;
    // A size of 2 by 1 with the anchor in the middle reaches from -1, -0.5 to 1, 0.5.
    return Rect{{}, size}.Moved(-(size * _anchor));
}

void TextureRenderer::Draw(Canvas& canvas)
{
    if (!_texture)
        return;
    Use(canvas, *_texture);
    canvas.AddQuad(GetTransform().Matrix(), LocalBounds(), Canvas::WholeTexture, GetColor());
}
