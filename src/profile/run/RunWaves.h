// Who comes to a run's stage: patterns from the run's tables, drawn once, when the stage is chosen.
#pragma once

#include "data/levels/StageWaveData.h"

StageWaveData DrawRunWaves(int stageIndex, int seed);
