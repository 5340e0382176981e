/*
 * Prepares the waves of a run's stage for the field they are played on. WavesOf copies the saved
 * waves or draws them again from the stage's seed, and Create then gives each wave one route for
 * its free groups. The routes have a Random of their own, seeded by the stage, so the same stage
 * under the same conditions gets the same ways.
 */
#include "battle/control/waves/RoguelikeWaveGenerator.h"

#include "battle/level/LevelCheck.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Log.h"
#include "engine/math/Random.h"
#include "profile/run/RoguelikeStageInfo.h"
#include "profile/run/RunWaves.h"

static int PickRoute(int number, const WaveConditions& at, Random& random)
{
    // The building's route wins over all others. Else waves 1 and 2 take route 0 without a draw,
    // and from the third on one is drawn if there are any.
    if (at.HasBuildingRoute)
        return WaveConditions::BuildingRoute;
    return number > 2 && !at.Routes.empty() ? random.Item(at.Routes) : 0;
}

// As they were drawn with the stage. What no battle could hold, if a save says so, is drawn anew.
static StageWaveData WavesOf(const RoguelikeStageInfo& stage)
{
    if (stage.HasWaves())
        try
        {
            StageWaveData waves = stage.Waves;
            // Copying the list alone would share the waves, and Create writes routes and tags into
            // them.
            for (auto& wave : *waves.Waves)
                wave = std::make_shared<WaveData>(*wave); // what is saved stays as it was
            CheckWaves(waves);
            return waves;
        }
        catch (const LevelError& error)
        {
            LogWarning("[RoguelikeWaveGenerator] {}: {}", stage.StageUniqueID, error.what());
        }
    return DrawRunWaves(stage.StageIndex, stage.StageSeed);
}

StageWaveData RoguelikeWaveGenerator::Create(const RoguelikeStageInfo& stage,
                                             const WaveConditions& at)
{
    Random routes(stage.StageSeed);
    StageWaveData waves = WavesOf(stage);
    for (auto& wave : *waves.Waves)
    {
        const int route = PickRoute(wave->Wave + 1, at, routes);
        for (SpawnData& group : wave->Spawns)
        {
            constexpr int FirstSpecialRoute = 100;
            // A group with Routes {3} is free and gets the wave's route; {1, 2} or {100} keeps its
            // own.
            const bool isFree =
                !group.Routes || group.Routes->empty() ||
                (group.Routes->size() == 1 && group.Routes->front() < FirstSpecialRoute);
            if (isFree && group.Route < FirstSpecialRoute)
            {
                group.Routes = {route};
                group.Route = route;
            }
            group.SpecialTag = 0;
        }
        wave->GenerateRouteCache();
    }
    waves.GenerateRouteCache();
    return waves;
}
