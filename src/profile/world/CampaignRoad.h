// Which stages a player may enter now, and which one comes next.
#pragma once

#include <vector>

class UserProfile;
struct StageData;

namespace CampaignRoad
{
// Released ones whose level exists and whose way is free, in the order of the campaign.
std::vector<const StageData*> OpenStages(const UserProfile& profile);
// The first one that isn't won; the last one if all are. None: nothing can be played.
const StageData* NextStage(const UserProfile& profile);
} // namespace CampaignRoad
