/*
 * Tries the upgrade window page by page: sigils, conqueror skills, anima tracks, and the mastery
 * page with its traps, heroes and presets. Open spawns the window once for a test and then
 * switches its pages, whose clicks change the current profile. Belongings() leads to the run's
 * things while a run is on and otherwise to the campaign's, so tests choose the player before they
 * open a page. The window itself remembers through IsDirty that a waiting battle has to begin
 * anew.
 */
#include "../../battle/BattleFixture.h"
#include "../../engine/video/OwnFilms.h"

#include "data/DataManager.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/text/TextMesh.h"
#include "meta/upgrades/AnimaTrackWindow.h"
#include "meta/upgrades/BuildSwitcherPanel.h"
#include "meta/upgrades/ConquerorSkillWindow.h"
#include "meta/upgrades/HeroUpgradeWindow.h"
#include "meta/upgrades/MasterUpgradeWindow.h"
#include "meta/upgrades/MasteryLevels.h"
#include "meta/upgrades/MasteryPage.h"
#include "meta/upgrades/SigilWindow.h"
#include "meta/upgrades/TrapMastery.h"
#include "profile/Belongings.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/tooltips/ItemSlot.h"

#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UITabs.h"

#include <gtest/gtest.h>

using Names = std::vector<std::string>;

// The window of upgrades, of a player who owns something.
class UpgradePages : public testing::Test
{
protected:
    UpgradePages() { SamplePlayer::OpenCampaign(); }
    ~UpgradePages() override { UserProfile::InitForTitle(); }

    static UserProfile& Player() { return *UserProfile::Instance(); }
    static Names& Equipped() { return Player().Belongings().EquippedSigils; }
    static void SetSockets(int count)
    {
        // Only the additional points can be set, so the difference is added: to get from 5 points
        // to 3, that is -2.
        Player().Upgrade.AdditionalSigilPoints += count - Player().Upgrade.SigilPoints();
    }

    // The same window serves a whole test, so a second Open switches pages instead of starting
    // afresh. A visible window isn't shown again, since showing it anew would clear IsDirty.
    template <class T> T& Open()
    {
        if (!Window)
            Window = Spawn<MasterUpgradeWindow>("MasterUpgradeWindow", TheWorld.Screen());
        T& page = *Window->Find<T>();
        Window->Open(page);
        if (!Window->IsWindowVisible())
            Window->ShowWithoutTransition();
        return page;
    }
    static UILayoutGroup& Group(const SigilWindow& page, std::string_view name)
    {
        return *page.GetObject().FindChild(name)->GetComponent<UILayoutGroup>();
    }
    // Each click opens the sigil page first. Slots know the face of an item and not the sigil, so
    // the names of the faces are compared, and slots without a face are passed over.
    void ClickSigil(const std::string& sigil)
    {
        auto& sigils = Group(Open<SigilWindow>(), "Inventory");
        for (int i = 0; i < sigils.RowCount(); ++i)
            if (auto& slot = sigils.Row<ItemSlot>(i);
                slot.Face() && slot.Face().Name == ItemFace::OfSigil(sigil).Name)
                return slot.Click();
        // FAIL leaves only this helper; the calling test goes on.
        FAIL() << sigil << " isn't there";
    }

    World TheWorld;
    Ref<MasterUpgradeWindow> Window;
};

TEST_F(UpgradePages, SigilsTakeTheirSocketsOrStayOut)
{
    // The rows build on one another. Mort takes 2 of 3 sockets, so Reach with its 2 stays out,
    // while Gold with 1 fits. A second click takes Mort out, and then Gold and Reach fill all
    // three.
    SetSockets(3);
    Equipped().clear();
    for (const auto& [sigil, equipped] : {std::pair{"Mort", Names{"Mort"}}, // two sockets
                                          {"Reach", {"Mort"}},              // two more
                                          {"Gold", {"Mort", "Gold"}},
                                          {"Mort", {"Gold"}},
                                          {"Reach", {"Gold", "Reach"}}})
    {
        ClickSigil(sigil);
        EXPECT_EQ(Equipped(), equipped) << sigil;
    }
}

TEST_F(UpgradePages, ShakeTheirHeadAndStandAsBefore)
{
    SetSockets(1);
    Equipped().clear();
    const Transform& cost = Open<SigilWindow>().GetObject().FindChild("Cost")->GetTransform();
    const Vec2 rest = cost.LocalPosition();
    // Each refusal comes 0.04 seconds after the last, while the shaking still goes on. A new shake
    // must keep the old place of rest and not take the spot where it found the object.
    for (int click = 0; click < 3; ++click)
    {
        ClickSigil("Mort"); // takes two sockets
        TheWorld.Frame(0.02);
        TheWorld.Frame(0.02);
    }
    EXPECT_NE(cost.LocalPosition(), rest);
    for (int frame = 0; frame < 50; ++frame)
        TheWorld.Frame(0.02);
    EXPECT_EQ(cost.LocalPosition(), rest);
}

TEST_F(UpgradePages, SocketsFollowTheirCountAndStoredSigilsThatNoLongerFitStayOut)
{
    SetSockets(7);
    // Opening the page drops the unknown name and the second Gold.
    Equipped() = {"Gold", "Nonsense", "Surge", "Gold", "Mort", "Candle"};
    auto& page = Open<SigilWindow>();
    EXPECT_EQ(Equipped(), (Names{"Gold", "Surge", "Mort", "Candle"}));
    EXPECT_EQ(Group(page, "Row/Sockets").RowCount(), 7);

    // Gold takes 1 socket and Surge needs more than the 2 left, but Mort behind it still fits. So
    // the list is gone through further instead of being cut at the first sigil that is too large.
    SetSockets(3);
    page.Show();
    EXPECT_EQ(Equipped(), (Names{"Gold", "Mort"}));
    EXPECT_EQ(Group(page, "Row/Sockets").RowCount(), 3);
}

TEST_F(UpgradePages, CloseWithAButtonInTheSamePlace)
{
    const Vec2 place = Open<MasteryPage>().GetObject().FindChild("Done")->GetTransform().Position();
    for (UpgradePage* page : {static_cast<UpgradePage*>(&Open<SigilWindow>()),
                              static_cast<UpgradePage*>(&Open<ConquerorSkillWindow>()),
                              static_cast<UpgradePage*>(&Open<AnimaTrackWindow>())})
        EXPECT_EQ(page->GetObject().FindChild("Done")->GetTransform().Position(), place)
            << page->GetObject().Name();
}

TEST_F(UpgradePages, ARunHasItsOwnSigilsAndConqueror)
{
    // This is a copy, since Equipped() leads to the run's sigils while one is on and back to these
    // once IsOn is false.
    const Names campaign = Equipped();
    SamplePlayer::OpenRun();
    ClickSigil("Ember");
    EXPECT_EQ(Equipped(), Names{"Ember"});
    EXPECT_EQ(Group(Open<SigilWindow>(), "Row/Sockets").RowCount(), 10);
    Player().Stage.Run.IsOn = false;
    EXPECT_EQ(Equipped(), campaign);
}

TEST_F(UpgradePages, ConquerorsSpendAsFarAsPointsAndLimitReach)
{
    auto& page = Open<ConquerorSkillWindow>();
    const int points = Player().ConquerorPoints();
    ASSERT_GT(points, 25);
    // A skill that was never learnt has no entry, which counts as level 0.
    const auto level = [](const char* skill) {
        const int* found = Player().Upgrade.ConquerorSkills().Find(skill);
        return found ? *found : 0;
    };
    // A level costs one point. Vigour stops at its limit and then gives 5 levels back, so 5 points
    // stay in it and Might takes the rest.
    page.AddSkillLevel("Vigour", 1000); // it ends at 10
    EXPECT_EQ(level("Vigour"), 10);
    page.AddSkillLevel("Vigour", -5);
    page.AddSkillLevel("Might", 1000); // it never ends
    EXPECT_EQ(level("Might"), points - 5);
    page.AddSkillLevel("Stores", 1);
    EXPECT_EQ(level("Stores"), 0) << "nothing is left for it";
    page.Reset();
    EXPECT_EQ(Player().ConquerorPoints(), points);
}

// A battle that waits begins anew with other sigils, whatever page is seen when one goes back.
TEST_F(UpgradePages, AreDirtyUntilTheWindowOpensAgain)
{
    Open<SigilWindow>();
    EXPECT_FALSE(Window->IsDirty());
    ClickSigil("Gold");
    // Turning to another page keeps the mark; hiding the window and opening it again clears it.
    Open<MasteryPage>();
    EXPECT_TRUE(Window->IsDirty());
    Window->HideWindowWithoutTransition();
    Open<MasteryPage>();
    EXPECT_FALSE(Window->IsDirty());
}

TEST_F(UpgradePages, OpenWithSigilsOnlyForThoseWhoHaveSome)
{
    // This player owns no sigils, so asking for their page leads to the mastery page. Open still
    // returns the page asked for, hence the look at Window->Page().
    UserProfile::InitForTitle();
    Open<SigilWindow>();
    EXPECT_TRUE(dynamic_cast<MasteryPage*>(Window->Page()));
    EXPECT_FALSE(Window->Find<ConquerorSkillWindow>()->IsOffered());
}

TEST_F(UpgradePages, TellOnTheirTabsWhatWaitsThere)
{
    Player().Belongings().Gems = 7;
    Player().Belongings().ShopGold = 500;
    Player().Game.SelectedAnimaTrack = AnimaTrackType::Apprentice;
    Player().Campaign.TileInfos.emplace_back().Building = WorldMapBuildingType::AnimaLab;
    const auto mark = [this](int tab, const char* name) -> const Object& {
        return *Window->GetObject().GetInChildren<UITabs>()->Tab(tab).GetObject().FindChild(name);
    };
    // The familiar is shown last, yet tab 0 must go on counting the 7 gems and not turn to the 500
    // fragments.
    Open<MasteryPage>().OnClickHeroUpgradeButton(HeroSkillOwnerType::Familiar);
    EXPECT_TRUE(mark(3, "New").IsActive()) << "he has never chosen what the Anima Engine pays";
    Open<AnimaTrackWindow>();
    EXPECT_EQ(mark(0, "Waiting/Text").GetComponent<TextMesh>()->Text(), "7")
        << "gems, though he has looked at his familiar";
    // Having been on the anima page is enough to clear its mark; no track has to be chosen there.
    Open<SigilWindow>();
    EXPECT_FALSE(mark(3, "New").IsActive()) << "he has seen it";
}

// ------------------------------------------------------------------------------ heroes and presets

TEST_F(UpgradePages, APresetBringsBackBeltCharmsTraitsAndSigils)
{
    auto& page = Open<MasteryPage>();
    auto& presets = *page.GetObject().GetInChildren<BuildSwitcherPanel>(Object::Whose::All);
    UserUpgradeProfile& upgrade = Player().Upgrade;
    const Names sigils = Equipped();
    const std::vector<TrapType> deck = Player().Belongings().Deck;
    const int gems = Player().Belongings().Gems, level = upgrade.GetRealUpgradeLevel(TrapType::Axe);
    upgrade.SetSelectedTrait(TrapType::Axe, 0, 2);
    upgrade.SetActiveCharm(TrapType::Dart, 0);
    // Here -1 stands for no charm. Spike is saved bare and given a charm afterwards, so loading
    // has to take charms off as well as put them on.
    upgrade.SetActiveCharm(TrapType::Spike, -1);

    page.OnClickBuildButton();
    presets.OnClickSave();
    Equipped() = {"Mort"};
    Player().Stage.SetDeck({TrapType::Tar});
    upgrade.SetSelectedTrait(TrapType::Axe, 0, 1);
    upgrade.SetActiveCharm(TrapType::Dart, -1);
    upgrade.SetActiveCharm(TrapType::Spike, 0);
    // These changes go to the profile and not through the window, so it isn't dirty until the
    // preset is loaded.
    upgrade.ResetUpgradeLevel();
    EXPECT_FALSE(Window->IsDirty());
    presets.OnClickLoad();

    EXPECT_EQ(Equipped(), sigils);
    EXPECT_EQ(Player().Belongings().Deck, deck);
    EXPECT_EQ(upgrade.GetRealUpgradeLevel(TrapType::Axe), level);
    EXPECT_EQ(upgrade.GetSelectedTrait(TrapType::Axe, 0), 2);
    EXPECT_EQ(upgrade.GetActiveCharm(TrapType::Dart), 0);
    EXPECT_EQ(upgrade.GetActiveCharm(TrapType::Spike), -1);
    EXPECT_EQ(Player().Belongings().Gems, gems);
    EXPECT_TRUE(Window->IsDirty()) << "a battle that waits begins anew";
}

TEST_F(UpgradePages, HeroesLearnForFragmentsOneSkillAfterTheOther)
{
    auto& page = Open<MasteryPage>();
    page.OnClickHeroUpgradeButton(HeroSkillOwnerType::Heroic_Necromancer);
    EXPECT_EQ(page.Purse().Amount, Player().Belongings().ShopGold);
    auto& heroes = *page.GetObject().GetInChildren<HeroUpgradeWindow>();
    const auto learn = [&](const char* skill) {
        return heroes.TryLearn(std::string("Heroic_Necromancer_") + skill);
    };
    // The sum is exact: 245 for four levels of VenomBolt, then 30 and 60 for the other two skills.
    // MassReanimation is refused while the purse is full, so not for its price.
    Player().Belongings().ShopGold = 30 + 45 + 70 + 100 + 30 + 60;
    EXPECT_FALSE(learn("MassReanimation")) << "nobody has taught him to begin with";
    for (int i = 0; i < 4; ++i)
        EXPECT_TRUE(learn("VenomBolt"));
    // Four levels are learnt so far; EmpoweredSkeletons makes the fifth.
    EXPECT_FALSE(learn("UnholyPresence")) << "it takes five levels";
    EXPECT_TRUE(learn("EmpoweredSkeletons"));
    EXPECT_TRUE(learn("UnholyPresence"));
    EXPECT_EQ(Player().Belongings().ShopGold, 0);
    EXPECT_FALSE(learn("VenomBolt"));
    EXPECT_TRUE(Window->IsDirty());
}

TEST_F(UpgradePages, ABattleThatWaitsTakesAnotherTrackAtOnce)
{
    BattleFixture battle(std::vector<std::string>{"A00000009"});
    GameManager& manager = battle.Rule();
    auto& page = Open<AnimaTrackWindow>();
    // Before StartBattle a choice reaches the battle at once. Afterwards the battle keeps Greed,
    // and Elite is only stored in the profile.
    page.Choose(AnimaTrackType::Greed);
    EXPECT_EQ(manager.KillStreak().Track(), DataManager::GetKillStreakData(AnimaTrackType::Greed));
    manager.StartBattle();
    page.Choose(AnimaTrackType::Elite);
    EXPECT_EQ(manager.KillStreak().Track(), DataManager::GetKillStreakData(AnimaTrackType::Greed));
    EXPECT_EQ(Player().Game.SelectedAnimaTrack, AnimaTrackType::Elite);
}

TEST_F(UpgradePages, ARunHasNeitherPresetsNorTracks)
{
    SamplePlayer::OpenRun();
    auto& page = Open<MasteryPage>();
    EXPECT_FALSE(Window->Find<AnimaTrackWindow>()->IsOffered());
    EXPECT_FALSE(page.GetObject().FindChild("Presets")->IsActive());
    page.OnClickHeroSelectTile(); // only the familiar is there
    EXPECT_TRUE(page.GetObject().FindChild("Heroes")->IsActive());
}

TEST_F(UpgradePages, AHeroLearnsByTheSecondClickAndForgetsForWhatItCost)
{
    Player().Belongings().HeroSkillLevels.Clear();
    Player().Belongings().ShopGold = 500;
    auto& page = Open<MasteryPage>();
    page.OnClickHeroUpgradeButton(HeroSkillOwnerType::Heroic_Necromancer);
    auto& heroes = *page.GetObject().GetInChildren<HeroUpgradeWindow>();
    // A click on another skill only chooses it, and a click on the chosen one pays. Hence 0, 1, 0
    // costs nothing and the next 0 buys.
    const auto click = [&](int skill) {
        heroes.GetObject().GetInChildren<UILayoutGroup>()->Row<UISlot>(skill).Click();
    };
    click(0);
    click(1);
    click(0);
    EXPECT_EQ(Player().Belongings().ShopGold, 500) << "each was only chosen";
    click(0);
    EXPECT_LT(Player().Belongings().ShopGold, 500);
    EXPECT_EQ(Player().Belongings().HeroSkillLevels.Size(), 1u);

    // One level of the skill is saved here. The first RestoreLevels gives the extra level back,
    // and the second, after ResetUpgrades has returned the full 500 fragments, pays for the saved
    // level again.
    MasteryLevels before;
    before.SaveLevels();
    click(0);
    ASSERT_EQ(before.Changes().size(), 1u);
    before.RestoreLevels();
    EXPECT_TRUE(before.Changes().empty());
    TrapMastery::ResetUpgrades();
    EXPECT_EQ(Player().Belongings().ShopGold, 500);
    EXPECT_EQ(Player().Belongings().HeroSkillLevels.Size(), 0u);
    before.RestoreLevels();
    EXPECT_TRUE(before.Changes().empty()) << "he learns again what he has given back";
    EXPECT_LT(Player().Belongings().ShopGold, 500);

    Window->HideWindowWithoutTransition();
    Open<MasteryPage>().OnClickHeroUpgradeButton(HeroSkillOwnerType::Heroic_Necromancer);
    const TextMesh& level = *heroes.GetObject().FindChild("SkillLevel")->GetComponent<TextMesh>();
    const std::string learnt = level.Text();
    // Reset only asks. Nothing is given back until the left button of the message box is clicked.
    page.Reset();
    EXPECT_FALSE(Window->IsDirty());
    MessageBox::CurrentMessageBox()->OnClickLeftButton();
    EXPECT_TRUE(Window->IsDirty()) << "he may not fight with what he has given back";
    EXPECT_NE(level.Text(), learnt);
}

TEST_F(UpgradePages, ARightClickGivesBackLevelsOfWhatIsShownAlone)
{
    auto& page = Open<MasteryPage>();
    const TrapType trap = page.CurrentTrapType();
    Player().Upgrade.SetUpgradeLevel(trap, 3);
    const auto level = [&] { return Player().Upgrade.GetRealUpgradeLevel(trap); };
    page.OnClickHeroUpgradeButton(HeroSkillOwnerType::Familiar);
    // The familiar is shown, so the first right click only brings the trap back into view; the
    // second takes a level, from 3 to 2.
    page.OnRightClickTrapButton(trap); // now it is shown
    EXPECT_EQ(level(), 3);
    page.OnRightClickTrapButton(trap);
    EXPECT_EQ(level(), 2);
}

TEST_F(UpgradePages, ASkillTellsEachNumberThatGrows)
{
    Player().Belongings().HeroSkillLevels["Heroic_Fisherman_TrophyHunter"] = 1;
    auto& page = Open<MasteryPage>();
    page.OnClickHeroUpgradeButton(HeroSkillOwnerType::Heroic_Fisherman);
    const Object& panel = page.GetObject().GetInChildren<HeroUpgradeWindow>()->GetObject();
    panel.GetInChildren<UILayoutGroup>()->Row<UISlot>(4).Click();
    const std::string& text = panel.FindChild("SkillText")->GetComponent<TextMesh>()->Text();
    // The figure before the arrow is the one of now, and the one behind the markup comes with the
    // next level: 1 grows to 2, and 50 to 60.
    EXPECT_NE(text.find("1 › ^C9FE56EFF2"), text.npos) << text;
    EXPECT_NE(text.find("50 › ^C9FE56EFF60"), text.npos) << text;
}

TEST_F(UpgradePages, MasteryShowsAFilmOrHidesItsScreen)
{
    auto& page = Open<MasteryPage>();
    const Object& screen = *page.GetObject().FindChild("Detail/Screen");
    const OwnFilms films;
    // Push alone is given a film here. Spike comes second, so the screen has to be hidden again
    // and not merely stay off.
    films.Add("Preview_Push");
    page.OnClickTrapButton(TrapType::Push);
    EXPECT_TRUE(screen.IsSelfActive());
    page.OnClickTrapButton(TrapType::Spike);
    EXPECT_FALSE(screen.IsSelfActive());
}
