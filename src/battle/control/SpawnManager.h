// Lets the waves in, one after the other, each when its time has come.
#pragma once

#include "battle/control/GameStats.h"
#include "data/levels/StageWaveData.h"
#include "engine/scene/Single.h"

#include <memory>
#include <span>

class SpawnManager : public Component, public Single<SpawnManager>
{
public:
    void Init(StageWaveData waves);
    void StartSpawn(); // the first wave comes now

    std::span<const std::shared_ptr<WaveData>> Waves() const { return _waves; }
    int WaveCount() const { return static_cast<int>(_waves.size()); }
    int CurrentWave() const { return _currentWave; } // from 0; -1: none has come yet
    bool IsFinalWave() const { return _currentWave >= WaveCount() - 1; }
    bool IsSpawnFinished() const { return IsFinalWave() && _remaining == 0; }
    int RemainingSpawnCount() const { return _remaining; } // of the waves that have come
    void NextWave();

    // To be changed before its creatures come.
    WaveStats& StatsOf(int wave);

protected:
    void Awake() override { Claim(*this); }
    void Update() override;

private:
    Routine Coroutine_Release(int wave);

    std::vector<std::shared_ptr<WaveData>> _waves;
    std::vector<std::unique_ptr<WaveStats>> _stats; // creatures refer to theirs
    int _currentWave = -1;
    int _remaining = 0;
    float _untilNext = 0; // seconds
};
