// Explains what the player meets for the first time: pages that open by themselves, news of the
// encyclopedia, and things to which the familiar leads. Nobody is interrupted: a page that can wait
// comes when the player has nothing else in hand.
#pragma once

#include "battle/control/TimeManager.h"
#include "profile/TutorialTypes.h"
#include "ui/battle/BattlePanel.h"

#include <deque>

class TutorialMenu;

class HelpPages : public BattlePanel
{
public:
    Event<StandaloneTutorialType> TipAnnounced; // one that the encyclopedia has
    void OnTipSeen(StandaloneTutorialType tip); // it stands there to be read
    void OnKnown(StandaloneTutorialType page);  // he has found out by himself

    // Count: as it was left. None: this game has no encyclopedia.
    TutorialMenu* OpenEncyclopedia(StandaloneTutorialType tip = StandaloneTutorialType::Count);

    void ShowHint(const std::string& tutorial) override; // at once
    bool TakeCommand(const GameInputManager::Command& command) override;

    void OnPhaseChanged(BattleState state) override;
    void OnWaveCallable(bool isCallable) override { _isWaveCallable = isCallable; }
    void OnWaveRushed(int gold) override;
    void OnUnlocked(const std::string& key) override;
    void OnUnitSpawned(Unit& unit) override;
    void OnUnitPoisoned(Unit& unit) override;

protected:
    void Start() override;
    void Update() override;

private:
    void Offer(StandaloneTutorialType page); // when there is time for it
    void Announce(StandaloneTutorialType page);
    Routine Coroutine_AnnounceTips();
    Routine Coroutine_TellOfTips();

    std::deque<StandaloneTutorialType> _offered;
    float _leisure = 0; // seconds since the player had something in hand
    bool _isWaveCallable = false;
    TimeManager::Request _breath;             // until a page has come for which the battle waits
    std::deque<StandaloneTutorialType> _tips; // that wait until somebody can read them
    // That was seen last; the key for help opens it.
    StandaloneTutorialType _newTip = StandaloneTutorialType::Count;
};
