// Which waves a stage sends: those of the run, those that somebody wrote down, or some that are
// made up from its difficulty. A map's preview asks the same function as the battle.
#pragma once

#include "battle/control/waves/WaveGenerator.h"

struct RoguelikeStageInfo;
struct StageData;

struct StageWaves
{
    StageWaveData Played;   // what is played
    StageWaveData Original; // as written; endless waves go on from it
    float Difficulty = 1;
    WaveGenerator Generator;

    // There is always a first wave. `ofRun` is the run's record of this stage; none: the campaign.
    static StageWaves Of(const StageData& stage, const FieldData& level, const GameStats& stats,
                         const RoguelikeStageInfo* ofRun = nullptr);
};
