// The shop beside the world map, and the one of a run, which works in the same way with the run's
// own gold, shelves and prices. What was bought unlocks things by its count alone.
#pragma once

#include "data/progress/ShopItemData.h"
#include "engine/core/OrderedMap.h"
#include "engine/math/Random.h"
#include "profile/parts/ProfilePart.h"
#include "profile/world/WorldMapRecords.h"

struct Belongings;

class WorldShop : public ProfilePart
{
public:
    void EarnShopGold(int amount); // in the campaign, also during a run
    int GetShopItemPurchaseCount(std::string_view itemType) const;
    bool IsShopItemPurchased(std::string_view itemType) const
    {
        return GetShopItemPurchaseCount(itemType) > 0;
    }
    static bool IsTerrainShopItem(const ShopItemData& item);
    int GetTerrainShopItemPurchaseCount() const; // all land of the campaign shares one price
    int GetShopItemPrice(std::string_view itemType) const; // of the next one
    bool HasFreeShopItem() const;
    bool IsOwned(const ShopItemData& item) const;  // also if it came from elsewhere
    bool IsUseful(const ShopItemData& item) const; // he lacks it, and has what it works with

    // A new stock, and the slot is saved. A reroll costs gold; callers see to it that it's there.
    int GetRefreshCost() const;
    void RefreshShop(bool isRerollUpdate);
    bool IsFishermanNext() const; // his card comes with the next stock that is paid for

    // None: sold out, too dear, or not there.
    WorldMapCard BuyShopItem(int itemIndex);
    WorldMapCard CreateTileItemFromShopData(const ShopItemData* item) const; // none: it is no card

private:
    void AddShopItem(const ShopItemData* item, bool isSlotItem = false);
    void AddShopItem(std::string_view itemType);
    void AddShopItem(ShopItemData::CategoryType category, Random& random);
    void AddShopItems(int count, ShopItemData::CategoryType category, Random& random);
    bool MayOffer(const ShopItemData& item) const;
    int SeedOfStock(bool isRerollUpdate) const;
    void StockRun(Random& random);
    void StockCampaign(bool isRerollUpdate, Random& random);
};
