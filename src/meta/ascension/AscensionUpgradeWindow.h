// What the player gets for ascending: points, each of which improves one kind of trap for good. He
// may choose anew each time; it counts when he confirms it. Then the world begins anew, if he came
// here for that.
#pragma once

#include "data/types/TrapTypes.h"
#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"
#include "ui/framework/UIWindow.h"

class AscensionUpgradeFlyout;
class AscensionUpgradeItem;
class TextMesh;
class UIButton;
class UILayoutGroup;

class AscensionUpgradeWindow : public UIWindow
{
public:
    enum class OpenMode { Ascend, Abandon, SpendOnly };
    Event<> Left; // he doesn't want to begin anew, after all

    void Show(int targetAscensionLevel, OpenMode openMode);
    void ShowForUnspentPoints();
    int RemainPoints() const;

    void OnClickItem(AscensionUpgradeItem& item, TrapType type);
    void OnClickFlyoutUpgrade();
    void OnClickResetButton();
    void OnClickConfirmButton(); // asks first, before the world begins anew
    bool TryHandleBack() override;

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnShowStarted() override;
    void OnHideFinished() override;
    void OnClickBlackCover() override { TryHandleBack(); }

private:
    bool IsBusy() const { return IsAnimating() || _intro; }
    AscensionUpgradeItem& ItemOf(TrapType type) const;
    void Refresh();
    void UpdatePointText();
    bool CloseFlyout(); // false: it was closed
    void Commit();
    Routine Coroutine_Intro();
    Routine Coroutine_Reset();
    Routine Coroutine_Shake(Ref<Object> what, float seconds, float size);
    Routine Coroutine_PunchPoints();

    // Given by the template
    Ref<UILayoutGroup> _items;
    Ref<TextMesh> _pointText;
    Ref<AscensionUpgradeFlyout> _flyout;
    Ref<UIButton> _resetButton, _confirmButton, _backButton;

    OpenMode _openMode = OpenMode::SpendOnly;
    int _targetAscensionLevel = 0;
    int _totalPoints = 0;
    OrderedMap<TrapType, int> _stagedLevels; // 1: chosen
    bool _isCommitting = false;
    Running _intro, _refusing;
};
