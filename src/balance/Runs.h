// Goes on runs with each kit, choosing as RunChoices tells. False: one broke down.
#pragma once

#include "balance/Settings.h"

bool PlayRuns(const Settings& settings);      // prints how far kits lead, and who wins which stage
bool CompareRelics(const Settings& settings); // by runs that begin with some of them

// Of the open profile: he has won with each kit and killed many of each kind, so that he is offered
// every kit and relic, and knows what land does.
void RememberManyRuns();
