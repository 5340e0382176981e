// The history of finished runs: beside each save file, one line of JSON for each run, the oldest
// first. Lines are only ever added; one that can't be read costs only itself.
#pragma once

#include "profile/UtcTime.h"
#include "profile/run/RoguelikeScore.h"
#include "profile/run/RoguelikeStageInfo.h"

#include <filesystem>

// In the short form of the history
struct RoguelikeStageResultLog : RoguelikeStageResult
{
    static void Describe(Fields& field);
};

struct RoguelikeRunLogEntry
{
    UtcTime StartTimeUtc;
    std::string GameVersion;
    std::string KitIndex;
    float DurationSeconds = 0;
    int ClearedStages = 0, TotalStages = 0;
    std::vector<TrapType> CollectedTraps;
    std::vector<std::string> CollectedRelics, CollectedSigils;
    std::vector<std::string> CollectedCharms; // as "Spike:0"
    int TotalGems = 0;
    bool Victory = false;
    int TotalScore = 0;
    std::vector<RoguelikeScoreLogItem> ScoreDetails;
    std::vector<RoguelikeStageResultLog> StageResults;

    static void Describe(Fields& field);
};

class RoguelikeRunLog
{
public:
    using Path = std::filesystem::path;
    using Entries = std::vector<RoguelikeRunLogEntry>;

    static Path PathBeside(const Path& saveFile);

    // A run that has just ended, whose record is on the disk before the next save.
    static void Append(const Path& log, const RoguelikeRunLogEntry& entry);
    static Entries Load(const Path& log);                    // none without a file
    static std::optional<std::string> Text(const Path& log); // none likewise
    static void Replace(const Path& log, const std::string& text);
    static void Forget(const Path& log); // once all that was saved before is on the disk
};
