// How a battle ended: what it brought is counted, then what it opened is announced, then the player
// goes on. A tap skips to the end. All of it runs in real time, for the battle stands still.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "ui/framework/input/IControllerWindow.h"

#include <optional>

class DefeatHints;
class ResultsFireworks;
class ResultsGems;
class ResultsMissions;
class ResultsPace;
class ResultsTallies;
class TextMesh;
class UIButton;
class UnlockBoxes;

class GameOverMenu : public Component, public BattleScreen, public IControllerWindow
{
public:
    void OnResults(const BattleResult& result) override;

    bool IsShowFinished() const { return _phase >= Phase::Told; }
    bool IsScreenshotModeOn() const { return _phase == Phase::Screenshot; }
    bool IsAnimating() const override { return _phase == Phase::Opening; }
    bool TryHandleBack() override;

    void SkipShow();
    void SetScreenshotMode(bool isOn);
    void Leave(bool isAgain); // once all is told
    void OnClickEndless();

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;

private:
    void Open(const BattleResult& result);
    void ShowVictory();
    void ShowDefeat();
    void ShowButtons();
    void LetButtonsBeRead();
    bool IsCounted() const { return _isVictory || _isEndless; }

    Routine Coroutine_Relief();
    Routine Coroutine_Show();
    Routine Coroutine_Announce();
    Routine Coroutine_ScaleIn();
    Routine Coroutine_ShowButton(Ref<UIButton> button);
    Routine Coroutine_MoveWindowToPosition(Vec2 target);
    Routine Coroutine_Hide();

    // Given by the template
    Ref<Object> _victoryWindow, _defeatWindow, _blackCover;
    Ref<TextMesh> _titleText;
    Ref<TextMesh> _waveText;     // how far an endless battle came
    Ref<TextMesh> _gemCountText; // those that the player has
    Ref<ResultsGems> _gems;
    Ref<ResultsPace> _pace;
    Ref<ResultsTallies> _tallies;
    Ref<ResultsMissions> _missions;
    Ref<UnlockBoxes> _boxes;
    Ref<DefeatHints> _hints;
    Ref<ResultsFireworks> _fireworks;
    Ref<UIButton> _doneButton, _restartButton, _endlessButton, _skipButton, _screenshotModeButton;
    Ref<UIButton> _masteryButton, _defeatDoneButton, _defeatRestartButton, _defeatMasteryButton;

    // Of the present showing
    BattleResult _result;
    Ref<Object> _windowTransform; // the window that is shown
    bool _isVictory = false, _isEndless = false;
    bool _hasWon = false; // in this battle, before it went on without end
    enum class Phase { Opening, Telling, Told, Screenshot } _phase = Phase::Opening;
    double _readAt = 0;          // real time; before that no button hears a click
    double _readAtLatest = 0;    // however often he clicks
    std::optional<bool> _leaves; // pressed too early: whether for another try
};
