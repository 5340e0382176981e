// Builds what stood when the last attempt at this stage began: first the portals, where the player
// places them, then the traps. It is there before the first wave.
#pragma once

#include "ui/battle/BattlePanel.h"

class UIButton;

class RestoreButton : public BattlePanel
{
public:
    bool TakeCommand(const GameInputManager::Command& command) override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void Press();

    Ref<UIButton> _button;
};
