// A level that lies as a file on the player's disk: drawn by himself or by a friend.
#pragma once

#include "data/stages/StageData.h"

#include <cstdint>
#include <filesystem>

struct DownloadedMapInfo
{
    std::string Title;  // in one line, and not too long
    std::string Listed; // the same, with its file where others are called alike
    std::string Path, FileName;
    std::uint64_t UniqueIndex = 0; // of the workshop; 0: it was created here
    float DifficultyFactor = 1;
    std::string Fault; // why nobody can play it; empty: it can be played

    DownloadedMapInfo(std::string_view title, const std::filesystem::path& file, float difficulty);

    // All that were created here share one record.
    std::string StageID() const;
    StageData Stage() const;
};

namespace CreatedMaps
{
// Where the game was started from; made when it is missing and can be.
std::filesystem::path Root();
std::filesystem::path Folder();

struct Listing
{
    std::vector<DownloadedMapInfo> Maps; // by title, then by file
    std::vector<std::string> LeftOut;    // names of files without a level or title, with the reason
};
Listing Read(const std::filesystem::path& folder);

// With title and difficulty as its maker has saved them by now.
StageData Renewed(const StageData& stage);
} // namespace CreatedMaps
