// The encyclopedia: what there is to look up, a page for each kind of it. The battle rests
// meanwhile.
#pragma once

#include "battle/control/TimeManager.h"
#include "profile/TutorialTypes.h"
#include "ui/framework/PagedWindow.h"

class TutorialMenu : public PagedWindow
{
public:
    void OpenPage(StandaloneTutorialType page); // of the tips; nothing, if it isn't listed

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnHideFinished() override { _pause = {}; }

private:
    TimeManager::Request _pause;
};
