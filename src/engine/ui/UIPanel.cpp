#include "engine/ui/UIPanel.h"

#include "engine/core/Contains.h"
#include "engine/input/Input.h"
#include "engine/render/ClipArea.h"
#include "engine/scene/Template.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIPointer.h"
#include "engine/ui/UIScrollArea.h"
#include "engine/ui/UISteered.h"

#include <cmath>

COMPONENT(UIPanel, Component, HearsArrows, _first, _last);

static std::vector<UIPanel*> Open; // the last one has the keys

// A key is heard by whoever had the keys when the frame began: neither what it opens nor what it
// uncovers hears it once more.
static UIPanel* Hearing()
{
    static long frame = -1;
    static Ref<UIPanel> hearing;
    if (std::exchange(frame, Time::Frame) != Time::Frame)
        hearing = UIPanel::Current();
    return hearing.Get();
}

const std::vector<UIPanel*>& UIPanel::AllOpen() { return Open; }

UIPanel* UIPanel::Current() { return Open.empty() ? nullptr : Open.back(); }

void UIPanel::OnEnable() { TakeKeys(); }

void UIPanel::TakeKeys()
{
    Hearing();
    std::erase(Open, this);
    Open.push_back(this);
}

void UIPanel::OnDisable()
{
    Hearing();
    std::erase(Open, this);
    Focus(nullptr);
}

std::vector<UIItem*> UIPanel::Items() const
{
    std::vector<UIItem*> items;
    for (UIItem* item : GetObject().GetAllInChildren<UIItem>())
        if (item->IsOn() && item->IsReachedByKeys && item->GetObject().GetInChildren<HitArea>() &&
            item->GetObject().GetInParents<UIPanel>() == this)
            items.push_back(item);
    if (const auto last = std::ranges::find(items, _last.Get()); last != items.end())
        std::rotate(last, last + 1, items.end());
    if (_first && _first->IsOn() && !Contains(items, _first.Get())) // a list's bar
        items.insert(items.begin(), _first.Get());
    return items;
}

void UIPanel::Focus(UIItem* item)
{
    if (_focused.Get() == item)
        return;
    UIItem* last = std::exchange(_focused, item).Get();
    if (last)
        last->SetOver(false);
    if (item)
    {
        UIPointer::Rest();
        item->SetOver(true);
    }
    if (_focused)
        if (auto* area = item->GetObject().GetInParents<UIScrollArea>())
            area->Show(item->GetObject());
}

// Rows that a list has scrolled out of sight are reached only from within the list.
bool UIPanel::CanReach(const UIItem& item) const
{
    const ClipArea* clip = ClipArea::Around(item.GetObject());
    return !clip || clip->Shows(item.Position()) || clip == ClipArea::Around(_focused->GetObject());
}

void UIPanel::FocusFirst()
{
    auto items = Items();
    if (_first && _first->IsOn())
        items.insert(items.begin(), _first.Get());
    const auto usable =
        std::ranges::find_if(items, [](auto* item) { return item->CanBePressed(); });
    Focus(usable != items.end() ? *usable : items.empty() ? nullptr : items.front());
}

// A question whose safe answer comes first only points at that. Of several main items, none is
// meant.
void UIPanel::PressMain()
{
    if (_first && _first->IsOn() && !_first->IsMain)
        return Focus(_first.Get());
    UIItem* main = nullptr;
    for (UIItem* item : Items())
        if (item->IsMain && item->CanBePressed() && std::exchange(main, item))
            return;
    if (main)
        main->Click();
}

static Rect AreaOf(const UIItem& item)
{
    const auto* area = item.GetObject().GetInChildren<HitArea>();
    return area ? area->GetTransform().Matrix().BoundsOf(area->Area())
                : Rect::Around(item.Position(), {});
}

// How far it is to where an arrow may lead; none: not there. Up and down it goes to the next row,
// sideways along the row. If nothing follows there, it leaves the whole group, but never for what
// stands above: tabs, and the button that closes it all. What lies beside rather than ahead, as a
// button on a row, comes last.
static std::optional<float> Detour(const Rect& from, const Rect& group, const Rect& to,
                                   Vec2 direction)
{
    constexpr float Overlap = 0.4f;           // of the smaller one: towers stand before each other
    constexpr float Slant = 0.1f;             // decides between those that are as near
    constexpr float Later = 100, Last = 1000; // units
    const bool isSideways = direction.X != 0;
    const Vec2 way = to.Centre() - from.Centre();
    const float along = Dot(way, direction), aslant = std::abs(Cross(way, direction));
    const Vec2 gap = {std::max(to.Min.X - from.Max.X, from.Min.X - to.Max.X),
                      std::max(to.Min.Y - from.Max.Y, from.Min.Y - to.Max.Y)};
    const float ahead = isSideways ? gap.X : gap.Y, aside = isSideways ? gap.Y : gap.X;
    const bool isInColumn = gap.X < -Overlap * std::min(from.Size().X, to.Size().X);
    const bool isInRow = gap.Y < -Overlap * std::min(from.Size().Y, to.Size().Y);
    const bool isStraightOn = isSideways ? isInRow : isInColumn;
    const bool isWithin = isInRow && isInColumn;
    const bool isOutside =
        way.Y < 0 && (direction.X > 0 ? to.Min.X > group.Max.X : to.Max.X < group.Min.X);
    if (along < 0.01f || aside > along * 2 ||
        (!isStraightOn && (isSideways ? !isOutside : isInRow)))
        return {};
    return std::max(ahead, 0.f) + std::max(aside, 0.f) + Slant * (along + aslant) +
           (isWithin ? Last : 0) + (isSideways && !isInRow ? Later : 0);
}

bool UIPanel::MoveFocus(Vec2 direction)
{
    if (!_focused || !_focused->IsOn())
    {
        FocusFirst();
        return Focused();
    }
    const auto items = Items();
    const Rect from = AreaOf(*_focused);
    const ClipArea* list = ClipArea::Around(_focused->GetObject());
    Rect group = list ? list->WorldArea() : from;
    for (const UIItem* item : items)
        if (!list && item->GetObject().Parent() == _focused->GetObject().Parent())
            group = group.Joined(AreaOf(*item));

    UIItem* nearest = nullptr;
    float least = 0;
    for (UIItem* item : items)
    {
        const auto detour = Detour(from, group, AreaOf(*item), direction);
        if (item == _focused.Get() || !detour || !CanReach(*item))
            continue;
        if (!nearest || *detour < least)
        {
            nearest = item;
            least = *detour;
        }
    }
    // Where nothing lies above, there is still the button that closes it all.
    if (!nearest && direction.Y > 0 && Contains(items, _last.Get()) &&
        AreaOf(*_last).Centre().Y > from.Max.Y)
        nearest = _last.Get();
    if (nearest)
        Focus(nearest);
    return nearest;
}

void UIPanel::FocusNext(int step)
{
    const auto items = Items();
    const int count = static_cast<int>(items.size());
    if (count == 0)
        return;
    const auto at = std::find(items.begin(), items.end(), _focused.Get());
    if (at == items.end() && step > 0)
        return FocusFirst();
    const int place = at == items.end() ? 0 : static_cast<int>(at - items.begin());
    Focus(items[static_cast<std::size_t>((place + step + count) % count)]);
}

bool UIPanel::Steer(Vec2 direction)
{
    auto* steered = _focused ? _focused->GetObject().GetInParents<UISteered>() : nullptr;
    return steered && steered->Steer(direction);
}

void UIPanel::Update()
{
    if (Current() != this || Hearing() != this)
        return;
    if (_focused && !_focused->IsOn())
        Focus(nullptr);
    if (!UIPointer::IsResting())
        Focus(nullptr);
    if (!HearsKeys)
        return;

    const std::pair<KeyCode, Vec2> arrows[] = {{KeyCode::LeftArrow, {-1, 0}},
                                               {KeyCode::RightArrow, {1, 0}},
                                               {KeyCode::UpArrow, {0, 1}},
                                               {KeyCode::DownArrow, {0, -1}}};
    for (const auto& [key, direction] : arrows)
        if (Input::IsPressed(key) && !Steer(direction) && HearsArrows)
            MoveFocus(direction);
    if (Input::IsPressed(KeyCode::Tab))
        FocusNext(Input::IsShiftHeld() ? -1 : 1);
    const bool isReturn =
        Input::IsPressed(KeyCode::Return) || Input::IsPressed(KeyCode::KeypadEnter);
    if (_focused && (isReturn || Input::IsPressed(KeyCode::Space)))
        _focused->Click();
    else if (isReturn)
        PressMain();
}
