/*
 * Draws the picture through a threshold into a small copy, blurs that sideways and upright in two
 * rounds, and draws the result back onto the picture. The two small pictures take turns as source
 * and target, since a shader can't read reliably from what it draws into.
 */
#include "engine/render/gpu/Bloom.h"

#include "engine/render/gpu/Painter.h"
#include "engine/scene/Template.h"

COMPONENT(Bloom, Component, _threshold, _intensity);

void Bloom::Apply(RenderTexture& picture)
{
    // A picture 3 wide would give 0, which is no size for a texture.
    const int width = std::max(1, picture.Width() / 4), height = std::max(1, picture.Height() / 4);
    for (auto* small : {&_bright, &_blurred})
        if (*small)
            (*small)->Resize(width, height);
        else
            *small = std::make_unique<RenderTexture>(width, height);

    Look threshold("BloomThreshold"), blur("BloomBlur"), light("AdditiveLight");
    threshold.Set("_Threshold", _threshold);
    Painter::Convert(picture, threshold, *_bright);
    for (const float reach : {1.f, 2.f}) // the second time wider, for a soft rim
    {
        // The step is a share of the width: for a picture 1280 wide, the small one has 320, so the
        // rounds step by 1/320 and 2/320.
        blur.Set("_Step", Vec2{reach / static_cast<float>(width), 0});
        Painter::Convert(*_bright, blur, *_blurred);
        blur.Set("_Step", Vec2{0, reach / static_cast<float>(height)});
        Painter::Convert(*_blurred, blur, *_bright);
    }
    light.Set("_Color", Color{1, 1, 1, _intensity});
    Painter::Convert(*_bright, light, picture);
}
