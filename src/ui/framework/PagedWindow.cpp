/*
 * Runs a window in which each tab leads to one page. ShowTabs rebuilds _offered, the list that tab
 * numbers index, and Turn then makes one page the seen one, switches the others off and refreshes
 * the purse and the marks on the tabs. Tab clicks, initialization and Open in a visible window all
 * go through Turn, which keeps _page, the chosen tab and the active page object in step. ShowTabs
 * has to run before Turn, as Turn looks its page up in _offered.
 */
#include "ui/framework/PagedWindow.h"

#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UITabs.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/widgets/UICounter.h"

#include <algorithm>

COMPONENT(PagedWindow, UIWindow, _tabs, _pages, _purse, _counter, _purseWords, _purseIcon);

void PagedWindow::OnInitialize(bool isFirstTime)
{
    // Added once only; a second handler on the same signal would turn the page twice for one
    // click.
    if (isFirstTime)
    {
        _tabs->Chosen.Add(this,
                          [this](int tab) { Turn(*_offered[static_cast<std::size_t>(tab)]); });
        for (const Ref<UpgradePage>& page : _pages)
        {
            page->Done.Add(this, [this] { HideWindow(); });
            page->Changed.Add(this, [this, &page = *page] {
                // A page that isn't seen may change too, and must not write its purse over that of
                // the seen one.
                if (&page == _page.Get())
                    ShowPurse(false);
                OnPageChanged();
            });
        }
    }
    ShowTabs();
    Turn(*_page);
    // After Turn, which has just carried IsDirty() over from the page that was left; the window
    // begins unchanged.
    _wasDirty = false;
}

void PagedWindow::OnDisable()
{
    UIWindow::OnDisable();
    for (const Ref<UpgradePage>& page : _pages)
        if (page)
            page->OnWindowClosed();
}

void PagedWindow::ShowTabs()
{
    _offered.clear();
    std::vector<std::string> titles;
    for (const Ref<UpgradePage>& page : _pages)
        if (page->IsOffered())
        {
            _offered.push_back(page.Get());
            titles.push_back(page->TabTitle());
        }
    // A null _page isn't in the list, so its WhyLocked() is never asked. At least one page has to
    // be offered, as front() needs an element.
    if (!Contains(_offered, _page.Get()) || !_page->WhyLocked().empty())
        _page = _offered.front();
    _tabs->SetTexts(titles);
    _tabs->GetObject().SetActive(titles.size() > 1);
    for (int i = 0; i < _tabs->Count(); ++i)
    {
        const std::string reason = _offered[static_cast<std::size_t>(i)]->WhyLocked();
        UIToggle& tab = _tabs->Tab(i);
        tab.SetInteractable(reason.empty());
        if (auto* words = tab.GetObject().GetComponent<UITooltipObject>())
            words->Title = reason;
    }
}

void PagedWindow::Open(UpgradePage& page)
{
    if (IsWindowVisible())
        Turn(page);
    else
        _page = &page;
}

void PagedWindow::Turn(UpgradePage& page)
{
    const bool isTurned = _page.Get() != &page;
    // Before _page changes, while IsDirty() still asks the page being left. Once true it stays so
    // until the next initialization.
    _wasDirty = IsDirty();
    _page = &page;
    for (const Ref<UpgradePage>& one : _pages)
        one->GetObject().SetActive(one.Get() == &page);
    const auto tab = std::ranges::find(_offered, &page) - _offered.begin();
    // Without a notice, since Chosen is what calls Turn.
    _tabs->Choose(static_cast<int>(tab), Notify::No);
    page.Show();
    ShowPurse(true);
    ShowWaiting();
    // Whoever turned it by keys goes on where the page begins.
    auto* panel = GetObject().GetComponent<UIPanel>();
    if (UIItem* first = page.First(); first && isTurned && panel && panel->Focused())
        panel->Focus(first);
    OnPageChanged();
}

// What can be spent on pages that aren't seen stands on their tabs, and which of them are new.
void PagedWindow::ShowWaiting()
{
    for (int i = 0; i < _tabs->Count(); ++i)
        if (Object* mark = _tabs->Tab(i).GetObject().FindChild("Waiting"))
        {
            const UpgradePage* page = _offered[static_cast<std::size_t>(i)];
            const int amount = page->Purse().Amount.value_or(0);
            // The seen page has no mark, nor has a locked one. Of the others, a new page shows
            // "New" in place of its amount; one that isn't new shows an amount of 3 as "3" and an
            // amount of 0 not at all.
            const bool isShown = page != _page.Get() && page->WhyLocked().empty();
            const bool isNew = isShown && page->IsNew();
            mark->SetActive(isShown && !isNew && amount > 0);
            mark->Parent()->FindChild("New")->SetActive(isNew);
            mark->FindChild("Text")->GetComponent<TextMesh>()->SetText(Format("{0:#,0}", amount));
        }
}

// From the right: the number, and what stands before it.
void PagedWindow::ShowPurse(bool isNew)
{
    if (!_purse)
        return;
    constexpr float Gap = 6; // base pixels
    const UpgradePage::PurseText purse = _page->Purse();
    _purseWords->SetText(purse.Words);
    _purseIcon->SetSprite(purse.Icon);
    _purse->SetColor(purse.Tint);
    float width = 0; // units
    if (!purse.Amount)
        _purse->SetText({});
    else
    {
        isNew ? _counter->Set(*purse.Amount) : _counter->RunTo(*purse.Amount);
        // Measures the final amount, not the one the counter is passing through, so the words keep
        // their place while it runs. Without an amount the width stays 0 and the words stand where
        // the number would end.
        width = _purse->Measure(Format("{0:#,0}", *purse.Amount)).Width() / PixelsPerUnit +
                Gap / PixelsPerUnit;
    }
    const Vec2 before = _purse->GetTransform().LocalPosition() - Vec2{width, 0};
    _purseWords->GetTransform().SetLocalPosition(before);
    _purseIcon->GetTransform().SetLocalPosition(before -
                                                _purseIcon->LocalBounds().Size() / 2 * Vec2{1, 0});
}
