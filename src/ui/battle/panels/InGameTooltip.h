// Tells of the thing on the field that the player points at: its name and level, how far it has
// come, its numbers and its story. It stays beside it, and turns to the other side at the screen's
// edge.
#pragma once

#include "battle/control/TopPanelDisplayable.h"
#include "ui/battle/BattlePanel.h"

#include <optional>

class SizedSprite;
class TextMesh;
class UIProgressBar;
class VisualObject;

class InGameTooltip : public BattlePanel
{
public:
    // Beside an area of the screen, as a ring around it; none: beside the thing itself.
    void Show(const ITopPanelDisplayable& target, const VisualObject& object,
              std::optional<Rect> beside = {});
    void Hide();
    bool IsShown(const ITopPanelDisplayable& target) const { return _target == &target; }

    void OnPhaseChanged(BattleState state) override;
    static void Describe(Fields& field);

protected:
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Tooltips; }

private:
    std::string Story() const;
    Vec2 Fill(); // answers its size in units
    void Place(Vec2 size);

    Ref<Object> _panel;
    Ref<SizedSprite> _frame;
    Ref<TextMesh> _title, _level, _stats, _text, _progressText;
    Ref<UIProgressBar> _progress;

    const ITopPanelDisplayable* _target = nullptr; // as long as its object lives
    Ref<const VisualObject> _object;
    std::optional<Rect> _beside;
};
