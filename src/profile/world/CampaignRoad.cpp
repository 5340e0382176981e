#include "profile/world/CampaignRoad.h"

#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "engine/storage/Resources.h"
#include "profile/UserProfile.h"

// A stage without a level doesn't bar the way: whoever has won what lies before it may pass.
static bool IsReached(const UserProfile& profile, std::string_view name)
{
    while (!name.empty())
    {
        const StageData* before = DataManager::GetStageData(name);
        if (!before) // it must be found first
            return false;
        if (Resources::Exists("levels/" + before->Level + ".json"))
            return profile.Progress().HasClearedStage(name);
        name = before->Prerequisite;
    }
    return true;
}

std::vector<const StageData*> CampaignRoad::OpenStages(const UserProfile& profile)
{
    std::vector<const StageData*> open;
    for (const StageData& stage : DataManager::GetStageDatas())
        if (stage.Released && Resources::Exists("levels/" + stage.Level + ".json") &&
            (profile.Progress().HasClearedStage(stage.UniqueID) ||
             IsReached(profile, stage.Prerequisite) ||
             profile.Upgrade.IsHiddenStageUnlocked(stage.UniqueID)))
            open.push_back(&stage);
    return open;
}

const StageData* CampaignRoad::NextStage(const UserProfile& profile)
{
    const std::vector<const StageData*> open = OpenStages(profile);
    for (const StageData* stage : open)
        if (!profile.Progress().HasClearedStage(stage->UniqueID))
            return stage;
    return open.empty() ? nullptr : open.back();
}
