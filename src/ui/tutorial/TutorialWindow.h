// A help page that opens by itself, the first time that its subject is met. A click beside it
// closes it only after a moment, so that nobody clicks it away unread; each click before shortens
// the wait. The battle rests meanwhile.
#pragma once

#include "battle/control/TimeManager.h"
#include "profile/TutorialTypes.h"
#include "ui/framework/UIWindow.h"

class TextMesh;
class TutorialPage;
class UIProgressBar;

class TutorialWindow : public UIWindow
{
public:
    void Init(StandaloneTutorialType page) { _pageType = page; }

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnHideFinished() override;
    void OnClickBlackCover() override;
    void Update() override;

private:
    Ref<TextMesh> _title;
    Ref<TutorialPage> _page;
    Ref<UIProgressBar> _progressBar;
    float _clickBlockTime = 3; // seconds

    StandaloneTutorialType _pageType = StandaloneTutorialType::Count;
    float _clickBlockTimer = 0; // what is left of it
    bool _isImpatient = false;  // then he sees how long that is
    TimeManager::Request _pause;
};
