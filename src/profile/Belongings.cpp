/*
 * Starts the belongings anew while keeping a chosen few, and answers the questions whose rules
 * differ between the campaign and a run. IsRun decides which catalog the shop's items come from,
 * and whether buildings on the map matter for presets and hero skills.
 */
#include "profile/Belongings.h"

#include "data/DataManager.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Contains.h"

#include <algorithm>

// Builds fresh belongings and puts them in place of the old ones at the end. Whatever isn't copied
// here falls back to its default, so a new field that shall outlive this must be added. Of the
// cards, only gems without a day of expiry are kept.
void Belongings::Ascension()
{
    ::Belongings next;
    next.LastUnlockedTrap = LastUnlockedTrap;
    for (const WorldMapCard& card : TileInventory)
        if (card->SpellType == WorldMapSpellType::Gem && card->ExpiresOnLoginDay == 0)
            next.TileInventory.push_back(card);

    // What was unlocked for good stays bought.
    for (const auto& [item, count] : ShopItemPurchaseCounts)
        if (item.starts_with("Charm_") || item.starts_with("Sigil_") ||
            item.starts_with("Card_Unlock"))
            next.ShopItemPurchaseCounts[item] = count;
    *this = next;
}

bool Belongings::HasPresets() const { return !IsRun && HasBuilding(WorldMapBuildingType::Library); }
bool Belongings::HasHeroSkills() const { return IsRun || HasBuilding(WorldMapBuildingType::Shop); }

bool Belongings::HasBuilding(WorldMapBuildingType type) const
{
    return std::ranges::find(TileInfos, type, &WorldMapTileInfo::Building) != TileInfos.end();
}

bool Belongings::ChoosesTraitsInBattle() const { return Contains(EquippedSigils, "Choice"); }

const ShopItemData* Belongings::GetShopItemData(std::string_view itemType) const
{
    return IsRun ? RoguelikeDataManager::GetShopItemData(itemType)
                 : DataManager::GetShopItemData(itemType);
}

std::vector<const ShopItemData*>
Belongings::GetShopItemDatas(ShopItemData::CategoryType category) const
{
    return IsRun ? RoguelikeDataManager::GetShopItemDatas(category)
                 : DataManager::GetShopItemDatas(category);
}
