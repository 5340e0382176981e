// Draws canvases, into the window or into a picture.
#pragma once

#include "engine/render/Canvas.h"
#include "engine/render/gpu/RenderTexture.h"

namespace Painter
{
// What of the world is seen, from the lower left corner (0, 0) of the picture to the upper right
// one (1, 1).
Affine ViewOf(const Rect& area);

// Without a picture, draws into the window. There must be one in either case.
void Fill(RenderTexture* into, Color color);
void Paint(const Canvas& canvas, const Affine& view, RenderTexture* into = nullptr);

// Fills a picture with what a material makes of another one.
void Convert(const Texture& from, const Look& look, RenderTexture& into);
} // namespace Painter
