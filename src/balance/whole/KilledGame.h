// Plays the real game by lot over campaign, runs and ascensions, and ends it at any moment: killed,
// with what the disk held then, or closed like a window. Whoever comes back finds everything as it
// was before a deed or as it is after it, never a third.
#pragma once

#include "balance/Settings.h"

bool PlayUntilKilled(const Settings& settings); // false: something was lost, or only half kept

// Opens the saved game again, on the way that is named, and prints all that the player has there.
void PrintReturn(const Settings& settings);
