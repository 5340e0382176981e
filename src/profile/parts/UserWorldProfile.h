// The world map as the player has laid it: land and buildings on a board of hexagons, the cards in
// hand, and the shop.
#pragma once

#include "profile/world/TileEffectGroup.h"
#include "profile/world/WorldShop.h"

#include <utility>

struct WorldMapBuildingData;

class UserWorldProfile : public WorldShop
{
public:
    // The six neighbours of a place, as steps.
    static constexpr Cell TileOffsets[] = {{0, 1}, {-1, 1}, {-1, 0}, {0, -1}, {1, -1}, {1, 0}};

    int ReclaimSpellCardStack = 0; // cards that can still be drawn
    bool AscensionShopGranted = false, AscensionLibraryGranted = false;

    // ----------------------------------------------------------------- land and cards
    // WorldMapSession lays, takes back and gives. Here stands what battles ask of the land.
    WorldMapTileInfo* GetTileInfo(Cell gridPos) const;
    // That of a stage. Run stages count from 0; -1 is the present one.
    WorldMapTileInfo* GetTileInfo(std::string_view stageID, int roguelikeIndex = -1) const;
    std::vector<std::pair<WorldMapBuildingType, Cell>> AllBuildings() const; // of the campaign,
    int GetTileCount() const;                                                // as the others here
    int GetTileCount(WorldMapTileType type) const;
    int GetBuildingCount(WorldMapBuildingType type) const;
    WorldMapCard GiveCard(const WorldMapTileItem& card); // while a slot is put in order

    // ------------------------------------------- what land and buildings do to battles
    std::optional<TileEffectGroup> GetTileGroupWithSameType(Cell gridPos) const;
    std::vector<TileEffectGroup> GetTileEffectGroupsForStage(Cell gridPos) const; // three at most
    int CountAdjacentBonusTiles(Cell gridPos, const WorldMapBuildingData& building) const;

    // Whom buildings send to all land of a kind. Once they change, it is to be counted anew.
    void UpdateWorldStats();
    const WorldMapTileData::UnitList& GetWorldAdditionalUnits(WorldMapTileType type) const;

    using UnitCounts =
        OrderedMap<UnitType, std::pair<int, int>>; // only the first number is changed
    void CalcAdditionalUnits(std::string_view stageID, UnitCounts& output,
                             bool includeTerrainUnits) const;

    // ---------------------------------------------------------------------- ascension
    bool HasBuildingUnlock(WorldMapBuildingType buildingType) const;
    bool EnsureAscensionBuildingUnlocks(); // true: something has changed and is to be saved
    void Ascension();

    bool IsOfRun() const { return IsInRun(); }
    void PostProcess(); // after each reading, and when it begins anew
    static void Describe(Fields& field);

private:
    bool EnsureAscensionBuildingUnlock(WorldMapBuildingType buildingType, bool& wasGranted);

    OrderedMap<WorldMapTileType, WorldMapTileData::UnitList> _worldAdditionalUnits;
};
