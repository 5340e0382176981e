// One step of a lesson, as whoever teaches sets it up.
#pragma once

#include "data/types/TrapTypes.h"
#include "ui/tutorial/TutorialHighlight.h"

// What it leaves to the player.
struct TutorialGates
{
    TrapType AllowedTrapType = TrapType::Count; // Count: nothing may be built
    bool AllowSkip = true;
    bool IsWatched = true; // false: the step only waits, and leaves the player a free hand
};

struct TutorialStep
{
    TutorialHighlight::Task Task = {}; // what it says, and what it points at
    std::function<bool()> IsOver = {}; // asked in each frame; none: somebody says so
    TutorialGates Gates = {};
};
