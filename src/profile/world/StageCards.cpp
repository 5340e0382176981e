/*
 * Brings three things into agreement: where the stages' records say they stand, the tiles of the
 * board and the cards in the hand. For each open stage a place that doesn't hold is given up
 * first; then its cards are removed if it still stands on the board, or one is given if it has
 * none. Only after that are repeated stage cards cut down to the first of each.
 */
#include "profile/world/StageCards.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <algorithm>
#include <set>

namespace
{

bool IsPlayingFirstStages(const UserGameProfile& game)
{
    constexpr std::string_view Early[] = {GameConstants::Stage_L1, GameConstants::Stage_L2,
                                          GameConstants::Stage_L3};
    return !game.DidAscended() && Contains(Early, game.LastPlayedStageID) &&
           game.GetStageClearCount(game.LastPlayedStageID) < 2;
}

void RemoveRepeatedStageCards(UserProfile& profile)
{
    std::set<std::string> seen;
    const auto removed = std::erase_if(profile.Belongings().TileInventory, [&](const auto& card) {
        // The insertion fails for an id seen before, so the first card stays and later ones go.
        // Cards that carry no stage are left alone.
        return !card->StageUniqueID.empty() && !seen.insert(card->StageUniqueID).second;
    });
    if (removed > 0)
        LogInfo("[ProfileMigration] Removed {} duplicated stage card(s) from hand", removed);
}
} // namespace

void ReconcileStageCards(UserProfile& profile)
{
    UserGameProfile& game = profile.Game;
    Belongings& campaign = profile.Campaign;
    auto& tiles = campaign.TileInfos;
    const bool isEarly = IsPlayingFirstStages(game);
    std::set<Cell> claimed;

    for (const StageData& stage : DataManager::GetStageDatas())
    {
        const std::string& id = stage.UniqueID;
        const bool isAvailable = stage.MustBeFound() ? profile.Upgrade.IsHiddenStageUnlocked(id)
                                                     : game.IsStageCleared(stage.Prerequisite);
        // Stage_L1 passes in any case, so its place is checked too, but it gets a card only if it
        // is available.
        if (!isAvailable && id != GameConstants::Stage_L1)
            continue;

        StageClearInfo* info = game.GetStageClearInfo(id);
        if (info && info->IsInstalled())
        {
            const Cell place = {info->InstalledCol, info->InstalledRow};
            const auto tile = std::ranges::find(tiles, place, &WorldMapTileInfo::GridPos);
            // If two stages claim one cell, the earlier in the data keeps it. The insertion is
            // tested last, so only existing land is ever claimed.
            if (tile == tiles.end() || !tile->IsLand() || !claimed.insert(place).second)
                info->Uninstall();
        }

        // Asked again because the check above may have uninstalled the stage, which then can get a
        // card below.
        if (info && info->IsInstalled())
        {
            const auto removed = std::erase_if(campaign.TileInventory, [&](const auto& card) {
                return card->StageUniqueID == id;
            });
            if (removed > 0)
                LogInfo("[ProfileMigration] Removed {} duplicated stage card(s) from hand: {} "
                        "(already installed on board)",
                        removed, id);
        }
        else if (!isEarly && isAvailable && !profile.IsStageCardInHand(id))
            profile.World.GiveCard({.StageUniqueID = std::string(id)});
    }
    RemoveRepeatedStageCards(profile);
}
