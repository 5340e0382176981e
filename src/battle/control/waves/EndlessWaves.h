// Waves without end, each worth more than the one before. New kinds join by and by.
#pragma once

#include "battle/control/waves/WaveGenerator.h"

#include <deque>

class EndlessWaves
{
public:
    static constexpr int Ahead = 11; // so many are known at any time

    // `played` are the waves that came before; they say how strong the first ones are.
    EndlessWaves(WaveGenerator& generator, const StageWaveData& played, float stageDifficulty,
                 int waveOffset);

    std::shared_ptr<WaveData> MakeNext();

private:
    void SetBaseline(const StageWaveData& played);
    void AddFiller(std::vector<SpawnData>& groups, int index);
    int RollAdditionalLevel(int number);

    WaveGenerator& _generator;
    float _stageDifficulty;
    int _waveOffset, _count = 0;
    float _lastExperience = 0, _growth = 0.15f;
    std::vector<UnitType> _allowed;
    std::deque<UnitType> _newcomers;
    int _levelPicks = 0;
};
