// How fast the battle goes: halted, as it is, or faster. The player goes on building while it is
// halted.
#pragma once

#include "ui/battle/BattlePanel.h"

class TextMesh;
class UIToggle;

class SpeedButtons : public BattlePanel
{
public:
    void Halt();    // or goes on
    void Quicken(); // 1, 2, 4, and from the start

    bool TakeCommand(const GameInputManager::Command& command) override;
    void OnSpeedChanged(float) override { ShowState(); }
    void OnPhaseChanged(BattleState) override { ShowState(); }

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    void SetSpeed(float speed);
    void ShowState();

    Ref<UIToggle> _pause, _play, _fast;
    Ref<TextMesh> _factor;
};
