/*
 * Drives the battle interface against a simulated field and compares what its panels show, count
 * and announce with expected values. The tests act on a panel, on the rules of the battle or on
 * the profile, and often let simulated time pass with Wait before they read, because many panels
 * open, close or answer with a delay. The later tests share a fixture that wins or loses a stage
 * and then reads the news, bonuses and hints drawn from the profile. Profile, selected stage, key
 * bindings and window size are global, so the tests that change them put them back afterwards.
 */
#include "InterfaceFixture.h"

#include "battle/control/results/BattleResults.h"
#include "data/Creatures.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Audio.h"
#include "engine/audio/Music.h"
#include "engine/audio/SoundLibrary.h"
#include "engine/core/Contains.h"
#include "engine/render/Canvas.h"
#include "engine/render/Screen.h"
#include "engine/text/TextMesh.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/attic/TopPanel.h"
#include "ui/battle/panels/PauseMenu.h"
#include "ui/battle/panels/UnitHPBars.h"
#include "ui/battle/panels/UnitMarks.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/battle/panels/news/BattleMessages.h"
#include "ui/battle/panels/news/NotificationManager.h"
#include "ui/battle/panels/news/UnlockWindow.h"
#include "ui/battle/panels/results/DefeatHints.h"
#include "ui/battle/panels/results/GameOverMenu.h"
#include "ui/battle/panels/results/gains/EXPBonus.h"
#include "ui/battle/panels/results/gains/UnlockBoxes.h"
#include "ui/battle/panels/results/gains/UnlockNews.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/input/IBattleView.h"

#include <gtest/gtest.h>

TEST(HealthBar, GivesArmourAsMuchRoomAsItIsWorth)
{
    // The lower limit of a tenth holds only where there is armour: without it the share is 0.
    // Health below zero counts as none, so the last bar is empty instead of running backwards.
    const struct
    {
        // Armour takes Armor / MaxHP of the width and health fills its part of the rest. With 50
        // of 100 HP and 30 armour the share is 0.3 and the value 0.3 + 0.7 * 0.5 = 0.65. With 900
        // armour and no health the share is cut to 0.5, and the value is that same 0.5.
        float HP, MaxHP, Armor, Share, Value;
    } bars[] = {{50, 100, 0, 0, 0.5f},     {50, 100, 30, 0.3f, 0.65f},
                {100, 100, 30, 0.3f, 1},   {100, 100, 5, 0.1f, 1}, // at least a tenth
                {0, 100, 900, 0.5f, 0.5f},                         // at most half
                {-5, 100, 0, 0, 0}};
    for (const auto& bar : bars)
    {
        const UnitHPBar shown = UnitHPBar::Of(bar.HP, bar.MaxHP, bar.Armor);
        EXPECT_FLOAT_EQ(shown.ArmorShare, bar.Share);
        EXPECT_FLOAT_EQ(shown.Value, bar.Value);
    }
}

TEST(TopPanel, TellsOfWhatCountsAndLeaves)
{
    Interface battle;
    auto* panel = GameUIManager::Panel<TopPanel>();
    // The child is what appears and vanishes. The panel's own object isn't checked, as the panel
    // has to take SetInfo while nothing is shown.
    const Object& shown = *panel->GetObject().FindChild("Panel");
    EXPECT_FALSE(shown.IsSelfActive());
    panel->SetInfo("Pit", "", 3, 7);
    battle.Wait(1);
    EXPECT_TRUE(shown.IsSelfActive());
    EXPECT_EQ(shown.FindChild("Box/State")->GetComponent<TextMesh>()->Text(), "3 / 7");
    // This makes 2.5 seconds since SetInfo: the panel must have come by the first second and have
    // gone by itself by now.
    battle.Wait(1.5f);
    EXPECT_FALSE(shown.IsSelfActive());
}

// The field as it is, without a camera.
struct PlainView : Component, IBattleView
{
    // Places pass through unchanged, so what is drawn on the interface can be read back as a place
    // on the field.
    void ShakeCamera(float, float) override {}
    Object& ParentOfTexts() const override { return GetObject(); }
    Vec2 FieldToInterface(Vec2 place) const override { return place; }
    Vec2 RealPosition() const override { return {}; }
};

// The pin doesn't jump about between neighbours.
TEST(Throng, ShowsWhoLeadsUntilSomebodyIsClearlyAhead)
{
    BattleFixture battle({"11111111111", "A0000000009"});
    // The view has to be present before the marks are drawn, and it must be this one: columnOfPin
    // relies on interface and field having the same coordinates.
    IBattleView::Present = &battle.Place->Add<PlainView>();
    auto& marks = battle.Place->AddChild("Marks").Add<UnitMarks>();
    const auto stand = [&](int column) -> Unit& {
        Unit& unit = battle.Spawn(UnitType::Warrior, {column, 0});
        // An idle unit stays in its column, so the distances between the leaders are exactly those
        // given here.
        unit.SetState(Unit::UnitState::Idle);
        battle.Wait(0.04f);
        return unit;
    };
    constexpr int Nobody = -1;
    const auto columnOfPin = [&] {
        Canvas canvas;
        marks.Draw(canvas);
        const auto& corners = canvas.Vertices();
        // An empty canvas means that no pin is drawn. Otherwise corners 0 and 2 lie diagonally
        // across the first quad, so their mean is its centre, which is then turned into a cell.
        return corners.empty()
                   ? Nobody
                   : PathfindingLibrary::CellOf((corners[0].Place + corners[2].Place) / 2).Column;
    };
    stand(3);
    EXPECT_EQ(columnOfPin(), Nobody); // one sees him anyway
    // The pin is for a leader who is lost in a throng. Sixty peasants behind him make one, though
    // none of them is ahead of column 3.
    for (int i = 0; i < 60; ++i)
        battle.Spawn(UnitType::Peasant, {1, 0});
    battle.Wait(0.04f);
    EXPECT_EQ(columnOfPin(), 3);
    // One column of lead isn't enough to take the pin away from the unit in column 3; the four
    // columns that the next one is ahead of him are.
    stand(4);
    EXPECT_EQ(columnOfPin(), 3);
    Unit& ahead = stand(7);
    EXPECT_EQ(columnOfPin(), 7);
    ahead.Dead(UnitDeathReason::Damage, {});
    battle.Wait(0.04f);
    // With the holder dead there is nobody to stick to, so the foremost of those left gets the
    // pin: column 4, not column 3 where it was before.
    EXPECT_EQ(columnOfPin(), 4);
}

TEST(Notice, PointsOnlyAtWhatIsOutOfSight)
{
    // Half the width and half the height, measured from the centre: what lies within 2 to either
    // side and 1 up or down is in sight and gets no border point.
    constexpr Vec2 Box = {2, 1};
    EXPECT_FALSE(NotificationManager::CalcBorderPoint({1.9f, -0.9f}, Box));
    // The point slides along the line to the centre until it meets the border. {8, 1} is four
    // times too far out in X, so both parts are divided by 4, giving {2, 0.25}. In the next case Y
    // decides: {-1, -4} divided by 4 is {-0.25, -1}.
    EXPECT_EQ(NotificationManager::CalcBorderPoint({8, 1}, Box), Vec2(2, 0.25f));
    EXPECT_EQ(NotificationManager::CalcBorderPoint({-1, -4}, Box), Vec2(-0.25f, -1));
}

// Time stands still exactly as long as the menu is open, however fast the key is pressed.
TEST(PauseMenu, TurnsRoundWhileItCloses)
{
    BattleFixture battle({"A000 9", "000000"});
    battle.Rule();
    auto& menu = *Spawn<PauseMenu>("PauseMenu", battle.TheWorld.Screen());
    const auto time = [] { return TimeManager::Instance()->IsPaused(); };

    menu.TogglePauseMenu();
    battle.Wait(0.5f);
    EXPECT_TRUE(time());
    // The first call begins to close the menu and the second turns it round. The end of the
    // abandoned closing must neither hide the menu nor let time run again, which the checks after
    // the wait would show.
    menu.TogglePauseMenu();
    menu.TogglePauseMenu(); // before it is gone
    battle.Wait(0.5f);
    EXPECT_TRUE(menu.GetObject().IsActive());
    EXPECT_TRUE(time());
    menu.TogglePauseMenu();
    battle.Wait(0.5f);
    EXPECT_FALSE(menu.GetObject().IsActive());
    EXPECT_FALSE(time());
}

// Each is confirmed on its own, and neither time nor a word stays away afterwards.
TEST(UnlockWindow, PresentsOneAfterTheOther)
{
    // A fresh profile, so that nothing unlocked by an earlier test changes what the window
    // presents.
    UserProfile::InitForTitle();
    BattleFixture battle({"A000 9", "000000"});
    battle.Rule();
    auto& window = *Spawn<UnlockWindow>("UnlockWindow", battle.TheWorld.Screen());
    const auto isAsking = [&] {
        // The window can be visible while its words are already gone, so both are needed to tell
        // that it still waits for an answer.
        const Object* words = window.GetObject().FindChild("Contents/Words");
        return window.IsWindowVisible() && words->IsActive();
    };
    SoundLibrary::Open(); // the tune silences the music
    const auto musicShare = [] {
        // The share of the music is brought up to date by an audio frame, not by the battle's
        // clock, so one is run before it is read.
        Audio::Frame(1);
        return Music::Share();
    };
    window.OnUnlocked("SecondConsumableSlot");
    // This one arrives while the first is still open. It has to wait its turn and must neither
    // replace the first nor get lost.
    window.OnUnlocked("Snare"); // meanwhile
    for (int i = 0; i < 2; ++i)
    {
        battle.Wait(1);
        EXPECT_TRUE(isAsking()) << i;
        EXPECT_TRUE(TimeManager::Instance()->IsPaused());
        window.UnlockConsumable();
        battle.Wait(0.2f);
        EXPECT_EQ(isAsking(), false) << i;
        // The slot is round 0 and its tune brings the music down to 0. The snare is round 1 and
        // has no tune, so the music must be back at its full share of 1.
        EXPECT_EQ(musicShare(), i == 0 ? 0 : 1) << "only what flies is celebrated";
        battle.Wait(5);
        Audio::Frame(10); // the tune is over
    }
    EXPECT_FALSE(window.IsWindowVisible());

    window.OnUnlocked("SecondConsumableSlot");
    battle.Wait(1);
    window.UnlockConsumable();
    battle.Wait(0.5f);
    // The window is switched off in the middle of its farewell, so the routine can't reach its
    // normal end. The pause has to be lifted all the same, or the battle would stand still for
    // good.
    window.GetObject().SetActive(false); // cut short
    battle.Wait(0.5f);
    EXPECT_FALSE(TimeManager::Instance()->IsPaused());
    UserProfile::InitForTitle();
}

// The player may bind others in the middle of a battle.
TEST(Panels, NameTheKeysThatWork)
{
    Interface battle;
    // The texts are looked up anew at each call, and no time passes between a new binding and the
    // second check. The labels must therefore follow within SetKeySettingData itself.
    const auto expect = [&](const char* bell, const char* trap) {
        const auto label = [&](const char* place) {
            return battle.Hub.GetObject().FindChild(place)->GetComponent<TextMesh>()->Text();
        };
        EXPECT_EQ(label("CallWaveButton/Bell/Key/Text"), bell);
        EXPECT_EQ(label("TrapSlotPanel/Traps/Trap1/Key/Text"), trap);
    };
    expect("E", "1");
    KeySettingData keys;
    keys.CallNextWave = KeyCode::G;
    keys.BuildTrap[0] = KeyCode::BackQuote;
    OptionManager::SetKeySettingData(keys);
    expect("G", "~");
    // The bindings are global, so the defaults are put back for the tests that follow.
    OptionManager::SetKeySettingData({});
}

TEST(Messages, KeepToTheEdgeOfAWindowThatChanges)
{
    // The size is set before the interface is built, so that the panel is laid out for the small
    // window first. The old one is kept for the end.
    const Vec2 size = std::exchange(Screen::Size, {640, 360});
    Interface battle;
    auto& messages = *GameUIManager::Panel<BattleMessages>();
    const Object& words = *messages.GetObject().FindChild("KillStreak/Words");
    const auto tell = [&] {
        messages.ShowMessage(BattleScreen::Message::Reward, "Gold", 1);
        return words.GetTransform().Position().X;
    };
    const float before = tell();
    Screen::Size = {840, 360};
    Screen::Resized.Raise();
    // The window grows by 200 pixels, 100 on either side of the centre. At 100 pixels to the unit
    // the left edge, and the message with it, moves by -1.
    EXPECT_NEAR(tell(), before - 1, 0.01f);
    Screen::Size = size;
    Screen::Resized.Raise();
}

class Results : public testing::Test
{
protected:
    static constexpr const char* Stage = "OriginDepths";

    Results() : Fight({"A000 9", "000000"}), Rules(Fight.Rule())
    {
        // The profile is renewed before its pointer is fetched, so Player belongs to the fresh
        // one.
        UserProfile::InitForTitle();
        Player = UserProfile::Instance();
    }
    ~Results() override { UserProfile::InitForTitle(); }

    // Wins the battle as if it were fought on the given stage. This isn't a mere query: the
    // victory is booked in the profile, so a second call for the same stage meets a player who has
    // already won it.
    BattleResult Win(const char* stage)
    {
        class Listener : public Component, public BattleScreen
        {
        public:
            void OnResults(const BattleResult& result) override { Result = result; }
            BattleResult Result;
        };
        // The result is passed to the screens of the battle while Win runs, so the listener has to
        // be registered before that.
        auto& listener = Fight.Place->Add<Listener>();
        Battle::Instance()->AddScreen(listener);
        UserProfile::SelectedStageData = *DataManager::GetStageData(stage);
        BattleResults(Rules).Win();
        // The selection is gone after this. A test that goes on to something that needs a selected
        // stage must set it again.
        UserProfile::SelectedStageData.reset();
        return listener.Result;
    }

    // The button that leads on, which has just come.
    UIButton& LoseForTheFirstTime()
    {
        // The stage stays selected for the menu that is used afterwards, so the caller has to
        // reset it at the end.
        UserProfile::SelectedStageData = *DataManager::GetStageData(Stage);
        Player->Stat.StageFailRecorded = Player->Stat.IsFirstFail = true;
        auto* results = Spawn<GameOverMenu>("GameOverMenu", Fight.TheWorld.Screen());
        results->OnResults({});
        Fight.Wait(1.2f);
        return *results->GetObject().FindChild("Defeat/Bottom/Done")->GetComponent<UIButton>();
    }

    // How many of what is announced after a victory are of that kind.
    int CountNews(const char* stage, std::string_view kind)
    {
        // The victory comes first because the report compares it with the profile that it has
        // changed. What was told or handed over stays so, hence the same call can give 1 and then
        // 0.
        const BattleResult won = Win(stage);
        int count = 0;
        for (const UnlockNews& one :
             UnlockReport(Rules, *Player, *DataManager::GetStageData(stage)).OfVictory(won))
            count += one.Key.starts_with(kind);
        return count;
    }

    BattleFixture Fight;
    // Rules is initialised from Fight, so it must stay declared after it: members are built in the
    // order of their declaration.
    GameManager& Rules;
    UserProfile* Player;
};

TEST_F(Results, AnnounceTheStagesTrapToWhoeverHasNeverAscended)
{
    EXPECT_GT(CountNews("FoundryRow", "Trap_"), 0);
    // TrapType::Count stands for no trap at all.
    EXPECT_NE(Player->Campaign.LastUnlockedTrap, TrapType::Count) << "it comes to the next battle";
    EXPECT_EQ(CountNews("FoundryRow", "Trap_"), 0) << "he knows it";
    // Without the record the next victory on this stage is a first one again, this time for a
    // player who has ascended once.
    Player->Game.StageClearInfo.Clear();
    Player->Game.BestAscensionCount = 1;
    EXPECT_EQ(CountNews("FoundryRow", "Trap_"), 0);
}

TEST_F(Results, TellNobodyOfARuneThatHeHasSeen)
{
    // The unseen case has to come first, as the history that the second round writes stays in the
    // profile.
    for (const bool hasSeen : {false, true})
    {
        // Set again in each round, so that both start from the same first defeat and differ only
        // in the history.
        Player->Stat.StageFailRecorded = Player->Stat.IsFirstFail = true;
        if (hasSeen)
            Player->Game.SetDifficultyRuneHistory(DifficultyType::Breeze);
        const StageData& stage = *DataManager::GetStageData(Stage);
        EXPECT_EQ(UnlockReport(Rules, *Player, stage).OfDefeat().empty(), hasSeen);
    }
}

TEST_F(Results, SendTheLoserToTheRunesOnlyWhenTheyAreOffered)
{
    const StageData& stage = *DataManager::GetStageData(Stage);
    const std::string way = TextManager::GetLocalizedText("@UI_News_BreezeIsFor");
    for (const bool areOffered : {false, true})
    {
        Player->Stat.StageFailRecorded = Player->Stat.IsFirstFail = true;
        // Having entered this stage is what makes the runes available. Before that the news is
        // still told, but without the sentence that shows the way to them.
        if (areOffered)
            Player->Stat.AddStageCommonStat("RuinedPassages", StageCommonStatKey::Enter, 1);
        const auto news = UnlockReport(Rules, *Player, stage).OfDefeat();
        ASSERT_EQ(news.size(), 1u);
        EXPECT_EQ(news.front().Name.find(way) != std::string::npos, areOffered);
    }
}

TEST_F(Results, HandOverTheCharmOfAnObjectiveOnce)
{
    Player->Game.SetStageClearInfo(
        Stage, {.Gem = 3, .EXP = 100, .MissionClearState = {true, true, false}});
    // -1 means that no charm is worn. Other values are the number of the charm, the same one that
    // ends its key, as in Charm_Dart_0.
    EXPECT_EQ(Player->Upgrade.GetActiveCharm(TrapType::Dart), -1);
    EXPECT_GT(CountNews(Stage, "Charm_"), 0);
    EXPECT_EQ(Player->Upgrade.GetActiveCharm(TrapType::Dart), 0);
    EXPECT_EQ(CountNews(Stage, "Charm_"), 0) << "it was told";
}

// Who hasn't got the trap gets it with the first victory after that.
TEST_F(Results, HandOverTheCharmOfATrapThatWasBought)
{
    constexpr const char* OtherStage = "MillCrossing"; // than the one that brings the trap
    Player->Game.SetStageClearInfo(OtherStage,
                                   {.Gem = 3, .EXP = 100, .MissionClearState = {true, true}});
    // Both objectives are met, yet the charm is held back while the trap is missing. This victory
    // mustn't mark it as told, or the next one would find nothing to hand over.
    EXPECT_EQ(CountNews(OtherStage, "Charm_Spin_"), 0);
    Player->Game.UnlockTrap(TrapType::Spin);
    EXPECT_EQ(CountNews(OtherStage, "Charm_Spin_"), 1);
    EXPECT_EQ(Player->Upgrade.GetActiveCharm(TrapType::Spin), 1);
}

TEST_F(Results, HandOverTheCharmThatHasWaitedForItsTrap)
{
    Player->Game.SetStageClearInfo("Triarch", {.Gem = 3, .MissionClearState = {true, true}});
    EXPECT_EQ(CountNews("Triarch", "Charm_"), 0);
    // The charm comes out with a victory on another stage than the one whose objectives were met,
    // so the report must look beyond the stage just won.
    EXPECT_EQ(CountNews("CinderBasin", "Charm_Chakram_2"), 1);
    EXPECT_EQ(Player->Upgrade.GetActiveCharm(TrapType::Chakram), 2);
    EXPECT_EQ(CountNews("Triarch", "Charm_"), 0) << "it was told";
}

TEST_F(Results, AnnounceNothingThatWasBoughtBefore)
{
    for (const bool isBought : {true, false})
    {
        for (const char* item : {"Sigil_Candle", "Charm_Dart_0"})
            Player->Belongings().ShopItemPurchaseCounts[item] = isBought;
        for (const char* kind : {"Sigil_Candle", "Charm_Dart_0"})
        {
            Player->Game.StageClearInfo.Clear();
            Player->Game.SetStageClearInfo(Stage, {.MissionClearState = {false, true}});
            EXPECT_EQ(CountNews(Stage, kind), !isBought) << kind;
            // A victory can hand over both things at once. Forgetting them lets the second kind be
            // announced anew instead of being taken for known.
            Player->Upgrade.ManuallyUnlockedItems = {};
        }
    }
}

TEST_F(Results, DontCelebrateAConsumableASecondTime)
{
    auto& hub = *Spawn<GameUIManager>("HUD", Fight.TheWorld.Screen());
    for (const char* found : {"Snare", "Repair"})
        Rules.Unlock(GameManager::Find::Consumable, found);
    // Both were found, but only the snare has been presented during the battle. The repair is
    // therefore still news afterwards.
    hub.Panel<UnlockWindow>()->OnUnlocked("Snare");
    EXPECT_EQ(CountNews(Stage, "Consumable_Snare"), 0);
    EXPECT_EQ(CountNews(Stage, "Consumable_Repair"), 1);
}

// Up to three stand side by side, one answer is enough for them, and nothing is told twice.
TEST_F(Results, TellEachUnlockOnce)
{
    class Teller : public Component
    {
    public:
        void Tell(UnlockBoxes& boxes, std::vector<UnlockNews> news)
        {
            // The announcement is a routine that waits for answers, so a component has to run it
            // over several frames.
            StartRoutine(boxes.Coroutine_Announce(std::move(news)));
        }
    };
    Object& screen = Fight.TheWorld.Screen();
    auto* boxes = Spawn<UnlockBoxes>("GameOverMenu", screen);
    boxes->GetObject().SetActive(true);
    auto& teller = screen.AddChild("Teller").Add<Teller>();
    const auto shown = [&] {
        int count = 0;
        // A closed box may still hang among the children for a moment, so only living ones count.
        for (std::size_t i = 0; i < screen.ChildCount(); ++i)
            count += screen.Child(i).IsLiving() && screen.Child(i).GetComponent<MessageBox>();
        return count;
    };
    std::vector<UnlockNews> news;
    for (const char* key : {"one", "two", "three", "four"})
        news.push_back({.Key = key, .Message = key, .Icon = "icon_gem"});
    // The list is copied here, so the very same keys can be told again further down.
    teller.Tell(*boxes, news);
    Fight.Wait(3);
    ASSERT_EQ(shown(), 3);
    int buttons = 0;
    for (const MessageBox* box : screen.GetAllInChildren<MessageBox>())
        buttons += box->GetObject().FindChild("Box/Center")->IsActive();
    // Of the three boxes only one carries a button, as one answer closes them all.
    EXPECT_EQ(buttons, 1);
    EXPECT_TRUE(ControllerManager::TryHandleBack()); // for the one on top, which isn't the first
    Fight.Wait(1);
    // The fourth had no room in the first row and comes alone once that is answered.
    ASSERT_EQ(shown(), 1);
    MessageBox::CurrentMessageBox()->OnClickCenterButton();
    Fight.Wait(1);
    EXPECT_EQ(shown(), 0);
    // The keys are remembered from the first time, so nothing opens, even though the list is
    // unchanged.
    teller.Tell(*boxes, news);
    Fight.Wait(1);
    EXPECT_EQ(shown(), 0) << "an endless battle ends a second time";
}

// The list beside the experience explains the whole factor, and the sums are those that he got.
TEST_F(Results, ShowWhatThePlayerGot)
{
    // Both sums are noted before the victory, because Win books the gains at once.
    const int gems = Player->Campaign.Gems;
    const std::int64_t experience = Player->Game.EXP();
    Rules.Record.HighestWrath = 9; // a feat that pays no experience
    const BattleResult result = Win(Stage);
    // Win has reset the selection, but the bonuses are worked out for a selected stage.
    UserProfile::SelectedStageData = *DataManager::GetStageData(Stage);
    EXPECT_GT(result.GainedEXP, 0);
    EXPECT_EQ(Player->Game.EXP() - experience, result.GainedEXP);
    EXPECT_EQ(Player->Campaign.Gems - gems, result.GainedGems);
    // The shares are added to a base of 1, not multiplied: two bonuses of 0.5 and 0.25 would make
    // 1.75. The wrath feat set above must not push the list beyond the ratio that was paid.
    float factor = 1;
    for (const EXPBonus& bonus : EXPBonus::Of(Rules, *Player, result))
        factor += bonus.Share;
    EXPECT_GT(factor, 1);
    EXPECT_NEAR(factor, result.Parts.Ratio(), 0.001f);
    UserProfile::SelectedStageData.reset();
}

TEST_F(Results, TellWhatARuneTakesAway)
{
    TextManager::SetLanguage(LanguageType::English);
    UserProfile::SelectedStageData = *DataManager::GetStageData(Stage);
    Player->Game.StageDifficultyRunes[Stage][DifficultyType::Breeze] = 1;
    const std::vector<EXPBonus> bonuses = EXPBonus::Of(Rules, *Player, {});
    // Without this stop an empty list would make front() undefined.
    ASSERT_FALSE(bonuses.empty());
    EXPECT_TRUE(bonuses.front().Tooltip().ends_with("30% less experience"))
        << bonuses.front().Tooltip();
    UserProfile::SelectedStageData.reset();
}

TEST_F(Results, TellTheLoserWhatHappened)
{
    TextManager::SetLanguage(LanguageType::English);
    auto* results = Spawn<GameOverMenu>("GameOverMenu", Fight.TheWorld.Screen());
    auto* hints = results->GetObject().FindChild("Defeat")->GetComponent<DefeatHints>();
    const auto told = [&](const char* what) {
        // The hints are filled in afresh at each call, so they reflect the record as it is at that
        // moment.
        hints->Fill();
        return hints->GetObject().FindChild(what)->GetComponent<TextMesh>()->Text();
    };
    Rules.AddGold(-Rules.Gold(), GoldChangeReason::Cheat);
    const auto enter = [&](UnitType type, int lives) {
        // The lives are booked before the screens hear of the enemy, so that they find the loss in
        // the record.
        Rules.Record.LivesTaken[type] += lives;
        Battle::Tell(&BattleScreen::OnEnemyEntered, Fight.Spawn(type, {1, 0}));
    };
    enter(UnitType::Peasant, 6);
    enter(UnitType::Warrior, 14);
    // The kind that took most is named with its part of the whole: 6 + 14 = 20 lives, of which the
    // warriors took 14.
    EXPECT_EQ(told("Top/Tip/Cause"), "Warrior: 14 of 20 lives");
    EXPECT_EQ(told("Top/Tip/Text"), TextManager::GetLocalizedText("@Defeat_Shields_Tip"));
}

TEST_F(Results, TellTheLoserOfBarricadesThatWait)
{
    TextManager::SetLanguage(LanguageType::English);
    auto* results = Spawn<GameOverMenu>("GameOverMenu", Fight.TheWorld.Screen());
    auto* hints = results->GetObject().FindChild("Defeat")->GetComponent<DefeatHints>();
    const auto areTold = [&] {
        hints->Fill();
        const auto* tip = hints->GetObject().FindChild("Top/Tip/Text")->GetComponent<TextMesh>();
        return tip->Text().starts_with("3 free barricades");
    };
    Rules.SetFreeTrapCount(TrapType::Barricade, 3);
    Rules.Record.LivesTaken[UnitType::Peasant] = 20;
    Battle::Tell(&BattleScreen::OnEnemyEntered, Fight.Spawn(UnitType::Peasant, {1, 0}));
    EXPECT_TRUE(areTold());
    Rules.Record.HasBuiltBarricade = true;
    EXPECT_FALSE(areTold()) << "he knows them";
    // Taken back, so that the copters alone can be the reason for the missing tip. They lead with
    // 80 lives against the 20 of the peasants.
    Rules.Record.HasBuiltBarricade = false;
    Rules.Record.LivesTaken[UnitType::Copter] = 80;
    Battle::Tell(&BattleScreen::OnEnemyEntered, Fight.Spawn(UnitType::Copter, {1, 0}));
    EXPECT_FALSE(areTold()) << "they fly";
}

TEST_F(Results, CountNoWavesWhereTheyHaveNoEnd)
{
    TextManager::SetLanguage(LanguageType::English);
    UserProfile::SelectedStageData = *DataManager::GetStageData(Stage);
    auto* results = Spawn<GameOverMenu>("GameOverMenu", Fight.TheWorld.Screen());
    auto* hints = results->GetObject().FindChild("Defeat")->GetComponent<DefeatHints>();
    const auto reached = [&] {
        hints->Fill();
        const std::string text =
            hints->GetObject().FindChild("Before/Hints")->GetInChildren<TextMesh>()->Text();
        // Only the first sentence matters. Without a full stop find gives npos and substr returns
        // the whole text.
        return text.substr(0, text.find('.'));
    };
    EXPECT_EQ(reached(), "Wave 1 / 1");
    SpawnManager::Instance()->InitEndless();
    EXPECT_EQ(reached(), "Wave 1");
    UserProfile::SelectedStageData.reset();
}

// The rune that consoles him comes when he has read why he lost.
TEST_F(Results, LetTheLoserReadTheReasonBeforeAnythingIsAnnounced)
{
    UIButton& done = LoseForTheFirstTime();
    ASSERT_TRUE(done.GetObject().IsActive());
    done.Click(); // which was meant for the field
    Fight.Wait(10);
    // Ten seconds rule out a click that is merely answered late: the first one must have been
    // dropped.
    EXPECT_FALSE(MessageBox::CurrentMessageBox());
    done.Click();
    Fight.Wait(1);
    EXPECT_TRUE(MessageBox::CurrentMessageBox());
    UserProfile::SelectedStageData.reset();
}

TEST_F(Results, HearTheLoserWhoClicksWithoutAPause)
{
    UIButton& done = LoseForTheFirstTime();
    // The clicks are closer together than the time for which early ones are dropped. That time
    // must run from the arrival of the button; if each click started it again, the player would
    // never get on. All five take 1.5 seconds.
    for (int i = 0; i < 5; ++i)
    {
        done.Click();
        Fight.Wait(0.3f);
    }
    EXPECT_TRUE(MessageBox::CurrentMessageBox()) << "what comes before he leaves";
    UserProfile::SelectedStageData.reset();
}

TEST_F(Results, DontOpenUnderAHandThatStillBuilds)
{
    auto* results = Spawn<GameOverMenu>("GameOverMenu", Fight.TheWorld.Screen());
    const Object& buttons = *results->GetObject().FindChild("Defeat/Bottom");
    results->OnResults({});
    // The buttons stay away for the first half second and must be there after one and a half, so a
    // click aimed at the field doesn't hit them.
    Fight.Wait(0.5f);
    EXPECT_FALSE(buttons.IsActive());
    Fight.Wait(1);
    EXPECT_TRUE(buttons.IsActive());
}

TEST_F(Results, HelpTheLoserWithWhatHeOwns)
{
    const auto count = [&](const char* stage) { return DefeatHints::Of(*Player, stage).size(); };
    Player->Campaign.Gems = 0;
    // An available charm would add a hint of its own, so the exact numbers hold only where there
    // is none.
    if (Player->Upgrade.GetTrapsWithAvailableCharm().empty())
    {
        EXPECT_EQ(count(Stage), 0u);            // the first stage needs no easier one
        EXPECT_EQ(count("RuinedPassages"), 1u); // the rune that makes it easier
    }
    Player->Campaign.Gems = 4;
    const auto isGemFirst = [&](const char* stage) {
        const auto hints = DefeatHints::Of(*Player, stage);
        // The hint about gems is recognised by their number, which is why there are 4 of them.
        return !hints.empty() && hints.front().Text.find('4') != std::string::npos;
    };
    EXPECT_TRUE(isGemFirst(Stage));
    EXPECT_FALSE(isGemFirst("RuinedPassages")) << "the rune is news";
    // Once the rune has been seen it is no longer news, and the gems move up to the first place.
    Player->Game.SetDifficultyRuneHistory(DifficultyType::Breeze);
    EXPECT_TRUE(isGemFirst("RuinedPassages"));
}

TEST_F(Results, CountNoSocketsForWhichTheLoserHasNoSigil)
{
    const auto count = [&] { return DefeatHints::Of(*Player, Stage).size(); };
    const std::size_t before = count();
    Player->Upgrade.UnlockSigil("Candle");
    EXPECT_EQ(count(), before + 1);
    Player->Upgrade.SetSigil("Candle");
    // There must be a free socket left, or the next check would prove nothing: the hint goes
    // because no sigil is left over, not because the sockets are full.
    ASSERT_GT(Player->Upgrade.GetEmptySigilSockets(), 0);
    EXPECT_EQ(count(), before);
}

TEST_F(Results, AdviseNoCharmThatTheLoserTookOff)
{
    const auto isAdvised = [&] {
        return Contains(Player->Upgrade.GetTrapsWithAvailableCharm(), TrapType::Dart);
    };
    Player->Upgrade.UnlockCharm(TrapType::Dart, 0);
    // No entry means that the player never chose, whereas an entry of -1, as set below, means that
    // he took the charm off. Only the first is worth advice.
    Player->Campaign.ActiveCharms.Clear();
    EXPECT_TRUE(isAdvised()) << "he has never worn one";
    Player->Upgrade.SetActiveCharm(TrapType::Dart, 0);
    Player->Upgrade.SetActiveCharm(TrapType::Dart, -1);
    EXPECT_FALSE(isAdvised());
}

TEST_F(Results, ForgetAnAdviceThatTheLoserHasFollowed)
{
    UserProfile::SelectedStageData = *DataManager::GetStageData("RuinedPassages");
    Player->Campaign.Gems = 4;
    auto* results = Spawn<GameOverMenu>("GameOverMenu", Fight.TheWorld.Screen());
    results->OnResults({});
    Fight.Wait(2);
    const auto advice = [&] {
        std::string all;
        const Object& hints = *results->GetObject().FindChild("Defeat/Before/Hints");
        for (const TextMesh* hint : hints.GetAllInChildren<TextMesh>())
            all += hint->Text() + '\n';
        return all;
    };
    const std::string before = advice();
    // The box stands for a window in which the player follows the advice. The hints keep their
    // text while it is open and are filled in again when it closes.
    MessageBox::CreateMessageBox("Mastery", Fight.TheWorld.Screen(), "@UI_OK", {});
    Fight.Wait(1);
    Player->Campaign.Gems = 0;
    EXPECT_EQ(advice(), before);
    MessageBox::CurrentMessageBox()->TryHandleBack();
    Fight.Wait(1);
    EXPECT_NE(advice(), before);
    UserProfile::SelectedStageData.reset();
}
