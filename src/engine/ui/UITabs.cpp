/*
 * Fills the rows of the UILayoutGroup on the same object with one toggle for each icon or text,
 * and shows the page whose index is the current one. A click on a tab leads to Choose, which sets
 * all toggles without notice, switches the pages and raises Chosen only if the index is new.
 */
#include "engine/ui/UITabs.h"

#include "engine/core/Missing.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"

COMPONENT(UITabs, Component, _texts, _icons, _pages, _width, _current);

void UITabs::Awake()
{
    MakeTabs();
    ShowPage();
}

int UITabs::Count() const
{
    return static_cast<int>(_icons.empty() ? _texts.size() : _icons.size());
}

void UITabs::SetTexts(std::vector<std::string> texts)
{
    _texts = std::move(texts);
    // Icons go before texts in Count and MakeTabs, so old ones would hide the new texts.
    _icons.clear();
    MakeTabs();
}

UIToggle& UITabs::Tab(int index) const
{
    return GetObject().GetComponent<UILayoutGroup>()->Row<UIToggle>(index);
}

void UITabs::MakeTabs()
{
    auto& row = *GetObject().GetComponent<UILayoutGroup>();
    const int count = Count();
    // There is one gap fewer than there are tabs, so one is added before dividing: width 320,
    // spacing 10 and 3 tabs give 330 / 3 - 10 = 100.
    if (_width > 0 && count > 0)
        row.ItemSize.X =
            (_width + row.ItemSpacing.X) / static_cast<float>(count) - row.ItemSpacing.X;
    row.SetRowCount(count);
    for (int i = 0; i < count; ++i)
    {
        UIToggle& tab = Tab(i);
        tab.SetSize(row.ItemSize);
        if (_icons.empty())
            tab.SetText(_texts[static_cast<std::size_t>(i)]);
        else
            tab.SetIcon(_icons[static_cast<std::size_t>(i)]);
        tab.SetToggled(i == _current, Notify::No);
        tab.Clicked.Set(this, [this, i] { Choose(i); });
    }
}

void UITabs::Choose(int tab, Notify notify)
{
    const bool isNew = std::exchange(_current, tab) != tab;
    // Needed even when the tab isn't new: a toggle flips itself when clicked, so the chosen one
    // would go off.
    for (int i = 0; i < Count(); ++i)
        Tab(i).SetToggled(i == tab, Notify::No);
    ShowPage();
    if (isNew && notify == Notify::Yes)
        Chosen.Raise(tab);
}

void UITabs::ShowPage()
{
    for (std::size_t i = 0; i < _pages.size(); ++i)
        if (Object* page = GetObject().Parent()->FindChild(_pages[i]))
            page->SetActive(static_cast<int>(i) == _current);
        else
            Missing::Note("page", _pages[i]);
}
