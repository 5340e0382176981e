/*
 * Opens holes in the fog by painting them into a mask that the fog's look reads. Reveal and
 * DriveAway add holes to a list, and LateUpdate repaints the mask while any of them has yet to
 * finish growing. Holes are not removed here, so the list also tells DriveAway where the fog is
 * already gone.
 */
#include "worldmap/board/WorldMapFogOfWar.h"

#include "engine/math/Ease.h"
#include "engine/render/gpu/Painter.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "worldmap/board/RingOfPuffs.h"

COMPONENT(WorldMapFogOfWar, Component, _fog, _clouds, _shape, _hue);

namespace
{
constexpr float MaskWidth = 32; // units; the shader counts on it. The board is 21 wide
constexpr int MaskTexels = 1024;
constexpr float GrowTime = 1; // seconds
constexpr float FirstShare = 0.5f;
constexpr float WidthOfShape = 1.14f;    // with its soft rim, as a factor
constexpr Vec2 AboveGround = {0, 0.07f}; // trees and towers are to be seen as well
} // namespace

void WorldMapFogOfWar::Start()
{
    _mask = std::make_shared<RenderTexture>(MaskTexels, MaskTexels);
    _fog->GetLook().Set("_MaskTex", _mask);
    _isOpening = true; // it is painted for the first time
}

void WorldMapFogOfWar::SetAscension(int count)
{
    constexpr float DegreesOfAscension = 360 / 21.f;
    // A hue other than 0 in the template overrides the count; otherwise 7 ascensions turn it by
    // 120 degrees.
    const float hue = _hue != 0 ? _hue : float(count) * DegreesOfAscension;
    _fog->GetLook().Set("_HueShift", hue);
    _clouds->GetLook().Set("_HueShift", hue);
}

void WorldMapFogOfWar::Reveal(Vec2 place, float width, float delay)
{
    constexpr float SamePlace = 0.1f; // units
    // A hole at least as wide in the same place makes the new one needless; a wider one is added
    // on top.
    for (const Hole& hole : _holes)
        if (Distance(hole.Place, place) < SamePlace && hole.Width >= width)
            return;
    _holes.push_back({place, width, Time::Real.Now + delay});
    _isOpening = true;
}

void WorldMapFogOfWar::DriveAway(Vec2 place, float width)
{
    constexpr int Clouds = 14;
    const auto isFoggy = [&](Vec2 way) {
        return std::none_of(_holes.begin(), _holes.end(), [&](const Hole& hole) {
            // With a hole 2 wide, points closer than 0.8 to its middle count as clear.
            return Distance(hole.Place, place + way * (width / 2)) < hole.Width * 0.4f;
        });
    };
    EmitRing(*_clouds, place, width * 0.3f, Clouds, isFoggy);
    Reveal(place, width);
}

void WorldMapFogOfWar::LateUpdate()
{
    // While the world is not seen the flag stays set, so the painting is made up for later.
    if (_isOpening && GetObject().GetWorld().IsSeen)
        Paint();
}

// All of them anew: that costs less than to keep what was painted before.
void WorldMapFogOfWar::Paint()
{
    _isOpening = false;
    const Look look("Plain");
    const SpriteFrame& shape = _shape.Frame();
    Canvas canvas;
    canvas.Use(look, *shape.Page);
    for (const Hole& hole : _holes)
    {
        const float share = float(Time::Real.Now - hole.Begins) / GrowTime;
        // Has to precede the skip below: a delayed hole has a negative share, and without this the
        // painting could stop before it begins.
        _isOpening = _isOpening || share < 1;
        if (share < 0)
            continue;
        const float width = hole.Width * Lerp(FirstShare, 1.f, EaseOut(share)) * WidthOfShape;
        // Fully opaque after a third of the growing time, while the width still increases.
        canvas.AddQuad(Affine{}, Rect::Around(hole.Place + AboveGround, {width, width}), shape.Uv,
                       Color{}.WithAlpha(std::min(1.f, share * 3)));
    }
    Painter::Fill(_mask.get(), {0, 0, 0, 0});
    // The mask is centred on the board's origin, with 32 texels to a unit.
    Painter::Paint(canvas, Painter::ViewOf(Rect::Around({}, {MaskWidth, MaskWidth})), _mask.get());
}
