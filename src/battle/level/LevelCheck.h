// Looks at a level once, before anything of it is built. What passes can be built: every row, table
// and record that it still holds is in order.
#pragma once

#include "data/levels/FieldData.h"
#include "data/levels/StageWaveData.h"

#include <stdexcept>

// A level that cannot be used, with the reason in words for whoever drew it.
struct LevelError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// Throws a LevelError when the ground cannot be built or leads nowhere. Single records that are
// wrong are taken out, each with a line in the log.
void CheckLevel(FieldData& level);

// The same for a room of a run, which needs neither entrance nor portal nor ways between them.
void CheckRoom(FieldData& room);

// Takes out what names no creature. Throws a LevelError when more come than a battle can hold.
void CheckWaves(StageWaveData& waves);
