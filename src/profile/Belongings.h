// What a player owns. The campaign has it once, and a run once more: ask the profile for those of
// where he is, at the moment of use.
#pragma once

#include "data/progress/ShopItemData.h"
#include "data/types/TrapTypes.h"
#include "engine/core/OrderedMap.h"
#include "profile/world/WorldMapRecords.h"

struct Belongings
{
    Belongings() = default;
    explicit Belongings(bool isRun) : IsRun(isRun) {}
    explicit Belongings(const Belongings&) = default; // so that no copy is changed in its place
    Belongings& operator=(const Belongings&) = default;

    bool IsRun = false; // for the rules of the profile: windows ask the functions below

    std::vector<TrapType> Deck; // Count: an empty place
    std::vector<ConsumableTrapType> ConsumableDeck;
    OrderedMap<TrapType, int> ActiveCharms; // -1: none
    std::vector<std::string> EquippedSigils;
    OrderedMap<std::string, int> HeroSkillLevels;
    int Gems = 0; // those that are left
    TrapType LastUnlockedTrap = TrapType::Count;
    std::vector<TrapType> PutAside; // new ones that came along until he took them off the belt

    std::vector<WorldMapTileInfo> TileInfos; // adding one moves the others: keep places
    std::vector<WorldMapCard> TileInventory;

    // The shop, and what it takes and offers
    int ShopGold = 0, LastShopGoldSeenByPlayer = 0;
    int ShopRerollCount = 0; // in the campaign, since the last refresh
    int LastShopUpdate = 0;  // how many stages were won then
    OrderedMap<std::string, int> ShopItemPurchaseCounts;
    std::vector<ShopItem> ShopItems;

    // The player has seen what is left of it.
    void SpendShopGold(int amount) { LastShopGoldSeenByPlayer = ShopGold -= amount; }
    void Ascension(); // what outlives a life stays

    // A run has no presets, no other Anima track than its kit's, takes back no mastery that was
    // bought, and knows nothing of what one doesn't have. In the campaign a library keeps presets,
    // and what heroes learn is sold in a shop.
    bool HasPresets() const;
    bool HasHeroSkills() const;
    bool HasAnimaPage() const { return !IsRun; }
    bool HasDiscard() const { return !IsRun; }
    bool ShowsLocked() const { return !IsRun; }

    bool HasBuilding(WorldMapBuildingType type) const;
    // Any trait, for each trap in the battle; else what is chosen in mastery. A sigil allows it.
    bool ChoosesTraitsInBattle() const;

    // From the catalog that belongs to it
    const ShopItemData* GetShopItemData(std::string_view itemType) const;
    std::vector<const ShopItemData*> GetShopItemDatas(ShopItemData::CategoryType category) const;
};
