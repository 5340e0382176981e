/*
 * Checks when the player is taught something and when he is left in peace: by the first lesson, by
 * the advice on traits, and by help pages and tips. Each test resets the static profile before it
 * builds a battle and again at its end, since what has been explained is kept there and could
 * silence the next test. AddHelp hangs the hub, the tutorial and the help below the screen; the
 * tests then report events to HelpPages by hand, let time pass with Wait, and look below that
 * screen for a TutorialWindow or count the tips announced.
 */
#include "../../battle/BattleFixture.h"

#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/menus/TrapChoices.h"
#include "ui/battle/panels/PauseMenu.h"
#include "ui/battle/panels/lessons/BattleAdvice.h"
#include "ui/battle/panels/lessons/BattleLesson.h"
#include "ui/battle/panels/lessons/HelpPages.h"
#include "ui/tutorial/TutorialManager.h"
#include "ui/tutorial/TutorialWindow.h"

#include <gtest/gtest.h>

TEST(Lesson, IsSkippedWhereNobodyCanTeach)
{
    UserProfile::InitForTitle();
    UserGameProfile& player = UserProfile::Instance()->Game;
    UserProfile::SelectedStageData = *DataManager::GetStageData(GameConstants::Stage_L1);
    player.LastPlayedStageID = GameConstants::Stage_L1;
    BattleFixture battle(std::vector<std::string>{"A000 9"});
    battle.Rule();
    Spawn<BattleLesson>("BattleLesson", battle.TheWorld.Screen());
    battle.Wait(0.1f);
    EXPECT_EQ(player.TutorialProgress, static_cast<int>(TutorialType::Start));
    EXPECT_FALSE(TutorialManager::IsWatchingTutorial());
    // The selection is static and would otherwise be carried into later tests.
    UserProfile::SelectedStageData.reset();
    UserProfile::InitForTitle();
}

TEST(Advice, PointsAtTheFirstTrapThatCanTakeATrait)
{
    UserProfile::InitForTitle();
    UserProfile& player = *UserProfile::Instance();
    BattleFixture battle({"A000 9", "000000"});
    GameManager& rules = battle.Rule();
    auto& advice = *Spawn<BattleAdvice>("BattleLesson", battle.TheWorld.Screen());
    battle.Wait(0.1f);
    // Gold is no obstacle from here on, so that the refusal below is due to the missing mastery.
    rules.AddGold(99999, GoldChangeReason::Cheat);
    Trap& trap = battle.Build(TrapType::Spike, {2, 0});
    EXPECT_FALSE(advice.ReadyForTrait()) << "it has no mastery yet";

    player.Upgrade.SetUpgradeLevel(TrapType::Spike, 5);
    // There is gold enough already; the coin serves as a change of gold after the new level.
    rules.AddGold(1, GoldChangeReason::Cheat);
    ASSERT_EQ(advice.ReadyForTrait(), &trap);
    // One trait is enough, and the loop stops there because its list was made for the trap as it
    // was before.
    for (const TrapChoice& choice : TrapChoices::For(trap))
        if (choice.What == TrapChoice::Kind::Trait)
        {
            EXPECT_TRUE(TrapChoices::Take(trap, choice));
            break;
        }
    EXPECT_FALSE(advice.ReadyForTrait());
    // The second Spike has the mastery and no trait yet, so it would qualify by itself; the
    // silence must come from the advice having been followed once.
    battle.Build(TrapType::Spike, {3, 0});
    EXPECT_FALSE(advice.ReadyForTrait()) << "once is enough";
    UserProfile::InitForTitle();
}

static HelpPages& AddHelp(Object& screen)
{
    screen.AddChild("Hub").Add<GameUIManager>();
    screen.AddChild("Tutorial").Add<TutorialManager>();
    return screen.AddChild("Help").Add<HelpPages>();
}

TEST(Help, ComesOnceAndWhenThePlayerHasTimeForIt)
{
    UserProfile::InitForTitle();
    const UserGameProfile& player = UserProfile::Instance()->Game;
    BattleFixture battle({"A000 9", "000000"});
    GameManager& rules = battle.Rule();
    Object& screen = battle.TheWorld.Screen();
    HelpPages& help = AddHelp(screen);
    // Searched for anew at each call, because the window comes and goes; a kept pointer could
    // outlast it.
    const auto page = [&screen] { return screen.GetInChildren<TutorialWindow>(); };
    battle.Wait(0.1f);
    rules.SetWrathLevel(1);
    // Wrath and the rushed wave are both reported before the menu opens. Rushing itself counts as
    // knowing how to call a wave, so that help is used up without a page of its own.
    help.OnWaveRushed(0);
    auto& menu = *Spawn<PauseMenu>("PauseMenu", screen);
    menu.TogglePauseMenu();
    battle.Wait(2);
    EXPECT_FALSE(page()) << "he reads something else";
    menu.TogglePauseMenu();
    battle.Wait(2);
    ASSERT_TRUE(page());
    page()->HideWindow();
    battle.Wait(1);
    EXPECT_FALSE(player.IsStandaloneTutorialAvailable(StandaloneTutorialType::Wrath));
    EXPECT_FALSE(player.IsStandaloneTutorialAvailable(StandaloneTutorialType::NextWave))
        << "who has called a wave knows that he may";
    help.OnWaveRushed(0);
    battle.Wait(2);
    EXPECT_FALSE(page()) << "once is enough";
    UserProfile::InitForTitle();
}

TEST(Help, OpensNoWindowInAFight)
{
    UserProfile::InitForTitle();
    SpawnData group(-1, UnitType::Peasant, 0);
    group.Count = 1;
    BattleFixture battle({"A00000000 9", "00000000000"});
    // The second wave keeps the battle from being won with the death of the first peasant; over
    // the results no page would open.
    GameManager& rules = battle.RuleWaves({{group}, {group}}, 300);
    Object& screen = battle.TheWorld.Screen();
    HelpPages& help = AddHelp(screen);
    const auto page = [&screen] { return screen.GetInChildren<TutorialWindow>(); };
    rules.StartBattle();
    battle.Wait(2);
    rules.SetWrathLevel(1);
    help.OnWaveRushed(0);
    // Thirty seconds with the enemy held alive at the same spot, fifteen times the two seconds in
    // which the page comes once he is dead. So it is the fight that keeps it back, not the delay.
    for (int i = 0; i < 30; ++i)
    {
        battle.Wait(1);
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy)) // nobody arrives
            unit->SetPosition(battle.At({2, 1}).Position());
    }
    EXPECT_FALSE(page()) << "however long it lasts";
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        unit->Dead(UnitDeathReason::Damage);
    battle.Wait(2);
    EXPECT_TRUE(page());
    UserProfile::InitForTitle();
}

// In a crowd they wait, and only what stood there to be read is told.
TEST(Help, KeepsTipsUntilTheyCanBeRead)
{
    UserProfile::InitForTitle();
    const UserGameProfile& player = UserProfile::Instance()->Game;
    BattleFixture battle({"00000000", "A000000 ", "00000000"}, {});
    battle.Rule();
    Object& screen = battle.TheWorld.Screen();
    HelpPages& help = AddHelp(screen);
    std::vector<StandaloneTutorialType> told;
    // Plays the part of a player who has read the tip: without OnTipSeen it would only be
    // announced, not seen.
    help.TipAnnounced.Add(&help, [&](StandaloneTutorialType tip) {
        told.push_back(tip);
        help.OnTipSeen(tip);
    });
    for (const UnitType type : {UnitType::Knight, UnitType::Warrior_Veteran})
        for (int i = 0; i < 6; ++i)
            battle.Spawn(type, {1 + i, 2});
    help.OnUnitPoisoned(*Units::All(SideType::Enemy).front());
    battle.Wait(2);
    EXPECT_TRUE(told.empty());
    EXPECT_TRUE(player.IsStandaloneTutorialAvailable(StandaloneTutorialType::Armor));
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        unit->Dead(UnitDeathReason::Damage);
    battle.Wait(1);
    EXPECT_EQ(told.size(), 1u) << "one at a time";
    battle.Wait(30);
    using enum StandaloneTutorialType;
    // The whole list is compared, so the order counts too and a tip told twice would fail. The
    // units that gave cause for the tips have been dead for over half a minute by now.
    EXPECT_EQ(told, (std::vector{Armor, Shield, PoisonDamage}));
    EXPECT_FALSE(player.IsStandaloneTutorialAvailable(Armor));
    UserProfile::InitForTitle();
}

TEST(Help, TellsBeginnersOfFirstAdviceButNobodyOnARun)
{
    for (const bool isInRun : {false, true})
    {
        // Made anew in each round: the tip told in the first could otherwise be the reason for the
        // silence expected in the run.
        UserProfile::InitForTitle();
        UserProfile& player = *UserProfile::Instance();
        player.Game.SetStageClearInfo(GameConstants::Stage_L1, {.Gem = 1});
        player.Stage.Run.IsOn = isInRun;
        BattleFixture battle({"A000 9", "000000"});
        GameManager& rules = battle.Rule();
        HelpPages& help = AddHelp(battle.TheWorld.Screen());
        int told = 0;
        help.TipAnnounced.Add(&help, [&](StandaloneTutorialType) { ++told; });
        rules.StartBattle();
        battle.Wait(6);
        EXPECT_EQ(told, isInRun ? 0 : 1);
    }
    UserProfile::InitForTitle();
}

TEST(Help, LetsTheBattleWaitForTheFirstConsumable)
{
    UserProfile::InitForTitle();
    BattleFixture battle({"A000 9", "000000"});
    battle.Rule();
    Object& screen = battle.TheWorld.Screen();
    HelpPages& help = AddHelp(screen);
    battle.Wait(0.1f);
    help.OnUnlocked("Snare");
    battle.Wait(0.1f);
    // Checked after a tenth of a second: the battle has to stop with the unlocking and not only
    // some time later.
    EXPECT_TRUE(TimeManager::Instance()->IsPaused());
    battle.Wait(2);
    auto* page = screen.GetInChildren<TutorialWindow>();
    ASSERT_TRUE(page);
    // The second unlock must not add a pause of its own, or hiding the one page would leave the
    // battle standing.
    help.OnUnlocked("Bomb"); // from a second vault, while he reads
    page->HideWindow();
    battle.Wait(1);
    EXPECT_FALSE(TimeManager::Instance()->IsPaused());
    help.OnUnlocked("Frost");
    battle.Wait(2);
    EXPECT_FALSE(screen.GetInChildren<TutorialWindow>()) << "once is enough";
    UserProfile::InitForTitle();
}

// As when it was found with the last blow.
TEST(Help, OpensNoPageOverTheResults)
{
    UserProfile::InitForTitle();
    BattleFixture battle({"A000 9", "000000"});
    GameManager& rules = battle.Rule();
    Object& screen = battle.TheWorld.Screen();
    HelpPages& help = AddHelp(screen);
    rules.StartBattle();
    battle.Wait(0.1f);
    rules.GiveUp();
    battle.Wait(0.1f);
    // Only when the battle is really over does the missing page below prove anything.
    ASSERT_TRUE(rules.IsOver());
    help.OnUnlocked("Snare");
    battle.Wait(2);
    EXPECT_FALSE(screen.GetInChildren<TutorialWindow>());
    UserProfile::InitForTitle();
}

// In a fight nothing else would be explained.
TEST(Help, ExplainsTheFirstConsumableAlsoAfterAnotherPage)
{
    UserProfile::InitForTitle();
    SpawnData group(-1, UnitType::Peasant, 0);
    group.Count = 1;
    BattleFixture battle({"A00000000 9", "00000000000"});
    GameManager& rules = battle.RuleWaves({{group}, {group}}, 300);
    Object& screen = battle.TheWorld.Screen();
    HelpPages& help = AddHelp(screen);
    const auto page = [&screen] { return screen.GetInChildren<TutorialWindow>(); };
    battle.Wait(0.1f);
    // Reported before the battle starts, the help on calling waves has to wait until the peasant
    // is dead. It is this page that must not keep the one on consumables from opening later.
    help.OnWaveCallable(true);
    rules.StartBattle();
    battle.Wait(2);
    for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
        unit->Dead(UnitDeathReason::Damage);
    battle.Wait(2);
    ASSERT_TRUE(page()) << "that the next wave can be called";
    page()->HideWindow();
    battle.Wait(1);
    // A living enemy makes it a fight again. In OpensNoWindowInAFight a page has to wait then, but
    // the first consumable is explained within a second.
    battle.Spawn(UnitType::Peasant, {1, 1});
    help.OnUnlocked("Snare");
    battle.Wait(1);
    EXPECT_TRUE(page());
    UserProfile::InitForTitle();
}
