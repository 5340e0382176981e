/*
 * Keeps a map of the clip areas that are on, by their objects, and finds the one for an object by
 * walking up from it through its parents. Nested areas narrow each other: 0 to 4 within 2 to 6
 * leaves 2 to 4.
 */
#include "engine/render/ClipArea.h"

#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"

#include <unordered_map>

COMPONENT(ClipArea);

// Areas are few, and every sprite that moves looks for its own.
static std::unordered_map<const Object*, const ClipArea*> Areas;

void ClipArea::Describe(Fields& field)
{
    field.Length("centre", &ClipArea::_centre);
    field.Length("size", &ClipArea::_size);
}

Rect ClipArea::WorldArea() const
{
    const Rect own = GetTransform().Matrix().BoundsOf(Area());
    const Object* parent = GetObject().Parent();
    // Starts at the parent, because from its own object Around would find this same area again.
    const ClipArea* outer = parent ? Around(*parent) : nullptr;
    return outer ? own.Common(outer->WorldArea()) : own;
}

const ClipArea* ClipArea::Around(const Object& object)
{
    for (const Object* above = Areas.empty() ? nullptr : &object; above; above = above->Parent())
        if (const auto found = Areas.find(above); found != Areas.end())
            return found->second;
    return nullptr;
}

void ClipArea::OnEnable()
{
    // The map changes first, so that Around already gives the new answer during the call below.
    Areas[&GetObject()] = this;
    Renderer::SeekPlacesBelow(GetObject());
}
void ClipArea::OnDisable()
{
    Areas.erase(&GetObject());
    Renderer::SeekPlacesBelow(GetObject());
}
