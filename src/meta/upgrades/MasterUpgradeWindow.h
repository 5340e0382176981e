// Where the player grows between battles, a page for each way. Who leaves by the back key is asked,
// if traps have learnt something that he can still discard.
#pragma once

#include "meta/upgrades/MasteryLevels.h"
#include "ui/framework/PagedWindow.h"

class UIButton;

class MasterUpgradeWindow : public PagedWindow
{
public:
    bool TryHandleBack() override;
    void OnClickCloseButton(); // asks first, if there is something to discard

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnPageChanged() override;
    void OnHideStarted() override { _isShown = false; }
    void OnHideFinished() override;

private:
    bool CanDiscard() const;
    void Discard();
    void ChooseFirstPage();
    void ExplainPage();

    Ref<UIButton> _discardButton; // on the page of mastery
    MasteryLevels _levelsOnOpen;
    bool _isShown = false; // with the page that was wanted
};
