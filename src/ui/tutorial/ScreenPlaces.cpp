#include "ui/tutorial/ScreenPlaces.h"

#include "engine/render/Camera.h"
#include "engine/scene/Object.h"
#include "engine/ui/HitArea.h"
#include "ui/framework/OnInterface.h"

void ScreenPlaces::Add(const Object* widget, std::vector<Rect>& places)
{
    constexpr float Margin = 0.03f; // units
    const auto* area = widget && widget->IsActive() ? widget->GetInChildren<HitArea>() : nullptr;
    if (!area)
        return;
    const Rect place = area->GetTransform().Matrix().BoundsOf(area->Area());
    const Camera* camera = Camera::Showing(area->GetObject());
    places.push_back((camera ? OnInterface(place, *camera) : place).Grown(Margin));
}

TutorialHighlight::Places ScreenPlaces::Of(const Object* widget)
{
    TutorialHighlight::Places places;
    Add(widget, places.Lit);
    return places;
}
