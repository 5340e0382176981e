#include "worldmap/WorldMapManager.h"

#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "data/texts/LocalizedTextMesh.h"
#include "engine/audio/Music.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/world/CampaignRoad.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"

COMPONENT(WorldMapManager, Component, _stages, _backButton);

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
    ShowStages();
}

void WorldMapManager::ShowStages()
{
    const UserProfile& profile = *UserProfile::Instance();
    _stages->Fill<UIButton>(
        CampaignRoad::OpenStages(profile), [&](UIButton& row, const StageData* stage) {
            const StageClearInfo* result = profile.Game.GetStageClearInfo(stage->UniqueID);
            const Object& parts = row.GetObject();
            parts.FindChild("Name")->GetComponent<LocalizedTextMesh>()->SetText(stage->Name);
            for (int gem = 0; gem < 3; ++gem)
                parts.FindChild("Gem" + std::to_string(gem))
                    ->GetComponent<Sprite>()
                    ->SetSprite(result && result->Gem > gem ? "UI/gem" : "UI/gem-socket");
            row.Clicked.Set(this, [this, stage] {
                Sound::Play("metal_lock");
                BattleRoad::Enter(GetObject().GetWorld(), *stage);
            });
        });
}

void WorldMapManager::GoToTitle() { SceneTransition::Transition(GetObject().GetWorld(), "Title"); }

void WorldMapManager::Update()
{
    if (BackNavigationInput::TryConsumePressedThisFrame() && !ControllerManager::TryHandleBack())
        GoToTitle();
}
