/*
 * Ties missions, rewards and the groups that hold them to the keys of the data tables. Beyond that
 * it answers two questions: what whole number a mission's objective asks for, and whether a group
 * has a mission about a given decoration.
 */
#include "data/stages/StageMissionData.h"

#include "data/utilities/Counting.h"
#include "engine/core/Fields.h"

#include <algorithm>
#include <cmath>

void StageMissionRewardData::Describe(Fields& field)
{
    field("type", &StageMissionRewardData::RewardType);
    field("trapType", &StageMissionRewardData::TrapType);
    field("itemType", &StageMissionRewardData::ItemType);
    field("stringValue", &StageMissionRewardData::StringValue);
    field("intValue", &StageMissionRewardData::IntValue);
    field("floatValue", &StageMissionRewardData::FloatValue);
}

int StageMissionData::ObjectiveValue(std::string_view key) const
{
    // The values are stored as float, so a plain cast could lose one: 2.9999 becomes 3 here, not
    // 2. In the default rounding mode halves go to the even number, so 2.5 becomes 2.
    return static_cast<int>(std::nearbyint(ValueIn(ObjectiveValues, key)));
}

void StageMissionData::Describe(Fields& field)
{
    field("objectiveType", &StageMissionData::ObjectiveType);
    field("objectiveValues", &StageMissionData::ObjectiveValues);
    field("objectiveTrapType", &StageMissionData::ObjectiveTrapType);
    field("objectiveDifficultyTypes", &StageMissionData::ObjectiveDifficultyTypes);
    field("objectiveDecorationType", &StageMissionData::ObjectiveDecorationType);
    field("generateRandomRewards", &StageMissionData::GenerateRandomRewards);
    field("rewards", &StageMissionData::Rewards);
}

// What came during a battle has no type, as most missions have none.
bool StageMissionDataGroup::SpeaksOf(std::string_view decoration) const
{
    // ObjectiveType is not looked at, so a decoration to be saved counts just as one to be
    // destroyed.
    return !decoration.empty() &&
           std::ranges::count(Datas, decoration, &StageMissionData::ObjectiveDecorationType) > 0;
}

void StageMissionDataGroup::Describe(Fields& field)
{
    field("uniqueID", &StageMissionDataGroup::UniqueID);
    field("missions", &StageMissionDataGroup::Datas);
    field("fixedRewards", &StageMissionDataGroup::FixedRewards);
    field("tileCardRewardCount", &StageMissionDataGroup::TileCardRewardCount);
}
