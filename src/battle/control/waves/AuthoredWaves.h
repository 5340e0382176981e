// Waves that somebody wrote down, made ready for a battle: with what runes and land add to them,
// and no longer than a wave may be.
#pragma once

#include "battle/control/waves/WaveConditions.h"
#include "data/levels/StageWaveData.h"

namespace AuthoredWaves
{
// `levelWaves` are those of the level itself, whose groups join the waves of the same number.
void PostProcess(StageWaveData& waves, const StageWaveData* levelWaves, const WaveConditions& at);

// What is still missing to all kinds, wave by wave, for a factor above 1.
std::vector<OrderedMap<UnitType, int>> MultiplySpawns(const StageWaveData& waves, float factor);
// For waves that are to stand among generated ones, which are multiplied by their budget. When all
// are made, those who were added hurry: no wave that was long already gets longer.
void Multiply(StageWaveData& waves, const WaveConditions& at);
void HurryAdded(StageWaveData& waves);
constexpr float Longest = 32;                              // seconds
void LimitLength(WaveData& wave, float longest = Longest); // hurries what was added, then the rest

// The kinds that come in these waves, without bosses and the king's men.
std::vector<UnitType> AllowedUnitsOf(const StageWaveData& waves);

// Groups that begin at given times become groups that follow one another, and a route that the
// level lacks becomes its first one.
void MakePlayable(StageWaveData& waves, const WaveConditions& at);
} // namespace AuthoredWaves
