// The best that the player has achieved on a stage, and where the stage lies on the world map.
#pragma once

#include "data/types/ProgressTypes.h"
#include "engine/core/OrderedMap.h"

#include <cstdint>

class Fields;

struct StageClearInfo
{
    static constexpr int NotInstalled = 1000000; // as row and column of a stage off the board

    int Gem = 0; // stars; above 0 the stage is won
    std::int64_t MaxEXP = 0;
    float MaxEXPMultiplier = 1;
    float ClearMaxEXPMultiplier = 0;
    int ClearRuneCount = 0;
    OrderedMap<DifficultyType, int> ClearRunesHistory; // the highest level of each, ever
    OrderedMap<DifficultyType, int> ClearRunes;        // the best set
    float ClearMaxRuneEXPMultiplier = 1;               // of that set
    int GemWithRune = 0;
    std::int64_t MaxEndlessEXP = 0;
    float MaxEndlessEXPMultiplier = 1;
    int MissionState = 0; // two bits for each mission, and above them the fixed rewards given
    int ClearCount = 0;
    int TierBonus = 0;
    int InstalledRow = NotInstalled, InstalledCol = NotInstalled;
    int MaxTotalKillCount = 0, MaxEarnedGold = 0, MaxCombo = 0;
    std::int64_t MaxTotalDamageDealt = 0;
    int ShopGold = 0; // of the last result

    // From before the last ascensions
    bool FirstCleared = false;
    int FirstMissionState = 0;

    bool IsCleared() const { return ClearCount > 0; }
    bool IsInstalled() const { return InstalledRow < NotInstalled && InstalledCol < NotInstalled; }
    void Uninstall() { InstalledRow = InstalledCol = NotInstalled; }

    void SetMissionClear(int mission) { MissionState |= ClearBit(mission); }
    bool GetMissionClear(int mission) const { return MissionState & ClearBit(mission); }
    bool HasEverClearedMission(int mission) const
    {
        return (MissionState | FirstMissionState) & ClearBit(mission);
    }
    void SetMissionRewarded(int mission) { MissionState |= RewardBit(mission); }
    bool GetMissionRewarded(int mission) const { return MissionState & RewardBit(mission); }
    bool GetFirstMissionRewarded(int mission) const
    {
        return FirstMissionState & RewardBit(mission);
    }

    int GetFixedRewardCount() const { return static_cast<std::int16_t>(MissionState >> 16); }
    void SetFixedRewardCount(int count)
    {
        MissionState = static_cast<int>((static_cast<std::uint32_t>(count) << 16) |
                                        (static_cast<std::uint32_t>(MissionState) & 0xFFFF));
    }

    static void Describe(Fields& field);

private:
    static constexpr int ClearBit(int mission) { return 1 << mission % 16 * 2; }
    static constexpr int RewardBit(int mission) { return static_cast<int>(2u << mission % 16 * 2); }
};
