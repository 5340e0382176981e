// What the land of the world map does in battles, in words.
#pragma once

#include "profile/world/WorldTerrainEffects.h"
#include "ui/tooltips/texts/TooltipText.h"

class UserProfile;

namespace LandTexts
{
// Of one piece that looks like this, a line for each effect. Other land may let it do more.
std::string GetTerrainStaticEffectDesc(WorldMapTileType type,
                                       const WorldTerrainEffectResult& land = {});

// The same as it fits on a card: what it brings first of all, for how much of it, and who
// comes along.
std::string GetCardDesc(WorldMapTileType type);

// Of all of it together, what does most first.
std::string GetTerrainEffectsDesc(const WorldTerrainEffectResult& land);

// The same of what this player's world does now, below a line; empty while it does nothing.
std::string OfAllLand(UserProfile& profile);
// Its two best effects in one line; empty likewise.
std::string OfAllLandInShort(UserProfile& profile);

// What becomes of that when the land changes: before › after. Empty: nothing.
std::string GetChangeDesc(const WorldTerrainEffectResult& before,
                          const WorldTerrainEffectResult& after);
// What more of one kind would do, and how much more that takes.
std::string GetNextStepDesc(const WorldTerrainEffectResult& land, WorldMapTileType type);

// What is to be read beside the pointer. Land tells what it does once the player knows that it does
// something.
TooltipText OfLand(WorldMapTileType type, bool carriesStage);
TooltipText OfBuilding(WorldMapBuildingType type);
} // namespace LandTexts
