/*
 * Judges whether a level can be played or published, and prepares a publishable one by copying its
 * file into the upload folder. Objections and results are text keys or texts made from them, shown
 * in a message box. The upload info maps ids and file names to workshop numbers; here it only
 * decides which line is logged.
 */
#include "online/maps/MapPublishing.h"

#include "battle/level/LevelWays.h"
#include "data/TextKeys.h"
#include "data/levels/FieldData.h"
#include "data/texts/TextManager.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/scene/Object.h"
#include "engine/storage/Files.h"
#include "online/maps/DownloadedMapInfo.h"
#include "ui/framework/MessageBox.h"

#include <cctype>

// The first objection found is the one returned, so the order of the checks decides what the
// player reads.
std::string_view MapPublishing::Objection(const FieldData& level, For purpose, World& world)
{
    // Letters that are hex digits too, A to F in either case: '7' is no letter and 'G' no hex
    // digit. The sign is taken as unsigned because these functions don't accept negative values.
    const auto isEntrance = [](unsigned char sign) {
        return std::isalpha(sign) && std::isxdigit(sign);
    };
    if (std::ranges::none_of(level.Field,
                             [&](const auto& row) { return std::ranges::any_of(row, isEntrance); }))
        return "@UI_Workshop_EntranceWarning";
    if (level.Routes.empty())
        return "@UI_Workshop_RouteWarning";
    if (purpose == For::Playing)
        return {};

    // One way without a gap is enough. The list is checked for being empty because all_of is true
    // for an empty one, which would then count as an objection.
    const std::vector<LevelWay> ways = LevelWays::Of(level, world);
    if (!ways.empty() &&
        std::ranges::all_of(ways, [](const auto& way) { return way.Gap.has_value(); }))
        return "@UI_Workshop_RouteWarning";
    // Lower case lets one search find "Test" and "TEST" as well. It looks anywhere in the title,
    // so "Contest" is refused too.
    const std::string title = InLowerCase(level.Title);
    if (title.find("test") != title.npos)
        return "@UI_Workshop_TitleTest";
    // Has to come before the check of the letters, which an empty title would pass.
    if (title.find_first_not_of(" \t\r\n") == title.npos)
        return "@UI_Workshop_TitleEmpty";
    const auto isPlain = [](char letter) {
        return (letter >= 'a' && letter <= 'z') || (letter >= '0' && letter <= '9');
    };
    return std::ranges::all_of(title, isPlain) ? std::string_view() : "@UI_Workshop_TitleEnglish";
}

void MapPublishing::Publish(const FieldData& level, const std::filesystem::path& file,
                            Object& parent)
{
    const auto tell = [&parent](const std::string& message) {
        MessageBox::CreateMessageBox(message, parent, "@UI_OK", {});
    };
    if (const auto objection = Objection(level, For::Publishing, parent.GetWorld());
        !objection.empty())
        return tell(std::string(objection));
    const std::filesystem::path folder = CreatedMaps::Root() / "Upload";
    // A folder that can't be made or a file that can't be copied ends here with a message of its
    // own, and the one at the end isn't shown.
    try
    {
        Files::MakeFolder(folder);
        Files::Copy(file, folder / file.filename());
    }
    catch (const std::exception& error)
    {
        LogError("[MapPublishing] {}", error.what());
        return tell(TextManager::Format("@UI_CreatedMaps_CopyFailed", error.what()));
    }
    if (const auto number = NumberOf(ReadUploadInfo(UploadInfoFile()), level.LDtkUID, {}))
        LogInfo("[MapPublishing] UpdateItem {}", number);
    else
        LogInfo("[MapPublishing] PublishNewItem");
    tell(TextManager::Format("@UI_CreatedMaps_NotSent", folder.string()));
}

std::filesystem::path MapPublishing::UploadInfoFile()
{
    return CreatedMaps::Root() / "UploadInfo.json";
}

MapPublishing::UploadInfo MapPublishing::ReadUploadInfo(const std::filesystem::path& file)
{
    UploadInfo known;
    std::error_code error;
    // No file is an ordinary case and gives an empty list without a warning. With the error code,
    // the question itself doesn't throw.
    if (!std::filesystem::is_regular_file(file, error))
        return known;
    try
    {
        const JsonDocument document(Files::ReadText(file));
        Reading reading("UploadInfo.json", Reading::Mode::Tolerant);
        Read(document.Root(), known, reading);
        reading.ThrowErrors();
    }
    catch (const std::exception& fault)
    {
        LogWarning("[MapPublishing] {}", fault.what());
        // Some entries may have been read before the fault; dropping them makes the result all or
        // nothing.
        known.Clear();
    }
    return known;
}

std::uint64_t MapPublishing::NumberOf(const UploadInfo& known, std::string_view uid,
                                      std::string_view fileName)
{
    // The id wins over the file name. An empty key is skipped, so callers may leave out either
    // one.
    for (const std::string_view key : {uid, fileName})
        if (const std::uint64_t* number = key.empty() ? nullptr : known.Find(key))
            return *number;
    return 0;
}
