/*
 * Opens and closes the pause menu over a battle and runs its buttons. Open takes hold of three
 * things, the stopped time, the lowered music and the leave for the screen to sleep; Close and
 * OnDisable both give them back. _isPauseMenuActive turns at once while the window still grows or
 * shrinks, so a toggle halfway simply starts the opposite motion. Both motions, like the tip, run
 * in real time, since battle time stands still. Restart and quit go through a question first,
 * except for a restart before the battle has started.
 */
#include "ui/battle/panels/PauseMenu.h"

#include "battle/control/GameManager.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/input/Input.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/render/Window.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPanel.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/SpeedButtons.h"
#include "ui/battle/panels/BattleExit.h"
#include "ui/battle/panels/OtherWindows.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"

COMPONENT(PauseMenu, UIWindow, _resumeButton, _optionsButton, _encyclopediaButton, _restartButton,
          _quitButton, _tipText);

void PauseMenu::Awake()
{
    UIWindow::Awake();
    for (const auto& [button, name] : {std::pair(_optionsButton, OtherWindows::Options),
                                       std::pair(_encyclopediaButton, OtherWindows::Encyclopedia)})
    {
        // The name is copied into the handler, as the list it comes from is gone once the loop
        // ends. The window is made beside this menu, below the same parent.
        button->Clicked.Add(
            this, [this, name = name] { OtherWindows::Open(name, *GetObject().Parent()); });
    }
    _resumeButton->Clicked.Add(this, [this] { TogglePauseMenu(); });
    _restartButton->Clicked.Add(this, [this] { OnClickRestart(); });
    _quitButton->Clicked.Add(this, [this] { OnClickExit(); });
}

void PauseMenu::TogglePauseMenu()
{
    if (const GameManager* battle = GameManager::Instance(); battle && battle->IsOver())
        return;
    // The flag decides, not whether the window can be seen: while it shrinks it is still visible,
    // yet the next toggle has to open it.
    if (_isPauseMenuActive)
        Close();
    else
        Open();
}

bool PauseMenu::TryHandleBack()
{
    TogglePauseMenu();
    // The key counts as used even when the battle is over and the toggle did nothing.
    return true;
}

// The key that halts a battle puts the menu away, and the battle stays halted. With a button chosen
// by keys, it may be the one that presses it.
void PauseMenu::Update()
{
    const UIPanel* panel = GetObject().GetComponent<UIPanel>();
    const bool isPressed = Input::IsPressed(OptionManager::GetKeyCode(GameKeyType::Pause, 0)) ||
                           Input::IsPressed(OptionManager::GetKeyCode(GameKeyType::Pause, 1));
    // A press is left alone while the menu moves, while another window such as a question lies on
    // top, or while a button has the focus.
    if (!isPressed || IsAnimating() || ControllerManager::TopWindow() != this ||
        (panel && panel->Focused()))
        return;
    TogglePauseMenu();
    const GameManager* battle = GameManager::Instance();
    // By now the menu has let go of its own hold, so the halt has to come from the speed buttons,
    // unless the tactical pause is on already.
    if (battle && battle->IsStarted() && !TimeManager::Instance()->IsTacticalPauseOn())
        GameUIManager::Panel<SpeedButtons>()->Halt();
}

// The screen goes dark only where nobody is missing anything.
static void LetScreenSleep(bool maySleep)
{
    if (Window* window = Window::Instance())
        window->SetMaySleep(maySleep);
}

void PauseMenu::Open()
{
    constexpr float MusicVolume = 0.3f;
    _isPauseMenuActive = true;
    // Time stands still for as long as this request is kept; assigning an empty one ends it.
    _pause = TimeManager::Hold(0);
    LetScreenSleep(true);
    _quiet.emplace(MusicVolume);
    // A menu caught while closing is still active, because HideWindow comes last in that routine.
    if (!GetObject().IsSelfActive())
        ShowWindow();
    StopRoutine(_tip);
    _tip = StartRoutine(Coroutine_ShowTip());
    // The opposite motion has to stop first, or both would set the scale in turn.
    StopRoutine(_motion);
    _motion = StartRoutine(Coroutine_ShowPauseMenu());
}

void PauseMenu::Close()
{
    _isPauseMenuActive = false;
    // Time, music and screen are given back before the window has shrunk, so the battle goes on
    // behind it.
    _pause = {};
    LetScreenSleep(false);
    _quiet.reset();
    StopRoutine(_motion);
    _motion = StartRoutine(Coroutine_HidePauseMenu());
}

// Whoever switches it off ends what it holds.
void PauseMenu::OnDisable()
{
    UIWindow::OnDisable();
    // After Close this changes nothing more. It matters where the window is switched off without
    // it, which would otherwise leave the battle stopped.
    _isPauseMenuActive = false;
    _pause = {};
    LetScreenSleep(false);
    _quiet.reset();
}

Routine PauseMenu::Coroutine_ShowPauseMenu()
{
    constexpr float Growing = 0.25f, Settling = 0.05f, Over = 0.05f; // seconds; of its size
    constexpr float Quarter = 1.57f;
    Transform& contents = ContentsWindow()->GetTransform();
    // Starting at 0.05 s spares the eye a speck: the first scale is about 1.05 * sin(0.31) = 0.32,
    // and at 0.25 s it reaches 1.05.
    for (float time = Settling; time < Growing; co_await NextFrame())
    {
        time = std::min(time + Time::Real.Delta, Growing);
        contents.SetLocalScale((1 + Over) * std::sin(Quarter * time / Growing));
    }
    for (Passage way(Time::Real, Settling); way.GoesOn(); co_await NextFrame())
        contents.SetLocalScale(1 + Over * (1 - std::sin(Quarter * way)));
    // The quarter turn is rounded, so the size is set exactly at the end.
    contents.SetLocalScale(1);
}

Routine PauseMenu::Coroutine_HidePauseMenu()
{
    constexpr float Shrinking = 15; // a second
    Transform& contents = ContentsWindow()->GetTransform();
    // It begins at the present scale, so a menu closed while it was growing doesn't jump. From
    // full size it takes 1/15 s, about four frames at 60 a second.
    for (float scale = contents.LocalScale().X; scale > 0; co_await NextFrame())
    {
        scale -= Shrinking * Time::Real.Delta;
        contents.SetLocalScale(std::max(scale, 0.f));
    }
    HideWindow();
}

// Another one each time.
Routine PauseMenu::Coroutine_ShowTip()
{
    constexpr float Duration = 1; // seconds
    _tipText->SetText(TextManager::GetText(DataManager::GetRandomTip(Looks::Random())));
    for (Passage way(Time::Real, Duration); way.GoesOn(); co_await NextFrame())
        _tipText->SetAlpha(EaseOut(way));
}

// ------------------------------------------------------------------------------------ its buttons

// Only who fights without end has something that counts.
static bool IsEndless()
{
    const GameManager* battle = GameManager::Instance();
    // Before the battle has started this is false even in endless mode, so leaving then asks the
    // usual question.
    return battle && battle->IsStarted() && battle->Goal() == VictoryCondition::Endless;
}

// A run ends with a defeat, but not with a battle that was left. Who tries again keeps his gift.
static const char* QuestionForLeaver(bool triesAgain)
{
    const UserProfile* player = UserProfile::Instance();
    // This comes before the gift: whoever may not try again is told so, whether or not a gift is
    // in use.
    if (player && !player->MayTryAgain())
        return "@UI_Roguelike_LeaveBattle";
    return player && !triesAgain && !player->Game.GiftInUse.IsEmpty() ? "@UI_GiveUp_Gift"
                                                                      : "@UI_GiveUp";
}

// Before the first wave there is nothing to lose: what stands can be laid out again.
void PauseMenu::OnClickRestart()
{
    const auto restart = [this] { BattleExit::ExitGame(GetObject().GetWorld(), true); };
    if (const GameManager* battle = GameManager::Instance(); battle && battle->IsStarted())
        MessageBox::CreateMessageBox(
            IsEndless() ? "@UI_RestartEndlessMode" : QuestionForLeaver(true), *GetObject().Parent(),
            "@UI_Restart", restart, "@UI_Cancel", {});
    else
        restart();
}

void PauseMenu::OnClickExit()
{
    if (IsEndless())
        MessageBox::CreateMessageBox("@UI_RetireEndlessMode", *GetObject().Parent(), "@UI_Confirm",
                                     [this] {
                                         // Closing first lets time run again before the battle is
                                         // given up. Unlike the other branch, this one doesn't
                                         // call ExitGame.
                                         Close();
                                         GameManager::Instance()->GiveUp();
                                     },
                                     "@UI_Cancel", {});
    else
        MessageBox::CreateMessageBox(
            QuestionForLeaver(false), *GetObject().Parent(), "@UI_LeaveBattle",
            [this] { BattleExit::ExitGame(GetObject().GetWorld(), false); }, "@UI_Cancel", {});
}
