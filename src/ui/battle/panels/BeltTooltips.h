// Explains what lies on the belt, in the same words as everywhere.
#pragma once

#include "ui/battle/BattlePanel.h"

#include <functional>

struct TooltipText;

class BeltTooltips : public BattlePanel
{
public:
    static void Describe(Fields&) {}

protected:
    void Start() override;

private:
    void Connect(std::string_view group, std::function<TooltipText(int)> tell);

    int _shown = 0;
};
