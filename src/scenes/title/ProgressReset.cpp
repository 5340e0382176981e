#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/slots/SlotRecovery.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/transitions/BattleRoad.h"
#include "ui/framework/transitions/SceneTransition.h"
#include "worldmap/visit/WorldMapEnding.h"

// Begins a new game in a slot that was played in: forgets all of it, and opens the first battle.
class ProgressReset : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void Start() override;
    void Update() override;
};

COMPONENT(ProgressReset);

void ProgressReset::Start()
{
    DataManager::Init();
    const int slot = UserProfile::RecentSlotIndex();
    if (UserProfile::Init())
        UserProfile::Instance()->MakeBackup();
    else if (SlotRecovery::SetAside(slot))
        UserProfile::MakeEmpty(slot);
    else
        return SceneTransition::Transition(GetObject().GetWorld(), "DataRecover");
    WorldMapEnding::Forget();
    UserProfile::Instance()->Reset();
    UserProfile::EndFrame();
    RoguelikeRunLog::Forget(UserStageProfile::GetRunLogPath(slot)); // a copy lies beside the backup
    BattleRoad::Enter(GetObject().GetWorld(), *DataManager::GetStageData(GameConstants::Stage_L1));
}

// Nobody leaves here.
void ProgressReset::Update() { BackNavigationInput::TryConsumePressedThisFrame(); }
