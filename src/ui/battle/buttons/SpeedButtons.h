// How fast the battle goes: halted, as it is, or faster. The player goes on building while it is
// halted.
#pragma once

#include "ui/battle/BattlePanel.h"

class TextMesh;
class UIToggle;

class SpeedButtons : public BattlePanel
{
public:
    void Halt();    // or goes on; before the first wave the pause menu opens
    void Quicken(); // 1, 2, 4, and from the start

    bool TakeCommand(const GameInputManager::Command& command) override;
    void OnSpeedChanged(float) override { ShowState(); }
    void OnPhaseChanged(BattleState) override { ShowState(); }

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void Click(int speed);
    void ChooseSpeed(int speed); // the present one once more gives another one
    void ShowState();
    void Explain();

    Ref<UIToggle> _pause, _play, _fast;
    Ref<TextMesh> _factor;
    float _heldTime = 0; // seconds of the pause button
};
