#include "engine/scene/Template.h"
#include "ui/battle/BattlePanel.h"
#include "ui/battle/panels/BattleExit.h"
#include "ui/battle/panels/PauseMenu.h"

// What a battle shows beside its belt and rings. Last of all it is asked for the back key: where
// nothing is open, the pause menu answers.
class BattlePanels : public BattlePanel
{
public:
    bool TryHandleBack() override
    {
        _pause->TogglePauseMenu();
        return true;
    }
    bool TakeCommand(const GameInputManager::Command& command) override
    {
        if (command.What == BattleCommand::Menu)
            _pause->TogglePauseMenu();
        else if (command.What == BattleCommand::ExitGame)
            BattleExit::ExitGame(GetObject().GetWorld(), false);
        else
            return false;
        return true;
    }

    // On maps that players made, ways that stay closed end it also while the menu is open.
    void OnPhaseChanged(BattleState state) override
    {
        if (state == BattleState::Won || state == BattleState::Lost)
            _pause->GetObject().SetActive(false);
    }

    static void Describe(Fields& field) { field("pause", &BattlePanels::_pause); }

private:
    Ref<PauseMenu> _pause;
};
COMPONENT(BattlePanels);
