/*
 * Writes sound and broken maps into a temporary folder and checks how they are listed, named,
 * recorded, played from their window and made ready for publishing. Further tests hand level texts
 * to the reader without a file. A text goes through LevelSource, which yields a FieldData or
 * throws a LevelError, and then on to LevelWays, which finds the routes. Remarks made on the way
 * end up in a LevelRemarks that is alive at that moment. The selected stage, the language, the log
 * listener and the current folder belong to the whole process, so tests that change them put them
 * back.
 */
#include "../battle/BattleFixture.h"
#include "../battle/level/DrawnLevels.h"
#include "profile/parts/UserGameProfile.h"

#include "battle/level/LevelRemarks.h"
#include "battle/level/LevelSource.h"
#include "battle/level/LevelWays.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "engine/math/Random.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Collection.h"
#include "engine/storage/Files.h"
#include "engine/storage/Resources.h"
#include "engine/ui/UIButton.h"
#include "online/maps/DownloadedMapWindow.h"
#include "online/maps/MapPublishing.h"
#include "profile/UserProfile.h"
#include "profile/parts/ProfileParts.h"
#include "ui/framework/MessageBox.h"

#include <gtest/gtest.h>

#include <fmt/ranges.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace
{
// Rows, the top one first, with a title.
std::string Map(const std::string& title, const std::string& more = "")
{
    // What comes as more is set in front of the route as it is, so it has to be whole JSON members
    // with a comma at the end, such as "difficultyFactor": 4 and a comma. The title is not escaped
    // either: a backslash and an n in it reach the reader as a JSON line break.
    return R"({"title": ")" + title + R"(", )" + more + R"("route": [["A", "9"]],
               "field": ["11111111", "1A000331", "1A000391", "11111331", "11111111"]})";
}

// Gives a test the loaded game data and an empty folder for its maps. Tests save texts there and
// let CreatedMaps read the folder as a whole.
class OwnMaps : public testing::Test
{
protected:
    void SetUp() override
    {
        Template::SetFolders({Resources::Root() / "templates"});
        DataManager::Init();
        Files::MakeFolder(Folder);
    }
    // The tests of one process share the folder's name, so a map left behind would turn up in the
    // listing of the next test.
    void TearDown() override { Files::Delete(Folder); }

    void Save(const std::string& file, const std::string& text) const
    {
        Files::Write(Folder / file, text);
    }
    std::vector<std::string> Titles() const
    {
        std::vector<std::string> titles;
        for (const DownloadedMapInfo& map : CreatedMaps::Read(Folder).Maps)
            titles.push_back(map.Title);
        return titles;
    }

    // The process number keeps test programs that run side by side out of each other's folder.
    const fs::path Folder = fs::temp_directory_path() / ("maps-" + std::to_string(::getpid()));
};

// The world is needed for the search only; the ways are returned by value and outlive it.
std::vector<LevelWay> WaysOf(const FieldData& level)
{
    World world;
    return LevelWays::Of(level, world);
}

// As the list tells them.
std::string RemarksOn(const std::string& text)
{
    // It is handed to nobody: remarks reach it because it exists while the level is read and its
    // ways are sought. It therefore has to be created before both.
    const LevelRemarks remarks;
    std::string refusal;
    try
    {
        // The ways themselves are dropped. They are sought because some remarks, such as those on
        // a closed route, come from the search and not from the reading.
        WaysOf(LevelSource::ReadFieldData(text));
    }
    catch (const LevelError& error)
    {
        // A refusal ends the work on the level but not the remarks made before it, so it is put in
        // front of them. An empty result thus means neither refusal nor remark.
        refusal = "refused: " + error.Told + "\n";
    }
    return refusal + fmt::format("{}", fmt::join(remarks.All(), "\n"));
}

// Puts the given number of random faults into a copy of the text. They strike one after the other,
// so a later one can hit what an earlier one left. The text must not be empty, as each fault needs
// a place in it.
std::string Damaged(std::string text, int faults, Random& random)
{
    for (; faults > 0; --faults)
    {
        const auto place = static_cast<std::size_t>(random.Next(static_cast<int>(text.size())));
        switch (random.Next(4))
        {
        case 0:
            // Any byte may come out, so the text can stop being valid UTF-8 as well as valid JSON.
            text[place] = static_cast<char>(random.Next(256));
            break;
        case 1:
            // A length of 0 changes nothing, and one that reaches past the end just cuts off the
            // rest.
            text.erase(place, static_cast<std::size_t>(random.Next(40)));
            break;
        case 2:
            // Repeats up to 30 characters from half way to the place: at place 100 these are
            // characters 50 to 79. This makes for doubled names and brackets that do not match.
            text.insert(place, text.substr(place / 2, 30));
            break;
        default:
            // Takes the first digit from the place onwards and leaves the text alone if there is
            // none. Only one digit is replaced, so 12 can become -12 or 20000000002, which is more
            // than 32 bits hold. Such a text often remains valid JSON and gets past the parser to
            // the checks behind it.
            if (const auto digit = text.find_first_of("0123456789", place); digit != text.npos)
                text.replace(digit, 1, random.Next(2) ? "-1" : "2000000000");
        }
    }
    return text;
}

// Replaces the first occurrence only. If there is none, the expectation names the text that was
// sought before replace throws at npos, so a case whose sample has changed does not pass
// unnoticed.
std::string Changed(std::string text, const std::string& from, const std::string& to)
{
    const auto place = text.find(from);
    EXPECT_NE(place, text.npos) << from;
    return text.replace(place, from.size(), to);
}
} // namespace

TEST_F(OwnMaps, AreListedByTitleAndThenByFile)
{
    // Saved in another order than the expected one: by title and then by file it has to be a, b,
    // d, c.
    Save("c.ldtkl", Map("Zoo"));
    Save("b.ldtkl", Map("Attic"));
    Save("a.ldtkl", Map("Attic", "\"difficultyFactor\": 4, "));
    // The fourth row loses its last character. Such a map stays in the list, with its fault told,
    // unlike the files that are left out altogether.
    Save("d.ldtkl", Changed(Map("Cellar"), "11111331", "1111133"));
    // Lacks the ending of a map, so it has to be missing from the titles.
    Save("notes.txt", "Draw more.");
    const auto listing = CreatedMaps::Read(Folder);
    ASSERT_EQ(Titles(), (std::vector<std::string>{"Attic", "Attic", "Cellar", "Zoo"}));
    EXPECT_EQ(listing.Maps[0].FileName, "a.ldtkl");
    EXPECT_EQ(listing.Maps[0].DifficultyFactor, 4);
    EXPECT_EQ(listing.Maps[1].DifficultyFactor, 1);
    EXPECT_EQ(listing.Maps[1].Listed, "Attic (b)") << "to tell it from the other one";
    EXPECT_EQ(listing.Maps[2].Listed, "Cellar");
    EXPECT_EQ(listing.Maps[2].Fault, "Row 4 of the ground: 7 long, and the ground is 8 wide");
    EXPECT_EQ(listing.Maps[3].Fault, "");

    // The last argument puts the highest first: the 4 of a.ldtkl comes before the 1 of b.ldtkl.
    const auto hardest =
        DownloadedMapWindow::Sort(listing.Maps, DownloadedMapWindow::Sorting::Tier, true);
    EXPECT_EQ(hardest[0].FileName, "a.ldtkl");
    EXPECT_EQ(hardest[1].FileName, "b.ldtkl");

    // The stage has to lead back to its file, since its UniqueID is the same for created maps in
    // general and does not tell them apart.
    const StageData stage = listing.Maps[0].Stage();
    EXPECT_TRUE(stage.IsCreatedMap);
    EXPECT_EQ(stage.UniqueID, "CreatedMap");
    EXPECT_EQ(LevelSource::LevelOf(stage).Title, "Attic");
}

TEST_F(OwnMaps, LeaveOutWhatIsNoLevelAndSayWhy)
{
    // Without the comma after the title the text is no JSON, so there is not even a title to list
    // it by.
    Save("comma.ldtkl", Changed(Map("Comma"), "\"Comma\",", "\"Comma\""));
    // A title of nothing but blanks counts as none.
    Save("nameless.ldtkl", Map("  "));
    Save("large.ldtkl", Map("Large"));
    // 20 GB against a limit of 16 MB: the size has to be looked at before the content, or the
    // reader would try to load it all.
    fs::resize_file(Folder / "large.ldtkl", 20ll << 30); // takes no room on the disk
    Files::MakeFolder(Folder / "folder.ldtkl");
    // Opening a pipe for reading waits until somebody writes to it. If the listing tried that, the
    // test would hang instead of failing.
    ASSERT_EQ(mkfifo((Folder / "pipe.ldtkl").c_str(), 0600), 0);
    fs::create_symlink(Folder / "nothing", Folder / "link.ldtkl");
    const auto listing = CreatedMaps::Read(Folder);
    EXPECT_TRUE(listing.Maps.empty());
    // Three and no more: the folder, the pipe and the link to nothing have the right ending but
    // are passed over without a word. The reasons come in the order of the file names.
    ASSERT_EQ(listing.LeftOut.size(), 3u);
    EXPECT_TRUE(listing.LeftOut[0].starts_with("comma.ldtkl: ")) << listing.LeftOut[0];
    EXPECT_EQ(listing.LeftOut[1], "large.ldtkl: The file has more than 16 MB");
    EXPECT_EQ(listing.LeftOut[2], "nameless.ldtkl: no title given");

    // One that was replaced while the player looked at it
    EXPECT_THROW(LevelSource::GetFieldData(Folder, "pipe.ldtkl"), LevelError);
}

// A map has two names. The Title keeps its signs and is merely put on one line and shortened; the
// Name of its stage also loses the signs that could mean something in a text of the game.
TEST_F(OwnMaps, ShowTheirTitleAsItIsAndAreCalledNothingElseElsewhere)
{
    Save("a.ldtkl", Map("@UI_Shop"));
    // The line break becomes a blank in both names. The Name also loses ^ and <, while the >
    // stays, as it opens nothing.
    Save("b.ldtkl", Map("Red^CFF0000FF\\nand <b>"));
    // Of 300 letters 40 remain, followed by the sign for what was cut.
    Save("c.ldtkl", Map(std::string(300, 'x')));
    const auto maps = CreatedMaps::Read(Folder).Maps;
    ASSERT_EQ(maps.size(), 3u);
    EXPECT_EQ(maps[0].Title, "@UI_Shop");
    EXPECT_EQ(maps[0].Stage().Name, "UI_Shop");
    EXPECT_EQ(maps[1].Title, "Red^CFF0000FF and <b>");
    EXPECT_EQ(maps[1].Stage().Name, "RedCFF0000FF and b>");
    EXPECT_EQ(maps[2].Title, std::string(40, 'x') + "…");
}

TEST_F(OwnMaps, ByTheThousandAndBrokenDoNoHarm)
{
    constexpr int Count = 10000;
    // Three sound texts, taken in turn: one in rows, one of a drawn level, and one whose only wave
    // asks for a million peasants.
    const std::string sound[] = {DrawnLevels::Rows, DrawnLevels::WithEverything().Text(),
                                 Map("Million", R"("waves": [{"wave": 1, "spawn": [
                                     {"type": "Peasant", "count": 1000000}]}], )")};
    // The fixed seed gives the same damage in each run, so a failure can be repeated.
    Random random(1);
    for (int i = 0; i < Count; ++i) // they need not last
        Files::AppendLine(Folder / (std::to_string(i) + ".ldtkl"),
                          Damaged(sound[i % std::size(sound)], random.Next(0, 4), random));
    const auto listing = CreatedMaps::Read(Folder);
    // More than 3333 have to be listed, or the loop below would prove little. That many also make
    // its step at least 33.
    EXPECT_GT(listing.Maps.size(), std::size_t{Count / 3});
    const LevelRemarks unread;
    constexpr std::size_t Looks = 100; // that somebody has at the list
    for (std::size_t i = 0; i < listing.Maps.size(); i += listing.Maps.size() / Looks)
    {
        const DownloadedMapInfo& map = listing.Maps[i];
        // A map with a fault is listed but not meant to be read as a level.
        if (!map.Fault.empty())
            continue;
        // Reads the file once more, as a player's choice would. A way that is found holds at least
        // one step, which others rely on when they ask for its first or last.
        for (const LevelWay& way : WaysOf(LevelSource::GetFieldData(map.Path, map.FileName)))
            EXPECT_FALSE(way.Steps.empty()) << map.FileName;
    }
}

TEST_F(OwnMaps, ArePlayedFromTheirWindowAsTheyWereSavedLast)
{
    const fs::path before = fs::current_path();
    // The folder of the created maps is asked for after the move, so that it lies in the temporary
    // folder and not among real maps. The old place is taken again before TearDown deletes the one
    // stood in.
    fs::current_path(Folder);
    const fs::path place = CreatedMaps::Folder();
    Files::Write(place / "a.ldtkl", Map("Attic"));
    Files::Write(place / "b.ldtkl", Map("Cellar"));
    {
        // The block ends the world, and the window on its screen, before the current folder
        // changes back.
        World world;
        auto& window = *Spawn<DownloadedMapWindow>("DownloadedMapWindow", world.Screen());
        std::string played;
        // Reads the title from the stage that is handed over, so it shows which state of the file
        // would be played.
        DownloadedMapWindow::StageWanted.Set(
            &window, [&](const StageData& stage) { played = LevelSource::LevelOf(stage).Title; });
        window.ShowWithoutTransition();
        const auto press = [&](std::string_view name) {
            window.GetObject().FindChild(name)->GetComponent<UIButton>()->Click();
        };
        // The second row is Cellar, as the rows are sorted by title. Its file is then replaced
        // while it is still the chosen one, and Play has to take the new content.
        press("Contents/List/View/Rows/Map2");
        Files::Write(place / "b.ldtkl", Map("Cave"));
        press("Contents/Map/Play");
        EXPECT_EQ(played, "Cave");

        // Shown anew, as Play came before.
        window.ShowWithoutTransition();
        press("Contents/Map/Publish");
        EXPECT_TRUE(Files::Exists(CreatedMaps::Root() / "Upload/b.ldtkl"));
        EXPECT_TRUE(MessageBox::CurrentMessageBox()) << "he would take it for published";
    }
    fs::current_path(before);
}

// Created maps share one UniqueID, so a record has to know which of them it belongs to.
TEST_F(OwnMaps, KeepARecordOnlyWhereItWasEarned)
{
    UserProfile::InitForTitle();
    StageRecords& game = UserProfile::Instance()->Game;
    Save("a.ldtkl", Map("Attic"));
    Save("b.ldtkl", Map("Cellar"));
    const auto maps = CreatedMaps::Read(Folder).Maps;
    // In the second round the first map must have no record any more although it earned one: there
    // is room for one created map, and the latest takes it.
    for (const std::size_t played : {0, 1})
    {
        // The call below is given only the shared UniqueID; the selected stage tells which map was
        // played.
        UserProfile::SelectedStageData = maps[played].Stage();
        game.SetCustomStageClearInfo("CreatedMap", {.EXP = 100, .IsEndless = true});
        EXPECT_EQ(game.RecordOf(maps[played].Stage())->MaxEndlessEXP, 100);
        EXPECT_FALSE(game.RecordOf(maps[1 - played].Stage()));
        ProfileParts later; // the game was closed meanwhile
        // Writes the profile and reads it into fresh parts, which shows that the tie between
        // record and map is saved too.
        later.Read(UserProfile::Instance()->Parts.Write());
        EXPECT_TRUE(later.Game.RecordOf(maps[played].Stage()));
    }
    // Both are shared by the process and would otherwise reach the next test.
    UserProfile::SelectedStageData.reset();
    UserProfile::InitForTitle();
}

// Renewed takes the stage of a battle that begins again and reads its file once more, so a new
// title and a new difficulty count from then on.
TEST_F(OwnMaps, AreCalledAndGradedAnewWhenTheyBeginAgain)
{
    Save("a.ldtkl", Map("Attic"));
    const StageData before = CreatedMaps::Read(Folder).Maps.at(0).Stage();
    Save("a.ldtkl", Map("Loft", "\"difficultyFactor\": 4, "));
    const StageData after = CreatedMaps::Renewed(before);
    EXPECT_EQ(after.Name, "Loft");
    EXPECT_EQ(after.BaseDifficultyFactor, 4);
    EXPECT_EQ(LevelSource::LevelOf(after).Title, "Loft");
    // The file can no longer be read, so the stage is returned as it was given: Loft from the last
    // good reading, not Attic from the first.
    Save("a.ldtkl", "{");
    EXPECT_EQ(CreatedMaps::Renewed(after).Name, "Loft");
}

// Whatever is wrong with them: what passes the check can be fought on.
TEST(OwnLevel, IsPlayedWhateverNumbersItHolds)
{
    constexpr int Count = 400;
    const LevelRemarks unread;
    Random random(2);
    int played = 0;
    for (int i = 0; i < Count; ++i)
    {
        const std::string& sound = i % 2 ? DrawnLevels::Rows : DrawnLevels::WithEverything().Text();
        FieldData level;
        try
        {
            // At least one fault goes in. Being refused is a good outcome here and just does not
            // count as played; another exception would fail the test.
            level = LevelSource::ReadFieldData(Damaged(sound, random.Next(1, 3), random));
        }
        catch (const LevelError&)
        {
            continue;
        }
        // Names the round in a failure, which together with the fixed seed finds the level again.
        SCOPED_TRACE(i);
        BattleFixture battle(std::move(level));
        SpawnData peasants;
        peasants.Count = 3;
        battle.Rule({peasants}).StartBattle();
        battle.Wait(2);
        ++played;
    }
    // More than 66 of the 400 have to get as far as a battle. Otherwise a reader that refuses
    // everything would pass.
    EXPECT_GT(played, Count / 6);
}

TEST(OwnLevel, IsToldByNameWhatIsMisspelt)
{
    Template::SetFolders({Resources::Root() / "templates"});
    DataManager::Init();
    using DrawnLevels::Rows, DrawnLevels::Entity;
    // Lets a case change a fresh drawn level before it becomes text, so the cases do not touch
    // each other's level.
    const auto drawn = [](auto change) {
        auto level = DrawnLevels::LDtk();
        change(level);
        return level.Text();
    };
    // Each text has one mistake, next to the remark it has to cause. The remark needs to occur
    // somewhere in what is told, so others may stand beside it.
    const std::pair<std::string, std::string> cases[] = {
        {Changed(Rows, "\"startGold\"", "\"startGould\""),
         "‘startGould’ is unknown. Do you mean ‘startGold’?"},
        {Changed(Rows, "\"Skeleton\"", "\"Skeletton\""),
         "‘Skeletton’ is unknown. Do you mean ‘Skeleton’?"},
        {Changed(Rows, "\"Tomb\"", "\"Tomp\""), "There is no thing ‘Tomp’"},
        {Changed(Rows, "\"prison\"", "\"prisson\""), "There is no tileset ‘prisson’"},
        {Changed(Rows, "\"route\"", "\"routes\""), "‘routes’ is unknown. Do you mean ‘route’?"},
        {Changed(Rows, "[\"A\", \"9\"]", "[\"D\", \"9\"]"),
         "Route 1 is replaced by another: the entrance is missing"},
        {Changed(Rows, "[\"A\", \"9\"]", "[\"A\", \"8\"]"),
         "Route 1 leads to portal 2, which you have to place yourself"},
        {drawn([](auto& level) { level.Entities.push_back(Entity("Tomb", 5, 5)); }),
         "Left out: Tomb (no such kind)"},
        {drawn([](auto& level) {
             level.Settings.push_back({"AllowedUnitTypes", R"(["Knigth"])"});
         }),
         "There is no creature ‘Knigth’"},
        {Changed(drawn([](auto&) {}), "\"__cWid\":12", "\"__gridSize\":16,\"__cWid\":12"),
         "refused: A cell of the layer ‘Entities’ measures 16 px, and has to measure 32"},
        {Changed(Rows, "[0, \"Knight\"]", "[\"Skeleton\", \"Knight\"]"),
         "Left out: allowed creature 1 (fights for you)"},
        {Changed(Rows, "{\"type\": \"Torch\",", "{\"type\": \"FloorDecal\","),
         "Left out: thing 1 (no such picture)"},
        {drawn([](auto& level) {
             // The first cage takes the cell and the second is left out, so one alone would cause
             // no remark.
             for (int i = 0; i < 2; ++i)
                 level.Entities.push_back(Entity("Cage", 5, 5));
         }),
         "Left out: Cage (something else stands there)"},
        {drawn([](auto& level) {
             for (int column : {3, 4})
                 level.Entities.push_back(Entity("BisonExit", column, 5, {{"Index", "1"}}));
         }),
         "Several things of the kind BisonExit have the Index 1"},
        {R"({"iid": "x", "defs": {}, "levels": []})", "refused: This is a whole project"}};
    for (const auto& [text, remark] : cases)
        EXPECT_NE(RemarksOn(text).find(remark), std::string::npos)
            << RemarksOn(text) << "\nnot: " << remark;
    // Compared as a whole, unlike the cases above: a sound map must cause no remark at all.
    EXPECT_EQ(RemarksOn(Map("Sound")), "");
    EXPECT_EQ(RemarksOn(Map("Sound", "\"StartGold\": 300, ")), "") << "that works as well";

    // The same cases in another language: none of the English remarks may remain, so one that was
    // not translated shows up here.
    TextManager::SetLanguage(LanguageType::German);
    for (const auto& [text, remark] : cases)
        EXPECT_EQ(RemarksOn(text).find(remark), std::string::npos) << remark;
    // The language holds for the whole process, and the other tests compare English remarks.
    TextManager::SetLanguage(LanguageType::English);
}

TEST(OwnLevel, ShowsItsWayOrWhereItIsMissing)
{
    const auto waysOf = [](std::vector<std::string> rows) { return WaysOf(LevelOf(rows)); };
    // Cells count their rows from the bottom, while the text begins at the top. The 9 is in column
    // 7 of the third row of four, which makes it the cell 7, 1.
    const auto open = waysOf({"111111111", //
                              "1A0000331", //
                              "1A0000391", //
                              "111111331"});
    ASSERT_EQ(open.size(), 1u);
    EXPECT_FALSE(open[0].Gap);
    EXPECT_EQ(open[0].Steps.front().Column, 1);
    EXPECT_EQ(open[0].Steps.back(), (Cell{7, 1}));

    // A wall in column 5 parts the corridor. The gap names the cells on both sides, columns 4 and
    // 6, and the steps still lead from the entrance up to the first of them.
    const auto closed = waysOf({"111111111", //
                                "1A0001331", //
                                "1A0001391", //
                                "111111331"});
    ASSERT_EQ(closed.size(), 1u);
    ASSERT_TRUE(closed[0].Gap);
    EXPECT_EQ(closed[0].Gap->first.Column, 4);
    EXPECT_EQ(closed[0].Gap->second.Column, 6);
    EXPECT_EQ(closed[0].Steps.back(), closed[0].Gap->first);

    EXPECT_TRUE(waysOf({"1A000"}).empty()) << "the player places the portal";
}

TEST(OwnLevel, HasAWayAlsoWhereSomethingBarsItAtFirst)
{
    // The lower row is walled from column 2 to 4, so the way has to pass the upper one. What is
    // put into row 2, column 3 therefore bars the whole corridor.
    FieldData corridor = LevelOf({"1111111111", "1A00000331", "1A11100391", "1111111331"});
    FieldData withTreasure = corridor, withWall = corridor, withSecret = corridor,
              withCracks = corridor;
    DecorationData treasure;
    treasure.Type = "Treasure";
    treasure.Row = 2;
    treasure.Col = 3;
    withTreasure.Decorations = {treasure};
    MovingPlatformData wall;
    wall.Row = 2;
    wall.Col = 3;
    wall.Terrain = {"1"};
    wall.RouteH = {1};
    wall.RouteV = {0};
    // This level has its copy of the wall before the lines below turn the same wall into a secret
    // one.
    withWall.MovingPlatformDatas = {wall};
    wall.CoverObjectsBelow = true;
    wall.UncoverConditions.resize(1);
    withSecret.MovingPlatformDatas = {wall};
    // Field counts its rows from the top, so index 1 is the same row as Row 2 of the treasure and
    // the wall.
    withCracks.Field[1][3] = '@';
    const std::string later = "Route 1 is closed until something is out of its way";
    // All five keep a complete way to the portal; only the remark differs. The moving wall causes
    // none, as the route is not held to be closed by it.
    for (const auto& [level, told] : {std::pair{corridor, std::string()},
                                      {withTreasure, later},
                                      {withWall, ""},
                                      {withSecret, later},
                                      {withCracks, "Only Diggers get through on route 1"}})
    {
        const LevelRemarks remarks;
        const auto ways = WaysOf(level);
        ASSERT_EQ(ways.size(), 1u);
        EXPECT_FALSE(ways[0].Gap) << told;
        EXPECT_EQ(ways[0].Steps.back(), (Cell{8, 1})) << told;
        EXPECT_EQ(fmt::format("{}", fmt::join(remarks.All(), "\n")), told);
    }
}

TEST(OwnLevel, IsReadyForOthersOnceItHasAPlainTitle)
{
    using enum MapPublishing::For;
    World world;
    FieldData level = LevelSource::ReadFieldData(Map("Attic2"));
    // Only publishing looks at the title; for playing each of them will do. Attic2 shows that a
    // digit is no objection, so Test1 is refused for its word.
    for (const auto& [title, objection] : {std::pair{"Attic2", ""},
                                           {"Test1", "@UI_Workshop_TitleTest"},
                                           {" ", "@UI_Workshop_TitleEmpty"},
                                           {"The Attic", "@UI_Workshop_TitleEnglish"},
                                           {"Ätzend", "@UI_Workshop_TitleEnglish"}})
    {
        level.Title = title;
        EXPECT_EQ(MapPublishing::Objection(level, Publishing, world), objection) << title;
        EXPECT_EQ(MapPublishing::Objection(level, Playing, world), "") << title;
    }
    level.Routes.clear();
    EXPECT_EQ(MapPublishing::Objection(level, Playing, world), "@UI_Workshop_RouteWarning");
    // The routes are still missing as well, but the entrance is told first.
    level.Field = {"0000"};
    EXPECT_EQ(MapPublishing::Objection(level, Playing, world), "@UI_Workshop_EntranceWarning");
}

// What a map maker begins with.
static fs::path Documents() { return Resources::Root() / "../../../docs/maps"; }

// As the editor fills it in; a list begins empty.
static std::string DefaultOf(const Json& field)
{
    // Has to come before the look at the default, as a list is written empty whatever its default
    // says.
    if (field.Find("isArray")->Bool())
        return "[]";
    const Json* filled = field.Find("defaultOverride");
    if (filled->Is(Json::Type::Null))
        return "null";
    // The first entry of params holds the value. Its type decides how it is written: text needs
    // quotes in JSON, the others do not.
    const Json& value = *filled->Find("params")->begin();
    return value.Is(Json::Type::Text)   ? fmt::format("\"{}\"", value.Text())
           : value.Is(Json::Type::Bool) ? fmt::format("{}", value.Bool())
                                        : fmt::format("{}", value.Real());
}

static DrawnLevels::FieldValues DefaultsOf(const Json& fields)
{
    DrawnLevels::FieldValues values;
    for (const Json& field : fields)
        values.push_back({std::string(field.Find("identifier")->Text()), DefaultOf(field)});
    return values;
}

// A hall with all of it, in rows of its own, and with one track.
static std::string LevelWithAllOf(const Json& offers)
{
    // Rows counted from the top: one for the track and one for the bison, both below the first
    // rows of the grid.
    constexpr int Track = 18, Beside = 16;
    DrawnLevels::LDtk level{.Width = 44, .Height = 21};
    level.Settings = DefaultsOf(*offers.Find("levelFields"));
    // Ground is one long list, row after row. The track fills columns 2 to 41, which are the
    // entries 794 to 833.
    for (int column = 2; column < level.Width - 2; ++column)
        level.Ground[Track * level.Width + column] = 6;
    level.Entities.clear();
    int count = 0;
    for (const Json& thing : *offers.Find("entities"))
    {
        const std::string kind(thing.Find("identifier")->Text());
        const bool isEnd = kind.ends_with("Exit");
        // Eight to a row, five cells apart: the tenth thing, with count 9, comes to column 8, row
        // 9. Things with a place of their own do not raise the count and so leave no hole.
        Cell place{3 + count % 8 * 5, 4 + count / 8 * 5};
        // These need a certain place. Minecarts and bison start in column 2 and have their exits
        // in column 41, where the track begins and ends.
        if (kind == "Entrance")
            place = {0, 1};
        else if (kind == "Portal")
            place = {level.Width - 3, 2};
        else if (kind == "Torch")
            place = {20, 1};
        else if (kind.starts_with("Minecart") || kind.starts_with("Bison"))
            place = {isEnd ? level.Width - 3 : 2, kind.starts_with("Bison") ? Beside : Track};
        else
            ++count;
        level.Entities.push_back(DrawnLevels::Entity(
            kind.c_str(), place.Column, place.Row, DefaultsOf(*thing.Find("fieldDefs")),
            static_cast<int>(thing.Find("width")->Whole()),
            static_cast<int>(thing.Find("height")->Whole())));
    }
    return level.Text();
}

TEST(OwnLevel, HoldsAllThatItsProjectOffersAndIsPlayedForAMinute)
{
    const JsonDocument project(Files::ReadText(Documents() / "Tarnholt.ldtk"));
    const std::string text = LevelWithAllOf(*project.Root().Find("defs"));
    EXPECT_EQ(RemarksOn(text), "");

    std::string complaints;
    // Set before the battle is built, so that complaints from its construction count too.
    ListenToLog([&](LogLevel level, std::string_view line) {
        const bool isOfSilence = line.find("no sound") != line.npos || // none is loaded here
                                 line.find("no music") != line.npos;
        if (level != LogLevel::Info && !isOfSilence)
            complaints += std::string(line) + "\n";
    });
    BattleFixture battle(LevelSource::ReadFieldData(text));
    // A thing the game could not set up would be missing from its cell. Torches and groups of
    // units are excused, as they are not looked for there.
    for (const DecorationData& thing : *Field::Instance()->GetFieldData().Decorations)
        EXPECT_TRUE(thing.Type == "Torch" || thing.Type == "UnitGroup" || // who came
                    battle.At({thing.Col, thing.Row}).InstalledDecoration())
            << thing.Type;
    GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}, {5, UnitType::Knight, 0}});
    manager.StartBattle();
    battle.Wait(60);
    // The listener writes to a local string, so it has to be gone before the test ends.
    ListenToLog(nullptr);
    EXPECT_EQ(complaints, "");
    // A quiet log would also suit a battle in which nothing happens, so something must have leaked
    // as well.
    EXPECT_GT(manager.Record.Leaks, 0);
}

TEST(OwnLevel, IsDrawnWithAProjectWhoseListsHoldOnlyWhatTheGameKnows)
{
    const JsonDocument project(Files::ReadText(Documents() / "Tarnholt.ldtk"));
    const std::vector<std::string> tilesets = DataManager::GetTilesetNames();
    for (const Json& names : *project.Root().Find("defs")->Find("enums"))
        for (const Json& value : *names.Find("values"))
        {
            const std::string_view list = names.Find("identifier")->Text(),
                                   name = value.Find("id")->Text();
            // Looked up only for the list of visitors. A name without a template yields null,
            // which counts as unknown.
            const auto isVisitor = [&] {
                const auto* kind = Template::Get<Unit>(fmt::format("Unit_{}", name));
                return kind && kind->Side() == SideType::Enemy;
            };
            // Tries each value against the list of the game that it stands for. Lists not named
            // here pass unchecked, so a new one needs its own line.
            EXPECT_TRUE(list == "UnitType"   ? FindValue<UnitType>(name).has_value()
                        : list == "Visitor"  ? isVisitor()
                        : list == "Picture"  ? Collection::Get("InGame").IdOf(name) >= 0
                        : list == "TrapType" ? FindValue<TrapType>(name).has_value()
                        : list == "PitType"  ? FindValue<PitType>(name).has_value()
                        : list == "Weather"  ? FindValue<WeatherEffectType>(name).has_value()
                        : list == "Tileset"  ? Contains(tilesets, std::string(name))
                                             : true)
                << list << ": " << name;
        }
}

TEST(OwnLevel, OfTheProjectInTheDocumentsIsWithoutFault)
{
    const fs::path folder = Documents() / "Tarnholt";
    const auto examples = Files::List(folder, "*.ldtkl");
    ASSERT_EQ(examples.size(), 2u);

    // The page beside them shows one that is written by hand.
    std::string page = Files::ReadText(Documents() / "README.md");
    // The first brace of the page has to be that of the map. This cut also removes the fence that
    // opens the block, so the next search finds the one that closes it.
    page.erase(0, page.find('{'));
    page.erase(page.find("```"));
    EXPECT_EQ(RemarksOn(page), "");
    // Asking with at makes a page whose map has no way fail instead of reading past the end.
    EXPECT_GE(WaysOf(LevelSource::ReadFieldData(page)).at(0).Steps.size(), 20u);
    for (const fs::path& file : examples)
    {
        EXPECT_EQ(RemarksOn(Files::ReadText(file)), "") << file;
        for (const LevelWay& way : WaysOf(LevelSource::GetFieldData(folder, file.filename())))
        {
            EXPECT_FALSE(way.Gap) << file;
            EXPECT_GE(way.Steps.size(), 20u) << file;
        }
    }
}
