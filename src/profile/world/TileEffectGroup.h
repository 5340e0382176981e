// Land of one family that lies together on the world map. If there is enough of it, it changes the
// battles of the stages on it and beside it.
#pragma once

#include "data/world/WorldMapTileData.h"
#include "profile/world/WorldMapRecords.h"

class UserWorldProfile;

struct TileEffectGroup
{
    using Counts = OrderedMap<WorldMapTileType, int>;

    WorldMapTileType TileType = WorldMapTileType::Empty; // the family
    std::vector<WorldMapTileInfo> Tiles;                 // in the order in which they were found
    Counts TileCounts, EffectiveTileCounts;
    const WorldMapTileData* TileData = nullptr;

    TileEffectGroup(std::vector<WorldMapTileInfo> tiles, const UserWorldProfile& world);

    int RawSize() const { return static_cast<int>(Tiles.size()); }
    int EffectiveSize() const; // 0: too small to count
    int VariantCount() const;  // tiles that are another kind of the family
    bool Contains(Cell gridPos) const;
    bool HasEffect() const;

    // Battles ask only for those that the world's buildings send.
    WorldMapTileData::UnitList GetTotalAdditionalUnits(bool includeTerrainUnits) const;

private:
    void CalculateEffectiveTileCounts();

    const UserWorldProfile& _world;
};
