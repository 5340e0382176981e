// What the land on the player's world map does to his battles. The whole board counts, whatever
// stage is played: each kind of land by how much there is of it, and some kinds only where their
// neighbours make them.
#pragma once

#include "data/world/WorldMapTileData.h"
#include "profile/world/WorldMapRecords.h"

#include <vector>

class UserProfile;

struct WorldTerrainEffectResult
{
    struct AdditionalUnitRule
    {
        ::UnitType UnitType{}; // the first of them
        int Count = 0;
        int WaveFrequency = 1; // 1: every wave

        bool operator==(const AdditionalUnitRule&) const = default;
    };
    using UnitRules = std::vector<AdditionalUnitRule>;

    // One cause, to be explained to the player.
    struct SourceContribution
    {
        WorldMapTileType TileType = WorldMapTileType::Empty;
        int Count = 0;
        bool IsInteraction = false; // its neighbours have made it
        StatMap StatModifiers = {};
        UnitRules AdditionalUnits = {};
        int UnitCapBonus = 0; // how many more creatures the land below it may send
        WorldMapTileType UnitCapBaseTile = WorldMapTileType::Empty;
    };

    OrderedMap<WorldMapTileType, int> TerrainCounts;
    OrderedMap<WorldMapTileType, int> ActiveInteractions;
    StatMap StatModifiers;     // of all sources together
    UnitRules AdditionalUnits; // likewise
    std::vector<SourceContribution> Sources;

    struct ShownTile
    {
        Cell GridPos;
        WorldMapTileType Type;
    };
    std::vector<ShownTile> DisplayTypes; // what each tile looks like
    WorldMapTileType GetDisplayType(Cell gridPos, WorldMapTileType fallback) const;
};

// How much more of one kind of land it takes until that does more, all else staying as it is.
struct WorldTerrainStep
{
    int Missing = 0;   // 0: it does all it can
    int Tiles = 1;     // that make a step
    StatMap Now, Then; // what the whole kind does
    std::string Grows; // the first stat that does; others may be at their most already
};

namespace WorldTerrainEffects
{
// They begin once the player has read what land does.
bool EffectsUnlocked(const UserProfile& profile);

// Of the board that he plays on. A tile that carries a stage counts twice.
WorldTerrainEffectResult Calculate(UserProfile& profile);
WorldTerrainEffectResult Calculate(const std::vector<WorldMapTileInfo>& tiles,
                                   const std::vector<Cell>& stages = {});

WorldTerrainStep NextStep(const WorldTerrainEffectResult& land, WorldMapTileType type);

// How many tiles of a kind add to one of its stats, with what the other land allows. 0: all.
int MostTiles(const WorldTerrainEffectResult& land, WorldMapTileType type, const std::string& key);

bool IsInteractionActive(const TerrainInteractionData& interaction, WorldMapTileType parent,
                         const std::vector<WorldMapTileType>& neighbours);
} // namespace WorldTerrainEffects
