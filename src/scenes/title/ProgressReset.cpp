#include "scenes/title/ProgressReset.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Preferences.h"
#include "profile/UserProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/BackNavigationInput.h"
#include "ui/framework/transitions/BattleRoad.h"

COMPONENT(ProgressReset);

void ProgressReset::Ask(Object& windows, std::function<void()> begin)
{
    const auto askAgain = [&windows, begin = std::move(begin)] {
        MessageBox::CreateMessageBox("@UI_ProgressReset2", windows, "@UI_Yes", begin, "@UI_No", {});
    };
    MessageBox::CreateMessageBox("@UI_ProgressReset1", windows, "@UI_Yes", askAgain, "@UI_No", {});
}

void ProgressReset::Start()
{
    DataManager::Init();
    if (!UserProfile::Init()) // what can't be read is forgotten as well
        UserProfile::MakeEmpty(UserProfile::RecentSlotIndex());
    UserProfile& profile = *UserProfile::Instance();
    profile.Reset();
    Preferences::Delete("DidWatchEndingMessage");
    BattleRoad::Enter(GetObject().GetWorld(), *DataManager::GetStageData(GameConstants::Stage_L1));
}

// Nobody leaves here.
void ProgressReset::Update() { BackNavigationInput::TryConsumePressedThisFrame(); }
