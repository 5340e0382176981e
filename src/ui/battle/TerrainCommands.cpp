/*
 * Opens the trap's menu if one stands on the tapped tile, otherwise the menu for building.
 */
#include "ui/battle/TerrainCommands.h"

#include "battle/control/GameManager.h"
#include "battle/grid/Tile.h"
#include "battle/traps/Trap.h"
#include "engine/scene/Template.h"
#include "ui/battle/BuildMenu.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/TrapMenu.h"

COMPONENT(TerrainCommands);

bool TerrainCommands::TakeTap(Vec2, TileBase* tile)
{
    if (!tile || GameManager::Instance()->IsOver())
        return false;
    // A trap on the tile itself goes before a barricade that can hold one.
    auto* trap = dynamic_cast<Trap*>(tile->InstalledTrap());
    if (!trap)
        trap = dynamic_cast<Trap*>(tile->TrapInstallableBarricade());
    if (trap)
    {
        GameUIManager::Panel<TrapMenu>()->Show(*trap);
        return true;
    }
    return GameUIManager::Panel<BuildMenu>()->Show(*tile);
}
