// All help pages to look up again: their titles on the left, the chosen one on the right. The
// battle rests meanwhile.
#pragma once

#include "battle/control/TimeManager.h"
#include "profile/TutorialTypes.h"
#include "ui/framework/UIWindow.h"

class ProtipWindow;
class TextMesh;
class TutorialPage;
class UIButton;
class UILayoutGroup;

class TutorialMenu : public UIWindow
{
public:
    void OpenPage(StandaloneTutorialType page); // nothing, if it isn't listed

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnHideFinished() override { _pause = {}; }

private:
    void Choose(int index);

    std::vector<StandaloneTutorialType> _tutorials; // in the order of the list
    Ref<UILayoutGroup> _buttons;
    Ref<TextMesh> _title;
    Ref<TutorialPage> _page;
    Ref<UIButton> _tipsButton; // on the page that has more to tell

    std::vector<StandaloneTutorialType> _listed; // by button
    int _chosen = 0;
    Ref<ProtipWindow> _tips;
    TimeManager::Request _pause;
};
