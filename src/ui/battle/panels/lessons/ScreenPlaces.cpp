/*
 * Turns widgets and tiles into the rectangles on the screen that lessons light up.
 */
#include "ui/battle/panels/lessons/ScreenPlaces.h"

#include "battle/grid/TileBase.h"
#include "data/GameConstants.h"
#include "engine/scene/Object.h"
#include "engine/ui/HitArea.h"
#include "ui/framework/input/IBattleView.h"

// A widget that is null, inactive or without a hit area adds nothing, so the list may stay empty.
void ScreenPlaces::Add(const Object* widget, std::vector<Rect>& places)
{
    constexpr float Margin = 0.03f; // units
    const auto* area = widget && widget->IsActive() ? widget->GetInChildren<HitArea>() : nullptr;
    if (area)
        places.push_back(area->GetTransform().Matrix().BoundsOf(area->Area()).Grown(Margin));
}

TutorialHighlight::Places ScreenPlaces::Of(const Object* widget)
{
    TutorialHighlight::Places places;
    Add(widget, places.Lit);
    return places;
}

// Half a tile times the count goes either way from the middle: 3 gives a square three tiles wide.
Rect ScreenPlaces::Of(const TileBase& tile, float tiles)
{
    const Vec2 half = Vec2{tiles, tiles} * GameConstants::TileHalfSize;
    const IBattleView& view = *IBattleView::Present;
    return {view.FieldToInterface(tile.Position() - half),
            view.FieldToInterface(tile.Position() + half)};
}
