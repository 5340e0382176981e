// Goes on runs with each kit, taking what he is offered by lot, and prints how far it led him.
#pragma once

#include "balance/Settings.h"

void PlayRuns(const Settings& settings);
