/*
 * Turns a right click into a change of the field: the pointer is converted to field coordinates,
 * the tile there is looked up, and its barricade is cleared or a new one is put up. After a
 * change, wisps start from the entrances of the routes.
 */
#include "scenes/crowd/CrowdBuilder.h"

#include "battle/grid/Field.h"
#include "battle/pathfinding/PathWisp.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "scenes/crowd/CrowdBarricade.h"
#include "ui/framework/CameraManager.h"

COMPONENT(CrowdBuilder);
COMPONENT(CrowdBarricade);

void CrowdBuilder::Describe(Fields& field)
{
    field("cameraManager", &CrowdBuilder::_cameraManager);
}

void CrowdBuilder::Update()
{
    const auto pointer = Input::PointerPosition();
    // Toggle dereferences the field without a test of its own, so it relies on this one.
    if (!pointer || !Input::IsPressed(PointerButton::Right) || !Field::Instance())
        return;
    if (Tile* tile = Field::Instance()->GetTile(_cameraManager->ScreenToField(*pointer)))
        Toggle(*tile);
}

void CrowdBuilder::Toggle(Tile& tile)
{
    Field& field = *Field::Instance();
    if (tile.HasBarricade())
    {
        field.ClearTile(tile, Field::Leaving::Erased);
    }
    else if (tile.IsFloorTrapInstallable())
    {
        field.CloseTile(
            tile, *SpawnAt<CrowdBarricade>("CrowdBarricade", tile.Position(), field.GetObject()));
    }
    else
        return;

    // Reached only after a change, since a tile that can take no barricade has returned above.
    // Routes from SPECIAL_DIGGER upwards get no wisps.
    for (const auto& [index, route] : field.GetRouteInfos())
        if (index < PathfindingManager::SPECIAL_DIGGER)
            for (const IPathfindingTile* entrance : route->StartingPoints)
                PathWisp::Spawn(PathWisp::Type::Highlight, field.GetObject(),
                                {entrance->Col(), entrance->Row()}, index);
}
