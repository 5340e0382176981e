/*
 * Decides which waves a stage is played with. They come from the run, from a written file or from
 * the level itself; if these are to be used as they are, they are played directly, else they guide
 * the generator. Original keeps what was given, with the allowed units and limits filled in, and
 * Played what comes in battle. The route cache is built at the end, when the list of waves is
 * settled.
 */
#include "battle/control/waves/StageWaves.h"

#include "battle/control/stats/GameStats.h"
#include "battle/control/waves/AuthoredWaves.h"
#include "battle/control/waves/RoguelikeWaveGenerator.h"
#include "battle/level/LevelSource.h"
#include "battle/level/labyrinth/Map.h"
#include "data/levels/FieldData.h"
#include "data/stages/StageData.h"
#include "engine/core/Log.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"

namespace
{
// As somebody wrote them down, if anybody did.
std::optional<StageWaveData> ReadWritten(const StageData& stage)
{
    // A named wave file goes first. Only a custom map without one falls back to its own level
    // file, and if that cannot be read the stage counts as having nothing written.
    if (!stage.Wave.empty())
        if (auto waves = LevelSource::GetStageWaveData(stage.Wave))
            return waves;
    if (!stage.IsCustomMap())
        return std::nullopt;
    try
    {
        return LevelSource::ReadStageWaveData(
            LevelSource::ReadOwnText(std::filesystem::path(stage.RootFolder) / stage.Level));
    }
    catch (const std::exception& error)
    {
        LogWarning("[StageWaves] {}", error.what());
        return std::nullopt;
    }
}

std::optional<StageWaveData> ReadFromLevel(const StageData& stage)
{
    if (stage.IsCustomMap() || stage.BaseRandomSeed != StageData::NotSeeded)
        return std::nullopt;
    const auto text = LevelSource::ReadText(stage.Level);
    return text ? LevelSource::ReadLDtkStageWaveData(*text) : std::nullopt;
}

float DifficultyOf(const StageData& stage, const GameStats& stats, const UserProfile* profile)
{
    const StageCircumstances circumstances =
        profile ? profile->GetStageCircumstances(stage) : StageCircumstances{};
    float difficulty = stage.DifficultyFactor(circumstances);
    // Must come before the additions: a factor of 0 with tier 2 and a bonus of 1 gives 1 + 2 + 1 =
    // 4.
    if (difficulty == 0)
        difficulty = 1;
    difficulty += static_cast<float>(stats.Whole(StatType::Tier));
    if (profile)
        if (const StageClearInfo* cleared = profile->Game.GetStageClearInfo(stage.UniqueID))
            difficulty += static_cast<float>(cleared->TierBonus);
    return difficulty;
}
} // namespace

StageWaves StageWaves::Of(const StageData& stage, const FieldData& level, const GameStats& stats,
                          const RoguelikeStageInfo* ofRun)
{
    const UserProfile* profile = UserProfile::Instance();
    const StageCircumstances circumstances =
        profile ? profile->GetStageCircumstances(stage) : StageCircumstances{};
    const int ownSeed = stage.RandomSeed(circumstances);
    const std::int32_t titleSeed = StableStringHash(level.Title.empty() ? stage.Name : level.Title);
    // Without a seed of its own, a stage takes the one of its title, so it has the same seed every
    // time.
    const std::int32_t seed = ownSeed == StageData::NotSeeded ? titleSeed : ownSeed;

    const WaveConditions at = WaveConditions::Of(level, stats);
    StageWaves waves = {{}, {}, DifficultyOf(stage, stats, profile), WaveGenerator(seed, at)};
    std::optional<StageWaveData> written, besides;
    if (ofRun)
        written = RoguelikeWaveGenerator::Create(*ofRun, at);
    else
    {
        written = ReadWritten(stage);
        besides = ReadFromLevel(stage);
        // The level's waves move over instead of being copied. Left in both places, they would be
        // handed to PostProcess as an addition to themselves.
        if (!written)
            written = std::exchange(besides, std::nullopt);
    }
    waves.Original = written.value_or(StageWaveData{});
    if (besides)
        AuthoredWaves::MakePlayable(*besides, at);
    AuthoredWaves::MakePlayable(waves.Original, at);

    const bool hasWaves = waves.Original.Waves && !waves.Original.Waves->empty();
    if (waves.Original.UseOriginalWaves && hasWaves)
    {
        AuthoredWaves::PostProcess(waves.Original, besides ? &*besides : nullptr, at);
        if (!waves.Original.AllowedUnitTypes)
            waves.Original.AllowedUnitTypes = AuthoredWaves::AllowedUnitsOf(waves.Original);
        // The list is copied, but both lists point to the same waves. Clearing a place in one
        // leaves the other whole, while a change inside a wave shows in both.
        waves.Played.Waves = waves.Original.Waves;
    }
    else
    {
        if (!waves.Original.AllowedUnitTypes)
            waves.Original.AllowedUnitTypes =
                level.AllowedUnitTypes ? *level.AllowedUnitTypes
                                       : Map::GenerateAllowedUnitTypes(waves.Difficulty, titleSeed);
        if (waves.Original.MaxWaveCount == 0)
            waves.Original.MaxWaveCount = level.MaxWaveCount;
        // Has to happen before the generator reads the original waves.
        AuthoredWaves::Multiply(waves.Original, at);
        waves.Played.Waves = waves.Generator.GenerateWaves(waves.Difficulty, waves.Original);
        if (at.SpawnCountMultiplier > 1)
            AuthoredWaves::HurryAdded(waves.Played);
    }
    waves.Played.GenerateRouteCache();
    return waves;
}
