/*
 * Fills, prices and sells the shelves of a shop, by the same steps for the campaign and for a run.
 * Slot().Belongings() gives the gold, shelves and purchase counts in use, and its IsRun flag
 * chooses between the two sets of rules. RefreshShop takes a seed, clears the shelves and fills
 * them again, mostly by weighted draws that MayOffer has filtered. BuyShopItem takes an offer by
 * its index, charges for it, raises its purchase count and hands out what goes with it. That count
 * feeds back into later prices, purchase limits and the stock of slot upgrades.
 */
#include "profile/world/WorldShop.h"

#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SigilData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/utilities/Counting.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "engine/core/Missing.h"
#include "profile/Belongings.h"
#include "profile/FreshSeed.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <algorithm>

using Category = ShopItemData::CategoryType;

namespace
{
// The price of the purchase with this number, from 0; beyond the list it goes on as it rose.
int BasePrice(const ShopItemData& item, int number)
{
    const std::vector<int>& prices = item.PricePerPurchase;
    const int count = static_cast<int>(prices.size());
    // Without a list the item costs the same however often it was bought.
    if (count == 0)
        return item.Price;
    if (number < count)
        return prices[static_cast<std::size_t>(number)];

    // Kept below the largest int, about 2.1 billion, so that the rounded result still fits. The
    // sum runs in double for the same reason.
    constexpr double Highest = 1'000'000'000;
    // With three listed prices, number 3 is the first beyond them and gives 1.
    const int beyond = number - count + 1;
    double price = prices.back();
    if (item.PricePerPurchaseGrowthMultiplier > 1)
    {
        // Stops as soon as the ceiling is passed, so a very high purchase number neither loops for
        // long nor overflows.
        for (int i = 0; i < beyond && price < Highest; ++i)
            price *= double{item.PricePerPurchaseGrowthMultiplier};
        // Grown prices are rounded to hundreds: a last price of 300 with multiplier 1.5, two steps
        // beyond the list, gives 675 and so 700.
        return Round(static_cast<float>(std::min(price, Highest)) / 100) * 100;
    }
    // Without a multiplier the last rise is repeated: after 100, 150, 200, number 4 is two beyond
    // and costs 200 + 2 * 50 = 300. A single listed price has no rise to repeat and stays.
    if (count > 1)
        price += static_cast<double>(beyond) * (prices.back() - prices[prices.size() - 2]);
    return Round(std::min(price, Highest));
}

// However many are bought, the belt has no more than its limit.
int FreePlacesOnBelt(const UserProfile& player)
{
    // May fall below zero if the belt holds more than its limit, so AddShopItem clamps the stock
    // and IsOwned asks for less than 1.
    return player.Stage.DeckSizeLimit() - player.Stage.DeckSize();
}

// Compares what the cards are, by spell type and string value, since the held ones are separate
// objects. An item that is no card is never among them.
bool IsAmong(const std::vector<WorldMapCard>& cards, const ShopItemData& item)
{
    const auto card = DataManager::ShopItemTypeToTileItem(item.StringValue);
    return card && std::ranges::any_of(cards, [&](const WorldMapCard& held) {
               return held->SpellType == card->SpellType && held->StringValue == card->StringValue;
           });
}
} // namespace

// ----------------------------------------------------------------------------------------- prices

void WorldShop::EarnShopGold(int amount) { Slot().Campaign.ShopGold += amount; }

int WorldShop::GetShopItemPurchaseCount(std::string_view itemType) const
{
    // The type may come from either catalogue, so it is noted as missing when neither knows it.
    // The count is looked up all the same.
    if (!DataManager::GetShopItemData(itemType) && !RoguelikeDataManager::GetShopItemData(itemType))
        Missing::Note("shop item", itemType);
    return ValueIn(Slot().Belongings().ShopItemPurchaseCounts, itemType);
}

bool WorldShop::IsTerrainShopItem(const ShopItemData& item)
{
    // The category is tested as well as the tile, so an item of another category whose string
    // value happens to name a tile isn't priced as land.
    const auto card = DataManager::ShopItemTypeToTileItem(item.StringValue);
    return item.Category == Category::Card && card && card->IsTile();
}

int WorldShop::GetTerrainShopItemPurchaseCount() const
{
    int sum = 0;
    // Reads the campaign's counts directly, not Belongings(), so that a run's purchases don't
    // enter. Negative counts are taken as 0, and types that are no longer in the data are skipped.
    for (const auto& [itemType, count] : Slot().Campaign.ShopItemPurchaseCounts)
        if (const auto* item = DataManager::GetShopItemData(itemType);
            item && IsTerrainShopItem(*item))
            sum += std::max(0, count);
    return sum;
}

int WorldShop::GetShopItemPrice(std::string_view itemType) const
{
    constexpr int DearAscension = 9;
    constexpr float DearMultiplier = 1.2f;

    Belongings& shop = Slot().Belongings();
    const ShopItemData* item = shop.GetShopItemData(itemType);
    // An unknown item costs 0, so callers that look for free or affordable things must check that
    // its data exists.
    if (!item)
        return 0;
    // In the campaign land is numbered together: after two of one kind and three of another, the
    // next of either is priced as number 5. In a run each type has its own number.
    const int number = !shop.IsRun && IsTerrainShopItem(*item) ? GetTerrainShopItemPurchaseCount()
                                                               : GetShopItemPurchaseCount(itemType);
    const bool isDear = Slot().Game.AppliedAscensionCount() >= DearAscension;
    // The surcharge comes after the base price is chosen, so 150 becomes 180 from the ninth
    // ascension on, and what is free stays free.
    return Round(static_cast<float>(BasePrice(*item, number)) * (isDear ? DearMultiplier : 1));
}

bool WorldShop::HasFreeShopItem() const
{
    return std::ranges::any_of(Slot().Belongings().ShopItems, [this](const ShopItem& offer) {
        // The data is checked first, because GetShopItemPrice also gives 0 for a type it doesn't
        // know.
        return DataManager::GetShopItemData(offer.ItemType) && offer.RemainStocks > 0 &&
               GetShopItemPrice(offer.ItemType) == 0;
    });
}

int WorldShop::GetRefreshCost() const
{
    Belongings& shop = Slot().Belongings();
    // After three rerolls the next costs 50 + 30 = 80 in a run and 10 + 30 = 40 in the campaign.
    return (shop.IsRun ? 50 : 10) + 10 * shop.ShopRerollCount;
}

// ------------------------------------------------------------------------------------------ stock

void WorldShop::AddShopItem(const ShopItemData* item, bool isSlotItem)
{
    // The overload that takes a name passes null on when it finds nothing, and relies on this
    // test.
    if (!item)
        return;
    // A slot item keeps one stock for good: of 3 with 2 bought, 1 is left after any refresh. Other
    // items come back with their full stock.
    int stock = item->StockCount - (isSlotItem ? GetShopItemPurchaseCount(item->Type) : 0);
    if (item->Category == Category::TrapSlotUpgrade)
        stock = std::min(stock, FreePlacesOnBelt(Slot()));
    // An offer with no stock is still put on the shelf; BuyShopItem turns it down.
    Slot().Belongings().ShopItems.push_back({item->Type, std::max(0, stock)});
}

void WorldShop::AddShopItem(std::string_view itemType)
{
    const ShopItemData* item = DataManager::GetShopItemData(itemType);
    if (!item)
        LogWarning("[WorldShop] Shop Item {} Not Found", itemType);
    AddShopItem(item);
}

// Decides whether a drawn item may go on the shelf beside those already there, so its answer
// changes while the shelves are being filled.
bool WorldShop::MayOffer(const ShopItemData& item) const
{
    Belongings& shop = Slot().Belongings();
    const int bought = GetShopItemPurchaseCount(item.Type);
    // A type already on the shelf is refused, which keeps repeated draws from giving it twice. A
    // purchase limit of 0 means none.
    if (!item.IsUnlocked(Slot().Progress()) ||
        std::ranges::find(shop.ShopItems, item.Type, &ShopItem::ItemType) != shop.ShopItems.end() ||
        (item.PurchaseLimit > 0 && bought >= item.PurchaseLimit))
        return false;

    switch (item.Category)
    {
    // These are bought once at most and must be of use; the other categories need no more than the
    // tests above.
    case Category::Unlock:
    case Category::Charm:
    case Category::Sigil:
    case Category::Relic:
        break;
    default:
        return true;
    }
    if (bought > 0 || !IsUseful(item))
        return false;
    const RelicItemData* relic =
        shop.IsRun ? RoguelikeDataManager::GetRelicItemData(item.StringValue) : nullptr;
    // Looks for an offer on the shelf that clashes with the relic, or a charm that the relic
    // outdoes. It dereferences relic, so it may run only after the null test in the return below.
    const auto spoils = [&shop, relic](const ShopItem& other) {
        const ShopItemData* data = shop.GetShopItemData(other.ItemType);
        const auto trap = data ? FindValue<TrapType>(data->StringValue) : std::nullopt;
        return data && (RoguelikeRun::SpoilEachOther(relic->Index, data->StringValue) ||
                        (trap && RoguelikeRun::Outdoes(relic->Index, *trap, data->IntValue)));
    };
    return !relic || std::ranges::none_of(shop.ShopItems, spoils);
}

bool WorldShop::IsUseful(const ShopItemData& item) const
{
    // No value unless the string names a trap, and the tests on trap below are then skipped.
    const auto trap = FindValue<TrapType>(item.StringValue);
    const RelicItemData* relic =
        IsInRun() ? RoguelikeDataManager::GetRelicItemData(item.StringValue) : nullptr;
    // These sigils are for consumables and lightning, and not every run has them.
    const bool isIdle =
        IsInRun() &&
        ((item.StringValue == "Duo" &&
          Contains(Slot().Stage.CurrentConsumableDeck(), ConsumableTrapType::Count)) ||
         (item.StringValue == "Jolt" && !Slot().Game.IsTrapUnlocked(TrapType::Lightning)) ||
         (trap && Slot().Stage.Run.IsCharmOutdone(*trap, item.IntValue)));
    // Combines the tests: not idle in this run, not owned yet, its trap unlocked if it has one,
    // and its relic obtainable if it is one.
    return !isIdle && !IsOwned(item) && (!trap || Slot().Game.IsTrapUnlocked(*trap)) &&
           (!relic || Slot().Stage.Run.IsRelicObtainable(*relic));
}

bool WorldShop::IsOwned(const ShopItemData& item) const
{
    const std::string& name = item.StringValue;
    // A belt upgrade is never owned by name; it counts as owned once no place is free.
    if (item.Category == Category::TrapSlotUpgrade)
        return FreePlacesOnBelt(Slot()) < 1;
    // The string value is tried as a sigil, then as a charm of a trap, then as a relic, and the
    // first match decides. For a charm IntValue says which one of the trap.
    if (DataManager::GetSigilData(name))
        return Slot().Upgrade.IsSigilUnlocked(name);
    if (const auto trap = FindValue<TrapType>(name))
        return Slot().Upgrade.IsCharmUnlocked(*trap, item.IntValue);
    return RoguelikeDataManager::GetRelicItemData(name) &&
           Slot().Stage.Run.GetRelicItemLevel(name) > 0;
}

// One of a category, by weight.
void WorldShop::AddShopItem(Category category, Random& random)
{
    auto candidates = Slot().Belongings().GetShopItemDatas(category);
    std::erase_if(candidates, [this](const ShopItemData* item) { return !MayOffer(*item); });
    // With nothing left to offer the shelf simply gets fewer items.
    if (candidates.empty())
        return;
    double sum = 0;
    for (const ShopItemData* item : candidates)
        sum += double{item->Weight};
    // Picks a point on the summed weights and walks along them. With weights 1 and 3 and a draw of
    // 0.5 the point is 2: the first takes off 1, and the remaining 1 lies below 3, so the second
    // is chosen. An item of weight 0 can't be drawn.
    double place = sum * random.NextDouble();
    for (const ShopItemData* item : candidates)
    {
        if (place < double{item->Weight})
            return AddShopItem(item);
        place -= double{item->Weight};
    }
}

void WorldShop::AddShopItems(int count, Category category, Random& random)
{
    // Each draw puts its item on the shelf before the next one filters, so the items differ. A
    // count of 0 or less draws nothing.
    for (; count > 0; --count)
        AddShopItem(category, random);
}

// The same victory is followed by the same stock, and in a run also by the same others.
int WorldShop::SeedOfStock(bool isRerollUpdate) const
{
    const RoguelikeRun& run = Slot().Stage.Run;
    const std::string& lastCleared = Slot().Game.LastClearedStageID;
    if (IsInRun())
    {
        const auto* stage = run.CurrentStageInfo();
        // The flag adds 1 because RefreshShop raises the reroll count only after stocking. Mixed
        // into the stage's seed, it gives each reroll at the same stage a number of its own.
        const int rerolls = Slot().Belongings().ShopRerollCount + isRerollUpdate;
        return Random(stage ? stage->StageSeed : run.StartSeed).Next() ^ rerolls;
    }
    // A campaign reroll is fresh each time; only the stock after a victory can be repeated, and
    // that needs a last cleared stage that the data knows.
    if (isRerollUpdate)
        return FreshSeed();
    return DataManager::GetStageData(lastCleared) ? StableStringHash(lastCleared) : FreshSeed();
}

void WorldShop::StockRun(Random& random)
{
    // Added by pointer and so not filtered by MayOffer, which would refuse the second one.
    for (int i = 0; i < 2; ++i)
        AddShopItem(RoguelikeDataManager::GetShopItemData("Card_Gem"));
    AddShopItems(2, Category::Charm, random);
    AddShopItems(4, Category::Sigil, random);
    // Relics must come last: MayOffer compares a relic with what is on the shelf, and so sees the
    // charms and sigils just drawn.
    AddShopItems(4, Category::Relic, random);
}

constexpr std::string_view Fisherman = "Card_UnlockFisherman";

bool WorldShop::IsFishermanNext() const
{
    const Belongings& shop = Slot().Belongings();
    const ShopItemData* card = DataManager::GetShopItemData(Fisherman);
    // The null test has to stand before MayOffer. As that refuses what is on the shelf, this is
    // false while his card is on offer; a card already in the inventory rules it out too.
    return !shop.IsRun && !Slot().Stage.IsHeroUnlocked(UnitType::Heroic_Fisherman) && card &&
           MayOffer(*card) && !IsAmong(shop.TileInventory, *card);
}

void WorldShop::StockCampaign(bool isRerollUpdate, Random& random)
{
    // Works only on cleared shelves, for the reason given at IsFishermanNext.
    if (isRerollUpdate && IsFishermanNext())
        AddShopItem(Fisherman);
    AddShopItem("Card_Reclaim");
    // The cards put there above take up places, so with two of them two fewer are drawn.
    AddShopItems(GameConstants::Shop_CardItemCount -
                     static_cast<int>(Slot().Campaign.ShopItems.size()),
                 Category::Card, random);
    // Slot upgrades skip MayOffer and are listed even when sold out, with the stock that past
    // purchases leave.
    for (Category category : {Category::TrapSlotUpgrade, Category::SigilSlotUpgrade})
        for (const ShopItemData* item : DataManager::GetShopItemDatas(category))
            AddShopItem(item, true);
    AddShopItems(GameConstants::Shop_UnlockItemCount, Category::Unlock, random);
}

void WorldShop::RefreshShop(bool isRerollUpdate)
{
    Belongings& shop = Slot().Belongings();
    // Taken before the reroll count changes, since SeedOfStock already counts the coming reroll.
    Random random(SeedOfStock(isRerollUpdate));
    // Has to come before stocking, or MayOffer would refuse whatever the old shelves held.
    shop.ShopItems.clear();
    shop.IsRun ? StockRun(random) : StockCampaign(isRerollUpdate, random);

    if (isRerollUpdate)
    {
        // The cost is read before the count rises, so the first campaign reroll costs 10 and the
        // second 20.
        shop.SpendShopGold(GetRefreshCost());
        ++shop.ShopRerollCount;
    }
    else
    {
        shop.LastShopUpdate = Slot().Stat.GetAllStageClearCount();
        if (!shop.IsRun)
            shop.ShopRerollCount = 0; // in a run it only rises
    }
    Slot().Save();
}

// ----------------------------------------------------------------------------------------- buying

WorldMapCard WorldShop::BuyShopItem(int itemIndex)
{
    Belongings& shop = Slot().Belongings();
    // This and the next two refusals come before anything is changed, so a failed purchase leaves
    // gold, stock and counts as they were.
    if (itemIndex < 0 || itemIndex >= std::ssize(shop.ShopItems))
        return nullptr;
    ShopItem& offer = shop.ShopItems[static_cast<std::size_t>(itemIndex)];
    const ShopItemData* item = shop.GetShopItemData(offer.ItemType);
    if (!item || offer.RemainStocks <= 0)
        return nullptr;
    // Must be read before the purchase count is raised below, or the player would pay the price of
    // the following one.
    const int price = GetShopItemPrice(offer.ItemType);
    if (shop.ShopGold < price)
        return nullptr;

    shop.SpendShopGold(price);
    --offer.RemainStocks;
    ++shop.ShopItemPurchaseCounts[offer.ItemType];
    Sound::Play("coindrop");

    RoguelikeRun& run = Slot().Stage.Run;
    if (DataManager::GetSigilData(item->StringValue))
    {
        // In the campaign the raised count is enough to unlock it; a run keeps its own record.
        if (shop.IsRun)
        {
            run.UnlockSigil(item->StringValue);
            const int cost = DataManager::GetSigilData(item->StringValue)->Cost;
            // Put in at once only if it fits: with cost 2 and one empty socket it is unlocked but
            // not set.
            if (cost > 0 && cost <= Slot().Upgrade.GetEmptySigilSockets())
                Slot().Upgrade.SetSigil(item->StringValue);
        }
        ProfileLinks::Bought.Raise(ProfileLinks::Purchase::Sigil);
    }
    if (const auto trap = FindValue<TrapType>(item->StringValue))
    {
        if (shop.IsRun)
            run.UnlockCharm(*trap, item->IntValue);
        // The string may name a trap without the item being a charm, so the charm's data is
        // checked before it is set.
        if (DataManager::GetTrapCharmData(*trap, item->IntValue))
        {
            // Below 0 no charm is active for this trap; one that the player already uses is left
            // in place.
            if (Slot().Upgrade.GetActiveCharm(*trap) < 0) // it works already, as those that are won
                Slot().Upgrade.SetActiveCharm(*trap, item->IntValue);
            ProfileLinks::Bought.Raise(ProfileLinks::Purchase::Charm);
        }
    }
    if (shop.IsRun && RoguelikeDataManager::GetRelicItemData(item->StringValue))
    {
        run.AddRelicItem(item->StringValue);
        ProfileLinks::RelicsChanged.Raise();
        ProfileLinks::Bought.Raise(ProfileLinks::Purchase::Relic);
    }
    if (item->Type == "SigilSlot")
        ProfileLinks::Bought.Raise(ProfileLinks::Purchase::SigilSlot);

    const WorldMapCard card = CreateTileItemFromShopData(item);
    // Null means that the purchase failed, so a success that yields no card returns an empty tile
    // item instead.
    return card ? card : std::make_shared<WorldMapTileItem>();
}

WorldMapCard WorldShop::CreateTileItemFromShopData(const ShopItemData* item) const
{
    if (!item)
        return nullptr;
    std::string name = item->StringValue;
    // In a run the run's own entry of the same type may name another card, and that name wins
    // unless it is empty.
    if (IsInRun())
        if (const auto* own = RoguelikeDataManager::GetShopItemData(item->Type);
            own && !own->StringValue.empty())
            name = own->StringValue;
    const auto card = DataManager::ShopItemTypeToTileItem(name);
    // A new object for each call, so that two cards bought from the same offer don't share their
    // state.
    return card ? std::make_shared<WorldMapTileItem>(*card) : nullptr;
}
