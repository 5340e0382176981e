// What a battle shows beside its belt and rings. Last of all it is asked for the back key: where
// nothing is open, the pause menu answers.
#pragma once

#include "ui/battle/BattlePanel.h"

class PauseMenu;

class BattlePanels : public BattlePanel
{
public:
    bool TryHandleBack() override;
    bool TakeCommand(const GameInputManager::Command& command) override;

    static void Describe(Fields& field);

private:
    Ref<PauseMenu> _pause;
};
