// The lessons that are taught in battles: how to build and begin in the first one, what barricades
// are good for in the second; and later, when a trap can take a trait for the first time, how to
// buy it. Each step is set up here, with what it waits for; their order is the tutorial's affair.
#pragma once

#include "ui/battle/BattlePanel.h"
#include "ui/tutorial/TutorialHighlight.h"
#include "ui/tutorial/TutorialManager.h"

class BattleLesson : public BattlePanel
{
public:
    Trap* ReadyForTrait() const { return _pupil.Get(); } // that is pointed at

    void OnTrapBuilt(Trap&) override { LookForTrait(); }
    void OnTrapChanged(Trap& trap) override;
    void OnGoldChanged(float) override { LookForTrait(); }
    void OnPhaseChanged(BattleState state) override;
    void ShowHint(const std::string& tutorial) override;

    static void Describe(Fields& field);

protected:
    void Start() override;
    void Update() override;

private:
    struct Step
    {
        TutorialHighlight::Task Task;
        std::function<bool()> IsOver; // asked in each frame
        TutorialManager::Gates Gates = {};
    };
    void Begin();
    void SetUp(TutorialType type);
    void TakeDown();
    Step StepOf(TutorialType type);

    void LookForTrait();
    void FinishTrait();

    Cell _wall, _floor, _gap; // where the lessons let the player build

    Ref<TutorialManager> _tutorial;
    std::function<bool()> _isOver; // the step on the screen
    Ref<TutorialHighlight> _highlight;
    Ref<Trap> _pupil;
    Ref<TutorialHighlight> _pointer; // at it
};
