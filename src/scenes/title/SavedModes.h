// The two ways to play a slot, as its file holds them: the campaign, and a run of stages made by
// lot. A file that is missing or damaged holds neither.
#pragma once

#include "profile/parts/ProfileParts.h"

#include <chrono>
#include <filesystem>

class SavedModes
{
public:
    explicit SavedModes(const std::filesystem::path& file);

    bool HasRoguelikeSaveData() const; // a run that can go on
    bool HasPlayedRoguelikeMode() const;

    // Several lines each.
    std::string DescribeRun() const;
    std::string DescribeCampaign() const;

private:
    std::string LastSave() const;

    ProfileParts _parts;
    std::chrono::system_clock::time_point _lastWrite;
    bool _isRead = false;
};
