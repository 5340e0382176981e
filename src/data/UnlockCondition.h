// One way to unlock a charm, a sigil or something in the shop. Whichever of its members is met
// suffices.
#pragma once

#include "data/PlayerProgress.h"

#include <string>

class Fields;

struct UnlockCondition
{
    int Level = 0;
    std::string Stage;
    std::string StageVault; // shown only; the vault itself unlocks
    int StageMission = 0;
    AchievementType Achievement = AchievementType::Count;
    std::string StatName; // trap or stage, a dot, and the statistic: "Spike.Kill"
    std::int64_t StatValue = 0;
    std::string Purchase;

    // Without looking at the mission, it is enough that the stage has any.
    bool IsUnlocked(const PlayerProgress& progress, bool checksMission = true) const;

    static void Describe(Fields& field);
};
