// A track of the kill streak: how many kills lead to each level, and what that brings.
#pragma once

#include "data/types/ProgressTypes.h"
#include "data/types/StatTypes.h"

#include <vector>

class Fields;

struct KillStreakData
{
    struct StatBonus
    {
        ::StatType StatType = ::StatType::Count;
        int ValueType = 0; // 0 adds to the multiplier, 1 to the absolute part
        float Amount = 0;

        static void Describe(Fields& field);
    };

    // The step from one level to the next.
    struct LevelData
    {
        int RequiredKills = 0;
        float DecayPerSecond = 0; // a share of the required kills
        int GoldBonus = 0, EXPBonus = 0, BountyBonus = 0;
        float RearmSpeedBonus = 0;
        int PortalGuardianBonus = 0;
        TrapType FreeTrapType = TrapType::Count;
        int FreeTrapCount = 0;
        std::string SFXName, MessageKey;
        std::vector<StatBonus> StatBonuses;

        static void Describe(Fields& field);
    };

    OrderedMap<UnitType, float> UnitMultiplier; // what a kill counts; 1 for who is not listed
    std::vector<LevelData> LevelDatas;

    static void Describe(Fields& field);
};

// The table of a track, below content/tables/.
std::string_view TableOf(AnimaTrackType track);
