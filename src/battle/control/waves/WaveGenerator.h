// Makes waves up. Each is bought with experience: as many creatures of the stage's kinds as its
// budget pays for, moving from the first kinds to the last while the battle goes on. The same seed
// gives the same waves, before the battle and in it.
#pragma once

#include "battle/control/waves/WaveConditions.h"
#include "data/levels/StageWaveData.h"
#include "engine/math/Random.h"

#include <memory>

class WaveGenerator
{
public:
    WaveGenerator(std::int32_t seed, WaveConditions at);

    static int CalculateWaveCount(float difficulty);

    // All waves of a stage. Written ones take the place of those with their number, or add to them.
    std::vector<std::shared_ptr<WaveData>> GenerateWaves(float difficulty,
                                                         const StageWaveData& written);

    struct Order
    {
        int Number = 1, LastNumber = 1;          // from 1
        float Difficulty = 1;                    // that of the wave
        float BattleDifficulty = 1;              // by which creatures are priced
        int Experience = 0;                      // the budget
        std::vector<int> SharesOfRoutes = {};    // percent; empty: one route takes it all
        std::vector<UnitType> AllowedUnits = {}; // empty: plain soldiers
        bool IsEndless = false;
    };
    std::vector<SpawnData> GenerateWave(const Order& order);

    const WaveConditions& Conditions() const { return _at; }
    Random& GetRandom() { return _random; }
    float LastExperience() const { return _lastExperience; } // the budget of the last wave

private:
    struct Progress;

    std::vector<int> PickRoutes(int number);
    std::vector<UnitType> PickTypes(const Progress& progress, int count);
    SpawnData MakeGroup(const Progress& progress, int route, int budget);
    void LimitCrowd(const Progress& progress, int budget, std::vector<UnitType>& types, int& units);
    void AddSpecialists(const Progress& progress, std::vector<SpawnData>& groups);
    int ExperienceOf(UnitType type, float difficulty) const;

    int Pick(int first, int end) { return first >= end ? first : _random.Next(first, end); }
    float Draw(float least, float end)
    {
        return static_cast<float>(_random.NextDouble()) * (end - least) + least;
    }

    WaveConditions _at;
    Random _random;
    Random _offsets; // of groups on further routes; the others' draws don't depend on them
    float _lastExperience = 0;
};

// The route on which most of them come; the first of equals.
int BusiestRoute(const std::vector<SpawnData>& groups, int otherwise);

// Lays groups that begin at given times out as single releases, one after the other.
std::vector<SpawnData> LayOutByTime(const std::vector<SpawnData>& groups);

// A group that joins a wave in addition.
SpawnData MakeAdditionalGroup(UnitType type, MoreUnits units, int route);
