#include "ui/battle/panels/BattleExit.h"

#include "battle/control/GameManager.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "profile/UserProfile.h"

void BattleExit::ExitGame(World& world, bool restart)
{
    if (GameManager* battle = GameManager::Instance())
        battle->FinishGame(restart);
    const UserProfile* profile = UserProfile::Instance();
    const std::string_view scene = !UserProfile::EditingMapName.empty() ? "MapEditor"
                                   : restart                            ? "GamePlay"
                                   : profile && profile->IsInRun()      ? "WorldMapRoguelike"
                                                                        : "WorldMap";
    world.ChangeScene(Template::Find(scene) ? scene : "Title"); // from there one goes anywhere
}

void BattleExit::OnClickEndless()
{
    if (GameManager* battle = GameManager::Instance())
        battle->StartEndless();
}
