// Explains the traps on the belt, in the same words as everywhere.
#pragma once

#include "ui/battle/BattlePanel.h"

class BeltTooltips : public BattlePanel
{
public:
    static void Describe(Fields&) {}

protected:
    void Start() override;

private:
    int _shown = 0;
};
