// Goes on runs with each kit, taking what he is offered by lot. False: one broke down.
#pragma once

#include "balance/Settings.h"
#include "engine/math/Random.h"
#include "profile/world/WorldMapRecords.h"

// Not the hard stage, and the rune that troubles least; all else by lot.
int ChooseOffer(const std::vector<WorldMapCard>& cards, Random& taste);

bool PlayRuns(const Settings& settings);      // prints how far kits lead, and who wins which stage
bool CompareRelics(const Settings& settings); // by runs that begin with some of them
