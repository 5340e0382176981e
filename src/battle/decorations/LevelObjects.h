// Puts what a level names on its ground.
#pragma once

#include "engine/math/Grid.h"

#include <string_view>

class Field;
struct FieldData;
struct StageData;

// Whether the last ascension takes such things away there, since they help the player. What a
// mission speaks of stays.
bool IsWithheld(std::string_view type, const FieldData& level, const StageData* stage);

// A record that can't be built is left out alone, with a line in the log.
void InstallLevelObjects(Field& field);
// On ground that has come later, where the table says so. It brings no moving platforms.
void InstallLaterObjects(Field& field, const Grid<char>& isNew);
