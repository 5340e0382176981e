/*
 * Packs the tips into pages when the window is first set up, then lets two buttons leaf through
 * them. Pages does the packing without knowing the window, which passes in a test based on its
 * text mesh. Turn is the one place that shows a page, so opening calls it too.
 */
#include "ui/tutorial/ProtipWindow.h"

#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"

COMPONENT(ProtipWindow);

void ProtipWindow::Describe(Fields& field)
{
    UIWindow::Describe(field);
    field("title", &ProtipWindow::_title);
    field("protips", &ProtipWindow::_protipMesh);
    field("counter", &ProtipWindow::_pageMesh);
    field("previousButton", &ProtipWindow::_previousButton);
    field("nextButton", &ProtipWindow::_nextButton);
    field("pageHeight", &ProtipWindow::_pageHeight);
}

std::vector<std::string> ProtipWindow::Pages(const std::vector<std::string>& tips,
                                             const std::function<bool(const std::string&)>& fits)
{
    // Only the last page can grow, so the order of tips stays. If A and B fit together but not
    // with C, the pages are A with B, then C.
    std::vector<std::string> pages;
    for (const std::string& tip : tips)
        if (std::string longer = pages.empty() ? tip : pages.back() + "\n\n" + tip;
            !pages.empty() && fits(longer))
            pages.back() = std::move(longer);
        else
            pages.push_back(tip);
    return pages;
}

void ProtipWindow::OnInitialize(bool isFirstTime)
{
    if (isFirstTime)
    {
        std::vector<std::string> tips;
        for (const std::string& key : DataManager::GetAllTips())
            tips.push_back(TextManager::GetText(key));
        _pages = Pages(tips, [this](const std::string& text) {
            return _protipMesh->Measure(text).Height() <= _pageHeight;
        });
        _previousButton->Clicked.Add(this, [this] { Turn(-1); });
        _nextButton->Clicked.Add(this, [this] { Turn(1); });
    }
    _cursor = 0;
    Turn(0);
}

void ProtipWindow::Turn(int pages)
{
    const int count = static_cast<int>(_pages.size());
    // Adding the count keeps the remainder from going negative: from page 0 of 5, one back gives
    // 4. An empty list would divide by zero.
    if (count > 0)
        _cursor = (_cursor + pages + count) % count;
    // Opening the window turns by 0 and stays silent.
    if (pages != 0)
        Sound::Play("card_move");
    _title->SetText(_cursor == 0 ? "@Help_ProtipTitle" : "@Help_ProtipTitleContinued");
    _protipMesh->SetText(count > 0 ? _pages[static_cast<std::size_t>(_cursor)] : "");
    _pageMesh->SetText(count > 0 ? TextManager::Format("@Help_Page", _cursor + 1, count) : "");
}
