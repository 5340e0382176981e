// What the land of the world map does in battles, in words.
#pragma once

#include "data/WorldMapTypes.h"
#include "ui/tooltips/TooltipText.h"

struct WorldMapTileInfo;
struct WorldTerrainEffectResult;

namespace LandTexts
{
// Of one piece that looks like this, whatever else lies on the map. A line for each effect.
std::string GetTerrainStaticEffectDesc(WorldMapTileType type);

// Of all of it together, what does most first.
std::string GetTerrainEffectsDesc(const WorldTerrainEffectResult& land);

// What is to be read beside the pointer. Land tells what it does once the player knows that it does
// something.
TooltipText OfLand(WorldMapTileType type, bool carriesStage);
TooltipText OfBuilding(WorldMapBuildingType type);
} // namespace LandTexts
