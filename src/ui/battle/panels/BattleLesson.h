// Shows a new player what to do in the first battle: what to build and where, and how to begin; and
// later, when a trap can take a trait for the first time, how to buy it. It only points; whoever
// does something else is let alone.
#pragma once

#include "profile/TutorialTypes.h"
#include "ui/battle/BattlePanel.h"

class SlicedSprite;
class TextMesh;
class UIButton;

class BattleLesson : public BattlePanel
{
public:
    TutorialType Step() const { return _step; }          // None: nothing of the first battle
    Trap* ReadyForTrait() const { return _pupil.Get(); } // that is pointed at

    void OnTrapBuilt(Trap& trap) override;
    void OnTrapChanged(Trap& trap) override;
    void OnGoldChanged(float) override { LookForTrait(); }
    void OnPhaseChanged(BattleState state) override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void LateUpdate() override;

private:
    void Show(TutorialType step);
    void Finish(); // it doesn't come again
    void LookForTrait();
    void FinishTrait();
    std::optional<Rect> Target() const; // on the screen

    Ref<SlicedSprite> _frame;
    Ref<Object> _arrow; // above it, pointing down
    Ref<Object> _bubble;
    Ref<TextMesh> _text;
    Ref<UIButton> _skip;
    Vec2 _wall, _floor; // column and row of the tiles that it points at

    TutorialType _step = TutorialType::None;
    Ref<Trap> _pupil;
};
