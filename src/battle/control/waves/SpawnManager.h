// Lets the waves in, one after the other, each when its time has come. The player may call them
// earlier; who hurries too much makes the next ones angry.
#pragma once

#include "battle/control/stats/GameStats.h"
#include "battle/control/waves/EndlessWaves.h"
#include "battle/control/waves/StageWaves.h"
#include "engine/audio/SoundLoop.h"
#include "engine/scene/Single.h"

#include <algorithm>
#include <deque>
#include <span>

class Unit;

class SpawnManager : public Component, public Single<SpawnManager>
{
public:
    void Init(StageWaves waves);
    void InitEndless(); // right after Init, or when a won battle goes on
    void StartSpawn();  // the first wave comes now

    // ------------------------------------------------------------------------------- questions

    // Those that are over are none.
    std::span<const std::shared_ptr<WaveData>> Waves() const { return *_waves.Played.Waves; }
    const StageWaveData& Played() const { return _waves.Played; } // with the ways they take
    int WaveCount() const { return static_cast<int>(Waves().size()); }
    int CurrentWave() const { return _currentWave; } // from 0
    int WaveOffset() const { return _waveOffset; }   // waves played before it went on without end
    bool IsFinalWave() const { return !_isEndless && _currentWave + 1 == WaveCount(); }
    bool IsEndlessMode() const { return _isEndless; }
    bool IsSpawnFinished() const { return _isSpawnFinished && RemainingSpawnCount() == 0; }
    int RemainingSpawnCount() const; // announced, and not here yet
    float Difficulty() const { return _waves.Difficulty; }

    // The clock of the waves, from the first one on; calling one turns it faster.
    float WaveTime() const { return static_cast<float>(Time::Battle.Now - _begunAt) + _rushTime; }
    float WaveLength(int wave) const; // seconds until the next one is due
    float RemainingShare() const;     // of the present wave's time
    // Whether the lair gets another room when this wave is over. Whoever tells of it asks here.
    bool GrowsLair(int wave) const;

    // ------------------------------------------------------------------------------------ calls

    // Calls all up to this one. False: there is no such wave, or nobody can call one now, because a
    // boss fights or the lair is growing.
    bool NextWave(int target);
    bool IsCallable() const { return _isCallable; } // the next one
    float CallShare() const; // of what a call pays: it melts while they come, and not afterwards
    // The present wave has just come by itself: a call that is a moment late counts for it, too.
    bool MayStillBeCalled() const;
    float PopRushRewardFactor();
    int WrathLevel() const { return _wrathLevel; } // that the next wave has if it is called
    int PresentWrath() const { return std::max(_wrathLevel - 1, 0); } // of the one that has come
    void SetWrathLevel(int level);

    // To be changed before its creatures come.
    WaveStats& StatsOf(int wave);

    Unit* SpawnUnit(UnitType type, int route, int wave, int compression = 1, int tag = 0);
    void SpawnMrMoneybags();

protected:
    void Awake() override { Claim(*this); }
    void Update() override;

private:
    struct Release // of a wave; what it still owes is no longer expected when it ends
    {
        explicit Release(SpawnManager& spawner, int wave);
        ~Release();
        SpawnManager& Spawner;
        int Wave;
    };

    Routine Coroutine_Waves();
    Routine Coroutine_Release(int wave);
    Routine Coroutine_ReleaseBossWave(int wave);
    Routine Coroutine_Group(SpawnData spawn, int wave, int compression, bool isBossWave);
    Routine Coroutine_ShowWays();
    Routine Coroutine_Expand();

    int Merge(WaveData& wave, std::size_t group);
    void StartRushed(int wave);
    void Announce(int wave);
    void AnnounceBoss(UnitType type, int route);
    void Throttle(float seconds);
    void AddEndlessWave();
    void CheckMrMoneybags(int waveCount);
    void SetCallable(bool isCallable);
    std::string LairNotice(int wave); // empty: there is nothing to tell

    StageWaves _waves = {{}, {}, 1, WaveGenerator(0, {})};
    std::unique_ptr<EndlessWaves> _endless;
    bool _isEndless = false, _isSpawnFinished = false;
    int _currentWave = 0, _waveOffset = 0;
    std::deque<WaveStats> _stats; // by wave; none moves when others are added
    std::vector<int> _owed;       // by wave: announced and not yet here
    Ref<Unit> _boss;

    double _begunAt = 0;                 // on the battle's clock
    float _startTime = 0, _rushTime = 0; // on the clock of the waves
    int _calledWave = 0;                 // the last one that the player has called
    bool _isCalled = false;              // the next wave
    bool _isCallable = false;
    int _lastComplete = -1;      // the last wave of which everybody has come
    float _firstRushFactor = -1; // share of the wave that was cut short; below 0: none
    int _fullRushes = 0;         // waves that were left out whole
    float _wrathTime = 0;        // seconds in which the next wave still counts as called
    int _wrathLevel = 0;
    double _lateCallEnd = 0;      // real time until which the present wave may still be called
    bool _isLairComplete = false; // it was told that there is no room left
    LoopingSound _grinding;

    float _throttle = 0, _throttleTime = 0; // of releases while it is crowded
    float _moneybagsChance = 0.5f;          // percent
    int _moneybagsCount = 0;
};
