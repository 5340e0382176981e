// Kits may begin with relics. A test that counts them brings its own.
#pragma once

#include "profile/run/RoguelikeRun.h"

inline void PutRelicsAway(RoguelikeRun& run)
{
    run.RelicItems.clear();
    run.RelicItemCount = {};
    run.RelicItemLevels = {};
    run.LastGetRelicIndex.clear();
}
