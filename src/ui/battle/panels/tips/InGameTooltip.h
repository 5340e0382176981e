// Tells of the thing on the field that the player points at, and of what else is on its tile: a
// card for each. It stays beside it, and turns to the other side at the screen's edge.
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "ui/battle/BattlePanel.h"

#include <optional>

class InfoCard;
class VisualObject;
struct ObjectInfo;

class InGameTooltip : public BattlePanel
{
public:
    // Beside an area of the screen, as a ring around it; none: beside the thing itself. There it
    // can leave room above for the words of something else.
    void Show(const ITopPanelDisplayable& target, const VisualObject& object,
              std::optional<Rect> beside = {}, bool leavesRoomAbove = false);
    void Hide();
    bool IsLeftOf(Vec2 place) const; // of the screen
    Rect Area() const;               // of it, too
    bool IsShown(const ITopPanelDisplayable& target) const { return _target == &target; }

    void OnPhaseChanged(BattleState state) override;
    static void Describe(Fields& field);

protected:
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Tooltips; }

private:
    std::vector<ObjectInfo> Contents() const;
    Vec2 Fill(); // answers its size in units
    void Place(Vec2 size);

    Ref<Object> _panel;
    std::vector<Ref<InfoCard>> _cards;

    const ITopPanelDisplayable* _target = nullptr; // as long as its object lives
    Ref<const VisualObject> _object;
    std::optional<Rect> _beside;
    bool _leavesRoomAbove = false;
    Vec2 _size; // units
};
