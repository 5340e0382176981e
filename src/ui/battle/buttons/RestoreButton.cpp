#include "ui/battle/buttons/RestoreButton.h"

#include "engine/scene/Template.h"
#include "engine/ui/UIButton.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/CallWaveButton.h"

COMPONENT(RestoreButton);

void RestoreButton::Describe(Fields& field) { field("button", &RestoreButton::_button); }

void RestoreButton::Start()
{
    _button->Clicked.Add(this, [this] { Press(); });
    ShowState();
}

void RestoreButton::Press()
{
    GameUIManager::Instance()->CloseTools();
    GameManager::Instance()->RestoreLastSetup();
    ShowState();
}

// Where there is nothing to restore, its key begins the battle.
bool RestoreButton::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What != BattleCommand::RestoreLastSetup)
        return false;
    if (GameManager::Instance()->IsRestoreAvailable())
        Press();
    else if (auto* bell = GameUIManager::Panel<CallWaveButton>();
             bell && !GameManager::Instance()->IsStarted())
        bell->Press();
    return true;
}

void RestoreButton::ShowState()
{
    _button->GetObject().SetActive(GameManager::Instance()->IsRestoreAvailable());
}
