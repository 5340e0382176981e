// The game that the engine runs. Its main function names it before it does anything else.
#pragma once

#include <string>

inline std::string GameName = "Game"; // in the window's title; the player's folder is called like it
