#include "ui/battle/buttons/SpeedButtons.h"

#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIToggle.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/CallWaveButton.h"
#include "ui/battle/panels/PauseMenu.h"
#include "ui/framework/UIBase.h"

COMPONENT(SpeedButtons, Component, _pause, _play, _fast, _factor);

void SpeedButtons::Start()
{
    _pause->Clicked.Add(this, [this] { Halt(); });
    _play->Clicked.Add(this, [this] { Click(1); });
    // Whoever had halted it goes on as fast as before, and not twice as fast.
    _fast->Clicked.Add(this, [this] {
        const TimeManager& time = *TimeManager::Instance();
        const bool isFaster = time.GameSpeed() >= (time.IsTacticalPauseOn() ? 4 : 2);
        Click(isFaster ? 4 : 2);
    });
    ShowState();
}

// Before the first wave it begins the battle, as the bell does, and puts away what is open like it.
void SpeedButtons::Click(int speed)
{
    if (!GameManager::Instance()->IsStarted())
        GameUIManager::Instance()->CloseTools();
    ChooseSpeed(speed);
}

// Before the first wave there is nothing to halt, but perhaps something to set.
void SpeedButtons::Halt()
{
    const GameManager& battle = *GameManager::Instance();
    TimeManager& time = *TimeManager::Instance();
    if (!battle.IsStarted())
        GameUIManager::Panel<PauseMenu>()->TogglePauseMenu();
    else if (!battle.IsOver())
    {
        time.SetTacticalPause(!time.IsTacticalPauseOn());
        Sound::Play(time.IsTacticalPauseOn() ? "Dart_hit_1" : "UI_Speedtick");
    }
    ShowState();
}

// A button that is held opens the menu.
void SpeedButtons::Update()
{
    constexpr float UntilMenu = 0.5f; // seconds
    if (_pause->IsToggledOn() != TimeManager::Instance()->IsTacticalPauseOn())
        ShowState(); // a question had halted the battle already
    _heldTime = _pause->IsPressed() ? _heldTime + Time::Real.Delta : 0;
    if (_heldTime <= UntilMenu)
        return;
    _pause->CallOff();
    GameUIManager::Panel<PauseMenu>()->TogglePauseMenu();
}

// Whoever is in a hurry before the first wave wants to begin, unless he is still trying buttons. It
// begins at normal speed, for he may not have meant it.
void SpeedButtons::ChooseSpeed(int speed)
{
    const auto begin = [this] {
        GameUIManager::Panel<CallWaveButton>()->Press();
        ShowState();
    };
    if (GameManager::Instance()->IsStarted())
        TimeManager::Instance()->ChooseSpeed(speed);
    else if (IsPlayerNew())
        Ask("@UI_StartQuestion", begin);
    else
        begin();
    ShowState();
}

void SpeedButtons::Quicken()
{
    if (TimeManager::Instance()->IsTacticalPauseOn())
        return Halt(); // which goes on
    const float speed = TimeManager::Instance()->GameSpeed();
    ChooseSpeed(speed >= 4 ? 1 : static_cast<int>(speed) * 2);
}

bool SpeedButtons::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What == BattleCommand::Pause)
        Halt();
    else if (command.What == BattleCommand::GameSpeed)
        Quicken();
    else
        return false;
    return true;
}

// What a press does now.
void SpeedButtons::Explain()
{
    const bool isStarted = GameManager::Instance()->IsStarted();
    const auto explain = [](const UIToggle& button, const char* title, const char* description) {
        auto& words = *button.GetObject().GetComponent<UITooltipObject>();
        words.Title = title;
        words.Description = description;
    };
    explain(*_pause, isStarted ? "@UI_HUD_PauseButton_Title" : "@UI_Menu",
            isStarted ? "@UI_HUD_PauseButton_Desc" : "");
    for (const auto& [button, speed] :
         {std::pair(_play, "@UI_GameSpeed1"), std::pair(_fast, "@UI_GameSpeed2")})
        explain(*button, isStarted ? speed : "@UI_HUD_StartButton",
                isStarted ? "" : "@UI_GameSpeed1");
}

void SpeedButtons::ShowState()
{
    if (!TimeManager::Instance())
        return;
    Explain();
    const bool isHalted = TimeManager::Instance()->IsTacticalPauseOn();
    const float speed = TimeManager::Instance()->GameSpeed();
    _pause->SetToggled(isHalted, Notify::No);
    _play->SetToggled(!isHalted && speed <= 1, Notify::No);
    _fast->SetToggled(!isHalted && speed > 1, Notify::No);
    _factor->SetText(speed > 1 ? Format("×{0}", static_cast<int>(speed)) : "");
}
