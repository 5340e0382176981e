#include "scenes/battle/BattleScene.h"

#include "battle/control/Battle.h"
#include "battle/control/PrefabManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/level/LevelCheck.h"
#include "battle/level/LevelSource.h"
#include "battle/lighting/FieldLightController.h"
#include "battle/pathfinding/DynamicObstacleManager.h"
#include "battle/scenery/FieldScenery.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Music.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/CameraManager.h"

COMPONENT(BattleScene);

void BattleScene::Describe(Fields& field)
{
    field("cameraManager", &BattleScene::_cameraManager);
    field("message", &BattleScene::_message);
}

void BattleScene::Start()
{
    OptionManager::Init();
    DataManager::Init();
    PrefabManager::LoadAll();
    const std::string name =
        SelectedStage.empty() ? std::string(GameConstants::Stage_L1) : SelectedStage;
    try
    {
        const StageData* stage = DataManager::GetStageData(name);
        if (!stage)
            throw LevelError("there is no stage '" + name + "'");
        FieldData level = LevelSource::GetFieldData(stage->Level);
        const float difficulty = std::nearbyint(stage->DifficultyFactor({}));
        level.EnemyBaseLevel = std::max(level.EnemyBaseLevel, static_cast<int>(difficulty));
        Build(std::move(level), name);
    }
    catch (const LevelError& error)
    {
        LogError("[BattleScene] {}: {}", name, error.what());
        StartRoutine(Coroutine_Refuse(error.what()));
    }
}

void BattleScene::Build(FieldData level, const std::string& stage)
{
    Object& place = GetObject().GetWorld().Battle().AddChild("Field");
    place.Add<Battle>(StableStringHash(stage));
    place.Add<DynamicObstacleManager>();
    Field& field = place.Add<Field>();
    field.Init(std::move(level), stage);
    place.Add<FieldScenery>(field);
    place.Add<FieldLightController>();
    _cameraManager->SetScreenSize(field.Width(), field.Height());
    EffectManager::CameraShaking.Add(_cameraManager,
                                     [camera = _cameraManager](float magnitude, float decay) {
                                         camera->ShakeCamera(magnitude, decay);
                                     });
    Music::Play("StageBGM");
}

// Tells the player why, and goes back to where he came from.
Routine BattleScene::Coroutine_Refuse(std::string reason)
{
    constexpr double ReadingTime = 4; // seconds
    _message->SetText(reason);
    _message->GetObject().SetActive(true);
    co_await RealSeconds(ReadingTime);
    if (!ReturnScene.empty())
        GetObject().GetWorld().ChangeScene(ReturnScene);
}
