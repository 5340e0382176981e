// Puts what a level names on its ground.
#pragma once

class Field;

// A record that can't be built is left out alone, with a line in the log.
void InstallLevelObjects(Field& field);
