// Opens the loadout as long as nothing is built, and tells what only this stage offers.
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
    void Update() override;

private:
    void ShowState();

    Ref<UIButton> _button;
    Ref<TextMesh> _note;
    Ref<Object> _newLabel;
    std::string _usualNote;
    std::size_t _leftBehind = 0; // traps that the note tells of
};
