/*
 * Reads and writes the waves of a stage and gathers the routes that they use. Reading goes from
 * the inside out: each wave collects its own routes first, then the stage unites them. Whoever
 * changes a wave later has to collect in the same order, as the stage only copies the sets that
 * the waves hold.
 */
#include "data/levels/StageWaveData.h"

#include "engine/core/Fields.h"

static void Read(const Json& json, std::shared_ptr<WaveData>& wave, Reading& reading)
{
    // A null in the list stays as an empty pointer, so the waves after it keep their places.
    if (json.Is(Json::Type::Null))
        return wave.reset();
    wave = std::make_shared<WaveData>();
    Read(json, *wave, reading);
    wave->GenerateRouteCache();
}
static void Write(const std::shared_ptr<WaveData>& wave, JsonWriter& json)
{
    wave ? Write(*wave, json) : json.Null();
}

void StageWaveData::GenerateRouteCache()
{
    LandUnitRoutes.clear();
    FlyingUnitRoutes.clear();
    // From here on the list exists, even if it is empty.
    if (!Waves)
        Waves.emplace();
    for (const auto& wave : *Waves)
        if (wave)
        {
            LandUnitRoutes.insert(wave->LandUnitRoutes.begin(), wave->LandUnitRoutes.end());
            FlyingUnitRoutes.insert(wave->FlyingUnitRoutes.begin(), wave->FlyingUnitRoutes.end());
        }
}

void StageWaveData::Describe(Fields& field)
{
    field("maxWaveCount", &StageWaveData::MaxWaveCount);
    field("allowedUnitTypes", &StageWaveData::AllowedUnitTypes);
    field("useOriginalWaves", &StageWaveData::UseOriginalWaves);
    field("waves", &StageWaveData::Waves);
}

void Read(const Json& json, StageWaveData& waves, Reading& reading)
{
    if (reading.Empties(json))
    {
        waves = {};
        return;
    }
    FieldsOf<StageWaveData>().Read(json, &waves, reading);
    waves.GenerateRouteCache();
}
