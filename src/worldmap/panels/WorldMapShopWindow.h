// The shop: cards for the map, places on the belt and for sigils, and curiosities. Whatever is
// bought belongs to the player and is saved within the click. It serves campaign and run alike.
#pragma once

#include "engine/core/Event.h"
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

    Event<const WorldMapCard&> CardBought; // it is the player's: his hand may show it

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnShowFinished() override;

private:
    struct Good;

    void Refresh();
    void ShowCards(const std::vector<Good>& cards);
    void ShowRows(UILayoutGroup& rows, const std::vector<Good>& goods);
    void Buy(int index);
    void BuyCard(int index, WorldMapShopItem& place);
    void OnClickReroll();
    void Refuse();
    Routine Coroutine_Shake();

    // Given by the template
    Ref<UILayoutGroup> _cards, _places, _curiosities;
    Ref<Object> _nothingLeft;
    Ref<UICounter> _purse;
    Ref<UIPrice> _rerollPrice;
    Ref<UIButton> _rerollButton, _doneButton;

    Running _shaking;
};
