/*
 * Tries how rune levels are chosen for a stage, what they promise, and how the windows show them.
 * RuneChoice works on the levels kept in the player's profile under the stage's UniqueID, so what
 * is chosen through one object is found by the next and by a battle. The window tests spawn a
 * window in a bare World and move it on frame by frame. Profile and selected stage are shared by
 * the whole program, so the fixture fills the profile before a test and resets both afterwards.
 */
#include "../../battle/BattleFixture.h"

#include "data/Creatures.h"
#include "data/GameConstants.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIItem.h"
#include "meta/attic/TempInventoryWindow.h"
#include "meta/runes/RuneBoard.h"
#include "meta/runes/RuneSelectionWindow.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/framework/UIBase.h"

#include <gtest/gtest.h>

using enum DifficultyType;

// The runes of a player who has won everywhere, and all of whose runes have learnt three levels.
class RuneSelection : public testing::Test
{
protected:
    RuneSelection() { SamplePlayer::OpenCampaign(); }
    ~RuneSelection() override
    {
        // The battle test leaves its stage selected here; without the reset a later test would
        // begin with it.
        UserProfile::SelectedStageData.reset();
        UserProfile::InitForTitle();
    }

    static UserProfile& Player() { return *UserProfile::Instance(); }
    static const StageData& Stage() { return *DataManager::GetStageData("OriginDepths"); }
    static std::vector<int> Levels(const RuneChoice& choice,
                                   std::initializer_list<DifficultyType> runes)
    {
        std::vector<int> levels;
        for (const DifficultyType rune : runes)
            levels.push_back(choice.LevelOf(rune));
        return levels;
    }
};

TEST_F(RuneSelection, LevelsGoRoundAndTheBreezeSuffersNoOther)
{
    RuneChoice choice(Stage());
    // Three is the top level and the next Raise goes round to 0, so the fifth one leaves Blood at
    // 1.
    for (const int level : {1, 2, 3, 0, 1})
    {
        choice.Raise(Blood);
        EXPECT_EQ(choice.LevelOf(Blood), level);
    }
    // Fort is at 0, so there is nothing to lower and the call says so. With true, Raise goes
    // straight to 3, and one Lower leaves the 2 expected below.
    EXPECT_FALSE(choice.Lower(Fort));
    choice.Raise(Fort, true);
    choice.Lower(Fort);
    choice.Raise(Infinity);
    const auto all = {Blood, Fort, Infinity, Breeze};
    EXPECT_EQ(Levels(choice, all), (std::vector{1, 2, 1, 0}));
    // Breeze and the others exclude each other both ways: raising it sets the rest to 0, and
    // raising Fort next puts Breeze away again.
    choice.Raise(Breeze);
    EXPECT_EQ(Levels(choice, all), (std::vector{0, 0, 0, 1}));
    choice.Raise(Fort);
    EXPECT_EQ(Levels(choice, all), (std::vector{0, 1, 0, 0}));
    choice.ChooseAll();
    EXPECT_EQ(Levels(choice, all), (std::vector{3, 3, 0, 0}));
    choice.Clear();
    EXPECT_EQ(choice.Count(), 0);
}

// There, Infinity can't be put away.
TEST_F(RuneSelection, OnOwnMapsOneButtonChoosesAllAndPutsThemAway)
{
    // Another root folder is enough to make the copy an own map. Infinity stays at 1 there, so
    // CanClear has to ask whether something besides it is chosen.
    StageData own = Stage();
    own.RootFolder = "maps";
    RuneChoice choice(own);
    EXPECT_FALSE(choice.CanClear());
    choice.ChooseAll();
    EXPECT_TRUE(choice.CanClear());
    choice.Clear();
    EXPECT_FALSE(choice.CanClear());
    EXPECT_EQ(choice.LevelOf(Infinity), 1);
}

TEST_F(RuneSelection, WhatNobodySeesIsNotInForce)
{
    // These levels are written straight into the profile, past the limits of Raise. On reading,
    // Blood's 5 is cut to 3 and Frenzy's 2 counts as 0.
    auto& levels = Player().Game.GetDifficultyRuneLevels(Stage().UniqueID);
    levels[Blood] = 5;
    levels[Frenzy] = 2;
    const RuneChoice choice(Stage());
    EXPECT_EQ(Levels(choice, {Blood, Frenzy}), (std::vector{3, 0}));

    StageData own = Stage();
    own.UniqueID = "MyOwn";
    own.RootFolder = "maps";
    RuneChoice endless(own);
    endless.Clear();
    endless.Raise(Breeze);
    EXPECT_EQ(endless.LevelOf(Infinity), 1) << "players' own maps never end";
    EXPECT_FALSE(endless.Raise(Infinity));
}

// Chosen in the window, read by the battle, and paid as promised.
TEST_F(RuneSelection, ABattlePaysWhatTheyPromise)
{
    for (const bool isFirst : {true, false})
    {
        SCOPED_TRACE(isFirst);
        // The sample player has won this stage already; without the record the first round counts
        // as a first victory. The second round keeps the record left by the first, so only Vine is
        // still unpaid there.
        if (isFirst)
            Player().Game.StageClearInfo.Remove(Stage().UniqueID);
        RuneChoice choice(Stage());
        choice.Clear();
        for (const DifficultyType rune : {Fort, Blood, Helm})
            choice.Raise(rune, true);
        if (!isFirst)
            choice.Raise(Vine); // which is new there
        // Both promises are read before the battle, because the victory changes the record they
        // are reckoned from: afterwards NextShopGold gives 0.
        const float experience = Player().Stage.CalcExpRatio(Stage().UniqueID);
        const int fragments = Player().Game.NextShopGold(Stage());
        EXPECT_EQ(fragments, isFirst ? 180 + 50 : 65);

        UserProfile::SelectedStageData = Stage();
        struct Listener : Component, BattleScreen
        {
            void OnResults(const BattleResult& result) override { Result = result; }
            BattleResult Result;
        };
        BattleFixture battle({"111111111111", "A00000000009", "111111111111"});
        GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
        auto& listener = battle.Place->Add<Listener>();
        Battle::Instance()->AddScreen(listener);
        manager.StartBattle();
        battle.Wait(5);
        // An enemy's 15 health is 10 and half of it again. The 10000 damage then kills each one at
        // once, so that the battle can be won.
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        {
            EXPECT_FLOAT_EQ(unit->MaxHP(), 15) << "half as much again, by Fort";
            unit->Damage({.Damage = 10000});
        }
        battle.Wait(60);
        ASSERT_EQ(manager.State(), BattleState::Won);
        EXPECT_FLOAT_EQ(listener.Result.Parts.Stage, experience);
        EXPECT_EQ(listener.Result.GainedShopGold, fragments);
        EXPECT_EQ(Player().Game.NextShopGold(Stage()), 0) << "none of them is new any more";
    }
}

TEST_F(RuneSelection, PromiseFragmentsOnlyWhereTheyArePaid)
{
    RuneChoice choice(Stage());
    EXPECT_TRUE(choice.IsNewHere(Blood));
    choice.Raise(Infinity);
    EXPECT_TRUE(choice.IsNewHere(Infinity));
    EXPECT_FALSE(choice.IsNewHere(Blood)) << "an endless battle pays for Infinity alone";

    StageData own = Stage();
    own.UniqueID = std::string(GameConstants::Stage_Created);
    own.RootFolder = "maps";
    own.IsCreatedMap = true;
    EXPECT_FALSE(RuneChoice(own).IsNewHere(Infinity)) << "who draws a map pays himself nothing";
}

TEST_F(RuneSelection, TellsTheBestSetByNamesAndLevels)
{
    StageRecords::Runes runes;
    runes[Blood] = 2;
    runes[Fort] = 1;
    Player().Game.SetStageClearInfo(Stage().UniqueID, {.Gem = 3, .ClearRunes = &runes});
    World world;
    auto& window = *Spawn<RuneSelectionWindow>("RuneSelectionWindow", world.Screen());
    window.Open(Stage());
    const Object& best = *window.GetObject().FindChild("Contents/Detail/Best");
    // A level of 1 goes without its number, so Blood at 2 and Fort at 1 give this text.
    EXPECT_EQ(best.GetComponent<UITooltipObject>()->Description, "Blood 2, Fort");
}

// Whoever goes back while something new is shown only goes on, and nothing stays locked.
TEST_F(RuneSelection, NewsAreShownOnceAndLockNothing)
{
    World world;
    auto& window = *Spawn<RuneSelectionWindow>("RuneSelectionWindow", world.Screen());
    auto& board = *window.GetObject().GetInChildren<RuneBoard>(Object::Whose::All);
    int leaves = 0;
    window.WentBack.Add(&window, [&leaves] { ++leaves; });
    const auto wait = [&world](int frames) {
        while (frames-- > 0)
            world.Frame(0.05);
    };
    const auto isVeiled = [&board] { return board.GetObject().FindChild("Veil")->IsActive(); };

    Player().Game.RunesUnlockedHistory = {Breeze, Fort}; // the large board is new as well
    window.Open(Stage());
    wait(20);
    EXPECT_TRUE(board.IsShowingNews());
    window.TryHandleBack();
    EXPECT_TRUE(window.IsWindowVisible());
    // The board can't finish its news here. It must still come back without its veil and without
    // telling the same news again.
    window.GetObject().SetActive(false); // by somebody else, in the middle of it
    window.Open(Stage());
    wait(20);
    EXPECT_FALSE(board.IsShowingNews() || isVeiled());
    board.GetObject().FindChild("Vine")->GetComponent<UIItem>()->Click();
    EXPECT_EQ(Player().Game.GetDifficultyRuneLevel(Stage().UniqueID, Vine), 1);
    window.TryHandleBack();
    wait(20);
    EXPECT_FALSE(window.IsWindowVisible());
    // The first call to go back only passed over the news, so one departure is counted and not
    // two.
    EXPECT_EQ(leaves, 1);

    Player().Game.RunesUnlockedHistory = {Breeze, Fort};
    window.Open(Stage());
    // The sum is true while either part is: the first 20 rounds run in any case, later ones only
    // while news is shown, and 40 is the end. Each round goes back once and then waits ten frames,
    // half a second.
    for (int i = 0; i < 40 && board.IsShowingNews() + (i < 20); ++i, wait(10))
        window.TryHandleBack(); // the player is impatient
    EXPECT_FALSE(isVeiled());
}

TEST_F(RuneSelection, ListsGoRoundPageByPage)
{
    World world;
    const auto rune = *RuneItem::GenerateDifficultyRune(Blood);
    for (const auto& [window, perPage] :
         {std::pair{"TempInventoryWindow", 32}, {"LootingDialog", 16}})
    {
        auto& list = *Spawn<TempInventoryWindow>(window, world.Screen());
        list.ShowWithoutTransition();
        const auto label = [&list] {
            return list.GetObject().FindChild("Contents/Page")->GetComponent<TextMesh>()->Text();
        };
        list.SetRuneItems({});
        list.OnClickRight();
        EXPECT_EQ(label(), "");
        // A page that is exactly full needs no second one, and turning stays on it. One rune more
        // makes two pages: left from the first goes round to the last, and right from there to the
        // first again.
        list.SetRuneItems(std::vector(static_cast<std::size_t>(perPage), rune));
        list.OnClickRight();
        EXPECT_EQ(label(), "1 / 1");
        list.SetRuneItems(std::vector(static_cast<std::size_t>(perPage) + 1, rune));
        list.OnClickLeft();
        EXPECT_EQ(label(), "2 / 2");
        list.OnClickRight();
        EXPECT_EQ(label(), "1 / 2");
    }
}
