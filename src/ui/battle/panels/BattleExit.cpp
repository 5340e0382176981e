/*
 * Leaves a battle for the map or for another try, or lets it go on endlessly. The battle is
 * finished before the road to the next scene is taken.
 */
#include "ui/battle/panels/BattleExit.h"

#include "battle/control/GameManager.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"

void BattleExit::ExitGame(World& world, bool restart)
{
    // A second call during the transition would finish the battle again.
    if (SceneTransition::IsUnderWay())
        return;
    if (GameManager* battle = GameManager::Instance())
    {
        const auto* eye = dynamic_cast<const CameraManager*>(IBattleView::Present.Get());
        // The view is read before FinishGame, while the loadout still counts as open.
        if (restart && eye && battle->IsLoadoutOpen())
            KeptView = {eye->RealPosition(), eye->CurrentScale()};
        battle->FinishGame(restart);
    }
    if (restart)
        BattleRoad::EnterAgain(world);
    else
        BattleRoad::GoToMap(world);
}

void BattleExit::OnClickEndless()
{
    if (GameManager* battle = GameManager::Instance())
        battle->StartEndless();
}
