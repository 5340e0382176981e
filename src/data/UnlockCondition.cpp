/*
 * Decides whether a player has unlocked something, by trying each way in turn and stopping at the
 * first that is met. The player's side comes through PlayerProgress; only the missions of a stage
 * are looked up in DataManager. Members left at their defaults are passed over, so in a release
 * version an empty condition is never met.
 */
#include "data/UnlockCondition.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageMissionData.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"

void UnlockCondition::Describe(Fields& field)
{
    field("level", &UnlockCondition::Level);
    field("stage", &UnlockCondition::Stage);
    field("stageVault", &UnlockCondition::StageVault);
    field("stageMission", &UnlockCondition::StageMission);
    field("achievement", &UnlockCondition::Achievement);
    field("statName", &UnlockCondition::StatName);
    field("statValue", &UnlockCondition::StatValue);
    field("purchase", &UnlockCondition::Purchase);
}

bool UnlockCondition::IsUnlocked(const PlayerProgress& progress, bool checksMission) const
{
    if (!GameConstants::IsReleaseVersion)
        return true;
    if (Level > 0 && progress.Level() >= Level)
        return true;
    // A stage without mission data, or with an empty list, does not unlock anything, even when the
    // mission is not checked.
    if (!Stage.empty())
        if (const auto* missions = DataManager::GetStageMissionData(Stage);
            missions && !missions->Datas.empty() &&
            (!checksMission || progress.HasClearedMission(Stage, StageMission)))
            return true;
    if (Achievement != AchievementType::Count && progress.HasAchieved(Achievement))
        return true;
    if (!Purchase.empty() && progress.HasPurchased(Purchase))
        return true;
    if (StatName.empty())
        return false;

    // Exactly one dot is required: "Spike.Kill" splits into "Spike" and "Kill", while "Spike" or
    // "A.B.C" is logged and counts as not met.
    const auto dot = StatName.find('.');
    if (dot == StatName.npos || StatName.find('.', dot + 1) != StatName.npos)
    {
        LogError("[UnlockCondition] Can't parse stat name {}", StatName);
        return false;
    }
    const std::string_view name = StatName;
    const auto value = progress.Statistic(name.substr(0, dot), name.substr(dot + 1));
    // The statistic must exceed the value: with 100, it takes 101. One that does not exist counts
    // as not met.
    return value && *value > StatValue;
}
