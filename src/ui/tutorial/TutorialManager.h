// Leads a new player through the lessons, one step after the other, and shows help pages where
// something new is met. One stands in each scene that teaches: what is on the screen ends with it,
// and the next one goes on where the player's progress says.
#pragma once

#include "data/TrapTypes.h"
#include "engine/core/Event.h"
#include "engine/scene/Single.h"
#include "profile/TutorialTypes.h"

class TutorialWindow;

class TutorialManager : public Component, public Single<TutorialManager>
{
public:
    // ------------------------------------------------------------------------------- the steps

    // Raised for whoever teaches here: he sets the step up, and takes down what he has set up.
    Event<TutorialType> StepShown, StepEnded;
    Event<> Skipped; // the rest of a lesson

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

    struct Gates
    {
        TrapType AllowedTrapType = TrapType::Count; // Count: nothing may be built
        bool AllowSkip = true;
        bool IsWatched = true; // false: the step only waits, and leaves the player a free hand
    };
    void SetGates(Gates gates) { _gates = gates; } // by whoever sets the step up

    static bool IsWatchingTutorial(); // a step or a page is on the screen
    static bool IsHidingStartButton();
    static bool IsAllowed(TrapType type); // Count: any at all

    // --------------------------------------------------------------------------- the help pages

    // Each comes once. False: the player has seen it.
    bool ShowTutorial(StandaloneTutorialType page);
    void HideTutorial(StandaloneTutorialType page); // it was read

    static void Describe(Fields&) {}

protected:
    void Awake() override;

private:
    void End(); // the step on the screen, whatever follows
    void Remember(TutorialType progress) const;

    TutorialType _cursor = TutorialType::None, _shown = TutorialType::None;
    Gates _gates;
    Ref<TutorialWindow> _page;
};
