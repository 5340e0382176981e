/*
 * Tells whether a point of the world lies on an object, and how high that object lies among
 * others. Areas that are on stand in one shared list. Unless they are given, the rectangle and the
 * sort key both come from a renderer that Seen looks up and remembers. An area with nothing to be
 * seen takes the key of the area above it in the tree.
 */
#include "engine/ui/HitArea.h"

#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/ClipArea.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIItem.h"

COMPONENT(HitArea);

static std::vector<HitArea*> Areas;

void HitArea::Describe(Fields& field)
{
    field("size", &HitArea::_size);
    field("offset", &HitArea::_offset);
    field("least", &HitArea::_least);
    field("round", &HitArea::_isRound);
    field("order", &HitArea::_order);
    field("aboveGroups", &HitArea::_isAboveGroups);
}

void HitArea::OnEnable() { Areas.push_back(this); }
void HitArea::OnDisable() { std::erase(Areas, this); }
const std::vector<HitArea*>& HitArea::All() { return Areas; }

static void FindLowest(const Object& object, const Renderer*& lowest)
{
    for (std::size_t i = 0; i < object.ChildCount(); ++i)
    {
        const Object& child = object.Child(i);
        if (!child.IsLiving() || !child.IsSelfActive() || child.GetComponent<HitArea>())
            continue;
        const auto* renderer = child.GetComponent<Renderer>();
        // Among equal keys the first one found stays.
        if (renderer && (!lowest || renderer->GetSortKey() < lowest->GetSortKey()))
            lowest = renderer;
        FindLowest(child, lowest);
    }
}

// What the area belongs to: the renderer on its object, or the lowest one below. Parts with areas
// of their own, such as the buttons of a window, stand for themselves.
const Renderer* HitArea::Seen() const
{
    // A remembered renderer below counts while it is on, and one on the object itself even when it
    // is off. If nothing was found, the search is made again at the next call.
    if (_seen && (_seen->IsOn() || &_seen->GetObject() == &GetObject()))
        return _seen.Get();
    const Renderer* seen = GetObject().GetComponent<Renderer>();
    if (!seen)
        FindLowest(GetObject(), seen);
    _seen = seen;
    return seen;
}

SortKey HitArea::GetSortKey() const
{
    if (_order)
    {
        SortKey key = SortKey::Of(GetObject(), *_order);
        // With its own key as group, the order is compared with whole groups.
        if (_isAboveGroups)
            key.Group = key.Own;
        return key;
    }
    if (const Renderer* seen = Seen())
        return SortKey::Of(seen->GetObject(), seen->Order());

    // Nothing is seen of it: it lies on the area in which it stands.
    const Object* parent = GetObject().Parent();
    // The search starts at the parent: from the object itself it would find this very area, and
    // GetSortKey would call itself without end.
    const HitArea* below = parent ? parent->GetInParents<HitArea>() : nullptr;
    if (!below)
        return SortKey::Of(GetObject(), 0);
    SortKey key = below->GetSortKey();
    // A key outside of groups has a group equal to itself. The new number would break that, so the
    // group is made to follow; inside a group it stays.
    const bool isGrouped = !(key.Group == key.Own);
    key.Own.Number = GetObject().Number();
    if (!isGrouped)
        key.Group = key.Own;
    return key;
}

Rect HitArea::Area() const
{
    // A set area goes before a size, and a size before what is seen. Bounds of a renderer on
    // another object come in world space and are brought into this one's.
    Rect area;
    if (_area)
        area = *_area;
    else if (_size != Vec2{})
        area = Rect::Around(_offset / PixelsPerUnit, _size / PixelsPerUnit);
    else if (const Renderer* seen = Seen())
        area = &seen->GetObject() == &GetObject()
                   ? seen->LocalBounds()
                   : GetTransform().Matrix().Inverse().BoundsOf(seen->Bounds());
    // Half of what is missing is added on both sides. An area of 12 × 30 with a least of 20 × 20
    // grows by 4 at the left and right and not in height, giving 20 × 30.
    const Vec2 missing = _least / PixelsPerUnit - area.Size();
    const Vec2 grown = {std::max(missing.X, 0.f) / 2, std::max(missing.Y, 0.f) / 2};
    return {area.Min - grown, area.Max + grown};
}

bool HitArea::Contains(Vec2 point) const
{
    const Affine& matrix = GetTransform().Matrix();
    // A matrix that is flattened to nothing has no inverse.
    if (matrix.Area() == 0)
        return false;
    const Vec2 local = matrix.Inverse().Apply(point);
    const Rect area = Area();
    if (area.IsEmpty() || !area.Contains(local))
        return false;
    const Vec2 way = local - area.Centre(), radius = area.Size() / 2;
    // An ellipse in the rectangle. In an area of 40 × 20, a point 15 and 8 from the centre gives
    // 0.5625 + 0.64, more than 1, and is outside. The check for an empty area above keeps the
    // radius from being zero.
    if (_isRound && Vec2{way.X / radius.X, way.Y / radius.Y}.SquaredLength() > 1)
        return false;
    for (const Rect& hole : _holes)
        if (hole.Contains(local))
            return false;
    // Holes are compared in the object's space, but the clip area takes the point in the world.
    const ClipArea* clip = ClipArea::Around(GetObject());
    return !clip || clip->Shows(point);
}

bool HitArea::IsUnderPointer() const
{
    const Camera* camera = Camera::Showing(GetObject());
    const auto pixel = Input::PointerPosition();
    return IsOn() && camera && pixel && Contains(camera->ScreenToWorld(*pixel));
}

UIItem* HitArea::Item() const { return GetObject().GetInParents<UIItem>(); }

std::optional<Vec2> HitArea::Pixel() const
{
    const Camera* camera = Camera::Showing(GetObject());
    if (!camera || !IsOn())
        return {};
    return camera->WorldToScreen(GetTransform().ToWorld(Area().Centre()));
}
