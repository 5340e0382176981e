// Opens the loadout as long as nothing is built, and tells of traps that only this stage offers.
#pragma once

#include "ui/battle/BattlePanel.h"

class TextMesh;
class UIButton;

class LoadOutWidget : public BattlePanel
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override { ShowState(); }

private:
    void ShowState();
    Routine Coroutine_TellWhatIsLeftBehind();

    Ref<UIButton> _button;
    Ref<TextMesh> _note;
    Ref<Object> _newLabel;
};
