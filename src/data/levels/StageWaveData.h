// The waves of a stage, in order.
#pragma once

#include "data/levels/WaveData.h"

#include <memory>

class Json;
class Reading;

struct StageWaveData
{
    int MaxWaveCount = 0;
    std::optional<std::vector<UnitType>> AllowedUnitTypes; // for waves that are made up
    bool UseOriginalWaves = false;                         // else waves are made up

    // Shared with duplicates. A wave that is over is none; so is the list that a stage never had.
    std::optional<std::vector<std::shared_ptr<WaveData>>> Waves;

    std::set<int> LandUnitRoutes, FlyingUnitRoutes; // of all waves, as last collected

    void GenerateRouteCache(); // from those of the waves
    StageWaveData Duplicate() const { return *this; }

    static void Describe(Fields& field);
};

void Read(const Json& json, StageWaveData& waves, Reading& reading); // collects the routes as well
