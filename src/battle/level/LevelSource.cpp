#include "battle/level/LevelSource.h"

#include "battle/level/LDtkProcessor.h"
#include "data/stages/StageData.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/storage/Files.h"
#include "engine/storage/Resources.h"
#include "profile/UserProfile.h"

#include <algorithm>
#include <cmath>

namespace
{
// Reads a whole text, or throws the first thing that is wrong with it.
template <class T> T ReadRecord(const std::string& text)
{
    const JsonDocument document(text);
    Reading reading("the file", Reading::Mode::Tolerant);
    reading.UnknownName = -1; // as a wrong number: the check leaves out what it stands for
    T record{};
    Read(document.Root(), record, reading);
    if (!reading.Errors().empty())
        throw LevelError(reading.Errors().front());
    return record;
}

FieldData ReadEitherForm(const std::string& text)
{
    try
    {
        FieldData level = ReadRecord<FieldData>(text);
        if (!level.Field.empty())
            return level;
    }
    catch (const LevelError&)
    {
        throw;
    }
    catch (const std::exception& error)
    {
        throw LevelError(error.what()); // it is no JSON at all
    }
    return LDtkProcessor::ExtractFieldData(LDtkProcessor::ReadJson(text));
}
} // namespace

std::optional<std::string> LevelSource::ReadText(const std::string& mapFileName)
{
    for (const char* ending : {".json", ".ldtkl"})
        if (auto text = Resources::Read("levels/" + mapFileName + ending))
            return text;
    return std::nullopt;
}

FieldData LevelSource::ReadFieldData(const std::string& text)
{
    FieldData level = ReadEitherForm(text);
    CheckLevel(level);
    return level;
}

FieldData LevelSource::ReadRoom(const std::string& text)
{
    FieldData room = ReadEitherForm(text);
    CheckRoom(room);
    return room;
}

FieldData LevelSource::GetFieldData(const std::string& mapFileName)
{
    const auto text = ReadText(mapFileName);
    if (!text)
        throw LevelError("there is no level '" + mapFileName + "'");
    return ReadFieldData(*text);
}

FieldData LevelSource::GetFieldData(const std::filesystem::path& rootFolder,
                                    const std::string& mapName)
{
    std::string text;
    try
    {
        text = Files::ReadText(rootFolder / mapName);
    }
    catch (const std::exception& error)
    {
        throw LevelError(error.what());
    }
    return ReadFieldData(text);
}

FieldData LevelSource::LevelOf(const StageData& stage)
{
    FieldData level = stage.IsCustomMap() ? GetFieldData(stage.RootFolder, stage.Level)
                                          : GetFieldData(stage.Level);
    const UserProfile* profile = UserProfile::Instance();
    const float difficulty = std::nearbyint(stage.DifficultyFactor(
        profile ? profile->GetStageCircumstances(stage) : StageCircumstances{}));
    // At least the first level, so that one more is seen.
    level.EnemyBaseLevel = std::max({level.EnemyBaseLevel, static_cast<int>(difficulty), 1});
    return level;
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
