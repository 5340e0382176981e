/*
 * Spreads sprites over a basin and lets a distortion drift across them. Init sets place, depth and
 * size, and adds to the depth that is already there, so it should run once. Update moves the
 * distortion alone.
 */
#include "battle/scenery/Fluid.h"

#include "battle/grid/FieldGrid.h"
#include "engine/render/ClipArea.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/TiledSprite.h"

COMPONENT(Fluid, Component, _sprites, _distortion, _clipArea);

using GameConstants::TileSize;

void Fluid::Init(Cell first, Cell last)
{
    const Vec2 basin = FieldGrid::CornerOf(last - first + Cell{1, 1}); // its size
    const Vec2 surface = basin + Vec2{2, 2} * TileSize;
    GetTransform().SetLocalPosition(FieldGrid::CornerOf(first) + basin / 2);

    // Of several basins, those to the left and below lie nearer.
    GetTransform().SetLocalDepth(GetTransform().LocalDepth() +
                                 static_cast<float>(first.Row + 100 * first.Column) * 0.01f);
    // For a basin of one cell the area runs from -1.5 to 0.5 tiles: flush above and right, a cell
    // further left and below.
    _clipArea->SetArea({-surface / 2, basin / 2});
    for (const auto& sprite : _sprites)
        sprite->SetSize(surface * PixelsPerUnit);
}

void Fluid::Update()
{
    const Vec2 place =
        _distortion->GetTransform().LocalPosition() + Vec2{1, 0.5f} * Time::Game.Delta;
    // The remainder keeps the offset below one tile, however long it drifts.
    _distortion->GetTransform().SetLocalPosition(
        {std::fmod(place.X, TileSize), std::fmod(place.Y, TileSize)});
}
