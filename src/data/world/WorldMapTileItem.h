// A card of the world map: land, a building, a stage or a spell.
#pragma once

#include "data/types/WorldMapTypes.h"

#include <string>

class Fields;

struct WorldMapTileItem
{
    WorldMapTileType TileType = WorldMapTileType::Empty;
    WorldMapBuildingType BuildingType = WorldMapBuildingType::Empty;
    std::string StageUniqueID = {};
    int CardArtIndex = -1; // -1: none is chosen yet
    WorldMapSpellType SpellType = WorldMapSpellType::Empty;
    int IntValue = 0;
    std::string StringValue = {}; // what the card unlocks, or the relic it holds
    int ExpiresOnLoginDay = 0;    // 0: never
    bool IsHardMode = false;      // not saved

    bool IsTile() const { return IsKnownKind(TileType); }

    static void Describe(Fields& field);
};
