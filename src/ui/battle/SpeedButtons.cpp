/*
 * Turns the buttons and keys for pause and speed into calls on the TimeManager and shows its state
 * on the toggles. No speed is kept here: ShowState reads it afresh after each press and whenever
 * speed or phase change, so changes made elsewhere show up as well.
 */
#include "ui/battle/SpeedButtons.h"

#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIToggle.h"

COMPONENT(SpeedButtons);

void SpeedButtons::Describe(Fields& field)
{
    field("pause", &SpeedButtons::_pause);
    field("play", &SpeedButtons::_play);
    field("fast", &SpeedButtons::_fast);
    field("factor", &SpeedButtons::_factor);
}

void SpeedButtons::Start()
{
    _pause->Clicked.Add(this, [this] { Halt(); });
    _play->Clicked.Add(this, [this] { SetSpeed(1); });
    _fast->Clicked.Add(this, [this] {
        const float speed = TimeManager::Instance()->GameSpeed();
        // The button switches between 2 and 4: from 1 it goes to 2, then 4, then 2 again. Unlike
        // Quicken it never returns to 1.
        SetSpeed(speed == 2 ? 4 : 2);
    });
    ShowState();
}

// There is nothing to halt before the first wave, nor when it is over.
void SpeedButtons::Halt()
{
    const GameManager& battle = *GameManager::Instance();
    TimeManager& time = *TimeManager::Instance();
    // A pause that is on can be ended at any time; the conditions only keep a new one from
    // starting.
    if (time.IsTacticalPauseOn() || (battle.IsStarted() && !battle.IsOver()))
        time.SetTacticalPause(!time.IsTacticalPauseOn());
    ShowState();
}

void SpeedButtons::SetSpeed(float speed)
{
    // Choosing a speed also ends the pause.
    TimeManager::Instance()->SetTacticalPause(false);
    TimeManager::Instance()->SetGameSpeed(speed);
    ShowState();
}

void SpeedButtons::Quicken()
{
    const float speed = TimeManager::Instance()->GameSpeed();
    SetSpeed(speed >= 4 ? 1 : speed * 2);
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

void SpeedButtons::ShowState()
{
    if (!TimeManager::Instance())
        return;
    const bool isHalted = TimeManager::Instance()->IsTacticalPauseOn();
    const float speed = TimeManager::Instance()->GameSpeed();
    _pause->SetToggled(isHalted, Notify::No);
    // A halted battle lights the pause alone, though the factor below still tells the speed it
    // will go on with.
    _play->SetToggled(!isHalted && speed <= 1, Notify::No);
    _fast->SetToggled(!isHalted && speed > 1, Notify::No);
    _factor->SetText(speed > 1 ? Format("×{0}", static_cast<int>(speed)) : "");
}
