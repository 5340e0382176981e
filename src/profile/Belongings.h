// What the player owns where he is: in the campaign the lasting things, in a run those of the run.
// Ask the profile for it at the moment of use; this is the one place where the two are told apart.
#pragma once

#include "data/TrapTypes.h"
#include "data/progress/ShopItemData.h"
#include "engine/core/OrderedMap.h"
#include "profile/world/WorldMapRecords.h"

struct Belongings
{
    const bool IsRun; // for the rules of the profile: windows ask the functions below

    std::vector<TrapType>& Deck;
    std::vector<ConsumableTrapType>& ConsumableDeck;
    OrderedMap<TrapType, int>& ActiveCharms;
    std::vector<std::string>& EquippedSigils;
    OrderedMap<std::string, int>& HeroSkillLevels;
    OrderedMap<std::string, int>& ConquerorSkillLevels;
    int& Gems; // those that are left
    TrapType& LastUnlockedTrap;

    std::vector<WorldMapTileInfo>& TileInfos; // adding one moves the others: keep places
    std::vector<WorldMapCard>& TileInventory;

    // The shop, and what it takes and offers
    int& ShopGold;
    int& LastShopGoldSeenByPlayer;
    int& ShopRerollCount;
    int& LastShopUpdate;
    OrderedMap<std::string, int>& ShopItemPurchaseCounts;
    std::vector<ShopItem>& ShopItems;

    // The player has seen what is left of it.
    void SpendShopGold(int amount) const { LastShopGoldSeenByPlayer = ShopGold -= amount; }

    // A run has no presets, no other Anima track than its kit's, takes back no mastery that was
    // bought, and knows nothing of what one doesn't have. In the campaign a library keeps presets,
    // and what heroes learn is sold in a shop.
    bool HasPresets() const { return !IsRun && HasBuilding(WorldMapBuildingType::Library); }
    bool HasHeroSkills() const { return IsRun || HasBuilding(WorldMapBuildingType::Shop); }
    bool HasAnimaPage() const { return !IsRun; }
    bool HasDiscard() const { return !IsRun; }
    bool ShowsLocked() const { return !IsRun; }

    bool HasBuilding(WorldMapBuildingType type) const;

    // From the catalog that belongs to it
    const ShopItemData* GetShopItemData(std::string_view itemType) const;
    std::vector<const ShopItemData*> GetShopItemDatas(ShopItemData::CategoryType category) const;
};
