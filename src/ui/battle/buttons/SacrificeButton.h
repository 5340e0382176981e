// Gives gold away for stronger enemies, and so for more experience. It is there as long as a battle
// goes on and the purse is full enough.
#pragma once

#include "ui/battle/BattlePanel.h"

class UIButton;

class SacrificeButton : public BattlePanel
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<UIButton> _button;
};
