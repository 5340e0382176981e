// What the familiar points at outside the lessons, when a new player could use it for the first
// time: a good place for gold that lies idle, a trap that can take a trait, and where gems are
// spent.
#pragma once

#include "ui/battle/BattlePanel.h"
#include "ui/tutorial/TutorialHighlight.h"

class BattleAdvice : public BattlePanel
{
public:
    // In the first battle the next one that is free and in sight, if there is gold for a trap on
    // it.
    const TileBase* NextGoodPlace() const;
    bool IsTellingWhereToBuild() const { return _pointer && !_pupil; }
    Trap* ReadyForTrait() const { return _pupil.Get(); } // that is pointed at

    void OnTrapBuilt(Trap& trap) override;
    void OnTrapChanged(Trap& trap) override;
    void OnGoldChanged(float) override { LookForTrait(); }
    void OnWaveStarted(int number, bool isEndless) override;
    void OnLifeLost(int lives) override;
    void OnPhaseChanged(BattleState state) override;

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    void PointAt(TutorialHighlight::Finder find, std::string words);
    void StopPointing();

    void AdviseToBuild();
    Routine Coroutine_AdviseToBuild();
    void Remind();
    Routine Coroutine_Remind();
    void LookForTrait();
    bool IsIgnored() const; // the trap that is pointed at
    Routine Coroutine_ShowMastery();

    std::vector<Cell> _goodPlaces; // of the first battle

    Ref<TutorialHighlight> _pointer;
    Running _advising;
    int _advices = 0;                  // where to build, in this battle
    Ref<const TileBase> _advisedPlace; // that is pointed at
    Ref<Trap> _pupil;
    float _pupilSeen = 0;           // seconds
    double _nextReminder = 0;       // real time
    bool _wasRemindedAhead = false; // of idle gold, before it cost a life
};
