/*
 * Keeps a table from objects to the sorting groups that are on, and walks from an object up
 * through its parents to work out its key for drawing. Enabling, disabling and a new order can
 * change the keys of what stands below, so each ends by telling the Renderer.
 */
#include "engine/render/SortingGroup.h"

#include "engine/render/Renderer.h"
#include "engine/render/SortKey.h"
#include "engine/scene/Template.h"

#include <unordered_map>

COMPONENT(SortingGroup, Component, _order);

// Groups are few, and every sprite that moves looks for its own.
static std::unordered_map<const Object*, const SortingGroup*> Groups;

void SortingGroup::SetOrder(int order)
{
    if (std::exchange(_order, order) != order)
        Renderer::SeekPlacesBelow(GetObject());
}
void SortingGroup::OnEnable()
{
    Groups[&GetObject()] = this;
    Renderer::SeekPlacesBelow(GetObject());
}
void SortingGroup::OnDisable()
{
    Groups.erase(&GetObject());
    Renderer::SeekPlacesBelow(GetObject());
}

const SortingGroup* SortingGroup::At(const Object& object)
{
    const auto found = Groups.find(&object);
    return found == Groups.end() ? nullptr : found->second;
}

SortKey SortKey::Of(const Object& object, int order)
{
    const auto rank = [](const Object& ranked, int itsOrder) {
        return Rank{itsOrder, -ranked.GetTransform().Depth(), ranked.Number()};
    };
    const SortingGroup *outermost = nullptr, *next = nullptr;
    for (const Object* above = Groups.empty() ? nullptr : &object; above; above = above->Parent())
        if (const SortingGroup* group = SortingGroup::At(*above))
        {
            // A group adds its order only once another is found above it, so the outermost counts
            // in Group alone: order 2 inside a group of 3 inside a group of 10 gives Own 5 and
            // Group 10.
            if (next)
                order += next->Order();
            outermost = next = group;
        }
    const Rank own = rank(object, order);
    return {outermost ? rank(outermost->GetObject(), outermost->Order()) : own, own};
}
