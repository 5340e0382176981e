#include "engine/input/Input.h"
#include "engine/program/Program.h"
#include "engine/program/Script.h"
#include "engine/storage/Files.h"
#include "engine/storage/SaveFile.h"
#include "engine/ui/UIPointer.h"
#include "profile/CloudManager.h"
#include "profile/SlotRecovery.h"
#include "profile/UserProfile.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <map>
#include <unistd.h>

namespace
{
constexpr int Slot = 2;

struct DamagedSlot : testing::Test
{
    DamagedSlot()
        : TheProgram([] {
              Options options;
              options.HasWindow = false;
              options.IsSilent = true;
              options.Width = 640;
              options.Height = 360;
              options.Saves = (std::filesystem::temp_directory_path() /
                               ("damaged-slot-" + std::to_string(getpid())))
                                  .string();
              return options;
          }())
    {
        World().Drawing = {};
        UserProfile::SetRecentSlotIndex(Slot);
        UserProfile slot(Slot);
        slot.Game.SetEXP(18420);
        slot.Save(SavedParts::All);
        slot.MakeBackup();
        SaveFile::Flush();
        Files::Write(UserProfile::GetSavePath(Slot), "no game at all");
    }
    ~DamagedSlot() override
    {
        UserProfile::InitForTitle();
        UserProfile::SetRecentSlotIndex(0);
        Files::Delete(UserProfile::GetSavePath(Slot));
        Files::Delete(UserProfile::GetBackUpSavePath(Slot));
        Input::Reset();
    }

    void Play(const std::string& text)
    {
        Script script("play", text);
        while (script.Step(World(), Options::FixedFrame))
        {
            Input::BeginFrame();
            UIPointer::Update(World());
            World().Frame(Options::FixedFrame);
        }
    }
    ::World& World() { return TheProgram.GetWorld(); }

    Program TheProgram;
};
} // namespace

TEST_F(DamagedSlot, ComesBackFromItsBackup)
{
    Play("go to Title\n"
         "click Menu/Restore\n"
         "wait for scene DataRecover\n"
         "wait 1\n"
         "click Backup/Use\n"
         "wait for scene Title\n"
         "wait for Menu/Continue\n");
    const auto restored = SlotRecovery::CheckFile(UserProfile::GetSavePath(Slot));
    ASSERT_TRUE(restored);
    EXPECT_EQ(restored->EXP(), 18420);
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
    EXPECT_EQ(World().SceneName(), "DataRecover");
    Play("press Escape\n"
         "wait for scene Title\n"
         "wait for Menu/Restore\n");
    EXPECT_EQ(Files::Read(UserProfile::GetSavePath(Slot)), "no game at all");
}

TEST_F(DamagedSlot, MakesRoomForANewGame)
{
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
    UserProfile::EndFrame();
    SaveFile::Flush();
    const auto fresh = SlotRecovery::CheckFile(UserProfile::GetSavePath(Slot));
    ASSERT_TRUE(fresh);
    EXPECT_EQ(fresh->EXP(), 0);
}

namespace
{
struct Cloud : CloudStore
{
    std::map<std::string, std::string> Texts;

    bool IsAvailable() const override { return true; }
    bool Has(const std::string& key) const override { return Texts.contains(key); }
    std::string Get(const std::string& key) const override { return Has(key) ? Texts.at(key) : ""; }
    void Set(const std::string& key, const std::string& text) override { Texts[key] = text; }
};
} // namespace

TEST_F(DamagedSlot, TakesOverACopyFromTheCloud)
{
    CloudStore::Use(std::make_unique<Cloud>());
    CloudManager::Init();
    UserProfile::Init();
    UserProfile::Instance()->Game.SetEXP(777);
    CloudManager::Export(CloudManager::SaveSlotType::SlotManual, Slot, false);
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
    CloudStore::Use(std::make_unique<CloudStore>());
}

// The title reads only how far a game has come, and takes this one for sound.
TEST_F(DamagedSlot, IsFoundOutWhenItIsOpened)
{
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

    // A new game writes over it, after two questions.
    Play("click Menu/NewGame\n"
         "wait 0.7\n"
         "click 250 152\n"
         "wait 0.7\n"
         "click 250 152\n"
         "wait for scene GamePlay\n");
    EXPECT_EQ(UserProfile::Instance()->SlotIndex(), Slot);
    UserProfile::EndFrame();
    SaveFile::Flush();
    EXPECT_TRUE(SlotRecovery::CheckFile(UserProfile::GetSavePath(Slot)));
}
