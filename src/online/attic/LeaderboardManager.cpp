/*
 * Reports the experience won in a battle as the stage's score, and answers questions about ranks
 * from what the store already holds. Neither question starts a download, so the rank must have
 * been requested before.
 */
#include "online/attic/LeaderboardManager.h"

#include "battle/control/Battle.h"
#include "online/attic/StoreWrapper.h"
#include "profile/UserProfile.h"

static std::string LeaderboardOf(std::string_view stageID)
{
    return "Stage_" + std::string(stageID);
}

int LeaderboardManager::GetRank(std::string_view stageID)
{
    const StoreWrapper& store = StoreWrapper::Instance();
    if (!store.IsAvailable())
        return ServiceDisabled;
    const std::string leaderboard = LeaderboardOf(stageID);
    // Asked before the data is read, or a rank still on its way would pass for NotCleared.
    if (store.IsDownloadingRank(leaderboard))
        return Loading;
    const auto rank = store.GetRankData(leaderboard);
    return rank ? rank->Rank : NotCleared;
}

int LeaderboardManager::GetTotalEntryCount(std::string_view stageID)
{
    const auto rank = StoreWrapper::Instance().GetRankData(LeaderboardOf(stageID));
    return rank ? rank->TotalEntry : 0;
}

// Needs a running battle, with which it registers to be told the results.
void LeaderboardManager::Awake() { Battle::Instance()->AddScreen(*this); }

void LeaderboardManager::OnResults(const BattleResult& result)
{
    const UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    // A score is reported only from a profile that counts for records, off custom maps, and with
    // both gems and experience above 0.
    if (profile && stage && profile->CountsForRecords() && !stage->IsCustomMap() &&
        result.Gems > 0 && result.TotalEXP > 0)
        StoreWrapper::Instance().ReportLeaderboardScore(LeaderboardOf(stage->UniqueID),
                                                        result.TotalEXP);
}
