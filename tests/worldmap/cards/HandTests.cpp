/*
 * Plays the hand of cards on the world map as a player does: pointer and key events go into Input,
 * frames run, and then the session, the board and the hand are asked what came of it. TakeUp makes
 * Board and Hand, so it comes before anything that uses them, and land a test needs from the start
 * is put into the profile before that. Held and Land count what the session owns, which changes as
 * soon as a card is played, while the board and the shown cards follow some frames later.
 */
#include "../MapFixture.h"

#include "data/DataManager.h"
#include "data/progress/DifficultyData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIPointer.h"
#include "profile/Belongings.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/tutorial/TutorialManager.h"
#include "ui/tutorial/TutorialWindow.h"
#include "worldmap/board/HexGrid.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapCamera.h"
#include "worldmap/cards/CardRewardDisplay.h"
#include "worldmap/cards/WorldMapTileHand.h"

// The first stage stands on a piece of plains, and a test gives the player cards.
class Hands : public MapFixture
{
protected:
    void SetUp() override
    {
        MapFixture::SetUp();
        UserProfile::Instance()->Belongings().TileInfos = {{WorldMapTileType::Plains, 0, 0}};
    }
    void TearDown() override
    {
        // The open box is kept outside the fixture and reached by static calls, so one that a test
        // leaves open would still be there for the next.
        MessageBox::Clear();
        MapFixture::TearDown();
    }

    void TakeUp(std::initializer_list<WorldMapTileItem> cards)
    {
        // The session owns cards by shared pointer, so each is copied into one of its own.
        // Session, board and hand follow in this order because each is built from the one before;
        // the frames then let the cards come to rest, so that their pixels can be relied on.
        std::vector<WorldMapCard> all;
        for (const WorldMapTileItem& card : cards)
            all.push_back(std::make_shared<WorldMapTileItem>(card));
        WorldMapSession().Gain(all);
        Board = Spawn<WorldMapBoard>("WorldMapBoard", TheWorld->Screen());
        Board->Build(WorldMapSession());
        Hand = Spawn<WorldMapTileHand>("WorldMapTileHand", TheWorld->Screen());
        Hand->Build(*Board);
        Frames(100);
    }

    std::vector<WorldMapTileCard*> Shown() const
    {
        // Finds cards anywhere below the hand, those on offer included, and leaves out the ones
        // that are switched off.
        auto cards = Hand->GetObject().GetAllInChildren<WorldMapTileCard>();
        std::erase_if(cards, [](const auto* card) { return !card->GetObject().IsActive(); });
        return cards;
    }
    // Needs a hit area below the object that is on the screen. A card hidden within a stack has
    // none and must not be asked for.
    Vec2 PixelOf(const Object& object) const { return *object.GetInChildren<HitArea>()->Pixel(); }
    Vec2 PixelOf(Cell cell) const
    {
        // A unit is 100 pixels and the middle of the screen is {320, 180}, so the interface place
        // {1, 0.5} becomes {420, 230}. The result holds only until the map's camera moves.
        return Board->Eye().ToInterface(HexGrid::PlaceOf(cell)) * 100 + Vec2{320, 180};
    }
    void Do(Kind what, Vec2 pixel)
    {
        // One event to a frame, so that press, move and release are seen one after the other.
        Input::Feed({what, pixel});
        Frames(1);
    }
    void Click(Vec2 pixel)
    {
        Do(Kind::PointerMoved, pixel);
        Do(Kind::PointerPressed, pixel);
        Do(Kind::PointerReleased, pixel);
    }
    void Drag(Vec2 from, Vec2 to)
    {
        Do(Kind::PointerMoved, from);
        Do(Kind::PointerPressed, from);
        // The pointer travels in fifths instead of jumping: from 0 to 100 it stops at 20, 40, 60,
        // 80 and 100. The hand can thus tell a drag from a tap before the button is let go.
        for (int i = 1; i <= 5; ++i)
            Do(Kind::PointerMoved, Lerp(from, to, float(i) / 5));
        Do(Kind::PointerReleased, to);
    }
    static void AddLand() // or he would need his land cards
    {
        for (const int column : {1, 2})
            UserProfile::Instance()->Belongings().TileInfos.push_back(
                {WorldMapTileType::Plains, 0, column});
    }
    // Counts cards, not what is seen: nine forests in one stack are nine here.
    static std::size_t Held() { return WorldMapSession().Cards().size(); }
    static std::size_t Land() { return WorldMapSession().Land().size(); }

    WorldMapBoard* Board = nullptr;
    WorldMapTileHand* Hand = nullptr;
    // Runs while the fixture is constructed, before SetUp, so the world must already exist once
    // the MapFixture part is complete.
    Camera& Eye = [this]() -> Camera& {
        return TheWorld->Screen().AddChild("Camera").Add<Camera>();
    }();
};

TEST_F(Hands, LayACardWhereItIsLetGo)
{
    TakeUp({{.TileType = WorldMapTileType::Forest}, {.TileType = WorldMapTileType::River}});
    const Vec2 card = PixelOf(Shown().front()->GetObject());
    // The card goes back to its place after this, which is why the same pixel can be used for the
    // next drag.
    Drag(card, {600, 300});
    EXPECT_EQ(Held(), 2u) << "no land may lie there";
    EXPECT_FALSE(Hand->InPlay());

    Drag(card, PixelOf(Cell{1, 0}));
    EXPECT_EQ(Held(), 1u);
    EXPECT_EQ(Land(), 2u) << "it is the player's before it has landed";
    Frames(60);
    EXPECT_EQ(Board->At({1, 0})->Land().TileType, WorldMapTileType::Forest);
    EXPECT_EQ(Shown().size(), 1u);
}

// Low beside the row, and behind the card while it lies there large to be read.
TEST_F(Hands, LayACardWhereverAFieldIsSeen)
{
    constexpr Cell BesideRow = {2, -2}, BehindCard = {0, -1}, BehindButton = {0, 1};
    // This is row -1, column 1, and gives Cell{2, -2} a neighbour with land on it.
    UserProfile::Instance()->Belongings().TileInfos.push_back({WorldMapTileType::Plains, -1, 1});
    TakeUp({{.TileType = WorldMapTileType::Forest}, {.TileType = WorldMapTileType::River}});
    const Vec2 card = PixelOf(Shown().front()->GetObject());
    auto& button = TheWorld->Screen().AddChild("Button").Add<HitArea>();
    button.SetArea(Rect::Around(HexGrid::PlaceOf(BehindButton), {0.2f, 0.2f}));
    // A tap lifts the card without holding the button, so the moves that follow only aim.
    Click(card);
    Do(Kind::PointerMoved, PixelOf(BehindButton));
    EXPECT_FALSE(Board->UnderPointer()) << "it would be the button's click";
    Do(Kind::PointerMoved, PixelOf(BehindCard));
    EXPECT_EQ(Board->UnderPointer(), BehindCard);
    Click(PixelOf(BehindCard));
    EXPECT_EQ(Land(), 3u);

    Frames(60);
    // The pixel is asked for again, because the row has closed up since the first card left it.
    Drag(PixelOf(Shown().front()->GetObject()), PixelOf(BesideRow));
    EXPECT_EQ(Land(), 4u);
}

// The second click of a double one finds the card where the first one has left it.
TEST_F(Hands, LayNothingByADoubleClick)
{
    TakeUp({{.TileType = WorldMapTileType::Forest}});
    Do(Kind::PointerMoved, PixelOf(Shown().front()->GetObject()));
    // Resting under the pointer, the card grows until its upper part covers the field at {0, -1}.
    // A click there has to mean the card, although land could be laid on that field.
    Frames(20);
    const Vec2 upperPart = PixelOf(Cell{0, -1});
    Click(upperPart);
    ASSERT_TRUE(Hand->InPlay());
    // As long as the pointer has not left the card, no field is aimed at. The second click
    // therefore puts the card down instead of laying it.
    EXPECT_FALSE(Board->UnderPointer());
    Click(upperPart);
    EXPECT_FALSE(Hand->InPlay());
    EXPECT_EQ(Land(), 1u);
}

TEST_F(Hands, LetGoOfACardThatWasPutDown)
{
    TakeUp({{.TileType = WorldMapTileType::Forest}});
    Do(Kind::PointerMoved, PixelOf(Shown().front()->GetObject()));
    Do(Kind::PointerPressed, *Input::PointerPosition());
    Do(Kind::PointerMoved, PixelOf(Cell{0, 1}));
    ASSERT_TRUE(Hand->InPlay());
    EXPECT_TRUE(Hand->PutDown()); // by the back key, while it is held
    // Land could be laid on this cell, so the release would lay the card if it still belonged to
    // the drag. Putting a card down has to end the drag, even with the button pressed.
    Do(Kind::PointerMoved, PixelOf(Cell{1, 0}));
    Do(Kind::PointerReleased, PixelOf(Cell{1, 0}));
    EXPECT_EQ(Land(), 1u);
    EXPECT_FALSE(Hand->InPlay());
}

TEST_F(Hands, HoldNoCardBehindAWindow)
{
    TakeUp({{.TileType = WorldMapTileType::Forest}});
    const Vec2 card = PixelOf(Shown().front()->GetObject());
    // Tries both ways of holding a card: lifted by a tap with the button up, and dragged with the
    // button still down when the window opens.
    for (const bool isDragged : {false, true})
    {
        Do(Kind::PointerMoved, card);
        Do(Kind::PointerPressed, card);
        if (isDragged)
            Do(Kind::PointerMoved, PixelOf(Cell{1, 0}));
        else
            Do(Kind::PointerReleased, card);
        ASSERT_TRUE(Hand->InPlay());
        MessageBox::CreateMessageBox("Well?", TheWorld->Screen(), "Yes", {});
        Frames(2);
        EXPECT_FALSE(Hand->InPlay());
        // For the dragged card this is the end of its drag, over a cell that would take it.
        Do(Kind::PointerReleased, PixelOf(Cell{1, 0}));
        EXPECT_EQ(Land(), 1u) << "laid behind it";
        MessageBox::CurrentMessageBox()->OnClickLeftButton();
        // Gives the card time to return, since the second turn presses at the same pixel.
        Frames(60);
    }
}

TEST_F(Hands, HoldATappedCardUntilTheNextPress)
{
    TakeUp({{.TileType = WorldMapTileType::Forest}});
    const Vec2 card = PixelOf(Shown().front()->GetObject());
    Click(card);
    EXPECT_TRUE(Hand->InPlay());
    Click(card);
    EXPECT_FALSE(Hand->InPlay()) << "a second tap puts it down";

    Click(card);
    // The press lands on a free field but travels 60 pixels, so it moves the map and must not lay
    // the card.
    Drag(PixelOf(Cell{0, 1}), PixelOf(Cell{0, 1}) + Vec2{60, 0});
    EXPECT_TRUE(Hand->InPlay()) << "that was meant for the map";
    // Asks for the cell's pixel after the map was dragged. Two pieces of land in the end prove
    // that only this click has laid one.
    Click(PixelOf(Cell{-1, 0}));
    EXPECT_EQ(Land(), 2u);
}

TEST_F(Hands, LayCardsByKeysAlone)
{
    // The key is down for one frame only; the 20 frames after it let cards and camera move before
    // the next key.
    const auto press = [this](KeyCode key) {
        Input::Feed({.What = Kind::KeyPressed, .Key = key});
        Frames(1);
        Input::Feed({.What = Kind::KeyReleased, .Key = key});
        Frames(20);
    };
    TheWorld->Screen().Add<UIPanel>().HearsArrows = false;
    AddLand();
    TakeUp({{.TileType = WorldMapTileType::Forest}, {.SpellType = WorldMapSpellType::Gem}});
    const Vec2 place = Board->Eye().Position();
    press(KeyCode::RightArrow);
    EXPECT_GT(Board->Eye().Position().X, place.X) << "arrows move the map";
    EXPECT_FALSE(UIPointer::IsResting()) << "and choose nothing";
    // Tab walks through whatever can be chosen, and how many steps lead to the first card is left
    // open.
    while (!Shown().front()->IsOver())
        press(KeyCode::Tab);
    press(KeyCode::Return);
    press(KeyCode::Delete);
    ASSERT_TRUE(MessageBox::CurrentMessageBox()) << "it is thrown away only if he is sure";
    // This is the answer no. It also puts the card down, so the next Return lifts it again rather
    // than laying it.
    MessageBox::CurrentMessageBox()->OnClickRightButton();
    Frames(30);
    press(KeyCode::Return);
    ASSERT_TRUE(Hand->InPlay());
    // No pointer has been moved, so the hand itself must have picked a field to aim at when the
    // card was lifted.
    const Cell first = Board->UnderPointer().value();
    press(KeyCode::DownArrow);
    EXPECT_NE(Board->UnderPointer(), first);
    press(KeyCode::UpArrow);
    EXPECT_EQ(Board->UnderPointer(), first) << "the way back is the same";
    // Ends on a field other than the first, to show that the card lands where the keys have led
    // and not where the aim began.
    press(KeyCode::LeftArrow);
    const Cell aimed = Board->UnderPointer().value();
    EXPECT_NE(aimed, first);
    EXPECT_EQ(Land(), 3u);
    press(KeyCode::Return);
    Frames(60);
    EXPECT_EQ(Board->At(aimed)->Land().TileType, WorldMapTileType::Forest);

    ASSERT_EQ(Shown().size(), 1u);
    EXPECT_TRUE(Shown().front()->IsOver()) << "the keys go on with the next card";
    // The first Return lifts the spell, which leaves it in the hand, and the second one casts it.
    press(KeyCode::Return);
    EXPECT_EQ(Held(), 1u);
    press(KeyCode::Return);
    EXPECT_EQ(Held(), 0u);
}

TEST_F(Hands, CastASpellAnywhereButOverTheHand)
{
    TakeUp({{.SpellType = WorldMapSpellType::Gem, .IntValue = 3}});
    const Vec2 card = PixelOf(Shown().front()->GetObject());
    // Such a short way ends above the hand, which counts as putting the card back.
    Drag(card, card + Vec2{40, 10});
    EXPECT_EQ(Held(), 1u) << "he has thought better of it";
    Click(card);
    Do(Kind::PointerMoved, {320, 200});
    Frames(20);   // the card follows
    int gems = 0; // that have burst out of it
    // The listener adds to a local variable, so it may be called only while this test runs. The
    // card leaves the session with the click, while the gems are counted after 30 more frames.
    Hand->Spent.Add(&*Hand, [&gems](const WorldMapTileItem& spell, Vec2) {
        gems += WorldMapSession::GemsOf(spell);
    });
    Click({320, 200});
    EXPECT_EQ(Held(), 0u);
    Frames(30);
    EXPECT_EQ(gems, 3);
}

// Two that are played at once are read one after the other.
TEST_F(Hands, OpenThePageOfEachMemoir)
{
    auto& lessons = TheWorld->Screen().AddChild("Lessons").Add<TutorialManager>();
    TakeUp({{.SpellType = WorldMapSpellType::Story, .IntValue = 1},
            {.SpellType = WorldMapSpellType::Story, .IntValue = 2}});
    // Plays the last card first, so that index 0 still means the other one after the row has
    // closed up.
    for (const std::size_t card : {1, 0})
        Drag(PixelOf(Shown()[card]->GetObject()), {320, 200});
    EXPECT_EQ(Held(), 0u);
    for (int page = 0; page < 2; ++page)
    {
        Frames(100);
        auto* open = TheWorld->Screen().GetInChildren<TutorialWindow>();
        // The second page may open only after the first is hidden, so each turn must find a window
        // and close it.
        ASSERT_TRUE(open) << page;
        open->HideWindow();
    }
    Frames(100);
    EXPECT_FALSE(lessons.IsWatchingTutorial());
}

TEST_F(Hands, TakeAllGemsWithOneOfThem)
{
    const WorldMapTileItem gem = {.SpellType = WorldMapSpellType::Gem};
    // The forest lies between the gems, so they have to be found by kind and not by standing side
    // by side. Of four cards only the forest is left.
    TakeUp({gem, {.TileType = WorldMapTileType::Forest}, gem, gem});
    Drag(PixelOf(Shown().front()->GetObject()), {320, 200});
    Frames(60);
    EXPECT_EQ(Held(), 1u) << "land is for the player to place";
}

TEST_F(Hands, StackEqualCardsOnlyWhenThereAreMany)
{
    const WorldMapTileItem forest = {.TileType = WorldMapTileType::Forest};
    const auto hero = [](const char* name) {
        return WorldMapTileItem{.SpellType = WorldMapSpellType::Unlock, .StringValue = name};
    };
    // Eleven cards are too many to lie singly, so the nine forests share one place. The heroes
    // differ only in their names, which must be enough to keep them apart. With one forest laid,
    // ten are left and each gets its own place again.
    TakeUp({forest, forest, forest, forest, forest, forest, forest, forest, forest,
            hero("Heroic_Fisherman"), hero("Heroic_Necromancer")});
    const auto places = [this] { // that can be pointed at
        return std::ranges::count_if(Shown(), [](const WorldMapTileCard* card) {
            return card->GetObject().GetInChildren<HitArea>();
        });
    };
    EXPECT_EQ(places(), 3) << "a stack, and two heroes who must not become one";
    Drag(PixelOf(Shown().front()->GetObject()), PixelOf(Cell{1, 0}));
    Frames(60);
    EXPECT_EQ(places(), 10);
}

TEST_F(Hands, SayThatTheLastFreePlaceIsForATower)
{
    // Takes the stage off the map first, so that its card in the hand still has to be placed when
    // the farm is lifted.
    UserProfile::Instance()->Game.GetStageClearInfo("OriginDepths")->Uninstall();
    TakeUp({{.BuildingType = WorldMapBuildingType::Farm}, {.StageUniqueID = "OriginDepths"}});
    Click(PixelOf(Shown().front()->GetObject()));
    const Object& hint = *Hand->GetObject().FindChild("Hint/Board/Text");
    // The mesh gives back the text key it was handed, so the comparison does not depend on the
    // language.
    EXPECT_EQ(hint.GetComponent<TextMesh>()->Text(), "@UI_MustPlayStageCardsToProceed");
}

TEST_F(Hands, AskBeforeACardIsThrownAway)
{
    AddLand();
    TakeUp({{.TileType = WorldMapTileType::Forest}, {.StageUniqueID = "RuinedPassages"}});
    const Object& trash = *Hand->GetObject().FindChild("Corner/Trash");
    Click(PixelOf(Shown().back()->GetObject()));
    EXPECT_FALSE(trash.IsActive()) << "a dungeon is never thrown away";
    Hand->PutDown();

    // Kept to compare by pointer at the end, when the card left over must be the dungeon.
    const WorldMapCard forest = Shown().front()->Item();
    // First the card is tapped, the trash clicked and the question denied; then the card is
    // dragged there and the question confirmed. The drag needs its goal before the card is lifted,
    // so that is a fixed pixel.
    for (const bool isSure : {false, true})
    {
        if (isSure)
            Drag(PixelOf(Shown().front()->GetObject()), {34, 64});
        else
        {
            Click(PixelOf(Shown().front()->GetObject()));
            Click(PixelOf(trash));
        }
        Frames(30);
        ASSERT_TRUE(MessageBox::CurrentMessageBox());
        // Until the question is answered, the card still belongs to the player.
        EXPECT_EQ(Held(), 2u);
        isSure ? MessageBox::CurrentMessageBox()->OnClickLeftButton()
               : MessageBox::CurrentMessageBox()->OnClickRightButton();
        Frames(30);
    }
    EXPECT_EQ(Held(), 1u);
    EXPECT_NE(WorldMapSession().Cards().front(), forest);
}

TEST_F(Hands, LayAllLandByThemselves)
{
    TakeUp({{.TileType = WorldMapTileType::Forest},
            {.StageUniqueID = "RuinedPassages"},
            {.TileType = WorldMapTileType::River},
            {.TileType = WorldMapTileType::Forest}});
    // Calls the button directly instead of going through the pointer. Three cards are land and
    // join the first piece, 1 + 3 = 4, while the dungeon stays in the hand for the player.
    Hand->GetObject().FindChild("Buttons/LayAll")->GetComponent<UIButton>()->Click();
    EXPECT_TRUE(Hand->GetObject().FindChild("Cover")->IsActive()) << "the player has to wait";
    Frames(100);
    EXPECT_FALSE(Hand->GetObject().FindChild("Cover")->IsActive());
    EXPECT_EQ(Land(), 4u);
    EXPECT_EQ(Shown().size(), 1u);
}

TEST_F(Hands, GiveLandBackByASpade)
{
    UserProfile::Instance()->World.ReclaimSpellCardStack = 1;
    // Row 0, column 1 is Cell{1, 0}, the place to which the spade is dragged below.
    UserProfile::Instance()->Belongings().TileInfos.push_back({WorldMapTileType::River, 0, 1});
    TakeUp({});
    Hand->GetObject().FindChild("Buttons/Draw")->GetComponent<UIButton>()->Click();
    Frames(40);
    ASSERT_EQ(Shown().size(), 1u);
    Drag(PixelOf(Shown().front()->GetObject()), PixelOf(Cell{1, 0}));
    Frames(60);
    // The spade is used up and the river has become a card again, so there is still one card, but
    // another one.
    ASSERT_EQ(Shown().size(), 1u);
    EXPECT_EQ(Shown().front()->Item()->TileType, WorldMapTileType::River);
    EXPECT_EQ(Land(), 1u);
}

TEST_F(Hands, TakeOneOfSeveralThatAreOffered)
{
    TakeUp({});
    std::vector<WorldMapCard> cards;
    for (const char* stage : {"RuinedPassages", "GroveVault", "Frostgate"})
        cards.push_back(std::make_shared<WorldMapTileItem>(StageCard(stage)));
    CardRewardDisplay& rewards = Hand->Rewards();
    // Choose gets an index into the cards on offer and reads them by reference, so the list has to
    // live until the choice is made. The returned value is true as long as the offer is open.
    const Running shown = rewards.Show({.Title = "?", .Cards = cards, .Choose = [&](int number) {
                                            WorldMapSession().Gain({cards[std::size_t(number)]});
                                        }});
    Frames(120);
    auto& okay = *rewards.GetObject().FindChild("Okay")->GetComponent<UIButton>();
    // Without a chosen card this click must neither close the offer nor call Choose.
    okay.Click();
    Frames(5);
    EXPECT_TRUE(shown) << "nothing is chosen yet";
    // The hand is empty, so the shown cards are just those on offer and index 1 is the second of
    // them.
    Click(PixelOf(Shown()[1]->GetObject()));
    okay.Click();
    Frames(60);
    EXPECT_FALSE(shown);
    EXPECT_EQ(Held(), 1u);
    ASSERT_EQ(Shown().size(), 1u);
    // Compares pointers: the player gets the very card that was offered, not another like it.
    EXPECT_EQ(Shown().front()->Item(), cards[1]);
}

// As touchpads do.
// In every language, above the rule on the paper.
TEST_F(Hands, OfferCardsWhoseWordsHaveRoom)
{
    constexpr float Rule = -0.395f; // units
    UserProfile::Instance()->Stage.Run.Begin("warden", 0);
    std::vector<WorldMapTileItem> cards;
    for (const auto& [relic, data] : *RoguelikeDataManager::GetRelicItemDatas())
        cards.push_back({.StringValue = relic});
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        if (DataManager::IsBuildable(type))
            cards.push_back({.IntValue = -1, .StringValue = std::string(NameOf(type))});
    for (int rune = 0; rune < int(DifficultyType::Count); ++rune)
        if (const auto* data = DataManager::GetDifficultyData(DifficultyType(rune)))
            if (!data->SoulFragmentRewards.empty())
                cards.push_back({.IntValue = 1, .StringValue = std::string(NameOf(data->Type))});
    // Runes to choose and the harder tier both add words to a stage card, so these are its long
    // texts.
    for (const auto* stage : RoguelikeDataManager::GetAllRoguelikeStagePoolData())
        cards.push_back({.StageUniqueID = stage->StageUniqueID, .IntValue = 4, .IsHardMode = true});
    for (LanguageType language : {LanguageType::English, LanguageType::German})
    {
        // Has to come before the cards are made, as they take their words in the current language.
        TextManager::SetLanguage(language);
        for (const WorldMapTileItem& item : cards)
        {
            auto& card = *Spawn<WorldMapTileCard>("WorldMapTileCard", TheWorld->Screen(),
                                                  std::make_shared<WorldMapTileItem>(item));
            card.SetLook(WorldMapTileCard::Look::Told);
            const Object& text = *card.GetObject().FindChild("Body/Face/Text");
            // The text hangs down from its position, so its lower edge is position minus height:
            // -0.1 - 0.25 = -0.35 would still be above the rule at -0.395.
            EXPECT_GT(text.GetTransform().LocalPosition().Y -
                          text.GetComponent<TextMesh>()->LocalBounds().Size().Y,
                      Rule)
                << item.StringValue << item.StageUniqueID << " "
                << text.GetComponent<TextMesh>()->Text();
            card.GetObject().Destroy();
        }
    }
    // The language is shared by the whole program, so it is set back for the tests that follow.
    TextManager::SetLanguage(LanguageType::English);
}

TEST_F(Hands, LayALiftedCardByAPressWithinOneFrame)
{
    TakeUp({{.TileType = WorldMapTileType::Forest}});
    Click(PixelOf(Shown().front()->GetObject()));
    ASSERT_TRUE(Hand->InPlay());
    Do(Kind::PointerMoved, PixelOf(Cell{1, 0}));
    // Fed without a frame of its own, so the press and the release below arrive together. The hand
    // must still take them for a click, although the button is already up when the frame begins.
    Input::Feed({Kind::PointerPressed, PixelOf(Cell{1, 0})});
    Do(Kind::PointerReleased, PixelOf(Cell{1, 0}));
    Frames(1);
    EXPECT_EQ(Land(), 2u);
}
