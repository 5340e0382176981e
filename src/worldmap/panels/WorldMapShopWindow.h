// The shop: cards for the map, places on the belt and for sigils, and curiosities. Whatever is
// bought belongs to the player and is saved within the click, and so does the gift that he finds
// there once a day. A run has other shelves.
#pragma once

#include "data/progress/ShopItemData.h"
#include "profile/world/WorldMapRecords.h"
#include "ui/framework/UIWindow.h"

class TextMesh;
class UIButton;
class UICounter;
class UILayoutGroup;
class UIPrice;
class WorldMapShopItem;

class WorldMapShopWindow : public UIWindow
{
public:
    // New goods, if the player has won since there were some.
    static void ForceRefreshShop();

    static bool GivesGifts(); // one each day, to whoever has read what soul fragments are
    static bool HasGift();    // that of today

    bool TryHandleBack() override;
    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnShowFinished() override;
    void Update() override;

    struct Shelf
    {
        Ref<UILayoutGroup> Rows;
        std::vector<ShopItemData::CategoryType> Holds;
    };
    virtual std::vector<Shelf> Shelves() const; // of all but cards

private:
    struct Good;

    void Refresh();
    void ShowCards(const std::vector<Good>& cards);
    void ShowRows(UILayoutGroup& rows, const std::vector<Good>& goods);
    void Buy(int index);
    void BuyCard(int index, WorldMapShopItem& place);
    void OnClickReroll();
    void ShowGift();
    void TakeGift();
    void TellOfDays();
    void TakeIntoHand(const WorldMapCard& card);
    void Refuse();
    Routine Coroutine_LetSeeGoods();

    // Given by the template
    Ref<UILayoutGroup> _cards, _places, _curiosities;
    Ref<Object> _nothingLeft, _gift;
    Ref<WorldMapShopItem> _giftPlace;
    Ref<UICounter> _purse;
    Ref<UIPrice> _rerollPrice;
    Ref<UIButton> _rerollButton, _doneButton, _giftButton, _daysButton;

    std::vector<WorldMapCard> _given; // he looks at them
    Running _shaking;
    Running _isNew; // what lies there: nobody buys or exchanges what he hasn't seen
};
