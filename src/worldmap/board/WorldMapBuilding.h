// A building on the world map.
#pragma once

#include "data/world/WorldMapBuildingData.h"
#include "worldmap/board/WorldMapStructure.h"

// A structure whose picture and hover sound follow from its type; BuildingData needs Init first,
// since _data starts as null.
class WorldMapBuilding : public WorldMapStructure
{
public:
    void Init(WorldMapBuildingType type);

    const WorldMapBuildingData& BuildingData() const { return *_data; }

protected:
    void OnToggleHover(bool isOver) override;

private:
    const WorldMapBuildingData* _data = nullptr;
};
