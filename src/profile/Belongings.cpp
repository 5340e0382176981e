#include "profile/Belongings.h"

#include "data/DataManager.h"
#include "data/roguelike/RoguelikeDataManager.h"

#include <algorithm>

bool Belongings::HasBuilding(WorldMapBuildingType type) const
{
    return std::ranges::find(TileInfos, type, &WorldMapTileInfo::Building) != TileInfos.end();
}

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
