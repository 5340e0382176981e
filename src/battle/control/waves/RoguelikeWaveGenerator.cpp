#include "battle/control/waves/RoguelikeWaveGenerator.h"

#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Log.h"
#include "engine/math/Random.h"
#include "profile/run/RoguelikeStageInfo.h"
#include "profile/run/RunWaves.h"

static int PickRoute(int number, const WaveConditions& at, Random& random)
{
    if (at.HasBuildingRoute)
        return WaveConditions::BuildingRoute;
    return number > 2 && !at.Routes.empty() ? random.Item(at.Routes) : 0;
}

StageWaveData RoguelikeWaveGenerator::Create(const RoguelikeStageInfo& stage,
                                             const WaveConditions& at)
{
    Random routes(stage.StageSeed);
    StageWaveData waves =
        stage.HasWaves() ? stage.Waves : DrawRunWaves(stage.StageIndex, stage.StageSeed);
    for (auto& wave : *waves.Waves)
    {
        wave = std::make_shared<WaveData>(*wave); // what is saved stays as it was drawn
        const int route = PickRoute(wave->Wave + 1, at, routes);
        for (SpawnData& group : wave->Spawns)
        {
            constexpr int FirstSpecialRoute = 100;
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
