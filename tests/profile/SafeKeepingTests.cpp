/*
 * Saves, damages, restores and kills slots on disk to check that a player's progress outlives it.
 * Mark puts one number into five parts of a profile and MarkOf demands that they agree, so a slot
 * pieced together from different saves shows at once. Save hands the texts on to a writer. For the
 * open slot, the one behind UserProfile::Instance(), they first wait for EndFrame, and
 * SaveFile::Flush then brings them to the disk. A test that looks at the file itself has to keep
 * to this order.
 */
#include "../engine/storage/DoomedProcess.h"
#include "../engine/storage/FullDisk.h"
#include "SlotsInUse.h"

#include "data/SavedKinds.h"
#include "data/options/OptionManager.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Preferences.h"
#include "profile/slots/CloudManager.h"
#include "profile/slots/SlotRecovery.h"

#include <random>

namespace
{
// All parts carry the same number, so that it shows when they don't belong together.
void Mark(UserProfile& slot, int number)
{
    slot.Game.AccumulatedBonusGold = number;
    slot.Stage.Run.Gold = number;
    slot.Upgrade.AdditionalSigilPoints = number;
    slot.Stat.RoguelikeKill = number;
    slot.World.ReclaimSpellCardStack = number;
}
int MarkOf(const UserProfile& slot)
{
    const int number = slot.Game.AccumulatedBonusGold;
    EXPECT_EQ(slot.Stage.Run.Gold, number);
    EXPECT_EQ(slot.Upgrade.AdditionalSigilPoints, number);
    EXPECT_EQ(slot.Stat.RoguelikeKill, number);
    EXPECT_EQ(slot.World.ReclaimSpellCardStack, number);
    return number;
}

void Save(UserProfile& slot, int number)
{
    Mark(slot, number);
    slot.Save();
}
} // namespace

using SafeKeeping = Slots;

TEST_F(SafeKeeping, BeginsASlotWithAllItsParts)
{
    UserProfile slot(0);
    const auto texts = FileOf(0).ReadAll();
    for (const char* part : ProfileParts::Names)
        EXPECT_TRUE(texts.Contains(part)) << part;
    EXPECT_EQ(slot.Game.DataTypeVersion, 8);
    EXPECT_EQ(slot.Game.UnlockedTrapTypes, (std::vector{TrapType::Dart, TrapType::Spike}));
    EXPECT_EQ(slot.Belongings().TileInfos.size(), 13u);
    // There is nothing older to keep when a slot begins. A backup appears only when an existing
    // slot is opened.
    EXPECT_FALSE(Files::Exists(UserProfile::GetBackUpSavePath(0)));
    // The name of a field must not be found in the raw file: the parts are not stored as plain
    // text.
    EXPECT_EQ(Files::Read(UserProfile::GetSavePath(0)).find("profileUUID"), std::string::npos);
}

TEST_F(SafeKeeping, WritesTheSavesOfAFrameTogetherAndOnlyWhatChanged)
{
    // One frame is ended and flushed first, so that the content taken below already includes
    // whatever Init itself saves.
    UserProfile::Init();
    UserProfile::EndFrame();
    SaveFile::Flush();
    UserProfile& slot = *UserProfile::Instance();
    const auto content = [] { return Files::Read(UserProfile::GetSavePath(0)); };

    const std::string before = content();
    slot.Save();
    UserProfile::EndFrame();
    SaveFile::Flush();
    EXPECT_EQ(content(), before) << "nothing has changed";

    // Sixteen saves fall into one frame. None may reach the file before EndFrame, and afterwards
    // the last one counts, so 16 is read back.
    for (int click = 1; click <= 16; ++click)
        Save(slot, click);
    SaveFile::Flush();
    EXPECT_EQ(content(), before) << "the frame is not over";
    UserProfile::EndFrame();
    SaveFile::Flush();
    EXPECT_NE(content(), before);
    EXPECT_EQ(MarkOf(UserProfile(0)), 16);
}

TEST_F(SafeKeeping, KeepsTheLastGoodStateOnAFullDisk)
{
    UserProfile slot(0);
    Save(slot, 1);
    ASSERT_TRUE(SaveFile::Flush());
    {
        const FullDisk full;
        Save(slot, 2);
        // The writer has to make its attempt while the disk is still full, because FullDisk ends
        // with this block.
        FileWriter::Wait();
        EXPECT_FALSE(SaveFile::Problem().empty());
    }
    // Read through slot 1, the copied file shows what is really on the disk, which is still 1.
    // Slot 0 itself answers with the 2 that could not be written.
    Files::Copy(UserProfile::GetSavePath(0), UserProfile::GetSavePath(1));
    EXPECT_EQ(MarkOf(UserProfile(1)), 1);
    EXPECT_EQ(MarkOf(UserProfile(0)), 2) << "who comes back from the title goes on where he was";

    // There is room again, and nothing new to save.
    Save(slot, 2);
    EXPECT_EQ(MarkOf(UserProfile(0)), 2);
    Save(slot, 3);
    EXPECT_TRUE(SaveFile::Flush());
    EXPECT_EQ(MarkOf(UserProfile(0)), 3);
}

TEST_F(SafeKeeping, KeepsACopyOfWhatItCannotRead)
{
    const Files::Path copy = UserProfile::GetSavePath(0) += ".damaged";
    const auto cards = [&] { return *SaveFile(copy).ReadAll().Find("worldProfile"); };
    // An empty object has nothing that could be lost, so opening the slot must not leave a copy.
    WriteSlot(Parts({{"worldProfile", "{}"}}));
    UserProfile untouched(0);
    SaveFile::Flush();
    EXPECT_FALSE(Files::Exists(copy));

    // The tile inventory can't be read, but the gold beside it can. The slot opens with the 70,
    // and the copy keeps the whole part word for word.
    const std::string precious = R"({"TileInventory":{"t":6},"ShopGold":70})";
    WriteSlot(Parts({{"worldProfile", precious}}));
    UserProfile slot(0);
    EXPECT_EQ(slot.Belongings().ShopGold, 70);
    SaveFile::Flush();
    EXPECT_EQ(cards(), precious);
}

TEST_F(SafeKeeping, PaysForNoLevelTwice)
{
    {
        UserProfile slot(0);
        slot.Game.SetEXP(50000);
        slot.Save();
        ASSERT_GT(slot.Game.Level(), 3);
    }
    SaveFile::Flush();
    UserProfile::Init();
    // Taken after the first Init, which may still pay for the levels that SetEXP has brought. From
    // here on the number must stand still.
    const int gems = UserProfile::Instance()->Campaign.Gems;
    for (int opening = 0; opening < 2; ++opening) // the first one writes what it has found
    {
        UserProfile::InitForTitle();
        // Without the catalog in memory, Init has to load it again, as a newly started program
        // does.
        DataManager::Clear();
        UserProfile::Init();
        EXPECT_EQ(UserProfile::Instance()->Campaign.Gems, gems);
    }
}

TEST_F(SafeKeeping, LeavesTheKeysOfANewPlayerAsHeChoseThem)
{
    OptionManager::Forget();
    OptionManager::Init(); // he sets them in the title, before his first game
    KeySettingData keys = OptionManager::GetKeySettingData();
    const std::string before = keys.ToText();
    keys.SetKeyCode(GameKeyType::Pause, 0, KeyCode::F9);
    ASSERT_NE(keys.ToText(), before);
    OptionManager::SetKeySettingData(keys);
    UserProfile slot(0);
    EXPECT_EQ(OptionManager::GetKeySettingData().ToText(), keys.ToText());

    // Those of an older layout are reset once.
    Preferences::Delete(OptionManager::KeyLayout);
    // The missing KeyLayout entry marks the keys as old. Opening a slot notices it and puts Pause
    // back to the key it had before F9.
    UserProfile again(0);
    EXPECT_EQ(OptionManager::GetKeySettingData().ToText(), before);
}

TEST_F(SafeKeeping, NeverOpensNorOverwritesADamagedFile)
{
    {
        UserProfile slot(0);
        Save(slot, 5);
    }
    // The backup made here holds the 5 that every round below restores.
    UserProfile again(0); // leaves a backup
    SaveFile::Flush();

    const Files::Path file = UserProfile::GetSavePath(0);
    const std::string whole = Files::Read(file);
    std::string edited = whole;
    // A single flipped bit leaves the length as it was, so the damage can only be found from the
    // content. The other two cases are a file cut in half and an empty one.
    edited[whole.size() / 2] ^= 1;
    for (const std::string& damaged : {whole.substr(0, whole.size() / 2), edited, std::string()})
    {
        // Leaves the slot for the title, so that the next Init has to read the damaged file
        // instead of keeping an open profile.
        UserProfile::InitForTitle();
        Files::Write(file, damaged);
        EXPECT_FALSE(UserProfile::Init());
        EXPECT_EQ(UserProfile::Instance()->SlotIndex(), -1) << "it must not count as open";

        UserProfile broken(0);
        EXPECT_FALSE(broken.CanSave());
        // A profile that could not be read holds no progress. Its Save must do nothing, or it
        // would replace the file that may still be rescued.
        broken.Save();
        SaveFile::Flush();
        EXPECT_EQ(Files::Read(file), damaged);
        EXPECT_TRUE(UserProfile::GetSlotInfoFromFile(file)->IsBroken);

        const auto backup = SlotRecovery::FindBestBackup(0);
        ASSERT_TRUE(backup);
        EXPECT_TRUE(SlotRecovery::Restore(0, backup->File));
        EXPECT_EQ(MarkOf(UserProfile(0)), 5);
        // Restoring sets the damaged file aside under another name before the backup takes its
        // place.
        EXPECT_EQ(Files::Read(UserProfile::GetSavePath(0) += ".damaged"), damaged);
    }
}

TEST_F(SafeKeeping, TakesAPartThatIsNullOrMissingForDamage)
{
    // The statistics are missing from this list on purpose: broken ones don't close the slot, as
    // the next test shows.
    for (const char* part : {"gameProfile", "stageProfile", "upgradeProfile", "worldProfile"})
    {
        WriteSlot(Parts({{part, "null"}}));
        EXPECT_NE(UserProfile(0).Problem(), "") << part;
        EXPECT_FALSE(SlotRecovery::CheckFile(UserProfile::GetSavePath(0))) << part;
    }
    FileOf(1).Write({{"gameProfile", "{}"}});
    EXPECT_NE(UserProfile(1).Problem(), "");
}

TEST_F(SafeKeeping, RescuesStatisticsFromTheBackupOfTheSameGame)
{
    {
        UserProfile slot(0);
        slot.Stat.RoguelikeMaxScore = 900;
        slot.Save();
    }
    UserProfile(0).Save(); // with a backup now
    // Only the statistics are broken. The gameProfile still names the same game as the backup,
    // which is what allows the 900 to be taken from there.
    FileOf(0).Write({{"statProfile", "cut sho"}});
    EXPECT_EQ(UserProfile(0).Stat.RoguelikeMaxScore, 900);
    EXPECT_TRUE(SlotRecovery::CheckFile(UserProfile::GetBackUpSavePath(0)))
        << "the backup has to stay whole";

    // That of another game says nothing about this one.
    WriteSlot(Parts({{"gameProfile", R"({"profileUUID":"another"})"},
                     {"worldProfile", R"({"LastShopUpdate":200})"},
                     {"statProfile", "[]"}}));
    UserProfile other(0);
    EXPECT_EQ(other.Problem(), "");
    EXPECT_EQ(other.Stat.RoguelikeMaxScore, 0);
    EXPECT_EQ(other.Belongings().LastShopUpdate, 0) << "it would have no new goods for long";
}

TEST_F(SafeKeeping, KeepsACopyOfWhatOnlyANewerVersionUnderstands)
{
    // A new slot is written with version 8, so 9 comes from a newer program. Gem is known here and
    // is read, but Wings is not and would be gone after the next save, hence the copy.
    WriteSlot(Parts({{"gameProfile", R"({"DataTypeVersion":9,"Gem":7,"Wings":[1,2]})"}}));
    UserProfile slot(0);
    EXPECT_EQ(slot.Problem(), "");
    EXPECT_EQ(slot.Game.DataTypeVersion, 9);
    EXPECT_GE(slot.Campaign.Gems, 7);
    const SaveFile copy(UserProfile::GetSavePath(0) += ".v9");
    EXPECT_NE(copy.ReadAll()["gameProfile"].find("Wings"), std::string::npos);

    UserProfile(0).Save(); // a later opening must not replace it by less
    EXPECT_NE(copy.ReadAll()["gameProfile"].find("Wings"), std::string::npos);
}

TEST_F(SafeKeeping, KeepsTheFirstLifeBesideTheOneBeforeTheLastAscension)
{
    UserProfile slot(0);
    // The copy numbered 0 stays at life 1, while the copy numbered 1 moves on and ends at life 3.
    for (int life = 1; life <= 3; ++life)
    {
        Save(slot, life);
        slot.Ascension(life);
    }
    const auto texts = FileOf(0).ReadAll();
    // The comma ends the number in the search, so that 1 can't be found in 10 or 13.
    EXPECT_NE(texts.Find("gameProfile_0")->find("\"accBonusGold\":1,"), std::string::npos);
    EXPECT_NE(texts.Find("gameProfile_1")->find("\"accBonusGold\":3,"), std::string::npos);
    EXPECT_FALSE(texts.Contains("statProfile_0"));
    EXPECT_FALSE(texts.Contains("runLogs_0"));
    const UserProfile again(0);
    EXPECT_EQ(again.Game.AscensionStack, 3);
    EXPECT_EQ(again.Game.BestAscensionCount, 3);
}

TEST_F(SafeKeeping, NeverLetsTheTitleTouchTheOpenSlot)
{
    UserProfile::SetRecentSlotIndex(2);
    UserProfile::Init();
    UserProfile* open = UserProfile::Instance();
    // A second Init must keep the open profile, not load another: the pointer stays the same.
    UserProfile::Init();
    EXPECT_EQ(UserProfile::Instance(), open);
    Save(*open, 8);
    {
        UserProfile other(1);
        Save(other, 4);
    }
    // No EndFrame has passed since the open slot was saved with 8. Going to the title must not
    // lose that save, as the check of slot 2 below shows.
    UserProfile::LoadTitleProfilesFromFile(1);
    EXPECT_EQ(UserProfile::Instance()->SlotIndex(), -1);
    EXPECT_EQ(UserProfile::GameProfile()->AccumulatedBonusGold, 4);
    // The title now shows the data of slot 1 under the index -1. Saving it must not reach slot 2,
    // which was open before.
    UserProfile::Instance()->Save();
    EXPECT_EQ(MarkOf(UserProfile(2)), 8);
    // Other tests call Init and expect it to open slot 0.
    UserProfile::SetRecentSlotIndex(0);
}

TEST_F(SafeKeeping, TellsTheTitleHowHighTheLastRunWas)
{
    UserProfile slot(1);
    slot.Stage.Run.Ascension = 3;
    Save(slot, 1);
    UserProfile::LoadTitleProfilesFromFile(1);
    EXPECT_EQ(UserProfile::Instance()->Stage.Run.Ascension, 3);
    EXPECT_FALSE(UserProfile::Instance()->IsInRun());
}

// --------------------------------------------------------------------------- killed while saving

static constexpr const char* DoomedFolder = "TARNHOLT_DOOMED_SLOT";

// GoogleTest skips names that begin with DISABLED_, so an ordinary run doesn't enter this endless
// loop. SurvivesAnyKilling starts it in a process of its own and passes the folder through the
// environment.
TEST(DoomedSlot, DISABLED_SavesUntilItIsKilled)
{
    const char* folder = std::getenv(DoomedFolder);
    ASSERT_TRUE(folder);
    Files::SetPersistentFolder(folder);
    UserProfile::SetEncryption(true);
    ASSERT_TRUE(UserProfile::Init()); // without the catalog, for speed
    UserProfile& slot = *UserProfile::Instance();
    // Goes on from what the file holds, so the numbers keep rising from one killed process to the
    // next.
    for (int number = MarkOf(slot) + 1;; ++number)
    {
        Save(slot, number);
        UserProfile::EndFrame();
        // A number is told only after Flush has confirmed it, so the other process may rely on it.
        // The two saves in between are not waited for, which leaves work under way for the kill to
        // hit.
        if (number % 3 == 0 && SaveFile::Flush())
            DoomedProcess::Tell(number);
    }
}

TEST_F(SafeKeeping, SurvivesAnyKilling)
{
    const char* wish = std::getenv("KILLINGS"); // for a long night
    const int killings = wish ? std::atoi(wish) : 60;
    setenv(DoomedFolder, Folder.c_str(), 1);
    // A fixed seed gives the same delays each time, though not the same moments within the other
    // process.
    std::mt19937 random(11);
    for (int killed = 0; killed < killings; ++killed)
    {
        // Every fourth one at any moment of its life, also while it begins or opens the slot.
        const bool isEarly = killed % 4 == 0;
        DoomedProcess doomed("DoomedSlot.*");
        if (!isEarly)
            doomed.WaitUntilItTells();
        // The delay is below 60 milliseconds from the start for the early ones, and otherwise
        // below 8 after a number was told. The result is the last number known to be on the disk.
        const int safe =
            doomed.KillAfter(std::chrono::microseconds(random() % (isEarly ? 60000 : 8000)));

        UserProfile slot(0);
        ASSERT_EQ(slot.Problem(), "");
        // More than the safe number is fine, since a later save may have been finished before the
        // kill. Less would mean lost progress.
        ASSERT_GE(MarkOf(slot), safe);
        // MarkOf reports parts that don't match without stopping the test, so the loop has to be
        // left here.
        ASSERT_FALSE(HasFailure());
    }
}

// ----------------------------------------------------------------------------------------- clouds

namespace
{
// A cloud in memory. Its texts are open to the test, which can empty or replace them behind the
// manager's back.
struct Cloud : CloudStore
{
    OrderedMap<std::string, std::string> Texts;

    bool IsAvailable() const override { return true; }
    bool Has(const std::string& key) const override { return Texts.Contains(key); }
    std::string Get(const std::string& key) const override
    {
        const std::string* text = Texts.Find(key);
        return text ? *text : "";
    }
    bool Set(const std::string& key, const std::string& text) override
    {
        Texts[key] = text;
        return true;
    }
};
} // namespace

TEST_F(SafeKeeping, CarriesASlotThroughTheCloud)
{
    using Type = CloudManager::SaveSlotType;
    auto store = std::make_unique<Cloud>();
    // The store is about to be handed over to CloudStore, so this reference is the test's only way
    // to it. It holds until another store is put in use.
    Cloud& cloud = *store;
    CloudStore::Use(std::move(store));
    CloudManager::Init();

    UserProfile::Init();
    UserProfile& here = *UserProfile::Instance();
    here.Game.SetEXP(5000);
    Save(here, 6);
    ASSERT_TRUE(CloudManager::Export(Type::SlotManual, 0, false));
    const auto copy = CloudManager::LoadSaveData(Type::SlotManual, 0);
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->EXP, 5000);
    EXPECT_FALSE(CloudManager::CompareProfiles(here.Game, *copy)) << "they are equal";

    // The first difference decides, however much follows.
    CloudSaveData former = *copy, later = *copy;
    // CompareProfiles is true when the second profile is further. AscensionAccEXP is compared
    // before EXP, so a single point of it outweighs a billion.
    former.EXP = 1'000'000'000;
    later.AscensionAccEXP = 1;
    EXPECT_TRUE(CloudManager::CompareProfiles(former, later));
    EXPECT_FALSE(CloudManager::CompareProfiles(later, former));

    // Into a slot whose file is broken
    Files::Write(UserProfile::GetSavePath(3), "broken");
    ASSERT_TRUE(CloudManager::Import(Type::SlotManual, 0));
    ASSERT_TRUE(CloudManager::InstallImport(3, true));
    EXPECT_EQ(UserProfile::Instance()->SlotIndex(), 3);
    UserProfile::EndFrame();
    EXPECT_EQ(MarkOf(UserProfile(3)), 6);

    // What a slot held is kept from its file, and not forgotten for a broken one.
    for (const char* broken : {"", "broken"})
    {
        // The empty text stands for a file left whole, so the first round makes the copy. The
        // second breaks the file, and the copy with 5000 must survive.
        if (*broken)
            Files::Write(UserProfile::GetSavePath(3), broken);
        CloudManager::BackupSlot(3);
        const auto kept = CloudManager::LoadSaveData(Type::SlotRestore, 3);
        ASSERT_TRUE(kept);
        EXPECT_EQ(kept->EXP, 5000);
    }

    // A notice about the open slot's copy is answered with what is better.
    cloud.Texts.Clear();
    // Slot 3 is open. Neither the first synchronisation, nor a notice about run logs, nor one
    // about slot 1 may cause an upload; only a server change of the open slot's own copy does.
    cloud.Changed.Raise(CloudStore::Reason::InitialSync, {"Save_Auto3"});
    cloud.Changed.Raise(CloudStore::Reason::ServerChange, {"Save_Auto3_RunLogs", "Save_Auto1"});
    EXPECT_EQ(cloud.Texts.Size(), 0u);
    cloud.Changed.Raise(CloudStore::Reason::ServerChange, {"Save_Auto3"});
    EXPECT_TRUE(cloud.Has("Save_Auto3"));

    // A copy that lacks a part is none.
    cloud.Texts["Save_Manual0"] = R"({"EXP":9,"GameProfileString":"{}"})";
    EXPECT_FALSE(CloudManager::Import(Type::SlotManual, 0));
    // Takes the test's store out of use, so that the following tests don't meet it.
    CloudStore::Use(std::make_unique<CloudStore>());
}

// Else a slot saved today would show the next new trap wherever its belt is empty.
TEST_F(Slots, ReadNothingAsNothingOnceThereIsAKindMore)
{
    const UserProfile slot(-1);
    const std::string text = *slot.Parts.Write().Find("stageProfile");
    EXPECT_NE(text.find("\"HeroUnit\":74"), text.npos) << text;

    // In memory, none is the number of kinds and moves with each new one; in the file it stays 42.
    // Once there are 43 kinds, a 42 from the file has to become 43.
    constexpr SavedKinds later = {42, 43}; // as the next version will have them
    EXPECT_EQ(later.FromFile(42), 43) << "none";
    EXPECT_EQ(later.FromFile(41), 41);
    // Runs up to and including Count, so that none makes the round trip as well.
    for (int kind = 0; kind <= later.Count; ++kind)
        EXPECT_EQ(later.FromFile(later.ToFile(kind)), kind);

    // And this one reads what the next has written: it doesn't know its new trap.
    UserProfile now(-1);
    const std::string itsNewTrap = std::to_string(int(TrapType::Count) + 1);
    now.Parts.TakeOver(
        PartsFrom("stageProfile", R"({"NormalDeck": [41, 42, )" + itsNewTrap + ", 8]}"),
        SavedParts::Stage);
    // The belt keeps its four places. Entries that can't be used become Count, and the dart stays
    // in the last place instead of moving up.
    now.Stage.Postprocess();
    EXPECT_EQ(now.Stage.Deck(),
              (std::vector{TrapType::Count, TrapType::Count, TrapType::Count, TrapType::Dart}));
}
