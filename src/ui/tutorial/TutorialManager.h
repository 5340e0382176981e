// Leads a new player through the lessons, one step after the other, and shows help pages where
// something new is met. One stands in each scene that teaches: what is on the screen ends with it,
// and the next one goes on where the player's progress says.
#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Single.h"
#include "profile/TutorialTypes.h"
#include "ui/tutorial/TutorialStep.h"

class TutorialWindow;

class TutorialManager : public Component, public Single<TutorialManager>
{
public:
    // ------------------------------------------------------------------------------- the steps

    // Raised for whoever teaches here. He says what the step is, and takes down what he has put up
    // besides.
    Event<TutorialType> StepShown, StepEnded;
    Event<> Skipped; // the rest of a lesson
    void SetUp(TutorialStep step);
    void StopPointing(); // though the step goes on

    // The step that was shown last, also when it is over. Count: in a run nothing is taught.
    static TutorialType TutorialCursor();
    TutorialType ShownStep() const { return _shown; } // None: none is on the screen

    void ShowTutorial(TutorialType step); // if it follows the last one
    void ForceShowTutorial(TutorialType step);
    // Ends it, if it is the one on the screen; the next one may follow at once.
    bool HideTutorial(TutorialType step);
    void CheckSkipTutorial();                      // asks the player first
    void SkipTutorial() { SkipTutorial(_cursor); } // to the end of the present lesson
    void SkipTutorial(TutorialType step);          // of the one that it belongs to

    // The lines of a speech: "@Speech_1" and on, as long as there are texts.
    static std::vector<std::string> GetConsecutiveStrings(std::string_view base);

    // --------------------------------------------------------- what a step leaves to the player

    static bool IsWatchingTutorial(); // a step or a page is on the screen
    static bool IsHidingStartButton();
    static bool IsTeachingToBuild();      // also while a step leaves him a free hand
    static bool IsAllowed(TrapType type); // Count: any at all

    // --------------------------------------------------------------------------- the help pages

    // Each comes once. False: the player has seen it.
    bool ShowTutorial(StandaloneTutorialType page);
    bool OpenPage(StandaloneTutorialType page);     // seen or not. False: another one is open
    void HideTutorial(StandaloneTutorialType page); // it was read

    static void Describe(Fields&) {}

protected:
    void Awake() override;
    void Update() override;

private:
    void End(); // the step on the screen, whatever follows
    void Remember(TutorialType progress) const;

    TutorialType _cursor = TutorialType::None, _shown = TutorialType::None;
    TutorialGates _gates;
    std::function<bool()> _isOver; // the step on the screen
    Ref<TutorialHighlight> _highlight;
    Ref<TutorialWindow> _page;
};
