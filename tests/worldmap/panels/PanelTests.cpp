/*
 * Tests the windows of the world map (shop, stage list, stage, reward and level-up) by opening
 * them in a world without a game loop and clicking as a player would. Each test starts with an
 * empty profile in slot 0 and 1000 gold, changes the profile through Player, then opens a window
 * and looks at its objects or at the profile again. Time passes just where a test calls
 * TheWorld->Frame, so transitions and repeated clicks depend on the loops of frames.
 */
#include "../../profile/SlotsInUse.h"

#include "data/GameConstants.h"
#include "data/progress/SigilData.h"
#include "engine/render/ClipArea.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/storage/Resources.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/SamplePlayer.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/widgets/UIRow.h"
#include "ui/tooltips/ItemSlot.h"
#include "worldmap/bars/LevelUpBox.h"
#include "worldmap/cards/WorldMapTileCard.h"
#include "worldmap/panels/RewardWindow.h"
#include "worldmap/panels/StageListWindow.h"
#include "worldmap/panels/StageWindow.h"
#include "worldmap/panels/WorldMapShopWindow.h"

#include <set>

class MapPanels : public Slots
{
protected:
    // The order matters: the base prepares the slots, then slot 0 gets an empty profile and is
    // marked as the recent one, and after that Init brings up the instance that Player returns.
    void SetUp() override
    {
        Slots::SetUp();
        Template::SetFolders({Resources::Root() / "templates"});
        UserProfile::MakeEmpty(0);
        UserProfile::SetRecentSlotIndex(0);
        ASSERT_TRUE(UserProfile::Init());
        Player().Belongings().ShopGold = 1000;
    }
    void TearDown() override
    {
        // The world goes first, while the templates and the profile that its windows use are still
        // there.
        TheWorld.reset();
        Template::SetFolders({});
        Slots::TearDown();
    }
    static UserProfile& Player() { return *UserProfile::Instance(); }
    // Joins the written parts of the profile into one text, so that two moments can be compared
    // without touching the disk.
    static std::string Stored()
    {
        std::string all;
        for (const auto& [name, text] : Player().Parts.Write())
            all += text;
        return all;
    }
    template <class T> T& Open(const char* name)
    {
        auto& window = *Spawn<T>(name, TheWorld->Screen());
        window.ShowWithoutTransition();
        return window;
    }

    // Built with the fixture, hence before SetUp runs, and anew for each test.
    std::unique_ptr<World> TheWorld = std::make_unique<World>();
};

TEST_F(MapPanels, AShopSavesWhatItSellsAtOnce)
{
    auto& shop = Open<WorldMapShopWindow>("WorldMapShopWindow");
    // A reference, so its size follows the purchases below, while the size taken next is a copy
    // from before them.
    const auto& hand = Player().Belongings().TileInventory;
    const auto before = hand.size();
    const auto cards = shop.GetObject().GetAllInChildren<WorldMapTileCard>();
    ASSERT_EQ(cards.size(), 4u);
    // Read before the click, so that the purchase itself cannot change the expected sum. Offer 1
    // is taken to be the one that card 1 shows.
    const int price = Player().World.GetShopItemPrice(Player().Belongings().ShopItems[1].ItemType);
    cards[1]->Click();
    ASSERT_EQ(hand.size(), before + 1);
    cards[1]->Click(); // it is sold out
    EXPECT_EQ(hand.size(), before + 1);

    // A second profile is read from the same slot after the flush, so the checks below see what
    // was stored and not what the running instance remembers.
    SaveFile::Flush();
    UserProfile stored(0);
    EXPECT_EQ(stored.Belongings().ShopGold, 1000 - price);
    ASSERT_EQ(stored.Belongings().TileInventory.size(), before + 1);
    EXPECT_EQ(stored.Belongings().TileInventory.back()->TileType, hand.back()->TileType);
}

// The next one costs more.
TEST_F(MapPanels, AShopSellsOnePlaceToADoubleClick)
{
    auto& shop = Open<WorldMapShopWindow>("WorldMapShopWindow");
    const auto places = shop.GetObject().FindChild("Contents/Places")->GetAllInChildren<UIRow>();
    ASSERT_EQ(places.size(), 2u);
    // Each round buys one of both kinds with two clicks, so the count must be 1 after the first
    // round and 2 after the second. The 50 frames let one second pass, which sets the next
    // purchase apart from the double click.
    for (const int bought : {1, 2})
        for (UIRow* place : places)
        {
            place->Click();
            place->Click();
            const char* kind = place == places.front() ? "TrapSlot" : "SigilSlot";
            EXPECT_EQ(Player().World.GetShopItemPurchaseCount(kind), bought);
            for (int i = 0; i < 50; ++i)
                TheWorld->Frame(0.02);
        }
}

TEST_F(MapPanels, AShopTellsNothingOfPlacesThatNobodyCanBuy)
{
    // Set before the window opens, so that it finds the trap slots already used up.
    Player().Belongings().ShopItemPurchaseCounts["TrapSlot"] = 9;
    auto& shop = Open<WorldMapShopWindow>("WorldMapShopWindow");
    const auto place = shop.GetObject().FindChild("Contents/Places")->GetInChildren<UIRow>();
    EXPECT_EQ(place->GetObject().GetComponent<UITooltipObject>()->Description, "");
}

TEST_F(MapPanels, AShopTellsWhoComesWithNewGoods)
{
    auto& shop = Open<WorldMapShopWindow>("WorldMapShopWindow");
    const Object& button = *shop.GetObject().FindChild("Contents/Reroll");
    // Hiding and showing again makes the window write its tooltip anew from the present profile.
    const auto told = [&] {
        shop.HideWindowWithoutTransition();
        shop.ShowWithoutTransition();
        return button.GetComponent<UITooltipObject>()->Description;
    };
    EXPECT_EQ(told(), "") << "he has won nothing yet";
    Player().Game.SetStageClearInfo("MillCrossing", {.Gem = 1, .MissionClearState = {true}});
    EXPECT_NE(told(), "");
    // The new goods now hold the unlocking card, so the announcement has come true and the tooltip
    // must be empty again.
    button.GetComponent<UIButton>()->Click();
    EXPECT_TRUE(std::ranges::count(Player().Belongings().ShopItems, "Card_UnlockFisherman",
                                   &ShopItem::ItemType));
    EXPECT_EQ(told(), "");
}

TEST_F(MapPanels, AShopLeavesOutWhatThePlayerHas)
{
    // With one sigil left to unlock, any sigil on offer has to be Frost. Twenty refreshes give a
    // wrong one many occasions to turn up.
    for (const auto& [sigil, data] : DataManager::GetSigilDatas())
        if (sigil != "Frost")
            Player().Upgrade.UnlockSigil(sigil);
    for (int i = 0; i < 20; ++i)
    {
        Player().World.RefreshShop(true);
        for (const ShopItem& offer : Player().Belongings().ShopItems)
            EXPECT_TRUE(!offer.ItemType.starts_with("Sigil_") || offer.ItemType == "Sigil_Frost")
                << offer.ItemType;
    }
}

TEST_F(MapPanels, AShopHasNewGoodsAfterVictories)
{
    const auto goods = [] { return Player().Belongings().ShopRerollCount; };
    // This first call settles what counts as already seen. The refresh after it raises the count
    // to 1, which the second call must leave alone, as no stage was won between them. Once one is
    // won, the third call brings the count back to 0.
    WorldMapShopWindow::ForceRefreshShop();
    Player().World.RefreshShop(true);
    WorldMapShopWindow::ForceRefreshShop();
    EXPECT_EQ(goods(), 1) << "nothing was won since";
    // A victory is noted in two places, the clear info and the statistics, and the test fills both
    // as a played stage would.
    Player().Game.SetStageClearInfo("OriginDepths", {.Gem = 1});
    Player().Stat.AddStageCommonStat("OriginDepths", StageCommonStatKey::ClearGem1, 1);
    WorldMapShopWindow::ForceRefreshShop();
    EXPECT_EQ(goods(), 0);
}

// First he has to know what soul fragments are.
TEST_F(MapPanels, AShopGivesTodaysGiftByItsButton)
{
    auto& shop = Open<WorldMapShopWindow>("WorldMapShopWindow");
    const Object& button = *shop.GetObject().FindChild("Contents/Days");
    const auto gifts = [] { return Player().Game.DailyBonusStreakCount; };
    // The frame comes first, so that the button can appear or vanish after a change of the
    // profile. An inactive button is not clicked, as a player could not reach it.
    const auto click = [&] {
        TheWorld->Frame(0.02);
        if (button.IsActive())
            button.GetComponent<UIButton>()->Click();
    };
    click();
    EXPECT_FALSE(button.IsActive());
    Player().Game.SetStandaloneTutorialState(StandaloneTutorialType::ShopGold);
    click();
    // One gift is counted, and the window shows it until Back is pressed. The later click must
    // leave the count at 1, whether or not the button is still there.
    EXPECT_EQ(gifts(), 1);
    EXPECT_TRUE(shop.GetObject().FindChild("Contents/Gift")->IsActive());
    shop.TryHandleBack();
    EXPECT_TRUE(TheWorld->Find("DailyBonusPopup")) << "what the next days bring";
    click();
    EXPECT_EQ(gifts(), 1);
}

TEST_F(MapPanels, StagesAreListedAsThePlayerLikes)
{
    StageData first, second, third;
    first.UniqueID = "A", first.Name = "Zoo", first.Level = "L2_A", first.BaseDifficultyFactor = 3;
    second.UniqueID = "B", second.Name = "Ähre", second.Level = "L1_B",
    second.BaseDifficultyFactor = 5;
    // A copy, so that B and C share their name and get the same place when sorted by it.
    third = second;
    third.UniqueID = "C", third.Level = "L3_C", third.BaseDifficultyFactor = 1;
    Player().Game.SetStageClearInfo("C", {.Gem = 3});

    using enum StageListWindow::Sorting;
    const auto sorted = [&](StageListWindow::Sorting by, bool isDescending) {
        std::string ids;
        for (const StageData* stage :
             StageListWindow::Sort({&first, &second, &third}, by, isDescending))
            ids += stage->UniqueID;
        return ids;
    };
    // By level: L1_B, L2_A, L3_C.
    EXPECT_EQ(sorted(Order, false), "BAC");
    EXPECT_EQ(sorted(Order, true), "CAB");
    // "Ähre" has to come before "Zoo", though by plain bytes its first letter would follow Z.
    EXPECT_EQ(sorted(Name, false), "BCA") << "both of one name are there";
    // C has three gems, the others none. These two come as B and A, in the order of their levels,
    // even though the sorting is descending.
    EXPECT_EQ(sorted(Gems, true), "CBA");
    // By difficulty: 1 for C, 3 for A, 5 for B.
    EXPECT_EQ(sorted(Tier, false), "CAB");
}

TEST_F(MapPanels, TheListPointsAtTheNewestStage)
{
    SamplePlayer::OpenCampaign();
    SamplePlayer::LayWorld();
    Open<StageListWindow>("StageListWindow");
    // The test clicks nothing: opening the window must itself have given a row the focus. The
    // frames below leave the list time to scroll there.
    const UIItem* row = ControllerManager::FocusedUI();
    ASSERT_TRUE(row);
    for (int i = 0; i < 3; ++i)
        TheWorld->Frame(0.02);
    EXPECT_TRUE(ClipArea::Around(row->GetObject())->Shows(row->Position())) << "it is in view";
}

TEST_F(MapPanels, OneBackClosesOneWindow)
{
    auto& list = Open<StageListWindow>("StageListWindow");
    auto& stage = Open<StageWindow>("StageWindow");
    const auto visible = [&] { return int(list.IsWindowVisible()) + int(stage.IsWindowVisible()); };
    // The stage window lies over the list, so the first Back leaves one window and the second
    // none. Two seconds of frames let the closing finish before they are counted.
    for (const int left : {1, 0})
    {
        EXPECT_TRUE(ControllerManager::TryHandleBack());
        for (int i = 0; i < 100; ++i)
            TheWorld->Frame(0.02);
        EXPECT_EQ(visible(), left);
    }
    // With nothing left to close, Back must be reported as unused.
    EXPECT_FALSE(ControllerManager::TryHandleBack());
}

TEST_F(MapPanels, AStageTellsAllItsFactsAboveItsButtonsAndShowsFacesThatOneKnows)
{
    constexpr float Narrowest = 18; // base pixels
    // Kept over all stages and checked at the end, because the loops inside would also pass if no
    // stage had facts or faces to show.
    std::size_t most = 0, mostFaces = 0;
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        auto& window = *Spawn<StageWindow>("StageWindow", TheWorld->Screen());
        window.Show(stage);
        for (int i = 0; i < 30; ++i)
            TheWorld->Frame(0.02);
        const Object& contents = *window.GetObject().FindChild("Contents");
        const Object& back = *contents.FindChild("Back");
        // Y grows upwards, so this is the upper edge of the Back button, and the lower edge of a
        // fact may touch it but not sink below it.
        const float button =
            back.GetTransform().Position().Y + back.GetComponent<HitArea>()->Area().Max.Y;
        const auto facts = contents.FindChild("Facts")->GetAllInChildren<TextMesh>();
        for (const TextMesh* fact : facts)
            EXPECT_GE(fact->Bounds().Min.Y, button) << stage.UniqueID << ": " << fact->Text();
        most = std::max(most, facts.size());
        const Object& visitors = *contents.FindChild("Below/Visitors");
        const auto faces = visitors.GetAllInChildren<ItemSlot>();
        mostFaces = std::max(mostFaces, faces.size());
        // The width as drawn, after the row was scaled down to hold its faces: 24 at a scale of
        // 0.75 gives 18 and just passes.
        const float width = visitors.GetComponent<UILayoutGroup>()->ItemSize.X *
                            visitors.GetTransform().LocalScale().X;
        EXPECT_GE(width, Narrowest) << stage.UniqueID << ": " << faces.size();
        // Compared where both exist: the first fact has to stand lower than the last face.
        if (!facts.empty() && !faces.empty())
        {
            EXPECT_LT(facts.front()->Position().Y, faces.back()->Position().Y) << stage.UniqueID;
        }
        const auto& frame = *contents.FindChild("Map")->GetComponent<SlicedSprite>();
        const Vec2 size = frame.Size();
        // Showing the same stage twice must not change the frame, or it would grow or shrink with
        // each choice.
        window.ShowStage(); // as after a choice of runes
        EXPECT_EQ(frame.Size(), size) << stage.UniqueID;
        window.GetObject().Destroy();
    }
    EXPECT_GE(most, 5u);
    EXPECT_GT(mostFaces, 10u) << "for one row";
}

// The first defeat brings one, before he has seen where they lie.
TEST_F(MapPanels, RunesAreOfferedToWhoKnowsOne)
{
    // The stage is entered once in both rounds, so that the recorded defeat is the one thing that
    // differs.
    Player().Stat.AddStageCommonStat("RuinedPassages", StageCommonStatKey::Enter, 1);
    for (const bool hasLost : {false, true})
    {
        Player().Stat.StageFailRecorded = hasLost;
        auto& window = *Spawn<StageWindow>("StageWindow", TheWorld->Screen());
        // Somebody listens in both rounds, so a hidden button cannot be explained by nobody
        // wanting the runes.
        window.RunesWanted.Add(&window, [](const StageData&) {});
        window.ShowWithoutTransition();
        EXPECT_EQ(window.GetObject().FindChild("Contents/ChooseRunes")->IsActive(), hasLost);
    }
}

TEST_F(MapPanels, ARewardIsChosenOnceAndPaidOnce)
{
    Player().Game.SetStageClearInfo("OriginDepths", {.Gem = 1, .MissionClearState = {true}});
    const auto rewards = RewardWindow::RewardsOf("OriginDepths", 0);
    ASSERT_EQ(rewards.size(), 3u);
    std::set<StageMissionRewardType> kinds;
    // Asking again must give the same kinds in the same order, or the window could pay something
    // else than it offered.
    for (std::size_t i = 0; i < rewards.size(); ++i)
    {
        kinds.insert(rewards[i].RewardType);
        EXPECT_EQ(RewardWindow::RewardsOf("OriginDepths", 0)[i].RewardType, rewards[i].RewardType);
    }
    EXPECT_EQ(kinds.size(), 3u);

    auto& window = Open<RewardWindow>("RewardWindow");
    const auto rows = window.GetObject().GetAllInChildren<UIRow>();
    const auto isPaid = [] {
        return Player().Game.GetStageClearInfo("OriginDepths")->GetMissionRewarded(0);
    };
    // Back has two meanings here: without a choice it does nothing, with one it pays the reward.
    window.TryHandleBack();
    EXPECT_TRUE(window.IsWindowVisible() && !isPaid()) << "nothing is chosen yet";
    rows[1]->Click();
    // Taken after the click, so that the difference found below comes from Back and not from the
    // choice.
    const std::string before = Stored();
    window.TryHandleBack();
    const std::string after = Stored();
    EXPECT_TRUE(isPaid());
    EXPECT_TRUE(before != after);
    window.TryHandleBack();
    EXPECT_TRUE(after == Stored()) << "it pays twice";
}

TEST_F(MapPanels, ALevelTellsOfItsSigilSocket)
{
    // The box tells of the step from the level before. Level 8 needs one row more than its
    // neighbours, which shows that the socket is told of there and not a level early or late.
    for (const int level : {7, 8, 9})
    {
        auto& box = *Spawn<LevelUpBox>("LevelUpBox", TheWorld->Screen(), level - 1, level);
        EXPECT_EQ(box.GetObject().GetAllInChildren<UIRow>().size(), level == 8 ? 3u : 2u) << level;
    }
}

TEST_F(MapPanels, ALevelBringsNothingNewThatWasOpenInAFormerLife)
{
    // The first life has to come first, since the ascension changes the profile for the rest of
    // the test.
    for (const bool isFirstLife : {true, false})
    {
        if (!isFirstLife)
            Player().Ascension(0);
        const auto gains = [this](int level) {
            auto& box = *Spawn<LevelUpBox>("LevelUpBox", TheWorld->Screen(), level - 1, level);
            return box.GetObject().GetAllInChildren<UIRow>().size();
        };
        // The level after serves as the measure of the usual rows, so it must bring no extra row
        // itself. The bool counts as 1 or 0: in the first life the level needs one row more than
        // the next, later the same number.
        for (const int level :
             {GameConstants::LevelOfFirstRun, GameConstants::EndlessModeUnlockLevel})
            EXPECT_EQ(gains(level), gains(level + 1) + isFirstLife) << level;
    }
}
