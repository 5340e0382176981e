/*
 * Builds a stage's waves from the run tables, copying one random pattern into each new wave. A
 * single Random, started from the seed, serves all the draws, so their order and number affect
 * what comes later.
 */
#include "profile/run/RunWaves.h"

#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Log.h"

StageWaveData DrawRunWaves(int stageIndex, int seed)
{
    constexpr auto Category = RoguelikeWaveCategory::Normal; // the only one there is
    constexpr int OfFirstStage = 7;
    // Chosen before the tier limit and the patterns are asked for; stageIndex counts from 0, this
    // call from 1.
    RoguelikeDataManager::UseRoguelikeWaveDataForStage(stageIndex + 1);
    Random random(seed);
    StageWaveData waves;
    waves.UseOriginalWaves = true;
    waves.Waves.emplace();
    // Stage index 0 gets 7 waves and index 3 gets 10, unless the highest tier is lower.
    waves.MaxWaveCount =
        std::min(stageIndex + OfFirstStage, RoguelikeDataManager::RoguelikeMaxWaveTier());
    for (int index = 0; index < waves.MaxWaveCount; ++index)
    {
        const RoguelikeWaveData* pattern =
            RoguelikeDataManager::GetRandomRoguelikeWaveData(Category, index + 1, random);
        if (!pattern)
        {
            LogWarning("[DrawRunWaves] No wave pattern found for category: {}, wave: {}",
                       NameOf(Category), index);
            continue;
        }
        auto wave = std::make_shared<WaveData>();
        wave->Wave = index;
        wave->Name = pattern->Name;
        wave->Spawns = pattern->Spawns;
        // A length of 12 gets a delay of 8, together 20; from 15 on the delay stays at 5.
        wave->PostDelay = std::max(5.0f, 20 - wave->WaveLength());
        waves.Waves->push_back(std::move(wave));
    }
    return waves;
}
