/*
 * Tests the menu in which the player equips himself before a battle, and what his choices change
 * on the screen and in the profile. The profile, and the selected stage where one is needed, are
 * static and are set before the Interface is built, so that the panels come up with them; the
 * tests that go through several stages or modes build a new battle for each. Which hero takes the
 * field and whether the last setup can be restored is read only after the window has been hidden
 * and some time has passed.
 */
#include "../../engine/video/OwnFilms.h"
#include "InterfaceFixture.h"

#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/video/VideoPlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/battle/panels/loadout/LoadoutPreview.h"

#include <gtest/gtest.h>

TEST(Loadout, ShowsAFilmOrAStillPicture)
{
    UserProfile::InitForTitle();
    // Declared before the battle, it is destroyed after it, so the films outlive the player that
    // shows them.
    const OwnFilms films;
    Interface battle;
    auto& menu = *GameUIManager::Panel<LoadOutMenu>();
    menu.ShowWithoutTransition();
    auto& preview = *menu.GetObject().GetInChildren<LoadoutPreview>(Object::Whose::All);
    const auto& film = *preview.GetObject().FindChild("Screen/Film")->GetComponent<VideoPlayer>();
    const auto& picture = *preview.GetObject().FindChild("Screen/Picture")->GetComponent<Sprite>();
    films.Add("Preview_Push");
    films.Add("Preview_Dart", "no film");
    // The order matters: Push comes again after a still picture, to see that the film returns, and
    // Dart directly after Push, to see that no old film is left over when the new one can't be
    // played.
    for (const auto& [trap, hasFilm] : {std::pair{TrapType::Push, true},
                                        {TrapType::Spike, false},
                                        {TrapType::Push, true},
                                        {TrapType::Dart, false}}) // which turns out to be broken
    {
        preview.Show(trap, false);
        battle.Wait(0.5f);
        EXPECT_EQ(film.GetTexture() != nullptr, hasFilm) << NameOf(trap);
        EXPECT_EQ(picture.GetSprite().IsNonEmpty(), !hasFilm) << NameOf(trap);
    }
}

TEST(Loadout, NamesTheConsumableThatOnlyThisStageOffers)
{
    const ConsumableTrapData& lent = *DataManager::GetConsumableTrapData(ConsumableTrapType::Snare);
    UserProfile::InitForTitle();
    // With nothing unlocked, the name can get into the note only by way of the stage.
    UserProfile::Instance()->Game.UnlockedConsumableTrapTypes.clear();
    for (const std::string& stage : {lent.UnlockCondition->Stage, std::string("OriginDepths")})
    {
        UserProfile::SelectedStageData = *DataManager::GetStageData(stage);
        const Interface battle;
        const auto* note = battle.Hub.GetObject()
                               .FindChild("Panels/LoadoutButton/Button/Note")
                               ->GetComponent<TextMesh>();
        EXPECT_EQ(note->Text().find(TextManager::GetText(lent.Name)) != std::string::npos,
                  stage == lent.UnlockCondition->Stage)
            << note->Text();
    }
    UserProfile::SelectedStageData.reset();
}

// A run has heroes of its own, and the campaign's goes on waiting for it.
TEST(Loadout, LeavesTheCampaignItsHero)
{
    using enum UnitType;
    UserProfile::InitForTitle();
    UserStageProfile& player = UserProfile::Instance()->Stage;
    player.UnlockHero(Heroic_Fisherman);
    // The run comes first and both rounds share one profile, so the second starts from whatever
    // the run has left behind. The run gets its heroes by relics, the campaign by unlocking.
    for (const bool isInRun : {true, false})
    {
        player.Run.IsOn = isInRun;
        if (isInRun)
            for (const char* relic : {"Common_AbyssalHook", "Common_WhisperingSkull"})
                player.Run.AddRelicItem(relic);
        else
            player.UnlockHero(Heroic_Necromancer);
        Interface battle;
        auto& menu = *GameUIManager::Panel<LoadOutMenu>();
        const auto slot = [&](int number) -> UISlot& {
            return *menu.GetObject()
                        .FindChild(Format("Contents/Heroes/Heroes/Hero{0}", number))
                        ->GetComponent<UISlot>();
        };
        menu.ShowWindow();
        battle.Wait(1);
        EXPECT_EQ(slot(2).UpFace().Name(), "slot_legendary") << "the fisherman comes along";
        slot(1).Click();
        EXPECT_EQ(slot(1).UpFace().Name(), "slot_legendary");
        menu.HideWindow();
        battle.Wait(1);
        EXPECT_EQ(battle.Rules.Hero()->GetType(), Heroic_Necromancer);
        // In the run the click on slot 1 changes only the hero of this battle, and HeroUnit keeps
        // the Fisherman; in the campaign the same click is stored.
        EXPECT_EQ(player.HeroUnit, isInRun ? Heroic_Fisherman : Heroic_Necromancer);
    }
    UserProfile::Close();
}

TEST(Loadout, TheLastSetupIsOfferedAsFarAsItsTrapsAreOnTheBelt)
{
    UserProfile::InitForTitle();
    UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
    UserStageProfile& player = UserProfile::Instance()->Stage;
    {
        // The block ends the battle before the profile that it works with is closed.
        Interface battle;
        player.TrapInstallInfos = {{.Type = TrapType::Dart, .Row = 1, .Col = 2}};
        battle.Wait(0.1f);
        const Object& button = *battle.Hub.GetObject().FindChild("RestoreButton/Button");
        EXPECT_TRUE(button.IsActive());
        auto& menu = *GameUIManager::Panel<LoadOutMenu>();
        menu.ShowWindow();
        battle.Wait(1);
        auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
        // Taken off while the menu is open. The one trap of the setup is a Dart, so without it
        // nothing could be restored and the button goes; once it is back on the belt, the button
        // returns without the menu.
        belt.Remove(TrapType::Dart);
        menu.HideWindow();
        battle.Wait(1);
        EXPECT_FALSE(button.IsActive());
        belt.Add(TrapType::Dart);
        battle.Wait(0.1f);
        EXPECT_TRUE(button.IsActive()) << "he has thought better of it";
    }
    UserProfile::SelectedStageData.reset();
    UserProfile::Close(); // with what it holds
}
