#include "worldmap/WorldMapManager.h"

#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "engine/audio/Music.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIPanel.h"
#include "profile/UserProfile.h"
#include "profile/world/CampaignRoad.h"
#include "profile/world/DailyBonusManager.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/transitions/SceneTransition.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapBuilding.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/board/WorldMapCamera.h"
#include "worldmap/cards/WorldMapTileHand.h"
#include "worldmap/panels/DifficultyManager.h"
#include "worldmap/panels/ShopVisit.h"
#include "worldmap/panels/StageListWindow.h"

COMPONENT(WorldMapManager, Component, _board, _hand, _stages, _backButton, _stageWindow, _shop,
          _list, _listButton);

void WorldMapManager::Start()
{
    DataManager::Init();
    if (!UserProfile::Init())
        return SceneTransition::Transition(GetObject().GetWorld(), "DataRecover");
    UserProfile::SelectedStageData.reset();
    UserStageProfile& battle = UserProfile::Instance()->Stage;
    battle.TrapInstallInfos.clear(); // they are for another try on the same stage
    battle.PortalInstallInfos.clear();
    Music::Play("WorldMap");
    _backButton->Clicked.Add(this, [this] { GoToTitle(); });

    WorldMapSession session;
    session.BeginVisit();
    DailyBonusManager(*UserProfile::Instance()).SweepExpiredCards();
    _board->Eye().Open();
    _board->Build(session);
    _hand->Build(*_board);
    _board->Chosen.Add(this, [this](WorldMapButton& tower) { EnterPlaced(tower.GetStageData()); });
    _board->BuildingClicked.Add(this, [this](WorldMapBuilding& building) {
        if (building.BuildingData().BuildingType == WorldMapBuildingType::Shop)
            _shop->Open();
    });
    _listButton->Clicked.Add(this, [this] { _list->Show(*_board); });
    _list->Chosen.Add(this, [this](const StageData& stage) { EnterPlaced(stage); });
    ShowStages();
}

void WorldMapManager::EnterPlaced(const StageData& stage)
{
    if (WorldMapSession().MustLayStages())
        _hand->ShakeStageCards();
    else
        Enter(stage);
}

void WorldMapManager::Enter(const StageData& stage) { _stageWindow->Show(stage); }

void WorldMapManager::ShowStages()
{
    std::vector<const StageData*> stages = CampaignRoad::OpenStages(*UserProfile::Instance());
    std::erase_if(stages,
                  [this](const StageData* stage) { return _board->ButtonOf(stage->UniqueID); });
    _stages->Fill<UIButton>(stages, [this](UIButton& row, const StageData* stage) {
        row.SetText(stage->Name);
        row.Clicked.Set(this, [this, stage] { Enter(*stage); });
    });
    _stages->GetObject().GetInParents<UIPanel>()->GetObject().SetActive(!stages.empty());
}

void WorldMapManager::GoToTitle() { SceneTransition::Transition(GetObject().GetWorld(), "Title"); }

void WorldMapManager::Update()
{
    if (BackNavigationInput::TryConsumePressedThisFrame() && !ControllerManager::TryHandleBack() &&
        !_hand->PutDown())
        GoToTitle();
}
