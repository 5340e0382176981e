// Goes on runs with each kit, taking what he is offered by lot.
#pragma once

#include "balance/Settings.h"

void PlayRuns(const Settings& settings);      // prints how far kits lead, and who wins which stage
void CompareRelics(const Settings& settings); // with each relic from the start, and without it
