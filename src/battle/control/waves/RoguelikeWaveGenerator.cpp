#include "battle/control/waves/RoguelikeWaveGenerator.h"

#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "profile/run/RoguelikeStageInfo.h"

static int PickRoute(int number, const WaveConditions& at, Random& random)
{
    if (at.HasBuildingRoute)
        return WaveConditions::BuildingRoute;
    return number > 2 && !at.Routes.empty() ? random.Item(at.Routes) : 0;
}

StageWaveData RoguelikeWaveGenerator::Create(const RoguelikeStageInfo& stage,
                                             const WaveConditions& at)
{
    RoguelikeDataManager::UseRoguelikeWaveDataForStage(stage.StageIndex + 1);
    Random random(stage.StageSeed), routes(stage.StageSeed);
    StageWaveData waves;
    waves.UseOriginalWaves = true;
    waves.Waves.emplace();
    waves.MaxWaveCount =
        std::min(stage.StageIndex + 7, RoguelikeDataManager::RoguelikeMaxWaveTier());
    for (int index = 0; index < waves.MaxWaveCount; ++index)
    {
        constexpr auto Category = RoguelikeWaveCategory::Normal; // the only one there is
        const RoguelikeWaveData* pattern =
            RoguelikeDataManager::GetRandomRoguelikeWaveData(Category, index + 1, random);
        const int route = PickRoute(index + 1, at, routes);
        if (!pattern)
        {
            LogWarning("[RoguelikeWaveGenerator] No wave pattern found for category: {}, wave: {}",
                       NameOf(Category), index);
            continue;
        }
        auto wave = std::make_shared<WaveData>();
        wave->Wave = index;
        wave->Name = pattern->Name;
        wave->Spawns = pattern->Spawns;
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
        wave->PostDelay = std::max(5.0f, 20 - wave->WaveLength());
        wave->GenerateRouteCache();
        waves.Waves->push_back(std::move(wave));
    }
    waves.GenerateRouteCache();
    return waves;
}
