/*
 * Fills one row for each open stage with its name and its gems, and starts the stage whose row is
 * clicked. OnInitialize takes the stages from CampaignRoad and Play finds one by its row number,
 * so rows and _stages must keep the same order. The choice is left in UserProfile's static
 * SelectedStageData before the change to the "GamePlay" scene.
 */
#include "scenes/title/StageList.h"

#include "battle/control/GameManager.h"
#include "data/stages/StageData.h"
#include "data/texts/LocalizedTextMesh.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/world/CampaignRoad.h"
#include "ui/framework/transitions/SceneTransition.h"

COMPONENT(StageList, UIWindow, _rows);

void StageList::OnInitialize(bool)
{
    const UserProfile& profile = *UserProfile::Instance();
    _stages = CampaignRoad::OpenStages(profile);
    const int known = _rows->RowCount();
    _rows->SetRowCount(static_cast<int>(_stages.size()));
    for (int row = 0; row < _rows->RowCount(); ++row)
    {
        const StageData& stage = *_stages[static_cast<std::size_t>(row)];
        const StageClearInfo* result = profile.Game.GetStageClearInfo(stage.UniqueID);
        Object& entry = _rows->Row(row);
        entry.FindChild("Name")->GetComponent<LocalizedTextMesh>()->SetText(stage.Name);
        for (int gem = 0; gem < 3; ++gem)
            entry.FindChild("Gem" + std::to_string(gem))
                ->GetComponent<Sprite>()
                ->SetSprite(result && result->Gem > gem ? "UI/gem" : "UI/gem-socket");
        // Rows that were there before keep their handler; a second one would call Play twice. If 5
        // rows grow to 7, only rows 5 and 6 are connected. The handler holds the number and not
        // the stage, so it follows a renewed _stages.
        if (row >= known)
            _rows->Row<UIButton>(row).Clicked.Add(
                this, [this, row] { Play(static_cast<std::size_t>(row)); });
    }
}

void StageList::Play(std::size_t index)
{
    if (index >= _stages.size() || SceneTransition::IsUnderWay())
        return;
    if (GameManager* battle = GameManager::Instance()) // whose results have shown the list
        battle->FinishGame(false);
    UserProfile::SelectedStageData = *_stages[index];
    UserProfile::Instance()->Game.LastPlayedStageID = _stages[index]->UniqueID;
    SceneTransition::Transition(GetObject().GetWorld(), "GamePlay");
}
