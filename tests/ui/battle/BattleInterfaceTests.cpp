/*
 * Plays small battles through the player's interface and checks what comes of it on the field, in
 * the panels, in the flow of time and in the profile. Most tests make an Interface from a map, set
 * gold or profile, act by taps, ring buttons and commands, let time pass with Wait() and then
 * look. Maps are written top row first, but cells count their rows from the bottom. The profile
 * and the chosen stage are global and outlive a battle, so tests set them before the battle is
 * made, and most put them back afterwards.
 */
#include "InterfaceFixture.h"
#include "battle/control/results/BattleResults.h"
#include "battle/control/stats/DifficultyCurve.h"
#include "battle/decorations/Decoration.h"
#include "battle/decorations/platforms/MovingPlatform.h"
#include "data/Creatures.h"
#include "data/GameConstants.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Audio.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/input/Input.h"
#include "engine/physics/Body.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIToggle.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/Purse.h"
#include "ui/battle/buttons/CallWaveButton.h"
#include "ui/battle/buttons/FreeTraps.h"
#include "ui/battle/buttons/SpeedButtons.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/field/FieldPointer.h"
#include "ui/battle/field/TerrainCommands.h"
#include "ui/battle/field/TrapPreview.h"
#include "ui/battle/field/TrapPreviewRange.h"
#include "ui/battle/field/UI_PortalPreview.h"
#include "ui/battle/menus/BuildMenu.h"
#include "ui/battle/menus/TileMessageBox.h"
#include "ui/battle/menus/TrapMenu.h"
#include "ui/battle/menus/TrapOffers.h"
#include "ui/battle/panels/PauseMenu.h"
#include "ui/battle/panels/news/BattleMessages.h"
#include "ui/battle/panels/waves/WaveColumn.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tutorial/TutorialWindow.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
// Column first, then the row from the bottom. In a map of three rows with the way in the middle,
// (2, 1) lies on the way and (2, 2) is the wall above it.
constexpr Cell Floor = {2, 1}, Wall = {2, 2};
} // namespace

TEST(BuildRing, OffersWhatFitsTheGround)
{
    // Row 5 is the top line, so (3, 5) has only rock beneath it, while (3, 0) in the bottom line
    // has floor above it. In row 2 stand the entrance at column 0, the pit at 2 and the portal at
    // 6.
    Interface battle({"1111111", "1111111", "1000001", "A020009", "1000001", "1111111"});
    const std::vector<TrapType> deck = {TrapType::Spike, TrapType::Dart, TrapType::Arcane};
    const auto offers = [&](Cell cell) { return TrapOffers::On(battle.At(cell), deck); };
    using Traps = std::vector<TrapType>;
    EXPECT_EQ(offers({3, 2}), Traps{TrapType::Spike}) << "floor";
    EXPECT_EQ(offers({3, 0}), (Traps{TrapType::Dart})) << "wall";
    EXPECT_EQ(offers({3, 5}), Traps{}) << "rock without an open side";
    EXPECT_EQ(offers({2, 2}), Traps{}) << "pit";
    EXPECT_EQ(offers({0, 2}), Traps{}) << "entrance";
    EXPECT_EQ(offers({6, 2}), Traps{}) << "portal";
}

TEST(BuildRing, BuildsForThePriceThatItShows)
{
    Interface battle;
    battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
    for (int column : {1, 2, 3})
    {
        const Cell cell = {column, 2};
        battle.Tap(cell);
        // Price and gold are read anew for each trap and before the press, so the check also holds
        // if a trap that was built changes the price of the next.
        const int price = battle.Rules.PriceOf(TrapType::Dart), before = battle.Rules.WholeGold();
        EXPECT_TRUE(battle.Choice(1)->GetObject().FindChild("Price")->IsActive());
        battle.Press(1);
        ASSERT_TRUE(battle.TrapOn(cell)) << column;
        EXPECT_EQ(before - battle.Rules.WholeGold(), price);
    }
}

TEST(BuildRing, AsksWhichWayATrapIsToLookWhereThereIsAChoice)
{
    Interface battle({"111111", "100001", "A01009", "100001", "111111"});
    battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
    battle.Tap({2, 2}); // a pillar, open to all sides
    // The first press only chooses the trap. The ring then offers one button for each open side,
    // and the second press picks the one to the right.
    battle.Press(1);
    EXPECT_FALSE(battle.TrapOn({2, 2}));
    ASSERT_TRUE(battle.Choice(4));
    EXPECT_TRUE(GameUIManager::Panel<UITooltipPanel>()->IsVisible()) << "it says so beside them";
    battle.Press(2);
    ASSERT_TRUE(battle.TrapOn({2, 2}));
    EXPECT_EQ(battle.TrapOn({2, 2})->GetFacing(), Facing::Right);

    // The cell lies in the top row, with rock to both sides and floor only below it, so there is
    // one way to look and the trap is built at once.
    GameUIManager::Panel<BuildMenu>()->Build(battle.At({1, 4}), TrapType::Dart);
    EXPECT_TRUE(battle.TrapOn({1, 4})) << "one side is open: nothing is asked";
}

// However a ring closes, time runs again.
TEST(Ring, ReleasesTimeWhateverClosesIt)
{
    UserProfile::Close(); // who has none needs no help pages, which would stop time
    enum Place { Ground, OnTrap, OnPlatform };
    struct Way
    {
        const char* Name;
        Place Opened;
        void (*Close)(Interface&);
    };
    // The ways of closing are plain function pointers, so their lambdas can't capture anything.
    // These names are static and constant so that the lambdas can use them all the same.
    static constexpr Cell Beside = {5, 1}, Raft = {4, 1};
    static constexpr auto End = [](BattleState state) {
        Battle::Tell(&BattleScreen::OnPhaseChanged, state);
    };
    const Way ways[] = {
        {"built", Ground, [](Interface& battle) { battle.Press(1); }},
        {"sold", OnTrap,
         [](Interface& battle) {
             // The first press only explains the sale, the second one carries it out.
             battle.Press(1);
             battle.Press(1);
         }},
        {"zoomed", Ground,
         [](Interface& battle) { battle.Hub.Command({BattleCommand::ToggleZoom}); }},
        {"refused, then put away", Ground,
         [](Interface& battle) {
             // Without gold the press is refused and the ring stays open. Only putting it away
             // afterwards may let time go.
             battle.Rules.AddGold(-battle.Rules.Gold(), GoldChangeReason::Cheat);
             battle.Press(1);
             EXPECT_FALSE(battle.Hub.IsPlayerIdle());
             battle.Hub.PutAway();
         }},
        {"tapped beside", Ground, [](Interface& battle) { battle.Tap(Beside); }},
        {"tapped beside", OnTrap, [](Interface& battle) { battle.Tap(Beside); }},
        {"back key", Ground, [](Interface& battle) { battle.Hub.TryHandleBack(); }},
        {"right button", OnTrap, [](Interface& battle) { battle.Hub.PutAway(); }},
        {"opened again while it closes", Ground,
         [](Interface& battle) {
             // The second ring opens while the first is still closing. The wait outlasts that
             // closing, which must not take the new ring with it.
             battle.Hub.TryHandleBack();
             battle.Tap(Wall);
             battle.Wait(0.3f);
             EXPECT_TRUE(battle.Choice(1)) << "it vanished";
             battle.Hub.TryHandleBack();
         }},
        {"another ring", OnTrap,
         [](Interface& battle) {
             battle.Tap(Beside);
             battle.Wait(0.15f); // no double click
             battle.Tap(Wall);
             battle.Wait(0.3f);
             battle.Hub.TryHandleBack();
         }},
        {"trap taken into the hand", Ground,
         [](Interface& battle) {
             GameUIManager::Panel<UI_TrapSlot>()->Press(0);
             EXPECT_NE(GameUIManager::Panel<TrapPreview>()->Held(), TrapType::Count);
             battle.Hub.TryHandleBack();
         }},
        {"trap sold by others", OnTrap, [](Interface& battle) { Traps::Sell(battle.At(Floor)); }},
        {"trap destroyed", OnTrap, [](Interface& battle) { Traps::Remove(*battle.TrapOn(Floor)); }},
        {"platform gone", OnPlatform,
         [](Interface&) {
             dynamic_cast<MovingPlatform&>(*Field::Instance()->MovingPlatforms().front())
                 .GetObject()
                 .Destroy();
         }},
        {"halted meanwhile", Ground,
         [](Interface& battle) {
             battle.Rules.StartBattle();
             GameUIManager::Panel<SpeedButtons>()->Halt();
             battle.Wait(0.2f);
             battle.Hub.TryHandleBack();
             // Halt() works as a switch: the first call stopped the battle, and this one lets it
             // go on. Without it time would rightly stand still and the check of the speed would
             // fail.
             GameUIManager::Panel<SpeedButtons>()->Halt();
         }},
        {"lost", Ground, [](Interface&) { End(BattleState::Lost); }},
        {"won", OnTrap, [](Interface&) { End(BattleState::Won); }},
        {"interface gone", Ground, [](Interface& battle) { battle.Hub.GetObject().Destroy(); }},
        {"another scene", OnTrap,
         [](Interface& battle) {
             battle.Hub.GetObject().Destroy();
             battle.Place->Destroy();
         }},
    };
    for (const Way& way : ways)
    {
        FieldData level = LevelOf({"1111111", "A000009", "1111111"});
        MovingPlatformData raft;
        raft.Terrain = {"0"};
        raft.Col = Raft.Column;
        raft.Row = Raft.Row;
        // The platform stays at its cell throughout: it stops for a thousand seconds, and its
        // route leads nowhere.
        raft.StopTime = 1000;
        raft.RouteH = {0};
        raft.RouteV = {0};
        level.MovingPlatformDatas = {raft};
        Interface battle(std::move(level));
        battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
        battle.Build(TrapType::Spike, Floor);
        battle.Tap(way.Opened == Ground ? Wall : way.Opened == OnTrap ? Floor : Raft);
        battle.Wait(1);
        // Shows that the ring did slow down time. Without this, a ring that never opened would
        // pass the check of the speed at the end.
        ASSERT_LT(battle.TheWorld.Speed, 0.5) << way.Name;
        way.Close(battle);
        battle.Wait(1);
        EXPECT_EQ(battle.TheWorld.Speed, 1) << way.Name;
    }
}

// Sounds get deep with it, and once the battle stands still nothing else raises them again.
TEST(Ring, LeavesNoDeepSoundsBehind)
{
    const auto fight = [](bool isLost) {
        Interface battle({"1111111", "A000009", "1111111"});
        battle.Rules.StartBattle();
        battle.Tap(Wall);
        battle.Wait(1);
        EXPECT_LT(Audio::EffectPitch(), 0.8f);
        if (isLost)
            battle.Rules.SetLife(0);
        // Holds time still for as long as this object lives, so a battle that runs on can't raise
        // the pitch. It has to come back through the loss itself. In the other case the ring stays
        // open and the sounds stay deep.
        const TimeManager::Request left = TimeManager::Hold(0);
        battle.Wait(1);
        EXPECT_EQ(Audio::EffectPitch() == 1, isLost);
    };
    fight(true);
    fight(false);
    // The second fight ended with deep sounds, so they must have been raised when its interface
    // was taken down.
    EXPECT_EQ(Audio::EffectPitch(), 1);
}

TEST(Hand, BuildsWhereItWasToldToAsSoonAsThereIsGold)
{
    for (const bool putsItAway : {false, true})
    {
        Interface battle;
        battle.Rules.AddGold(-battle.Rules.Gold(), GoldChangeReason::Cheat);
        GameUIManager::Panel<TrapPreview>()->Hold(TrapType::Spike);
        // There is no gold yet, so the tap only leaves an order for this cell. The gold that comes
        // later carries it out within a tenth of a second, unless the back key has withdrawn it.
        battle.Hub.Tap(battle.At(Floor).Position());
        battle.Wait(0.5f);
        EXPECT_FALSE(battle.TrapOn(Floor));
        if (putsItAway)
            battle.Hub.TryHandleBack();
        battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
        battle.Wait(0.1f);
        EXPECT_EQ(battle.TrapOn(Floor) != nullptr, !putsItAway);
    }
}

// An arrow says whom it strikes; the way round that an axe goes is no reason to lose it.
TEST(Ring, BuildsWhatGoesRoundWhenThePlayerReachesForTheNextTrap)
{
    // The profile outlives the battles below. The axe is unlocked only for this test, and the
    // second call at its end takes it away again.
    UserProfile::InitForTitle();
    UserProfile::Instance()->Game.UnlockedTrapTypes.push_back(TrapType::Axe);
    for (const auto& [type, isBuilt] : {std::pair{TrapType::Axe, true}, {TrapType::Dart, false}})
    {
        Interface battle(LevelOf({"1111111", "A000009", "1101011", "1100011", "1111111"}));
        battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
        constexpr Cell Pillar = {3, 2}; // with floor above and below
        auto& ring = *GameUIManager::Panel<BuildMenu>();
        ring.Build(battle.At(Pillar), type);
        ASSERT_FALSE(battle.TrapOn(Pillar)) << "it asks first";
        // Ends the question without an answer. The axe is built nevertheless, as its direction
        // matters little, while the dart is given up.
        ring.StopAsking();
        EXPECT_EQ(battle.TrapOn(Pillar) != nullptr, isBuilt);
    }
    UserProfile::InitForTitle();
}

// By the ring of the trap, and by that of a barricade on which one may build.
TEST(Ring, SellsByASecondPress)
{
    for (const TrapType type : {TrapType::Spike, TrapType::Barricade})
    {
        Interface battle;
        battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
        battle.Build(type, Floor);
        battle.Tap(Floor);
        int sale = 1;
        // Choices count from 1, and the loop stops at the last one that exists. That is where the
        // ring of the barricade sells, whereas the spike's own ring sells with its first button.
        while (battle.Choice(sale + 1))
            ++sale;
        // Tells whether something still stands on the cell. A barricade on which one may build is
        // asked for separately, as TrapOn() need not report it.
        const auto press = [&] {
            battle.Press(type == TrapType::Spike ? 1 : sale);
            return battle.TrapOn(Floor) || battle.At(Floor).TrapInstallableBarricade();
        };
        EXPECT_TRUE(press()) << "it is only explained";
        EXPECT_FALSE(press());
        EXPECT_TRUE(battle.Hub.IsPlayerIdle());
    }
}

// Only what mastery allows, and of each tier what the player has chosen before.
TEST(TrapRing, TeachesForThePriceThatItShows)
{
    UserProfile::InitForTitle();
    UserUpgradeProfile& mastery = UserProfile::Instance()->Upgrade;
    mastery.SetUpgradeLevel(TrapType::Spike, 5);
    // The profile counts tiers from 0 and a trap counts them from 1, so this choice for tier 0 is
    // what trap.Trait(1) returns once it has been taught.
    mastery.SetSelectedTrait(TrapType::Spike, 0, 1);
    {
        Interface battle;
        battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
        Trap& trap = battle.Build(TrapType::Spike, Floor);
        battle.Tap(Floor);
        ASSERT_TRUE(battle.Choice(2));
        const int price = battle.Rules.PriceOfTrait(trap, 1, 1), before = battle.Rules.WholeGold();
        // Teaching takes two presses like selling: the first explains, the second pays. The price
        // is read before, since it belongs to the tier that is about to be learnt.
        battle.Press(2);
        battle.Press(2);
        EXPECT_EQ(trap.Trait(1), 1);
        EXPECT_EQ(before - battle.Rules.WholeGold(), price);
        battle.Wait(0.5f);
        battle.Tap(Floor);
        EXPECT_FALSE(battle.Choice(2)) << "the second tier wants more mastery";
    }
    // Stands outside the block so that the battle is over before the profile that it uses is
    // replaced.
    UserProfile::InitForTitle();
}

TEST(TrapRing, HasTheFirstKeyForTheFirstLessonAlsoWhereNothingIsSold)
{
    UserProfile::InitForTitle();
    UserProfile::Instance()->Upgrade.SetUpgradeLevel(TrapType::Spike, 5);
    UserProfile::Instance()->Upgrade.SetSelectedTrait(TrapType::Spike, 0, 1);
    for (bool isSellable : {true, false})
    {
        Interface battle;
        battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
        Trap& trap = battle.Build(TrapType::Spike, Floor);
        trap.IsSellable = isSellable;
        battle.Tap(Floor);
        for (int press = 0; press < 2; ++press)
            battle.Hub.Command({BattleCommand::TrapUpgrade, 0});
        EXPECT_EQ(trap.Trait(1), 1) << isSellable;
    }
    UserProfile::InitForTitle();
}

// What was called off, or too dear, leaves no traits behind for whatever is built later.
TEST(CopiedTraits, GoOnlyToTheTrapForWhichTheyWereMeant)
{
    UserProfile::InitForTitle();
    UserProfile::Instance()->Upgrade.SetUpgradeLevel(TrapType::Spike, 5);
    UserProfile::Instance()->Upgrade.SetSelectedTrait(TrapType::Spike, 0, 1);
    Interface battle({"1111111", "A000009", "1111111"});
    battle.Build(TrapType::Spike, Floor).AddTrait(1, 1, 0);
    // Feeds the key and begins a frame so that it counts as held during the tap. The reset
    // afterwards lets go of it, or else the later taps and builds would run with control held,
    // too.
    const auto tapWithControl = [&](Cell cell) {
        Input::Feed({.What = InputEvent::Kind::KeyPressed, .Key = KeyCode::LeftControl});
        Input::BeginFrame();
        battle.Tap(cell);
        Input::Reset();
    };
    const Cell next = {3, 1}, last = {4, 1};
    // With control held, a tap on a trap copies its traits, and a tap on free floor builds a trap
    // that has them.
    tapWithControl(Floor);
    battle.Rules.AddGold(-battle.Rules.Gold(), GoldChangeReason::Cheat);
    tapWithControl(next);
    EXPECT_FALSE(battle.TrapOn(next)) << "there is no gold";
    battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
    // An ordinary build on the very cell where the copy had failed for want of gold. If the failed
    // attempt had left its traits waiting, this trap would get them, so its tier must be 0.
    GameUIManager::Panel<BuildMenu>()->Build(battle.At(next), TrapType::Spike);
    battle.Wait(0.1f);
    ASSERT_TRUE(battle.TrapOn(next));
    EXPECT_EQ(battle.TrapOn(next)->TraitTier(), 0);
    // The copy itself is still remembered: only the failed order was dropped.
    tapWithControl(last);
    ASSERT_TRUE(battle.TrapOn(last));
    EXPECT_EQ(battle.TrapOn(last)->Trait(1), 1);
}

// As some do by what they have killed. Its button would do nothing any more.
TEST(TrapRing, OffersTheNextTraitWhenItsTrapLearnsByItself)
{
    UserProfile::InitForTitle();
    UserProfile::Instance()->Upgrade.SetUpgradeLevel(TrapType::Spike, 10);
    {
        Interface battle;
        battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
        Trap& trap = battle.Build(TrapType::Spike, Floor);
        battle.Tap(Floor);
        // One press only, so the button has explained the first tier but not yet taught it. Then
        // the trap learns that tier by itself, and the ring has half a second to change.
        battle.Press(2);
        trap.AddTrait(1, 0, 0);
        battle.Wait(0.5f);
        // The same button must now stand for the second tier and ask for two presses of its own,
        // which brings the trap to tier 2.
        for (int press = 0; press < 2; ++press)
            battle.Press(2);
        EXPECT_EQ(trap.TraitTier(), 2);
    }
    UserProfile::InitForTitle();
}

TEST(TrapRing, ClosesWhenItsTrapIsGone)
{
    Interface battle;
    Trap& trap = battle.Build(TrapType::Spike, Floor);
    battle.Tap(Floor);
    // Taken away without any help from the ring, which has to notice by itself that it has nothing
    // left to show.
    Traps::Remove(trap);
    battle.Wait(0.1f);
    EXPECT_TRUE(battle.Hub.IsPlayerIdle());
}

// Who is new gets to know the rings first.
TEST(QuickModes, AreThereAsSoonAsTheyHelp)
{
    UserProfile::InitForTitle();
    // The new player has to come first: the profile is set up once before the loop, and the clear
    // that is entered in the second round would stay in it.
    for (const bool isNew : {true, false})
    {
        if (!isNew)
            UserProfile::Instance()->Stat.AddStageCommonStat("L1", StageCommonStatKey::ClearGem1,
                                                             2);
        Interface battle;
        auto& sell =
            *battle.Hub.GetObject().FindChild("TerrainCommands/Sell")->GetComponent<UIToggle>();
        battle.Wait(0.1f);
        EXPECT_FALSE(sell.GetObject().IsActive()) << "there is nothing to sell";
        battle.Build(TrapType::Spike, Floor);
        battle.Rules.StartBattle();
        battle.Wait(0.1f);
        ASSERT_EQ(sell.GetObject().IsActive(), !isNew);
        if (isNew)
            continue;
        // Chosen twice: once to see that the back key puts it away, and once to sell with it.
        // After the sale it switches itself off.
        sell.Click();
        EXPECT_TRUE(battle.Hub.TryHandleBack());
        EXPECT_FALSE(sell.IsToggledOn()) << "it is put away like any tool";
        sell.Click();
        battle.Tap(Floor);
        EXPECT_FALSE(battle.TrapOn(Floor));
        battle.Wait(0.1f);
        EXPECT_FALSE(sell.IsToggledOn());
        // The only trap is sold, yet the button stays for a moment, so that a second hasty press
        // doesn't land on whatever lies beneath it. Within four seconds it is gone.
        EXPECT_TRUE(sell.GetObject().IsActive()) << "a late press hits the field";
        battle.Wait(4);
        EXPECT_FALSE(sell.GetObject().IsActive());
    }
}

TEST(SpeedButtons, BeginABattleAtNormalSpeed)
{
    UserProfile::InitForTitle();
    // A recorded clear makes him an experienced player, so the battle begins at once and without
    // the question that a new one is asked.
    UserProfile::Instance()->Stat.AddStageCommonStat("L1", StageCommonStatKey::ClearGem1, 2);
    Interface battle;
    // One button has two duties. Before the battle it offers the start, and that click must not
    // quicken the game. Only afterwards does it announce speed 2.
    const Object& fast = *battle.Hub.GetObject().FindChild("SpeedButtons/Fast");
    const auto& words = *fast.GetComponent<UITooltipObject>();
    EXPECT_EQ(words.Title, "@UI_HUD_StartButton");
    EXPECT_EQ(words.Description, "@UI_GameSpeed1");
    fast.GetComponent<UIItem>()->Click();
    EXPECT_TRUE(battle.Rules.IsStarted());
    EXPECT_EQ(TimeManager::Instance()->GameSpeed(), 1);
    EXPECT_EQ(words.Title, "@UI_GameSpeed2");
}

TEST(Question, CountsWhateverTheHandStillHolds)
{
    UserProfile::InitForTitle(); // who is new is asked before he begins
    {
        Interface battle;
        // Leaves a ring open on purpose. The key must still bring up the question, and its left
        // answer must begin the battle.
        battle.Tap(Floor);
        ASSERT_FALSE(battle.Hub.IsPlayerIdle());
        battle.Hub.Command({BattleCommand::GameSpeed});
        ASSERT_TRUE(MessageBox::CurrentMessageBox());
        MessageBox::CurrentMessageBox()->OnClickLeftButton();
        EXPECT_TRUE(battle.Rules.IsStarted());
    }
    UserProfile::InitForTitle();
}

TEST(SpeedButtons, OnlyEndAPauseByTheKeyForTheSpeed)
{
    Interface battle;
    battle.Rules.StartBattle();
    auto& buttons = *GameUIManager::Panel<SpeedButtons>();
    TimeManager& time = *TimeManager::Instance();
    buttons.Quicken();
    EXPECT_EQ(time.GameSpeed(), 2);
    for (const auto key : {BattleCommand::GameSpeed, BattleCommand::Pause})
    {
        // Set again in each round, since the way out of the pause may have put it back to 1,
        // depending on the player's option.
        time.SetGameSpeed(2);
        buttons.Halt();
        battle.Hub.Command({key});
        EXPECT_FALSE(time.IsTacticalPauseOn());
        EXPECT_EQ(time.GameSpeed(), OptionManager::KeepGameSpeedOnUnpause() ? 2 : 1);
    }
    time.SetGameSpeed(4);
    // This is another kind of pause than Halt(). The key ends it as well, but the speed of 4 stays
    // whatever the option says, as the player didn't ask to stop.
    time.Interrupt(); // he has turned to another window
    battle.Hub.Command({BattleCommand::Pause});
    EXPECT_FALSE(time.IsTacticalPauseOn());
    EXPECT_EQ(time.GameSpeed(), 4);
}

TEST(Waves, LightUpWhereTheirEntranceIsTapped)
{
    Interface battle;
    auto& waves = *GameUIManager::Panel<WaveColumn>();
    // TakeTap() tells whether a panel claims the tap. The waves claim the entrance, and the
    // terrain commands must leave both the entrance and plain floor to others.
    EXPECT_TRUE(waves.TakeTap({}, &battle.At({0, 1})));
    EXPECT_FALSE(GameUIManager::Panel<TerrainCommands>()->TakeTap({}, &battle.At({0, 1})));
    EXPECT_FALSE(GameUIManager::Panel<TerrainCommands>()->TakeTap({}, &battle.At({4, 1})));
}

TEST(Sacrifice, TakesAThousandOnlyIfSomethingIsLeft)
{
    UserProfile::InitForTitle();
    UserProfile::Instance()->Stat.AddStageCommonStat("L1", StageCommonStatKey::ClearGem1, 2);
    Interface battle;
    auto& button =
        *battle.Hub.GetObject().FindChild("SacrificeButton/Button")->GetComponent<UIItem>();
    battle.Rules.StartBattle();
    GameUIManager::Panel<SpeedButtons>()->Halt();
    // With exactly 1000 nothing would be left, so no question comes and the gold stays. With 1001
    // the answer costs 1000, leaves 1 and raises the difficulty factor by 1.
    for (int gold : {1000, 1001})
    {
        // Adds just the difference, so each round begins with the wanted sum whatever the battle
        // gave or the last round left.
        battle.Rules.AddGold(static_cast<float>(gold) - battle.Rules.Gold(),
                             GoldChangeReason::Cheat);
        battle.Wait(0.1f);
        const float before = battle.Rules.DifficultyFactor();
        button.Click();
        EXPECT_EQ(battle.Rules.WholeGold(), gold) << "it asks first";
        if (MessageBox* question = MessageBox::CurrentMessageBox())
            question->OnClickLeftButton();
        const bool isPaid = gold > 1000;
        EXPECT_EQ(battle.Rules.WholeGold(), isPaid ? 1 : gold);
        EXPECT_EQ(battle.Rules.DifficultyFactor(), before + static_cast<float>(isPaid));
    }
}

TEST(Bell, BeginsWhateverIsOpen)
{
    for (const bool isRing : {false, true})
    {
        Interface battle;
        // A ring and a trap in the hand are the two ways in which the player can be busy here. The
        // bell must end either of them as well as begin the battle.
        if (isRing)
            battle.Tap(Floor);
        else
            GameUIManager::Panel<TrapPreview>()->Hold(TrapType::Spike);
        ASSERT_FALSE(battle.Hub.IsPlayerIdle());
        battle.Hub.GetObject().FindChild("CallWaveButton/Bell")->GetComponent<UIItem>()->Click();
        EXPECT_TRUE(battle.Rules.IsStarted());
        EXPECT_TRUE(battle.Hub.IsPlayerIdle());
    }
}

TEST(Hand, BuildsWhatWasChosenOnTheBeltAndForgetsWhatWasCancelled)
{
    Interface battle;
    battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
    auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
    // The belt is pressed by position and not by type, so the place of the spikes is looked up in
    // the deck.
    const auto place = std::ranges::find(belt.Deck(), TrapType::Spike) - belt.Deck().begin();
    belt.Press(static_cast<int>(place));
    battle.Hub.TryHandleBack();
    // The hand is empty after the back key, so this tap opens the ring of the floor. CloseTools()
    // puts that away before the belt is used again.
    battle.Tap(Floor);
    EXPECT_FALSE(battle.TrapOn(Floor)) << "a cancelled trap came back";
    battle.Hub.CloseTools();

    belt.Press(static_cast<int>(place));
    battle.Tap(Wall); // it can't stand there, and stays in the hand
    battle.Tap(Floor);
    ASSERT_TRUE(battle.TrapOn(Floor));
    EXPECT_EQ(battle.TrapOn(Floor)->GetType(), TrapType::Spike);
}

// Whoever aims in a rush means the trap, and no ring.
TEST(Belt, LetsOneAimBeforeTheGoldIsThere)
{
    Interface battle;
    battle.Rules.AddGold(-battle.Rules.Gold(), GoldChangeReason::Cheat);
    auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
    const auto spikes = std::ranges::find(belt.Deck(), TrapType::Spike) - belt.Deck().begin();
    belt.Press(static_cast<int>(spikes));
    battle.Tap(Floor);
    EXPECT_FALSE(battle.TrapOn(Floor));
    battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
    // The first press was made without gold and built nothing. Now that there is gold, the same
    // two steps have to build.
    belt.Press(static_cast<int>(spikes));
    battle.Tap(Floor);
    EXPECT_TRUE(battle.TrapOn(Floor));
}

// After an ascension all are unlocked, also those that only drawn stages have.
TEST(Belt, HoldsNoMachineThatIsNotListed)
{
    UserProfile::InitForTitle();
    UserProfile::GameProfile()->BestAscensionCount = 1;
    UserProfile::StageProfile()->SetDeck({TrapType::Blade});
    UserProfile::StageProfile()->Postprocess();
    {
        Interface battle;
        const auto& deck = GameUIManager::Panel<UI_TrapSlot>()->Deck();
        // An empty belt would pass the loop below without anything being checked.
        EXPECT_FALSE(deck.empty());
        for (TrapType type : deck)
            EXPECT_TRUE(Contains(GameConstants::OrderedTrapList, type)) << NameOf(type);
    }
    UserProfile::InitForTitle();
}

TEST(Belt, KeepsATrapInTheHandForTheNextOneWhileThereIsGold)
{
    Interface battle;
    auto& hand = *GameUIManager::Panel<TrapPreview>();
    const int price = battle.Rules.PriceOf(TrapType::Spike);
    for (const int count : {2, 1})
    {
        // Leaves gold for exactly two traps and then for exactly one. After the first build
        // another can be paid for and the hand stays open; after the second it closes. The cells
        // differ, so each build finds free floor.
        battle.Rules.AddGold(count * price - static_cast<int>(battle.Rules.Gold()),
                             GoldChangeReason::Cheat);
        hand.Hold(TrapType::Spike);
        battle.Tap(count == 2 ? Cell{3, 1} : Floor);
        EXPECT_EQ(hand.IsOpen(), count == 2);
        hand.Close();
    }
}

// The click isn't lost on the hand.
TEST(Belt, OpensTheRingOfATrapThatIsClickedWithAnotherInTheHand)
{
    Interface battle;
    battle.Build(TrapType::Spike, Floor);
    GameUIManager::Panel<TrapPreview>()->Hold(TrapType::Spike);
    // The cell is taken, so nothing can be built there. The click counts for the trap that stands
    // on it: the hand closes and the ring opens.
    battle.Tap(Floor);
    EXPECT_FALSE(GameUIManager::Panel<TrapPreview>()->IsOpen());
    EXPECT_FALSE(battle.Hub.IsPlayerIdle());
}

// It takes no other's place.
TEST(Belt, HasWhatTheStageLendsAlsoWhenItIsFull)
{
    UserProfile::InitForTitle();
    // This stage lends Push. The player's own two places are full, so the loan gets a third at
    // index 2.
    UserProfile::SelectedStageData.emplace().UniqueID = "RuinedPassages";
    UserStageProfile& stage = *UserProfile::StageProfile();
    stage.SetDeckSize(2);
    stage.SetDeck({TrapType::Spike, TrapType::Dart});
    {
        Interface battle;
        auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
        const std::vector<TrapType> all = {TrapType::Spike, TrapType::Dart, TrapType::Push};
        EXPECT_EQ(belt.Deck(), all);
        EXPECT_TRUE(belt.IsLent(TrapType::Push));
        EXPECT_GT(UserProfile::Instance()->Bonuses.NewTrapLevels[TrapType::Push], 0);
        // Remove() returns the index that became free, and Add() the one that was filled, or a
        // negative number if there is no room. The lent place is free now but takes only Push
        // again.
        EXPECT_EQ(belt.Remove(TrapType::Push), 2);
        EXPECT_LT(belt.Add(TrapType::Barricade), 0) << "its place is only its own";
        EXPECT_EQ(belt.Add(TrapType::Push), 2);
    }
    // The chosen stage is global. It is cleared between the two battles so that the second is
    // fought without a loan and shows the player's own two traps only.
    UserProfile::SelectedStageData.reset();
    {
        Interface elsewhere;
        EXPECT_EQ(GameUIManager::Panel<UI_TrapSlot>()->Deck().size(), 2u);
    }
    UserProfile::InitForTitle();
}

// It lies on a free place until that is needed.
TEST(Belt, HasAPlaceMoreAsLongAsTheStageLendsATrap)
{
    using enum TrapType;
    UserProfile::InitForTitle();
    UserProfile::SelectedStageData.emplace().UniqueID = "MillCrossing";
    UserStageProfile& stage = *UserProfile::StageProfile();
    stage.SetDeckSize(3);
    stage.SetDeck({Spike, Dart});
    UserProfile::GameProfile()->UnlockedTrapTypes.push_back(Barricade);
    for (const bool isRestarted : {false, true})
    {
        Interface battle;
        auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
        if (!isRestarted)
        {
            // Count stands for an empty place. The stage lends Bolt, which lies on the third of
            // the player's own places while that is free, and the fourth place is the one that
            // comes with the loan.
            const std::vector<TrapType> packed = {Spike, Dart, Bolt, Count};
            EXPECT_EQ(belt.Deck(), packed);
            // Takes a trap of his own from the first place. The place stays as a gap, so the deck
            // keeps its four entries and the spikes go back to index 0.
            belt.Remove(Spike);
            EXPECT_EQ(belt.Deck().size(), packed.size())
                << "only the new one takes its place along";
            EXPECT_EQ(belt.Add(Spike), 0);
            // Barricade claims the third place, which is his own, and Bolt moves on to the fourth.
            EXPECT_EQ(belt.Add(Barricade), 2);
        }
        // Checked in both rounds: the second battle changes nothing and has to find the belt as
        // the first one left it.
        EXPECT_EQ(belt.Deck(), (std::vector{Spike, Dart, Barricade, Bolt}));
        EXPECT_TRUE(belt.LoanOf(2).empty());
        EXPECT_FALSE(belt.LoanOf(3).empty());
    }
    UserProfile::SelectedStageData.reset();
    {
        Interface elsewhere;
        EXPECT_EQ(GameUIManager::Panel<UI_TrapSlot>()->Deck(),
                  (std::vector{Spike, Dart, Barricade}));
    }
    UserProfile::InitForTitle();
}

// What came along by itself stays away once he has put it aside.
TEST(Belt, ComesBackAsThePlayerLeftIt)
{
    using enum TrapType;
    UserProfile::InitForTitle();
    UserProfile::SelectedStageData.emplace().UniqueID = "MillCrossing";
    UserStageProfile& stage = *UserProfile::StageProfile();
    stage.SetDeckSize(2);
    stage.SetDeck({Spike, Dart});
    UserProfile::GameProfile()->UnlockTrap(Harpoon);
    // From Spike, Dart, Harpoon, Bolt the first battle drops Harpoon, the second swaps Bolt for
    // it, and the third swaps Dart for Bolt. The last pair is empty and only gives a fourth battle
    // in which the outcome of the third is compared.
    const std::pair<std::vector<TrapType>, std::vector<TrapType>> changes[] = {
        {{Harpoon}, {}}, {{Bolt}, {Harpoon}}, {{Dart}, {Bolt}}, {{}, {}}}; // left, and taken along
    std::vector<TrapType> before = {Spike, Dart, Harpoon, Bolt};
    for (const auto& [left, taken] : changes)
    {
        Interface battle;
        auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
        EXPECT_EQ(belt.Deck(), before);
        for (const TrapType type : left)
            belt.Remove(type);
        for (const TrapType type : taken)
            EXPECT_GE(belt.Add(type), 0);
        // A copy, since the belt goes with its battle at the end of the round.
        before = belt.Deck();
    }
    UserProfile::SelectedStageData.reset();
    UserProfile::InitForTitle();
}

TEST(Belt, HasWhatWasJustWonAgainWhenTheLoanThatTookItsPlaceHasGone)
{
    using enum TrapType;
    UserProfile::InitForTitle();
    UserProfile::SelectedStageData.emplace().UniqueID = "MillCrossing";
    UserGameProfile& game = *UserProfile::GameProfile();
    UserStageProfile& stage = *UserProfile::StageProfile();
    const std::vector own = {Spike, Dart, Push, Spin, Barricade, Harvester, Tar, Grind};
    for (const TrapType type : own)
        game.UnlockTrap(type);
    game.UnlockTrap(Harpoon);
    stage.SetDeckSize(static_cast<int>(own.size()));
    stage.SetDeck(own);
    // The first round is on the stage that lends Bolt, the second on none. Eight own traps and the
    // new Harpoon fill all nine places, so Bolt comes in only when Harpoon goes. With the loan
    // over, Harpoon is back at the end of the belt.
    for (const bool isLent : {true, false})
    {
        Interface battle;
        auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
        ASSERT_EQ(belt.Deck().size(), own.size() + 1);
        EXPECT_EQ(belt.Deck().back(), Harpoon);
        if (isLent)
        {
            EXPECT_LT(belt.Add(Bolt), 0) << "there is no room";
            belt.Remove(Harpoon);
            EXPECT_GE(belt.Add(Bolt), 0);
        }
        // Done inside the loop, so that the next round begins without a loan.
        UserProfile::SelectedStageData.reset();
    }
    UserProfile::InitForTitle();
}

TEST(Belt, HasWhatWasJustWonUntilTheNextVictoryAlsoWhenItIsFull)
{
    UserProfile::InitForTitle();
    UserStageProfile& stage = *UserProfile::StageProfile();
    stage.SetDeckSize(2);
    stage.SetDeck({TrapType::Spike, TrapType::Dart});
    UserProfile::GameProfile()->UnlockTrap(TrapType::Harpoon);
    const std::vector<TrapType> own = stage.Deck();
    std::vector<TrapType> all = own;
    all.push_back(TrapType::Harpoon);
    // Three battles in a row, each with the belt expected at its start and its end. The first is
    // lost and changes nothing. The second is won, so Harpoon is missing from the third and is
    // counted as left behind.
    for (const auto& [expected, end] :
         {std::pair(all, BattleState::Lost), std::pair(all, BattleState::Won),
          std::pair(own, BattleState::Won)})
    {
        Interface battle;
        auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
        EXPECT_EQ(belt.Deck(), expected);
        // He is told what he will miss.
        EXPECT_EQ(belt.LeftBehind().size(), all.size() - expected.size());
        if (end == BattleState::Won)
            BattleResults(battle.Rules).Win();
    }
    UserProfile::InitForTitle();
}

TEST(Belt, KeepsWhatWasJustWonForWhoMakesRoomForIt)
{
    UserProfile::InitForTitle();
    UserStageProfile& stage = *UserProfile::StageProfile();
    stage.SetDeckSize(2);
    stage.SetDeck({TrapType::Spike, TrapType::Dart});
    UserProfile::GameProfile()->UnlockTrap(TrapType::Harpoon);
    {
        Interface battle;
        // Makes room in a deck of two before the victory. Harpoon, which otherwise would leave the
        // belt with it, then takes the free place for good.
        GameUIManager::Panel<UI_TrapSlot>()->Remove(TrapType::Dart);
        BattleResults(battle.Rules).Win();
    }
    Interface battle;
    const auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
    EXPECT_EQ(belt.Deck(), (std::vector{TrapType::Spike, TrapType::Harpoon}));
    EXPECT_TRUE(belt.LeftBehind().empty());
}

// What is shown before is what it reaches then: for each kind and each way to look.
TEST(Preview, ShowsTheReachOfTheBuiltTrap)
{
    Interface battle({"1111111", "1100011", "1100011", "A000009", "1100011", "1111111"});
    auto& preview = *GameUIManager::Panel<TrapPreviewRange>();
    int compared = 0;
    for (const std::string& name : Template::Names("traps"))
    {
        const Trap* asked = Template::Get<Trap>(name);
        const TrapData* data = asked ? asked->Data() : nullptr;
        if (!data)
            continue;
        // Each kind is put where it can stand: (3, 0) is wall with floor above it, and (3, 2) is
        // floor in the row of the entrance.
        Tile& tile = battle.At(data->InstallOnWall ? Cell{3, 0} : Cell{3, 2});
        const std::vector<Facing> turns = TrapOffers::Turns(*data, tile);
        // Takes the last of the possible directions where a trap has one, and Down for all others.
        // Preview and built trap must get the same, or their areas would differ.
        const Facing turn = data->UseDirection && !turns.empty() ? turns.back() : Facing::Down;
        preview.Show(*data, tile, {turn});
        const Object* shown = preview.GetObject().FindChild("Range1");
        Trap* built = Traps::Install(tile, data->Type, turn, {});
        if (!built)
            continue;
        // A kind that shows no frame, as the axe with its ring, has nothing to be compared here
        // and is passed over.
        if (shown->IsSelfActive())
        {
            // The sprite measures in pixels and the range in units of the field.
            const Vec2 size = shown->GetComponent<SizedSprite>()->Size() / PixelsPerUnit;
            const Vec2 real = built->Range().Sight.Size();
            EXPECT_NEAR(size.X, real.X, 0.001f) << name;
            EXPECT_NEAR(size.Y, real.Y, 0.001f) << name;
            ++compared;
        }
        // Frees the tile for the next kind.
        Traps::Remove(*built);
        battle.Wait(0.02f);
    }
    // Guards against a loop that skipped everything and so proved nothing.
    EXPECT_GT(compared, 0);
}

TEST(Preview, ShowsAnAxeAsTheRingThatItSweeps)
{
    Interface battle;
    auto& preview = *GameUIManager::Panel<TrapPreviewRange>();
    const auto expectRing = [&] {
        const Object &ring = *preview.GetObject().FindChild("Ring"),
                     &frame = *preview.GetObject().FindChild("Range1");
        EXPECT_TRUE(ring.IsSelfActive());
        EXPECT_FALSE(frame.IsSelfActive());
    };
    // Once from the data of a trap that isn't built yet, and once from the trap itself. Both ways
    // must show the ring and hide the frame.
    preview.Show(*DataManager::GetTrapData(TrapType::Axe), battle.At(Floor), {});
    expectRing();
    preview.Show(*Traps::Install(battle.At(Floor), TrapType::Axe, Facing::Down, {}));
    expectRing();
}

TEST(Preview, ShadesWhereWallsHideVisitors)
{
    Interface battle({"1111111", "1001001", "A000009", "1111111"});
    auto& preview = *GameUIManager::Panel<TrapPreviewRange>();
    // The tower stands on floor at (2, 2) with a wall right beside it at (3, 2) and open floor
    // beyond. A shade more than one tile to its right therefore lies behind that wall.
    const Tile& tower = battle.At({2, 2});
    const auto isShaded = [&](TrapType type) {
        preview.Show(*DataManager::GetTrapData(type), tower, {});
        // The shade may not exist at all, which counts as not shaded.
        const Object* shade = preview.GetObject().FindChild("RangeShade");
        return shade && shade->IsSelfActive() &&
               shade->GetTransform().LocalPosition().X > TileSize; // beyond the wall
    };
    EXPECT_TRUE(isShaded(TrapType::Lightning));
    EXPECT_TRUE(isShaded(TrapType::Chain));
    EXPECT_FALSE(isShaded(TrapType::Barrage)); // lobs over it
}

TEST(Hand, KeepsATrapUntilThereIsGoldForIt)
{
    Interface battle;
    auto& hand = *GameUIManager::Panel<TrapPreview>();
    hand.Hold(TrapType::Spike);
    // The trap was taken up before the gold went. The tap without gold must neither build it nor
    // empty the hand.
    battle.Rules.AddGold(-battle.Rules.Gold(), GoldChangeReason::Cheat);
    battle.Tap(Floor);
    EXPECT_EQ(hand.Held(), TrapType::Spike);
    EXPECT_FALSE(battle.TrapOn(Floor));
    battle.Rules.AddGold(1000, GoldChangeReason::Cheat);
    battle.Tap(Floor);
    EXPECT_TRUE(battle.TrapOn(Floor));
}

TEST(Hand, TakesTheNextTrapAlsoWhenItWasAskedForTheDirection)
{
    Interface battle({"111111", "100001", "A01009", "100001", "111111"});
    battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
    auto& hand = *GameUIManager::Panel<TrapPreview>();
    // The cancelled round comes first because the other one builds on the pillar. Closing the ring
    // of directions empties the hand, which Count stands for, while building leaves a Dart for the
    // next place.
    for (const bool isBuilt : {false, true})
    {
        hand.Hold(TrapType::Dart);
        battle.Tap({2, 2}); // a pillar, open to all sides
        ASSERT_TRUE(battle.Choice(4));
        if (isBuilt)
            battle.Press(2);
        else
            GameUIManager::Panel<BuildMenu>()->Close();
        battle.Wait(0.1f);
        EXPECT_EQ(hand.Held(), isBuilt ? TrapType::Dart : TrapType::Count);
    }
}

// The arrows of one place are no reason to lose the trap when he means another.
TEST(Hand, KeepsATrapThatIsWantedElsewhereThanWhereItWasAskedForTheDirection)
{
    Interface battle({"111111", "100001", "A01009", "100001", "111111"});
    battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
    // Pillar is open to all four sides, Ground is plain floor beside the entrance, and Edge is
    // wall in the bottom row with floor only above it. There no direction is asked, so a single
    // tap builds.
    constexpr Cell Pillar = {2, 2}, Ground = {1, 2}, Edge = {2, 0};
    GameUIManager::Panel<TrapPreview>()->Hold(TrapType::Dart);
    battle.Tap(Pillar);
    ASSERT_TRUE(battle.Choice(4));
    battle.Wait(0.3f); // no double click
    // Dart can't stand on floor, so this tap ends the question at the pillar but leaves the trap
    // in the hand.
    battle.Tap(Ground);
    EXPECT_EQ(GameUIManager::Panel<TrapPreview>()->Held(), TrapType::Dart) << "it hangs in walls";
    battle.Tap(Edge); // open to one side
    EXPECT_TRUE(battle.TrapOn(Edge));
    EXPECT_FALSE(battle.TrapOn(Pillar));
}

TEST(Hand, SaysWhyATrapCantStandThere)
{
    Interface battle({"111111", "100001", "A01009", "100001", "111111"});
    const auto why = [&](TrapType trap, Cell cell) {
        return TrapOffers::WhyNotOn(*DataManager::GetTrapData(trap), battle.At(cell));
    };
    // The answers are keys of texts. Push fails on floor because it needs a wall, and at (0, 0)
    // because that corner has no floor beside it. Spike fails on any wall.
    EXPECT_EQ(why(TrapType::Push, {1, 2}), "@UI_HangsInWalls");
    EXPECT_EQ(why(TrapType::Push, {0, 0}), "@UI_NeedsFloorBeside");
    EXPECT_EQ(why(TrapType::Spike, {2, 0}), "@UI_StandsOnFloor");
}

TEST(Gifts, LieBetweenTheBeltAndTheScreensEdge)
{
    Interface battle({"111111", "100001", "A01009", "100001", "111111"});
    const auto* gifts = battle.Hub.GetObject().GetInChildren<FreeTraps>(Object::Whose::All);
    constexpr float Belt = 2.38f, Edge = 3.2f; // units from the middle
    for (const TrapType type :
         {TrapType::Barricade, TrapType::Spike, TrapType::Dart, TrapType::Harpoon})
    {
        // The counts stay set, so each round has one more gift on show, and the later slots are
        // measured in a fuller row.
        battle.Rules.SetFreeTrapCount(type, 2);
        const auto* area = gifts->SlotOf(type)->GetComponent<HitArea>();
        // The area that takes the touch is measured and not the picture, moved from the slot's own
        // coordinates to those of the edges above.
        const Rect place = area->GetTransform().Matrix().BoundsOf(area->Area());
        EXPECT_GT(place.Min.X, Belt) << NameOf(type);
        EXPECT_LT(place.Max.X, Edge) << NameOf(type);
    }
}

TEST(Portals, AreBuiltBySecondTapsBeforeAnythingElse)
{
    FieldData level =
        LevelOf({"1111111", "1000001", "A000001", "1000001", "1111111"}, {{"A", "9"}});
    level.InstallablePortals = {{3, "9"}};
    Interface battle(std::move(level));
    auto& portals = *GameUIManager::Panel<UI_PortalPreview>();
    ASSERT_TRUE(portals.IsWaiting());
    // While a portal still waits for its place, this press must not begin the battle. The same
    // press does so at the end, once the portal stands.
    GameUIManager::Panel<CallWaveButton>()->Press();
    EXPECT_FALSE(battle.Rules.IsStarted());
    battle.Rules.SetFreeTrapCount(TrapType::Barricade, 1);
    battle.Hub.GetObject()
        .GetInChildren<FreeTraps>(Object::Whose::All)
        ->GetObject()
        .GetInChildren<UISlot>()
        ->Click();
    EXPECT_TRUE(battle.Hub.IsPlayerIdle()) << "a gift would stand in its way";

    portals.Open();
    // The first tap only moves the preview to the cell and asks for another. A second tap on the
    // same cell builds.
    battle.Tap({4, 2});
    EXPECT_FALSE(battle.At({4, 2}).IsFinishPoint()) << "the first tap moves it";
    const Object& request =
        *GameUIManager::Panel<BattleMessages>()->GetObject().FindChild("News/Wave/Info");
    EXPECT_TRUE(request.IsSelfActive()) << "for a second tap";
    battle.Tap({4, 2});
    EXPECT_TRUE(battle.At({4, 2}).IsFinishPoint());
    EXPECT_FALSE(request.IsSelfActive());
    EXPECT_FALSE(portals.IsWaiting());
    GameUIManager::Panel<CallWaveButton>()->Press();
    EXPECT_TRUE(battle.Rules.IsStarted());
}

TEST(Portals, CoverNothingThatMovesOrCanBeOpened)
{
    FieldData level = LevelOf({"1111111111111", "1000000000001", "1000000000001", "A000000000001",
                               "1000000000001", "1000000000001", "1111111111111"},
                              {{"A", "9"}});
    level.InstallablePortals = {{3, "9"}};
    MovingPlatformData raft;
    raft.Terrain = {"0"};
    raft.Col = 10;
    raft.Row = 3;
    raft.StopTime = 1000;
    raft.RouteH = raft.RouteV = {0};
    level.MovingPlatformDatas = {raft};
    Interface battle(std::move(level));
    Decoration::Install("Tomb", battle.At({3, 3}));
    const auto isPlace = [&](Cell cell) { return UI_PortalPreview::IsPlaceFor(battle.At(cell)); };
    EXPECT_TRUE(isPlace({6, 3}));
    // A portal needs the cells around its middle as well. This cell is plain floor, but the tomb
    // stands next to it at (3, 3). (6, 3) is far enough from the tomb and from the raft at (10,
    // 3).
    EXPECT_FALSE(isPlace({4, 3})) << "beside a tomb";
    EXPECT_FALSE(isPlace({9, 3})) << "beside a raft";

    GameUIManager::Panel<UI_PortalPreview>()->Open();
    // Chooses a good place first. The two taps on the raft would build if it counted as one, so
    // the portal must still be waiting afterwards.
    battle.Tap({6, 4});
    battle.Tap({10, 3});
    battle.Tap({10, 3});
    EXPECT_TRUE(GameUIManager::Panel<UI_PortalPreview>()->IsWaiting()) << "built on the raft";
}

TEST(Portals, StandAgainWhereTheyStoodOnceAllAreKnown)
{
    UserProfile::InitForTitle();
    FieldData level =
        LevelOf({"111111111", "100000001", "A00000001", "100000001", "111111111"}, {{"A", "a"}});
    level.InstallablePortals = {{3, "a"}};
    {
        Interface battle(level);
        EXPECT_FALSE(battle.Rules.IsRestoreAvailable());
        // Enters what an earlier battle would have remembered. Until then there is nothing to
        // restore, and after the restoring nothing is left to do, so the offer goes again.
        UserProfile::StageProfile()->PortalInstallInfos = {{.Row = 2, .Col = 5, .Index = 10}};
        ASSERT_TRUE(battle.Rules.IsRestoreAvailable());
        battle.Rules.RestoreLastSetup();
        EXPECT_TRUE(battle.At({5, 2}).IsFinishPoint());
        EXPECT_FALSE(GameUIManager::Panel<UI_PortalPreview>()->IsWaiting());
        EXPECT_FALSE(battle.Rules.IsRestoreAvailable());
    }
    // Both battles are temporaries that end with their own statement. The first is won without its
    // portal having been placed, which must not wipe out the remembered place: the second still
    // offers it.
    Interface(level).Rules.FinishGame(true); // before it was placed again
    EXPECT_TRUE(Interface(level).Rules.IsRestoreAvailable());
    UserProfile::InitForTitle();
}

TEST(LastSetup, IsMissedInWordsAndItsKeyBeginsNoBattleOnAnEmptyField)
{
    UserProfile::InitForTitle();
    {
        Interface battle;
        // Nothing is remembered and nothing is built, so the key can only give a hint. With a trap
        // on the field the same key begins the battle.
        battle.Hub.Command({BattleCommand::RestoreLastSetup});
        EXPECT_TRUE(GameUIManager::Panel<BattleMessages>()->IsHinting());
        EXPECT_FALSE(battle.Rules.IsStarted());
        battle.Build(TrapType::Spike, Floor);
        battle.Hub.Command({BattleCommand::RestoreLastSetup});
        EXPECT_TRUE(battle.Rules.IsStarted());
    }
    UserProfile::InitForTitle();
}

TEST(LastSetup, IsBuiltByItsKeyAlsoWhereABombLies)
{
    UserProfile::InitForTitle();
    UserProfile::SelectedStageData.emplace().UniqueID = GameConstants::Stage_L1;
    // Remembers one spike trap on Floor, as if it had been built in an earlier battle.
    UserProfile::StageProfile()->TrapInstallInfos = {
        {.Type = TrapType::Spike, .Row = Floor.Row, .Col = Floor.Column}};
    {
        Interface battle;
        battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
        battle.Rules.SetConsumableSkill(0, ConsumableTrapType::Bomb);
        // The bomb lies on the field without being part of a setup. The first press of the key
        // must still build what is remembered, and only the second one begins the battle.
        ASSERT_TRUE(battle.Rules.UseConsumable(0, battle.At({3, 1})));
        battle.Hub.Command({BattleCommand::RestoreLastSetup});
        EXPECT_TRUE(battle.TrapOn(Floor));
        EXPECT_FALSE(battle.Rules.IsStarted());
        battle.Hub.Command({BattleCommand::RestoreLastSetup});
        EXPECT_TRUE(battle.Rules.IsStarted());
    }
    UserProfile::SelectedStageData.reset();
    UserProfile::InitForTitle();
}

TEST(WallButton, SaysThatItIsNotReadyAndOpensNoRing)
{
    Interface battle({"11111", "11111", "A0009"});
    // Row 1 is the middle line, so the button sits in a wall with floor below it.
    const Cell place = {2, 1};
    DecorationData data;
    data.IntProperty = 3;   // presses
    data.FloatProperty = 4; // seconds
    Decoration::Install("WallButton", battle.At(place), data);
    const Object& warning =
        *GameUIManager::Panel<BattleMessages>()->GetObject().FindChild("News/Warning/Warning");
    battle.Tap(place);
    EXPECT_FALSE(warning.IsActive());
    // Comes at once after the first, well within the four seconds that the button needs, so it is
    // answered with a warning and not with the ring of the wall.
    battle.Tap(place);
    EXPECT_TRUE(warning.IsActive());
    EXPECT_TRUE(battle.Hub.IsPlayerIdle());
}

TEST(BackKey, OpensNoMenuWhereATrapHasJustLeftTheHand)
{
    Interface battle;
    auto& hand = *GameUIManager::Panel<TrapPreview>();
    auto& menu = *GameUIManager::Panel<PauseMenu>();
    // Whoever wants to put the trap away may press just after it has gone by itself. At 0.2
    // seconds that press must do nothing, and at 1.5 seconds it means the menu. The silent case
    // comes first, as the menu then stays open.
    for (const auto& [seconds, opensMenu] : {std::pair(0.2f, false), std::pair(1.5f, true)})
    {
        hand.Hold(TrapType::Spike);
        battle.Wait(0.1f);
        hand.Close(); // as when the gold is spent
        battle.Wait(seconds);
        battle.Hub.TryHandleBack();
        EXPECT_EQ(menu.IsWindowVisible(), opensMenu) << seconds;
    }
}

TEST(Question, IsAskedBeforeABarricadeClosesTheLastWay)
{
    UserProfile::InitForTitle();
    {
        Interface battle;
        battle.Rules.SetFreeTrapCount(TrapType::Barricade, 2);
        auto& builder = *GameUIManager::Panel<BuildMenu>();
        auto& box = *GameUIManager::Panel<TileMessageBox>();
        builder.Build(battle.At(Floor), TrapType::Barricade);
        EXPECT_FALSE(battle.TrapOn(Floor));
        ASSERT_TRUE(box.IsOpen());
        // The new player also gets a help page, which stops time as well. Closing it must not let
        // time run while the question behind it is still open.
        auto* page = battle.TheWorld.Screen().GetInChildren<TutorialWindow>();
        ASSERT_TRUE(page);
        battle.Wait(1);
        page->HideWindow();
        battle.Wait(1);
        EXPECT_TRUE(TimeManager::Instance()->IsPaused()) << "until it is answered";
        // The back key counts as no: time runs on and nothing is built.
        battle.Hub.TryHandleBack();
        EXPECT_FALSE(TimeManager::Instance()->IsPaused());
        EXPECT_FALSE(battle.TrapOn(Floor));

        // Asked again, this time with yes. The help page is not expected a second time.
        builder.Build(battle.At(Floor), TrapType::Barricade);
        box.GetObject().FindChild("Box/Yes")->GetComponent<UIButton>()->Click();
        EXPECT_TRUE(battle.TrapOn(Floor));
    }
    UserProfile::InitForTitle();
}

TEST(Question, IsAnsweredByTheBackKeyWithItsSecondAnswer)
{
    Interface battle;
    auto& box = *GameUIManager::Panel<TileMessageBox>();
    // The answers are joined on, so that one given twice would show as "nono".
    std::string answer;
    box.Show(battle.At(Floor), SerializedSprite("InGame/fill"), "?",
             {"yes", [&] { answer += "yes"; }}, {"no", [&] { answer += "no"; }});
    // A tap beside the box must neither close nor answer it.
    battle.Tap({3, 1});
    EXPECT_TRUE(box.IsOpen());
    battle.Hub.TryHandleBack();
    EXPECT_FALSE(box.IsOpen());
    EXPECT_EQ(answer, "no");
}

TEST(Sacrifice, MakesThoseWhoComeLaterHardierAndWorthMore)
{
    Interface battle;
    battle.Rules.StartBattle();
    // This knight comes before the sacrifice and must keep his values, as they are read only at
    // the end and serve as the measure for the second one.
    const Unit& before = battle.Spawn(UnitType::Knight, Floor);
    battle.Rules.SacrificeDifficulty = 1;
    const Unit& after = battle.Spawn(UnitType::Knight, Floor);
    const float more = 1 + DifficultyCurve::Sacrificed(1);
    EXPECT_NEAR(after.MaxHP(), before.MaxHP() * more, 1);
    EXPECT_NEAR(after.XPValue(), before.XPValue() * more, 1);
}

TEST(Sacrifice, TellsHowMuchHeavierTheyGetOnAnyStage)
{
    for (const float difficulty : {1.f, 5.f})
    {
        BattleFixture battle({"11111", "A0009", "11111"});
        // Set before the rules are asked for and the interface is made, so that both see the
        // difficulty of this stage.
        battle.Difficulty = difficulty;
        GameManager& rules = battle.Rule();
        const auto& hub = *::Spawn<GameUIManager>("HUD", battle.TheWorld.Screen());
        battle.Wait(0.1f);
        rules.StartBattle();
        // Each call sends a new peasant and weighs him, since those who are already there don't
        // change.
        const auto weight = [&] { return battle.Spawn(UnitType::Peasant, Floor).GetBody().Mass(); };
        const float before = weight();
        // The words are taken before the sacrifice: they have to foretell what is measured after
        // it. If the mass went from 10 to 12, they would have to say 20 percent.
        const std::string words = hub.GetObject()
                                      .FindChild("SacrificeButton/Button")
                                      ->GetComponent<UITooltipObject>()
                                      ->DescriptionProvider();
        rules.SacrificeDifficulty = 1;
        const long percent = std::lround(100 * (weight() / before - 1));
        EXPECT_NE(words.find(TextManager::Format("@UI_Sacrifice_Weight", 0, percent)),
                  std::string::npos)
            << words << percent;
    }
}

TEST(Inspection, ChoosesACreatureInPlaceOfBuilding)
{
    Interface battle;
    battle.Rules.StartBattle();
    Unit& knight = battle.Spawn(UnitType::Knight, Floor);
    battle.Wait(0.1f);
    // Creatures are inspected while the battle is halted. The second Halt() below lets it run on,
    // and with that the inspection has to end.
    GameUIManager::Panel<SpeedButtons>()->Halt();
    battle.Wait(0.1f);
    auto& pointer = *GameUIManager::Panel<FieldPointer>();
    battle.Hub.GetObject().FindChild("FieldPointer/Inspection")->GetComponent<UIItem>()->Click();
    ASSERT_TRUE(pointer.IsInspecting());
    battle.Hub.Tap(knight.Position());
    EXPECT_EQ(pointer.SelectedUnit(), &knight);
    // A tap where no creature is gives up the selection. Outside the inspection the same tap would
    // open the ring of the wall.
    battle.Tap(Wall);
    EXPECT_FALSE(pointer.SelectedUnit());
    EXPECT_TRUE(battle.Hub.IsPlayerIdle()) << "no ring opens";
    GameUIManager::Panel<SpeedButtons>()->Halt();
    battle.Wait(0.1f);
    EXPECT_FALSE(pointer.IsInspecting()) << "it ends with the halt";
}

TEST(Purse, ShortensGreatNumbers)
{
    // A unit begins only at a thousand of itself: a million is 1,000k and not 1m. Below a million
    // the number is written out in full.
    const std::pair<std::int64_t, const char*> cases[] = {
        {0, "0"},
        {999'999, "999,999"},
        {1'000'000, "1,000k"},
        {2'500'000'000, "2,500m"},
        {7'000'000'000'000, "7,000b"},
    };
    for (const auto& [number, text] : cases)
        EXPECT_EQ(Purse::ShortNumber(number), text);
}

// What he learns in a run makes him no master of the campaign.
TEST(Purse, TellsTheLevelThatThisBattleRaises)
{
    UserProfile::InitForTitle();
    UserProfile& player = *UserProfile::Instance();
    // The two kinds of experience are set far apart so that their levels differ. If they were
    // equal, the star could show the wrong one unnoticed, which the check below rules out.
    player.Game.SetEXP(1'000'000);
    player.Game.RoguelikeConquerorEXP = 0;
    ASSERT_NE(player.Game.Level(), player.Game.RoguelikeConquerorLevel());
    for (const bool isRun : {false, true})
    {
        // Set before the interface is made, as the star is read without any time having passed.
        player.Stage.Run.IsOn = isRun;
        const Interface battle;
        const auto* star =
            battle.Hub.GetObject().FindChild("Purse/Level/Star/Number")->GetComponent<TextMesh>();
        EXPECT_EQ(star->Text(), std::to_string(isRun ? player.Game.RoguelikeConquerorLevel()
                                                     : player.Game.Level()));
    }
    UserProfile::InitForTitle();
}
