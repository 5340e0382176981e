// What the battle gives away: barricades, boulders, presents of the day. Each has a place beside
// the belt as long as some are left.
#pragma once

#include "data/types/TrapTypes.h"
#include "ui/battle/BattlePanel.h"

#include <vector>

class UILayoutGroup;

class FreeTraps : public BattlePanel
{
public:
    void OnFreeTrapsChanged(TrapType, int) override { ShowAll(); }

    const Object* SlotOf(TrapType type) const; // none: none of it is left

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    void ShowAll();
    void Press(TrapType type);

    Ref<UILayoutGroup> _slots;
    std::vector<TrapType> _types; // by place
};
