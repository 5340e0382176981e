// One wave: its groups in order, and the boss that leads them.
#pragma once

#include "data/levels/SpawnData.h"

#include <set>
#include <string>

struct WaveData
{
    int Wave = 0; // as its maker counts
    std::string Name;

    // What happens to the wave that would have been made in its place.
    bool ReplaceGeneratedWave = true;
    bool AppendToGeneratedWave = false;
    std::optional<std::vector<int>> SpawnPercentagePerRoute;

    float PostDelay = 0; // seconds from its last group to the next wave
    int AdditionalUnitLevel = 0;
    std::vector<SpawnData> Spawns;
    float OriginalWaveLength = -1; // seconds, as first asked for; below 0: nobody has asked
    UnitType Boss = NoUnit;
    int BossRoute = 0;
    bool IsAutomaticallyGenerated = false;

    // The routes on which its creatures walk and fly, as last collected.
    std::set<int> LandUnitRoutes, FlyingUnitRoutes;

    float WaveLength(); // seconds
    int TotalSpawnCount() const;
    bool IsBossWave() const;
    void GenerateRouteCache();

    static void Describe(Fields& field);
};
