// The waves of a run's stage, as they were drawn with it, on the ways of its field.
#pragma once

#include "battle/control/waves/WaveConditions.h"
#include "data/levels/StageWaveData.h"

struct RoguelikeStageInfo;

namespace RoguelikeWaveGenerator
{
// The same waves before the battle and in it: the ways are drawn by a chance of their own.
StageWaveData Create(const RoguelikeStageInfo& stage, const WaveConditions& at = {});
} // namespace RoguelikeWaveGenerator
