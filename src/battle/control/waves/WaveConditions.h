// What waves depend on, beside the stage: the ways of the battlefield, and what runes, land and
// relics add to them.
#pragma once

#include "data/types/UnitTypes.h"
#include "engine/core/OrderedMap.h"

#include <vector>

class Field;
class GameStats;
struct FieldData;

// Comes to every wave in addition.
struct MoreUnits
{
    int Count = 0, Tag = 0;
};

struct WaveConditions
{
    static const int BuildingRoute; // to the player's own building, where there is one

    std::vector<int> Routes = {0}; // ordinary ones, in order
    bool HasBuildingRoute = false;
    float SpawnCountMultiplier = 1;
    OrderedMap<UnitType, MoreUnits> AdditionalUnits;

    static WaveConditions Of(const FieldData& level, const GameStats& stats);

    int MainRoute() const { return HasBuildingRoute ? BuildingRoute : 0; }
};
