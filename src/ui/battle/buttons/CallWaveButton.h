// The bell: it begins the battle, and then calls the next wave before its time, which pays.
#pragma once

#include "ui/battle/BattlePanel.h"

class TextMesh;
class UIButton;
class UIProgressBar;
class UIToggle;

class CallWaveButton : public BattlePanel
{
public:
    void Press();

    bool TakeCommand(const GameInputManager::Command& command) override;
    void OnWaveCallable(bool isCallable) override;
    void OnPhaseChanged(BattleState state) override;

    bool IsRushingAllWaves() const override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    void ShowState();
    void RushAll(bool isOn);
    void BeginRush();
    void ShowRush();

    Ref<UIButton> _button;
    Ref<UIToggle> _rushAll; // each wave calls the next one
    Ref<TextMesh> _text;
    Ref<UIProgressBar> _timeBar; // until the next wave comes by itself
    bool _isCallable = false;
    bool _hasCalled = false; // the explanation would only cover the fight
    int _pay = -1;           // that is shown
};
