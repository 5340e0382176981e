// The waves of a run's stage, put together from the patterns of the run's tables.
#pragma once

#include "battle/control/waves/WaveConditions.h"
#include "data/levels/StageWaveData.h"

struct RoguelikeStageInfo;

namespace RoguelikeWaveGenerator
{
// The same waves before the battle and in it: the ways are drawn by a chance of their own.
StageWaveData Create(const RoguelikeStageInfo& stage, const WaveConditions& at = {});
} // namespace RoguelikeWaveGenerator
