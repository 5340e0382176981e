/*
 * Finds where panels and widgets lie on the interface, for the tutorial to highlight. Both kinds
 * of shape go through OnScreen; widgets are reduced to their hit area first.
 */
#include "ui/tutorial/ScreenPlaces.h"

#include "engine/render/Camera.h"
#include "engine/scene/Object.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/ui/HitArea.h"
#include "ui/framework/OnInterface.h"

static Rect OnScreen(const Component& shown, const Rect& area)
{
    const Rect place = shown.GetTransform().Matrix().BoundsOf(area);
    // Without a camera showing the object, its bounds are returned unconverted.
    const Camera* camera = Camera::Showing(shown.GetObject());
    return camera ? OnInterface(place, *camera) : place;
}

Rect ScreenPlaces::Of(const SlicedSprite& panel) { return OnScreen(panel, panel.LocalBounds()); }

Rect ScreenPlaces::Of(const HitArea& area) { return OnScreen(area, area.Area()); }

void ScreenPlaces::Add(const Object* widget, std::vector<Rect>& places)
{
    constexpr float Margin = 0.03f; // units
    // A missing or inactive widget, or one without a hit area, adds no place.
    const auto* area = widget && widget->IsActive() ? widget->GetInChildren<HitArea>() : nullptr;
    if (area)
        places.push_back(Of(*area).Grown(Margin));
}

TutorialHighlight::Places ScreenPlaces::Of(const Object* widget)
{
    TutorialHighlight::Places places;
    Add(widget, places.Lit);
    return places;
}
