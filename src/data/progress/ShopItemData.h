// What a shop may offer, on the world map or in a run.
#pragma once

#include "data/UnlockCondition.h"

#include <vector>

struct ShopItemData
{
    MEMBER_ENUM(CategoryType, TrapSlotUpgrade, SigilSlotUpgrade, Card, Unlock, Charm, Sigil, Relic);
    MEMBER_ENUM(StockType, Always, Random);

    std::string Type;
    int PurchaseLimit = 0;
    int Price = 0;
    std::vector<int> PricePerPurchase; // for the first, the second ...
    float PricePerPurchaseGrowthMultiplier = 1;
    CategoryType Category = CategoryType::TrapSlotUpgrade;
    StockType Stock = StockType::Random;
    int StockCount = 1;
    std::string StringValue;
    int IntValue = 0;
    std::vector<UnlockCondition> UnlockConditions;
    float Weight = 1;

    bool IsUnlocked(const PlayerProgress& progress) const;
    std::string Name() const { return "@ShopItem_" + Type + "_Name"; }
    std::string Desc() const { return "@ShopItem_" + Type + "_Desc"; }

    static void Describe(Fields& field);
};
