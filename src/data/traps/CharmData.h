// One of the charms of a trap: a set of bonuses that the player equips in place of the others.
#pragma once

#include "data/UnlockCondition.h"

#include <vector>

struct CharmData
{
    ::TrapType TrapType = ::TrapType::Count; // with the index, learnt from its place in the table
    int Index = 0;
    int PriceChange = 0; // of the trap while the charm is active
    std::string GroupID;
    std::vector<UnlockCondition> UnlockConditions;

    std::string Name() const;
    std::string Desc() const;
    // Some charms do something else once the trap has its ascension upgrade.
    std::string EffectiveDesc(bool hasAscensionUpgrade) const;
    std::string PriceText() const; // how it changes the trap's price; empty: it doesn't
    std::string Icon() const;

    bool IsUnlocked(const PlayerProgress& progress) const;

    // Which mission of the stage unlocks the charm: the first that passes the test, or -1.
    template <class Test>
    int FindUnlockingMission(std::string_view stageID, Test isJustCleared) const
    {
        for (const UnlockCondition& condition : UnlockConditions)
            if (!stageID.empty() && condition.Stage == stageID &&
                isJustCleared(condition.StageMission))
                return condition.StageMission;
        return -1;
    }
    bool CheckStageClearUnlock(std::string_view stageID, int missionID) const
    {
        return FindUnlockingMission(stageID, [=](int mission) { return mission == missionID; }) >=
               0;
    }

    static void Describe(Fields& field);
};
