// Follows the pointer over the field, finds what lies under it, and has it explained and outlined.
// While the battle is halted the player may look around: a tap explains what lies there instead of
// building, and a creature stays chosen until the next tap.
#pragma once

#include "ui/battle/BattlePanel.h"

class InGameTooltip;
class Tile;
class UIToggle;

class FieldPointer : public BattlePanel
{
public:
    bool IsInspecting() const;
    Unit* SelectedUnit() const { return _selectedUnit.Get(); }
    void DeselectUnit() { _selectedUnit = nullptr; }
    void Rest(); // nothing is explained until the pointer moves on

    bool TakeTap(Vec2 place, TileBase* tile) override;
    void OnTrapBuilt(Trap&) override { Rest(); }

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;

private:
    void Follow(std::optional<Vec2> place);
    void PointAt(Vec2 place);
    Unit* UnitMeantAt(Vec2 place);
    bool IsRestingAfterBuilding();
    static const Tile& HeadOf(const Tile& tile);

    Ref<InGameTooltip> _tooltip;
    Ref<UIToggle> _inspection;
    Ref<Unit> _selectedUnit;
    Ref<Unit> _pointed;           // below the pointer, for
    double _pointedSince = 0;     // as long as this, in real time
    std::optional<Vec2> _builtAt; // pixels: where the pointer was then, as long as it rests there
    std::optional<Vec2> _tapped;  // where fingers looked last: they don't hover
};
