/*
 * Drives one button that begins the battle and later calls waves early, and a toggle that rushes
 * all of them. Clicks and the CallNextWave command both end in Press, which chooses between the
 * two by IsStarted. Changes of phase, tutorial step or callable wave lead to ShowState, which
 * decides what is visible and what the tooltip says; Update keeps the time bar and the pay on the
 * label current.
 */
#include "ui/battle/buttons/CallWaveButton.h"

#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "engine/ui/UIToggle.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/TrapPreview.h"
#include "ui/battle/field/UI_PortalPreview.h"
#include "ui/framework/UIBase.h"
#include "ui/tutorial/TutorialManager.h"

COMPONENT(CallWaveButton, Component, _button, _text, _rushAll, _timeBar);

void CallWaveButton::Start()
{
    _button->Clicked.Add(this, [this] {
        GameUIManager::Instance()->CloseTools();
        Press();
    });
    _rushAll->Toggled.Add(this, [this](bool isOn) { RushAll(isOn); });
    if (auto* lesson = TutorialManager::Instance()) // which keeps it back while one learns to build
    {
        lesson->StepShown.Add(this, [this](auto) { ShowState(); });
        lesson->StepEnded.Add(this, [this](auto) { ShowState(); });
    }
    ShowState();
}

void CallWaveButton::Press()
{
    GameManager& battle = *GameManager::Instance();
    if (battle.IsStarted())
    {
        if (!battle.IsOver())
            _hasCalled |= battle.RushToWave();
        // Once a call has succeeded, this refresh drops the explanation from the tooltip.
        return ShowState();
    }
    // A click has already closed the tools, but the key and BeginRush come here directly, so the
    // trap in hand is put away before the player is asked to be idle.
    GameUIManager::Panel<TrapPreview>()->Close();
    // Whoever is still choosing doesn't mean to begin.
    if (UI_PortalPreview::MustComeFirst() || !GameUIManager::Instance()->IsPlayerIdle())
        return;
    Sound::Play("Dart_hit_1");
    Sound::Play("battle1");
    battle.StartBattle();
}

bool CallWaveButton::IsRushingAllWaves() const { return _rushAll->IsToggledOn(); }

void CallWaveButton::RushAll(bool isOn)
{
    if (isOn)
    {
        // The toggle goes back to off until the question is answered with yes; BeginRush then
        // turns it on. Notify::No keeps these changes from calling RushAll again and asking once
        // more.
        _rushAll->SetToggled(false, Notify::No);
        Ask("@UI_ToggleRushAllWaves_Question", [this] { BeginRush(); });
    }
    else
        ShowRush();
}

void CallWaveButton::BeginRush()
{
    GameManager& battle = *GameManager::Instance();
    if (!battle.IsStarted())
        Press();
    // Press may have refused to start, so the state is asked again before the toggle is turned on.
    if (!battle.IsStarted()) // somebody is still choosing
        return;
    _rushAll->SetToggled(true, Notify::No);
    ShowRush();
    battle.RushToWave();
}

void CallWaveButton::ShowRush()
{
    _rushAll->GetObject().GetComponent<UITooltipObject>()->Title =
        IsRushingAllWaves() ? "@UI_ToggleRushAllWaves_Off" : "@UI_ToggleRushAllWaves_On";
}

bool CallWaveButton::TakeCommand(const GameInputManager::Command& command)
{
    if (command.What != BattleCommand::CallNextWave)
        return false;
    Press();
    return true;
}

// Who goes on after a victory begins calmly.
void CallWaveButton::OnPhaseChanged(BattleState state)
{
    if (state == BattleState::Won)
    {
        _rushAll->SetToggled(false, Notify::No);
        ShowRush();
    }
    ShowState();
}

void CallWaveButton::OnWaveCallable(bool isCallable)
{
    _isCallable = isCallable;
    ShowState();
}

void CallWaveButton::ShowState()
{
    const GameManager& battle = *GameManager::Instance();
    const SpawnManager* spawner = SpawnManager::Instance();
    const bool isLast = battle.IsStarted() && spawner && spawner->IsFinalWave();
    // Before the start the button is always offered; afterwards only while a wave can be called
    // and the battle isn't over.
    const bool isOffered = !battle.IsStarted() || (_isCallable && !battle.IsOver());
    // A toggle that is on stays visible between callable waves, so that it can still be turned
    // off. The final wave, the battle's end and a new player hide it regardless.
    _rushAll->GetObject().SetActive((isOffered || IsRushingAllWaves()) && !battle.IsOver() &&
                                    !isLast && !IsPlayerNew());
    _button->GetObject().SetActive(!TutorialManager::IsHidingStartButton() && isOffered);
    _timeBar->GetObject().SetActive(battle.IsStarted());
    // Forgets the shown pay, so that Update writes the label anew, for instance over the start
    // text.
    _pay = -1;
    auto& tooltip = *_button->GetObject().GetComponent<UITooltipObject>();
    tooltip.Title = battle.IsStarted() ? "@UI_HUD_CallNextWaveButton_Title" : "@UI_HUD_StartButton";
    tooltip.Description =
        battle.IsStarted() && !_hasCalled ? "@UI_HUD_CallNextWaveButton_Desc" : "";
    if (!battle.IsStarted())
        _text->SetText("@UI_Start");
}

// What the call pays melts away while they come.
void CallWaveButton::Update()
{
    const SpawnManager* spawner = SpawnManager::Instance();
    if (!GameManager::Instance()->IsStarted() || !spawner || !_isCallable)
        return;
    _timeBar->SetValue(spawner->RemainingShare(), Notify::No);
    const int pay = GameManager::Instance()->GoldForCall();
    // The exchange remembers the new pay while comparing the old: from -1 a pay of 12 is written,
    // the next 12 is skipped, and 11 is written again.
    if (pay != std::exchange(_pay, pay))
        _text->SetText(Format("<sprite=0>{0}", pay));
}
