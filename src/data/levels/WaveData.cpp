/*
 * Sums up the groups of a wave: how long they take, how many creatures they bring and which routes
 * these use. The boss is set apart and enters none of these sums. The route sets are not kept up
 * to date by themselves, so GenerateRouteCache has to run again after Spawns has changed.
 */
#include "data/levels/WaveData.h"

#include "data/Creatures.h"
#include "data/units/EnemyData.h"
#include "engine/core/Fields.h"

#include <algorithm>

// Groups without an offset add up; timed ones run beside them, each offset counting from the timed
// start before. Untimed groups of 5 and 4 seconds make 9; timed ones at 3 for 2 seconds and 4
// later for 1 second end at 5 and 8, so the wave takes 9.
float WaveData::WaveLength()
{
    float sequential = 0, offset = 0, timedEnd = 0;
    for (const SpawnData& spawn : Spawns)
        if (spawn.TimeOffset < 0)
            sequential += spawn.Length();
        else
        {
            offset += spawn.TimeOffset;
            timedEnd = std::max(timedEnd, offset + spawn.Length());
        }
    const float length = std::max(sequential, timedEnd);
    // Only the first answer is kept, so that it can still be compared after groups have been added
    // or removed.
    if (OriginalWaveLength < 0)
        OriginalWaveLength = length;
    return length;
}

bool WaveData::IsBossWave() const { return Boss == UnitType::Boss_Robot; }

int WaveData::TotalSpawnCount() const
{
    int count = 0;
    for (const SpawnData& spawn : Spawns)
        count += spawn.SpawnCount();
    return count;
}

void WaveData::GenerateRouteCache()
{
    LandUnitRoutes.clear();
    FlyingUnitRoutes.clear();
    for (const SpawnData& spawn : Spawns)
    {
        const auto types = spawn.Types.value_or(std::vector{spawn.Type});
        const auto flying = std::ranges::count_if(
            types, [](UnitType type) { return EnemyData::Of(type).IsFlying; });
        for (int route : spawn.Routes.value_or(std::vector{spawn.Route}))
        {
            // A mixed group enters both sets: with one flyer among three types, 1 > 0 and 1 < 3
            // both hold.
            if (flying > 0)
                FlyingUnitRoutes.insert(route);
            if (flying < std::ssize(types))
                LandUnitRoutes.insert(route);
        }
    }
}

void WaveData::Describe(Fields& field)
{
    field("wave", &WaveData::Wave);
    field("name", &WaveData::Name);
    field("replaceGeneratedWave", &WaveData::ReplaceGeneratedWave);
    field("appendToGeneratedWave", &WaveData::AppendToGeneratedWave);
    field("spawnPercentagePerRoute", &WaveData::SpawnPercentagePerRoute);
    field("postDelay", &WaveData::PostDelay);
    field("additionalUnitLevel", &WaveData::AdditionalUnitLevel);
    field("spawn", &WaveData::Spawns);
    field("boss", &WaveData::Boss);
    field("boss_route", &WaveData::BossRoute);
}
