/*
 * Spoils a saved slot and plays the ways back to a sound one: from its backup, from a copy in the
 * cloud, or by a new game in its place. DamagedSlot leaves a good backup beside a save file that
 * is no game; the tests then click through the title and the DataRecover scene and look at the
 * file itself with SlotRecovery::CheckFile. Cloud stands in for the online store, which is shared
 * by the whole process, so each test that sets it puts a plain CloudStore back. The last test uses
 * it without any damage, to see what the export window answers.
 */
#include "PlayedGame.h"

#include "engine/scene/World.h"
#include "engine/storage/SaveFile.h"
#include "engine/text/TextMesh.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/slots/CloudManager.h"
#include "profile/slots/SlotRecovery.h"
#include "scenes/gallery/GalleryShowcase.h"

#include <map>

namespace
{
constexpr int Slot = 2;

struct DamagedSlot : PlayedGame
{
    DamagedSlot()
    {
        // PlayedGame has just set slot 0 as the recent one; this has to come after it, so that the
        // title offers the damaged slot.
        UserProfile::SetRecentSlotIndex(Slot);
        UserProfile slot(Slot);
        // An amount by which the restored game is known again: a fresh one has 0, the cloud's copy
        // 777.
        slot.Game.SetEXP(18420);
        slot.Save();
        slot.MakeBackup();
        // Whatever is still to be written must be on disk before the file is spoilt, or the sound
        // game could land on top of the damage.
        SaveFile::Flush();
        Files::Write(UserProfile::GetSavePath(Slot), "no game at all");
    }

    void UseBackup()
    {
        // Expects that the caller has already set off for DataRecover, and returns once the title
        // is back.
        Play("wait for scene DataRecover\n"
             "wait 1\n"
             "click Backup/Use\n"
             "wait for scene Title\n");
    }
};
} // namespace

TEST_F(DamagedSlot, ComesBackFromItsBackup)
{
    // A log of runs beside the backup, which has to come back together with the game.
    Files::Write(RoguelikeRunLog::PathBeside(UserProfile::GetBackUpSavePath(Slot)), "{}\n");
    Play("go to Title\n"
         "click Menu/Restore\n");
    UseBackup();
    Play("wait for Menu/Continue\n");
    const auto restored = SlotRecovery::CheckFile(UserProfile::GetSavePath(Slot));
    ASSERT_TRUE(restored);
    EXPECT_EQ(restored->EXP(), 18420);
    EXPECT_TRUE(RoguelikeRunLog::Text(UserStageProfile::GetRunLogPath(Slot))) << "with its runs";
}

// Some of it the title finds out, the rest whoever opens the slot.
TEST_F(DamagedSlot, ComesBackWhateverIsDamaged)
{
    // One kind of damage for each part: no text at all, a JSON null, an object that breaks off,
    // and an array where an object belongs.
    const std::pair<const char*, const char*> Damages[] = {{"gameProfile", ""},
                                                           {"stageProfile", "null"},
                                                           {"upgradeProfile", "{\"Upgrade"},
                                                           {"worldProfile", "[]"}};
    const SaveFile backup(UserProfile::GetBackUpSavePath(Slot));
    for (const auto& [part, damage] : Damages)
    {
        SCOPED_TRACE(part);
        SaveFile file(UserProfile::GetSavePath(Slot));
        // Starts each round from the sound backup, so that just one part is damaged at a time.
        backup.CopyTo(file);
        file.Write({{part, damage}});
        SaveFile::Flush();
        Play("go to Title\n"
             "wait 1\n"
             "click 107 224\n"); // "Continue", or "Restore" in its place
        UseBackup();
        Play("wait for Menu/Continue\n");
        const auto restored = SlotRecovery::CheckFile(UserProfile::GetSavePath(Slot));
        ASSERT_TRUE(restored);
        EXPECT_EQ(restored->EXP(), 18420);
    }
}

TEST_F(DamagedSlot, LeadsToTheRecoveryFromABattleAsWell)
{
    // No title comes first here, so it is the battle scene that has to notice the damage and lead
    // on to DataRecover.
    Play("go to GamePlay\n");
    UseBackup();
    EXPECT_TRUE(SlotRecovery::CheckFile(UserProfile::GetSavePath(Slot)));
}

TEST_F(DamagedSlot, StaysAsItIsWithoutABackup)
{
    Files::Delete(UserProfile::GetBackUpSavePath(Slot));
    Play("go to Title\n"
         "click Menu/Restore\n"
         "wait for scene DataRecover\n"
         "wait 1\n"
         "click Backup/Use\n"
         "wait 1\n");
    // With no backup to use, the click must not leave the scene, and Escape has to lead back to a
    // title that still offers the recovery.
    EXPECT_EQ(World().SceneName(), "DataRecover");
    Play("press Escape\n"
         "wait for scene Title\n"
         "wait for Menu/Restore\n");
    EXPECT_EQ(Files::Read(UserProfile::GetSavePath(Slot)), "no game at all");
}

TEST_F(DamagedSlot, MakesRoomForANewGame)
{
    // Without a backup the new game cannot be mistaken for a restored one.
    Files::Delete(UserProfile::GetBackUpSavePath(Slot));
    Play("go to Title\n"
         "click Menu/Restore\n"
         "wait for scene DataRecover\n"
         "wait 1\n"
         "click StartAnew\n"
         "wait 0.7\n"
         "click 250 152\n"
         "wait 0.7\n"
         "click 250 152\n"
         "wait for scene GamePlay\n");
    // Play returns as soon as the scene is there, so the end of a frame is run by hand and the
    // writing waited for before the file is checked.
    UserProfile::EndFrame();
    SaveFile::Flush();
    const auto fresh = SlotRecovery::CheckFile(UserProfile::GetSavePath(Slot));
    ASSERT_TRUE(fresh);
    EXPECT_EQ(fresh->EXP(), 0);
}

namespace
{
// Keeps its texts in memory. While IsFull is set, Set refuses by returning false and leaves an
// earlier text under the key as it was.
struct Cloud : CloudStore
{
    std::map<std::string, std::string> Texts;
    bool IsFull = false;

    bool IsAvailable() const override { return true; }
    bool Has(const std::string& key) const override { return Texts.contains(key); }
    std::string Get(const std::string& key) const override { return Has(key) ? Texts.at(key) : ""; }
    bool Set(const std::string& key, const std::string& text) override
    {
        if (!IsFull)
            Texts[key] = text;
        return !IsFull;
    }
};
} // namespace

TEST_F(DamagedSlot, TakesOverACopyFromTheCloud)
{
    CloudStore::Use(std::make_unique<Cloud>());
    CloudManager::Init();
    UserProfile::MakeEmpty(Slot);
    // Differs from the 18420 of the backup, so the check at the end tells which of the two was
    // taken.
    UserProfile::Instance()->Game.SetEXP(777);
    CloudManager::Export(CloudManager::SaveSlotType::SlotManual, Slot, false);
    // Closed before the file is spoilt again, so that the open profile cannot save over the
    // damage.
    UserProfile::Close();
    Files::Write(UserProfile::GetSavePath(Slot), "no game at all");
    Play("go to Title\n"
         "click Slots/Cloud\n"
         "wait 0.7\n"
         "click CloudImportWindow/Contents/Own/Use\n"
         "wait 0.7\n"
         "click Left\n"
         "wait for scene CloudImporter\n"
         "wait for scene Title\n"
         "wait for Menu/Continue\n");
    SaveFile::Flush();
    const auto taken = SlotRecovery::CheckFile(UserProfile::GetSavePath(Slot));
    ASSERT_TRUE(taken);
    EXPECT_EQ(taken->EXP(), 777);
    // The store outlives the test; without this the next one would find the copy made here.
    CloudStore::Use(std::make_unique<CloudStore>());
}

// The title reads only how far a game has come, and takes this one for sound.
TEST_F(DamagedSlot, IsFoundOutWhenItIsOpened)
{
    // A sound copy first, then one bad part: the title still offers Continue, and only opening the
    // slot leads to DataRecover.
    SaveFile(UserProfile::GetBackUpSavePath(Slot)).CopyTo(SaveFile(UserProfile::GetSavePath(Slot)));
    SaveFile(UserProfile::GetSavePath(Slot)).Write({{"worldProfile", "null"}});
    SaveFile::Flush();
    Play("go to Title\n"
         "click Menu/Continue\n"
         "wait for scene DataRecover\n"
         "wait 1\n"
         "press Escape\n"
         "wait for scene Title\n"
         "wait 1\n");

    // A new campaign writes over it, after two questions.
    Play("click Menu/NewGame\n"
         "wait 0.7\n"
         "click Contents/Campaign/Use\n"
         "wait 0.7\n"
         "click 250 152\n"
         "wait 0.7\n"
         "click 250 152\n"
         "wait for scene GamePlay\n");
    // The new campaign has to go into the damaged slot itself, not into another one.
    EXPECT_EQ(UserProfile::Instance()->SlotIndex(), Slot);
    UserProfile::EndFrame();
    SaveFile::Flush();
    EXPECT_TRUE(SlotRecovery::CheckFile(UserProfile::GetSavePath(Slot)));
}

TEST_F(PlayedGame, PutsACopyIntoTheCloudAndTellsWhenItIsRefused)
{
    auto store = std::make_unique<Cloud>();
    // The store is handed over in the next line, but stays at its address, so this reference holds
    // until another store is put in its place at the end.
    Cloud& cloud = *store;
    CloudStore::Use(std::move(store));
    UserProfile::Init();
    GalleryShowcase::ShownTemplate = "CloudSaveWindow";
    Play("go to GalleryShowcase\n");
    // Exports once, reads the message box and closes it again, so that the same window can be
    // asked a second time.
    const auto answer = [this] {
        Play("wait 0.5\n"
             "click Contents/Export\n"
             "wait 0.7\n");
        const std::string text = World().Find("Box/Message")->GetComponent<TextMesh>()->Text();
        Play("click Box/Center\n"
             "wait 0.7\n");
        return text;
    };
    cloud.IsFull = true;
    EXPECT_EQ(answer(), "@UI_CloudSave_NotAvailable");
    cloud.IsFull = false;
    EXPECT_EQ(answer(), "@UI_CloudSave_Success");
    // Slot 0 is the one that PlayedGame sets as the recent slot.
    EXPECT_TRUE(CloudManager::LoadSaveData(CloudManager::SaveSlotType::SlotManual, 0));
    CloudStore::Use(std::make_unique<CloudStore>());
}
