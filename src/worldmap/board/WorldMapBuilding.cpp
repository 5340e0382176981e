#include "worldmap/board/WorldMapBuilding.h"

#include "data/DataManager.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(WorldMapBuilding);

void WorldMapBuilding::Init(WorldMapBuildingType type)
{
    _data = DataManager::GetWorldMapBuildingData(type);
    _body->SetSprite(_data->Textures.front());
}
