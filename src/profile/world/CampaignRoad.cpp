#include "profile/world/CampaignRoad.h"

#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

// A new life begins at the first stage: what was won before an ascension opens no way. Some stages
// must be found first: their prerequisite is no stage.
static bool IsReached(const UserProfile& profile, std::string_view name)
{
    return name.empty() || (DataManager::GetStageData(name) && profile.Game.IsStageCleared(name));
}

std::vector<const StageData*> CampaignRoad::OpenStages(const UserProfile& profile)
{
    std::vector<const StageData*> open;
    for (const StageData& stage : DataManager::GetStageDatas())
        if (stage.Released && (profile.Game.IsStageCleared(stage.UniqueID) ||
                               IsReached(profile, stage.Prerequisite) ||
                               profile.Upgrade.IsHiddenStageUnlocked(stage.UniqueID)))
            open.push_back(&stage);
    return open;
}

const StageData* CampaignRoad::NextStage(const UserProfile& profile)
{
    const std::vector<const StageData*> open = OpenStages(profile);
    for (const StageData* stage : open)
        if (!profile.Game.IsStageCleared(stage->UniqueID))
            return stage;
    return open.empty() ? nullptr : open.back();
}
