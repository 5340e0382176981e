// How a battle ended: what it brought is counted, then what it opened is announced, then the player
// goes on. A tap skips to the end. All of it runs in real time, for the battle stands still.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/audio/SoundLoop.h"
#include "engine/core/Event.h"
#include "engine/scene/Component.h"
#include "ui/framework/IControllerWindow.h"

#include <set>

class DefeatHints;
class ParticleSystem;
class ResultsSummary;
class Sprite;
class TextMesh;
class UIButton;
class UIWindow;
class UIItem;
class UITooltipObject;
class UITooltipPanel;
class UIToggle;
struct UnlockNews;

class GameOverMenu : public Component, public BattleScreen, public IControllerWindow
{
public:
    void OnResults(const BattleResult& result) override;

    bool IsShowFinished() const { return _isShowFinished; }
    bool IsScreenshotModeOn() const { return _isScreenshotModeOn; }
    bool IsAnimating() const override { return !_isScaleDone; }
    bool TryHandleBack() override;

    void SkipShow() { _skipShow = true; }
    void SetScreenshotMode(bool isOn);
    void OnClickExitGame();
    void OnClickRestartGame();
    void OnClickEndless();
    void OnClickStages();

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;

private:
    void Open(const BattleResult& result);
    void ShowVictory();
    void ShowDefeat();
    void HideButtons();

    Routine Coroutine_Show();
    Routine Coroutine_Tallies();
    Routine Coroutine_Summary();
    Routine Coroutine_LevelledRunes(int runeCount);
    Routine Coroutine_Announce(std::vector<UnlockNews> news);
    Routine Coroutine_ScaleIn();
    Routine Coroutine_WaitFixedTime(float time);
    Routine Coroutine_AnimateNumber(Ref<TextMesh> text, float delay, float duration,
                                    std::int64_t start, std::int64_t target);
    Routine Coroutine_PlaySoundForDuration(float duration, float pitch);
    Routine Coroutine_Fireworks(int count, float initialDelay, float interval);
    Routine Coroutine_StartShowGemSequence(float delay);
    Routine Coroutine_ShowGem(int index);
    Routine Coroutine_ShowButton(Ref<UIButton> button);
    Routine Coroutine_Shake(float duration, float size);
    Routine Coroutine_MoveWindowToPosition(Vec2 target);
    Routine Coroutine_Hide();

    // Given by the template
    Ref<Object> _victoryWindow, _defeatWindow, _blackCover, _shopGoldUI;
    Ref<TextMesh> _titleText, _objectiveText;
    Ref<TextMesh> _statTotalKillCountText, _statMaxComboText, _statEarnedGoldText,
        _statTotalDamageDealtText;
    Ref<TextMesh> _expText, _multiplierText, _totalText, _shopGoldText;
    Ref<UITooltipObject> _experience; // explains what is paid
    Ref<ResultsSummary> _summary;
    std::vector<Ref<Sprite>> _gemSprites;
    Ref<DefeatHints> _hints;
    Ref<UIButton> _doneButton, _restartButton, _endlessButton, _skipButton, _screenshotModeButton;
    Ref<UIButton> _stagesButton, _defeatDoneButton, _defeatRestartButton;
    Ref<UIWindow> _stages;
    Ref<ParticleSystem> _fireworks;
    Ref<UITooltipPanel> _tooltip;

    // Of the present showing
    BattleResult _result;
    Ref<Object> _windowTransform; // the window that is shown
    bool _isVictory = false, _isEndless = false;
    bool _isScaleDone = false, _skipShow = false, _gemShowFinished = false;
    bool _isShowFinished = false, _isScreenshotModeOn = false, _messageBoxDisplayed = false;
    int _gainedShopGold = 0, _currentShopGoldDisplay = 0;

    std::set<std::string> _announced; // in this battle, which may have gone on after a victory
    int _tooltipIndex = 0;
};
