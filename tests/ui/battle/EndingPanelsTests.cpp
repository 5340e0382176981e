// What the player is asked when he leaves, and what he may take along.
#include "InterfaceFixture.h"
#include "data/DataManager.h"
#include "data/progress/SigilData.h"
#include "data/texts/TextManager.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIToggle.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/buttons/CallWaveButton.h"
#include "ui/battle/buttons/ConsumableSlots.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/panels/PauseMenu.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/battle/panels/news/BattleMessages.h"
#include "ui/battle/panels/results/GameOverMenu.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"

#include <gtest/gtest.h>

// Opens the menu, if it isn't, and presses a button there. The answer is no.
static bool Asks(Interface& battle, const char* button, const char* question)
{
    // TogglePauseMenu would close a menu that is already open, and a test may ask twice in the
    // same battle.
    auto* menu = GameUIManager::Panel<PauseMenu>();
    if (!menu->IsWindowVisible())
        menu->TogglePauseMenu();
    battle.Wait(1);
    menu->GetObject().FindChild("Contents")->FindChild(button)->GetComponent<UIButton>()->Click();
    battle.Wait(0.5f);
    MessageBox* box = MessageBox::CurrentMessageBox();
    bool isAsked = false;
    // The words may stand there translated or as the bare key; either counts as the question. With
    // no box on the screen the result is false.
    if (box)
        for (const TextMesh* text : box->GetObject().GetAllInChildren<TextMesh>())
            isAsked |=
                text->Text() == TextManager::GetLocalizedText(question) || text->Text() == question;
    // The right button declines, which leaves the battle as it was for the next question.
    if (box)
        box->OnClickRightButton();
    battle.Wait(0.5f);
    return isAsked;
}

// Only who fights without end has something that is counted when he gives up.
TEST(Quit, AsksByWhatTheBattleIsFor)
{
    struct Case
    {
        VictoryCondition Goal;
        bool IsStarted;
        const char *Question, *Button = "Quit";
    };
    // The endless battle that hasn't begun is the telling case: nothing is counted yet, so it asks
    // the plain question.
    for (const Case& at :
         {Case{VictoryCondition::CollectGold, true, "@UI_GiveUp"},
          Case{VictoryCondition::Endless, false, "@UI_GiveUp"},
          Case{VictoryCondition::Endless, true, "@UI_RetireEndlessMode"},
          Case{VictoryCondition::CollectGold, true, "@UI_GiveUp", "Restart"},
          Case{VictoryCondition::Endless, true, "@UI_RestartEndlessMode", "Restart"}})
    {
        SCOPED_TRACE(at.Question);
        FieldData level = LevelOf({"11111", "A0009", "11111"});
        level.VictoryCondition = at.Goal;
        level.VictoryParameters["gold"] = 50000;
        Interface battle(std::move(level));
        if (at.IsStarted)
            battle.Rules.StartBattle();
        EXPECT_TRUE(Asks(battle, at.Button, at.Question));
    }
}

// It is still there for whoever tries again at once.
TEST(Quit, TellsOfTheGiftThatGoesWithTheBattle)
{
    // With 100 gold saved up Quit warns of the gift and Restart does not; with 0 both ask the
    // plain question.
    for (const int gold : {0, 100})
    {
        UserProfile::InitForTitle();
        UserProfile::GameProfile()->AccumulatedBonusGold = gold;
        {
            // The inner block ends the battle before the profile is closed under it; the tests
            // below keep to the same order.
            Interface battle;
            battle.Rules.StartBattle();
            EXPECT_TRUE(Asks(battle, "Quit", gold > 0 ? "@UI_GiveUp_Gift" : "@UI_GiveUp"));
            EXPECT_TRUE(Asks(battle, "Restart", "@UI_GiveUp"));
        }
        UserProfile::Close();
    }
}

// As on a player's map whose ways stay closed: nobody could close the menu any more.
TEST(PauseMenu, GoesWithTheBattle)
{
    FieldData level = LevelOf({"11111", "A0009", "11111"});
    level.VictoryCondition = VictoryCondition::Endless;
    Interface battle(std::move(level));
    battle.Rules.StartBattle();
    auto* menu = GameUIManager::Panel<PauseMenu>();
    menu->TogglePauseMenu();
    // The notice is watched as well as the menu: both are open when the lives run out, and the end
    // has to take both away.
    const Object& waysAreClosed =
        *GameUIManager::Panel<BattleMessages>()->GetObject().FindChild("News/WaysBlocked");
    Battle::Tell(&BattleScreen::OnWaysBlocked, 20.0f);
    EXPECT_TRUE(waysAreClosed.IsActive());
    battle.Wait(1);
    battle.Rules.SetLife(0);
    battle.Wait(1);
    ASSERT_TRUE(battle.Rules.IsOver());
    EXPECT_FALSE(menu->IsWindowVisible());
    EXPECT_FALSE(waysAreClosed.IsActive());
}

TEST(RushAll, EndsWithTheVictory)
{
    FieldData level = LevelOf({"11111", "A0009", "11111"});
    level.VictoryCondition = VictoryCondition::CollectGold;
    level.VictoryParameters["gold"] = 50000;
    Interface battle(std::move(level));
    battle.Rules.StartBattle();
    battle.Wait(0.2f);
    auto* bell = GameUIManager::Panel<CallWaveButton>();
    // Set without notifying, so the bell has to read the toggle's state itself; the assertion that
    // follows makes sure it does.
    bell->GetObject().GetInChildren<UIToggle>(Object::Whose::All)->SetToggled(true, Notify::No);
    ASSERT_TRUE(bell->IsRushingAllWaves());
    // This meets the goal of 50000 at once, so the battle is won while the rush is still on.
    battle.Rules.AddGold(50000, GoldChangeReason::Cheat);
    battle.Wait(0.2f);
    EXPECT_FALSE(bell->IsRushingAllWaves());
}

// A run fights with what it has found.
TEST(Loadout, LeavesTheConsumablesOfARunAlone)
{
    // Bomb is a slot with something in it, Count an empty one; both must come through opening and
    // closing the menu unchanged.
    for (const ConsumableTrapType held : {ConsumableTrapType::Bomb, ConsumableTrapType::Count})
    {
        UserProfile::InitForTitle();
        UserProfile& player = *UserProfile::Instance();
        // Set before the battle is made, so that the menu is made for a run.
        player.Stage.Run.IsOn = true;
        player.Stage.SetCurrentConsumableDeck({held});
        {
            Interface battle;
            auto* loadout = GameUIManager::Panel<LoadOutMenu>();
            loadout->ShowWindow();
            battle.Wait(1);
            // Looks at each button of the menu. An arrow may exist as long as it is hidden, and
            // having none passes as well.
            for (const char* arrow : {"Before", "After"})
                for (const UIButton* button : loadout->GetObject().GetAllInChildren<UIButton>())
                    EXPECT_FALSE(button->GetObject().Name() == arrow &&
                                 button->GetObject().IsActive());
            // The deck is compared after closing, so a menu that wrote its own choice back on the
            // way out would be caught.
            loadout->HideWindow();
            battle.Wait(1);
            EXPECT_EQ(player.Stage.CurrentConsumableDeck().front(), held);
        }
        UserProfile::Close();
    }
}

// Enough to open the endless mode, as the next test shows against a player with 0.
constexpr std::int64_t Veteran = 1'000'000'000; // experience

TEST(Endless, OpensAtItsLevel)
{
    for (const std::int64_t experience : {std::int64_t(0), Veteran})
    {
        UserProfile::InitForTitle();
        UserProfile::Instance()->Game.SetEXP(experience);
        // This is static and outlives the battle, hence the reset at the end; without it a later
        // test would find this stage still selected.
        UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
        {
            Interface battle;
            battle.Rules.StartBattle();
            battle.Wait(40);
            auto* results = GameUIManager::Panel<GameOverMenu>();
            // At most 100 rounds of 0.3 seconds, so a show that doesn't finish costs half a minute
            // of game time and can't hang the test. Going back answers a box that is open.
            for (int i = 0; i < 100 && !results->IsShowFinished(); ++i)
            {
                results->SkipShow();
                if (MessageBox::CurrentMessageBox())
                    ControllerManager::TryHandleBack();
                battle.Wait(0.3f);
            }
            const Object& endless = *results->GetObject().FindChild("Victory/Endless");
            // The button is there for both players; experience decides whether it can be pressed.
            EXPECT_TRUE(endless.IsSelfActive());
            EXPECT_EQ(endless.GetComponent<UIButton>()->IsInteractable(), experience == Veteran);
        }
        UserProfile::SelectedStageData.reset();
        UserProfile::Close();
    }
}

// Nothing is built: forty seconds of the fixture's own field have to be enough for a victory. A
// battle still running by then gives false.
static bool Wins(Interface& battle)
{
    battle.Rules.StartBattle();
    battle.Wait(40);
    return battle.Rules.State() == BattleState::Won;
}

// Skips and answers everything, and returns the words of all boxes.
static std::string ReadResults(Interface& battle)
{
    auto* results = GameUIManager::Panel<GameOverMenu>();
    std::string told;
    for (int i = 0; i < 100 && !results->IsShowFinished(); ++i)
    {
        results->SkipShow();
        // Boxes are read before the current one is answered, since it may be gone in the next
        // round. One that stays is read again, so words can repeat: search the result, don't
        // compare it whole.
        for (const MessageBox* box : battle.TheWorld.Screen().GetAllInChildren<MessageBox>())
            for (const TextMesh* text : box->GetObject().GetAllInChildren<TextMesh>())
                told += text->Text() + "\n";
        if (MessageBox::CurrentMessageBox())
            ControllerManager::TryHandleBack();
        battle.Wait(0.3f);
    }
    return told;
}

TEST(SecondConsumable, IsToldByTheResultsWhereNoTimeWasLeft)
{
    // Both endings are tried, the goal met at a stroke and the last life taken.
    for (const bool isWon : {true, false})
    {
        UserProfile::InitForTitle();
        UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
        {
            FieldData level = LevelOf({"11111", "A0009", "11111"});
            level.VictoryCondition = VictoryCondition::CollectGold;
            level.VictoryParameters["gold"] = 50000;
            Interface battle(std::move(level));
            battle.Rules.StartBattle();
            if (isWon)
                battle.Rules.AddGold(50000, GoldChangeReason::Cheat);
            else
                battle.Rules.SetLife(0);
            battle.Wait(0.2f);
            ASSERT_EQ(battle.Rules.State(), isWon ? BattleState::Won : BattleState::Lost);
            // The slot opens after the battle has ended, so the news finds no battle to appear in
            // and has to come with the results.
            GameUIManager::Panel<ConsumableSlots>()->OpenSecond({});
            const std::string told = ReadResults(battle);
            EXPECT_NE(told.find(TextManager::GetLocalizedText("@UI_SecondConsumableSlot_Desc")),
                      std::string::npos)
                << told;
        }
        UserProfile::SelectedStageData.reset();
        UserProfile::Close();
    }
}

TEST(SecondConsumable, IsToldAlsoToWhoTriesAgainAtOnce)
{
    UserProfile::InitForTitle();
    UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
    {
        Interface battle;
        battle.Rules.StartBattle();
        battle.Rules.SetLife(0);
        battle.Wait(0.2f);
        GameUIManager::Panel<ConsumableSlots>()->OpenSecond({});
        battle.Wait(3);
        // Leaves for another attempt without stepping through the results; a box has to come up
        // all the same.
        GameUIManager::Panel<GameOverMenu>()->Leave(true);
        battle.Wait(1);
        EXPECT_TRUE(MessageBox::CurrentMessageBox());
    }
    UserProfile::SelectedStageData.reset();
    UserProfile::Close();
}

// What was found before the victory is known by then.
TEST(Endless, TellsAtItsEndWhatWasFoundOnTheWay)
{
    UserProfile::InitForTitle();
    UserProfile::Instance()->Game.SetEXP(Veteran);
    UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
    {
        Interface battle;
        // Unlock has to say yes, or there would be no news to look for. What comes back is the
        // sigil's name as the player reads it.
        const auto find = [&](const char* key) {
            EXPECT_TRUE(battle.Rules.Unlock(GameManager::Find::Sigil, key)) << key;
            return TextManager::GetText(DataManager::GetSigilData(key)->Name());
        };
        const std::string first = find("Debris");
        ASSERT_TRUE(Wins(battle));
        EXPECT_NE(ReadResults(battle).find(first), std::string::npos);
        // Goes on with the battle just won, so its second end shows results again, with Duo found
        // in between.
        GameUIManager::Panel<GameOverMenu>()->OnClickEndless();
        battle.Wait(2);
        const std::string second = find("Duo");
        battle.Rules.SetLife(0);
        battle.Wait(1);
        const std::string told = ReadResults(battle);
        EXPECT_NE(told.find(second), std::string::npos) << told;
        // Debris was told at the victory and must not be news a second time.
        EXPECT_EQ(told.find(first), std::string::npos) << told;
    }
    UserProfile::SelectedStageData.reset();
    UserProfile::Close();
}

// The results lie below the screen, where only keys reach their buttons.
TEST(PhotoMode, EndsWithAnyButtonInPlaceOfTheBattle)
{
    UserProfile::InitForTitle();
    UserProfile::Instance()->Game.SetEXP(Veteran);
    UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
    {
        Interface battle;
        ASSERT_TRUE(Wins(battle));
        // Reading through the results finishes their show first, so the clicks below meet a menu
        // at rest.
        ReadResults(battle);
        battle.Wait(1);
        auto* results = GameUIManager::Panel<GameOverMenu>();
        auto* goesOn = results->GetObject().FindChild("Victory/Endless")->GetComponent<UIButton>();
        results->SetScreenshotMode(true);
        battle.Wait(1);
        // The same button is clicked twice. The first click is spent on ending the photo mode, and
        // the battle stays Won; the second does the button's own work, and the battle is Playing
        // again.
        goesOn->Click();
        EXPECT_EQ(battle.Rules.State(), BattleState::Won);
        EXPECT_FALSE(results->IsScreenshotModeOn());
        goesOn->Click();
        EXPECT_EQ(battle.Rules.State(), BattleState::Playing);
    }
    UserProfile::SelectedStageData.reset();
    UserProfile::Close();
}

TEST(Endless, IsOpenToWhoeverHasAscendedAndDescendedAgain)
{
    for (const bool didAscend : {false, true})
    {
        UserProfile::InitForTitle();
        // No experience is set, so by level alone the button stays shut, as it does for 0 in
        // OpensAtItsLevel. Having ascended once has to open it.
        if (didAscend)
            UserProfile::Instance()->Ascension(0);
        UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
        // Made inside the loop, it is gone before the next round resets the profile.
        Interface battle;
        ASSERT_TRUE(Wins(battle));
        ReadResults(battle);
        battle.Wait(1);
        const Object& results = GameUIManager::Panel<GameOverMenu>()->GetObject();
        EXPECT_EQ(results.FindChild("Victory/Endless")->GetComponent<UIButton>()->IsInteractable(),
                  didAscend);
    }
    UserProfile::SelectedStageData.reset();
    UserProfile::Close();
}

TEST(Endless, ShowsOnTheBeltWhatWasLearntSinceTheVictory)
{
    UserProfile::InitForTitle();
    UserProfile& player = *UserProfile::Instance();
    player.Game.SetEXP(Veteran);
    // Dart has to be in the deck, so that the belt has a slot to look at.
    player.Stage.SetDeck({TrapType::Dart, TrapType::Spike});
    UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
    {
        Interface battle;
        ASSERT_TRUE(Wins(battle));
        // Learnt after the belt was made for the first battle, so StartEndless has to bring it up
        // to date. The 7 is then looked for among the texts of that slot.
        player.Upgrade.SetUpgradeLevel(TrapType::Dart, 7);
        battle.Rules.StartEndless();
        const Object* dart = GameUIManager::Panel<UI_TrapSlot>()->SlotOf(TrapType::Dart);
        ASSERT_TRUE(dart);
        EXPECT_TRUE(std::ranges::any_of(dart->GetAllInChildren<TextMesh>(),
                                        [](auto* text) { return text->Text() == "7"; }));
    }
    UserProfile::SelectedStageData.reset();
    UserProfile::Close();
}
