// A dark picture that a light's own square holds: what stands near the light throws it, and pits
// swallow the light with it.
#pragma once

#include "engine/render/Canvas.h"
#include "engine/sprites/Collection.h"

struct ShadowSprite
{
    const SpriteFrame* Frame;
    Canvas::Corners Corners; // seen from the light, in units
    float Darkness = 1;      // share of the light that it takes away

    // Of something upright: the corners that the light sees last are pushed away from it, the
    // farther the nearer it stands, up to the greatest length.
    static ShadowSprite Thrown(const SpriteFrame& frame, Vec2 light, Vec2 object, float radius,
                               float greatestLength);

    // Over a pit. The state counts where it goes on, as TileBase::GetLavaState does.
    static ShadowSprite OfPit(int lavaState, Vec2 light, Vec2 pit);

    Rect Bounds() const;
    bool operator==(const ShadowSprite&) const = default;
};
