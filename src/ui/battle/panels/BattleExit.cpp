#include "ui/battle/panels/BattleExit.h"

#include "battle/control/GameManager.h"
#include "data/stages/StageData.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "profile/UserProfile.h"
#include "profile/world/CampaignRoad.h"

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

const StageData* BattleExit::NextStage()
{
    const UserProfile* profile = UserProfile::Instance();
    const auto& current = UserProfile::SelectedStageData;
    if (!profile || profile->IsInRun() || !current || !UserProfile::EditingMapName.empty() ||
        Template::Find("WorldMap"))
        return nullptr;
    const StageData* next = CampaignRoad::NextStage(*profile);
    return next && next->UniqueID != current->UniqueID ? next : nullptr;
}

void BattleExit::GoOn(World& world)
{
    const StageData* next = NextStage();
    if (!next)
        return ExitGame(world, false);
    if (GameManager* battle = GameManager::Instance())
        battle->FinishGame(false);
    UserProfile::SelectedStageData = *next;
    UserProfile::Instance()->Game.LastPlayedStageID = next->UniqueID;
    UserProfile::Instance()->Save();
    world.ChangeScene("GamePlay");
}
