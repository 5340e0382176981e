/*
 * Keeps one list of the enabled renderers of all worlds and sorts it when one of them is to be
 * drawn. Each renderer remembers its index there, so that leaving only nulls an entry; the gaps
 * are closed later, in OnEnable or InOrder. Sort key and clip area are found together on demand,
 * and forgotten on enabling, moving, a new order or SeekPlacesBelow.
 */
#include "engine/render/Renderer.h"

#include "engine/core/Fields.h"
#include "engine/render/ClipArea.h"
#include "engine/scene/Object.h"

#include <algorithm>
#include <utility>

namespace
{
// All that are on, as they were drawn last, which is nearly the next order. Who leaves makes a gap.
// The first entry is nobody's.
std::vector<Renderer*> Shown{nullptr};
std::size_t Gaps = 0;
} // namespace

void Renderer::Describe(Fields& field)
{
    field("order", &Renderer::_order);
    field("color", &Renderer::_color);
    field("look", &Renderer::_look);
}

Renderer::~Renderer() { Leave(); }

void Renderer::OnEnable()
{
    GetTransform().Add(*this);
    ForgetSortKey();
    // With 100 entries, 51 gaps are needed. Closing comes before _place is taken, since it shifts
    // the indices.
    if (Gaps > Shown.size() / 2)
        CloseGaps();
    _place = Shown.size();
    Shown.push_back(this);
}

void Renderer::OnDisable()
{
    GetTransform().Remove(*this);
    Leave();
}

void Renderer::Leave()
{
    if (!_place)
        return;
    // Zeroing _place lets the destructor call Leave again after OnDisable without counting the gap
    // twice.
    Shown[std::exchange(_place, 0)] = nullptr;
    ++Gaps;
}

void Renderer::CloseGaps()
{
    std::erase(Shown, nullptr);
    // The erasing took the leading null too; index 0 must stay nobody's, as it means "not in the
    // list".
    Shown.insert(Shown.begin(), nullptr);
    Gaps = 0;
    for (std::size_t i = 1; i < Shown.size(); ++i)
        Shown[i]->_place = i;
}

void Renderer::SetOrder(int order)
{
    _order = order;
    ForgetSortKey();
}

void Renderer::FindPlace() const
{
    _key = SortKey::Of(GetObject(), _order);
    _clipArea = ClipArea::Around(GetObject());
    _isKeyKnown = true;
}

void Renderer::SeekPlacesBelow(const Object& object)
{
    for (Renderer* renderer : object.GetAllInChildren<Renderer>())
        renderer->ForgetSortKey();
}

const SortKey& Renderer::GetSortKey() const
{
    if (!_isKeyKnown)
        FindPlace();
    return _key;
}

const ClipArea* Renderer::GetClipArea() const
{
    if (!_isKeyKnown)
        FindPlace();
    return _clipArea.Get();
}

Rect Renderer::Bounds() const { return GetTransform().Matrix().BoundsOf(LocalBounds()); }

const std::vector<Renderer*>& Renderer::InOrder(const World& world)
{
    const auto liesBehind = [](const Renderer* one, const Renderer* other) {
        return one->GetSortKey() < other->GetSortKey();
    };
    CloseGaps();
    if (!std::is_sorted(Shown.begin() + 1, Shown.end(), liesBehind))
    {
        // Stable, so equal keys keep their last order. Places must follow, or Leave would null
        // another renderer's entry.
        std::stable_sort(Shown.begin() + 1, Shown.end(), liesBehind);
        for (std::size_t i = 1; i < Shown.size(); ++i)
            Shown[i]->_place = i;
    }

    // Shared by all calls: asking for another world overwrites it.
    static std::vector<Renderer*> inWorld;
    inWorld.clear();
    for (std::size_t i = 1; i < Shown.size(); ++i)
        if (&Shown[i]->GetObject().GetWorld() == &world)
            inWorld.push_back(Shown[i]);
    return inWorld;
}

Rect BoundsBelow(const Object& object, const Object& seenFrom)
{
    const Affine toViewer = seenFrom.GetTransform().Matrix().Inverse();
    Rect all;
    for (const Renderer* renderer : object.GetAllInChildren<Renderer>())
        if (const Rect local = renderer->LocalBounds(); renderer->IsOn() && !local.IsEmpty())
        {
            const Rect seen = (toViewer * renderer->GetTransform().Matrix()).BoundsOf(local);
            // The first bounds stand alone, so the empty start adds nothing.
            all = all.IsEmpty() ? seen : all.Joined(seen);
        }
    return all;
}

void RaiseOrders(const Object& object, int limit, int by)
{
    // Strictly above: with limit 10 and by 5, 10 stays and 11 becomes 16.
    for (Renderer* renderer : object.GetAllInChildren<Renderer>(Object::Whose::All))
        if (renderer->Order() > limit)
            renderer->SetOrder(renderer->Order() + by);
}
