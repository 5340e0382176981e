/*
 * Turns run records into lines of JSON with short keys and reads them back. Append makes the text
 * at once and hands the disk work to FileWriter; Load, Text and Replace call FileWriter::Wait
 * before they touch the file. Load parses line by line and then drops repeated runs, so the file
 * may hold more records than the result. Text and Replace move the whole file as plain text and
 * parse nothing.
 */
#include "profile/run/RoguelikeRunLog.h"

#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Files.h"

#include <set>

// These keys stand in lines already stored, so renaming one cuts off the values written under it.
// RoguelikeStageInfo gives the same inherited fields their long names, so neither form can be read
// as the other.
void RoguelikeStageResultLog::Describe(Fields& field)
{
    using Self = RoguelikeStageResultLog;
    field("i", &Self::StageIndex);
    field("id", &Self::StageUniqueID);
    field("sd", &Self::StageSeed);
    field("h", &Self::IsHardMode);
    field("rc", &Self::RuneCount);
    field("r1", &Self::RewardRelicRarity);
    field("r2", &Self::RewardRelicRarity2);
    field("dr", &Self::DifficultyRunes);
    field("ds", &Self::DifficultySoulFragments);
    field("x", &Self::EXP);
    field("g", &Self::Gem);
    field("sf", &Self::RewardSoulFragments);
    field("d", &Self::IsDefeated);
}

// A key has to be unique only within its own object: "sd" is the score details here and the seed
// in a stage result.
void RoguelikeRunLogEntry::Describe(Fields& field)
{
    using Self = RoguelikeRunLogEntry;
    field("t", &Self::StartTimeUtc);
    field("v", &Self::GameVersion);
    field("k", &Self::KitIndex);
    field("d", &Self::DurationSeconds);
    field("c", &Self::ClearedStages);
    field("ts", &Self::TotalStages);
    field("tr", &Self::CollectedTraps);
    field("rl", &Self::CollectedRelics);
    field("sg", &Self::CollectedSigils);
    field("ch", &Self::CollectedCharms);
    field("g", &Self::TotalGems);
    field("w", &Self::Victory);
    field("s", &Self::TotalScore);
    field("sd", &Self::ScoreDetails);
    field("sr", &Self::StageResults);
}

RoguelikeRunLog::Path RoguelikeRunLog::PathBeside(const Path& saveFile)
{
    // stem() drops only the last extension: "a/slot.dat" gives "a/slot_RunLogs.dat".
    return saveFile.parent_path() / (saveFile.stem().string() + "_RunLogs.dat");
}

void RoguelikeRunLog::Append(const Path& log, const RoguelikeRunLogEntry& entry)
{
    JsonWriter json;
    Write(entry, json);
    // The job owns copies of the path and the line, because entry and json may be gone by the time
    // it runs.
    FileWriter::Run([log, line = std::string(json.Written())] {
        try
        {
            Files::AppendLine(log, line);
            Files::Sync(log);
        }
        catch (const std::exception& error)
        {
            // A failure ends here: the record is lost with a log line, and the caller isn't told.
            LogError("[RoguelikeRunLog] Failed to append RunLog: {}", error.what());
        }
    });
}

// A program that was killed just after a run had ended finds it under way again, and it ends once
// more, perhaps in another way.
static void KeepLastEnds(RoguelikeRunLog::Entries& runs)
{
    std::set<std::int64_t> known;
    // Going from the back, the last record of a start time is met first and stays: starts 5, 7, 5
    // become 7, 5. erase returns the place after the gap, from which the next --run steps on. A
    // start of 0 is never compared, so such records all stay.
    for (auto run = runs.end(); run != runs.begin();)
        if (const std::int64_t start = (--run)->StartTimeUtc.Ticks;
            start != 0 && !known.insert(start).second)
            run = runs.erase(run);
}

RoguelikeRunLog::Entries RoguelikeRunLog::Load(const Path& log)
{
    FileWriter::Wait();
    Entries entries;
    if (!Files::Exists(log))
        return entries;
    std::vector<std::string> lines;
    try
    {
        lines = Files::ReadLines(log);
    }
    catch (const std::exception& error)
    {
        LogWarning("[RoguelikeRunLog] RunLogs file corrupted, resetting: {}", error.what());
    }
    for (const std::string& line : lines)
        try
        {
            // Blank lines, also those with just a carriage return, are passed over without a
            // warning.
            if (line.find_first_not_of(" \t\r") == line.npos)
                continue;
            const JsonDocument document(line);
            if (!document.Root().Is(Json::Type::Map))
                continue;
            Reading reading("a run", Reading::Mode::Tolerant);
            Read(document.Root(), entries.emplace_back(), reading);
        }
        catch (const std::exception& error)
        {
            LogWarning("[RoguelikeRunLog] a run is left out: {}", error.what());
        }
    KeepLastEnds(entries);
    return entries;
}

// A missing file and one that can't be read both give nullopt; an empty file gives an empty
// string.
std::optional<std::string> RoguelikeRunLog::Text(const Path& log)
{
    FileWriter::Wait();
    if (!Files::Exists(log))
        return std::nullopt;
    try
    {
        return Files::ReadText(log);
    }
    catch (const std::exception& error)
    {
        LogWarning("[RoguelikeRunLog] RunLogs file corrupted: {}", error.what());
        return std::nullopt;
    }
}

void RoguelikeRunLog::Replace(const Path& log, const std::string& text)
{
    // Without this wait, a line still queued by Append could land behind the new text.
    FileWriter::Wait();
    try
    {
        Files::Write(log, text);
    }
    catch (const std::exception& error)
    {
        LogError("[RoguelikeRunLog] Failed to overwrite RunLog: {}", error.what());
    }
}

void RoguelikeRunLog::Forget(const Path& log)
{
    FileWriter::Run([log] { Files::Delete(log); });
}
