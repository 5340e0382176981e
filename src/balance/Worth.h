// What each thing is worth to somebody who owns nothing else: how much tougher his visitors may
// become until he loses.
#pragma once

#include "data/stages/StageData.h"

#include <vector>

struct Settings;

// All things of the kinds that are asked for, on all these stages. False: something broke down.
bool CompareThings(const std::vector<const StageData*>& stages, const Settings& settings);
