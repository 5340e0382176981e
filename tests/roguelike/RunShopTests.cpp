/*
 * Checks what the shop of a run stocks, shows and charges. Each test starts with an empty profile
 * and a run as the warden, then fills the stock by hand or has it drawn by RefreshShop. Results
 * are read from the rows of the opened window, from the stock itself or from IsUseful. Stocking
 * and showing are separate steps: goods that have lost their use in between stay in the stock but
 * must not get a row.
 */
#include "../profile/SlotsInUse.h"

#include "data/roguelike/RoguelikeDataManager.h"
#include "data/texts/TextManager.h"
#include "engine/core/Missing.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"
#include "engine/ui/UIScrollArea.h"
#include "profile/Belongings.h"
#include "roguelike/RoguelikeOffers.h"
#include "ui/framework/UIWindow.h"
#include "ui/framework/widgets/UIRow.h"

class RunShop : public Slots
{
protected:
    void SetUp() override
    {
        Slots::SetUp();
        Template::SetFolders({Resources::Root() / "templates"});
        UserProfile::MakeEmpty(0);
        Player().Stage.Run.Begin("warden", 0);
    }
    void TearDown() override
    {
        // The world goes first, with whatever windows a test has left open, before the base class
        // clears up the slots.
        TheWorld.reset();
        TextManager::SetLanguage(LanguageType::English);
        Slots::TearDown();
    }
    static UserProfile& Player() { return *UserProfile::Instance(); }

    std::unique_ptr<World> TheWorld = std::make_unique<World>();
};

TEST_F(RunShop, HasRoomForTheNamesOfAllGoodsInEveryLanguage)
{
    using enum ShopItemData::CategoryType;
    std::vector<ShopItem>& stock = Player().Belongings().ShopItems;
    // Stocked by hand with one of everything, since a drawn stock would show only some of the
    // goods.
    stock.clear();
    for (const auto category : {Relic, Sigil, Charm})
        for (const ShopItemData* item : Player().Belongings().GetShopItemDatas(category))
            stock.push_back({item->Type, 1});
    // With an empty stock no name could be cramped, and the test would pass without having looked
    // at anything.
    ASSERT_GT(stock.size(), 100u);
    for (const LanguageType language : TextManager::AvailableLanguageList())
    {
        TextManager::SetLanguage(language);
        Missing::Forget();
        auto& shop = *Spawn<UIWindow>("RoguelikeWorldMapShopWindow", TheWorld->Screen());
        shop.ShowWithoutTransition();
        std::vector<std::string> cramped = Missing::All();
        std::erase_if(cramped, [](const auto& thing) { return !thing.starts_with("room for"); });
        EXPECT_EQ(cramped, std::vector<std::string>()) << NameOf(language);
        shop.GetObject().Destroy();
    }
}

TEST_F(RunShop, LeavesOutWhatWasGainedSinceItWasStocked)
{
    // Both are in stock when the window opens, but one of them is already held by then, which
    // leaves a single row.
    Player().Belongings().ShopItems = {{"Relic_Common_ArmoryKey", 1},
                                       {"Relic_Common_RerollDie", 1}};
    Player().Stage.Run.AddRelicItem("Common_ArmoryKey");
    auto& shop = *Spawn<UIWindow>("RoguelikeWorldMapShopWindow", TheWorld->Screen());
    shop.ShowWithoutTransition();
    EXPECT_EQ(shop.GetObject().GetAllInChildren<UIRow>().size(), 1u);
}

// One hero comes along, and Midas takes all harvesters.
TEST_F(RunShop, LeavesOutWhatARelicHasSpoiltSinceItWasStocked)
{
    const auto charms = Player().Belongings().GetShopItemDatas(ShopItemData::CategoryType::Charm);
    const auto charm = std::ranges::find(charms, "Harvester", &ShopItemData::StringValue);
    ASSERT_NE(charm, charms.end());
    // Without the trap its charm might be left out from the start; owning it makes sure that both
    // goods are shown before the relics arrive.
    Player().Stage.Run.GainTrap(TrapType::Harvester);
    Player().Belongings().ShopItems = {{"Relic_Common_WhisperingSkull", 1}, {(*charm)->Type, 1}};
    // Opens a new window for each count, so that the second one is built from the same stock but
    // with the relics gained since.
    const auto count = [this] {
        auto& shop = *Spawn<UIWindow>("RoguelikeWorldMapShopWindow", TheWorld->Screen());
        shop.ShowWithoutTransition();
        return shop.GetObject().GetAllInChildren<UIRow>().size();
    };
    EXPECT_EQ(count(), 2u);
    Player().Stage.Run.AddRelicItem("Common_AbyssalHook");
    Player().Stage.Run.AddRelicItem("Rare_BlessingofMidas");
    EXPECT_EQ(count(), 0u);
}

TEST_F(RunShop, SellsNothingForConsumablesToWhoeverHasNone)
{
    const ShopItemData& duo = *RoguelikeDataManager::GetShopItemData("Sigil_Duo");
    EXPECT_TRUE(Player().World.IsUseful(duo));
    // Beginning anew changes only who plays; the sigil asked about is the same.
    Player().Stage.Run.Begin("smith", 0);
    EXPECT_FALSE(Player().World.IsUseful(duo));
}

TEST_F(RunShop, SellsNothingForLightningToWhoeverHasNone)
{
    const ShopItemData& jolt = *RoguelikeDataManager::GetShopItemData("Sigil_Jolt");
    EXPECT_FALSE(Player().World.IsUseful(jolt));
    Player().Stage.Run.GainTrap(TrapType::Lightning);
    EXPECT_TRUE(Player().World.IsUseful(jolt));
}

// Of two poisons on a dart only the stronger one counts, and that is always the relic's.
TEST_F(RunShop, SellsNoPoisonBesideAStrongerOne)
{
    // Looks into the stock and not into a window, because here the choice has to be right when the
    // goods are drawn.
    const auto isSold = [](const char* item) {
        return std::ranges::count(Player().Belongings().ShopItems, item, &ShopItem::ItemType) > 0;
    };
    RoguelikeRun& run = Player().Stage.Run;
    int charms = 0, relics = 0;
    for (int i = 0; i < 400; ++i)
    {
        // Each seed gives another stock, and one that can be repeated: the number in a failure
        // message is enough to draw it again.
        run.StartSeed = i;
        Player().World.RefreshShop(false);
        const bool isCharmSold = isSold("Charm_Dart_0"),
                   isRelicSold = isSold("Relic_Common_PoisonersBarb");
        charms += isCharmSold;
        relics += isRelicSold;
        EXPECT_FALSE(isCharmSold && isRelicSold) << i;
    }
    // Both must turn up now and then, or a shop that never sells either would pass the check
    // above.
    EXPECT_GT(charms, 20);
    EXPECT_GT(relics, 5);
    const ShopItemData& charm = *RoguelikeDataManager::GetShopItemData("Charm_Dart_0");
    EXPECT_TRUE(Player().World.IsUseful(charm));
    run.AddRelicItem("Common_PoisonersBarb");
    EXPECT_FALSE(Player().World.IsUseful(charm));
}

// Of a double click, too, only the first one pays.
TEST_F(RunShop, ShowsOtherThingsBeforeItTakesMoreForOthers)
{
    RoguelikeRun& run = Player().Stage.Run;
    // Pending questions are answered first, and a stage is cleared so that the reward box has
    // something to offer.
    while (auto question = RoguelikeOffers(Player()).Next())
        question->Answer(0);
    run.ProcessStageClear(1000, run.Life, 300);
    int& gold = Player().Belongings().ShopGold;
    // Plenty for all four paid changes, two in each window, so that a refusal is never for want of
    // gold.
    gold = 10'000;
    for (const auto& [name, others] : {std::pair{"RoguelikeRewardBox", "Contents/Offer/Reroll"},
                                       {"RoguelikeWorldMapShopWindow", "Contents/Reroll"}})
    {
        auto& window = *Spawn<UIWindow>(name, TheWorld->Screen());
        window.ShowWithoutTransition();
        auto& button = *window.GetObject().FindChild(others)->GetComponent<UIItem>();
        for (int paid = 0; paid < 2; ++paid)
        {
            const int before = gold;
            // The first click must cost something; the gold left after it is what all the clicks
            // that follow are held against.
            button.Click();
            const int after = gold;
            EXPECT_LT(after, before) << name;
            // For 20 * 0.02 = 0.4 seconds everything is clicked in each frame, the button as well
            // as the goods in the scroll area, and none of it may cost anything.
            for (int frame = 0; frame < 20; ++frame)
            {
                button.Click();
                for (UIRow* row : window.GetObject().GetAllInChildren<UIRow>())
                    if (row->GetObject().GetInParents<UIScrollArea>())
                        row->Click();
                TheWorld->Frame(0.02);
            }
            EXPECT_EQ(gold, after) << name;
            // Another 0.2 seconds without clicks let the change finish; the next round then
            // expects the button to take gold again.
            for (int frame = 0; frame < 10; ++frame)
                TheWorld->Frame(0.02);
        }
        window.GetObject().Destroy();
    }
    // Count stands for no trap: none of the clicks on the rows has picked a reward while they were
    // changing.
    EXPECT_TRUE(run.CurrentStageInfo()->RewardTrap == TrapType::Count);
}
