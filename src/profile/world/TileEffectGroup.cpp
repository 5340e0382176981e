/*
 * Works out how much a patch of joined land counts for, and which units it adds to a battle. The
 * constructor takes the family from the first tile, looks up its data and counts the kinds; the
 * other methods then read those results. The family's limits decide whether the patch counts at
 * all, and how many tiles of each kind do.
 */
#include "profile/world/TileEffectGroup.h"

#include "data/DataManager.h"
#include "data/utilities/Counting.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <algorithm>

TileEffectGroup::TileEffectGroup(std::vector<WorldMapTileInfo> tiles, const UserWorldProfile& world)
    : Tiles(std::move(tiles)), _world(world)
{
    if (!Tiles.empty())
        TileType = WorldMapTileData::GetTileGroupType(Tiles.front().TileType);
    TileData = DataManager::GetWorldMapTileData(TileType);
    for (const WorldMapTileInfo& tile : Tiles)
        ++TileCounts[tile.TileType];
    CalculateEffectiveTileCounts();
}

// Variants are served first; the family's own land takes what is left.
void TileEffectGroup::CalculateEffectiveTileCounts()
{
    if (!TileData)
        return;
    // With a family limit of 10 and 4 tiles of a variant whose own limit is 3, the variant takes 3
    // and leaves 7; of 9 own tiles, 7 then count.
    int left = TileData->MaxGroupSize;
    for (const auto& [type, count] : TileCounts)
        if (const auto* data = DataManager::GetWorldMapTileData(type);
            data && type != TileType && left > 0)
            left -= EffectiveTileCounts[type] = std::min({count, data->MaxGroupSize, left});
    if (const int own = ValueIn(TileCounts, TileType); own > 0 && left > 0)
        EffectiveTileCounts[TileType] = std::min(own, left);
}

int TileEffectGroup::EffectiveSize() const
{
    // With limits of 3 and 8, 2 tiles give 0, 5 give 5 and 11 give 8.
    return !TileData || RawSize() < TileData->MinGroupSize
               ? 0
               : std::min(RawSize(), TileData->MaxGroupSize);
}

int TileEffectGroup::VariantCount() const { return RawSize() - ValueIn(TileCounts, TileType); }

bool TileEffectGroup::Contains(Cell gridPos) const
{
    return std::ranges::find(Tiles, gridPos, &WorldMapTileInfo::GridPos) != Tiles.end();
}

bool TileEffectGroup::HasEffect() const
{
    if (!TileData || EffectiveSize() == 0)
        return false;
    const StatMap& values =
        _world.IsOfRun() ? TileData->RoguelikeGroupValues : TileData->GroupValues;
    return values.Size() > 0 || !TileData->GroupAdditionalUnits.empty() ||
           TileData->HasEffect(_world.GetWorldAdditionalUnits(TileType));
}

WorldMapTileData::UnitList TileEffectGroup::GetTotalAdditionalUnits(bool includeTerrainUnits) const
{
    WorldMapTileData::UnitList units;
    const auto add = [&](const WorldMapTileData::UnitList& more, int factor) {
        for (const AdditionalUnitData& unit : more)
        {
            auto same = std::ranges::find(units, unit.UnitType, &AdditionalUnitData::UnitType);
            if (same == units.end())
                same = units.insert(same, {unit.UnitType, 0});
            same->Count += unit.Count * factor;
        }
    };
    // Has to come before TileData is used, since missing data also gives size 0.
    // EffectiveTileCounts can't tell: it is filled without a look at the minimum.
    if (EffectiveSize() == 0)
        return units;
    if (includeTerrainUnits)
        add(TileData->GroupAdditionalUnits, 1);
    for (const auto& [type, count] : EffectiveTileCounts)
        if (const auto* data = DataManager::GetWorldMapTileData(type))
        {
            // Terrain units grow with the tiles: 3 effective tiles that bring 2 of a unit add 6.
            // The group's own list above is added once.
            if (includeTerrainUnits)
                add(data->AdditionalUnits, count);
            add(_world.GetWorldAdditionalUnits(type), count);
        }
    return units;
}
