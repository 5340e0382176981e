// What is authored about the buildings of the world map, and about the cards that are neither land
// nor building.
#pragma once

#include "data/types/StatTypes.h"
#include "data/types/WorldMapTypes.h"

#include <span>
#include <vector>

class Fields;

struct WorldMapBuildingData
{
    struct AdditionalUnitData
    {
        ::UnitType UnitType{}; // the first of them
        int Count = 0, MaxCount = 0;
        WorldMapTileType TargetTile = WorldMapTileType::Empty; // the land they come to

        static void Describe(Fields& field);
    };

    WorldMapBuildingType BuildingType = WorldMapBuildingType::Count;
    std::vector<std::string> Textures;
    std::string Thumbnail;
    std::vector<AdditionalUnitData> AdditionalUnits;
    StatMap Values;
    float RandomRewardWeight = 0, MinRewardDifficulty = 0;
    std::vector<WorldMapTileType> AllowedTiles; // none: it stands anywhere
    std::vector<WorldMapTileType> AdjacentBonusTiles;
    StatMap AdjacentBonusValues; // for each such land under or beside it

    std::string Name() const;
    std::string Description() const;
    std::string FlavorText() const;
    std::string DescriptionDetailed() const;

    bool CheckAllowedTiles(WorldMapTileType tile) const;

    // Counts the land that strengthens it: its own and that of its neighbours.
    int GetAdjacentBonusTilesCount(std::span<const WorldMapTileType> ownAndNeighbours) const;

    static void Describe(Fields& field);
};

struct WorldMapSpellData
{
    WorldMapSpellType SpellType = WorldMapSpellType::Count;
    std::vector<std::string> Textures;
    std::string Thumbnail;
    WorldMapSpellTargetType TargetType = WorldMapSpellTargetType::Tile;
    int IntValue = 0;
    std::string StringValue;

    std::string Name() const;
    std::string Description() const;
    std::string FlavorText() const;

    static void Describe(Fields& field);
};
