/*
 * Plays an ascension through the real menus, first broken off and then confirmed, and checks what
 * is lost, what stays and what can be brought back. The player is written to disk before the game
 * is played, and scripts of clicks and waits lead through the windows. The outcome is read in
 * three places: in the save while the loading door shuts, in the profile once it has opened, and
 * in the backup, which is imported into another slot.
 */
#include "title/PlayedGame.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "engine/storage/SaveFile.h"
#include "engine/ui/UIProgressBar.h"
#include "meta/ascension/AscensionMenu.h"
#include "meta/ascension/AscensionUpgradeWindow.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/slots/SlotRecovery.h"
#include "profile/world/CampaignRoad.h"
#include "profile/world/WorldMapSession.h"
#include "ui/framework/input/ControllerManager.h"

namespace
{
// Somebody who has won the last stage, and more.
struct Ascending : PlayedGame
{
    // Works on a profile of its own for slot 0 and reaches the played game only through the save,
    // so everything must be set before Save.
    Ascending()
    {
        DataManager::Init();
        UserProfile player(0);
        UserGameProfile& game = player.Game;
        // All tutorials count as done, so that none gets between the script and its clicks.
        game.TutorialProgress = static_cast<int>(TutorialType::Count);
        for (int i = 0; i < static_cast<int>(StandaloneTutorialType::Count); ++i)
            game.SetStandaloneTutorialState(static_cast<StandaloneTutorialType>(i));
        game.SetStageClearInfo(GameConstants::Stage_Last, {.Gem = 3, .EXP = 1000});
        game.SetEXP(DataManager::CalcLevelRequiredEXP(GameConstants::MaxLevel, 12));
        game.NoteEXPTold();
        game.DailyBonusCurrentDay = 5;
        player.Upgrade.UnlockSigil("Gold");
        player.Upgrade.UnlockCharm(TrapType::Spike, 0);
        player.Save();
        // Waits until the save is really on disk, since the game is to start from it.
        SaveFile::Flush();
    }
    static UserGameProfile& Game() { return UserProfile::Instance()->Game; }
};
} // namespace

TEST_F(Ascending, BeginsTheWorldAnewAndLeavesACopyThatOpens)
{
    Play("go to WorldMap\n");
    HearAll();
    // Noted beforehand, because the ascension resets the experience and must carry exactly this
    // surplus over.
    const std::int64_t gained = Game().OverGainEXP();
    ASSERT_TRUE(Game().IsAscensionAvailable());
    Play("click MenuBar/Right/Buttons/Ascension\n"
         "wait 0.6\n"
         "click AscensionMenu/Contents/Action\n"
         "wait 0.6\n"
         "click Box/Left\n" // yes
         "wait 2\n");
    // He thinks better of it, and comes back to where he was.
    Play("click AscensionUpgradeWindow/Contents/Back\n"
         "wait 1.2\n");
    Object* menu = World().Find("AscensionMenu");
    ASSERT_TRUE(menu);
    const auto& conqueror =
        *menu->FindChild("Contents/Card/Lasting/AfterBar")->GetComponent<UIProgressBar>();
    EXPECT_EQ(conqueror.Value(), 0) << "he has just reached a level";
    EXPECT_EQ(Game().AscensionCount, 0);
    // The same way once more, which also shows that breaking off has left the menu usable. This
    // time a trap is chosen before confirming.
    Play("click AscensionMenu/Contents/Action\n"
         "wait 0.6\n"
         "click Box/Left\n"
         "wait 2\n"
         "click Items/Trap2\n" // spikes
         "wait 0.3\n"
         "click Flyout/Choose\n"
         "wait 0.3\n");
    EXPECT_EQ(Game().SpentAscensionUpgradePoint(), 0) << "nothing counts before it is confirmed";
    Play("click AscensionUpgradeWindow/Contents/Confirm\n"
         "wait 0.6\n"
         "click Box/Left\n"
         "wait for LoadingDoor\n");
    // Read from the file and not from memory: the ascension and the chosen upgrade must be saved
    // before the new world has loaded.
    const auto saved = SlotRecovery::CheckFile(UserProfile::GetSavePath(0)); // as the door shuts
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved->AscensionCount, 1);
    EXPECT_EQ(saved->GetAscensionUpgradeLevel(TrapType::Spike), 1);
    Play("wait until gone LoadingDoor\n");
    HearAll();

    // Stages and level start over, while the surplus, the upgrade, the day of the bonus and the
    // unlocked sigil and charm remain.
    EXPECT_EQ(Game().AscensionCount, 1);
    EXPECT_FALSE(Game().IsStageCleared(GameConstants::Stage_Last));
    EXPECT_EQ(Game().Level(), 1);
    EXPECT_EQ(Game().AscensionAccEXP, gained);
    EXPECT_EQ(Game().GetAscensionUpgradeLevel(TrapType::Spike), 1);
    EXPECT_EQ(Game().DailyBonusCurrentDay, 5);
    const UserProfile& player = *UserProfile::Instance();
    EXPECT_EQ(CampaignRoad::NextStage(player)->UniqueID, GameConstants::Stage_L1);
    EXPECT_FALSE(std::ranges::any_of(WorldMapSession().Cards(), [](const WorldMapCard& card) {
        return !card->StageUniqueID.empty();
    })) << "the way opens anew, stage by stage";
    EXPECT_TRUE(player.Upgrade.IsSigilUnlocked("Gold"));
    EXPECT_TRUE(player.Upgrade.IsCharmUnlocked(TrapType::Spike, 0));

    SaveFile::Flush();
    const SaveFile copy(UserProfile::GetBackUpSavePath(0));
    // Imported into slot 1, so the ascended player in slot 0 is left alone. The copy must show him
    // as he was before: last stage won, no ascension yet.
    UserProfile before(1);
    ASSERT_TRUE(before.Import(copy.ReadAll(), {}));
    EXPECT_TRUE(before.Game.IsStageCleared(GameConstants::Stage_Last));
    EXPECT_EQ(before.Game.AscensionCount, 0);
}
