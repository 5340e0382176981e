/*
 * Maps the nested records of a kill streak track to their names in the data and picks the table
 * for a track. A track holds its levels, and each level its stat bonuses, so every layer has a
 * Describe of its own.
 */
#include "data/progress/KillStreakData.h"

#include "engine/core/Fields.h"

void KillStreakData::StatBonus::Describe(Fields& field)
{
    field("StatType", &StatBonus::StatType);
    field("ValueType", &StatBonus::ValueType);
    field("Amount", &StatBonus::Amount);
}

void KillStreakData::LevelData::Describe(Fields& field)
{
    field("RequiredKills", &LevelData::RequiredKills);
    field("DecayPerSecond", &LevelData::DecayPerSecond);
    field("GoldBonus", &LevelData::GoldBonus);
    field("EXPBonus", &LevelData::EXPBonus);
    field("BountyBonus", &LevelData::BountyBonus);
    field("RearmSpeedBonus", &LevelData::RearmSpeedBonus);
    field("PortalGuardianBonus", &LevelData::PortalGuardianBonus);
    field("FreeTrapType", &LevelData::FreeTrapType);
    field("FreeTrapCount", &LevelData::FreeTrapCount);
    field("SFXName", &LevelData::SFXName);
    field("MessageKey", &LevelData::MessageKey);
    field("StatBonuses", &LevelData::StatBonuses);
}

void KillStreakData::Describe(Fields& field)
{
    field("UnitMultiplier", &KillStreakData::UnitMultiplier);
    field("LevelDatas", &KillStreakData::LevelDatas);
}

std::string_view TableOf(AnimaTrackType track)
{
    switch (track)
    {
    case AnimaTrackType::Brute:
        return "KillStreakData_Brute";
    case AnimaTrackType::Elite:
        return "KillStreakData_Elite";
    case AnimaTrackType::Greed:
        return "KillStreakData_Greed";
    // Any track without a case of its own uses the plain table, so a newly added track does too
    // until it gets a case.
    default:
        return "KillStreakData";
    }
}
