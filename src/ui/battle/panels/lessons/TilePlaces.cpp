#include "ui/battle/panels/lessons/TilePlaces.h"

#include "battle/grid/TileBase.h"
#include "data/GameConstants.h"
#include "ui/framework/input/IBattleView.h"

Rect ScreenPlaces::Of(const TileBase& tile, float tiles)
{
    const Vec2 half = Vec2{tiles, tiles} * GameConstants::TileHalfSize;
    const IBattleView& view = *IBattleView::Present;
    return {view.FieldToInterface(tile.Position() - half),
            view.FieldToInterface(tile.Position() + half)};
}
