/*
 * Works out the four corners of dark pictures, measured from the light. A thrown shadow starts as
 * its upright frame and has corners pushed away from the light; a pit gets one of six pictures,
 * turned in quarter steps to fit the sides on which it goes on. Both keep a pointer to their
 * frame, which has to live as long as they do.
 */
#include "battle/lighting/ShadowSprite.h"

#include "data/GameConstants.h"

#include <bit>

namespace
{
using GameConstants::TileHalfSize, GameConstants::TileSize;

int SideOf(float light, float object) // -1, 0 or 1: before, within or behind the object's cell
{
    return light < object - TileHalfSize ? -1 : light > object + TileHalfSize ? 1 : 0;
}

// The picture for a pit and its turn in degrees, by the sides on which it goes on.
struct PitShape
{
    int Picture;
    float Turn;
};
PitShape ShapeOf(int lavaState)
{
    constexpr int Right = 8, Up = 4, Left = 2, Down = 1;
    // The place in the list gives the quarter turns: state 4 is second among the single sides, so
    // it turns by 90 degrees.
    const auto quarter = [](std::initializer_list<int> states, int state) {
        return static_cast<float>(std::find(states.begin(), states.end(), state) - states.begin()) *
               90;
    };
    switch (std::popcount(static_cast<unsigned>(lavaState)))
    {
    case 0:
        return {0, 0};
    case 1:
        return {1, quarter({Right, Up, Left, Down}, lavaState)};
    case 2:
        if (lavaState == (Left | Right) || lavaState == (Up | Down))
            return {2, lavaState == (Up | Down) ? 0.f : 90.f};
        return {3, quarter({Left | Down, Right | Down, Right | Up, Up | Left}, lavaState)};
    case 3:
        // With three sides set, the missing one decides: state 7 leaves 8, first in the list, so
        // no turn.
        return {4, quarter({Right, Up, Left, Down}, 15 - lavaState)};
    default:
        return {5, 0};
    }
}
} // namespace

ShadowSprite ShadowSprite::Thrown(const SpriteFrame& frame, Vec2 light, Vec2 object, float radius,
                                  float greatestLength)
{
    const Vec2 way = object - light;
    // Falls evenly with distance: half the greatest length at half the radius, none from the
    // radius on.
    const Vec2 push =
        way.Normalized() * ((1 - std::min(way.Length() / radius, 1.f)) * greatestLength);
    const int sideX = SideOf(light.X, object.X), sideY = SideOf(light.Y, object.Y);

    // A light beside the object pushes the two near corners as well, each by its share.
    const float shareX = std::clamp((object.X + TileHalfSize - light.X) / TileSize, 0.f, 1.f);
    const float shareY = std::clamp((object.Y + TileHalfSize - light.Y) / TileSize, 0.f, 1.f);
    const auto corner = [&](int x, int y) {
        float share = sideX == -x || sideY == -y ? 1.f : 0.f;
        // A light a quarter tile left of the centre gives shareX 0.75: of the two near corners,
        // the right one moves by three quarters of the push, the left one by a quarter. At the
        // cell's edge these become 1 and 0, as in the case beside it, so the shadow doesn't jump
        // when the light passes.
        if (sideX == 0 && sideY == y)
            share += x > 0 ? shareX : 1 - shareX;
        else if (sideX == x && sideY == 0)
            share += y > 0 ? shareY : 1 - shareY;
        const Vec2 at{x < 0 ? frame.Place.Min.X : frame.Place.Max.X,
                      y < 0 ? frame.Place.Min.Y : frame.Place.Max.Y};
        return way + at + push * share;
    };
    constexpr float Darkness = 0.6f; // light from elsewhere gets there as well
    return {&frame, {corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)}, Darkness};
}

ShadowSprite ShadowSprite::OfPit(int lavaState, Vec2 light, Vec2 pit)
{
    const PitShape shape = ShapeOf(lavaState);
    Collection& pictures = Collection::Get("InGame");
    const SpriteFrame& frame =
        pictures.At(pictures.Show("recover_" + std::to_string(shape.Picture)));
    const Affine turned = Affine::From(pit - light, shape.Turn, {1, 1});
    const auto [min, max] = frame.Place;
    return {&frame,
            {turned.Apply(min), turned.Apply({max.X, min.Y}), turned.Apply(max),
             turned.Apply({min.X, max.Y})}};
}

Rect ShadowSprite::Bounds() const
{
    Rect bounds{Corners[0], Corners[0]};
    for (const Vec2 corner : Corners)
        bounds = bounds.Joined({corner, corner});
    return bounds;
}
