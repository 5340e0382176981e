// Where gems are spent. "Done" keeps all that was bought; whoever leaves by the back key is asked,
// if there is something to lose.
#pragma once

#include "meta/MasteryLevels.h"
#include "ui/framework/UIWindow.h"

class TextMesh;
class UIButton;
class UpgradeWindow;

class MasterUpgradeWindow : public UIWindow
{
public:
    bool TryHandleBack() override;
    void OnClickCloseButton();

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnShowFinished() override;
    void OnHideFinished() override;

private:
    void UpdateGem();
    Routine Coroutine_CountGems(int from, int to);
    bool CanDiscard() const;

    Ref<UpgradeWindow> _masteryTab;
    Ref<TextMesh> _gems;
    Ref<UIButton> _resetButton, _discardButton, _doneButton;
    MasteryLevels _levelsOnOpen;
    int _gem = -1; // which the counter shows, or counts to; -1: it has just opened
    Running _counting;
};
