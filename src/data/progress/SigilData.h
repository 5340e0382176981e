// What is authored about a sigil, which the player equips for lasting bonuses.
#pragma once

#include "data/UnlockCondition.h"
#include "data/types/StatTypes.h"

#include <optional>

// Keeps a sigil's sprites, stats and price in sockets, and answers from its optional condition
// whether it is unlocked.
struct SigilData
{
    std::string SigilType;
    std::string BaseSprite, SigilSprite;
    StatMap Values;
    int Cost = 1; // sockets
    std::optional<::UnlockCondition> UnlockCondition;

    bool IsUnlocked(const PlayerProgress& progress) const
    {
        // Without a condition the sigil is open from the start.
        return !UnlockCondition || UnlockCondition->IsUnlocked(progress);
    }
    std::string Name() const { return "@Sigil_" + SigilType + "_Name"; }
    std::string Desc() const { return "@Sigil_" + SigilType + "_Desc"; }
    bool CheckStageClearUnlock(std::string_view stageID, int missionID) const
    {
        // The empty check keeps a condition that names no stage from matching an empty stageID.
        return UnlockCondition && !UnlockCondition->Stage.empty() &&
               UnlockCondition->Stage == stageID && UnlockCondition->StageMission == missionID;
    }

    static void Describe(Fields& field);
};
