/*
 * Lists the level files of a folder and turns them into stages. Read makes an entry of each file
 * with a title and checks its level: one that fails stays in the list with its fault, while a file
 * that can't be read or has no title goes to LeftOut with the reason. Stage makes the data for
 * playing from an entry, and Renewed goes back from such a stage to its file.
 */
#include "online/maps/DownloadedMapInfo.h"

#include "battle/level/LevelRemarks.h"
#include "battle/level/LevelSource.h"
#include "data/GameConstants.h"
#include "engine/core/Culture.h"
#include "engine/core/Format.h"
#include "engine/core/GameName.h"
#include "engine/core/Utf8.h"
#include "engine/storage/Files.h"

namespace fs = std::filesystem;

// Titles come from anybody.
static std::string InOneLine(std::string_view title)
{
    constexpr int MostLetters = 40;
    std::string line;
    for (int letters = 0; !title.empty(); ++letters)
    {
        // Counts the characters taken, blanks included. A title of exactly 40 stays whole, since
        // the loop ends before this test; with 41 it is cut.
        if (letters == MostLetters)
            return line + "…";
        const char32_t letter = TakeCharacter(title);
        // Blanks and control characters become spaces, and at the beginning they vanish: a line
        // break, "a", a tab and "b" give "a b". Several in a row inside the title stay several.
        if (letter > U' ')
            AppendCharacter(line, letter);
        else if (!line.empty())
            line += ' ';
    }
    while (line.ends_with(' '))
        line.pop_back();
    return line;
}

// Listed copies the title already cleaned, which works because Title is declared first. A
// difficulty of 0 or less counts as 1.
DownloadedMapInfo::DownloadedMapInfo(std::string_view title, const fs::path& file, float difficulty)
    : Title(InOneLine(title)), Listed(Title), Path(file.parent_path()), FileName(file.filename()),
      DifficultyFactor(difficulty > 0 ? difficulty : 1)
{}

std::string DownloadedMapInfo::StageID() const
{
    return UniqueIndex != 0 ? "Custom_" + std::to_string(UniqueIndex)
                            : std::string(GameConstants::Stage_Created);
}

StageData DownloadedMapInfo::Stage() const
{
    StageData stage;
    stage.UniqueID = StageID();
    // Elsewhere a name may be a key, and hold colours and signs.
    for (const char letter : Title)
        if (std::string_view("@$^<").find(letter) == std::string_view::npos)
            stage.Name += letter;
    stage.Desc = "@UI_CreatedMaps_Endless";
    stage.RootFolder = Path;
    stage.Level = FileName;
    stage.BaseDifficultyFactor = DifficultyFactor;
    stage.IsCreatedMap = UniqueIndex == 0;
    return stage;
}

fs::path CreatedMaps::Root() { return fs::absolute("created_maps"); }

fs::path CreatedMaps::Folder()
{
    const fs::path folder = Root() / GameName;
    try
    {
        Files::MakeFolder(folder);
    }
    catch (const std::exception& error)
    {
        LogWarning("[CreatedMaps] {}", error.what());
    }
    // The path is returned even if the folder couldn't be made, so a caller can't rely on its
    // existence.
    return folder;
}

CreatedMaps::Listing CreatedMaps::Read(const fs::path& folder)
{
    Listing listing;
    const LevelRemarks remarks; // each map tells its own when it is looked at
    const auto leaveOut = [&](const fs::path& file, std::string_view reason) {
        LogWarning("[CreatedMaps] {} is left out: {}", file.filename().string(), reason);
        listing.LeftOut.push_back(Format("{0}: {1}", file.filename().string(), reason));
    };
    for (const fs::path& file : Files::List(folder, "*.ldtkl"))
        try
        {
            FieldData level = LevelSource::ReadUnchecked(LevelSource::ReadOwnText(file));
            DownloadedMapInfo map(level.Title, file, level.DifficultyFactor);
            // Judges the cleaned title, so one of blanks alone counts as none.
            if (map.Title.empty())
            {
                leaveOut(file, LevelWords::Translated("it has no title"));
                continue;
            }
            // Has a try of its own because the title is known by now: a level that fails the check
            // keeps its row instead of being left out.
            try
            {
                CheckLevel(level);
            }
            catch (const LevelError& error)
            {
                map.Fault = error.Told;
            }
            listing.Maps.push_back(std::move(map));
        }
        catch (const LevelError& error)
        {
            leaveOut(file, error.Told);
        }
        catch (const std::exception& error)
        {
            leaveOut(file, error.what());
        }
    const auto isBefore = [](const DownloadedMapInfo& one, const DownloadedMapInfo& other) {
        return Culture::Current().IsBefore(one.Title, other.Title);
    };
    // Stable, so maps with the same title keep the order in which the files were listed.
    std::ranges::stable_sort(listing.Maps, isBefore);
    // Equal titles are neighbours after sorting, and both get their file's name: two called "Cave"
    // in a.ldtkl and b.ldtkl become "Cave (a)" and "Cave (b)". Among three the middle one is
    // written twice, but from Title, so with the same result.
    for (std::size_t i = 1; i < listing.Maps.size(); ++i)
        if (!isBefore(listing.Maps[i - 1], listing.Maps[i]))
            for (DownloadedMapInfo* map : {&listing.Maps[i - 1], &listing.Maps[i]})
                map->Listed =
                    Format("{0} ({1})", map->Title, fs::path(map->FileName).stem().string());
    return listing;
}

StageData CreatedMaps::Renewed(const StageData& stage)
{
    const fs::path file = fs::path(stage.RootFolder) / stage.Level;
    try
    {
        const FieldData level = LevelSource::ReadUnchecked(LevelSource::ReadOwnText(file));
        const DownloadedMapInfo map(level.Title, file, level.DifficultyFactor);
        // A title that has become empty leaves the stage as it was, just like a file that can't be
        // read.
        return map.Title.empty() ? stage : map.Stage();
    }
    catch (const std::exception&)
    {
        return stage; // whoever plays it is told why he can't
    }
}
