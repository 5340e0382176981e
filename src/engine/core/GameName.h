// The game that the engine runs. Its main function names it before it does anything else. The name
// stands in the window's title, and the player's folder is called like it.
#pragma once

#include <string>

inline std::string GameName = "Game";
