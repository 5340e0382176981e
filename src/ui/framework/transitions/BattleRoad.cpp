/*
 * Notes the next stage in UserProfile's static fields, then leaves the change of scene to
 * SceneTransition.
 */
#include "ui/framework/transitions/BattleRoad.h"

#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/transitions/SceneTransition.h"

void BattleRoad::Enter(World& world, const StageData& stage)
{
    // Asked before Choose, so a wish that is passed over can't replace the chosen stage.
    if (SceneTransition::IsUnderWay())
        return;
    Choose(stage);
    EnterAgain(world);
}

void BattleRoad::EnterAgain(World& world) { SceneTransition::Transition(world, "GamePlay"); }

void BattleRoad::GoToMap(World& world)
{
    const UserProfile* profile = UserProfile::Instance();
    SceneTransition::Transition(world, profile && profile->IsInRun() ? RunMap : Map);
}

void BattleRoad::Choose(const StageData& stage)
{
    UserProfile::SelectedStageData = stage;
    // What an earlier battle may have set must not carry over into this one.
    UserProfile::EditingMapName.clear();
    UserProfile::ForceMasteryLevel = 0;
    UserProfile::ForceInfiniteMode = false;
    UserProfile* profile = UserProfile::Instance();
    if (!profile)
        return;
    // A run leaves the campaign's last stage as it was.
    if (!profile->IsInRun())
        profile->Game.LastPlayedStageID = stage.UniqueID;
    profile->Save();
}
