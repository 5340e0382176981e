/*
 * Checks the rules of the world map and its shop on one profile held in memory. The tests write
 * tiles, gold, purchase counts or progress straight into the profile, call its world part and
 * compare what that returns or leaves behind. Order matters for the shop: belongings and progress
 * are set first, then RefreshShop fills the shelves, then BuyShopItem takes from a place on them.
 * While a run is on, the same calls work on the run's belongings instead.
 */
#include "SlotsInUse.h"

#include "../data/TablesInUse.h"
#include "data/Creatures.h"
#include "profile/world/WorldMapSession.h"

#include <algorithm>
#include <set>

class Worlds : public Slots
{
protected:
    std::vector<std::string> Offers()
    {
        std::vector<std::string> types;
        for (const ShopItem& offer : Slot.Belongings().ShopItems)
            types.push_back(offer.ItemType);
        return types;
    }
    // A type that is not on the shelf gives the number of offers, one past the last place. Items
    // without stock can still have a place and are found.
    int PlaceOf(std::string_view type)
    {
        const auto& offers = Slot.Belongings().ShopItems;
        return static_cast<int>(std::ranges::find(offers, type, &ShopItem::ItemType) -
                                offers.begin());
    }

    UserProfile Slot{-1};
    UserWorldProfile& World = Slot.World;
};

TEST_F(Worlds, CountGroupsWithTheirVariantsFirst)
{
    Slot.Belongings().TileInfos.clear();
    // Columns 0 and 1 are meadow, 2 to 5 plains: six tiles in one row that form a single group, as
    // meadow counts as a variant of plains.
    for (int column = 0; column < 6; ++column)
        Slot.Belongings().TileInfos.push_back(
            {column < 2 ? WorldMapTileType::Meadow : WorldMapTileType::Plains, 0, column});
    Slot.Belongings().TileInfos.push_back({WorldMapTileType::Plains, 5, 5}); // lies apart
    const auto group = World.GetTileGroupWithSameType(Cell{0, 0});
    ASSERT_TRUE(group);
    EXPECT_EQ(group->TileType, WorldMapTileType::Plains);
    EXPECT_EQ(group->RawSize(), 6);
    // Only five of the six tiles count. The variant is counted first, so both meadows are in and
    // three of the four plains fill the rest.
    EXPECT_EQ(group->EffectiveSize(), 5);
    EXPECT_EQ(*group->EffectiveTileCounts.Find(WorldMapTileType::Meadow), 2);
    EXPECT_EQ(*group->EffectiveTileCounts.Find(WorldMapTileType::Plains), 3);
    // A tile without neighbours is a group, but one too small to have an effect.
    EXPECT_EQ(World.GetTileGroupWithSameType(Cell{5, 5})->EffectiveSize(), 0);
}

TEST_F(Worlds, LetThreeFamiliesOfLandActOnAStage)
{
    const OtherTables tables; // in which all land has an effect
    for (const char* land : {"River", "Forest", "Desert", "Mountain"})
        tables.Replace("WorldMapTileData", "\"" + std::string(land) + "\": {",
                       "\"" + std::string(land) + "\": {\"groupValues\": {\"Armor\": 1},");
    DataManager::Init();

    // The stage lies by a river, and three more families reach it; the smallest has no say.
    Slot.Belongings().TileInfos.clear();
    // Counts from 1, because the stage's own tile at the origin is laid separately and must not be
    // laid twice.
    const auto lay = [this](WorldMapTileType type, Cell step, int count) {
        for (int tile = 1; tile <= count; ++tile)
            Slot.Belongings().TileInfos.push_back({type, step.Row * tile, step.Column * tile});
    };
    // This tile joins the river's arm: 1 + 4 = 5 tiles of river against 4 of forest, 4 of desert
    // and 3 of mountain.
    Slot.Belongings().TileInfos.push_back({WorldMapTileType::River, 0, 0});
    lay(WorldMapTileType::River, {0, 1}, 4);
    lay(WorldMapTileType::Forest, {1, 0}, 4);
    lay(WorldMapTileType::Desert, {-1, 0}, 4);
    lay(WorldMapTileType::Mountain, {0, -1}, 3);
    std::vector<WorldMapTileType> types;
    for (const TileEffectGroup& group : World.GetTileEffectGroupsForStage(Cell{0, 0}))
        types.push_back(group.TileType);
    EXPECT_EQ(types, (std::vector{WorldMapTileType::River, WorldMapTileType::Forest,
                                  WorldMapTileType::Desert}));
}

TEST_F(Worlds, SendEnemiesFromBuildingsUpToTheirLimit)
{
    World.PostProcess();
    Slot.Game.SetStageInstallInfo("Respite", 0, 0);
    UserWorldProfile::UnitCounts units;
    // Four camps would send 4 * 3 = 12 bandits, so the limit shows.
    for (Cell camp : {Cell{0, 1}, {-1, 1}, {-1, 0}, {0, -1}})
        World.GetTileInfo(camp)->Building = WorldMapBuildingType::Camp; // 3 each, 9 at most
    World.CalcAdditionalUnits("Respite", units, false);
    EXPECT_EQ(units[UnitType::Bandit].first, 9);

    // A farm's peasants come to the stages beside it, however many plains there are.
    World.GetTileInfo(Cell{1, 0})->Building = WorldMapBuildingType::Farm;
    World.UpdateWorldStats();
    UserWorldProfile::UnitCounts more;
    World.CalcAdditionalUnits("Respite", more, false);
    EXPECT_EQ(more[UnitType::Peasant].first, 3);

    UserWorldProfile::UnitCounts none;
    World.CalcAdditionalUnits("GroveVault", none, false); // lies nowhere
    EXPECT_EQ(none.Size(), 0u);
}

// ----------------------------------------------------------------------------------------- shop

TEST_F(Worlds, RaisePricesWithEachPurchase)
{
    // Indexed by the places already bought. The price rises by 250, then by 500, then by 1250 each
    // time: 750 + 1250 = 2000, 2000 + 1250 = 3250.
    const int slots[] = {0, 250, 750, 2000, 3250, 4500}; // and on as it rose last
    for (int bought = 0; bought < 6; ++bought)
    {
        Slot.Belongings().ShopItemPurchaseCounts["TrapSlot"] = bought;
        EXPECT_EQ(World.GetShopItemPrice("TrapSlot"), slots[bought]);
    }
    Slot.Belongings().ShopItemPurchaseCounts["Card_Forest"] = 1;
    Slot.Belongings().ShopItemPurchaseCounts["Card_River"] = 1;
    EXPECT_EQ(World.GetShopItemPrice("Card_Plains"), 50) << "all land shares one price";
    for (int bought = 0, last = 0; bought < 12; ++bought)
    {
        Slot.Belongings().ShopItemPurchaseCounts["Card_Forest"] = bought;
        const int price = World.GetShopItemPrice("Card_Plains");
        // The exchange stores this price and hands back the previous one, so each price must
        // exceed the one before; the first only has to exceed 0.
        EXPECT_GT(price, std::exchange(last, price));
    }
    EXPECT_EQ(World.GetShopItemPrice("Card_Gem"), 100);
    Slot.Game.AscensionCount = 9;
    EXPECT_EQ(World.GetShopItemPrice("Card_Gem"), 120);
    EXPECT_EQ(World.GetShopItemPrice("nothing"), 0);
}

TEST_F(Worlds, StockTheSameShelvesAfterTheSameVictory)
{
    Slot.Game.LastClearedStageID = "Respite";
    World.RefreshShop(false);
    const auto offers = Offers();
    EXPECT_EQ(offers.front(), "Card_Reclaim");
    EXPECT_TRUE(std::ranges::count(offers, "TrapSlot"));
    EXPECT_TRUE(std::ranges::count(offers, "SigilSlot"));
    EXPECT_EQ(std::set(offers.begin(), offers.end()).size(), offers.size());
    World.RefreshShop(false);
    EXPECT_EQ(Offers(), offers);

    Slot.Belongings().ShopGold = 100;
    // Each paid refresh makes the next one 10 dearer: 10 + 20 + 30 = 60 leaves 40 of the 100. The
    // free refresh below sets the cost back to 10.
    for (int cost : {10, 20, 30})
    {
        EXPECT_EQ(World.GetRefreshCost(), cost);
        World.RefreshShop(true);
    }
    EXPECT_EQ(Slot.Belongings().ShopGold, 40);
    World.RefreshShop(false);
    EXPECT_EQ(World.GetRefreshCost(), 10);
}

TEST_F(Worlds, SellNoMorePlacesThanTheBeltCanHave)
{
    // The rows show what limits the stock. At level 50 two places are left to buy, and a third
    // purchase leaves 0, not -1. At ascension 18 there is one place less, so 2 becomes 1 and a
    // single purchase sells it out.
    for (const auto& [ascension, level, bought, left] : {std::tuple(0, 1, 0, 4),
                                                         {0, 20, 1, 2},
                                                         {0, 50, 0, 2},
                                                         {0, 50, 2, 0},
                                                         {0, 50, 3, 0},
                                                         {17, 50, 1, 1},
                                                         {18, 50, 0, 1},
                                                         {18, 50, 1, 0}})
    {
        Slot.Game.AscensionCount = ascension;
        Slot.Game.SetEXP(DataManager::CalcLevelRequiredEXP(level, 0));
        Slot.UpdateLevel();
        Slot.Belongings().ShopItemPurchaseCounts["TrapSlot"] = bought;
        World.RefreshShop(false);
        EXPECT_EQ(Slot.Belongings().ShopItems[PlaceOf("TrapSlot")].RemainStocks, left) << level;
        EXPECT_EQ(World.IsOwned(*DataManager::GetShopItemData("TrapSlot")), left == 0) << level;
    }
}

TEST_F(Worlds, SellCharmsThatWorkAtOnceWhereThereIsNone)
{
    Slot.Belongings().ShopGold = 1000;
    // The charm with the higher number is bought first and becomes active at once. The second
    // purchase must not push it aside, so 1 is expected both times.
    Slot.Belongings().ShopItems = {{.ItemType = "Charm_Dart_1", .RemainStocks = 1},
                                   {.ItemType = "Charm_Dart_0", .RemainStocks = 1}};
    for (int place : {0, 1})
    {
        World.BuyShopItem(place);
        EXPECT_EQ(Slot.Upgrade.GetActiveCharm(TrapType::Dart), 1);
    }
}

TEST_F(Worlds, SellWhatIsThereAndPaidFor)
{
    World.RefreshShop(false);
    const int reclaim = PlaceOf("Card_Reclaim");
    EXPECT_FALSE(World.BuyShopItem(reclaim)) << "too dear";
    Slot.Belongings().ShopGold = 1000;
    const WorldMapCard card = World.BuyShopItem(reclaim);
    ASSERT_TRUE(card);
    EXPECT_EQ(card->SpellType, WorldMapSpellType::ReturnToHand);
    EXPECT_EQ(Slot.Belongings().ShopGold, 975);
    // A refused purchase gives an empty card and leaves the gold at 1000 - 25 = 975.
    EXPECT_FALSE(World.BuyShopItem(reclaim)) << "sold out";
    EXPECT_EQ(Slot.Belongings().ShopGold, 975);
    EXPECT_FALSE(World.BuyShopItem(-1));
    EXPECT_FALSE(World.BuyShopItem(1000));

    const int sockets = Slot.Upgrade.SigilPoints();
    World.BuyShopItem(PlaceOf("SigilSlot"));
    EXPECT_EQ(Slot.Upgrade.SigilPoints(), sockets + 1);
    EXPECT_FALSE(Slot.Upgrade.IsSigilUnlocked("Gold"));
    Slot.Belongings().ShopItems = {{"Sigil_Gold", 1}};
    World.BuyShopItem(0);
    EXPECT_TRUE(Slot.Upgrade.IsSigilUnlocked("Gold")) << "by its purchase alone";
}

TEST_F(Worlds, StockARunFromItsOwnCatalog)
{
    Slot.Stage.Run.Begin("warden", 0);
    World.RefreshShop(false);
    auto& offers = Slot.Belongings().ShopItems;
    EXPECT_EQ(offers[0].ItemType, "Card_Gem");
    EXPECT_EQ(offers[1].ItemType, "Card_Gem");
    EXPECT_GT(offers.size(), 8u);
    EXPECT_EQ(World.GetRefreshCost(), 50);

    Slot.Belongings().ShopGold = 10000;
    // Starts behind the two gem cards. The gold is plentiful, so that no purchase fails for its
    // price.
    for (int place = 2; place < std::ssize(offers); ++place)
        EXPECT_TRUE(World.BuyShopItem(place));
    EXPECT_GT(Slot.Stage.Run.RelicCount(), 0);
    EXPECT_GT(Slot.Stage.Run.UnlockedItems.Size(), 0u);

    // Switching the run off brings back the slot's own belongings, which the purchases above have
    // not touched.
    Slot.Stage.Run.IsOn = false;
    EXPECT_TRUE(Slot.Belongings().ShopItems.empty());
    EXPECT_EQ(Slot.Belongings().ShopItemPurchaseCounts.Size(), 0u);
}

TEST_F(Worlds, SellTheFishermanOnce)
{
    Slot.Game.SetStageClearInfo("MillCrossing", {.Gem = 1, .MissionClearState = {true}});
    Slot.Belongings().ShopGold = 2000;
    World.RefreshShop(true);
    const WorldMapCard card = World.BuyShopItem(PlaceOf("Card_UnlockFisherman"));
    ASSERT_TRUE(card);
    // The card is only gained, not played. Lying in the hand is enough to keep a second one off
    // the shelves.
    WorldMapSession(Slot).Gain({card});
    World.RefreshShop(true);
    EXPECT_FALSE(std::ranges::count(Offers(), "Card_UnlockFisherman")) << "he lies in the hand";
}
