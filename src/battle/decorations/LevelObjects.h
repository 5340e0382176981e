// Puts what a level names on its ground.
#pragma once

#include "engine/math/Grid.h"

class Field;

// A record that can't be built is left out alone, with a line in the log.
void InstallLevelObjects(Field& field);
// On ground that has come later, where the table says so. It brings no moving platforms.
void InstallLaterObjects(Field& field, const Grid<char>& isNew);
