/*
 * Gives a building its picture and a hover sound chosen by its type. Init has to come first,
 * because OnToggleHover reads the data that it fetches.
 */
#include "worldmap/board/WorldMapBuilding.h"

#include "data/DataManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(WorldMapBuilding);

void WorldMapBuilding::Init(WorldMapBuildingType type)
{
    _data = DataManager::GetWorldMapBuildingData(type);
    // The first texture is taken unchecked, so the data must list at least one.
    _body->SetSprite(_data->Textures.front());
}

void WorldMapBuilding::OnToggleHover(bool isOver)
{
    constexpr float Volume = 0.3f;
    WorldMapStructure::OnToggleHover(isOver);
    // Only the pointer's arrival sounds, not its leaving.
    if (!isOver)
        return;
    switch (_data->BuildingType)
    {
    case WorldMapBuildingType::Farm:
        Sound::Play("building_farm", Position(), Volume);
        break;
    case WorldMapBuildingType::Library:
        Sound::Play("building_library", Position(), Volume);
        break;
    case WorldMapBuildingType::GoldMine:
    case WorldMapBuildingType::GemMine:
        Sound::Play("building_goldmine", Position(), Volume);
        break;
    default:
        break;
    }
}
