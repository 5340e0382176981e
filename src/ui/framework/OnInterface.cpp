/*
 * Converts an area seen by one camera into the coordinates of the last camera that draws to the
 * window, by way of the screen. An object that no camera shows keeps its area unconverted.
 */
#include "ui/framework/OnInterface.h"

#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/World.h"

Rect OnInterface(const Rect& area, const Camera& shownBy)
{
    const Camera* interface = &shownBy; // the last one that draws
    // Cameras with a target draw into a picture and don't count; if none is left, the area stays
    // as it is.
    for (const Camera* camera : Camera::InOrder(shownBy.GetObject().GetWorld()))
        if (!camera->Target())
            interface = camera;
    if (interface == &shownBy)
        return area;
    return {interface->ScreenToWorld(shownBy.WorldToScreen(area.Min)),
            interface->ScreenToWorld(shownBy.WorldToScreen(area.Max))};
}

Rect OnInterface(const Object& object)
{
    const Rect area = BoundsBelow(object, object.GetWorld().Screen());
    const Camera* camera = Camera::Showing(object);
    return camera ? OnInterface(area, *camera) : area;
}
