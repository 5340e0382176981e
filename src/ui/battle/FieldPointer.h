// Follows the pointer over the field, finds what lies under it, and has it explained and outlined.
#pragma once

#include "ui/battle/BattlePanel.h"

class InGameTooltip;
class Tile;

class FieldPointer : public BattlePanel
{
public:
    static void Describe(Fields&) {}

protected:
    void Awake() override;

private:
    void PointAt(Vec2 place);
    static const Tile& HeadOf(const Tile& tile);

    Ref<InGameTooltip> _tooltip;
};
