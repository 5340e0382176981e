// Before a battle: which traps come along on the belt, which consumables, and who fights. It shows
// all that the player may take; what he changes counts at once, and is saved when he is done.
#pragma once

#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"
#include "ui/framework/UIWindow.h"

class LoadoutPreview;
class TextMesh;
class UIButton;
class UILayoutGroup;
class UISlot;

class LoadOutMenu : public UIWindow
{
public:
    static bool IsLoadOutEnabled(); // nothing has been built or used yet

    // All in their order; one that is still locked is Count.
    static std::vector<TrapType> ListedTraps();

    static void Describe(Fields& field);

protected:
    void OnInitialize(bool isFirstTime) override;
    void OnHideStarted() override;
    void OnHideFinished() override;

private:
    void OnClickTrapButton(TrapType type);
    void OnClickResetButton();
    void OnClickConsumable(int slot, int step);
    void OnClickHeroButton(UnitType hero);
    void Explain(TrapType type);
    template <class T> void Explain(T type); // a consumable or a hero
    void UpdateHighlight();
    void ShowConsumables();
    void ShowHeroes();

    Ref<UILayoutGroup> _trapButtons, _slotButtons;
    Ref<UILayoutGroup> _visitors; // against whom one chooses
    std::vector<Ref<Object>> _consumableGroups;
    Ref<Object> _heroGroup;
    Ref<UILayoutGroup> _heroButtons;
    Ref<LoadoutPreview> _preview;
    Ref<TextMesh> _beltText;
    Ref<UIButton> _equipButton, _resetButton, _masteryButton, _doneButton;

    Vec2 _rest; // of the window, between its moves
    TrapType _currentTrapType = TrapType::Count;
    TrapType _moved = TrapType::Count;               // by the last click, onto the belt or off it
    bool _leftWithPlace = false;                     // that only a new one brings
    UnitType _hero = NoUnit, _heroInBattle = NoUnit; // the chosen one gets there when it closes
    bool _openUpgradeWindow = false;                 // when it is hidden
};
