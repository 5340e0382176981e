// Builds what stood when the last attempt at this stage began: first the portals, where the player
// places them, then the traps. It is there before the first wave.
#pragma once

#include "ui/battle/BattlePanel.h"

class UIButton;

class RestoreButton : public BattlePanel
{
public:
    bool TakeCommand(const GameInputManager::Command& command) override;
    void OnPhaseChanged(BattleState) override { ShowState(); }
    void OnTrapBuilt(Trap&) override { ShowState(); }
    void OnPortalInstalled(TileBase&) override { ShowState(); }

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    void Press();
    void ShowState();

    Ref<UIButton> _button;
};
