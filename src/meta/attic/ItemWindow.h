// Rune items in three tabs, beside the nine sockets that they are put into, or those in which they
// are melted. A click moves one over, with Control all of its rarity. Whatever is moved here stays
// in this window.
#pragma once

#include "data/progress/RuneItem.h"
#include "ui/framework/UIWindow.h"

#include <array>

class ItemSlot;
class TextMesh;
class UIButton;
class UILayoutGroup;
class UITabs;

class ItemWindow : public UIWindow
{
public:
    enum class SlotType { Inventory, Socket, TransmuteSocket };
    struct Place
    {
        SlotType Type = SlotType::Inventory;
        int Index = 0;
        bool operator==(const Place&) const = default;
    };
    static constexpr int TabCount = 3, TabSize = 36, SocketCount = 9;

    std::optional<RuneItem>& At(Place place);
    void OnClickButton(Place place, bool takesAllOfItsRarity);
    bool SwapButton(Place from, Place to); // false: refused
    void SortInventory();                  // turns its order round
    void OnClickIdentifyAllButton();       // what the open tab holds
    void ShowTransmuteTab(bool isOpen);
    void ShowTab(int tab);

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    std::optional<Place> FindEmpty(SlotType type) const; // from the open tab on
    SlotType OpenSockets() const;
    bool IsRefused(Place from, Place to);
    void Refresh();
    void Fill(UILayoutGroup& slots, SlotType type, int first, int count);

    Ref<UITabs> _tabs;
    Ref<UILayoutGroup> _inventory, _sockets;
    Ref<TextMesh> _socketTitle;
    Ref<UIButton> _sortButton, _identifyButton, _transmuteTabButton, _doneButton;

    std::array<std::vector<std::optional<RuneItem>>, 3> _items = {
        std::vector<std::optional<RuneItem>>(TabCount * TabSize),
        std::vector<std::optional<RuneItem>>(SocketCount),
        std::vector<std::optional<RuneItem>>(SocketCount)}; // by type
    int _currentTab = 0;
    bool _isTransmuteTabOpen = false;
};
