/*
 * Binds the authored keys of a shop offer to its members and decides whether it is unlocked for a
 * player. Type has no key here; RoguelikeDataManager sets it from the key in its table.
 */
#include "data/progress/ShopItemData.h"

#include "engine/core/Fields.h"

#include <algorithm>

void ShopItemData::Describe(Fields& field)
{
    field("purchaseLimit", &ShopItemData::PurchaseLimit);
    field("price", &ShopItemData::Price);
    field("pricePerPurchase", &ShopItemData::PricePerPurchase);
    field("pricePerPurchaseGrowthMultiplier", &ShopItemData::PricePerPurchaseGrowthMultiplier);
    field("category", &ShopItemData::Category);
    field("stockType", &ShopItemData::Stock);
    field("stockCount", &ShopItemData::StockCount);
    field("stringValue", &ShopItemData::StringValue);
    field("intValue", &ShopItemData::IntValue);
    field("unlockConditions", &ShopItemData::UnlockConditions);
    field("weight", &ShopItemData::Weight);
}

bool ShopItemData::IsUnlocked(const PlayerProgress& progress) const
{
    // An offer without conditions is unlocked from the start, as all_of holds for an empty list.
    return std::ranges::all_of(UnlockConditions, [&](const UnlockCondition& condition) {
        return condition.IsUnlocked(progress);
    });
}
