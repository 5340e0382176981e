/*
 * Turns the text of a level into FieldData, and the text of waves into StageWaveData. The text
 * comes from ReadText for packed levels or from ReadOwnText for files on disk; ReadUnchecked tries
 * the form with rows first and the LDtk form second, and CheckLevel or CheckRoom then has the last
 * word. LevelOf stands above this and decides whether a stage is read from a text, generated from
 * a seed or only sketched as a lair. A LevelError about the ground reaches the caller, while waves
 * that fail are logged and become nullopt, and GetRooms logs a bad room and goes on.
 */
#include "battle/level/LevelSource.h"

#include "battle/level/LDtkProcessor.h"
#include "battle/level/LevelRemarks.h"
#include "battle/level/labyrinth/Map.h"
#include "data/DataManager.h"
#include "data/TextKeys.h"
#include "data/stages/StageData.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/core/ParseNumber.h"
#include "engine/storage/Files.h"
#include "engine/storage/Resources.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

#include <algorithm>
#include <cmath>

namespace
{
// The text at a place that a reading has named, as "decorations/3/type".
std::string_view TextAt(const Json& root, std::string_view path)
{
    // For "decorations/3/type" this goes to the member "decorations", then to its fourth entry,
    // then to that entry's "type". A step that finds nothing makes value null, which ends the loop
    // and gives an empty text.
    const Json* value = &root;
    while (value && !path.empty())
    {
        const std::string_view step = path.substr(0, path.find('/'));
        // The last step has no slash behind it: for "type" size + 1 is 5 but only 4 characters are
        // left, and remove_prefix must not take more than there are.
        path.remove_prefix(std::min(step.size() + 1, path.size()));
        if (value->Is(Json::Type::Map))
        {
            value = value->Find(step);
            continue;
        }
        // Outside a map a step is a position counted from 0. A step that is no number becomes -1,
        // which only counts further down and so matches no entry.
        int left = ParseNumber<int>(step).value_or(-1);
        const Json* found = nullptr;
        for (const Json& inside : *value)
            if (left-- == 0)
            {
                found = &inside;
                break;
            }
        value = found;
    }
    return value ? value->Text() : std::string_view();
}

// What nobody knows was passed over in reading. The level's maker learns what he may have meant.
void NoteMisspellings(const Json& root)
{
    // The level is read a second time, strictly, only for its errors; the record itself is thrown
    // away. An error is taken apart as two leading characters, the path, Unknown, and the reason,
    // perhaps with Meant and a quoted name in it.
    constexpr std::string_view Unknown = ": no such ", Meant = "; did you mean '";
    Reading reading("", Reading::Mode::Strict);
    FieldData level;
    Read(root, level, reading);
    for (const std::string_view error : reading.Errors())
    {
        const auto end = error.find(Unknown);
        // With end below 2 the length end - 2 would wrap round to a huge number.
        if (end == error.npos || end < 2)
            continue;
        const std::string_view path = error.substr(2, end - 2),
                               reason = error.substr(end + Unknown.size());
        const bool isMember = reason.starts_with("member");
        // An unknown member is itself the last step of the path. For an unknown value the path
        // only says where it stands, so its text is fetched from the document.
        const std::string_view name =
            isMember ? path.substr(path.rfind('/') + 1) : TextAt(root, path);
        if (name == "waves" || name == "useOriginalWaves") // they are read on their own
            continue;
        const auto meant = reason.find(Meant);
        if (meant == reason.npos)
        {
            LevelRemarks::Add("'{}' is unknown", name);
            continue;
        }
        // What stands between Meant and the last quote. In "member; did you mean 'tileset'" meant
        // is 6, Meant has 16 characters and the last quote is at 29, which leaves 29 - 6 - 16 = 7
        // characters.
        const std::string_view known =
            reason.substr(meant + Meant.size(), reason.rfind('\'') - meant - Meant.size());
        if (!isMember || InLowerCase(name) != InLowerCase(known)) // members are read in any case
            LevelRemarks::Add("'{}' is unknown. Do you mean '{}'?", name, known);
    }
}

// Before anything is made of a million entries. The check counts those of each kind.
void CheckSizes(const Json& root)
{
    constexpr int MostMembers = 1000; // a level knows some forty
    int members = 0;
    for (const Json& member : root)
    {
        // Stops at the first member too many, so the message says 1001 however many follow. The
        // entries below are counted to the end, and 5000 of them still pass.
        if (++members > MostMembers)
            throw LevelError("there are {} entries of the kind '{}', and {} are the most", members,
                             "members", MostMembers);
        int count = 0;
        for ([[maybe_unused]] const Json& entry : member)
            ++count;
        if (count > MostThings)
            throw LevelError("there are {} entries of the kind '{}', and {} are the most", count,
                             member.Name(), MostThings);
    }
}

// Reads a whole text, or throws the first thing that is wrong with it.
template <class T> T ReadRecord(const std::string& text)
{
    const JsonDocument document(text);
    Reading reading("the file", Reading::Mode::Tolerant);
    // Must come before Read, which would otherwise already have filled the record.
    if constexpr (std::is_same_v<T, FieldData>)
        CheckSizes(document.Root());
    reading.UnknownName = -1; // as a wrong number: the check leaves out what it stands for
    T record{};
    Read(document.Root(), record, reading);
    if (!reading.Errors().empty())
        throw LevelError(reading.Errors().front());
    // A text without rows is left to the LDtk reader, and its members would all be held against
    // the wrong form here.
    if constexpr (std::is_same_v<T, FieldData>)
        if (LevelRemarks::AreGathered() && !record.Field.empty())
            NoteMisspellings(document.Root());
    return record;
}

// Stages made from map tokens keep their modifiers in the player's game.
FieldData Generate(const StageData& stage, const StageCircumstances& circumstances)
{
    const int seed = stage.RandomSeed(circumstances);
    const UserProfile* profile = UserProfile::Instance();
    // Null for a labyrinth, which takes its modifiers from the stage itself, and null without a
    // profile; any other stage then fails below.
    const RandomStageInfo* token =
        stage.IsLabyrinth || !profile ? nullptr : profile->Game.GetRandomStageInfoWithSeed(seed);
    if (!stage.IsLabyrinth && !token)
        throw LevelError("nobody knows any more what this map looks like");
    return Map::GenerateRandomMap(static_cast<int>(stage.DifficultyFactor(circumstances)), seed,
                                  token ? token->CustomValues : stage.MapMods);
}
// A lair that grows is dug when the battle begins; this is what can be told before.
FieldData OfLair(const StageData& stage, const StageCircumstances& circumstances)
{
    const int own = circumstances.IsRoguelikeMode ? circumstances.RoguelikeStageSeed
                                                  : stage.RandomSeed(circumstances);
    // A stage without a seed gets one from its UniqueID, so asking twice gives the same unit types
    // and tileset.
    const int seed = own == StageData::NotSeeded ? StableStringHash(stage.UniqueID) : own;
    FieldData level;
    level.Title = stage.Name.empty() ? stage.UniqueID : stage.Name;
    level.AllowedUnitTypes =
        Map::GenerateAllowedUnitTypes(stage.DifficultyFactor(circumstances), seed);
    level.Tileset = Random(seed).Item(DataManager::GetTilesetNames());
    return level;
}
} // namespace

FieldData LevelSource::ReadUnchecked(const std::string& text)
{
    try
    {
        FieldData level = ReadRecord<FieldData>(text);
        // Without rows it may still be a level of the LDtk editor, which is tried after the try
        // block, so that its exceptions are not caught here.
        if (!level.Field.empty())
            return level;
    }
    catch (const LevelError&)
    {
        // Has to stand before the handler for std::exception, which would also catch a LevelError
        // and make a new one from what() alone, losing the Told that was filled in the player's
        // language.
        throw;
    }
    catch (const std::exception& error)
    {
        throw LevelError(std::string(error.what())); // it is no JSON at all
    }
    return LDtkProcessor::ExtractFieldData(LDtkProcessor::ReadJson(text));
}

std::optional<std::string> LevelSource::ReadText(const std::string& mapFileName)
{
    // The order matters: if both files exist, the .json is taken.
    for (const char* ending : {".json", ".ldtkl"})
        if (auto text = Resources::Read("levels/" + mapFileName + ending))
            return text;
    return std::nullopt;
}

FieldData LevelSource::ReadFieldData(const std::string& text)
{
    FieldData level = ReadUnchecked(text);
    CheckLevel(level);
    return level;
}

FieldData LevelSource::ReadRoom(const std::string& text)
{
    FieldData room = ReadUnchecked(text);
    CheckRoom(room);
    return room;
}

FieldData LevelSource::GetFieldData(const std::string& mapFileName)
{
    const auto text = ReadText(mapFileName);
    if (!text)
        throw LevelError("there is no level '{}'", mapFileName);
    return ReadFieldData(*text);
}

FieldData LevelSource::GetFieldData(const std::filesystem::path& rootFolder,
                                    const std::string& mapName)
{
    return ReadFieldData(ReadOwnText(rootFolder / mapName));
}

std::string LevelSource::ReadOwnText(const std::filesystem::path& file)
{
    constexpr std::uintmax_t Largest = 16 << 20; // bytes; the largest map with all its tiles has 12
    try
    {
        if (!std::filesystem::is_regular_file(file)) // a pipe would never end
            throw LevelError("there is no file '{}'", file.filename().string());
        // Asked before reading, so that a huge file never gets into memory. 16 << 20 is 16777216,
        // and a file of exactly that size passes.
        if (std::filesystem::file_size(file) > Largest)
            throw LevelError("the file has more than 16 MB");
        return Files::ReadText(file);
    }
    catch (const std::system_error& error)
    {
        // Errors of the file system arrive here. The LevelErrors thrown above are no system_error
        // and pass by unchanged.
        throw LevelError(std::string(error.what()));
    }
}

FieldData LevelSource::LevelOf(const StageData& stage, std::optional<int> seedInRun)
{
    const UserProfile* profile = UserProfile::Instance();
    StageCircumstances circumstances =
        profile ? profile->GetStageCircumstances(stage) : StageCircumstances{};
    // Has to be set before the level is chosen, since the lair, the generator and the difficulty
    // all get these circumstances.
    circumstances.RoguelikeStageSeed = seedInRun.value_or(circumstances.RoguelikeStageSeed);
    // The first case that fits wins: a lair, then a player's own file, then a packed level if the
    // stage has neither seed nor labyrinth. What remains is generated.
    FieldData level = stage.IsRoguelikeExpansionMode ? OfLair(stage, circumstances)
                      : stage.IsCustomMap()          ? GetFieldData(stage.RootFolder, stage.Level)
                      : stage.BaseRandomSeed == StageData::NotSeeded && !stage.IsLabyrinth
                          ? GetFieldData(stage.Level)
                          : Generate(stage, circumstances);
    const float difficulty = std::nearbyint(stage.DifficultyFactor(circumstances));
    // At least the first level, so that one more is seen.
    level.EnemyBaseLevel = std::max({level.EnemyBaseLevel, static_cast<int>(difficulty), 1});
    return level;
}

OrderedMap<std::string, FieldData> LevelSource::GetRooms(const std::string& folder)
{
    OrderedMap<std::string, FieldData> rooms;
    for (const std::string& path : Resources::List("levels/" + folder))
        try
        {
            // The right side of an assignment is evaluated first, so a room that throws leaves no
            // empty entry under its name. The key is the file name without folder and ending.
            rooms[std::filesystem::path(path).stem().string()] = ReadRoom(*Resources::Read(path));
        }
        catch (const LevelError& error)
        {
            LogError("[Level] the room {} is left out: {}", path, error.what());
        }
    return rooms;
}

std::optional<StageWaveData> LevelSource::ReadStageWaveData(const std::string& text)
{
    try
    {
        StageWaveData waves = ReadRecord<StageWaveData>(text);
        CheckWaves(waves);
        return waves;
    }
    catch (const std::exception& error)
    {
        LogError("[Waves] are left out: {}", error.what());
        return std::nullopt;
    }
}

std::optional<StageWaveData> LevelSource::GetStageWaveData(const std::string& waveFileName)
{
    const auto text = ReadText(waveFileName);
    // A missing file gives nullopt without a line in the log; only waves that are there and cannot
    // be used are logged.
    return text ? ReadStageWaveData(*text) : std::nullopt;
}

std::optional<StageWaveData> LevelSource::ReadLDtkStageWaveData(const std::string& levelText)
{
    try
    {
        const auto level = LDtkProcessor::ReadJson(levelText);
        if (level.LayerInstances.empty()) // one of our own kind, which leaves its waves to chance
            return std::nullopt;
        auto waves = LDtkProcessor::ExtractStageWaveData(level);
        // The level may hold no waves, and then there is nothing to check.
        if (waves)
            CheckWaves(*waves);
        return waves;
    }
    catch (const std::exception& error)
    {
        LogError("[Waves] of the level are left out: {}", error.what());
        return std::nullopt;
    }
}
