// The familiar's face beside the belt: a press calls for it.
#pragma once

#include "ui/battle/BattlePanel.h"

class Sprite;
class UIItem;

class FamiliarButton : public BattlePanel
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;
    void LateUpdate() override;

private:
    Ref<UIItem> _button;
    Ref<Sprite> _face;
};
