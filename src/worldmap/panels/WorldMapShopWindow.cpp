/*
 * Sells cards and other goods for the shop's gold and hands over the gift of the day. Refresh
 * builds the display anew from the stock in the profile, so a purchase or a reroll changes the
 * profile first and calls Refresh after it. The click handlers carry an index into that stock, not
 * a position on the screen. Two states steer the input: while _isNew runs, purchases and rerolls
 * are ignored, and while _given holds cards, going back takes the gift instead of closing the
 * window.
 */
#include "worldmap/panels/WorldMapShopWindow.h"

#include "data/DataManager.h"
#include "data/progress/ShopItemData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/DailyBonusManager.h"
#include "profile/world/WorldMapSession.h"
#include "ui/framework/Refusal.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/widgets/UICounter.h"
#include "ui/framework/widgets/UIPrice.h"
#include "ui/framework/widgets/UIRow.h"
#include "ui/tooltips/ItemFace.h"
#include "ui/tutorial/TutorialManager.h"
#include "worldmap/bars/WindowButton.h"
#include "worldmap/cards/CardFace.h"
#include "worldmap/cards/WorldMapTileCard.h"
#include "worldmap/cards/WorldMapTileHand.h"

#include <algorithm>

using Category = ShopItemData::CategoryType;

// A card on its place, or what is left of it.
class WorldMapShopItem : public Component
{
public:
    static constexpr float Size = 1.42f; // of its card

    // The place keeps its card from one refresh to the next. It is set up anew when the stack key
    // differs, and otherwise just draws its face again. At a stock of 0 the card is hidden but not
    // destroyed, so a later stock can show it again.
    WorldMapTileCard& Show(const WorldMapCard& card, int stock)
    {
        constexpr int AboveWindow = 211;
        if (!_card)
            _card = Spawn<WorldMapTileCard>("WorldMapTileCard", GetObject(), card);
        else if (CardFace::StackKey(*_card->Item()) != CardFace::StackKey(*card))
            _card->Init(card);
        else
            _card->ShowFace(); // one more land may do less by now
        _card->SetLook(WorldMapTileCard::Look::Told);
        _card->SetOrder(AboveWindow);
        _card->SetCount(stock);
        _card->GetObject().SetActive(stock > 0);
        return *_card;
    }
    // For goods on sale. The place of the gift is filled through Show alone, since this here needs
    // the sold-out sign and the price.
    WorldMapTileCard& Offer(const WorldMapCard& card, int stock, int price, bool isAffordable)
    {
        _soldOut->SetActive(stock < 1);
        _price->GetObject().SetActive(stock > 0);
        _price->Show(price, isAffordable);
        return Show(card, stock);
    }

    // Down to the player's hand, which lies below the window.
    void Hand(const WorldMapCard& card)
    {
        // A second card does the flying, because the one on the place has to stay for whatever
        // stock remains. Its order of 230 puts it above the cards on sale, which have 211.
        constexpr int AboveAll = 230;
        auto& given = *Spawn<WorldMapTileCard>("WorldMapTileCard", GetObject(), card);
        given.SetLook(WorldMapTileCard::Look::Told);
        given.SetOrder(AboveAll);
        given.FlyFrom({{}, 0, Size}, 1, 0);
        given.DiveTo({0, -2.4f}, 0.35f, 0.6f);
    }

    static void Describe(Fields& field);

protected:
    // Both slots have the same size and differ by the 0.04 units of height, so a card that is
    // pointed at rises without growing.
    void Update() override
    {
        constexpr float Raised = 0.04f; // units, while it is pointed at
        const WorldMapTileCard::Slot home = {{}, 0, Size};
        if (_card)
            _card->BelongTo(home, {{0, _card->IsOver() ? Raised : 0}, 0, Size});
    }

private:
    Ref<Object> _soldOut; // given by the template, as the price; a gift has neither
    Ref<UIPrice> _price;
    Ref<WorldMapTileCard> _card;
};
COMPONENT(WorldMapShopItem, Component, _soldOut, _price);

COMPONENT(WorldMapShopWindow, UIWindow, _cards, _places, _curiosities, _nothingLeft, _purse,
          _rerollPrice, _rerollButton, _doneButton, _giftButton, _gift, _giftPlace, _daysButton);

// One offer as Refresh has read it. It doesn't outlive that call, which is why the click handlers
// copy the index and keep no reference to it. IsAffordable merely colours the price; whether the
// purchase succeeds is decided by BuyShopItem.
struct WorldMapShopWindow::Good
{
    int Index; // in the stock
    const ShopItemData* Item;
    // For cards the stock may be the sum of several entries that lie on one stack.
    int Stock, Price;
    bool IsAffordable;
    WorldMapCard Card; // none: it is none
};

namespace
{
// Places on the belt and for sigils have no picture of their own and borrow that of a spike trap
// or a candle. For other goods the string value is tried as a trap, then as a sigil, and what is
// neither counts as a relic. Those three return at once; what follows is for the two upgrades.
ItemFace FaceOf(const ShopItemData& item)
{
    ItemFace face;
    if (item.Category == Category::TrapSlotUpgrade)
        face.Picture = ItemFace::Of(TrapType::Spike).Picture;
    else if (item.Category == Category::SigilSlotUpgrade)
        face.Picture = ItemFace::OfSigil("Candle").Picture;
    else if (const auto trap = FindValue<TrapType>(item.StringValue))
        return ItemFace::OfCharm(*trap, item.IntValue);
    else if (const ItemFace sigil = ItemFace::OfSigil(item.StringValue, true))
        return sigil;
    else
        return ItemFace::OfRelic(item.StringValue);
    face.Rarity = "legendary";
    face.Name = TextManager::GetText(item.Name());
    const int places = Profile().Stage.DeckSize(); // without those that were only lent
    // The text for the belt names the size after the purchase and then the present one: with 5
    // places it gets 6 and 5. At the limit there is no next size, and the text stays unset.
    if (item.Category != Category::TrapSlotUpgrade)
        face.Text = TextManager::GetText(item.Desc());
    else if (places < Profile().Stage.DeckSizeLimit())
        face.Text = TextManager::Format(item.Desc(), places + 1, places);
    return face;
}
} // namespace

// LastShopUpdate is compared with a number of cleared stages, not with a time. If it says 7 and
// the player has 8 clears, there are new goods; at 8 and 8 the old ones stay. An empty shop is
// filled in either case.
void WorldMapShopWindow::ForceRefreshShop()
{
    const Belongings& shop = Profile().Belongings();
    if (shop.ShopItems.empty() || shop.LastShopUpdate < Profile().Stat.GetAllStageClearCount())
        Profile().World.RefreshShop(false);
}

void WorldMapShopWindow::OnInitialize(bool isFirstTime)
{
    // Once only, so that opening the window again doesn't add the same handlers a second time.
    if (isFirstTime)
    {
        _rerollButton->Clicked.Add(this, [this] { OnClickReroll(); });
        _doneButton->Clicked.Add(this, [this] { TryHandleBack(); });
        _giftButton->Clicked.Add(this, [this] { TakeGift(); });
        _daysButton->Clicked.Add(this, [this] {
            Sound::Play("metal_lock");
            HasGift() ? ShowGift() : TellOfDays();
        });
    }
    Sound::Play("UI_shop", 0.6f, 1.2f);
    // Before Refresh, which reads the stock but never fills it.
    ForceRefreshShop();
    // Set directly, so that the purse opens with the right amount. The RunTo in Refresh then
    // matters when gold is spent.
    _purse->Set(Profile().Belongings().ShopGold);
    Refresh();
    if (auto* tutorial = TutorialManager::Instance())
        tutorial->ShowTutorial(StandaloneTutorialType::ShopGold);
}

void WorldMapShopWindow::OnShowFinished()
{
    if (HasGift())
        ShowGift();
}

// Asked in every frame, because the answer can change while the window is open: there are no gifts
// as long as the tutorial about shop gold is still available.
void WorldMapShopWindow::Update() { _daysButton->GetObject().SetActive(GivesGifts()); }

// With a gift on show, the first step back takes it and the window stays; the next one closes it.
bool WorldMapShopWindow::TryHandleBack()
{
    if (_given.empty())
        return UIWindow::TryHandleBack();
    TakeGift();
    return true;
}

// The order matters to whoever overrides this: Refresh decides by the last shelf whether to say
// that nothing is left.
std::vector<WorldMapShopWindow::Shelf> WorldMapShopWindow::Shelves() const
{
    using enum Category;
    return {{_places, {TrapSlotUpgrade, SigilSlotUpgrade}},
            {_curiosities, {Unlock, Charm, Sigil, Relic}}};
}

void WorldMapShopWindow::Refresh()
{
    const Belongings& shop = Profile().Belongings();
    std::vector<Good> cards, goods;
    for (int i = 0; const ShopItem& offer : shop.ShopItems)
    {
        // Counted before anything can be skipped, since the index must fit the stock in the
        // profile and not the shorter list on display.
        const int index = i++, price = Profile().World.GetShopItemPrice(offer.ItemType);
        const ShopItemData* item = shop.GetShopItemData(offer.ItemType);
        // One of a stock that was stored long ago, or that is of no use to him since.
        if (!item || (offer.RemainStocks > 0 && !Profile().World.IsUseful(*item)))
            continue;
        const WorldMapCard card = Profile().World.CreateTileItemFromShopData(item);
        // A card that can't be made can't be shown either. For other goods an empty card is
        // normal.
        if (item->Category == Category::Card && !card)
            continue;
        auto& here = item->Category == Category::Card ? cards : goods;
        // Joins neighbours of the same item only. The index stays with the first entry that still
        // has stock: if entries 3 and 4 hold 1 each, the stack shows 2 and sells from 3. Once that
        // is empty, they hold 0 and 1, the index moves to 4 and the stack shows 1.
        if (&here == &cards && !cards.empty() && cards.back().Item == item) // they lie on one stack
        {
            if (cards.back().Stock < 1)
                cards.back().Index = index;
            cards.back().Stock += offer.RemainStocks;
            continue;
        }
        here.push_back({index, item, offer.RemainStocks, price, price <= shop.ShopGold, card});
    }
    ShowCards(cards);
    bool isEmpty = true;
    for (const Shelf& shelf : Shelves())
    {
        std::vector<Good> rows;
        std::ranges::copy_if(goods, std::back_inserter(rows), [&](const Good& good) {
            return Contains(shelf.Holds, good.Item->Category);
        });
        ShowRows(*shelf.Rows, rows);
        isEmpty = rows.empty(); // of the last one, which sells curiosities
    }
    _nothingLeft->SetActive(isEmpty);
    _purse->RunTo(shop.ShopGold);
    const int reroll = Profile().World.GetRefreshCost();
    _rerollPrice->Show(reroll, reroll <= shop.ShopGold);
    _rerollButton->GetObject().GetComponent<UITooltipObject>()->Description =
        Profile().World.IsFishermanNext() ? "@UI_Shop_FishermanNext" : "";
}

// Set replaces the former handler. A card that was kept from the last refresh would otherwise
// still buy by its old index.
void WorldMapShopWindow::ShowCards(const std::vector<Good>& cards)
{
    _cards->Fill<WorldMapShopItem>(cards, [this](WorldMapShopItem& place, const Good& good) {
        place.Offer(good.Card, good.Stock, good.Price, good.IsAffordable)
            .Clicked.Set(this, [this, index = good.Index, &place] { BuyCard(index, place); });
    });
}

void WorldMapShopWindow::ShowRows(UILayoutGroup& rows, const std::vector<Good>& goods)
{
    rows.Fill<UIRow>(goods, [this](UIRow& row, const Good& good) {
        const ItemFace face = FaceOf(*good.Item);
        row.SetPicture(face.Picture, face.Rarity);
        // Sold out goes before free, and free before affordable: at stock 0 and price 0 the row
        // says that it is sold out.
        row.Tell({.Title = face.Name,
                  .Text = good.Stock < 1    ? "@UI_SoldOut"
                          : good.Price == 0 ? "@UI_Shop_Free"
                                            : Format("<sprite=2> {0:n0}", good.Price),
                  .TextColor = good.Stock < 1      ? UIColors::Faint
                               : good.Price == 0   ? UIColors::Good
                               : good.IsAffordable ? UIColors::Soul
                                                   : UIColors::Bad});
        // What is too dear can still be clicked, so that the player gets the refusal and not
        // silence.
        row.SetInteractable(good.Stock > 0);
        row.Clicked.Set(this, [this, index = good.Index] { Buy(index); });
        auto& tooltip = *row.GetObject().GetComponent<UITooltipObject>();
        tooltip.Title = face.Name;
        tooltip.Description = face.Words();
        if (good.Stock > 1)
            tooltip.Description += "\n\n" + TextManager::Format("@UI_Shop_Left", good.Stock);
    });
}

// ---------------------------------------------------------------------------------------- buying

void WorldMapShopWindow::Buy(int index)
{
    // A click right after the goods or a price have changed may have been meant for what was there
    // before.
    if (_isNew)
        return;
    if (!Profile().World.BuyShopItem(index))
        return Refuse();
    Profile().Save();
    Refresh();
    // Read again after the purchase. If some are left, the row can be clicked on at once and
    // perhaps at another price, so buying pauses for a moment. A sold-out row needs no pause,
    // since it can't be clicked.
    const ShopItem& offer = Profile().Belongings().ShopItems[static_cast<std::size_t>(index)];
    if (offer.RemainStocks > 0) // at a new price
        _isNew = StartRoutine(Coroutine_LetSeeGoods());
}

void WorldMapShopWindow::BuyCard(int index, WorldMapShopItem& place)
{
    if (_isNew)
        return;
    const WorldMapCard bought = Profile().World.BuyShopItem(index);
    if (!bought)
        return Refuse();
    place.Hand(bought);
    // If the session takes the card, it also appears in the hand on the map. Otherwise a sound is
    // all that follows the flight.
    if (WorldMapSession().TakeBought(bought))
        TakeIntoHand(bought);
    else
        Sound::Play("UI_Levelup");
    Refresh();
}

// It flies behind the window, and lies there when that has closed.
void WorldMapShopWindow::TakeIntoHand(const WorldMapCard& card)
{
    // The hand is looked for under the parent of this window. Where there is none, no card is
    // spawned.
    if (auto* hand = GetObject().Parent()->GetInChildren<WorldMapTileHand>())
        hand->TakeIn(*Spawn<WorldMapTileCard>("WorldMapTileCard", hand->GetObject(), card));
}

void WorldMapShopWindow::OnClickReroll()
{
    if (_isNew)
        return;
    // Checked here, since nothing that RefreshShop might report is looked at below. Gold that
    // equals the cost is enough, as in the colour of the price.
    if (Profile().Belongings().ShopGold < Profile().World.GetRefreshCost())
        return Refuse();
    Sound::Play("coindrop");
    Profile().World.RefreshShop(true);
    Refresh();
    _isNew = StartRoutine(Coroutine_LetSeeGoods());
}

// It does nothing but last: as long as it runs, _isNew holds, and Buy, BuyCard and OnClickReroll
// return at once.
Routine WorldMapShopWindow::Coroutine_LetSeeGoods()
{
    constexpr float Seconds = 0.5f; // longer than a double click
    co_await NextFrame();           // however long this one takes
    co_await RealSeconds(Seconds);
}

void WorldMapShopWindow::Refuse()
{
    Sound::Play("rune_putdown");
    constexpr float Widest = 0.08f; // units
    // A shake that is still going on isn't started again, though the sound plays at each refusal.
    if (!_shaking)
        _shaking = StartRoutine(Coroutine_Refuse(*this, &_purse->GetObject(), Widest));
}

// -------------------------------------------------------------------------------- today's gift

// A run has none.
bool WorldMapShopWindow::GivesGifts()
{
    // The tutorial about shop gold has to be over first.
    return Profile().KeepsWinnings() &&
           !Profile().Game.IsStandaloneTutorialAvailable(StandaloneTutorialType::ShopGold);
}

bool WorldMapShopWindow::HasGift()
{
    return GivesGifts() && DailyBonusManager(Profile()).CanClaimToday();
}

// All that one day brings is alike.
void WorldMapShopWindow::ShowGift()
{
    // Claimed when it is shown, not when it is taken; until then _given keeps the cards. Call this
    // only after HasGift, since the first card is read below without a check.
    _given = DailyBonusManager(Profile()).Claim();
    Sound::Play("ui_dailyreward");
    _gift->SetActive(true);
    _giftPlace->Show(_given.front(), static_cast<int>(_given.size()));
}

void WorldMapShopWindow::TakeGift()
{
    // Emptied before anything else, so that a second click finds nothing to take and going back
    // closes the window again.
    const std::vector<WorldMapCard> given = std::exchange(_given, {});
    if (given.empty())
        return;
    _gift->SetActive(false);
    Sound::Play("card_move");
    for (const WorldMapCard& card : given)
        TakeIntoHand(card);
    TellOfDays();
}

// How many he has had in a row, and what comes.
void WorldMapShopWindow::TellOfDays() { _gift->GetComponent<WindowButton>()->Open(); }
