/*
 * Starts one routine for each wave, which releases its groups at their intervals. NextWave does
 * this, whether StartSpawn, Update or somebody outside calls it, so waves may overlap. The count
 * of remaining creatures covers all waves begun so far, and the spawn is finished when the last
 * wave has come and that count is zero.
 */
#include "battle/control/SpawnManager.h"

#include "battle/control/Battle.h"
#include "battle/units/Units.h"
#include "data/GameConstants.h"

void SpawnManager::Init(StageWaveData waves)
{
    for (auto& wave : waves.Waves.value_or(std::vector<std::shared_ptr<WaveData>>{}))
        if (wave)
            _waves.push_back(std::move(wave));
    Battle::Tell(&BattleScreen::OnWavesKnown, Waves(), false);
}

void SpawnManager::StartSpawn()
{
    if (!_waves.empty())
        NextWave();
}

void SpawnManager::NextWave()
{
    if (IsFinalWave())
        return;
    WaveData& wave = *_waves[static_cast<std::size_t>(++_currentWave)];
    // Set afresh, not added to: a wave called early drops what was left of the wait.
    _untilNext = wave.WaveLength() + GameConstants::InterWaveGap;
    _remaining += wave.TotalSpawnCount();
    Battle::Tell(&BattleScreen::OnWaveStarted, _currentWave, false);
    StartRoutine(Coroutine_Release(_currentWave));
}

void SpawnManager::Update()
{
    if (_currentWave < 0 || IsFinalWave() || Battle::Ask(&BattleScreen::HoldsBattle))
        return;
    _untilNext -= Time::Battle.Delta;
    if (_untilNext <= 0)
        NextWave();
}

Routine SpawnManager::Coroutine_Release(int wave)
{
    const std::shared_ptr<WaveData> data = _waves[static_cast<std::size_t>(wave)];
    for (const SpawnData& group : data->Spawns)
        for (int release = 0; release < group.ReleaseCount(); ++release)
        {
            // Each release brings every type on every route: two types on three routes are six
            // creatures. TotalSpawnCount must count them alike, or the remaining number doesn't
            // end at zero.
            for (UnitType type : group.Types.value_or(std::vector{group.Type}))
                for (int route : group.Routes.value_or(std::vector{group.Route}))
                {
                    Units::SpawnAtEntrance(type, route, wave);
                    --_remaining;
                }
            co_await BattleSeconds(group.Interval);
        }
}

WaveStats& SpawnManager::StatsOf(int wave)
{
    // Before the first wave, at -1, this gives the stats of wave 0. References stay good while the
    // list grows, since it holds pointers.
    const auto index = static_cast<std::size_t>(std::max(wave, 0));
    while (_stats.size() <= index)
        _stats.push_back(std::make_unique<WaveStats>());
    return *_stats[index];
}
