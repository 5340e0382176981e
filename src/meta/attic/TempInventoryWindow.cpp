/*
 * Shows a list of rune items in a grid of slots, one page at a time. The items come from
 * SetRuneItems or, failing that, from the profile at the first opening. RefreshButtons draws
 * slots, page text and arrows from _runeItems and _page, so it must follow a change to either.
 */
#include "meta/attic/TempInventoryWindow.h"

#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/tooltips/ItemSlot.h"

COMPONENT(TempInventoryWindow, UIWindow, _itemPerPage, _buttons, _pageText, _prevPageButton,
          _nextPageButton);

void TempInventoryWindow::OnInitialize(bool isFirstTime)
{
    if (isFirstTime)
    {
        _prevPageButton->Clicked.Add(this, [this] { OnClickLeft(); });
        _nextPageButton->Clicked.Add(this, [this] { OnClickRight(); });
        if (_runeItems.empty()) // nobody has filled it
            for (const auto& item : UserProfile::Instance()->Game.RuneDifficultyInventory)
                if (item)
                    _runeItems.push_back(*item);
    }
    RefreshButtons();
}

void TempInventoryWindow::SetRuneItems(std::vector<RuneItem> items)
{
    _runeItems = std::move(items);
    _page = 0;
    RefreshButtons();
}

int TempInventoryWindow::PageCount() const
{
    // Rounds up: 33 items at 32 a page make 2 pages, and no items make 0.
    return (static_cast<int>(_runeItems.size()) + _itemPerPage - 1) / _itemPerPage;
}

void TempInventoryWindow::Turn(int step)
{
    Sound::Play("clunk");
    // Adding pages keeps the sum from going below zero: from page 0 of 3, a step of -1 gives (0 +
    // 3 - 1) % 3 = 2. Without pages there is nothing to divide by.
    if (const int pages = PageCount(); pages > 0)
        _page = (_page + pages + step) % pages;
    RefreshButtons();
}

void TempInventoryWindow::RefreshButtons()
{
    // Sized by the page and not by the items, so a part-filled last page still hands over a face
    // for each place.
    std::vector<ItemFace> faces(static_cast<std::size_t>(_itemPerPage));
    const auto first = static_cast<std::size_t>(_page * _itemPerPage);
    for (std::size_t i = 0; i < faces.size() && first + i < _runeItems.size(); ++i)
        faces[i] = ItemFace::Of(_runeItems[first + i]);
    ItemSlot::ShowAll(*_buttons, faces);
    _pageText->SetText(PageCount() > 0 ? Format("{0} / {1}", _page + 1, PageCount())
                                       : std::string());
    for (const Ref<UIButton>& button : {_prevPageButton, _nextPageButton})
        button->SetInteractable(PageCount() > 1);
}
