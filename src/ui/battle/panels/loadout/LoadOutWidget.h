// Opens the loadout as long as nothing is built, and tells of traps that only this stage offers.
#pragma once

#include "ui/battle/BattlePanel.h"

class TextMesh;
class UIButton;

class LoadOutWidget : public BattlePanel
{
public:
    void OnPhaseChanged(BattleState) override { ShowState(); }
    void OnTrapBuilt(Trap&) override { ShowState(); }
    void OnTrapRemoved(Trap&) override { ShowState(); }
    void OnConsumableUsed(int, TileBase&) override { ShowState(); }

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    void ShowState();

    Ref<UIButton> _button;
    Ref<TextMesh> _note;
    Ref<Object> _newLabel;
};
