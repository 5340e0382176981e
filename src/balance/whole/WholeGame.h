// Plays the real game with its scenes, windows and saves, from the title to the ending, an
// ascension and runs: by mouse and keys between battles, and by the bot in them. Tells what went
// wrong on the way.
#pragma once

#include "balance/Settings.h"

bool PlayWholeGame(const Settings& settings); // false: something did
