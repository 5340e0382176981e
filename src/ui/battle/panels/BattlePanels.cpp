#include "ui/battle/panels/BattlePanels.h"

#include "engine/scene/Template.h"
#include "ui/battle/panels/BattleExit.h"
#include "ui/battle/panels/PauseMenu.h"

COMPONENT(BattlePanels);

void BattlePanels::Describe(Fields& field) { field("pause", &BattlePanels::_pause); }

bool BattlePanels::TryHandleBack()
{
    _pause->TogglePauseMenu();
    return true;
}

bool BattlePanels::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What == BattleCommand::Menu)
        _pause->TogglePauseMenu();
    else if (command.What == BattleCommand::ExitGame)
        BattleExit::ExitGame(GetObject().GetWorld(), false);
    else
        return false;
    return true;
}
