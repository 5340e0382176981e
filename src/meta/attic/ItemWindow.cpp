/*
 * Holds three lists of slots, for inventory, sockets and melting, where an empty optional is a
 * free slot, and moves things by swapping two Places. A click goes to OnClickButton, which finds
 * room with FindEmpty; SwapButton then asks IsRefused before it swaps. After each change Refresh
 * fills the visible slots again from the lists, so the slots on the screen hold no state of their
 * own.
 */
#include "meta/attic/ItemWindow.h"

#include "engine/audio/Sound.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UITabs.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/tooltips/ItemSlot.h"

#include <algorithm>

COMPONENT(ItemWindow, UIWindow, _tabs, _inventory, _sockets, _socketTitle, _sortButton,
          _identifyButton, _transmuteTabButton, _doneButton);

void ItemWindow::OnInitialize(bool isFirstTime)
{
    if (isFirstTime)
    {
        auto& inventory = _items[0];
        const auto& owned = UserProfile::Instance()->Game.RuneDifficultyInventory;
        // Takes no more than fits: of 120 owned items the first 108 come in, and with 10 owned the
        // other 98 slots stay empty. As it happens the first time only, the order made here
        // outlasts closing and opening the window.
        std::copy_n(owned.begin(), std::min(owned.size(), inventory.size()), inventory.begin());
        _tabs->Chosen.Add(this, [this](int tab) {
            Sound::Play("switchon");
            ShowTab(tab);
        });
        _sortButton->Clicked.Add(this, [this] { SortInventory(); });
        _identifyButton->Clicked.Add(this, [this] { OnClickIdentifyAllButton(); });
        _transmuteTabButton->Clicked.Add(this, [this] { ShowTransmuteTab(!_isTransmuteTabOpen); });
        _doneButton->Clicked.Add(this, [this] { HideWindow(); });
    }
    ShowTab(0);
}

// -------------------------------------------------------------------------------------- the rules

std::optional<RuneItem>& ItemWindow::At(Place place)
{
    // The type's number is the index into _items, so the order of SlotType and that of the three
    // lists have to agree. The place itself isn't checked and must lie within its list.
    return _items[static_cast<std::size_t>(place.Type)][static_cast<std::size_t>(place.Index)];
}

ItemWindow::SlotType ItemWindow::OpenSockets() const
{
    return _isTransmuteTabOpen ? SlotType::TransmuteSocket : SlotType::Socket;
}

std::optional<ItemWindow::Place> ItemWindow::FindEmpty(SlotType type) const
{
    const auto& slots = _items[static_cast<std::size_t>(type)];
    const int count = static_cast<int>(slots.size());
    // The search starts at the open tab and wraps round. With tab 1 open it tries slots 36 to 107
    // and then 0 to 35.
    const int first = type == SlotType::Inventory ? _currentTab * TabSize : 0;
    for (int i = 0; i < count; ++i)
        if (const int index = (first + i) % count; !slots[static_cast<std::size_t>(index)])
            return Place{type, index};
    return std::nullopt;
}

// Tokens belong into no socket, and of a unique thing only one may be in use.
bool ItemWindow::IsRefused(Place from, Place to)
{
    // Melting knows no such rule: tokens and several of the same unique thing may lie there.
    if (_isTransmuteTabOpen)
        return false;
    // A swap moves two items, so this is asked once for each, with its old and its new place. An
    // empty slot or a way into the inventory is no reason to refuse.
    const auto isMisplaced = [&](const std::optional<RuneItem>& item, Place old, Place place) {
        if (!item || place.Type == SlotType::Inventory)
            return false;
        if (item->ActionType() == RuneItemActionType::MapToken)
            return true;
        // A unique item that goes from one socket to another was in use before, so it adds no
        // second one.
        if (item->RarityType != RuneRarityType::Unique || old.Type != SlotType::Inventory)
            return false;
        // The target socket is left out, since its item leaves by the same swap; a unique thing
        // may therefore take the place of its like.
        for (int i = 0; i < SocketCount; ++i)
            if (const Place other{SlotType::Socket, i};
                other != place && At(other) && At(other)->CustomName == item->CustomName)
                return true;
        return false;
    };
    return isMisplaced(At(from), from, to) || isMisplaced(At(to), to, from);
}

bool ItemWindow::SwapButton(Place from, Place to)
{
    if (IsRefused(from, to))
        return false;
    std::swap(At(from), At(to));
    // Wearing an item identifies it, melting doesn't. The slot may be empty after the swap, hence
    // the second test.
    if (to.Type == SlotType::Socket && At(to))
        At(to)->IsIdentified = true;
    return true;
}

void ItemWindow::OnClickButton(Place place, bool takesAllOfItsRarity)
{
    if (!At(place))
        return;
    // Kept before the swap, after which the clicked slot may be empty.
    const RuneRarityType rarity = At(place)->RarityType;
    const bool isStored = place.Type == SlotType::Inventory;
    const SlotType target = isStored ? OpenSockets() : SlotType::Inventory;
    // Cuts the index down to the start of its tab: slot 50 gives 50 / 36 * 36 = 36, so the loop
    // below covers slots 36 to 71.
    const int first = isStored ? place.Index / TabSize * TabSize : 0;
    const int count = isStored ? TabSize : SocketCount;
    std::optional<Place> empty = FindEmpty(target);
    if (empty)
        SwapButton(place, *empty);
    // Looks for room again for each item, as the one before may have taken the last slot found. An
    // item that is refused or finds no room stays where it is, and the loop goes on to the next.
    for (int i = first; takesAllOfItsRarity && i < first + count; ++i)
        if (const Place next{place.Type, i}; At(next) && At(next)->RarityType == rarity)
            if (const auto room = FindEmpty(target))
                SwapButton(next, *room);
    Sound::Play("item");
    // If the open tab was full, the item landed in another one, which is opened so that the player
    // sees where it went. ShowTab refreshes by itself.
    if (empty && target == SlotType::Inventory && empty->Index / TabSize != _currentTab)
        return ShowTab(empty->Index / TabSize);
    Refresh();
}

void ItemWindow::SortInventory()
{
    // The empty slots are turned round as well: an item in slot 0 goes to slot 107, in the last
    // tab. A second press restores the order.
    std::ranges::reverse(_items[0]);
    Sound::Play("shaker");
    Refresh();
}

void ItemWindow::OnClickIdentifyAllButton()
{
    Sound::Play("shaker");
    for (int i = 0; i < TabSize; ++i)
        if (auto& item = At({SlotType::Inventory, _currentTab * TabSize + i}))
            item->IsIdentified = true;
    Refresh();
}

// ---------------------------------------------------------------------------------- what is shown

void ItemWindow::ShowTransmuteTab(bool isOpen)
{
    Sound::Play(isOpen ? "coinpickup" : "smack2");
    _isTransmuteTabOpen = isOpen;
    Refresh();
}

void ItemWindow::ShowTab(int tab)
{
    _currentTab = tab;
    // The listener of Chosen calls ShowTab itself, so the tabs are set without notice.
    _tabs->Choose(tab, Notify::No);
    Refresh();
}

void ItemWindow::Refresh()
{
    Fill(*_inventory, SlotType::Inventory, _currentTab * TabSize, TabSize);
    Fill(*_sockets, OpenSockets(), 0, SocketCount);
    _socketTitle->SetText(_isTransmuteTabOpen ? "@UI_ItemWindow_OpenTransmuteTab"
                                              : "@UI_Sigil_Sockets");
    _transmuteTabButton->SetText(_isTransmuteTabOpen ? "@UI_ItemWindow_CloseTransmuteTab"
                                                     : "@UI_ItemWindow_OpenTransmuteTab");
}

void ItemWindow::Fill(UILayoutGroup& slots, SlotType type, int first, int count)
{
    std::vector<Place> places;
    // Places count through the whole inventory and not within the tab: tab 2 shows 72 to 107. The
    // click keeps the place, not the item, and so acts on whatever lies there by then.
    for (int i = first; i < first + count; ++i)
        places.push_back({type, i});
    slots.Fill<ItemSlot>(places, [this](ItemSlot& slot, Place place) {
        slot.Show(At(place) ? ItemFace::Of(*At(place)) : ItemFace());
        slot.Clicked.Set(this, [this, place] { OnClickButton(place, Input::IsControlHeld()); });
    });
}
