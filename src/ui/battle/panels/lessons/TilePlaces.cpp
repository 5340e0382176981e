/*
 * Finds a tile's rectangle in the interface by way of the battle view, which has to exist, and
 * tells from its middle whether the tile can be pointed at.
 */
#include "ui/battle/panels/lessons/TilePlaces.h"

#include "battle/grid/TileBase.h"
#include "data/GameConstants.h"
#include "engine/render/Camera.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/input/IBattleView.h"

Rect ScreenPlaces::Of(const TileBase& tile, float tiles)
{
    const Vec2 half = Vec2{tiles, tiles} * GameConstants::TileHalfSize;
    const IBattleView& view = *IBattleView::Present;
    return {view.FieldToInterface(tile.Position() - half),
            view.FieldToInterface(tile.Position() + half)};
}

bool ScreenPlaces::IsFree(const TileBase& tile)
{
    const Object& screen = IBattleView::Present->ParentOfTexts();
    const Camera* camera = Camera::Showing(screen);
    const Vec2 middle = Of(tile).Centre();
    // Only the middle counts: a tile whose edge is covered is still free.
    return camera && camera->VisibleArea().Contains(middle) &&
           !UIPointer::TopmostAt(screen.GetWorld(), camera->WorldToScreen(middle));
}
