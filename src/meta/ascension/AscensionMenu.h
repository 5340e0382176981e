// Begins the campaign's world anew, harder than before or as hard as it was once: what changes,
// what stays, and whether the player may. In a run it only tells what is in force.
#pragma once

#include "ui/framework/UIWindow.h"

#include <vector>

class AscensionUpgradeWindow;
class TextMesh;
class UIButton;
class UILayoutGroup;
class UIProgressBar;
class UITabs;

class AscensionMenu : public UIWindow
{
public:
    void SetTargetAscensionCount(int count); // as far as the player has come

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;

private:
    enum Tab { Ascend, Abandon };

    void Turn(Tab tab);
    int MaxAscensionLevel() const;
    void InitLevel();
    void InitEffectText();
    void InitStatusText();
    void OnClickAction();
    void OpenUpgrades();

    // Given by the template
    Ref<UITabs> _tabs;
    Ref<TextMesh> _titleText, _levelText, _statusText, _currentLevelText, _gainLevelText;
    Ref<UIProgressBar> _currentEXPBar, _gainEXPBar;
    Ref<Object> _lasting; // what of the campaign's conqueror outlasts an ascension
    Ref<UILayoutGroup> _effects;
    Ref<UIButton> _levelUpButton, _levelDownButton, _actionButton, _backButton;

    Ref<AscensionUpgradeWindow> _upgrades;
    Tab _tab = Ascend;
    int _targetAscensionLevel = 0;
    bool _comesBack = false; // from the upgrades, where the player has changed his mind
};
