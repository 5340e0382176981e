// What is authored about a kind of land: its pictures, and what it does to the stages on it.
#pragma once

#include "data/types/StatTypes.h"
#include "data/types/WorldMapTypes.h"

#include <optional>
#include <vector>

class Fields;

// Creatures that join every wave.
struct AdditionalUnitData
{
    ::UnitType UnitType{}; // the first of them
    int Count = 0;

    static void Describe(Fields& field);
};

// The same, growing with the size of all that land.
struct GlobalAdditionalUnitData
{
    ::UnitType UnitType{}; // the first of them
    int Count = 1;
    int TilesPerStep = 1;
    int MaxCount = 0;
    int WaveFrequency = 1; // 1: every wave

    static void Describe(Fields& field);
};

// How land becomes another kind beside certain neighbours.
struct TerrainInteractionData
{
    WorldMapTileType BaseTile = WorldMapTileType::Empty;
    std::vector<WorldMapTileType> NeighborTiles;
    int NeighborCount = 0;
    bool Isolated = false;
    StatMap Values;
    StatMap ValueCapBonus;
    int UnitCapBonus = 0;

    static void Describe(Fields& field);
};

struct WorldMapTileData
{
    using UnitList = std::vector<AdditionalUnitData>;

    WorldMapTileType TileType = WorldMapTileType::Count;
    OrderedMap<WorldMapTileType, float> CardRewardTable;
    float RandomRewardWeight = 0, MinRewardDifficulty = 0;
    std::vector<std::string> Textures, TexturesBuilt, CardArt;
    UnitList AdditionalUnits;
    StatMap Values;
    int MinGroupSize = 3, MaxGroupSize = 5;
    UnitList GroupAdditionalUnits;
    StatMap GroupValues, RoguelikeGroupValues;
    StatMap GlobalValues, GlobalValueCaps;
    int GlobalStepTiles = 1;
    std::vector<GlobalAdditionalUnitData> GlobalAdditionalUnits;
    std::optional<TerrainInteractionData> Interaction;

    WorldMapTileType TileGroupType() const { return GetTileGroupType(TileType); }
    static WorldMapTileType GetTileGroupType(WorldMapTileType tileType);

    std::string Name() const;
    std::string GroupName() const;
    std::string Description() const;

    // The world's buildings may bring more creatures to this land; the profile knows them.
    bool HasEffect(const UnitList& worldUnits) const;

    // The text that tells what a value does, on the map or on a card; empty if there is none.
    static std::string GetValueDescString(std::string_view valueKey);

    static void Describe(Fields& field);
};
