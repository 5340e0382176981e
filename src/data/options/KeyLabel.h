#pragma once

#include "engine/input/Keys.h"

// As it is printed on the player's keyboard: "Q", "Space", in German "Leertaste".
std::string KeyLabel(KeyCode key);
