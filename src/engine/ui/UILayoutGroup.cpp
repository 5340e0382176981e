/*
 * Places the active children of an object in equal cells, and keeps a pool of rows copied from its
 * first child. SetRowCount makes missing rows, switches them on or off and ends in Refresh, which
 * sets positions and works out the extent. Refresh then hands that extent to a scroll area around
 * it, if this object is its content.
 */
#include "engine/ui/UILayoutGroup.h"

#include "engine/scene/Template.h"
#include "engine/ui/UIScrollArea.h"

#include <cassert>

COMPONENT(UILayoutGroup, Component, ItemSize, ItemSpacing, Layout, HorizontalAlignment,
          VerticalAlignment, ItemPerRow);

void UILayoutGroup::Refresh()
{
    std::vector<Object*> shown;
    for (std::size_t i = 0; i < GetObject().ChildCount(); ++i)
        if (Object& child = GetObject().Child(i); child.IsLiving() && child.IsSelfActive())
            shown.push_back(&child);

    const int count = static_cast<int>(shown.size());
    const int columns = Layout == LayoutType::Horizontal ? std::max(count, 1)
                        : Layout == LayoutType::Vertical ? 1
                                                         : std::max(ItemPerRow, 1);
    // Rounded up: 7 children in 3 columns take (7 + 2) / 3 = 3 rows. Without children it is 0,
    // which `steps` keeps from going negative.
    const int rows = (count + columns - 1) / columns;
    const auto steps = [](int places) { return static_cast<float>(std::max(places - 1, 0)); };

    const Vec2 step = (ItemSize + ItemSpacing) / PixelsPerUnit;
    const Vec2 extent = step * Vec2{steps(std::min(columns, count)), steps(rows)};
    // Left or top counts as 0, centre as 1, the far side as 2. Three cells 32 wide and 4 apart
    // span 72 from first to last centre, so centred ones begin at -36.
    const Vec2 origin = -extent * Vec2{static_cast<float>(HorizontalAlignment) / 2,
                                       static_cast<float>(VerticalAlignment) / 2};
    for (int i = 0; i < count; ++i)
    {
        Transform& place = shown[static_cast<std::size_t>(i)]->GetTransform();
        place.SetLocalPosition(
            origin + step * Vec2{static_cast<float>(i % columns), static_cast<float>(i / columns)});
        place.SetLocalDepth(0);
    }

    const Vec2 way = extent * PixelsPerUnit;
    // The way runs between cell centres, so one cell is added. Sizes may be negative: five rows of
    // -20 with -4 between them give 96 + 20 = 116.
    _extent = count == 0 ? Vec2{}
                         : Vec2{std::abs(way.X) + std::abs(ItemSize.X),
                                std::abs(way.Y) + std::abs(ItemSize.Y)};
    if (auto* list = GetObject().GetInParents<UIScrollArea>();
        list && list->Content() == &GetObject())
        list->TakeLengthOf(*this);
}

void UILayoutGroup::SetRowCount(int count)
{
    assert(GetObject().ChildCount() > 0 && "rows are copies of the first child");
    Object& pattern = GetObject().Child(0);
    if (pattern.IsSelfActive())
        pattern.SetActive(false);
    _rowCount = count;
    // The pattern is not counted, and rows from earlier calls are used again, so only the missing
    // ones are copied.
    for (int made = static_cast<int>(GetObject().ChildCount()) - 1; made < count; ++made)
    {
        const Component* any = pattern.GetComponent<Component>();
        assert(any && "the pattern of the rows needs a component");
        Component* row = Template::Copy(*any, GetObject());
        row->GetObject().SetName(pattern.Name() + std::to_string(made + 1));
    }
    for (int i = 0; i + 1 < static_cast<int>(GetObject().ChildCount()); ++i)
        if (Object& row = Row(i); row.IsLiving())
            row.SetActive(i < count);
    Refresh();
}

Object& UILayoutGroup::Row(int index) const
{
    return GetObject().Child(static_cast<std::size_t>(index) + 1);
}
