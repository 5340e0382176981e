// Stops the battle and offers what one may want then. Opened while it is closing, or closed while
// it is opening, it turns round at once.
#pragma once

#include "battle/control/TimeManager.h"
#include "engine/audio/Music.h"
#include "ui/framework/UIWindow.h"

#include <optional>

class TextMesh;
class UIButton;

class PauseMenu : public UIWindow
{
public:
    void TogglePauseMenu(); // nothing once the battle is over
    bool IsAnimating() const override { return static_cast<bool>(_motion); }
    bool TryHandleBack() override;

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;
    void OnDisable() override;

private:
    void Open();
    void Close();
    void OnClickRestart();
    void OnClickExit();
    Routine Coroutine_ShowPauseMenu();
    Routine Coroutine_HidePauseMenu();
    Routine Coroutine_ShowTip();

    Ref<UIButton> _resumeButton, _optionsButton, _encyclopediaButton, _restartButton, _quitButton;
    Ref<TextMesh> _tipText;

    bool _isPauseMenuActive = false;
    Running _motion, _tip;
    TimeManager::Request _pause;
    std::optional<LoweredMusic> _quiet;
};
