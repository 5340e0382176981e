/*
 * Tests what the game keeps on the disk: plain files, resources, preferences, save files and the
 * claim to a folder. Every fixture test starts in an empty folder with a fixed password and
 * encryption; afterwards TearDown flushes the saves before the folder is deleted. Several tests
 * damage files directly, behind the back of the classes, and then ask these again, so saves that
 * are still pending must be flushed first. FullDisk plays a disk without room, and DoomedProcess
 * runs the disabled test here in a process of its own and kills it.
 */
#include "DoomedProcess.h"
#include "FullDisk.h"
#include "OwnFolder.h"

#include "engine/core/Log.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Files.h"
#include "engine/storage/FolderClaim.h"
#include "engine/storage/Preferences.h"
#include "engine/storage/Resources.h"
#include "engine/storage/SaveFile.h"

#include <gtest/gtest.h>
#include <random>
#include <thread>

// Each test has an empty folder for the player's files.
class Storage : public testing::Test
{
protected:
    void SetUp() override
    {
        // Password and encryption are shared by the program, and some tests change them, so each
        // test sets them again.
        SaveFile::SetPassword("frog7");
        SaveFile::SetEncryption(true);
    }
    // gtest calls this before it destroys the fixture, so the folder still exists while the last
    // saves are written.
    void TearDown() override { SaveFile::Flush(); }

    // The program that keeps its files here after this one forgot them.
    void Restart()
    {
        FileWriter::Wait();
        Files::SetPersistentFolder(Folder.parent_path());
        // Asked while another folder is set, the preferences let go of what they hold for this
        // one, so that the next question after the return reads the file again.
        Preferences::Has("");
        Files::SetPersistentFolder(Folder);
    }

    OwnFolder Own;
    const Files::Path& Folder = Own.Path;
};
using FilesTest = Storage;
using PreferencesTest = Storage;
using SaveFileTest = Storage;
using ResourcesTest = Storage;

static std::string FailureOf(const std::function<void()>& action)
{
    try
    {
        action();
    }
    catch (const std::exception& error)
    {
        return error.what();
    }
    return "";
}

TEST_F(FilesTest, AreListedByPatternInTheOrderOfTheirNames)
{
    for (const char* name : {"b.ldtkl", "a.ldtkl", "c.txt"})
        Files::Write(Folder / name, "x");
    Files::MakeFolder(Folder / "d.ldtkl");
    EXPECT_EQ(Files::List(Folder, "*.ldtkl"),
              (std::vector<Files::Path>{Folder / "a.ldtkl", Folder / "b.ldtkl"}));
    EXPECT_TRUE(Files::List(Folder / "nowhere").empty());
}

TEST_F(FilesTest, KeepALineApartFromOneThatWasCutShort)
{
    const auto log = Folder / "log";
    Files::AppendLine(log, "one");
    // This leaves "tw" without a line end, as a program stopped while writing would. AppendLine
    // has to end that line first, or "twthree" would come out.
    Files::Write(log, Files::Read(log) + "tw");
    Files::AppendLine(log, "three");
    EXPECT_EQ(Files::ReadLines(log), (std::vector<std::string>{"one", "tw", "three"}));

    // The text is split in two because the escape \xBF would otherwise take the a behind it as
    // another hex digit. The mark at the start is skipped, and the empty line counts.
    Files::Write(log, "\xEF\xBB\xBF"
                      "a\r\n\r\nb");
    EXPECT_EQ(Files::ReadLines(log), (std::vector<std::string>{"a", "", "b"}));
}

TEST_F(FilesTest, AreCopiedWithTheirTimeAndReplaceOnlyWhatTheyMay)
{
    const auto from = Folder / "from", to = Folder / "deep/er/to", old = Folder / "old";
    Files::Write(from, "new");
    std::filesystem::last_write_time(from, std::filesystem::file_time_type::clock::now() -
                                               std::chrono::hours(5));
    Files::MakeFolder(to.parent_path());
    Files::Copy(from, to);
    EXPECT_EQ(Files::Read(to), "new");
    EXPECT_EQ(Files::LastWrite(to), Files::LastWrite(from));

    Files::Write(old, "old");
    EXPECT_NE(FailureOf([&] { Files::Copy(to, old, Files::Existing::Refuse); }), "");
    EXPECT_EQ(Files::Read(old), "old");
    Files::Delete(Folder / "deep");
    EXPECT_FALSE(Files::Exists(to));
    EXPECT_NE(FailureOf([&] { Files::Read(to); }), "");
}

TEST_F(FilesTest, StayAsTheyWereOnAFullDisk)
{
    Files::Write(Folder / "map", "old");
    {
        // The limit is lifted at the closing brace, before the file is read again. The single
        // entry in the list then shows that no half-written helper file stayed behind.
        const FullDisk full;
        EXPECT_NE(FailureOf([&] { Files::Write(Folder / "map", "new"); }), "");
    }
    EXPECT_EQ(Files::Read(Folder / "map"), "old");
    EXPECT_EQ(Files::List(Folder).size(), 1u);
}

// Somebody else made the folder, and hopes that the game writes elsewhere, or waits for ever.
TEST_F(FilesTest, NeverLeaveTheirFolder)
{
    // Here home plays the foreign folder and saves the game's own. Write first fills a file with
    // .new behind its name, so links, a pipe and a folder wait there as well as at the names
    // themselves.
    const Files::Path home = Folder / "home", saves = Folder / "saves";
    Files::MakeFolder(home);
    Files::MakeFolder(saves / "backup");
    Files::Write(home / "secret", "secret");
    const auto link = [&](const char* to, const char* name) {
        std::filesystem::create_symlink(to, saves / name);
    };
    link("../home", "linked");
    link("../home/secret", "link");
    link("../home/secret", "slot.new");
    link("../../home/new", "backup/slot.new");
    std::filesystem::create_hard_link(home / "secret", saves / "twin.new");
    // Opening a pipe for reading waits until somebody writes, so the calls below must refuse it
    // instead of hanging.
    ASSERT_EQ(mkfifo((saves / "pipe").c_str(), 0600), 0);
    ASSERT_EQ(mkfifo((saves / "piped.new").c_str(), 0600), 0);
    Files::MakeFolder(saves / "folder");
    Files::MakeFolder(saves / "other.new");

    const Files::Path real = Folder / "real"; // his own folder may lie behind one
    std::filesystem::create_symlink(saves, real);
    Files::SetPersistentFolder(real);
    for (const char* name :
         {"linked/secret", "linked/new", "slot", "backup/slot", "twin", "piped", "other", "folder"})
        EXPECT_NE(FailureOf([&] { Files::Write(real / name, "stolen"); }), "") << name;
    Files::Write(saves / "endless", "");
    // A sparse file of 2^40 bytes takes hardly any room on the disk, but reading it whole would
    // take a tebibyte of memory.
    std::filesystem::resize_file(saves / "endless", std::uintmax_t{1} << 40);
    EXPECT_NE(FailureOf([&] { Files::Read(real / "endless"); }), "");
    for (const char* name : {"linked/secret", "link", "pipe", "folder"})
    {
        EXPECT_NE(FailureOf([&] { Files::Read(real / name); }), "") << name;
        EXPECT_NE(FailureOf([&] { Files::AppendLine(real / name, "stolen"); }), "") << name;
    }
    EXPECT_NE(FailureOf([&] { Files::MakeFolder(real / "linked/deeper"); }), "");
    EXPECT_EQ(Files::List(home), std::vector{home / "secret"});
    EXPECT_FALSE(Files::Exists(home / "deeper"));
    EXPECT_EQ(Files::Read(home / "secret"), "secret");
    EXPECT_TRUE(Files::Exists(saves / "twin.new")) << "a second game may be writing it";

    Files::Write(real / "link", "own"); // a link that is replaced leads nowhere
    EXPECT_EQ(Files::Read(real / "link"), "own");
    Files::SetPersistentFolder(Folder);
}

// Programs that keep a snapshot give the same file a second name there.
TEST_F(FilesTest, LeaveSnapshotsAsTheyWere)
{
    // The first letter chooses the call: slot is written whole, log gets a line added. Both names
    // share one content, so a change in place would reach kept too; each call must put a new file
    // under the name.
    for (const char* name : {"slot", "log"})
    {
        Files::Write(Folder / name, "old\n");
        std::filesystem::create_hard_link(Folder / name, Folder / "kept");
        *name == 's' ? Files::Write(Folder / name, "old\nnew\n")
                     : Files::AppendLine(Folder / name, "new");
        EXPECT_EQ(Files::Read(Folder / name), "old\nnew\n");
        EXPECT_EQ(Files::Read(Folder / "kept"), "old\n");
        Files::Delete(Folder / "kept");
    }
}

// As two games that save into one slot.
TEST_F(FilesTest, StayWholeWhenTwoWriteThem)
{
    const Files::Path path = Folder / "slot";
    const auto write = [&](char letter) {
        // Each text repeats one letter, 700 to 105,000 times, so a second letter in what is read
        // means that two writes were mixed.
        for (std::size_t i = 1; i <= 150; ++i)
            Files::Write(path, std::string(i * 700, letter));
    };
    Files::Write(path, "a");
    {
        std::jthread one(write, 'a'), other(write, 'b');
        for (int i = 0; i < 1000; ++i)
        {
            const std::string text = Files::Read(path);
            ASSERT_FALSE(text.empty());
            ASSERT_EQ(text.find_first_not_of(text[0]), text.npos);
        }
    }
    EXPECT_EQ(Files::List(Folder).size(), 1u);
}

TEST_F(ResourcesTest, LieBelowTheirRootAlone)
{
    const auto before = Resources::Root();
    Resources::SetRoot(Folder / "resources");
    Files::MakeFolder(Folder / "resources/levels");
    Files::Write(Folder / "secret", "secret");
    for (const char* name : {"b", "a"})
        Files::Write(Folder / "resources/levels" / name, name);

    EXPECT_EQ(Resources::Read("levels/a"), "a");
    EXPECT_EQ(Resources::List("levels"), (std::vector<std::string>{"levels/a", "levels/b"}));
    // The last three lead to a file that exists, so only their path can be the reason to refuse
    // them. Joining an absolute path to the root with / would replace the root.
    const std::vector<std::string> refused{
        "levels/c", "levels", "", "../secret", "levels/../../secret", (Folder / "secret").string()};
    for (const auto& path : refused)
        EXPECT_FALSE(Resources::Read(path)) << path;
    EXPECT_TRUE(Resources::List("..").empty());
    Resources::SetRoot(before);
}

TEST_F(PreferencesTest, OutliveTheProgramAndAnswerOnlyForTheirKind)
{
    Preferences::Set("whole", 3);
    Preferences::Set("real", 1.f);
    Preferences::Set("text", "a \"quoted\"\nline");
    Preferences::Set("gone", 1);
    Preferences::Delete("gone");
    Preferences::Set("flag", true);
    Restart();

    EXPECT_EQ(Preferences::Whole("whole", 7), 3);
    EXPECT_EQ(Preferences::Real("real", 7), 1);
    EXPECT_EQ(Preferences::Text("text"), "a \"quoted\"\nline");
    EXPECT_FALSE(Preferences::Has("gone"));
    EXPECT_TRUE(Preferences::Flag("flag", false));
    // A stored whole number is an answer for a flag, and 3 counts as false; the default true is
    // not used.
    EXPECT_FALSE(Preferences::Flag("whole", true));
    EXPECT_TRUE(Preferences::Flag("gone", true));

    EXPECT_EQ(Preferences::Whole("real", 7), 7);
    EXPECT_EQ(Preferences::Real("whole", 7), 7);
    EXPECT_EQ(Preferences::Text("whole", "seven"), "seven");

    Preferences::DeleteAll();
    Restart();
    EXPECT_FALSE(Preferences::Has("whole"));
}

// Some are long, and change after each battle.
TEST_F(PreferencesTest, StayShortHoweverLongTheGameRuns)
{
    Preferences::Set("first", 1);
    // The 26 texts of 200,000 letters are 5.2 million bytes, more than the 2 million allowed, so
    // outdated lines must be dropped on the way. The key "first", written once at the start, has
    // to survive that.
    for (char battle = 'a'; battle <= 'z'; ++battle)
        Preferences::Set("battles", std::string(200'000, battle));
    EXPECT_LT(std::filesystem::file_size(Folder / "preferences.jsonl"), 2'000'000);
    Restart();
    EXPECT_EQ(Preferences::Whole("first"), 1);
    EXPECT_EQ(Preferences::Text("battles"), std::string(200'000, 'z'));
}

TEST_F(PreferencesTest, LoseOnlyTheLinesThatAreBroken)
{
    // In b the kind is wrong, in c the number is too large for an int of 32 bits, [] is no object
    // and e is cut short. The 2 in d is good as a real, even without a fraction.
    Files::Write(Folder / "preferences.jsonl", "{\"key\":\"a\",\"whole\":1}\n"
                                               "{\"key\":\"b\",\"whole\":\"one\"}\n"
                                               "{\"key\":\"c\",\"whole\":99999999999}\n"
                                               "[]\n"
                                               "{\"key\":\"d\",\"real\":2}\n"
                                               "{\"key\":\"e\",\"tex");
    Restart();
    EXPECT_EQ(Preferences::Whole("a"), 1);
    EXPECT_FALSE(Preferences::Has("b") || Preferences::Has("c") || Preferences::Has("e"));
    EXPECT_EQ(Preferences::Real("d"), 2);
    Preferences::Set("a", 5);
    Restart();
    EXPECT_EQ(Preferences::Whole("a"), 5);
}

// Each line would be told, which takes minutes.
TEST_F(PreferencesTest, ReadNoFileToItsEndThatIsNone)
{
    std::string lines = "{\"key\":\"a\",\"whole\":1}\n";
    for (int line = 0; line < 100'000; ++line)
        lines += "?\n";
    Files::Write(Folder / "preferences.jsonl", lines);
    int told = 0;
    ListenToLog([&](LogLevel, std::string_view) { ++told; });
    Restart();
    EXPECT_EQ(Preferences::Whole("a"), 1);
    ListenToLog(nullptr);
    EXPECT_LE(told, 100);
    EXPECT_EQ(Files::ReadLines(Folder / "preferences.jsonl").size(), 1u);
    EXPECT_EQ(Files::Read(Folder / "preferences.jsonl.damaged"), lines);
}

TEST_F(PreferencesTest, StayWhereALinkLeads)
{
    const OwnFolder elsewhere;
    const auto link = Folder / "preferences.jsonl", file = elsewhere.Path / "mine";
    Files::Write(file, "{\"key\":\"a\",\"whole\":1}\n");
    // Making elsewhere set the persistent folder to that one, so it is set back here.
    Files::SetPersistentFolder(Folder);
    std::filesystem::create_symlink(file, link);
    Restart();
    Preferences::Set("b", 2);
    Restart();
    EXPECT_EQ(Preferences::Whole("a") + Preferences::Whole("b"), 3);
    EXPECT_TRUE(std::filesystem::is_symlink(link));

    // Nobody writes into a file that holds something else.
    Files::Write(file, "all that I own\n");
    Restart();
    Preferences::Set("b", 2);
    EXPECT_EQ(Files::Read(file), "all that I own\n");
}

TEST_F(PreferencesTest, AreSetAsideWhenTheyCannotBeRead)
{
    const auto file = Folder / "preferences.jsonl", aside = Folder / "preferences.jsonl.damaged";
    // A folder that is not empty lies in the place of the file: it cannot be read as one, and it
    // moves aside with all it holds.
    std::filesystem::create_directories(file / "whatever");
    Restart();
    Preferences::Set("a", 1);
    Restart();
    EXPECT_EQ(Preferences::Whole("a"), 1);
    EXPECT_TRUE(Files::Exists(aside / "whatever"));
    EXPECT_TRUE(std::exchange(Preferences::WereSetAside, false));
}

TEST_F(SaveFileTest, KeepsWhatDidNotChange)
{
    for (bool isEncrypted : {true, false})
    {
        SaveFile::SetEncryption(isEncrypted);
        const SaveFile slot(Folder / (isEncrypted ? "hidden" : "plain"));
        EXPECT_FALSE(slot.Exists());
        slot.Write({{"game", "gold"}, {"world", "lair"}});
        slot.Write({{"game", "more gold"}, {"run", ""}});
        EXPECT_EQ(slot.ReadAll()["game"], "more gold");
        EXPECT_EQ(slot.ReadAll()["world"], "lair");
        EXPECT_EQ(slot.ReadAll()["run"], "");
        EXPECT_FALSE(slot.ReadAll().Contains("stage"));
    }
    EXPECT_EQ(Files::Read(Folder / "hidden").find("lair"), std::string::npos);
    EXPECT_NE(Files::Read(Folder / "plain").find("lair"), std::string::npos);
}

TEST_F(SaveFileTest, RefusesWhatWasCutOrEdited)
{
    for (bool isEncrypted : {true, false})
    {
        SaveFile::SetEncryption(isEncrypted);
        const auto path = Folder / "slot";
        const SaveFile slot(path);
        slot.Write({{"game", "gold gold gold"}, {"world", "lair"}});
        // The file is read directly below, so the save has to be on the disk by now.
        ASSERT_TRUE(SaveFile::Flush());
        const std::string whole = Files::Read(path);
        for (std::size_t place = 0; place < whole.size(); ++place)
        {
            Files::Write(path, whole.substr(0, place));
            EXPECT_NE(FailureOf([&] { slot.ReadAll(); }), "") << place;
            std::string edited = whole;
            // Turns the lowest bit of one byte. Every byte in turn must be covered by the check,
            // in the plain form as well.
            edited[place] ^= 1;
            Files::Write(path, edited);
            EXPECT_NE(FailureOf([&] { slot.ReadAll(); }), "") << place;
        }
        slot.Delete();
    }
}

TEST_F(SaveFileTest, OpensOnlyWithItsPassword)
{
    const SaveFile slot(Folder / "slot");
    slot.Write({{"game", "gold"}});
    SaveFile::SetPassword("toad8");
    EXPECT_NE(FailureOf([&] { slot.ReadAll(); }), "");
    SaveFile::SetPassword("frog7");
    EXPECT_EQ(slot.ReadAll()["game"], "gold");
}

TEST_F(SaveFileTest, TriesAgainWhatAFullDiskRefused)
{
    const SaveFile slot(Folder / "slot"), first(Folder / "first");
    slot.Write({{"game", "old"}, {"world", "old"}});
    ASSERT_TRUE(SaveFile::Flush());
    {
        // Write does not throw here. What the disk refused stays in memory, where Exists and
        // ReadAll find it, and Problem tells of it until a later write succeeds.
        const FullDisk full;
        first.Write({{"game", "begun"}});
        EXPECT_TRUE(first.Exists()) << "it would be begun anew";
        EXPECT_EQ(first.ReadAll()["game"], "begun");
        slot.Write({{"game", "new"}});
        EXPECT_EQ(slot.ReadAll()["game"], "new");
        EXPECT_NE(SaveFile::Problem(), "");
    }
    // The copy has another path, for which nothing is held in memory, so it shows what the disk
    // really has.
    Files::Copy(Folder / "slot", Folder / "disk");
    EXPECT_EQ(SaveFile(Folder / "disk").ReadAll()["game"], "old");

    // Only world is given, but game must come out as "new" too, from the attempt that failed.
    // Flush also writes first, which nobody touched again.
    slot.Write({{"world", "new"}});
    EXPECT_EQ(slot.ReadAll()["game"], "new");
    EXPECT_EQ(slot.ReadAll()["world"], "new");
    EXPECT_EQ(SaveFile::Problem(), "");
    EXPECT_TRUE(SaveFile::Flush());
    EXPECT_TRUE(Files::Exists(Folder / "first"));
}

TEST_F(SaveFileTest, NeverWritesOverAFileItCannotRead)
{
    Files::Write(Folder / "slot", "scribble");
    const SaveFile slot(Folder / "slot"), backup(Folder / "backup");
    // The content cannot be read, so there is nothing to merge the new text into. Write stays
    // silent about it, and Flush reports it with false.
    slot.Write({{"game", "new"}});
    EXPECT_FALSE(SaveFile::Flush());
    EXPECT_EQ(Files::Read(Folder / "slot"), "scribble");

    // Once the backup is back, nothing of that attempt gets into it.
    backup.Write({{"game", "saved"}});
    backup.ReadAll();
    backup.CopyTo(slot);
    slot.Write({{"world", "lair"}});
    EXPECT_EQ(slot.ReadAll()["game"], "saved");
}

TEST_F(SaveFileTest, MakesGoodWhatWasDamagedWhileTheGameRan)
{
    const SaveFile slot(Folder / "slot");
    // Here the game knew the content before the damage, so the next write can restore both texts,
    // even world, which it is not given. The second round deletes the file instead.
    for (const char* damage : {"scribble", ""})
    {
        slot.Write({{"game", "gold"}, {"world", "lair"}});
        ASSERT_TRUE(SaveFile::Flush());
        *damage ? Files::Write(Folder / "slot", damage) : Files::Delete(Folder / "slot");
        slot.Write({{"game", "more"}});
        EXPECT_EQ(slot.ReadAll()["game"], "more");
        EXPECT_EQ(slot.ReadAll()["world"], "lair");
    }
}

// ------------------------------------------------------------------------- killed while saving

static constexpr const char* DoomedFolder = "TARNHOLT_DOOMED_FOLDER";

// Both texts of a save carry its number.
TEST(Doomed, DISABLED_SavesUntilItIsKilled)
{
    const char* folder = std::getenv(DoomedFolder);
    ASSERT_TRUE(folder);
    SaveFile::SetPassword("frog7");
    const SaveFile slot(Files::Path(folder) / "slot");
    // Goes on from the last save, so the numbers grow across all the killings. The spaces behind
    // the number end what stoi reads.
    int number = slot.Exists() ? std::stoi(slot.ReadAll()["game"]) : 0;
    for (;;)
    {
        const std::string text = std::to_string(++number);
        slot.Write({{"game", text + std::string(100000, ' ')}, {"world", text}});
        // A number is told only after its Flush succeeded, so it is a promise. Two of three saves
        // are not flushed here, so the kill can meet pending ones too.
        if (number % 3 == 0 && SaveFile::Flush())
            DoomedProcess::Tell(number);
    }
}

TEST_F(SaveFileTest, OpensAfterAHundredKillings)
{
    setenv(DoomedFolder, Folder.c_str(), 1);
    const SaveFile slot(Folder / "slot");
    std::mt19937 random(7);
    for (int killed = 0; killed < 100; ++killed)
    {
        DoomedProcess doomed("Doomed.*");
        doomed.WaitUntilItTells();
        const int safe = doomed.KillAfter(std::chrono::microseconds(random() % 8000));

        const auto texts = slot.ReadAll();
        // Equal numbers show that both texts are of one save. It may be newer than the last number
        // told, as a save can reach the disk before it is told, but never older.
        ASSERT_EQ(std::stoi(*texts.Find("game")), std::stoi(*texts.Find("world")));
        ASSERT_GE(std::stoi(*texts.Find("world")), safe);
    }
}

TEST_F(Storage, BelongsToTheFirstProgramThatClaimsIt)
{
    {
        // The second claim is refused though it comes from the same process.
        const FolderClaim first(Folder), second(Folder);
        EXPECT_FALSE(first.IsRefused());
        EXPECT_TRUE(second.IsRefused());
    }
    EXPECT_FALSE(FolderClaim(Folder).IsRefused()) << "the first one is over";
    EXPECT_FALSE(FolderClaim(Folder / "nowhere").IsRefused());
}
